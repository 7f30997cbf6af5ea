"""Achievements: chains of deeds, each a little harder. Portraits, march looks and special powers hang on some of them."""

from forms import fill
from tables import LANGUAGES, phrase, read, texts, write
from tasks import (BUILD_TRAP, BUILDINGS, CHEST, COUNT, CRAFTED, GATHER, GEM_MADE, HEAL, HELP, HERO_TRIAL, KILL, KILL_MONSTER, LEVEL,
                   PLAYER_BATTLE, PLUNDER, RECRUITED, TRAIN, TROOP_TRIAL, UNLOCK, word)
from things import *
from trials import FIRST_ZONE, ZONES

GENERAL, BUILD, COLLECT, SOLDIER, BATTLE, EQUIP, TECHNOLOGY = range(7)
INNER = [CASTLE, WALL, BARRACK, HOSPITAL, EMBASSY, VILLA, SMITHY, STOREHOUSE, INSTITUTE, WATCHTOWER, EXP_ALTAR, MARKET]
OUTER = [FARM, LOGGING, QUARRY, ORE_FIELD]


def counts(kind, goods=0, thing=0):
    return lambda number: [(kind, goods, thing, number)]


def levels(things):
    return lambda number: [(LEVEL, 0, thing, number) for thing in things]


# Name, text, type, its ids in order, the numbers to reach, what a target looks like; {n} is the number.
CHAINS = [
    ("Town Planner", "Raise every building inside the wall to level {n}.", BUILD, range(140000, 140004), (5, 10, 20, 30), levels(INNER)),
    ("Out in the Fields", "Raise a farm, a logging camp, a quarry and an ore mine to level {n}.", BUILD, range(140004, 140007), (5, 10, 20), levels(OUTER)),
    ("Ploughed Land", "Own {n} farms.", BUILD, [140007, 140008], (4, 8), counts(BUILDINGS, 0, FARM)),
    ("Full Barracks", "Train {n} soldiers.", SOLDIER, [140009, 140010, 140011, 140014], (1000, 10000, 100000, 500000), counts(TRAIN)),
    ("Woodcutter's Friend", "Gather {n} wood on the map.", COLLECT, [140012, 140013], (100000, 2000000), counts(GATHER, WOOD)),
    ("Clinking Carts", "Gather {n} silver on the map.", COLLECT, range(140015, 140019), (20000, 200000, 2000000, 20000000), counts(GATHER, SILVER)),
    ("Bread for All", "Gather {n} food on the map.", COLLECT, range(140019, 140023), (50000, 500000, 5000000, 50000000), counts(GATHER, FOOD)),
    ("Fewer Monsters", "Defeat {n} monsters on the map.", BATTLE, range(140023, 140026), (10, 100, 500), counts(KILL_MONSTER)),
    ("Sharp End", "Defeat {n} enemy soldiers.", BATTLE, range(140026, 140031), (500, 5000, 50000, 500000, 5000000), counts(KILL)),
    ("Helping Yourself", "Plunder {n} food.", BATTLE, range(140031, 140034), (100000, 1000000, 10000000), counts(PLUNDER, FOOD)),
    ("Unfriendly Wall", "Build {n} traps.", SOLDIER, [140034, 140035, 140069], (500, 5000, 50000), counts(BUILD_TRAP)),
    ("Spears Up", "Train {n} infantry.", SOLDIER, range(140039, 140043), (500, 5000, 50000, 200000), counts(TRAIN, 0, 270)),
    ("On Their Feet Again", "Heal {n} wounded soldiers.", SOLDIER, range(140043, 140046), (200, 5000, 50000), counts(HEAL)),
    ("Strings and Feathers", "Train {n} ranged troops.", SOLDIER, [140036, 140037, 140038, 140046], (500, 5000, 50000, 200000), counts(TRAIN, 0, 272)),
    ("Hay Bill", "Train {n} cavalry.", SOLDIER, range(140047, 140051), (500, 5000, 50000, 200000), counts(TRAIN, 0, 271)),
    ("Wheels Within Walls", "Train {n} siege engines.", SOLDIER, range(140051, 140055), (500, 5000, 50000, 200000), counts(TRAIN, 0, 273)),
    ("Uninvited", "Win {n|a battle against another lord|{n} battles against other lords}.", BATTLE, [140061, 140062, 140063, 140055], (1, 10, 50, 200), counts(COUNT, PLAYER_BATTLE)),
    ("Tales by the Fire", "Win {n} hero trials.", GENERAL, [140064, 140065, 140066, 140056], (10, 50, 200, 1000), counts(COUNT, HERO_TRIAL)),
    ("Worn-Out Boots", "Win {n} troop trials.", GENERAL, [140067, 140068, 140070, 140057], (5, 20, 60, 140), counts(COUNT, TROOP_TRIAL)),
    ("Hammer and Tongs", "Craft {n|a piece|{n} pieces} of equipment.", EQUIP, [140071, 140072, 140073, 140058], (1, 10, 50, 200), counts(COUNT, CRAFTED)),
    ("Steady Hand", "Combine gems {n|once|{n} times}.", EQUIP, [140074, 140075, 140076, 140059], (1, 20, 100, 400), counts(COUNT, GEM_MADE)),
    ("Candle Ends", "Raise the institute to level {n}.", TECHNOLOGY, [140077, 140078, 140079, 140060], (5, 10, 20, 30), levels([INSTITUTE])),
    ("Know Your Neighbour", "Research scouting to level {n}.", TECHNOLOGY, range(140080, 140083), (1, 5, 10), levels([SCOUTING])),
    ("War Studies", "Research three arts of war to level {n}.", TECHNOLOGY, range(140083, 140086), (1, 3, 5), levels([DRILL_YARD, SHARPENED_STEEL, LAYERED_MAIL])),
    ("House Studies", "Research three arts of the land to level {n}.", TECHNOLOGY, range(140086, 140089), (1, 3, 5), levels([CROP_ROTATION, TWO_MAN_SAWS, SLATE_WEDGES])),
    ("Wall Studies", "Research both arts of the wall to level {n}.", TECHNOLOGY, range(140089, 140092), (1, 3, 5), levels([TRAPCRAFT, OILED_HINGES])),
    ("Room for One More", "Recruit {n|a hero|{n} heroes} in the tavern.", GENERAL, range(140092, 140096), (1, 10, 50, 200), counts(COUNT, RECRUITED)),
    ("What Is in the Box", "Open {n|a chest|{n} chests}.", COLLECT, range(140096, 140100), (1, 20, 100, 500), counts(COUNT, CHEST)),
    ("Good Neighbour", "Help your alliance {n} times.", GENERAL, range(140100, 140104), (10, 100, 1000, 10000), counts(COUNT, HELP)),
    ("Deep Shafts", "Gather {n} ore on the map.", COLLECT, range(140104, 140108), (50000, 500000, 5000000, 50000000), counts(GATHER, ORE)),
    ("Quarry Dust", "Gather {n} stone on the map.", COLLECT, range(140108, 140112), (50000, 500000, 5000000, 50000000), counts(GATHER, STONE)),
    ("High Seat", "Raise the castle to level {n}.", BUILD, range(140112, 140118), (5, 10, 15, 20, 25, 30), levels([CASTLE])),
    ("Thick Stones", "Raise the wall to level {n}.", BUILD, range(140118, 140122), (5, 10, 20, 30), levels([WALL])),
    ("They Can Manage Without You", "Win the hero trial {place}. From then on your heroes may fight by themselves.", GENERAL, [140163], (340005,),
     lambda zone: [(UNLOCK, 0, zone, 1)]),
    ("Into the Glass", "Win the hero trial {place}.", GENERAL, [140192, 140193, 140194], (340053, 340125, 340233), lambda zone: [(UNLOCK, 0, zone, 1)]),
    ("Field Marshal", "Win the last troop trial of chapter {n}.", BATTLE, [140190, 140191, 140195], (5, 12, 20),
     lambda chapter: [(UNLOCK, 0, 300000 + 7 * chapter - 1, 1)]),
    ("Loaded Mules", "Plunder {n} wood.", BATTLE, range(140220, 140224), (100000, 1000000, 10000000, 50000000), counts(PLUNDER, WOOD)),
    ("Thunder Hooves", "Train {n} soldiers of the fourth rank.", SOLDIER, range(140224, 140228), (200, 2000, 20000, 100000), counts(TRAIN, 0, 213)),
    ("Swift Wagons", "Plunder {n} silver.", COLLECT, range(140199, 140203), (50000, 500000, 5000000, 25000000), counts(PLUNDER, SILVER)),
    ("Harvest Champion", "Gather {n} goods of any kind on the map.", COLLECT, range(140205, 140210), (100000, 1000000, 10000000, 50000000, 200000000), counts(GATHER)),
    ("Storm Rider", "Defeat {n} monsters on the map.", BATTLE, range(140211, 140215), (50, 250, 1000, 3000), counts(KILL_MONSTER)),
    ("Field Marshals' Own", "Win {n|a battle against another lord|{n} battles against other lords}.", BATTLE, range(140216, 140220), (20, 100, 400, 1000), counts(COUNT, PLAYER_BATTLE)),
    ("Grand Caravan", "Plunder {n} goods of any kind.", COLLECT, range(140228, 140232), (200000, 2000000, 20000000, 200000000), counts(PLUNDER)),
]
GIVEN_GOLD = {140000: 100, 140001: 200, 140002: 1000, 140003: 2000, 140004: 100, 140005: 200, 140006: 500}


def gifts():
    """What other tables say an achievement unlocks."""
    found = {}
    for table, gift, column in (("L_AchievementSpecial", "SpecailID", "AchievementID"), ("L_HeadOfAchievement", "HeadID", "AchievementID"),
                                ("L_MarchIcon", "MarchID", "AchievementID")):
        for row in read(table):
            if row[column]:
                found.setdefault(int(row[column]), []).append(int(row[gift]))
    return found


def numbered(zone):
    """Its chapter and its place there: the map of the trials shows no more of those to come."""
    chapter, place = divmod(zone - FIRST_ZONE, ZONES)
    return chapter + 1, place + 1


def said(language):
    """Names are numbered within their chain."""
    found = {}
    for name, text, _, ids, numbers, _ in CHAINS:
        for achievement, number, numeral in zip(ids, numbers, ("I", "II", "III", "IV", "V", "VI")):
            place = "{}-{} {}".format(*numbered(number), word(number, language)) if "{place}" in text else ""
            found[f"name.{achievement}"] = phrase(name, language) + (f" {numeral}" if len(numbers) > 1 else "")
            found[f"des.{achievement}"] = fill(phrase(text, language), language, n=number, place=place)
    return dict(sorted(found.items(), key=lambda entry: int(entry[0].split(".")[1])))


def generate():
    gift, rows = gifts(), []
    for _, _, kind, ids, numbers, target in CHAINS:
        before = 1
        for step, (achievement, number) in enumerate(zip(ids, numbers)):
            targets = target(number)
            points = (10, 20, 30, 50, 60, 80)[step]
            prize = [(GOLD, GIVEN_GOLD.get(achievement, (50, 100, 250, 500, 1000, 2000)[step])), *((one, 1) for one in gift.get(achievement, []))]
            rows.append({"achievementID": achievement, "Type": targets[0][0], "PTID": before,
                         "Target": ",".join("=".join(map(str, one)) for one in targets),
                         "Prize": ",".join(f"{thing}=0={count}" for thing, count in prize), "Point": points, "Other": kind,
                         "Jump": [one[2] for one in targets] if targets[0][0] == LEVEL else None})
            before = achievement
    assert len(rows) == len({row["achievementID"] for row in rows})
    missing = set(gift) - {row["achievementID"] for row in rows}
    assert not missing, missing
    write("L_Achievement", sorted(rows, key=lambda row: row["achievementID"]))
    for language in LANGUAGES:
        texts("achievements", said(language), language)
