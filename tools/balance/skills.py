"""Skills of the hero battles, and the tables that hold them.

A skill is written as (name, text, when it fires, effects); an effect as (side, whom it reaches, what it does).
`{num1}` and `{num2}` in the text are the first two numbers that the skill screens work out from the effects.
"""

from effects import *

# A skill that answers a blow or a death does so at once.
ANSWERS = (STRUCK, STRUCK_IDLE, DIES)

LEVELS = {1: 100, 2: 100, 3: 80, 4: 60}  # of a slot: those that open late have fewer


class Book:
    """Collects skills and their effects under running ids."""

    def __init__(self):
        self.skills, self.cells, self.texts = [], [], {}

    def add(self, skill_id, skill, slot=1, levels=None):
        name, text, fires, effects = skill
        targets = []
        for number, effect in enumerate(effects):
            side, whom, what = effect[:3]
            extra = effect[3] if len(effect) > 3 else CUR_HP_PER if whom in (LOWEST, HIGHEST) else 0
            if isinstance(what, int):
                cell_id = what
            else:
                cell_id = skill_id + 10000 + 1000 * number
                # Heroes, troops and leaders have their skills 3000 apart: a fourth effect would bear the number of another skill's first.
                assert number < 3 or skill_id >= 154000, f"{name} has too many effects"
                self.cells.append({"CellID": cell_id, "CellCate": what.cate, "TriggerRate": what.rate,
                                   "Duration": what.duration, "CellResult": what.amounts(slot)})
            targets.append(f"{cell_id}={side}={whom}={extra}")
        # What helps doesn't stand in the place of a blow: that would cost three seconds and ten morale.
        is_at_once = fires in ANSWERS or fires == HITS and not any(hurts(effect[2]) for effect in effects)
        self.skills.append({"SkillID": skill_id, "SkillLv": [(1, levels or LEVELS[slot])],
                            "CastTime": 0 if is_at_once else 1.5,
                            "FireCond": [fires], "CellTarget": ",".join(targets)})
        self.texts[f"name.{skill_id}"] = name
        if text:
            self.texts[f"skill_{skill_id}"] = text
            shown = sum(shown_values(effect[2]) for effect in effects)
            asked = 2 if "{num2}" in text else int("{num1}" in text)
            assert asked <= shown, f"{name} shows {shown} numbers: {text}"
            first = next((effect[2] for effect in effects if shown_values(effect[2])), None)
            assert asked or not first or isinstance(first, Cell) and first.cate in (BUFF, DEBUFF), f"{name} tells no number"
