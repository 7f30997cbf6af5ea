"""What the shops sell: the item shop, the alliance's shop, gifts for castle levels and for recharging. Prices follow L_ReplaceCond."""

from tables import LANGUAGES, read, texts, write
from tasks import word, words

GOLD, LOYALTY, HONOUR = 342, 362, 368
SPECIAL, RESOURCES, SPEED, WAR, TREASURE = range(6, 11)  # tabs of the item shop
PACKS = range(120094, 120100)  # sold as a whole, and known by their own numbers


def good(index, price, result, tab, money=GOLD, cond=None, limit=(2, 0), old=None):
    cost = cond or [(money, price)]
    return {"Index": index, "Cond": cost, "Result": [(thing, count, 1) for thing, count in result], "LimitCount": [limit],
            "ShopState": 100, "oldCond": old or cost, "first": 0, "firstResult": None, "DetailTab": tab}


def item_shop():
    def shelf(first, tab, wares):
        return [good(first + place, ware[1], [(ware[0], ware[2])], tab) for place, ware in enumerate(wares) if ware]

    # An empty place keeps the numbers of those behind it, by which purchases are known.
    special = [(41004, 250, 1), (42012, 1500, 1), (44001, 4000, 1), (97010, 150, 1), (97012, 400, 1), (98000, 1000, 1), (97008, 200, 1),
               (97009, 700, 1), (98001, 2000, 1), (98002, 8000, 1), (44000, 2000, 1), (102003, 100, 1), (102004, 500, 1), (102000, 800, 1),
               (102005, 200, 1), (102007, 200, 1), (102025, 200, 1), (102026, 100, 1), (102027, 100, 1), (102010, 1000, 1), (102015, 1500, 1),
               (100023, 50, 1), (102029, 300, 1), (100031, 100, 1), (102011, 100, 1), (102012, 300, 1), (102013, 800, 1), (102001, 80, 1),
               (102002, 80, 1), None, (102020, 25, 1), (100025, 30, 1), (100026, 75, 1), (102021, 100, 1)]
    rows = shelf(120000, SPECIAL, special)

    # Five sizes of each resource; the bigger ones are a little cheaper.
    price_of = {int(row["Index"]): int(row["Replace"]) / int(row["Count"]) for row in read("L_ReplaceCond")}
    place = 120034
    for resource, first in ((357, 90000), (358, 91000), (359, 92000), (360, 93000), (341, 94000)):
        for size, discount in ((0, 1), (100, 0.97), (102, 0.94), (200, 0.91), (201, 0.88)):
            content = next(row["Result"] for row in read("L_Object") if row["Index"] == str(first + size))
            price = float(content.split(":")[1]) * price_of[resource] * discount
            rows.append(good(place, max(1, round(price, -1 if price > 100 else 0)), [(first + size, 1)], RESOURCES))
            place += 1

    # Eight hours and a day stand below, with numbers and places of their own.
    speed = [(46000, 5, 1), (46005, 70, 1), (46200, 130, 1), (46400, 300, 1), None, (46402, 1000, 1), None,
             (47000, 4400, 1), (47001, 10000, 1), (47400, 500, 1), (47600, 900, 1)]
    rows += shelf(120059, SPEED, speed)
    war = [(42015, 300, 1), (42000, 500, 1), (42001, 1000, 1), (42003, 250, 1), (45000, 250, 1), (41000, 2400, 1), (43000, 600, 1), (102017, 15, 1),
           (102018, 15, 1), (102019, 15, 1), (100650, 40, 1), (100651, 40, 1), (100652, 40, 1)]
    rows += shelf(120070, WAR, war)
    # Blue things and purple materials come in pairs: a single one costs nearly as much.
    treasure = [(96000, 100, 1), (96500, 400, 1), (97501, 4000, 1), (97500, 9600, 1), (96001, 200, 1), (96501, 800, 1), (97503, 4000, 1), (97505, 10000, 1)]
    rows += shelf(120083, TREASURE, treasure)
    # Settlers' and captains' packs hold what the shelves hold too. The larger, the more is saved.
    single = {row["Result"][0][0]: row["Cond"][0][1] for row in rows}
    for place, (size, share) in enumerate(((1, 0.8), (2, 0.75), (4, 0.7))):
        for first, wares in ((120094, (46200, 90100, 91100, 92100, 93100)), (120097, (42003, 45000, 47400))):
            price = round(sum(single[item] for item in wares) * size * share, -1)
            rows.append(good(first + place, price, [(item, size) for item in wares], TREASURE))
    rows += [good(120110, 1500, [(46403, 1)], SPEED), good(120111, 650, [(46401, 1)], SPEED)]  # the tenth and the first of their tab
    return sorted(rows, key=lambda row: row["Index"])


def alliance_shop():
    """A few goods are always there; the rest is what the alliance has bought for its members, at the same price."""
    always = [(96000, 7000), (97010, 7000), (102002, 7000), (102003, 7000), (96001, 15000)]
    rows = [good(121000 + place, price, [(item, 1)], 0, LOYALTY) for place, (item, price) in enumerate(always)]
    # In the order of the prices, which are the fund's.
    stock = [42000, 42003, 41000, 43001, 47400, 45000,  # battle
             96500, 96501,  # treasure
             97500, 97000, 97001, 97009, 98001, 102001, 97502, 102004, 41007, 42007, 102015, 97012, 102005, 42008, 42009, 42010, 42011, 102000,  # hero
             46200, 46400, 46005, 46403, 47000]  # speed
    prices = [int(row["Cond"].split(":")[1]) for row in read("L_AllianceFundShop")]
    tabs = [int(row["DetailTab"]) for row in read("L_AllianceFundShop")]
    assert len(stock) == len(prices)
    rows += [good(121005 + place, price, [(item, 1)], tab, LOYALTY) for place, (item, price, tab) in enumerate(zip(stock, prices, tabs))]
    # Medals of honour buy the scraps from which rare troops are mustered.
    scraps = [57004, 57005, 57006, 57007, 57204, 57205, 57206, 57207, 57404, 57405, 57406, 57407, 57408, 57409, 57410, 57411, 57412, 57413, 57414,
              57415, 57416, 57417, 57418, *range(57604, 57618), *range(57900, 57904)]
    # An active player earns some 40 a day: a week for the first kind, three months for the rarest.
    rows += [good(121036 + place, (20, 20, 30, 40, 40)[min(4, (scrap - 57000) // 200)], [(scrap, 1)], 11, HONOUR) for place, scrap in enumerate(scraps)]
    rows += [good(121036 + len(scraps) + rank, price, [(banners, 1)], 11, HONOUR)
             for rank, (banners, price) in enumerate(((96100, 5), (96600, 8), (97100, 12), (97600, 16), (98100, 20)))]
    # Portraits that nothing else gives, once each.
    portraits = (7019, 7020, 7021, 7022, 7028, 7029, 7030, 7032)
    rows += [good(rows[-1]["Index"] + 1 + place, 60, [(face, 1)], 11, HONOUR, limit=(0, 1)) for place, face in enumerate(portraits)]
    return rows


def level_gifts():
    """One pack for every level of the castle, with what the next levels ask for."""
    given = {1: [(102007, 1), (102001, 1)], 4: [(46001, 6), (46002, 4), (46003, 2)],
             30: [(76504, 1), (42002, 1), (45001, 2), (42004, 2), (43001, 2)]}
    packs = {
        2: [(46001, 5), (90001, 2), (91001, 2)], 3: [(46002, 3), (92001, 2), (93001, 2)], 5: [(42000, 1), (46003, 3), (97008, 1)],
        6: [(41004, 1), (46005, 2), (96001, 1)], 7: [(42013, 1), (46200, 1), (102018, 5)], 8: [(46200, 2), (90003, 2), (91003, 2)],
        9: [(102019, 10), (46200, 2), (97010, 1)], 10: [(42001, 1), (46400, 1), (96500, 1), (97009, 1)], 11: [(46400, 1), (92004, 1), (93004, 1)],
        12: [(102029, 1), (46400, 1), (102018, 20)], 13: [(96501, 1), (46400, 2), (94004, 1)], 14: [(41007, 1), (46400, 2), (102017, 20)],
        15: [(42012, 1), (46401, 1), (97000, 1)], 16: [(45000, 2), (42003, 2), (46401, 1)], 17: [(102019, 30), (46401, 1), (90100, 2)],
        18: [(97001, 1), (46401, 2), (94100, 1)], 19: [(102004, 1), (46401, 2), (91100, 2)], 20: [(42002, 1), (98500, 1), (98001, 1)],
        21: [(45002, 1), (41000, 1), (46403, 1), (92100, 3)], 22: [(45003, 1), (102018, 60), (46403, 1), (93100, 3)], 23: [(45004, 1), (43000, 2), (46403, 1), (94101, 2)],
        24: [(45005, 1), (97502, 1), (46403, 2), (90101, 3)], 25: [(45006, 1), (44001, 1), (46403, 2), (76000, 1)], 26: [(102017, 100), (46403, 2), (91101, 3)],
        27: [(90202, 1), (91202, 1), (46403, 3)], 28: [(92202, 1), (93202, 1), (47000, 1)], 29: [(98002, 1), (98501, 1), (94202, 1)]} | given
    return [good(125000 + level - 1, 0, packs[level], 0, cond=[(20000, level)], limit=(0, 1), old=[(GOLD, 10 + level if level > 1 else 10)])
            for level in range(1, 31)]


def recharge_rewards():
    exp = [30, 78, 138, 338, 658, 1306, 2602, 3898, 5194, 10378, 20000, 50000, 100000, 200000, 500000, 800000, 1000000, 1500000, 2000000, 3000000,
           5000000, 10000000, 15000000, 20000000, 30000000, 50000000, 100000000, 150000000, 200000000, 300000000, 500000000, 1000000000]
    rows = []
    for level, amount in enumerate(exp, 1):
        if level == 1:
            reward = [(46200, 1), (93001, 1), (91001, 1), (92001, 1)]
        elif level == 12:
            reward = [*((item, 1) for item in (90200, 91200, 92200, 93200, 94200, 97500, 97502, 102004, 42013)), (97520, 5)]
        elif level < 12:
            size = (1, 2, 3, 4, 4, 100, 100, 101, 101, 102)[level - 2]
            reward = [*((resource + size, 1 + level // 4) for resource in (90000, 91000, 92000, 93000)), ((46200, 46400, 46401, 46403)[level // 3], 1),
                      (96000 if level < 5 else 96500 if level < 9 else 97000, 1), (99000 if level < 5 else 99100 if level < 8 else 99200 if level < 11 else 99300, 1)]
        else:
            count = 5 if level <= 14 else 5 * (level - 13) if level <= 18 else 5 * (level - 14)
            reward = [(item, count) for item in ([96010, 96510, 97015, 97510, 97520] + ([97504] if level >= 14 else []))]
            if level >= 19:
                extra = [97503, 97501] if level <= 20 else [97501, 97503]
                reward += [(item, 5 * (level - 18)) for item in extra]
        rows.append({"lv": level, "exp": amount, "reward": [(item, count, 1) for item, count in reward]})
    return rows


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
    write("L_GetGoldReward", recharge_rewards())
    for language in LANGUAGES:
        texts("goods", good_texts(language), language)
