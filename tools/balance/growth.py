"""How the trial heroes grow: levels, grades, stars, skills, their equipment, and what a hero is worth at a level."""

from heroes import HEROES, fighter_row, first_skill, grade_rows, growth
from keys import *
from things import SILVER

# The lowest level of each grade, and what a castle allows.
ORDER_LEVELS = {310: 1, 311: 2, 312: 8, 313: 13, 314: 25, 315: 32, 316: 40, 317: 45, 318: 51, 319: 58, 320: 65, 321: 75,
                322: 88}


def castle_for(level):
    """The castle level that lets a hero pass beyond this level."""
    if level <= 9:
        return 1
    if level <= 14:
        return 2
    if level <= 18:
        return 3
    if level <= 84:
        return 4 + (level - 19) // 3
    return 26 + (level - 85) // 2


def experience():
    """PVEExp by level: the given points, and between them an even growth."""
    points = {**{level: 10 + 5 * (level - 1) for level in range(1, 13)}, 13: 80, 17: 100, 18: 123, 20: 150, 30: 366,
              40: 1021, 50: 2937, 60: 8491, 70: 24585, 80: 63765, 90: 113307, 94: 170443}
    levels = sorted(points)
    result = {}
    for low, high in zip(levels, levels[1:]):
        factor = (points[high] / points[low]) ** (1 / (high - low))
        for level in range(low, high):
            result[level] = round(points[low] * factor ** (level - low))
    return result | {levels[-1]: points[levels[-1]]}


# Equipment: kind (the third and fourth digit of its id) and family, which is the primary property of its wearer.
# Each property as a share of the piece's measure: base, from green on, from blue on, from purple on.
SLOT_KINDS = [51, 54, 52, 55, 53, 50]  # helmet, pendant, armour, ring, boots, weapon
EQUIPMENT = {
    50: [[(PHY_ATK, 0.30), (PHY_CRIT, 0.10), (PHY_PENETRATION, 0.20), None],
         [(PHY_ATK, 0.40), (PHY_CRIT, 0.20), (PHY_PENETRATION, 0.35), (MUST_KILL, 0.04)],
         [(ENERGY_ATK, 0.40), (ENERGY_PENETRATION, 0.20), (ENERGY_HIT, 0.005), None]],
    51: [[(PHY_DEF, 1), (PHY_MISS, "dodge"), None, None],
         [(PHY_DEF, 0.8), (PHY_MISS, "dodge"), None, None],
         [(ENERGY_DEF, 1), (ENERGY_MISS, "dodge"), None, None]],
    52: [[(MAX_HP, 8), (PHY_DEF, 0.5), (DUCTILE, 0.01), None],
         [(MAX_HP, 6), (PHY_DEF, 0.4), None, (PARRY, 0.01)],
         [(MAX_HP, 5), (PHY_DEF, 0.4), None, (HP_RESTORE, 0.6)]],
    53: [[(ENERGY_DEF, 1), (ENERGY_MISS, "dodge"), None, (MORALE_RESTORE, 0.01)],
         [(ENERGY_DEF, 0.8), (PHY_MISS, "dodge"), None, (MORALE_RESTORE, 0.01)],
         [(PHY_DEF, 0.8), (ENERGY_MISS, "dodge"), None, (MORALE_RESTORE, 0.015)]],
    54: [[(MAX_HP, 5), (ENERGY_DEF, 0.4), (HP_RESTORE, 0.8), None],
         [(MAX_HP, 4), (ENERGY_DEF, 0.4), (BLOOD, 0.008), None],
         [(MAX_HP, 3.5), (ENERGY_DEF, 0.5), (MORALE, 0.02), None]],
    55: [[(PHY_ATK, 0.12), (PARRY, 0.015), None, (BACKHIT, 0.015)],
         [(PHY_ATK, 0.18), (PHY_CRIT, 0.12), None, (DEPARRY, 0.02)],
         [(ENERGY_ATK, 0.18), (ENERGY_PENETRATION, 0.15), None, (MORALE, 0.02)]],
}


def measure(layer):
    steps = layer - 311
    return 76 if layer == 310 else 105 + 35.375 * steps + 2 * steps * steps


def dodge(layer):
    steps = layer - 311
    return 21 + 11 * steps + steps * steps


def piece_properties(kind, family, layer):
    """Up to four groups of properties, as the table has them."""
    groups = []
    for first, entry in zip((310, 311, 314, 318), EQUIPMENT[kind][family]):
        if entry is None or layer < first:
            groups.append(None)
        else:
            prop, share = entry
            value = dodge(layer) if share == "dodge" else measure(layer) * share
            groups.append([(prop, max(1, round(value)))])
    return groups


def materials(layer, first):
    """The materials of a grade step, one more kind with each colour."""
    tiers = {311: (0, 1), 312: (1000, 2), 313: (1000, 2)}
    offset, kinds = tiers.get(layer, (2000 if layer < 318 else 3000, 3))
    return [320000 + offset + first + kind for kind in range(kinds)]


HERO_COSTS = {311: [1], 312: [2, 2], 313: [4, 4], 314: [5, 5, 3], 315: [8, 8, 5], 316: [13, 13, 8], 317: [20, 20, 12],
              318: [30, 30, 16], 319: [45, 45, 24], 320: [75, 75, 38], 321: [120, 120, 60], 322: [180, 180, 90]}
PIECE_COSTS = {311: [1], 312: [1, 1], 313: [2, 2], 314: [2, 2, 1], 315: [3, 3, 2], 316: [4, 4, 3], 317: [6, 6, 4],
               318: [8, 8, 5], 319: [11, 11, 7], 320: [15, 15, 10], 321: [20, 20, 14], 322: [28, 28, 20]}


def typical(hero, level):
    """The final properties of a hero whose owner keeps up: a little behind in grade, star and equipment."""
    grade = max((g for g, lowest in ORDER_LEVELS.items() if lowest + 2 <= level), default=310)
    star = next(star for star, below in ((1, 12), (2, 32), (3, 58), (4, 80), (5, 999)) if level < below)
    row = fighter_row(hero)
    for step, bonuses in grade_rows(hero):
        if step <= grade:
            for name, bonus in bonuses.items():
                row[name[:-2]] += bonus
    for name, step in zip(("Armor", "Fire", "Tech"), growth(hero, star)):
        row[name] += step * (level - 1)
    prop = hero.fighter[2]
    columns = {MAX_HP: "MaxHP", PHY_ATK: "PhyAtk", ENERGY_ATK: "EnergyAtk", PHY_DEF: "PhyDef", ENERGY_DEF: "EnergyDef"}
    if level >= 3:
        for kind in SLOT_KINDS:
            for group in piece_properties(kind, prop, max(310, grade - 1)):
                for key, value in group or []:
                    if key in columns:
                        row[columns[key]] += value
    row["MaxHP"] += 13 * row["Armor"]
    row["PhyAtk"] += row["Fire"] + level / 3
    row["EnergyAtk"] += row["Tech"] + level / 2
    row["PhyDef"] += row["Fire"] * (2.5 if prop == FIRE else 3) + (level / 3 if prop == FIRE else level)
    row["EnergyDef"] += 2 * row["Tech"]
    return row


class Standard:
    """What a team of five is made of at a level, or about a level: the yardstick of the monsters."""

    def __init__(self, level, around=0):
        levels = [max(1, level - around), level, min(95, level + around)] if around and level > around else [level]
        team = [typical(hero, at) for hero in HEROES if hero.id in (10000, 10001, 10002, 10003, 10018) for at in levels]
        self.hp = sum(row["MaxHP"] for row in team) / len(team)
        self.attack = sum(max(row["PhyAtk"], row["EnergyAtk"]) for row in team) / len(team)
        self.phy_def = sum(row["PhyDef"] for row in team) / len(team) / 10
        self.energy_def = sum(row["EnergyDef"] for row in team) / len(team) / 10


def level_rows():
    spent = experience()
    return [{"PVEHeroLv": level, "LimitCond": [(20000, castle_for(level))] if level < 95 else None,
             "PVEExp": spent.get(level)} for level in range(1, 96)]


def layer_rows():
    names = {"MaxHPUp": MAX_HP, "PhyAtkUp": PHY_ATK, "EnergyAtkUp": ENERGY_ATK, "PhyDefUp": PHY_DEF, "EnergyDefUp": ENERGY_DEF}
    for hero in HEROES:
        first = first_skill(hero)
        unlocks = {310: [158000 + hero.id - 10000, first], 311: first + 1, 314: first + 2, 318: first + 3}
        yield {"HeroID": hero.id, "PVELayer": 310, "Cond": None, "AddProperty": None, "UnlockSkill": unlocks[310]}
        for layer, bonuses in grade_rows(hero):
            yield {"HeroID": hero.id, "PVELayer": layer, "Cond": list(zip(materials(layer, 300), HERO_COSTS[layer])),
                   "AddProperty": [(names[name], value) for name, value in bonuses.items() if value],
                   "UnlockSkill": unlocks.get(layer)}


def star_rows():
    for hero in HEROES:
        for star, pieces in enumerate((10, 20, 50, 100, 200), 1):
            yield {"HeroID": hero.id, "PVEStar": star, "Cond": [(58500 + hero.id - 10000, pieces)],
                   **dict(zip(("ArmorUp", "FireUp", "TechUp"), growth(hero, star)))}


def skill_rows():
    """A slot opens with its grade; from then on its skill may stand as high as the hero has risen since."""
    behind = {1: 0, 2: 0, 3: 20, 4: 40}
    for slot, levels in behind.items():
        silver = 0
        for level in range(1, 96 - levels):
            silver += 0 if level == 1 else 150 if level <= 11 else 300 if level <= 30 else 600 if level <= 60 else 1200
            yield {"Index": slot, "Lv": level, "NeedPoint": 1,
                   "LimitCond": [(701, level + levels)] if level > 1 else None,
                   "UpgradeCond": [(SILVER, silver)] if level > 1 else None, "LimitRatio": 1}


def slot_rows():
    return [{"HeroID": hero.id, "Index": slot, "EquipList": [piece_id(kind, hero.fighter[2])]}
            for hero in HEROES for slot, kind in enumerate(SLOT_KINDS, 1)]


def piece_id(kind, family):
    return 1500000 + (kind - 50) * 10000 + family * 1000


def piece_rows():
    for kind in EQUIPMENT:
        for family in (ARMOR, FIRE, TECH):
            for layer, lowest in ORDER_LEVELS.items():
                groups = piece_properties(kind, family, layer)
                costs = list(zip(materials(layer, 0), PIECE_COSTS[layer])) if layer > 310 else []
                yield {"EquitpmentID": piece_id(kind, family), "PVELayer": layer, "UpCond": [(701, lowest), *costs],
                       "Power": sum(value for group in groups if group for _, value in group),
                       **dict(zip(("BaseProperty", "ExtraGreen", "ExtraBlue", "ExtraPuple"), groups))}


if __name__ == "__main__":
    for level in (1, 5, 10, 15, 20, 30, 40, 50, 60, 70, 80, 95):
        standard = Standard(level)
        print(level, {name: round(value) for name, value in vars(standard).items()})
