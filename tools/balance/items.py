"""What using an item gives: packages, speed-ups, experience, chests, and the items that start a bonus for some time."""

import json

from army import totems
from curves import FOOD, GOLD, HERO_EXP, ORE, SILVER, STONE, WOOD
from forms import fill
from tables import project, read, texts, write

VIP_POINTS, TRIAL_EXP, LUCKY_COINS, SPEED_UP = 355, 705, 366, 2605
ANYBODY = {351: 0}  # can be used from the bag, whoever owns it

HOUR, DAY = 3600, 86400
SPEED_UPS = {46000: 60, 46001: 180, 46002: 300, 46003: 600, 46005: 900, 46200: HOUR, 46400: 3 * HOUR, 46401: 8 * HOUR,
             46402: 15 * HOUR, 46403: DAY, 47000: 3 * DAY, 47001: 7 * DAY}

# The same twelve sizes of every resource; the last two digits but one are the colour.
SIZES = {0: 5000, 1: 10000, 2: 20000, 3: 50000, 4: 100000, 100: 150000, 101: 250000, 102: 400000,
         200: 600000, 201: 1000000, 202: 2000000, 203: 5000000}
RESOURCES = {90000: FOOD, 91000: WOOD, 92000: STONE, 93000: ORE, 94000: SILVER}

FIXED = {
    **{95000 + n: {GOLD: amount} for n, amount in enumerate((10, 20, 50, 100, 200))},
    97008: {HERO_EXP: 50000}, 97009: {HERO_EXP: 200000}, 98001: {HERO_EXP: 1000000}, 98002: {HERO_EXP: 5000000},
    97010: {VIP_POINTS: 100}, 97012: {VIP_POINTS: 300}, 98000: {VIP_POINTS: 1000},
    99650: {LUCKY_COINS: 100}, 99701: {LUCKY_COINS: 300}, 99750: {LUCKY_COINS: 500}, 99751: {LUCKY_COINS: 1000},
    100025: {TRIAL_EXP: 100}, 100026: {TRIAL_EXP: 300}, 100027: {TRIAL_EXP: 700}, 100028: {TRIAL_EXP: 1600},
}

# A chest gives one of these things, each with its chance.
GEMS = {quality: 200000 + quality for quality in range(4)}
MATERIALS = {quality: 200100 + quality for quality in range(4)}
CHESTS = {
    96000: GEMS[0], 97000: GEMS[2], 97500: GEMS[3],
    96001: MATERIALS[0], 96501: MATERIALS[1], 97001: MATERIALS[2], 97502: MATERIALS[3],
}
PAIRS = {97501: GEMS[2], 97503: MATERIALS[2], 97505: MATERIALS[3]}  # two of it
SMALL_JEWELS = [*range(75013, 75026), *range(75500, 75513)]  # of levels 2 and 3
# Banners raise troops, muster scraps open the rarest kinds. A chest holds one sort of them, of its own colour.
BANNERS = {96100: 0, 96600: 1, 97100: 2, 97600: 3, 98100: 4}
MUSTER = 97601
SHARDS = 210400  # a hundred make a sickle
SATCHEL = 96502  # cards that turn buildings into those of another people
TREASURES = {  # found on monsters and in gifts, better with each colour
    96010: [(46002, 3, 0.15), (96100, 1, 0.1), (90001, 2, 0.15), (91001, 2, 0.15), (92001, 2, 0.1), (93001, 2, 0.1), (96000, 1, 0.1), (95000, 1, 0.05), (SHARDS, 50, 0.05), (99650, 1, 0.05)],
    96510: [(46003, 3, 0.15), (96600, 1, 0.1), (90003, 1, 0.1), (91003, 1, 0.1), (92003, 1, 0.1), (93003, 1, 0.1), (96500, 1, 0.1), (95001, 1, 0.05),
            (SHARDS, 100, 0.05), (99650, 1, 0.05), (96503, 1, 0.05), (97002, 1, 0.05)],
    97015: [(46200, 2, 0.15), (97100, 1, 0.1), (97003, 1, 0.2), (97005, 1, 0.1), (94003, 2, 0.1), (SATCHEL, 1, 0.15), (97000, 1, 0.1), (95002, 1, 0.05), (99701, 1, 0.05)],
    97510: [(46400, 2, 0.1), (97600, 1, 0.1), (MUSTER, 1, 0.05), (97004, 1, 0.15), (94100, 1, 0.1), (SATCHEL, 2, 0.1), (97006, 1, 0.1), (102018, 20, 0.1), (97500, 1, 0.1),
            (95003, 1, 0.05), (99750, 1, 0.05)],
    97520: [(46401, 2, 0.1), (98100, 1, 0.1), (MUSTER, 1, 0.05), (90101, 2, 0.15), (94101, 1, 0.1), (102019, 30, 0.1), (97007, 1, 0.15), (97502, 1, 0.1), (95004, 1, 0.05),
            (99751, 1, 0.05), (96504, 1, 0.05)],
    97002: [(102017, 5, 0.34), (102018, 5, 0.33), (102019, 5, 0.33)],
    97504: [(97500, 1, 0.4), (97502, 1, 0.4), (46403, 1, 0.15), (95004, 2, 0.05)],
    SATCHEL: [(card, count, share) for people in (102030, 102034, 102038) for card, count, share in ((people, 6, 0.2), (people + 1, 1, 0.0667), (people + 2, 1, 0.0666))],
    96503: [(102029, 1, 0.5), (97008, 1, 0.5)], 96504: [(102029, 3, 0.5), (97009, 1, 0.5)],
    97003: [(46200, 3, 1), (90003, 3, 1), (91003, 3, 1)], 97004: [(46400, 3, 1), (92004, 3, 1), (93004, 3, 1)],
    97005: [(42003, 1, 1), (45000, 1, 1), (47400, 1, 1)],
    97006: [(100650, 10, 0.34), (100651, 10, 0.33), (100652, 10, 0.33)], 97007: [(100650, 30, 0.34), (100651, 30, 0.33), (100652, 30, 0.33)],
    100501: [(46400, 1, 0.3), (97010, 2, 0.25), (96500, 1, 0.2), (46401, 1, 0.15), (98000, 1, 0.1)],  # Lantern Days
    98500: [(46403, 1, 1), (97500, 1, 1), (95003, 1, 1)], 98501: [(47000, 1, 1), (97502, 2, 1), (95004, 2, 1)],
    99000: [(46200, 5, 1), (90004, 3, 1), (91004, 3, 1), (97010, 2, 1)], 99100: [(46400, 5, 1), (92100, 3, 1), (93100, 3, 1), (97012, 2, 1)],
    99200: [(46401, 5, 1), (94100, 5, 1), (97500, 1, 1), (98000, 1, 1)], 99300: [(46403, 5, 1), *((resource + 203, 1, 1) for resource in RESOURCES), (97502, 2, 1), (98000, 2, 1)],
}
HOLIDAY = {  # opened for gold, while the days last
    99800: (20, [(46200, 2, 1), (90003, 2, 1)]), 99801: (50, [(46400, 2, 1), (91004, 2, 1)]),
    99802: (100, [(46401, 2, 1), (97000, 1, 1)]), 99803: (200, [(46403, 1, 1), (97500, 1, 1)]),
    99804: (500, [(47000, 1, 1), (97502, 2, 1), (98000, 1, 1), (102006, 1, 1)]),
}

# Things that are asked for elsewhere and can't be used from the bag: plans, cards, portals, keepsakes.
KEPT = [*range(100000, 100018), 100023, 100024, 100031, 100200, 100350, 100500, 100650, 100651,
        100652, 102000, 102001, 102002, 102003, 102004, 102005, 102006, 102007, 102010, 102011, 102012, 102013, 102015, 102016,
        102017, 102018, 102019, 102020, 102021, 102025, 102026, 102027, 102029, *range(102030, 102042), *range(102043, 102047),
        210200, 210201, 210202, 210400]

# Gold to hand out. Only a red bag takes it out of them.
COUPONS = {9000: 200, 9001: 500, 9002: 1000, 9003: 2000}

PRODUCTION = (417, 416, 419, 418, 425)  # food, wood, stone, ore, silver
CITY_LOOKS = {42017: 30, 42018: 30, 42019: 30, 42021: 7, 42022: 7, 42023: 7, 42024: 15, 42025: 15, 42026: 15,
              42027: 30, 42028: 30, 42029: 30, 42030: 30, 42031: 30,
              42917: 7, 42918: 7, 42919: 7, 42921: 3, 42922: 1, 42923: 1, 42924: 5, 42925: 5, 42926: 5}
BUFFS = {  # duration, bonuses
    41000: (DAY, {426: 0.25}), 41001: (DAY, {426: 0.5}), 41002: (DAY, {457: 1}), 41003: (DAY, {431: 0.25}), 41004: (DAY, {450: 1}),
    41007: (DAY, {422: 0.5}), 42084: (DAY, {422: 0.5}),
    42000: (8 * HOUR, {455: 1, 456: 1}), 42001: (DAY, {455: 1, 456: 1}), 42002: (3 * DAY, {455: 1, 456: 1}), 42015: (HOUR, {455: 1, 456: 1}),
    42003: (12 * HOUR, {452: 0.2}), 42004: (DAY, {452: 0.2}), 45000: (12 * HOUR, {451: 0.2}), 45001: (DAY, {451: 0.2}),
    42005: (5 * DAY, {431: 0.25}), 42006: (DAY, {431: 0.5}), 43004: (5 * DAY, {431: 0.5}),
    **{42007 + n: (DAY, {addition: 0.25}) for n, addition in enumerate(PRODUCTION)},
    **{45002 + n: (7 * DAY, {addition: 0.25}) for n, addition in enumerate(PRODUCTION)},
    42012: (7 * DAY, {450: 1}), 44001: (30 * DAY, {450: 1}), 42013: (2 * DAY, {466: 1}), 42016: (DAY, {480: 1}), 42044: (7 * DAY, {480: 1}),
    43000: (DAY, {456: 1}), 43001: (7 * DAY, {456: 1}), 44000: (DAY, {427: 0.25}), 47400: (0, {421: 0.25}), 47600: (0, {421: 0.5}),
    # For a short time and for a long one it is the same look, so that one makes the other last longer.
    **{look: (days * DAY, {471: look - 900 if look > 42900 else look, 421: 0.05}) for look, days in CITY_LOOKS.items()},
    # What an alliance's research gives its members for a day, plain and strong.
    **{42060 + 2 * n + strong: (DAY, {402 + n: 0.1 if strong else 0.05}) for n in range(10) for strong in (0, 1)},
}
BLESSINGS = range(42060, 42080)  # bought for the whole alliance, never held in a bag
DEEDS = {  # the powers of achievements: buffs of a type of their own, known by their id
    40000 + n: {491: 40000 + n, addition: value} for n, (addition, value) in enumerate([
        (415, 0.05), (415, 0.08), (424, 0.05), (424, 0.08), (401, 0.05), (401, 0.08), (422, 0.1), (422, 0.15), (432, 0.03),
        (432, 0.05), (411, 0.03), (411, 0.05), (421, 0.05), (427, 0.1)])}
# Throne titles: honours first, then those that nobody asks for.
TITLES = {45028: {432: 0.1, 411: 0.1, 415: 0.1},
          45010: {432: 0.08}, 45011: {411: 0.08}, 45012: {410: 0.08}, 45013: {421: 0.1}, 45014: {415: 0.1}, 45015: {424: 0.1},
          45016: {422: 0.2}, 45017: {401: 0.15},
          45020: {432: -0.05}, 45021: {411: -0.05}, 45022: {410: -0.05}, 45023: {421: -0.1}, 45024: {415: -0.1}, 45025: {424: -0.1},
          45026: {422: -0.2}, 45027: {401: -0.15}}


def one_of(items, count):
    return [(item, count, round(1 / len(items), 4)) for item in items]


def banners_and_scraps():
    found = {chest: one_of(totems(rank), 5) for chest, rank in BANNERS.items()}
    first = [row for row in read("L_Troops") if row["level"] == "1"]
    return found | {MUSTER: one_of([int(row["Cond"].split(":")[0]) for row in first if row["Cond"].startswith("57")], 2)}


def usable():
    """Every item that can be opened or used, with what it gives."""
    found = {first + size: [(resource, amount // 2 if resource == SILVER else amount, 1)]
             for first, resource in RESOURCES.items() for size, amount in SIZES.items()}
    found |= {item: [(key, amount, 1) for key, amount in result.items()] for item, result in FIXED.items()}
    drawn = {int(row["Index"]): [tuple(float(part) if "." in part else int(part) for part in entry.split(":"))
                                 for entry in row["Result"].split()] for row in read("L_PrivateObject")}
    found |= {chest: drawn[source] for chest, source in CHESTS.items()} | {96500: one_of(SMALL_JEWELS, 1)}
    found |= {chest: [(thing, 2, chance) for thing, _, chance in drawn[source]] for chest, source in PAIRS.items()}
    return found | TREASURES | banners_and_scraps()


def generate():
    rows = [{"Index": item, "Cond": None, "Result": [(SPEED_UP, seconds, 1)], "SellResult": {SILVER: 1}}
            for item, seconds in SPEED_UPS.items()]
    rows += [{"Index": item, "Cond": ANYBODY, "Result": result, "SellResult": {SILVER: 1}} for item, result in usable().items()]
    rows += [{"Index": box, "Cond": {GOLD: price}, "Result": result, "SellResult": None} for box, (price, result) in HOLIDAY.items()]
    rows += [{"Index": item, "Cond": None, "Result": None, "SellResult": {SILVER: 1}} for item in KEPT]
    rows += [{"Index": item, "Cond": None, "Result": [(GOLD, gold, 1)], "SellResult": {SILVER: 1}} for item, gold in COUPONS.items()]
    write("L_Object", sorted(rows, key=lambda row: row["Index"]))

    timed = [(item, duration, result, 0) for item, (duration, result) in BUFFS.items()]
    timed += [(item, 0, result, 3) for item, result in DEEDS.items()]
    timed += [(item, 0, result, 0) for item, result in TITLES.items()]
    write("L_BuffObject", [{"ObjID": item, "Cond": ANYBODY if duration and item not in BLESSINGS else None,
                            "NeedTime": duration, "Result": result, "SellResult": {SILVER: 1}, "Type": kind}
                           for item, duration, result, kind in sorted(timed)])
    for language in WORDS:
        texts("packages", package_texts(language), language)


# The texts that repeat numbers from above are made here, so that they never tell anything else.
WORDS = {
    "en_us": dict(sizes="Pouch Basket Sack Crate Chest Cart Wagon Barge Barn Storeroom Warehouse Treasury".split(), look="A new look for your city. ",
                  package="{size} of {name}", holds="Holds {amount} {name}.", speed="Speed-up: {time}", speeds="Takes {time} off any job.",
                  bonus="{name} +{share}% for {time}.", always="{name} {share:+}%.", switch="{name} for {time}.", march="Your march moves {share}% faster.",
                  gives="Gives {amount} {name}.", units=("{n} {n|minute|minutes}", "{n} {n|hour|hours}", "{n} {n|day|days}")),
    "arab": dict(sizes=["كيس", "سلة", "شوال", "صندوق", "خزانة", "عربة", "عربة {name} الكبيرة", "مركب", "صومعة", "مخزن", "مستودع", "خزينة"],
                 look="مظهر جديد لمدينتك. ",
                 package="{size} {name}", holds="يحتوي على {amount} من {name}.", speed="تسريع: {time}", speeds="يقصّر أي عمل بمقدار {time}.",
                 bonus="{name} +{share}% لمدة {time}.", always="{name} {share:+}%.", switch="{name} لمدة {time}.", march="يزحف جيشك أسرع بنسبة {share}%.",
                 gives="يمنح {amount} من {name}.", units=("{n|دقيقة واحدة|دقيقتين|{n} دقائق|{n} دقيقة}", "{n|ساعة واحدة|ساعتين|{n} ساعات|{n} ساعة}",
                                                         "{n|يوم واحد|يومين|{n} أيام|{n} يومًا|{n} يوم}")),
    "zh_cn": dict(sizes="一袋 一篮 一麻袋 一箱 一柜 一车 一大车 一船 一仓 一库 一大库 一宝库".split(), look="城市换上新外观。",
                  package="{size}{name}", holds="内含{amount}{name}。", speed="加速：{time}", speeds="任意工作缩短{time}。",
                  bonus="{name}+{share}%，持续{time}。", always="{name}{share:+}%。", switch="{name}，持续{time}。", march="行军速度加快{share}%。",
                  gives="{name}+{amount}。", units=("{n}分钟", "{n}小时", "{n}天")),
    "cht": dict(sizes="一袋 一籃 一麻袋 一箱 一櫃 一車 一大車 一船 一倉 一庫 一大庫 一寶庫".split(), look="城市換上新外觀。",
                package="{size}{name}", holds="內含{amount}{name}。", speed="加速：{time}", speeds="任何一項工作縮短{time}。",
                bonus="{name}+{share}%，持續{time}。", always="{name}{share:+}%。", switch="{name}，持續{time}。", march="行軍速度加快{share}%。",
                gives="{name}+{amount}。", units=("{n}分鐘", "{n}小時", "{n}天")),
}


def span(seconds, language):
    size, unit = next((size, unit) for size, unit in zip((DAY, HOUR, 60), reversed(WORDS[language]["units"])) if seconds % size == 0)
    return fill(unit, language, n=seconds // size)


def package_texts(language):
    words = WORDS[language]
    names = {}
    for feature in ("objects", "additions"):
        names |= json.loads((project / f"data/text/{language}/{feature}.json").read_text())
    found = {}
    for first, resource in RESOURCES.items():
        name = names[f"name.{resource}"]
        for title, (size, amount) in zip(words["sizes"], SIZES.items()):
            amount = amount // 2 if resource == SILVER else amount
            found[f"name.{first + size}"] = (title if "{" in title else words["package"]).format(size=title, name=name)
            found[f"des.{first + size}"] = words["holds"].format(amount=f"{amount:,}", name=name)
    for item, seconds in SPEED_UPS.items():
        time = span(seconds, language)
        found |= {f"name.{item}": words["speed"].format(time=time), f"des.{item}": words["speeds"].format(time=time)}
    for item, result in FIXED.items():
        (key, amount), = result.items()
        found[f"des.{item}"] = words["gives"].format(amount=f"{amount:,}", name=names[f"name.{key}"])
    for item, (duration, result) in BUFFS.items():
        key, value = list(result.items())[-1]
        key, value = (455, 1) if 455 in result else (key, value)
        if duration == 0 and key == 421 and 471 not in result:
            found[f"des.{item}"] = words["march"].format(share=round(value * 100))
        elif duration:
            pattern = (words["look"] if item in CITY_LOOKS else "") + (words["switch"] if value == 1 else words["bonus"])
            found[f"des.{item}"] = pattern.format(name=names[f"name.{key}"], share=round(value * 100), time=span(duration, language))
    for item, result in (DEEDS | TITLES).items():
        found[f"des.{item}"] = ("" if language in ("zh_cn", "cht") else " ").join(words["always"].format(name=names[f"name.{key}"], share=round(value * 100))
                                        for key, value in result.items() if key != 491)
    # A power and a title of the throne bring what their buff does.
    for table, known_by, buff in (("L_AchievementSpecial", "SpecailID", "BuffID"), ("L_ThroneWarTitle", "TitleID", "BuffItemID")):
        found |= {f"des.{row[known_by]}": found[f"des.{row[buff]}"] for row in read(table)}
    return found
