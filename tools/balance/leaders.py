"""The heroes as leaders of troops and city: their skill trees, their slot skills and what their seals buy."""

from additions import *
from heroes import HEROES
from keys import *

# The trees that skill points buy, in the order of their panels: name, what it raises, how much of the first skill's.
TREES = {
    COMMANDER: {
        53040: ("Loud Voice", ATTACK, 1), 53041: ("Steady Nerves", DEFENCE, 1), 53042: ("Hot Breakfast", HEALTH, 1),
        53043: ("Sharp Spears", INFANTRY_ATTACK, 1.5), 53044: ("Good Saddles", CAVALRY_ATTACK, 1.5), 53025: ("Straight Arrows", RANGED_ATTACK, 1.5),
        53045: ("Big Stones", SIEGE_ATTACK, 1.5), 53046: ("Second Shields", INFANTRY_DEFENCE, 1.5), 53047: ("Horse Coats", CAVALRY_DEFENCE, 1.5),
        53048: ("Low Walls", RANGED_DEFENCE, 1.5), 53049: ("Wet Hides", SIEGE_DEFENCE, 1.5), 53030: ("Dry Boots", MARCH_SPEED, 2),
        53050: ("Deep Sacks", LOAD, 3), 53051: ("One More Tent", MARCH_SIZE, 1), 53052: ("Calm Gryphons", 447, 1.5)},
    AEDILES: {
        53001: ("Early to the Fields", FARMING, 1), 53002: ("Late from the Fields", FARMING, 0.5), 53003: ("Two-Man Saws", WOODCUTTING, 1),
        53004: ("Straight Planks", WOODCUTTING, 0.5), 53005: ("Better Chisels", QUARRYING, 1), 53006: ("Rollers", QUARRYING, 0.5),
        53007: ("Pit Lamps", MINING, 1), 53008: ("Clean Slag", MINING, 0.5), 53009: ("Honest Scales", TAXES, 1),
        53010: ("Second Ledger", TAXES, 0.5), 53011: ("Scaffolding", CONSTRUCTION, 1), 53012: ("Quiet Library", RESEARCH, 1),
        53013: ("Drill Before Dawn", TRAINING, 1), 53014: ("Boiled Bandages", HEALING, 1.5), 53015: ("Lean Kitchen", UPKEEP, 0.5),
        53021: ("Practice Traps", TRAP_BUILDING, 2), 53023: ("Warm Forge", CRAFTING, 2), 53029: ("Second Cellar", HIDING, 2),
        53022: ("Longer Ladders", CONSTRUCTION, 0.5), 53024: ("Night Candles", RESEARCH, 0.5), 53028: ("Firm Handshake", TRAINING, 0.5)},
    VINDICATOR: {
        53020: ("Oiled Springs", TRAP_ATTACK, 1.5), 53026: ("Hidden Lids", TRAP_DEFENCE, 1.5),
        53027: ("Thicker Gate", WALL_HEALTH, 1.5), 53031: ("Night Watch", DEFENCE, 1)},
}
TREE_STEPS = (0.002, 0.006, 0.012, 0.02, 0.03)  # at levels 1 to 5
TREE_LEVELS = (1, 20, 30, 40, 50, 60, 65)  # the hero level of each row of a tree


def tree_rows():
    """A tree opens from one root: one skill, two, then rows of four, each skill below another."""
    for post, tree in TREES.items():
        ids = list(tree)
        for place, (skill, (_, addition, share)) in enumerate(tree.items()):
            row = (place + 1) // 2 if place < 3 else 2 + (place - 3) // 4
            above = (place - 1) // 2 if place < 7 else place - 4
            before = [(351, TREE_LEVELS[row])] + ([(ids[above], 1)] if place else [])
            for level in range(len(TREE_STEPS) + 1):
                if level == 0 or level == 1 and place:
                    unlock = before
                else:
                    unlock = [(skill, level - 1)]
                yield {"Index": skill, "Lv": level, "UnlockCond": unlock,
                       "ResearchCond": [(363, 1)] if level else None, "ResearchTime": 0,
                       "Result": [(addition, round(TREE_STEPS[level - 1] * share, 5))] if level else None, "Cate": post}


# Slot skills: what they raise, how much of the first one's range, at which post. Names come with them.
FIELD, CITY, WALL, ANY = [COMMANDER], [AEDILES], [VINDICATOR], [COMMANDER, AEDILES, VINDICATOR]
SLOT_SKILLS = {
    54000: ("Spear Drill", INFANTRY_ATTACK, 1, FIELD), 54008: ("Riding School", CAVALRY_ATTACK, 1, FIELD), 54016: ("Target Practice", RANGED_ATTACK, 1, FIELD),
    54024: ("Stone Throwing", SIEGE_ATTACK, 1, FIELD), 54032: ("Flying Lessons", 447, 1, FIELD), 54196: ("Second Helpings", HEALTH, 0.5, FIELD),
    54204: ("Short Cuts", MARCH_SPEED, 1, FIELD),
    54152: ("Friend of Farmers", FARMING, 0.8, CITY), 54156: ("Friend of Foresters", WOODCUTTING, 0.8, CITY),
    54160: ("Friend of Masons", QUARRYING, 0.8, CITY), 54164: ("Friend of Miners", MINING, 0.8, CITY),
    54168: ("Friend of Bankers", TAXES, 0.8, CITY),
    54004: ("Shield Drill", INFANTRY_DEFENCE, 1, FIELD), 54012: ("Padded Saddles", CAVALRY_DEFENCE, 1, FIELD), 54020: ("Take Cover", RANGED_DEFENCE, 1, FIELD),
    54028: ("Timber Screens", SIEGE_DEFENCE, 1, FIELD), 54036: ("Feathered Mail", 448, 1, FIELD), 54200: ("Straight Backs", DEFENCE, 0.5, FIELD),
    54065: ("Gentle Hands", HEALING, 1, CITY), 54069: ("Half Rations", UPKEEP, 0.3, CITY), 54073: ("Trap Maker", TRAP_BUILDING, 1, CITY),
    54077: ("Hot Iron", CRAFTING, 1, CITY), 54085: ("False Floor", HIDING, 1, CITY), 54089: ("Many Baskets", GATHER, 0.8, FIELD),
    54096: ("Thick Soup", 443, 0.8, FIELD), 54101: ("Oats and Apples", 444, 0.8, FIELD),
    54600: ("Born to Lead", ATTACK, 0.6, FIELD), 54601: ("Hard to Move", DEFENCE, 0.6, FIELD), 54602: ("Never Ill", HEALTH, 0.6, FIELD),
    54603: ("Full Musters", MARCH_SIZE, 0.4, FIELD), 54604: ("Sheltered Archers", 445, 1, FIELD), 54607: ("Iron Wheels", 446, 1, FIELD),
    54611: ("Warm Nests", 449, 1, FIELD),
}
for slot, (prefix, share) in enumerate((("", 0.6), ("Good ", 0.75), ("Great ", 0.9))):  # five kinds, in each of the three pools
    for first, (name, addition, post) in {54040: ("Packer", LOAD, FIELD), 54044: ("Builder", CONSTRUCTION, CITY),
                                          54048: ("Reader", RESEARCH, CITY), 54052: ("Drill Sergeant", TRAINING, CITY),
                                          54056: ("Gatekeeper", TRAP_DEFENCE, WALL)}.items():
        SLOT_SKILLS[first + slot] = (prefix + name, addition, share, post)

# These ask for company: so many kinds of troops of one arm, or of one people, in the march.
COMPANY = {
    54700: ("Wall of Spears", INFANTRY_ATTACK, 1.6, {1: 270, 5: 3}), 54701: ("Thunder of Hooves", CAVALRY_ATTACK, 1.6, {1: 271, 5: 3}),
    54702: ("Dark Sky", RANGED_ATTACK, 1.6, {1: 272, 5: 3}), 54703: ("Long Shadow", SIEGE_ATTACK, 1.6, {1: 273, 5: 3}),
    54704: ("Beating Wings", 447, 1.6, {1: 275, 5: 2}), 54705: ("Men of the Marches", HEALTH, 1, {2: 0, 5: 3}),
    54706: ("Tusk to Tusk", HEALTH, 1, {2: 1, 5: 3}), 54707: ("Under One Leaf", HEALTH, 1, {2: 2, 5: 3}),
    54708: ("Old School", HEALTH, 1, {2: 3, 5: 3}), 54709: ("Beard to Beard", HEALTH, 1, {2: 4, 5: 3}),
    54710: ("Nothing to Lose", HEALTH, 1, {2: 5, 5: 3}), 54711: ("Everyone Together", ATTACK, 1, {1: 270, 5: 4}),
}

# Switched on for a while: what they raise, how much, magic, hours to rest.
ACTIVE = {
    54900: ("War Cry", ATTACK, 1.2, 20, 8), 54901: ("Unbreakable", DEFENCE, 1.5, 25, 12), 54902: ("No Pain", HEALTH, 1.5, 25, 12),
    54903: ("Forced March", MARCH_SPEED, 3, 10, 4), 54904: ("Harvest Song", FARMING, 3, 10, 8), 54905: ("Golden Hour", TAXES, 3, 25, 12),
    54906: ("Timber", WOODCUTTING, 3, 10, 8), 54907: ("All Hands Building", CONSTRUCTION, 1.2, 25, 12), 54908: ("Candle After Candle", RESEARCH, 1, 20, 12),
    54909: ("Open Quarry", QUARRYING, 3, 10, 8), 54910: ("Deep Vein", MINING, 3, 10, 8), 54911: ("Recruiting Day", TRAINING, 1.5, 15, 8),
    54912: ("Full Sacks", GATHER, 2, 10, 4),
}

# What a hero brings along: number 54800 and his own.
OWN = {
    10000: ("Nobody Through", 406), 10001: ("Warm Hands", ATTACK), 10002: ("Fen Eyes", 404), 10003: ("Exact Noon", TRAP_ATTACK),
    10004: ("Counted Spoons", UPKEEP), 10010: ("Ninety Saddles", 403), 10011: ("Salt Road", MARCH_SPEED), 10012: ("Rain Friend", HEALTH),
    10013: ("Ferry Arms", LOAD), 10014: ("Mint Tea", HEALING), 10015: ("Strong Stout", TRAINING), 10016: ("All Accounts", ATTACK),
    10017: ("Free Venison", 404), 10018: ("Wall Breaker", 405), 10019: ("Green Thumb", FARMING), 10020: ("Tail Wind", MARCH_SPEED),
    10021: ("View From Above", 447), 10022: ("Spare Shield", DEFENCE), 10023: ("Sausages", 402), 10024: ("Follow the Leaf", ATTACK),
    10025: ("Range Tables", TRAP_ATTACK), 10026: ("Still on Duty", HEALTH), 10027: ("It Will Rain", FARMING), 10028: ("All the Time There Is", DEFENCE),
    10029: ("Good Likeness", RESEARCH), 10030: ("Comfortable", HEALTH), 10031: ("Silver Fingers", LOAD), 10032: ("Hill Legs", 402),
    10033: ("Well-Worded", CRAFTING), 10034: ("Compound Interest", GATHER),
}

# Lowest and highest value by level; the server draws one between them.
RANGES = [(0.05, 0.08, 0.01)] + [(round(0.065 + 0.02 * level, 3), round(0.08 + 0.02 * level, 3), 0.005) for level in range(1, 10)]


def buff(addition, share, level):
    low, high, step = RANGES[level - 1]
    return [addition, round(low * share, 5), round(high * share, 5), round(step * share, 5)]


def skill_rows():
    def rows(skill, addition, share, post, trigger=None, magic=None, rest=0, lasts=None):
        for level in range(1, 11):
            yield {"ID": skill, "Lv": level, "CityPosition": post, "WhenTheTrigger": 1 if magic or trigger else 0,
                   "Trigger": trigger and list(trigger.items()), "BuffList": buff(addition, share, level), "ExploreCont": None,
                   "LiveCond": magic, "CdTime": rest, "AliveTime": lasts}
    for skill, (_, addition, share, post) in sorted(SLOT_SKILLS.items()):
        yield from rows(skill, addition, share, post)
    for skill, (_, addition, share, trigger) in COMPANY.items():
        yield from rows(skill, addition, share, FIELD, trigger)
    for hero in HEROES:
        share = {S: 1.6, A: 1.3, B: 1.1, C: 0.9, D: 0.8}[hero.potential] * (0.4 if OWN[hero.id][1] == UPKEEP else 1)
        yield from rows(54800 + hero.id - 10000, OWN[hero.id][1], share, [hero.post])
    for skill, (_, addition, share, magic, hours) in ACTIVE.items():
        post = CITY if addition in (FARMING, WOODCUTTING, QUARRYING, MINING, TAXES, CONSTRUCTION, RESEARCH, TRAINING) else FIELD
        yield from rows(skill, addition, share, post, magic=magic, rest=hours * 3600, lasts=3600)


def hero_rows():
    cate = {COMMANDER: 0, AEDILES: 1, VINDICATOR: 2}
    added = [(level, 1 if level == 70 else round(0.1 + 0.013 * (level - 1), 3)) for level in range(1, 71)]
    return [{"Index": hero.id, "Post": hero.post, "Cate": cate[hero.post], "InitSkill": 54800 + hero.id - 10000,
             "InitSkillAdd": added, "Race": hero.race} for hero in HEROES]


def slot_rows():
    return [{"HeroID": hero.id, "Index": slot, "UnlockCond": [(58000 + hero.id - 10000, unlock)],
             "RefreshCond": [(58000 + hero.id - 10000, again)]}
            for hero in HEROES for slot, unlock, again in ((1, 10, 1), (2, 50, 3), (3, 120, 5))]


def upgrade_rows():
    """Slot skills cost more seals in the later slots; the active skill is priced like the second."""
    for hero in HEROES:
        for slot, kind in ((1, 0), (2, 0), (3, 0), (1, 1)):
            weight = 2 if kind else slot
            for level in range(1, 11):
                seals = 50 * weight if level == 10 else 5 * weight * (level - 1)
                yield {"Id": hero.id, "Index": slot, "Lv": level,
                       "UpCond": [(58000 + hero.id - 10000, seals)] if level > 1 else None, "Type": kind}


def exchange_rows():
    """Seals for a hero first, then medals of the trials for the same."""
    def good(index, piece, count, hero):
        cost = [(piece, count), (hero, 0)]
        return {"Index": index, "Cond": cost, "Result": [(hero, 1, 1)], "LimitCount": [(2, 0)], "ShopState": 100,
                "oldCond": cost, "first": 0, "firstResult": None, "DetailTab": 6}
    rows = [good(134000 + place, 58000 + hero.id - 10000, 50 if hero.potential == S and hero.id != 10011 else 10, hero.id)
            for place, hero in enumerate(HEROES)]
    medals = {S: 50, A: 30, B: 20, C: 10, D: 10}
    return rows + [good(134100 + place, 58500 + hero.id - 10000, medals[hero.potential], hero.id)
                   for place, hero in enumerate(HEROES)]


# What a recruit may bring, by the potential of the hero: weight of the hero, seals, weight of the seals.
GOLD_DRAWS = {S: (3, 10, 20), A: (8, 15, 30), B: (10, 20, 25)}
GOODS_DRAWS = {S: (0, 2, 16), A: (0, 5, 25), B: (3, 8, 25), C: (15, 10, 30), D: (15, 10, 30)}
EXPERIENCE = {0: [(97009, 2, 90), (98001, 1, 60)], 1: [(97008, 1, 100), (97008, 3, 50)]}  # books for heroes


def draw_rows():
    for kind, draws in enumerate((GOLD_DRAWS, GOODS_DRAWS)):
        for hero in HEROES:
            whole, seals, weight = draws.get(hero.potential, (0, 0, 0))
            if whole:
                yield {"Type": kind, "Object": hero.id, "Count": 1, "Weight": whole}
            if seals:
                yield {"Type": kind, "Object": 58000 + hero.id - 10000, "Count": seals, "Weight": weight}
        for item, count, weight in EXPERIENCE[kind]:
            yield {"Type": kind, "Object": item, "Count": count, "Weight": weight}
