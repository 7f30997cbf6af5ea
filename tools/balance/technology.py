"""The six trees of research: what each level needs, costs and brings."""

from additions import *
from curves import nice
from tables import read, write
from things import FOOD, GOLD, ORE, SILVER, STONE, WOOD

INSTITUTE = 20009
SHARE, RANGE, DURATION = 0, 1, 2  # how the effect is shown
TREES = {2606: range(50000, 51000), 2607: range(51000, 52000), 2608: range(52000, 53000),
         2615: range(59000, 59100), 2616: range(59100, 59200), 2617: range(59200, 59300)}

# Id: the technologies before it with their levels, its place in the tree from 1, what it raises, by how much a level.
BONUSES = {
    50001: ({50000: 1}, 1, TRAINING, 0.02), 50002: ({50001: 1}, 2, ATTACK, 0.01), 50003: ({50001: 1}, 2, DEFENCE, 0.01),
    50004: ({50001: 2}, 2, MARCH_SPEED, 0.01), 50009: ({50002: 3, 50003: 3}, 4, HEALTH, 0.015), 50014: ({50009: 3}, 6, MARCH_SIZE, 0.01),
    51000: ({}, 1, TRAP_ATTACK, 0.02), 51004: ({51000: 3}, 3, TRAP_DEFENCE, 0.02),
    52000: ({}, 1, FARMING, 0.02), 52001: ({}, 1, WOODCUTTING, 0.02), 52002: ({52000: 1}, 2, QUARRYING, 0.02), 52003: ({52001: 1}, 2, MINING, 0.02),
    52004: ({52002: 2, 52003: 2}, 3, TAXES, 0.02), 52005: ({52004: 1}, 3, CONSTRUCTION, 0.01), 52006: ({52004: 1}, 4, RESEARCH, 0.01),
    52007: ({52005: 2}, 4, GATHER, 0.03), 52008: ({52006: 2}, 5, LOAD, 0.02),
    59013: ({}, 3, ORC_ATTACK, 0.02), 59010: ({59013: 1}, 3, ORC_DEFENCE, 0.02), 59012: ({59013: 1}, 4, NOTICED_LATER, 60), 59011: ({59013: 1}, 4, LOOKS_SMALLER, 1),
    59000: ({59010: 2}, 5, ORC_HEALTH, 0.02), 59001: ({59012: 2}, 5, CAVALRY_ATTACK, 0.015), 59002: ({59012: 2}, 5, INFANTRY_ATTACK, 0.015),
    59003: ({59011: 2}, 5, LOAD, 0.02), 59004: ({59002: 3}, 7, UPKEEP, 0.01),
    59100: ({}, 3, ELVEN_ATTACK, 0.02), 59101: ({59100: 1}, 3, ELVEN_DEFENCE, 0.02), 59102: ({59100: 1}, 4, ELVEN_HEALTH, 0.02),
    59103: ({59100: 1}, 4, RANGED_ATTACK, 0.015), 59110: ({59101: 2}, 5, MARCH_SPEED, 0.01), 59111: ({59102: 2}, 5, GATHER, 0.03),
    59112: ({59102: 2}, 5, RANGED_DEFENCE, 0.015), 59113: ({59103: 2}, 5, WOODCUTTING, 0.03), 59114: ({59112: 3}, 7, HEALING, 0.02),
    59200: ({}, 3, ACADEMY_ATTACK, 0.02), 59201: ({59200: 1}, 3, ACADEMY_DEFENCE, 0.02), 59203: ({59200: 1}, 4, ACADEMY_HEALTH, 0.02),
    59202: ({59200: 1}, 4, RESEARCH, 0.01), 59210: ({59201: 2}, 5, TAXES, 0.03), 59211: ({59203: 2}, 5, CRAFTING, 0.02),
    59212: ({59203: 2}, 5, CAVALRY_DEFENCE, 0.015), 59213: ({59202: 2}, 5, HERO_EXPERIENCE, 0.02), 59214: ({59210: 3}, 7, TRAP_BUILDING, 0.02),
}
SHOWN = {NOTICED_LATER: DURATION, LOOKS_SMALLER: RANGE}
TOP = 10

# Id: the technologies before it, its place. It opens one kind of troop or trap.
UNLOCKS = {
    **{50005 + n: ({50002 if n % 2 == 0 else 50003: 1}, 2) for n in range(4)},
    **{50010 + n: ({50009: 2, 50005 + n: 1}, 5) for n in range(4)},
    **{50015 + n: ({50014: 3, 50010 + n: 1}, 8) for n in range(4)},
    51001: ({51000: 1}, 1), 51002: ({51000: 1}, 1), 51003: ({51000: 1}, 1),
    51005: ({51004: 1, 51001: 1}, 3), 51006: ({51004: 1, 51002: 1}, 3), 51007: ({51004: 1, 51003: 1}, 4),
    51008: ({51004: 3, 51005: 1}, 5), 51009: ({51006: 1}, 4), 51010: ({51007: 1}, 5), 51011: ({51008: 1}, 6),
    51012: ({51009: 1}, 6), 51013: ({51010: 1}, 7),
    59050: ({59000: 2}, 6), 59052: ({59001: 3}, 8), 59053: ({59052: 1}, 8), 59051: ({59050: 1}, 8),
    59154: ({59110: 2}, 6), 59150: ({59111: 3}, 8), 59151: ({59150: 1}, 8), 59155: ({59154: 1}, 8),
    59251: ({59211: 3}, 8), 59250: ({59212: 3}, 8), 59252: ({59251: 1}, 7), 59253: ({59214: 1}, 9),
}


def institute(technology):
    return INSTITUTE + (technology - 59000) // 100 * 100 + 100 if technology >= 59000 else INSTITUTE


def tree_of(technology):
    return next(tree for tree, ids in TREES.items() if technology in ids)


def row(technology, level, needs, silver, time, effect=None, seal=None):
    prices = {SILVER: nice(silver), FOOD: nice(silver / 2), WOOD: nice(silver / 2), STONE: nice(silver / 2),
              ORE: nice(silver / 2)} if silver else None
    return {"Index": technology, "Lv": level, "UnlockCond": needs or None, "ResearchCond": prices, "ResearchTime": time,
            "Result": effect, "InstantCraft": {GOLD: round(silver * 0.016)} if silver else None, "Cate": tree_of(technology),
            "SealCond": {resource: seal or nice(silver) for resource in (SILVER, FOOD, WOOD, STONE, ORE)} if silver else None}


def scouting():
    """The first technology of all follows a rule of its own."""
    yield row(50000, 0, {20000: 1}, 0, 0)
    for level in range(1, TOP + 1):
        silver = 10000 if level == 1 else 10000 * level * (level - 1)
        yield row(50000, level, {50000: level - 1}, silver, 10 if level == 1 else 1380 + 2760 * (level - 2), seal=10000 * level)


def bonus(technology):
    before, place, addition, step = BONUSES[technology]
    yield row(technology, 0, {institute(technology): min(28, 2 * place - 1), **before}, 0, 0)
    for level in range(1, TOP + 1):
        kind = SHOWN.get(addition, SHARE)
        value = round(step * level, 4)
        grown = min(28, 2 * place - 1 + 2 * (level - 1))
        # The effect is read as a flat list in groups of four.
        yield row(technology, level, {technology: level - 1, institute(technology): grown},
                  4000 * 1.9 ** (place - 1) * 1.75 ** (level - 1), nice(240 * 1.7 ** (place - 1) * 1.8 ** (level - 1), 2),
                  [(addition, value, value if kind == RANGE else 0, kind)])


def unlock(technology):
    before, place = UNLOCKS[technology]
    yield row(technology, 0, {institute(technology): min(28, 3 * place - 2), **before}, 0, 0)
    yield row(technology, 1, {technology: 0}, 9000 * 2.1 ** (place - 1), nice(900 * 2 ** (place - 1), 2))


def generate():
    rows = []
    for tree in read("TechConfig"):
        for technology in sorted(map(int, tree["techIDs"].split())):
            rows += scouting() if technology == 50000 else bonus(technology) if technology in BONUSES else unlock(technology)
    write("L_Technology", rows)
