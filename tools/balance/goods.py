"""What the shops sell: the item shop, the alliance's shop, gifts for castle levels and for recharging. Prices follow L_ReplaceCond."""

from tables import LANGUAGES, read, texts, write
from tasks import word, words
from things import *

SPECIAL, RESOURCES, SPEED, WAR, TREASURE = range(6, 11)  # tabs of the item shop
PACKS = range(120094, 120100)  # sold as a whole, and known by their own numbers


def good(index, price, result, tab, money=GOLD, cond=None, limit=(2, 0), old=None):
    cost = cond or [(money, price)]
    return {"Index": index, "Cond": cost, "Result": [(thing, count, 1) for thing, count in result], "LimitCount": [limit],
            "ShopState": 100, "oldCond": old or cost, "first": 0, "firstResult": None, "DetailTab": tab}


# Number of the first good, tab, and what each costs. Purchases are known by the numbers, so those that are free stay free.
SHELVES = [
    (120000, SPECIAL, {
        VIP_DAY_PASS: 250,
        VIP_WEEK_PASS: 1500,
        VIP_MONTH_PASS: 4000,
        BRASS_INVITATION: 150,
        SILVER_INVITATION: 400,
        GOLDEN_INVITATION: 1000,
        WORN_PRIMER: 200,
        BOOK_OF_BATTLES: 700,
        BOOK_OF_CHAMPIONS: 2000,
        BOOK_OF_KINGS: 8000,
        BARDS_SONG: 2000,
        WANDERING_PORTAL: 100,
        GRAND_PORTAL: 500,
        PORTAL_OF_REGRET: 800,
        TOWN_PORTAL: 200,
        NAME_DEED: 200,
        CITY_DEED: 200,
        HERO_NAME_CARD: 100,
        PRISONER_NAME_CARD: 100,
        ALLIANCE_NAME_DEED: 1000,
        PHOENIX_FEATHER: 1500,
        HERALDS_HORN: 50,
        TAVERN_SIGN: 300,
        FIREWORKS: 100,
        PLAIN_TWEEZERS: 100,
        FINE_TWEEZERS: 300,
        MASTERS_TWEEZERS: 800,
        DAILY_QUEST_PORTAL: 80,
        ALLIANCE_QUEST_PORTAL: 80,
    }),
    (120030, SPECIAL, {
        RALLY_BANNER: 25,
        TRIAL_NOTES: 30,
        TRIAL_JOURNAL: 75,
        DEMOLITION_CHARGE: 100,
    }),
    (120059, SPEED, {
        SPEED_UP_1_MINUTE: 5,
        SPEED_UP_15_MINUTES: 70,
        SPEED_UP_1_HOUR: 130,
        SPEED_UP_3_HOURS: 300,
    }),
    (120064, SPEED, {SPEED_UP_15_HOURS: 1000}),
    (120066, SPEED, {
        SPEED_UP_3_DAYS: 4400,
        SPEED_UP_7_DAYS: 10000,
        SWIFT_BOOTS: 500,
        WINGED_BOOTS: 900,
    }),
    (120070, WAR, {
        SHORT_TRUCE: 300,
        TRUCE: 500,
        LONG_TRUCE: 1000,
        OAK_WARD: 250,
        WHETSTONE: 250,
        MARSHALS_BATON: 2400,
        FOG_LANTERN: 600,
        ALTAR_PLAN: 15,
        PRISON_PLAN: 15,
        WAR_PLAN: 15,
        BONE_TOKEN: 40,
        SUN_DISC: 40,
        FAIRY_WOOD: 40,
    }),
    # Blue things and purple materials come in pairs: a single one costs nearly as much.
    (120083, TREASURE, {
        SMALL_GEM_BOX: 100,
        GEM_BOX: 400,
        TRAVELLERS_GEM_BOX: 4000,
        ROYAL_GEM_BOX: 9600,
        SMALL_MATERIAL_BOX: 200,
        MATERIAL_BOX: 800,
        TRAVELLERS_MATERIAL_BOX: 4000,
        MASTERS_MATERIAL_BOX: 10000,
    }),
    (120110, SPEED, {
        SPEED_UP_1_DAY: 1500,
        SPEED_UP_8_HOURS: 650,
    }),
]


def resource_packages():
    """Item and price: five sizes of each resource. The bigger ones are a little cheaper."""
    price_of = {int(row["Index"]): int(row["Replace"]) / int(row["Count"]) for row in read("L_ReplaceCond")}
    content_of = {int(row["Index"]): row["Result"].split(":")[1] for row in read("L_Object") if row["Result"]}
    for resource, pouch in (
            (FOOD, POUCH_OF_FOOD), (WOOD, POUCH_OF_WOOD), (STONE, POUCH_OF_STONE), (ORE, POUCH_OF_ORE), (SILVER, POUCH_OF_SILVER)):
        for size, discount in ((0, 1), (100, 0.97), (102, 0.94), (200, 0.91), (201, 0.88)):
            price = float(content_of[pouch + size]) * price_of[resource] * discount
            yield pouch + size, max(1, round(price, -1 if price > 100 else 0))


def packs(price_of):
    """Settlers' and captains' packs hold what the shelves hold too. The larger, the more is saved."""
    settlers = SPEED_UP_1_HOUR, CART_OF_FOOD, CART_OF_WOOD, CART_OF_STONE, CART_OF_ORE
    captains = OAK_WARD, WHETSTONE, SWIFT_BOOTS
    for first, wares in ((120094, settlers), (120097, captains)):
        for place, (size, share) in enumerate(((1, 0.8), (2, 0.75), (4, 0.7))):
            price = round(sum(price_of[item] for item in wares) * size * share, -1)
            yield good(first + place, price, [(item, size) for item in wares], TREASURE)


def item_shop():
    shelves = [*SHELVES, (120034, RESOURCES, dict(resource_packages()))]
    rows = [good(first + place, price, [(item, 1)], tab) for first, tab, wares in shelves for place, (item, price) in enumerate(wares.items())]
    rows += packs({item: price for _, _, wares in shelves for item, price in wares.items()})
    return sorted(rows, key=lambda row: row["Index"])


def alliance_shop():
    """A few goods are always there; the rest is what the alliance has bought for its members, at the same price."""
    always = [
        (SMALL_GEM_BOX, 7000),
        (BRASS_INVITATION, 7000),
        (ALLIANCE_QUEST_PORTAL, 7000),
        (WANDERING_PORTAL, 7000),
        (SMALL_MATERIAL_BOX, 15000),
    ]
    rows = [good(121000 + place, price, [(item, 1)], 0, LOYALTY) for place, (item, price) in enumerate(always)]
    # In the order of the prices, which are the fund's.
    stock = [
        # Battle
        TRUCE, OAK_WARD, MARSHALS_BATON, FOG_BANK, SWIFT_BOOTS, WHETSTONE,
        # Treasure
        GEM_BOX, MATERIAL_BOX,
        # Hero
        ROYAL_GEM_BOX, FINE_GEM_BOX, FINE_MATERIAL_BOX, BOOK_OF_BATTLES, BOOK_OF_CHAMPIONS, DAILY_QUEST_PORTAL, ROYAL_MATERIAL_BOX, GRAND_PORTAL,
        SHARP_SICKLE, RAIN_DANCE, PHOENIX_FEATHER, SILVER_INVITATION, TOWN_PORTAL, NEW_SAWS, NEW_PICKS, NEW_LAMPS, TAX_DAY, PORTAL_OF_REGRET,
        # Speed
        SPEED_UP_1_HOUR, SPEED_UP_3_HOURS, SPEED_UP_15_MINUTES, SPEED_UP_1_DAY, SPEED_UP_3_DAYS]
    prices = [int(row["Cond"].split(":")[1]) for row in read("L_AllianceFundShop")]
    tabs = [int(row["DetailTab"]) for row in read("L_AllianceFundShop")]
    assert len(stock) == len(prices)
    rows += [good(121005 + place, price, [(item, 1)], tab, LOYALTY) for place, (item, price, tab) in enumerate(zip(stock, prices, tabs))]
    # Medals of honour buy the scraps from which rare troops are mustered.
    scraps = [*range(57004, 57008), *range(57204, 57208), *range(57404, 57419), *range(57604, 57618), *range(57900, 57904)]
    # An active player earns some 40 a day: a week for the first kind, three months for the rarest.
    rows += [good(121036 + place, (20, 20, 30, 40, 40)[min(4, (scrap - 57000) // 200)], [(scrap, 1)], 11, HONOUR) for place, scrap in enumerate(scraps)]
    rows += [good(121036 + len(scraps) + rank, price, [(banners, 1)], 11, HONOUR)
             for rank, (banners, price) in enumerate((
                 (BUNDLE_OF_WHITE_BANNERS, 5), (BUNDLE_OF_GREEN_BANNERS, 8), (BUNDLE_OF_BLUE_BANNERS, 12), (BUNDLE_OF_PURPLE_BANNERS, 16),
                 (BUNDLE_OF_ORANGE_BANNERS, 20)))]
    # Portraits that nothing else gives, once each.
    portraits = (7019, 7020, 7021, 7022, 7028, 7029, 7030, 7032)
    rows += [good(rows[-1]["Index"] + 1 + place, 60, [(face, 1)], 11, HONOUR, limit=(0, 1)) for place, face in enumerate(portraits)]
    return rows


def level_gifts():
    """One pack for every level of the castle, with what the next levels ask for."""
    packs = {
        1: [(NAME_DEED, 1), (DAILY_QUEST_PORTAL, 1)],
        2: [(SPEED_UP_3_MINUTES, 5), (BASKET_OF_FOOD, 2), (BASKET_OF_WOOD, 2)],
        3: [(SPEED_UP_5_MINUTES, 3), (BASKET_OF_STONE, 2), (BASKET_OF_ORE, 2)],
        4: [(SPEED_UP_3_MINUTES, 6), (SPEED_UP_5_MINUTES, 4), (SPEED_UP_10_MINUTES, 2)],
        5: [(TRUCE, 1), (SPEED_UP_10_MINUTES, 3), (WORN_PRIMER, 1)],
        6: [(VIP_DAY_PASS, 1), (SPEED_UP_15_MINUTES, 2), (SMALL_MATERIAL_BOX, 1)],
        7: [(SECOND_FOREMAN, 1), (SPEED_UP_1_HOUR, 1), (PRISON_PLAN, 5)],
        8: [(SPEED_UP_1_HOUR, 2), (CRATE_OF_FOOD, 2), (CRATE_OF_WOOD, 2)],
        9: [(WAR_PLAN, 10), (SPEED_UP_1_HOUR, 2), (BRASS_INVITATION, 1)],
        10: [(LONG_TRUCE, 1), (SPEED_UP_3_HOURS, 1), (GEM_BOX, 1), (BOOK_OF_BATTLES, 1)],
        11: [(SPEED_UP_3_HOURS, 1), (CHEST_OF_STONE, 1), (CHEST_OF_ORE, 1)],
        12: [(TAVERN_SIGN, 1), (SPEED_UP_3_HOURS, 1), (PRISON_PLAN, 20)],
        13: [(MATERIAL_BOX, 1), (SPEED_UP_3_HOURS, 2), (CHEST_OF_SILVER, 1)],
        14: [(SHARP_SICKLE, 1), (SPEED_UP_3_HOURS, 2), (ALTAR_PLAN, 20)],
        15: [(VIP_WEEK_PASS, 1), (SPEED_UP_8_HOURS, 1), (FINE_GEM_BOX, 1)],
        16: [(WHETSTONE, 2), (OAK_WARD, 2), (SPEED_UP_8_HOURS, 1)],
        17: [(WAR_PLAN, 30), (SPEED_UP_8_HOURS, 1), (CART_OF_FOOD, 2)],
        18: [(FINE_MATERIAL_BOX, 1), (SPEED_UP_8_HOURS, 2), (CART_OF_SILVER, 1)],
        19: [(GRAND_PORTAL, 1), (SPEED_UP_8_HOURS, 2), (CART_OF_WOOD, 2)],
        20: [(GREAT_TRUCE, 1), (NOBLES_CASKET, 1), (BOOK_OF_CHAMPIONS, 1)],
        21: [(WEEK_OF_RAIN, 1), (MARSHALS_BATON, 1), (SPEED_UP_1_DAY, 1), (CART_OF_STONE, 3)],
        22: [(WEEK_OF_SAWS, 1), (PRISON_PLAN, 60), (SPEED_UP_1_DAY, 1), (CART_OF_ORE, 3)],
        23: [(WEEK_OF_PICKS, 1), (FOG_LANTERN, 2), (SPEED_UP_1_DAY, 1), (WAGON_OF_SILVER, 2)],
        24: [(WEEK_OF_LAMPS, 1), (ROYAL_MATERIAL_BOX, 1), (SPEED_UP_1_DAY, 2), (WAGON_OF_FOOD, 3)],
        25: [(WEEK_OF_TAXES, 1), (VIP_MONTH_PASS, 1), (SPEED_UP_1_DAY, 2), (FLAWLESS_GARNET, 1)],
        26: [(ALTAR_PLAN, 100), (SPEED_UP_1_DAY, 2), (WAGON_OF_WOOD, 3)],
        27: [(WAREHOUSE_OF_FOOD, 1), (WAREHOUSE_OF_WOOD, 1), (SPEED_UP_1_DAY, 3)],
        28: [(WAREHOUSE_OF_STONE, 1), (WAREHOUSE_OF_ORE, 1), (SPEED_UP_3_DAYS, 1)],
        29: [(BOOK_OF_KINGS, 1), (MONARCHS_CASKET, 1), (WAREHOUSE_OF_SILVER, 1)],
        30: [(ROYAL_EMERALD, 1), (GREAT_TRUCE, 1), (MASTER_WHETSTONE, 2), (IRONWOOD_WARD, 2), (FOG_BANK, 2)],
    }
    return [good(125000 + level - 1, 0, packs[level], 0, cond=[(CASTLE, level)], limit=(0, 1), old=[(GOLD, 10 + level if level > 1 else 10)])
            for level in range(1, 31)]


def resources(food, count):
    """So many packages of food, and as large ones of wood, stone and ore."""
    return [(food + wares, count) for wares in range(0, 4000, 1000)]


def chests(count):
    return [(chest, count) for chest in (TIN_TREASURE_CHEST, COPPER_TREASURE_CHEST, SILVER_TREASURE_CHEST, GOLDEN_TREASURE_CHEST, SLATE_TREASURE_CHEST)]


def hoard(count, boxes=0):
    return [*chests(count), (JEWELLERS_TRUNK, count), *([(TRAVELLERS_GEM_BOX, boxes), (TRAVELLERS_MATERIAL_BOX, boxes)] if boxes else [])]


# For whoever has recharged so much in all
RECHARGE_REWARDS = {
    30: [(SPEED_UP_1_HOUR, 1), (BASKET_OF_ORE, 1), (BASKET_OF_WOOD, 1), (BASKET_OF_STONE, 1)],
    78: [*resources(BASKET_OF_FOOD, 1), (SPEED_UP_1_HOUR, 1), (SMALL_GEM_BOX, 1), (PATRONS_GIFT, 1)],
    138: [*resources(SACK_OF_FOOD, 1), (SPEED_UP_3_HOURS, 1), (SMALL_GEM_BOX, 1), (PATRONS_GIFT, 1)],
    338: [*resources(CRATE_OF_FOOD, 2), (SPEED_UP_3_HOURS, 1), (SMALL_GEM_BOX, 1), (PATRONS_GIFT, 1)],
    658: [*resources(CHEST_OF_FOOD, 2), (SPEED_UP_3_HOURS, 1), (GEM_BOX, 1), (NOBLE_PATRONS_GIFT, 1)],
    1306: [*resources(CHEST_OF_FOOD, 2), (SPEED_UP_8_HOURS, 1), (GEM_BOX, 1), (NOBLE_PATRONS_GIFT, 1)],
    2602: [*resources(CART_OF_FOOD, 2), (SPEED_UP_8_HOURS, 1), (GEM_BOX, 1), (NOBLE_PATRONS_GIFT, 1)],
    3898: [*resources(CART_OF_FOOD, 3), (SPEED_UP_8_HOURS, 1), (GEM_BOX, 1), (ROYAL_PATRONS_GIFT, 1)],
    5194: [*resources(WAGON_OF_FOOD, 3), (SPEED_UP_1_DAY, 1), (FINE_GEM_BOX, 1), (ROYAL_PATRONS_GIFT, 1)],
    10378: [*resources(WAGON_OF_FOOD, 3), (SPEED_UP_1_DAY, 1), (FINE_GEM_BOX, 1), (ROYAL_PATRONS_GIFT, 1)],
    20000: [*resources(BARGE_OF_FOOD, 3), (SPEED_UP_1_DAY, 1), (FINE_GEM_BOX, 1), (GRAND_PATRONS_GIFT, 1)],
    50000: [*resources(BARN_OF_FOOD, 1), (BARN_OF_SILVER, 1), (ROYAL_GEM_BOX, 1), (ROYAL_MATERIAL_BOX, 1), (GRAND_PORTAL, 1), (SECOND_FOREMAN, 1),
            (SLATE_TREASURE_CHEST, 5)],
    100000: chests(5),
    200000: hoard(5),
    500000: hoard(10),
    800000: hoard(15),
    1000000: hoard(20),
    1500000: hoard(25),
    2000000: [*hoard(25), (TRAVELLERS_MATERIAL_BOX, 5), (TRAVELLERS_GEM_BOX, 5)],
    3000000: [*hoard(30), (TRAVELLERS_MATERIAL_BOX, 10), (TRAVELLERS_GEM_BOX, 10)],
    5000000: hoard(35, boxes=15),
    10000000: hoard(40, boxes=20),
    15000000: hoard(45, boxes=25),
    20000000: hoard(50, boxes=30),
    30000000: hoard(55, boxes=35),
    50000000: hoard(60, boxes=40),
    100000000: hoard(65, boxes=45),
    150000000: hoard(70, boxes=50),
    200000000: hoard(75, boxes=55),
    300000000: hoard(80, boxes=60),
    500000000: hoard(85, boxes=65),
    1000000000: hoard(90, boxes=70),
}


PACK_NAMES = {"en_us": (("Settler's Pack", "Captain's Pack"), ("Small {}", "{}", "Large {}")), "zh_cn": (("开拓者礼包", "队长礼包"), ("小型{}", "{}", "大型{}")),
              "cht": (("開拓者禮包", "隊長禮包"), ("小型{}", "{}", "大型{}")), "arab": (("حزمة المستوطن", "حزمة النقيب"), ("{} الصغيرة", "{}", "{} الكبيرة"))}
GIFT_NAMES = {"en_us": ("Gift for Castle {}", "For a castle of level {}."), "zh_cn": ("城堡{}级贺礼", "城堡达到{}级时领取。"),
              "cht": ("城堡{}級賀禮", "城堡達到{}級時領取。"), "arab": ("هدية القلعة {}", "لقلعة بلغت المستوى {}.")}
GOBLIN_NAMES = {"en_us": ("Builder's Bargain", "Hoarder's Bargain"), "zh_cn": ("建造者特惠", "囤积者特惠"), "cht": ("建造者特惠", "囤積者特惠"),
                "arab": ("صفقة البنّاء", "صفقة المكتنز")}
# What is in such a pack: for settlers, for captains, and the goblin's.
PACK_TEXTS = {"en_us": ("Time and resources to build with.", "Everything that a march needs besides courage.", "A full wagon at less than half the price."),
              "zh_cn": ("建造所需的时间与资源。", "行军所需的一切，除了勇气。", "满满一车，不到半价。"),
              "cht": ("建造所需的時間與資源。", "行軍所需的一切，除了勇氣。", "滿滿一車，不到半價。"),
              "arab": ("وقت وموارد للبناء.", "كل ما يحتاجه الزحف عدا الشجاعة.", "عربة كاملة بأقل من نصف السعر.")}


def contents():
    """The first thing that each good gives, and how many. What an alliance buys for its shop is itself a good there."""
    given = {}
    for shop in read("L_ShopManager"):
        for row in read(shop["csvname"]):
            item, count = row["Result"].split()[0].split(":")[:2]
            given[int(row["Index"])] = int(item), int(count)
    return {index: given.get(item, (item, count)) for index, (item, count) in given.items()}


def good_texts(language):
    """A good is called after what it gives, with the number if it is more than one."""
    found = {}
    for index, (item, count) in contents().items():
        if index in PACKS:
            kinds, sizes = PACK_NAMES[language]
            name = sizes[(index - 120094) % 3].format(kinds[(index - 120094) // 3])
            found[f"des.{index}"] = PACK_TEXTS[language][(index - 120094) // 3]
        elif 125000 <= index < 125030:
            name = GIFT_NAMES[language][0].format(index - 124999)
            found[f"des.{index}"] = GIFT_NAMES[language][1].format(index - 124999)
        elif index in (126000, 126001):
            name = GOBLIN_NAMES[language][index - 126000]
            found[f"des.{index}"] = PACK_TEXTS[language][2]
        else:
            name = word(item, language) + (f" × {count:,}" if count > 1 else "")
            about = words[language].get(f"des.{item}") or words["en_us"].get(f"des.{item}")
            if about:
                found[f"des.{index}"] = about
        found[f"name.{index}"] = name
    return dict(sorted(found.items(), key=lambda entry: (int(entry[0].split(".")[1]), entry[0])))


def generate():
    write("L_Shop", item_shop())
    write("L_AllianceShop", alliance_shop())
    write("L_CityLvShop", level_gifts())
    write("L_GetGoldReward", [{"lv": level, "exp": exp, "reward": [(item, count, 1) for item, count in reward]}
                              for level, (exp, reward) in enumerate(RECHARGE_REWARDS.items(), 1)])
    for language in LANGUAGES:
        texts("goods", good_texts(language), language)
