"""The troops and traps that a city trains: what one costs, needs, carries and does, by rank, arms and level."""

import json
from functools import cache

from curves import nice
from forms import fill
from tables import project, read, texts, write
from things import FOOD, ORE, SILVER, STONE, WOOD

INFANTRY, CAVALRY, RANGED, SIEGE, TRAP, FLIGHT = range(270, 276)
BARRACK, WALL = 20002, 20001
TOP = 10

# Against the foot soldier of the first rank: life, close, ranged and siege attack, load, speed of training and upkeep.
ARMS = {
    INFANTRY: dict(life=1, close=1, ranged=0, siege=1, load=10, speed=80, reach=0, cost={FOOD: 75, WOOD: 75, ORE: 50}),
    CAVALRY: dict(life=0.95, close=1.2, ranged=0, siege=0.7, load=14, speed=120, reach=0, cost={FOOD: 110, ORE: 90}),
    RANGED: dict(life=0.7, close=0.4, ranged=1.3, siege=0.6, load=8, speed=70, reach=60, cost={FOOD: 70, WOOD: 70, STONE: 60}),
    SIEGE: dict(life=0.8, close=0.2, ranged=0.9, siege=2.6, load=22, speed=40, reach=100,
                cost={WOOD: 50, STONE: 110, ORE: 40}),
    TRAP: dict(life=0.9, close=0.6, ranged=0.6, siege=0, load=0, speed=0, reach=100, cost={WOOD: 60, STONE: 90, ORE: 30}),
    FLIGHT: dict(life=0.85, close=1.3, ranged=0, siege=0.8, load=6, speed=140, reach=0, cost={FOOD: 130, ORE: 70}),
}
RANKS = dict(life=1.45, attack=1.5, power=1.7, cost=1.8, time=2.5, upkeep=1.1)

# Infantry beats archers, archers beat riders, riders beat infantry; machines outrange archers and fear the other two. With these
# numbers no mixture wins more than 72 % against all others of its price (tests/logic/RoundBattleTest.cpp). The first foot soldier's are fixed.
STRONG = {INFANTRY: {CAVALRY: 0.9, RANGED: 1.1, FLIGHT: 0.6}, CAVALRY: {INFANTRY: 1.2, RANGED: 0.5, SIEGE: 1.1, TRAP: 0.7, FLIGHT: 0.8},
          RANGED: {INFANTRY: 0.5, CAVALRY: 1.3, SIEGE: 0.8, FLIGHT: 1.5}, SIEGE: {INFANTRY: 0.6, CAVALRY: 0.9, RANGED: 1.5, TRAP: 1.6, FLIGHT: 0.5},
          TRAP: {CAVALRY: 1.3, SIEGE: 0.6, FLIGHT: 0.7}, FLIGHT: {INFANTRY: 1.4, SIEGE: 1.2, RANGED: 0.7, TRAP: 1.2}}
SHELTER = {INFANTRY: {RANGED: 0.2}, CAVALRY: {INFANTRY: 0.1}, RANGED: {FLIGHT: 0.2}, SIEGE: {TRAP: 0.3}, TRAP: {CAVALRY: 0.2},
           FLIGHT: {INFANTRY: 0.2}}

# Opened by a building. Technologies open their own kinds, all others are gathered piece by piece.
BY_BUILDING = {80001: (BARRACK, 2), 80002: (BARRACK, 3), 80003: (BARRACK, 4), 86000: (WALL, 2),
               81008: (20102, 3), 81009: (20102, 8), 84000: (20102, 22), 84001: (20102, 26),
               81012: (20202, 3), 81013: (20202, 8), 84003: (20202, 22), 84004: (20202, 26),
               81010: (20302, 3), 81011: (20302, 8)}
PIECES_BY_RANK = [10, 20, 40, 80]


def rank_and_number(troop):
    return divmod(troop - 86000, 500) if troop >= 86000 else divmod(troop - 80000, 1000)


def piece(troop):
    """What a kind is gathered from."""
    rank, number = rank_and_number(troop)
    return (57900 if troop >= 86000 else 57000 + 200 * rank) + number


@cache
def first_of_their_kind():
    """The first troops of each rank and arm. All others of them gather under the same banner."""
    first = {}
    for row in sorted(read("L_TroopType"), key=lambda row: int(row["ID"])):
        first.setdefault((rank_and_number(int(row["ID"]))[0], int(row["ArmsType"])), int(row["ID"]))
    return {int(row["ID"]): first[rank_and_number(int(row["ID"]))[0], int(row["ArmsType"])] for row in read("L_TroopType")}


def own_totem(troop):
    """Each kind has a banner of its own. Whoever is given one gets that of the first kind (host/troop/Banners.cpp)."""
    rank, number = rank_and_number(troop)
    if rank == 4:
        return 56600 + number
    return 55000 + 500 * rank + (200 if troop >= 86000 else 0) + number


def totem(troop):
    """The banner that raises a kind to its next level."""
    return own_totem(first_of_their_kind()[troop])


def totems(rank):
    """The banners of a rank, one for each arm."""
    return sorted({totem(troop) for troop in first_of_their_kind() if rank_and_number(troop)[0] == rank})


def opened_by(troop, technologies):
    if troop == 80000:
        return {351: 0}
    if troop in BY_BUILDING:
        return dict([BY_BUILDING[troop]])
    if troop in technologies:
        return {technologies[troop]: 1}
    return {piece(troop): PIECES_BY_RANK[rank_and_number(troop)[0]]}


def over_arms(values, usual):
    return {arm: values.get(arm, usual) for arm in range(INFANTRY, FLIGHT + 1)}


def rows():
    technologies = {}
    for row in read("L_TechnologyTroopMapper"):
        technologies.setdefault(int(row["TroopSet"]), int(row["TechID"]))
    special = {int(row["TroopsID"]): int(row["ItemID"]) for row in read("L_Specialbranch")}

    for kind in sorted(read("L_TroopType"), key=lambda row: int(row["ID"])):
        troop, arm = int(kind["ID"]), int(kind["ArmsType"])
        rank, _ = rank_and_number(troop)
        arms = ARMS[arm]
        climb = {name: ratio ** rank for name, ratio in RANKS.items()}
        cost = {resource: nice(amount * climb["cost"]) for resource, amount in arms["cost"].items()}
        healing = {resource: round(amount / 2 + 0.1) for resource, amount in cost.items()} | {SILVER: nice(20 * climb["cost"])}
        if troop in special:
            cost[special[troop]] = 1
        for level in range(1, TOP + 1):
            step = 1 + 0.1 * (level - 1)
            yield {
                "TroopsID": troop, "level": level,
                "Cond": opened_by(troop, technologies) if level == 1 else {totem(troop): 10 * (level - 1)},
                "RecruitCond": cost,
                "CureCond": None if arm == TRAP else healing,
                "RecruitTime": round(3 * climb["time"]),
                "AtkRank": 1 + rank, "DefRank": 1 + rank, "HPRank": 1 + rank, "SpeedRank": 1 + arms["speed"] // 40,
                "Upkeep": 0 if arm == TRAP else round(0.8 * climb["upkeep"], 1),
                "Power": round(10 * climb["power"] * step),
                "Load": arms["load"] + 2 * rank if arms["load"] else 0,
                "HP": round(90 * arms["life"] * climb["life"] * step),
                "Attack": round(54 * arms["close"] * climb["attack"] * step),
                "RangeAttack": round(54 * arms["ranged"] * climb["attack"] * step),
                "SiegeAttack": round(54 * arms["siege"] * climb["attack"] * step),
                "Defence": 0, "AttackInterval": 1,
                "Inhibit": over_arms(STRONG[arm], 1), "Resistance": over_arms(SHELTER[arm], 0),
                "BattleSpeed": arms["speed"], "Range": arms["reach"],
                "ExProperty": [(3016, 1, round(0.025 * level, 3))] if level > 1 else None,
                "Popul": 1,
            }


ITEM_TEXTS = {
    "en_us": ("Muster Scrap: {name}", "Bits of an old muster roll. Gather enough of them, and the {many} will answer.",
              "{} Banner: {}", "Takes any troops of this colour and kind to their next level. Soldiers love a new banner.",
              ("White", "Green", "Blue", "Purple", "Orange")),
    "arab": ("قصاصة تجنيد: {name}", "قصاصات من سجل تجنيد قديم. اجمع ما يكفي منها لتجنيد {name}.",
             "راية {}: {}", "ترفع أي جنود من هذا اللون والسلاح إلى مستواهم التالي. فالجنود يحبون الراية الجديدة.",
             ("بيضاء", "خضراء", "زرقاء", "بنفسجية", "برتقالية")),
    "zh_cn": ("征召残页：{name}", "旧征召名册的残页。集齐之后，{name}便会响应号召。", "{}战旗：{}", "将任意一种同色同类的部队提升一级。新战旗，士兵个个喜欢。",
              ("白色", "绿色", "蓝色", "紫色", "橙色")),
    "cht": ("徵召殘頁：{name}", "舊徵召名冊的殘頁。集齊之後，{name}便會響應號召。", "{}戰旗：{}", "將任意一種同色同類的部隊提升一級。新戰旗，士兵個個喜歡。",
            ("白色", "綠色", "藍色", "紫色", "橙色")),
}


def item_texts(troops, opened_by_pieces):
    arms = {int(row["ID"]): row["ArmsType"] for row in read("L_TroopType")}
    for language, (scrap, scrap_text, banner, banner_text, colours) in ITEM_TEXTS.items():
        names = {}
        for feature in ("troops", "objects"):
            names |= json.loads((project / f"data/text/{language}/{feature}.json").read_text())
        found = {}
        for troop in troops:
            name, rank = names[f"name.{troop}"], rank_and_number(troop)[0]
            _, many = fill(names[f"count.{troop}"], "en_us", n=2).split("2", 1)
            found |= {f"name.{own_totem(troop)}": banner.format(colours[rank], names[f"name.{arms[troop]}"]),
                      f"des.{own_totem(troop)}": banner_text}
            if troop in opened_by_pieces:
                found |= {f"name.{piece(troop)}": scrap.format(name=name), f"des.{piece(troop)}": scrap_text.format(name=name, many=many.strip())}
        texts("troop_items", found, language)


def generate():
    table = list(rows())
    write("L_Troops", table)
    firsts = [row for row in table if row["level"] == 1]
    item_texts([row["TroopsID"] for row in firsts],
               {row["TroopsID"] for row in firsts if 57000 <= next(iter(row["Cond"])) < 58000})
