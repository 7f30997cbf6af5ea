"""Chests: what each grade and quality holds."""

from army import totems
from tables import write
from things import *

COMMON, OTHERS = (70000, 70001, 70003, 70005, 70008, 70010, 70011, 70013), (70014, 70015, 70016, 70020, 70021, 70023, 70024, 70025)


def evenly(things, count=1):
    share = round(1 / len(things), 4)
    return [(thing, count, share if place else round(1 - share * (len(things) - 1), 4)) for place, thing in enumerate(things)]


def award_rows():
    def banners(*ranks):
        return [banner for rank in ranks for banner in totems(rank)]

    lists = {100: [(WHITE_BANNER_INFANTRY, 1, 0.3), (WHITE_BANNER_RANGED, 1, 0.2), (WHITE_BANNER_CAVALRY, 1, 0.15),
                   (WHITE_BANNER_SIEGE_ENGINES, 1, 0.35)]}
    for place, groups in enumerate(((0, 1), (1,), (1, 2), (2,), (2, 3), (3,)), 101):
        lists[place] = evenly(banners(*groups))
    lists |= {200: evenly((SPEED_UP_1_MINUTE, SPEED_UP_3_MINUTES, SPEED_UP_5_MINUTES)),
              201: evenly((SPEED_UP_3_MINUTES, SPEED_UP_5_MINUTES, SPEED_UP_10_MINUTES)),
              202: evenly((SPEED_UP_5_MINUTES, SPEED_UP_10_MINUTES, SPEED_UP_15_MINUTES)),
              203: [(SPEED_UP_5_MINUTES, 2, 0.34), (SPEED_UP_10_MINUTES, 2, 0.33), (SPEED_UP_15_MINUTES, 2, 0.33)]}
    lists |= {300: evenly(range(75000, 75013)), 301: evenly([*range(75013, 75026), *range(75068, 75086)]),
              302: evenly([*range(75500, 75513), *range(75550, 75568)]),
              303: evenly([*range(75513, 75526), *range(75568, 75586)])}
    lists[303][-1] = (76567, 1, lists[303][-1][2])  # one in thirty is a stone for a king
    for place, (colour, group) in enumerate(((0, COMMON), (0, OTHERS), (500, COMMON), (500, OTHERS), (1000, COMMON), (1000, OTHERS)), 400):
        lists[place] = evenly([thing + colour for thing in group])
    for place, group in enumerate((COMMON, OTHERS, COMMON, OTHERS), 406):  # half green, half blue
        lists[place] = evenly([thing + (500 if step % 2 else 1000) for step, thing in enumerate(group)])
    return [{"ID": number, "AwardType": number // 100, "Award": award} for number, award in sorted(lists.items())]


def chest_rows():
    levels = [(1, 8, 1, 4), (9, 11, 5, 5), (12, 13, 6, 6), (14, 16, 7, 8), (17, 18, 9, 9), (19, 21, 10, 10), (22, 23, 11, 11), (24, 25, 12, 13),
              (26, 27, 14, 15), (28, 30, 16, 18)]
    for grade, (low, high, monster_low, monster_high) in enumerate(levels, 1):
        banners, materials = 100 + min(6, (grade - 1) * 2 // 3 + (grade == 2)), 399 + grade
        gold = {1: [5, 8], 2: [6, 10], 3: [25, 40], 4: [100, 150]}
        for quality in range(1, 5):
            times = {1: (1, 2, 0), 2: (1, 3, 1), 3: (2, 2, 1), 4: (3, 5, 1)}[quality]
            drops = {1: [(banners, 2), (200, 1), (materials, 1)], 2: [(banners, 2), (200, 1), (materials, 1)],
                     3: [(banners, 3), (201, 1), (materials, 2)], 4: [(banners, 5), (202, 1), (materials, 4)]}[quality]
            hurry = {1: 0.001, 2: 0.5, 3: 0.6, 4: 0.7}[quality]
            more = {1: 0.001, 2: 0.1, 3: 0.2, 4: 0.4}[quality]
            gem = {1: [(0, 1)], 2: [(300 + grade // 5, 0.15), (0, 0.85)], 3: [(302, 0.2), (0, 0.8)], 4: [(303, 1)]}[quality]
            share = 1 + (grade - 1) if quality < 4 else 1 + 0.4 * (grade - 1)
            coins = [50, 80] if (grade, quality) == (2, 3) else [round(end * share) for end in gold[quality]]
            yield {"ID": 137000 + 10 * grade + quality, "gold": coins, "RegularDrop": drops,
                   "HRandomTimes": times[0], "HeroRandom": [(203, hurry), (0, round(1 - hurry, 3))],
                   "MRandomTimes": times[1], "MateriaRandom": [(materials, more), (0, round(1 - more, 3))],
                   "GRandomTimes": times[2], "GemRandom": gem, "LvRange": [low, high], "MLvRange": [monster_low, monster_high],
                   "UnlockTime": 1800 * grade * 2 ** (quality - 1)}


def generate():
    write("L_ChestAwardInfo", award_rows())
    write("L_ChestInfo", list(chest_rows()))
