"""Skills of the hero battles: what their effects are made of, and the tables that hold them.

A skill is written as (name, text, when it fires, effects); an effect as (side, whom it reaches, what it does).
`{num1}` and `{num2}` in the text are the first two numbers that the skill screens work out from the effects.

Slots open late: the third at the blue grade, the fourth at the purple one. So that a skill is worth having on that day,
its amounts begin where a skill of the first slot would stand by then.
"""

from keys import *

# A skill that answers a blow or a death does so at once.
ANSWERS = (STRUCK, STRUCK_IDLE, DIES)

# The effects of L_HBattle_CustomSkillCell that the skill screens show two numbers, one or none of.
SHOWN_SCENES = {169000: 2, 169017: 2} | dict.fromkeys((169021, 169022, 169024, 169025, 169029), 0)

MENDS_SLOWLY = 169020  # the only one of them in an attack cycle that hurts nobody

HEAD_START = {1: 1, 2: 1, 3: 21, 4: 41}
LEVELS = {1: 100, 2: 100, 3: 80, 4: 60}


class Grows:
    """An amount that grows by `step` a level."""

    def __init__(self, step):
        self.step = step


class Cell:
    def __init__(self, cate, results, duration=0, rate=1):
        self.cate, self.results, self.duration, self.rate = cate, results, duration, rate

    def chance(self, rate):
        self.rate = rate
        return self

    def plus(self, *results):
        self.results = [*self.results, *results]
        return self

    def amounts(self, slot):
        return [(key, round(HEAD_START[slot] * value.step, 6) if isinstance(value, Grows) else value)
                for key, value in self.results]


# Damage and healing
def phy(step):
    return Cell(5, [(20000, 1), (20100, Grows(step)), (20101, step)])


def energy(step):
    return Cell(5, [(20001, 1), (20100, Grows(step)), (20101, step)])


def over_time(key, step, seconds):  # each second, without the caster's own attack
    return Cell(3, [(key, Grows(step)), (21100, step), (20103, 0)], seconds)


def poison(step, seconds):
    return over_time(21000, step, seconds)


def bleed(step, seconds):
    return over_time(21001, step, seconds)


def burn(step, seconds):
    return over_time(21002, step, seconds)


def heal(step):
    return Cell(4, [(22000, Grows(step)), (22100, step)])


def mend(step, seconds):  # each second, without the healer's own attack
    return Cell(2, [(22000, Grows(step)), (22100, step), (22101, 0)], seconds)


def morale(step):
    return Cell(4, [(22050, Grows(step)), (22150, step)], -1)


def dishearten(amount, step):
    return Cell(5, [(21050, amount), (21150, step)])


# Properties; a share is of the fighter's own value
def raises(prop, step, seconds=-1):
    return Cell(0, [(prop, Grows(step)), (10100, step)], seconds)


def lowers(prop, step, seconds):
    return Cell(1, [(prop, Grows(step)), (10100, step)], seconds)


def raises_share(prop, share, step, seconds=-1):
    return Cell(0, [(prop + PERCENT, share), (11100, step)], seconds)


def lowers_share(prop, share, step, seconds):
    return Cell(1, [(prop + PERCENT, share), (11100, step)], seconds)


def aura(prop, step):
    return Cell(31, [(prop, Grows(step)), (10100, step)], -1)


def gloom(prop, step):
    return Cell(32, [(prop, Grows(step)), (10100, step)], -1)


def softens(key, share, step, seconds):  # 33021 physical, 33023 energy
    return Cell(0, [(key, share), (33120, step)], seconds)


def exposes(key, share, seconds):  # 33041 physical, 33043 energy
    return Cell(1, [(key, share)], seconds)


def immune(key, seconds):
    return Cell(0, [(key, 1)], seconds)


# Control
def control(key, seconds):
    return Cell(6, [(key, 0)], seconds)


def sleep(seconds):
    return control(30000, seconds)


def daze(seconds):
    return control(30001, seconds)


def freeze(seconds):
    return control(30002, seconds)


def stun(seconds):
    return control(30003, seconds)


def silence(seconds):
    return control(30004, seconds)


def disarm(seconds):
    return control(30005, seconds)


def push(seconds):
    return control(30006, seconds)


def turncoat(seconds):
    return control(30007, seconds)


# Shields, guards, marks, summons, cleansing
def shield(step, seconds, key=33000):
    return Cell(8, [(key, Grows(step)), (33101, step)], seconds)


def guard(seconds):
    return Cell(9, [(34000, 1)], seconds)


def last_guard(step):
    return Cell(9, [(34002, Grows(step)), (34100, step)], -1)


def poison_mark(marks, seconds):
    return Cell(9, [(34001, marks)], seconds)


def summon(who, number, row):
    return Cell(10, [(35000, who), (35100, number), (35101, row)])


def clears_ills():
    return Cell(7, [(36002, 0)])


def clears_blessings():
    return Cell(7, [(36000, 0)])


def clears_control():
    return Cell(7, [(36001, 0)])


def scene(cell_id):
    """One of the effects with rules of their own, from L_HBattle_CustomSkillCell."""
    return cell_id


def shown_values(effect):
    """How many numbers of an effect the skill screens can tell."""
    if isinstance(effect, int):
        return SHOWN_SCENES.get(effect, 1)
    keys = {key for key, _ in effect.results}
    if any(10000 <= key < 10100 for key in keys):
        return int(10100 in keys)
    if keys & {20000, 20001}:
        return int(20100 in keys)
    told = {*range(11000, 11036), 33000, 33001, 33002, 22050, 22051, 21050, 21051, 22000, 22001, 33020, 33021, 33022,
            33023, 21000, 21010, 21001, 21011, 21002, 21012, 33041, 33043, 35000}
    return int(bool(keys & told))


def hurts(effect):
    if isinstance(effect, int):
        return effect != MENDS_SLOWLY
    return any(key in (20000, 20001, 21000, 21001, 21002) for key, _ in effect.results)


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
            assert asked or not first or isinstance(first, Cell) and first.cate in (0, 1), f"{name} tells no number"
