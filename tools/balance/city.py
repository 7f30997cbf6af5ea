"""The buildings: what each level needs, costs and gives.

One curve of time and one of cost carry the whole city; a kind takes its share of both. Everything that a player waits for
in the first hour lies within a few minutes of the free speed-up, from level 10 on each level takes about a third longer.
"""

import json
import math
import re
import sys

from curves import grow, nice, resources
from tables import project, write
from things import *

TOP = 30
TROOP_ATTACK, DEFENSE, HEALTH = 432, 411, 410

# The level of the castle is the measure of a city, so its curves are the ones to tune.
TIME = [None, 0, 280, 420, 600, 900, 1500, 2800, 4800, 7800, 12000] + \
    [12000 * 1.32 ** (level - 10) for level in range(11, TOP + 1)]
COST = [None, 2800] + grow(2800, [1.38] * 8 + [1.37] * (TOP - 10))

# Past level 10 power keeps up with the time that a level takes.
POWER_GROWTH = [1 if level <= 10 else 1.1 ** (level - 10) for level in range(TOP + 1)]


class Kind:
    """A kind of building. `place` tells where it stands: 0 within the walls, once; 1 there too, as often as `most` below says;
    2 and 3 likewise outside. `castle` is the level of the castle that its first level asks for; until the castle has it,
    time and cost climb from `first` to their share of the curves, so that a late building starts small too. What stands
    in every new city takes no time at level 1."""

    def __init__(self, place, time, cost, power, castle=1, first=None, standing=False, needs=None, props=None, top=TOP,
                 broken=True, **columns):
        self.place, self.time, self.cost, self.power = place, time, cost, power
        self.castle, self.first, self.standing = castle, first, standing
        self.needs, self.props = needs or {}, props
        self.top, self.broken, self.columns = top, broken, columns

    def climb(self, level, curve, share, which):
        full = max(self.castle, 6)
        if not self.first or level >= full:
            return curve[level] * share
        start = self.first[which]
        return start * (curve[full] * share / start) ** ((level - 1) / (full - 1))


def steps(*marks):
    """A value by level through given marks (level, value), straight between them."""
    def at(level):
        for (low, start), (high, end) in zip(marks, marks[1:]):
            if level <= high:
                return start + (end - start) * (level - low) / (high - low)
        return marks[-1][1]
    return at


def rounded(curve, digits=3):
    return lambda level: nice(curve(level), digits)


def growing(start, ratio, digits=3):
    return lambda level: nice(start * ratio ** (level - 1), digits)


def share(first, step, start=1):
    """A fraction that rises by `step` a level; nothing before `start`."""
    return lambda level: round(first + step * (level - start), 4) if level >= start else 0


def benefits(**ids):
    table = {int(key[1:]): value for key, value in ids.items()}
    return lambda level: {key: value(level) for key, value in table.items() if value(level)} or None


def prop(item, start=2):
    """Some buildings of war and honour grow only with their own badges."""
    return lambda level: {item: round(0.6 * level ** 1.55)} if level >= start else {}


# Orders grow with the barracks until one lasts a night.
NIGHTLY = steps((1, 1), (5, 1), (6, 8), (10, 10), (20, 3.2), (30, 2.3))
MARCH = steps((1, 10000), (10, 19000), (15, 27000), (20, 40000), (25, 60000), (30, 90000))
PRODUCE = dict(ProductTime=lambda level: 3600, Capacity=growing(2500, 1.33))


def producer(resource, first=328, **more):
    def output(level):
        return nice(first * 1.25 ** (min(level, 10) - 1) * 1.16 ** max(0, level - 10), 3)
    return dict(ProductReward=lambda level: {resource: output(level)}, **PRODUCE, **more)


KINDS = {
    CASTLE: Kind(0, 1, 1, 90, broken=False, MarchSize=rounded(MARCH), AllianceHelpMax=lambda level: level,
                 Benefits=benefits(_451=share(0.01, 0.01, 21))),
    WALL: Kind(0, 0.6, 0.5, 60, first=(30, 600), standing=True, broken=False,
               MarchSize=lambda level: 27000 + 3000 * level,
               DefendArms=lambda level: 9000 + 1000 * level,
               DefendTroops=lambda level: 4500 + 500 * level,
               Benefits=benefits(_414=share(0.02, 0.01, 11))),
    BARRACK: Kind(1, 0.8, 0.27, 78, first=(3, 300),
                  MarchSize=lambda level: nice(20 * level * POWER_GROWTH[level] * NIGHTLY(level), 2),
                  Benefits=benefits(_411=share(0.01, 0.002, 5))),
    HOSPITAL: Kind(0, 0.6, 0.3, 55, castle=2, first=(20, 300), MarchSize=growing(1200, 1.17),
                   Benefits=benefits(_410=share(0.01, 0.005, 10))),
    EMBASSY: Kind(0, 0.5, 0.25, 45, castle=3, first=(30, 400), standing=True, MarchSize=rounded(lambda level: MARCH(level) * 2),
                  Benefits=benefits(_440=share(0.01, 0.005, 10))),
    PRISON: Kind(0, 0.5, 0.2, 50, castle=7, first=(200, 900), standing=True, props=prop(PRISON_PLAN),
                 CapturedCount=lambda level: 1 + (level >= 5) + (level >= 15) + (level >= 25),
                 CapturedTime=lambda level: 90000,
                 ExecutedReduction=lambda level: 90000 - 3600 * level if level <= 20 else 18000 - 1080 * (level - 20),
                 CapturedMaxLv=lambda level: 70),
    VILLA: Kind(1, 0.45, 0.25, 40, castle=2, first=(10, 200), **producer(SILVER, 150),
                Benefits=benefits(_401=share(0.01, 0.01), _432=share(0.01, 0.005, 15))),
    SMITHY: Kind(0, 0.5, 0.25, 45, castle=3, first=(30, 400), needs={31001: 1},
                 Benefits=benefits(_462=lambda level: 0.01 if level == 1 else round(0.02 * level - 0.01, 2))),
    STOREHOUSE: Kind(0, 0.5, 0.3, 40, castle=2, first=(20, 300), needs={31001: 1}, broken=False,
                     ResourceAmount=lambda level: {key: nice(12000 * 1.28 ** (level - 1), 3)
                                                   for key in (FOOD, WOOD, STONE, ORE)}),
    INSTITUTE: Kind(0, 0.7, 0.4, 60, castle=2, first=(30, 500), standing=True, Benefits=benefits(_424=share(0.01, 0.01))),
    WATCHTOWER: Kind(0, 0.4, 0.2, 35, castle=2, first=(20, 300), standing=True,
                     Benefits=lambda level: {413: 0.2 if level == 30 else round(level / 100 - 0.11, 2)}
                     if level > 20 else None),
    CEMETERY: Kind(2, 0, 0, 4, castle=15, top=1),
    EXP_ALTAR: Kind(0, 0.5, 0.25, 45, first=(3, 340), needs={CASTLE: 1, 340005: 1},
                    ProductReward=lambda level: {HERO_EXP: nice(270 * 1.19 ** (level - 1), 3)},
                    ProductTime=lambda level: 600, Capacity=lambda level: 999999999,
                    InheritExp=lambda level: round(0.5 + 0.02 * level, 2) if level <= 20 else round(0.7 + 0.01 * level, 2),
                    ParalysisReduce=lambda level: 0.5, Benefits=benefits(_427=share(0.05, 0.05))),
    ALTAR: Kind(0, 0.4, 0.2, 55, castle=15, first=(3000, 20000), standing=True, needs={PRISON: 15}, props=prop(ALTAR_PLAN),
                ExecuteBuff=lambda level: {TROOP_ATTACK: round(0.03 + 0.01 * level, 2), 421: round(0.04 + 0.01 * level, 2),
                                           **({DEFENSE: round(0.02 + 0.01 * level, 2)} if level >= 2 else {}),
                                           **({HEALTH: round(0.01 + 0.01 * level, 2)} if level >= 3 else {})},
                BuffTime=lambda level: 86400),
    WAR_HALLS: Kind(0, 0.5, 0.25, 55, castle=4, first=(30, 500), standing=True, props=prop(WAR_PLAN), broken=False,
                    Capacity=rounded(lambda level: MARCH(level) * 4), Benefits=benefits(_432=share(0.01, 0.005, 10))),
    MARKET: Kind(0, 0.5, 0.25, 40, castle=5, first=(320, 715),
                 HelpCapacity=lambda level: 26400 + 600 * level if level <= 10 else nice(32400 * 1.16 ** (level - 10), 3),
                 Tax=lambda level: round(0.41 - 0.01 * level, 2), Benefits=benefits(_423=share(0.02, 0.01, 10))),
    PUB: Kind(0, 0.4, 0.2, 40, castle=2, first=(5, 300), props=lambda level: {TAVERN_SIGN: 5} if level == 1 else {}, broken=False,
              ExploreHeroNum=lambda level: 1 + (level >= 5) + (level >= 12) + (level >= 20) + (level >= 28),
              ExploreHeroTime=lambda level: 28800 - 600 * (level - 1)),
    FARM: Kind(3, 0.2, 0.12, 25, first=(2, 150), **producer(FOOD, 600)),
    LOGGING: Kind(3, 0.2, 0.12, 25, first=(2, 150), **producer(WOOD),
                  FairyReward=lambda level: {FAIRY_WOOD: 1 + level // 4}, TreeCapacity=lambda level: 6 + 2 * level),
    QUARRY: Kind(3, 0.2, 0.12, 25, first=(2, 150), **producer(STONE)),
    ORE_FIELD: Kind(3, 0.2, 0.12, 25, first=(2, 150), **producer(ORE, 262)),
    GOLD_MINE: Kind(2, 0.6, 0.5, 50, castle=8, first=(600, 2000),
                    ProductReward=lambda level: {GOLD: 1 + level // 3}, ProductTime=lambda level: 3600,
                    Capacity=lambda level: 20 + 10 * (level // 3)),
    GOBLIN_SHOP: Kind(0, 0, 0, 4, castle=6, top=1),
    PRAY: Kind(0, 0, 0, 4, standing=True, top=1),
    BUNKER: Kind(2, 0.5, 0.3, 45, castle=6, first=(300, 900), MarchSize=growing(1500, 1.15),
                 ProtectCost=growing(2000, 1.2, 2)),
}

SLOWED = {CASTLE, VILLA, FARM, LOGGING}

# Besides the wall, each level of the castle asks for one more building just below it, in turn.
CASTLE_PATH = {2: {BARRACK: 1}, 3: {WALL: 2}, 4: {WALL: 3, FARM: 2}, 5: {WALL: 4, BARRACK: 3}, 6: {WALL: 5, HOSPITAL: 3},
               7: {WALL: 6, STOREHOUSE: 5}, 8: {WALL: 7, BARRACK: 6}, 9: {WALL: 8, HOSPITAL: 7}, 10: {WALL: 9, INSTITUTE: 7},
               11: {WALL: 10, STOREHOUSE: 9}, 12: {WALL: 11, EMBASSY: 9}}
PATH_IN_TURN = [STOREHOUSE, INSTITUTE, EMBASSY, BARRACK, HOSPITAL]

# Rows whose numbers are agreed; the curves pass close by them.
FIXED = {
    (CASTLE, 1): {"InstantCraft": {GOLD: 38}, "BuildCond": resources(2800), "UpgradeReward": {10000: 1, 10004: 1, 10003: 1}},
    (CASTLE, 2): {"BuildCond": {BARRACK: 1, **resources(2800)}, "NeedTime": 280, "UpgradeReward": {HERO_EXP: 1}},
    (BARRACK, 5): {"BuildCond": {CASTLE: 5, FOOD: 1970, WOOD: 1970, STONE: 1970, ORE: 1580}, "NeedTime": 1163,
                   "DeconstructTime": 582, "Power": 2340, "UpgradeReward": {HERO_EXP: 400}, "Benefits": {411: 0.01},
                   "ParalysisCond": {FOOD: 197, WOOD: 197, STONE: 197, ORE: 158}},
    (BARRACK, 2): {"NeedTime": 60, "DeconstructTime": 30},
    (BARRACK, 3): {"NeedTime": 210, "DeconstructTime": 105},
    (BARRACK, 4): {"NeedTime": 540, "DeconstructTime": 270},
    (CEMETERY, 1): {"InstantCraft": {GOLD: 40}, "NeedTime": 4, "DeconstructTime": 0, "UpgradeReward": {HERO_EXP: 0}},
    (EXP_ALTAR, 1): {"ParalysisCond": {FOOD: 34, WOOD: 34, STONE: 34, ORE: 27.2}},
}

RACES = {1: ("Orca", ORC_CASTLE_CARD, 54108), 2: ("Fairy", ELVEN_CASTLE_CARD, 54112), 3: ("Academy", ACADEMY_CASTLE_CARD, 54116)}
PEOPLES = range(1, 6)  # those three, the dwarves and the undead
OF_A_PEOPLE = (CASTLE, BARRACK, SMITHY, INSTITUTE)


def requirements(kind, level):
    entry = KINDS[kind]
    if kind == CASTLE:
        if level in CASTLE_PATH:
            return CASTLE_PATH[level]
        return {WALL: level - 1, PATH_IN_TURN[level % 5]: level - 1} if level > 12 else {}
    needs = {CASTLE: max(level, entry.castle)} if level > 1 or entry.castle > 1 or entry.place else {}
    return {**needs, **(entry.needs if level == 1 else {}), **(entry.props(level) if entry.props else {})}


def level_row(kind, level):
    entry = KINDS[kind]
    time = 0 if entry.standing and level == 1 else nice(entry.climb(level, TIME, entry.time, 0), 3)
    cost = resources(entry.climb(level, COST, entry.cost, 1)) if entry.cost else {}
    power = round(entry.power * level * (level + (2 if kind == CASTLE else 1)) * POWER_GROWTH[level]) if entry.cost else 4
    tenth = {key: round(amount / 10) for key, amount in cost.items()}
    row = {
        "BuildID": kind,
        "OnlyOne": entry.place,
        "Lv": level,
        "InstantCraft": {GOLD: math.ceil(sum(cost.values()) / 280 + time / 30)},
        "BuildCond": {**requirements(kind, level), **cost} or None,
        "NeedTime": time,
        "DeconstructTime": math.ceil(time / 2),
        "Power": power if power < 10000 else nice(power, 4),
        "UpgradeReward": {HERO_EXP: nice(time / 2.9)},
        "Benefits": entry.columns["Benefits"](level) if "Benefits" in entry.columns else None,
        **{name: column(level) for name, column in entry.columns.items() if name != "Benefits"},
    }
    if kind in SLOWED:
        row["SlowCond"] = tenth
    if entry.broken:
        row["ParalysisCond"] = tenth or None
    for column, value in FIXED.get((kind, level), {}).items():
        row[column] = value
    return row


def never_less(rows):
    """Rounding and the agreed rows must not make a level cheaper or quicker than the one before."""
    for before, row in zip(rows, rows[1:]):
        row["NeedTime"] = max(row["NeedTime"], before["NeedTime"])
        row["Power"] = max(row["Power"], before["Power"] + 1)
        for resource in (FOOD, WOOD, STONE, ORE):
            if resource in (before["BuildCond"] or {}) and resource in (row["BuildCond"] or {}):
                row["BuildCond"][resource] = max(row["BuildCond"][resource], before["BuildCond"][resource])
    return rows


def race_rows(rows, kind, race):
    """A race's castle, barracks and institute: dearer in its own cards, weak at first, a little better from level 7 on."""
    _, card, defense = RACES[race]
    variants = []
    for level, plain in enumerate(rows, 1):
        row = dict(plain, BuildID=kind + 100 * race)
        cost = {key: value for key, value in plain["BuildCond"].items() if key in (FOOD, WOOD, STONE, ORE)}
        if kind == CASTLE:
            needs = {card: level}
            if level > 1:
                needs[STOREHOUSE] = level - 1
            if level >= 6:
                needs[WALL] = level - 1
            row["NeedTime"] = 300 if level == 1 else max(300, plain["NeedTime"])
            row["DeconstructTime"] = math.ceil(row["NeedTime"] / 2)
            row["MarchSize"] = 1000 + 1000 * level if level < 7 else nice(plain["MarchSize"] * 1.05, 3)
            row["Power"] = 50 * level if level < 7 else round(plain["Power"] * 1.05)
            if level == 1:
                row["UpgradeReward"] = {10000: 1, 10004: 1, 10003: 1}
        elif kind == BARRACK:
            needs = {card + 2: 1, CASTLE: level, **({QUARRY: level} if level > 1 else {})}
            row["Benefits"] = {defense: 0.02 if level == 5 else round(0.03 + 0.002 * (level - 6), 4)} if level >= 5 else None
        else:
            needs = {card + 1: 1, CASTLE: max(level, 2)}
            if race != 2:
                row["TypeID"] = INSTITUTE
        row["BuildCond"] = {**needs, **cost}
        if kind != CASTLE:
            row["ParalysisReduce"] = None
        variants.append(row)
    return variants


def rebuild_rows(source, target, card):
    """One row for each level that the standing building may have. A castle keeps its level, so only grown ones change."""
    rows = []
    for level in range(1, TOP + 1):
        if source % 100 == 0:
            cond = {card: 20, CASTLE: 7}
        else:
            cond = {card: 10, CASTLE + target // 100 % 100 * 100: 7}  # the people's own castle comes first
        rows.append({"BuildID": source, "targetID": target, "Lv": level, "RebuildCond": cond})
    return rows


def look(kind, level):
    """Buildings grow in three steps that a passer-by can see; so does the city on the map."""
    return f"{kind}_{1 + (level >= 10) + (level >= 20)}"


def refuse_unfinished():
    """A kind stands in more files than this one. Whatever a player would miss is named."""
    def missing(what, file, keys):
        sheet = json.loads((project / file).read_text())
        known = {*sheet, *sheet.get("pictures", ()), *sheet.get("same", ())}
        return [f"{called(kind)} ({kind}) has no {what}: {key} in {file}" for kind in KINDS for key in keys(kind) if key not in known]

    def looks(kind):
        return sorted({look(kind, level) for level in range(1, KINDS[kind].top + 1)})

    numbers = {int(kind) for kind in re.findall(r"Build_\w+ = (\d+)", (project / "app/constant/BuildCate.h").read_text())}
    halves = sorted({kind for kind in numbers if kind % 1000 < 100} ^ KINDS.keys())
    texts = "data/text/en_us/buildings.json"
    faults = [*(f"building {kind} stands only in one of app/constant/BuildCate.h and KINDS" for kind in halves),
              *missing("name", texts, lambda kind: [f"name.{kind}"]),
              *missing("description", texts, lambda kind: [f"{part}.{kind}" for part in ("des", "tip", "more")]),
              *missing("look", "res/art/buildings.json", looks),
              *missing("look on its page", "res/art/yards.json", lambda kind: [f"{picture}_large" for picture in looks(kind)]),
              *missing("place", "res/art/places.json", lambda kind: [f"place_{kind}"])]
    if faults:
        sys.exit("\n".join(faults))


def generate():
    refuse_unfinished()
    level_tables = {}
    for kind, entry in KINDS.items():
        level_tables[kind] = never_less([level_row(kind, level) for level in range(1, entry.top + 1)])
    for kind in OF_A_PEOPLE:
        for race in PEOPLES:
            plain = level_tables[kind]
            # What nothing is rebuilt into is no better than the plain building: smithies, and all of dwarves and undead.
            is_target = race in RACES and kind != SMITHY
            level_tables[kind + 100 * race] = (race_rows(plain, kind, race) if is_target else
                                               [dict(row, BuildID=kind + 100 * race) for row in plain])
    for kind, rows in level_tables.items():
        write(f"L_Build{kind}", rows)

    # The order is that of the list of new buildings.
    order = [BARRACK, VILLA, HOSPITAL, STOREHOUSE, PUB, SMITHY, MARKET, EXP_ALTAR, GOBLIN_SHOP, FARM, LOGGING, QUARRY,
             ORE_FIELD, GOLD_MINE, BUNKER, CEMETERY]
    order += [kind for kind in level_tables if kind not in order]
    write("L_BuildList", [{"BuildID": kind} for kind in order])

    most = {BARRACK: 8, VILLA: 10, FARM: 10, LOGGING: 10, QUARRY: 10, ORE_FIELD: 10}
    write("L_BuildMaxCount", [{"BuildID": kind, "MaxCount": most.get(20000 + kind % 100 if kind < 21000 else kind, 1)}
                              for kind in order])

    tops = {kind: len(level_tables[kind]) for kind in order} | {30000: TOP}
    models = [{"BuildID": kind, "Lv": level, "ModelID": look(kind, level)}
              for kind, top in tops.items() for level in range(1, top + 1)]
    models += [{"BuildID": 30000, "Lv": skin, "ModelID": f"30000_{skin}"} for skin in [*range(42017, 42020), *range(42021, 42032)]]
    # Some cities still wear a look by the number that it had for a short time.
    models += [{"BuildID": 30000, "Lv": skin + 900, "ModelID": f"30000_{skin}"} for skin in [*range(42017, 42020), *range(42021, 42027)]]
    write("L_BuildModel", models)

    write("L_BuildtoRebuildList", [{"BuildID": kind, "Rebuild": [kind + 100 * race for race in PEOPLES]} for kind in OF_A_PEOPLE])

    for race, (name, card, _) in RACES.items():
        targets = [kind + 100 * race for kind in (CASTLE, BARRACK, INSTITUTE)]
        write(f"L_{name}RebuildList", [{"BuildID": target} for target in targets])
        for offset, (source, target) in enumerate(zip((CASTLE, BARRACK, INSTITUTE), targets)):
            others = [source] if source != CASTLE else [CASTLE] + [CASTLE + 100 * other for other in PEOPLES if other != race]
            price = card + (0, 2, 1)[offset]
            write(f"L_Rebuild{target}", [row for other in others for row in rebuild_rows(other, target, price)])
    # The way back to the plain buildings.
    write("L_DeFaultRebuildList", [{"BuildID": kind} for kind in (CASTLE, BARRACK, INSTITUTE)])
    for kind, price in ((CASTLE, 102043), (BARRACK, 102045), (INSTITUTE, 102044)):
        write(f"L_Rebuild{kind}", [row for race in PEOPLES for row in rebuild_rows(kind + 100 * race, kind, price)])

    write("L_TroopProtectCost", [{"Time": hours * 3600, "Cond": {GOLD: gold}} for hours, gold in ((4, 50), (8, 90), (24, 240))])
