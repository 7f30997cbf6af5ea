"""The world map: monsters, fields to gather from, the ground that belongs to the throne; and the city of the opening movie."""

from curves import nice
from tables import write
from things import *

FIVE = (SILVER, FOOD, WOOD, STONE, ORE)
TOP_MONSTER = 18


def spoils(chest, amount, chances):
    """A chest with a small chance, gems and materials with a smaller one, resources else."""
    return [(chest, 1, 0.03), (SMALL_GEM_BOX, 1, 0.02), (SMALL_MATERIAL_BOX, 1, 0.02)] + \
        [(resource, amount, chance) for resource, chance in zip(FIVE, chances)]


# The first six are given; from then on each level fields a quarter more, of better kinds.
FIRST = [
    ([(SPEARMAN, 1, 50), (DWARVEN_GUNNER, 1, 50)], [(resource, 5000, 0.2) for resource in FIVE]),
    ([(DWARVEN_GUNNER, 1, 240), (OUTRIDER, 1, 240)], [(resource, 8000, 0.2) for resource in FIVE]),
    ([(DWARVEN_GUNNER, 2, 300), (OUTRIDER, 2, 300), (STONE_THROWER, 2, 400)], spoils(TIN_TREASURE_CHEST, 20000, (0.19, 0.19, 0.19, 0.18, 0.18))),
    ([(ORC_GRUNT, 2, 1000), (ELVEN_ARCHER, 2, 1000)], spoils(TIN_TREASURE_CHEST, 40000, (0.19, 0.19, 0.19, 0.18, 0.18))),
    ([(ELVEN_ARCHER, 3, 2000), (WOLF_RIDER, 3, 2000)], spoils(TIN_TREASURE_CHEST, 50000, (0.19, 0.19, 0.19, 0.18, 0.18))),
    ([(ORC_CROSSBOWMAN, 3, 4000), (LANCER, 3, 1000), (TREBUCHET, 3, 4000)], spoils(COPPER_TREASURE_CHEST, 60000, (0.19, 0.19, 0.19, 0.18, 0.18))),
]
COUNTS = [320, 320, 320, 320, 220, 180]


def horde(level):
    # The better rank comes in at level 12: fewer of them keep the step from level to level even.
    rank, first = (ORC_WARRIOR, 3000) if level < 12 else (ORC_WARLORD, 1950)
    each = nice(first * 1.25 ** (level - 6), 2)
    return [(rank + kind, min(10, level // 2 + 1), each) for kind in ((level + step) % 3 for step in range(2))]


def ring(level):
    """The ring of the map that they roam: the strongest camp around the throne."""
    return 1 + (level > 4) + (level > 9) + (level > 13)


def monsters():
    for level in range(1, TOP_MONSTER + 1):
        if level <= len(FIRST):
            troops, reward = FIRST[level - 1]
        else:
            chest, banner = ((COPPER_TREASURE_CHEST, BUNDLE_OF_GREEN_BANNERS) if level < 10 else
                             (SILVER_TREASURE_CHEST, BUNDLE_OF_BLUE_BANNERS) if level < 14 else
                             (GOLDEN_TREASURE_CHEST, BUNDLE_OF_PURPLE_BANNERS))
            troops = horde(level)
            reward = [(banner, 1, 0.03)] + spoils(chest, nice(60000 * 1.22 ** (level - 6)), (0.18, 0.18, 0.18, 0.18, 0.18))
        yield 30499 + level, level, troops, reward, COUNTS[level - 1] if level <= 6 else max(10, 180 - 14 * (level - 6))
    # Guests of the holidays: always the same, wherever they camp. What they carry grows as it does with all others.
    for place, block in enumerate((30900, 30901, 30902, 30909, 30912, 30916)):
        level = 3 + 3 * place
        yield block, level, FIRST[level - 1][0] if level <= len(FIRST) else horde(level), [
            (PAPER_LANTERN_BOX + min(place, 4), 1, 0.2), (SLATE_TREASURE_CHEST, 1 + place // 2, 0.1),
            (SILVER, nice(50000 * 1.22 ** (level - 3)), 0.7)], 40


FIELDS = {30300: SILVER, 30306: FOOD, 30312: WOOD, 30318: STONE, 30324: ORE}
HIDDEN = {FOOD: (3, 5, 8, 10, 11, 13, 14), WOOD: (0, 1, 15, 16, 20, 3, 5), STONE: (8, 10, 0, 1, 13, 15, 20), ORE: (11, 14, 16, 20, 0, 5, 8)}
SILVER_COUNTS, OTHER_COUNTS = (176, 148, 120, 64, 36, 8), (354, 298, 242, 130, 74, 18)
SPREAD = [{1: 1}, {1: 0.34, 2: 0.66}, {1: 0.15, 2: 0.28, 3: 0.57}, {2: 0.5, 3: 0.5}, {3: 0.1, 4: 0.9}, {4: 1}]


def fields():
    for first, resource in FIELDS.items():
        for level in range(1, 7):
            amount = 50000 if level == 1 else 100000 * (level - 1)
            yield {"BlockID": first + level - 1, "Lv": level, "BaseGatherSpeed": 40000 + 10000 * level,
                   "TotalResource": {resource: amount if resource == SILVER else 2 * amount},
                   "Reward": [(70000 + offset, 1, 0.028) for offset in HIDDEN[resource]] if resource in HIDDEN else None,
                   "count": (SILVER_COUNTS if resource == SILVER else OTHER_COUNTS)[level - 1], "lvRate": SPREAD[level - 1]}
    # Three armies that dig day and night bring some 250 gold, half of what a day brings otherwise.
    for level, amount in enumerate((10, 20, 40), 1):
        yield {"BlockID": 30330 + level, "Lv": level, "BaseGatherSpeed": 2 + level, "TotalResource": {GOLD: amount},
               "Reward": None, "count": 40 - 10 * level, "lvRate": {4: 1}}


# The city that the opening movie shows: everything built, everything at its best. The alliance square has one level only.
MOVIE_CITY = {
    CASTLE: [1014], WALL: [1027], HOSPITAL: [1015], EMBASSY: [1010], PRISON: [1023], INSTITUTE: [1011], WATCHTOWER: [1018],
    BARRACK: [1019, 1020, 1022, 1025], VILLA: [1001, 1002, 1003, 1004], SMITHY: [1005], STOREHOUSE: [1006], EXP_ALTAR: [1007], ALTAR: [1013],
    WAR_HALLS: [1016], MARKET: [1008], PUB: [1009], PRAY: [1024], FARM: [2001, 2002, 2003, 2004], LOGGING: [2005, 2006, 2007, 2008],
    QUARRY: [2009, 2010, 2011, 2012], ORE_FIELD: [2013, 2014, 2015, 2016], BUNKER: [2017], GOLD_MINE: [2018]}


def generate():
    write("L_Monster", [{"BlockID": block, "Lv": level, "Troop": troops, "Reward": reward, "count": count, "RefreshTime": 600,
                         "ExpRatio": 0.1, "lvRate": {ring(level): 1}, "Time": 86400 if block >= 30900 else 0}
                        for block, level, troops, reward, count in monsters()])
    write("L_ResourceGather", list(fields()))
    write("L_ProtectBlock", [{"Index": 1 + 16 * column + row, "Pos": [167 + column, 167 + row]}
                             for column in range(16) for row in range(16)])
    given = {CASTLE: 26, WALL: 69, HOSPITAL: 70, EMBASSY: 71, PRISON: 72, INSTITUTE: 73, WATCHTOWER: 74}
    numbers = iter(range(75, 200))
    write("L_CitySimulations", [{"ObjectID": kind, "PrivateID": given.get(kind) or next(numbers), "lv": 1 if kind == PRAY else 30, "tag": tag}
                                for kind, tags in MOVIE_CITY.items() for tag in tags])
