"""What the hero battles show of a skill: the effect that is played, the mark that stays on whom it reached, and who is
summoned. Worked out from what the skill does, so that a new skill has its art at once."""

from tables import read, write

# By category and first result key of a cell: the effect, and the mark that it leaves.
DAMAGE = {20000: "Slash", 20001: "Bolt", 20002: "Slash", 21050: "Dread", 21051: "Dread"}
OVER_TIME = {21000: "Poison", 21001: "Bleed", 21002: "Burn", 21010: "Poison", 21011: "Bleed", 21012: "Burn"}
CONTROL = {30000: "Sleep", 30001: "Daze", 30002: "Freeze", 30003: "Stun", 30004: "Silence", 30005: "Disarm",
           30006: "Push", 30007: "Confusion"}
SPECIAL = {34000: "Guard", 34001: "Poison", 34002: "Guard"}
HEALING = {22000: "Heal", 22001: "Heal", 22050: "Rally", 22051: "Rally"}
SCENES = {169001: "Heal", 169003: "Rally", 169007: "Heal", 169015: "Blink", 169017: "Haste", 169018: "Drain",
          169019: "Heal", 169020: "Heal", 169029: "Heal"}
ENERGY_SCENES = {169002, 169008, 169009, 169010, 169011, 169013, 169014, 169016}
LASTED = ["Stun", "Sleep", "Daze", "Freeze", "Silence", "Disarm", "Confusion", "Poison", "Bleed", "Burn", "Shield",
          "Guard", "Aura", "Gloom", "Bless", "Curse"]

# Skills with a light of their own: the first part, and the second.
OWN = {150002: ("KnifeLight_ailuen", ""), 150034: ("KnifeLight_kali", ""), 150074: ("KnifeLight03", ""), 150086: ("Keerhan_R", ""),
       150091: ("qiu", "jiguang_1")}

PARTICLE_BUFF, DRAWN_BUFF = 1, 2
ATTACK_STATE, SKILL_STATE = 6, 9
CLOSE = 2


def effect(cell):
    """The effect that a cell plays, and the mark that it leaves."""
    category = int(cell["CellCate"])
    keys = [int(pair.split(":")[0]) for pair in cell["CellResult"].split()]
    known = lambda names: next((names[key] for key in keys if key in names), "")
    if category in (0, 1):
        return ("Bless", "Bless") if category == 0 else ("Curse", "Curse")
    if category in (2, 4):
        return known(HEALING) or "Heal", ""
    if category in (3, 5):
        lasting = known(OVER_TIME)
        return known(DAMAGE) or lasting, lasting if category == 3 else ""
    if category == 6:
        return known(CONTROL), known(CONTROL)
    if category == 9:
        return known(SPECIAL), known(SPECIAL)
    return {7: ("Cleanse", ""), 8: ("Shield", "Shield"), 10: ("Summon", ""), 31: ("Aura", "Aura"), 32: ("Gloom", "Gloom")}[category]


def art(skill, cells):
    targets = [target.split("=") for target in skill["CellTarget"].split(",") if target]
    played, marks, summoned = [], [], 0
    for cell_id, *_ in targets:
        cell = cells.get(cell_id)
        if not cell:
            number = int(cell_id)
            played.append(SCENES.get(number, "Storm" if number in ENERGY_SCENES else "Flurry"))
            continue
        name, mark = effect(cell)
        played.append(name)
        marks += [mark] if mark else []
        if int(cell["CellCate"]) == 10:
            summoned = next(int(pair.split(":")[1]) for pair in cell["CellResult"].split() if pair.startswith("35000:"))
    is_attack = skill["FireCond"].startswith("0:")
    first, second = OWN.get(int(skill["SkillID"]), (next(iter(played), ""), ""))
    return {"SkillID": skill["SkillID"],
            "FirstName": "SKILL_NORMAL" if is_attack else first,
            "SecondName": second,
            "actionName": ATTACK_STATE if is_attack else SKILL_STATE,
            "PlayMulti": int(any(int(target[2]) >= 2005 for target in targets)),
            "attackEdPu": "Hit" if any(name in ("Slash", "Bolt", "Flurry", "Storm") for name in played) else "",
            "BuffName": next(iter(marks), ""),
            "BuffType": (DRAWN_BUFF if marks[0] in CONTROL.values() else PARTICLE_BUFF) if marks else 0,
            "SummonID": summoned}


def generate():
    cells = {cell["CellID"]: cell for cell in read("L_HBattle_SkillCell")}
    write("L_Skill_To_Art_PVP", [art(skill, cells) for skill in read("L_HBattle_Skill")])
    write("L_Skill_Lasted", [{"SkillName": name} for name in LASTED])
    write("L_Skill_Normal",
          [{"ModelID": fighter[key],
            "FirstName": "Bolt" if fighter["AtkType"] == "1" else "Slash" if int(fighter["Range"]) <= CLOSE else "Arrow",
            "SecondName": "", "actionName": ATTACK_STATE, "PlayMulti": 0}
           for table, key in (("Hero", "HeroID"), ("Monster", "MonsterID"), ("Summon", "SummonID"))
           for fighter in read(f"L_HBattle_{table}")])
