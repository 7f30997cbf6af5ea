"""What using an item gives: packages, speed-ups, experience, chests, and the items that start a bonus for some time."""

import json

from army import totems
from forms import fill
from tables import project, read, texts, write
from things import *

SPEED_UP = 2605
ANYBODY = {351: 0}  # can be used from the bag, whoever owns it

HOUR, DAY = 3600, 86400
SPEED_UPS = {
    SPEED_UP_1_MINUTE: 60,
    SPEED_UP_3_MINUTES: 180,
    SPEED_UP_5_MINUTES: 300,
    SPEED_UP_10_MINUTES: 600,
    SPEED_UP_15_MINUTES: 900,
    SPEED_UP_1_HOUR: HOUR,
    SPEED_UP_3_HOURS: 3 * HOUR,
    SPEED_UP_8_HOURS: 8 * HOUR,
    SPEED_UP_15_HOURS: 15 * HOUR,
    SPEED_UP_1_DAY: DAY,
    SPEED_UP_3_DAYS: 3 * DAY,
    SPEED_UP_7_DAYS: 7 * DAY,
}

# The same twelve sizes of every resource; the last two digits but one are the colour.
SIZES = {0: 5000, 1: 10000, 2: 20000, 3: 50000, 4: 100000, 100: 150000, 101: 250000, 102: 400000,
         200: 600000, 201: 1000000, 202: 2000000, 203: 5000000}
RESOURCES = {POUCH_OF_FOOD: FOOD, POUCH_OF_WOOD: WOOD, POUCH_OF_STONE: STONE, POUCH_OF_ORE: ORE, POUCH_OF_SILVER: SILVER}

FIXED = {
    **{GOLD_CRUMBS + n: {GOLD: amount} for n, amount in enumerate((10, 20, 50, 100, 200))},
    WORN_PRIMER: {HERO_EXP: 50000},
    BOOK_OF_BATTLES: {HERO_EXP: 200000},
    BOOK_OF_CHAMPIONS: {HERO_EXP: 1000000},
    BOOK_OF_KINGS: {HERO_EXP: 5000000},
    BRASS_INVITATION: {VIP_POINTS: 100},
    SILVER_INVITATION: {VIP_POINTS: 300},
    GOLDEN_INVITATION: {VIP_POINTS: 1000},
    HANDFUL_OF_LUCKY_COINS: {LUCKY_COINS: 100},
    POUCH_OF_LUCKY_COINS: {LUCKY_COINS: 300},
    JAR_OF_LUCKY_COINS: {LUCKY_COINS: 500},
    BARREL_OF_LUCKY_COINS: {LUCKY_COINS: 1000},
    TRIAL_NOTES: {TRIAL_EXP: 100},
    TRIAL_JOURNAL: {TRIAL_EXP: 300},
    TRIAL_CHRONICLE: {TRIAL_EXP: 700},
    TRIAL_EPIC: {TRIAL_EXP: 1600},
}

# A chest gives one of these things, each with its chance.
GEMS = {quality: 200000 + quality for quality in range(4)}
MATERIALS = {quality: 200100 + quality for quality in range(4)}
CHESTS = {
    SMALL_GEM_BOX: GEMS[0], FINE_GEM_BOX: GEMS[2], ROYAL_GEM_BOX: GEMS[3],
    SMALL_MATERIAL_BOX: MATERIALS[0], MATERIAL_BOX: MATERIALS[1], FINE_MATERIAL_BOX: MATERIALS[2], ROYAL_MATERIAL_BOX: MATERIALS[3],
}
PAIRS = {TRAVELLERS_GEM_BOX: GEMS[2], TRAVELLERS_MATERIAL_BOX: MATERIALS[2], MASTERS_MATERIAL_BOX: MATERIALS[3]}  # two of it
SMALL_JEWELS = [*range(75013, 75026), *range(75500, 75513)]  # of levels 2 and 3
# Banners raise troops, muster scraps open the rarest kinds. A chest holds one sort of them, of its own colour.
BANNERS = {
    BUNDLE_OF_WHITE_BANNERS: 0,
    BUNDLE_OF_GREEN_BANNERS: 1,
    BUNDLE_OF_BLUE_BANNERS: 2,
    BUNDLE_OF_PURPLE_BANNERS: 3,
    BUNDLE_OF_ORANGE_BANNERS: 4,
}
SHARDS = 210400  # a hundred make a sickle
# Found on monsters and in gifts, better with each colour
TREASURES = {
    TIN_TREASURE_CHEST: [(SPEED_UP_5_MINUTES, 3, 0.15), (BUNDLE_OF_WHITE_BANNERS, 1, 0.1), (BASKET_OF_FOOD, 2, 0.15), (BASKET_OF_WOOD, 2, 0.15),
                         (BASKET_OF_STONE, 2, 0.1), (BASKET_OF_ORE, 2, 0.1), (SMALL_GEM_BOX, 1, 0.1), (GOLD_CRUMBS, 1, 0.05), (SHARDS, 50, 0.05),
                         (HANDFUL_OF_LUCKY_COINS, 1, 0.05)],
    COPPER_TREASURE_CHEST: [(SPEED_UP_10_MINUTES, 3, 0.15), (BUNDLE_OF_GREEN_BANNERS, 1, 0.1), (CRATE_OF_FOOD, 1, 0.1), (CRATE_OF_WOOD, 1, 0.1),
                            (CRATE_OF_STONE, 1, 0.1), (CRATE_OF_ORE, 1, 0.1), (GEM_BOX, 1, 0.1), (GOLD_NUGGET, 1, 0.05), (SHARDS, 100, 0.05),
                            (HANDFUL_OF_LUCKY_COINS, 1, 0.05), (INNKEEPERS_PARCEL, 1, 0.05), (BUILDERS_BUNDLE, 1, 0.05)],
    SILVER_TREASURE_CHEST: [(SPEED_UP_1_HOUR, 2, 0.15), (BUNDLE_OF_BLUE_BANNERS, 1, 0.1), (SETTLERS_PACK, 1, 0.2), (CAPTAINS_PACK, 1, 0.1),
                            (CRATE_OF_SILVER, 2, 0.1), (ENVOYS_SATCHEL, 1, 0.15), (FINE_GEM_BOX, 1, 0.1), (PURSE_OF_GOLD, 1, 0.05),
                            (POUCH_OF_LUCKY_COINS, 1, 0.05)],
    GOLDEN_TREASURE_CHEST: [(SPEED_UP_3_HOURS, 2, 0.1), (BUNDLE_OF_PURPLE_BANNERS, 1, 0.1), (OLD_MUSTER_ROLL, 1, 0.05), (MASONS_PACK, 1, 0.15),
                            (CART_OF_SILVER, 1, 0.1), (ENVOYS_SATCHEL, 2, 0.1), (RELIC_CASE, 1, 0.1), (PRISON_PLAN, 20, 0.1), (ROYAL_GEM_BOX, 1, 0.1),
                            (BOX_OF_GOLD, 1, 0.05), (JAR_OF_LUCKY_COINS, 1, 0.05)],
    SLATE_TREASURE_CHEST: [(SPEED_UP_8_HOURS, 2, 0.1), (BUNDLE_OF_ORANGE_BANNERS, 1, 0.1), (OLD_MUSTER_ROLL, 1, 0.05), (WAGON_OF_FOOD, 2, 0.15),
                           (WAGON_OF_SILVER, 1, 0.1), (WAR_PLAN, 30, 0.1), (RELIC_COFFER, 1, 0.15), (ROYAL_MATERIAL_BOX, 1, 0.1),
                           (CHEST_OF_GOLD, 1, 0.05), (BARREL_OF_LUCKY_COINS, 1, 0.05), (INNKEEPERS_HAMPER, 1, 0.05)],
    BUILDERS_BUNDLE: [(ALTAR_PLAN, 5, 0.34), (PRISON_PLAN, 5, 0.33), (WAR_PLAN, 5, 0.33)],
    JEWELLERS_TRUNK: [(ROYAL_GEM_BOX, 1, 0.4), (ROYAL_MATERIAL_BOX, 1, 0.4), (SPEED_UP_1_DAY, 1, 0.15), (CHEST_OF_GOLD, 2, 0.05)],
    ENVOYS_SATCHEL: [(card, count, share) for people in (ORC_CASTLE_CARD, ELVEN_CASTLE_CARD, ACADEMY_CASTLE_CARD)
                     for card, count, share in ((people, 6, 0.2), (people + 1, 1, 0.0667), (people + 2, 1, 0.0666))],
    INNKEEPERS_PARCEL: [(TAVERN_SIGN, 1, 0.5), (WORN_PRIMER, 1, 0.5)],
    INNKEEPERS_HAMPER: [(TAVERN_SIGN, 3, 0.5), (BOOK_OF_BATTLES, 1, 0.5)],
    SETTLERS_PACK: [(SPEED_UP_1_HOUR, 3, 1), (CRATE_OF_FOOD, 3, 1), (CRATE_OF_WOOD, 3, 1)],
    MASONS_PACK: [(SPEED_UP_3_HOURS, 3, 1), (CHEST_OF_STONE, 3, 1), (CHEST_OF_ORE, 3, 1)],
    CAPTAINS_PACK: [(OAK_WARD, 1, 1), (WHETSTONE, 1, 1), (SWIFT_BOOTS, 1, 1)],
    RELIC_CASE: [(BONE_TOKEN, 10, 0.34), (SUN_DISC, 10, 0.33), (FAIRY_WOOD, 10, 0.33)],
    RELIC_COFFER: [(BONE_TOKEN, 30, 0.34), (SUN_DISC, 30, 0.33), (FAIRY_WOOD, 30, 0.33)],
    CRESCENT_LANTERN: [(SPEED_UP_3_HOURS, 1, 0.3), (BRASS_INVITATION, 2, 0.25), (GEM_BOX, 1, 0.2), (SPEED_UP_8_HOURS, 1, 0.15),
                       (GOLDEN_INVITATION, 1, 0.1)],
    NOBLES_CASKET: [(SPEED_UP_1_DAY, 1, 1), (ROYAL_GEM_BOX, 1, 1), (BOX_OF_GOLD, 1, 1)],
    MONARCHS_CASKET: [(SPEED_UP_3_DAYS, 1, 1), (ROYAL_MATERIAL_BOX, 2, 1), (CHEST_OF_GOLD, 2, 1)],
    PATRONS_GIFT: [(SPEED_UP_1_HOUR, 5, 1), (CHEST_OF_FOOD, 3, 1), (CHEST_OF_WOOD, 3, 1), (BRASS_INVITATION, 2, 1)],
    NOBLE_PATRONS_GIFT: [(SPEED_UP_3_HOURS, 5, 1), (CART_OF_STONE, 3, 1), (CART_OF_ORE, 3, 1), (SILVER_INVITATION, 2, 1)],
    ROYAL_PATRONS_GIFT: [(SPEED_UP_8_HOURS, 5, 1), (CART_OF_SILVER, 5, 1), (ROYAL_GEM_BOX, 1, 1), (GOLDEN_INVITATION, 1, 1)],
    GRAND_PATRONS_GIFT: [(SPEED_UP_1_DAY, 5, 1), *((resource + 203, 1, 1) for resource in RESOURCES), (ROYAL_MATERIAL_BOX, 2, 1),
                         (GOLDEN_INVITATION, 2, 1)],
}
# Opened for gold, while the days last
HOLIDAY = {
    PAPER_LANTERN_BOX: (20, [(SPEED_UP_1_HOUR, 2, 1), (CRATE_OF_FOOD, 2, 1)]),
    RIBBON_BOX: (50, [(SPEED_UP_3_HOURS, 2, 1), (CHEST_OF_WOOD, 2, 1)]),
    BELL_BOX: (100, [(SPEED_UP_8_HOURS, 2, 1), (FINE_GEM_BOX, 1, 1)]),
    STAR_BOX: (200, [(SPEED_UP_1_DAY, 1, 1), (ROYAL_GEM_BOX, 1, 1)]),
    MIDWINTER_BOX: (500, [(SPEED_UP_3_DAYS, 1, 1), (ROYAL_MATERIAL_BOX, 2, 1), (GOLDEN_INVITATION, 1, 1), (FLEETING_GRAND_PORTAL, 1, 1)]),
}

# Things that are asked for elsewhere and can't be used from the bag: plans, cards, portals, keepsakes.
KEPT = [
    *range(100000, 100018), HERALDS_HORN, RED_ENVELOPE, FIREWORKS, 100200, 100350, 100500, BONE_TOKEN, SUN_DISC, FAIRY_WOOD,
    *range(PORTAL_OF_REGRET, NAME_DEED + 1), *range(ALLIANCE_NAME_DEED, MASTERS_TWEEZERS + 1), *range(PHOENIX_FEATHER, DEMOLITION_CHARGE + 1),
    CITY_DEED, HERO_NAME_CARD, PRISONER_NAME_CARD, TAVERN_SIGN, *range(ORC_CASTLE_CARD, 102042), *range(102043, 102047),
    210200, 210201, 210202, 210400]

# Gold to hand out. Only a red bag takes it out of them.
COUPONS = {9000: 200, 9001: 500, 9002: 1000, 9003: 2000}

PRODUCTION = (417, 416, 419, 418, 425)  # food, wood, stone, ore, silver
CITY_LOOKS = {42017: 30, 42018: 30, 42019: 30, 42021: 7, 42022: 7, 42023: 7, 42024: 15, 42025: 15, 42026: 15,
              42027: 30, 42028: 30, 42029: 30, 42030: 30, 42031: 30,
              42917: 7, 42918: 7, 42919: 7, 42921: 3, 42922: 1, 42923: 1, 42924: 5, 42925: 5, 42926: 5}
BUFFS = {  # duration, bonuses
    MARSHALS_BATON: (DAY, {426: 0.25}),
    GOLDEN_MARSHALS_BATON: (DAY, {426: 0.5}),
    STRAW_SOLDIERS: (DAY, {457: 1}),
    FIELD_RATIONS: (DAY, {431: 0.25}),
    VIP_DAY_PASS: (DAY, {450: 1}),
    SHARP_SICKLE: (DAY, {422: 0.5}),
    MENDED_SICKLE: (DAY, {422: 0.5}),
    TRUCE: (8 * HOUR, {455: 1, 456: 1}),
    LONG_TRUCE: (DAY, {455: 1, 456: 1}),
    GREAT_TRUCE: (3 * DAY, {455: 1, 456: 1}),
    SHORT_TRUCE: (HOUR, {455: 1, 456: 1}),
    OAK_WARD: (12 * HOUR, {452: 0.2}),
    IRONWOOD_WARD: (DAY, {452: 0.2}),
    WHETSTONE: (12 * HOUR, {451: 0.2}),
    MASTER_WHETSTONE: (DAY, {451: 0.2}),
    LONG_FIELD_RATIONS: (5 * DAY, {431: 0.25}),
    RICH_FIELD_RATIONS: (DAY, {431: 0.5}),
    LONG_RICH_RATIONS: (5 * DAY, {431: 0.5}),
    **{RAIN_DANCE + n: (DAY, {addition: 0.25}) for n, addition in enumerate(PRODUCTION)},
    **{WEEK_OF_RAIN + n: (7 * DAY, {addition: 0.25}) for n, addition in enumerate(PRODUCTION)},
    VIP_WEEK_PASS: (7 * DAY, {450: 1}),
    VIP_MONTH_PASS: (30 * DAY, {450: 1}),
    SECOND_FOREMAN: (2 * DAY, {466: 1}),
    FIELD_SURGEONS: (DAY, {480: 1}),
    SURGEONS_GUILD: (7 * DAY, {480: 1}),
    FOG_LANTERN: (DAY, {456: 1}),
    FOG_BANK: (7 * DAY, {456: 1}),
    BARDS_SONG: (DAY, {427: 0.25}),
    SWIFT_BOOTS: (0, {421: 0.25}),
    WINGED_BOOTS: (0, {421: 0.5}),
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
    return found | {OLD_MUSTER_ROLL: one_of([int(row["Cond"].split(":")[0]) for row in first if row["Cond"].startswith("57")], 2)}


def usable():
    """Every item that can be opened or used, with what it gives."""
    found = {first + size: [(resource, amount // 2 if resource == SILVER else amount, 1)]
             for first, resource in RESOURCES.items() for size, amount in SIZES.items()}
    found |= {item: [(key, amount, 1) for key, amount in result.items()] for item, result in FIXED.items()}
    drawn = {int(row["Index"]): [tuple(float(part) if "." in part else int(part) for part in entry.split(":"))
                                 for entry in row["Result"].split()] for row in read("L_PrivateObject")}
    found |= {chest: drawn[source] for chest, source in CHESTS.items()} | {GEM_BOX: one_of(SMALL_JEWELS, 1)}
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


def bonus_text(item, duration, result, names, language):
    """What an item does for a while, or for one march."""
    words = WORDS[language]
    key, value = (455, 1) if 455 in result else list(result.items())[-1]
    share = round(value * 100)
    if not duration:
        return words["march"].format(share=share)
    pattern = (words["look"] if item in CITY_LOOKS else "") + (words["switch"] if value == 1 else words["bonus"])
    return pattern.format(name=names[f"name.{key}"], share=share, time=span(duration, language))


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
        found[f"des.{item}"] = bonus_text(item, duration, result, names, language)
    for item, result in (DEEDS | TITLES).items():
        found[f"des.{item}"] = ("" if language in ("zh_cn", "cht") else " ").join(words["always"].format(name=names[f"name.{key}"], share=round(value * 100))
                                        for key, value in result.items() if key != 491)
    # A power and a title of the throne bring what their buff does.
    for table, known_by, buff in (("L_AchievementSpecial", "SpecailID", "BuffID"), ("L_ThroneWarTitle", "TitleID", "BuffItemID")):
        found |= {f"des.{row[known_by]}": found[f"des.{row[buff]}"] for row in read(table)}
    return found
