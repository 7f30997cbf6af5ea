"""The new-player event: six pages with a month of rewards."""

from tables import write
from things import *

LOGIN, POWER, CITY, MONEY, CHANGE, ACHIEVEMENT = range(1, 7)
RESOURCE_ITEMS = (POUCH_OF_FOOD, POUCH_OF_WOOD, POUCH_OF_STONE, POUCH_OF_ORE, POUCH_OF_SILVER)

# The days whose rewards are agreed. The others give gold and two kinds of resources, more with each week.
# What begins on days 3 to 6 needs something (docs/balance.md): orcs their cards, the smith his materials, a builder his pay.
FIRST_WEEK = {
    2: {GOLD: 40, BASKET_OF_STONE: 2, SPEED_UP_1_HOUR: 1},
    3: {ORC_CASTLE_CARD: 10, BASKET_OF_ORE: 2, SPEED_UP_1_HOUR: 2},
    4: {SILVER: 50000, GOOD_IRON_BAR: 2, GOOD_LINEN_THREAD: 2, SPEED_UP_1_HOUR: 2},
    5: {SECOND_FOREMAN: 1, COPPER_TREASURE_CHEST: 3, SPEED_UP_3_HOURS: 1},
    6: {GOLD: 40, CRATE_OF_WOOD: 2, SPEED_UP_3_HOURS: 1},
    7: {GOLD: 40, CRATE_OF_STONE: 2, SPEED_UP_3_HOURS: 1},
}
GIVEN_DAYS = {
    1: {GOLD: 500, BASKET_OF_FOOD: 1, POUCH_OF_STONE: 1},
    8: {GOLD: 800, SACK_OF_FOOD: 2, CRATE_OF_WOOD: 2},
    17: {TRUCE: 1, CHEST_OF_ORE: 2, POUCH_OF_FOOD: 4},
}
FIFTH_DAYS = {
    10: {SPEED_UP_8_HOURS: 1, TAVERN_SIGN: 5, SILVER_TREASURE_CHEST: 2},
    15: {SPEED_UP_1_DAY: 1, SECOND_FOREMAN: 1, SILVER_TREASURE_CHEST: 4},
    20: {SPEED_UP_1_DAY: 2, ROYAL_GEM_BOX: 1, GOLDEN_TREASURE_CHEST: 2},
    25: {SPEED_UP_3_DAYS: 1, ROYAL_MATERIAL_BOX: 1, GOLDEN_TREASURE_CHEST: 4},
    30: {SPEED_UP_7_DAYS: 1, JEWELLERS_TRUNK: 2, BOOK_OF_CHAMPIONS: 1},
}

GOALS = {
    POWER: [
        (10000, {SPEED_UP_1_HOUR: 2, BASKET_OF_FOOD: 2, BASKET_OF_WOOD: 2}),
        (50000, {SPEED_UP_1_HOUR: 2, CRATE_OF_FOOD: 2, CRATE_OF_WOOD: 2}),
        (150000, {SPEED_UP_3_HOURS: 3, CHEST_OF_STONE: 2, CHEST_OF_ORE: 2}),
        (400000, {SPEED_UP_8_HOURS: 2, COPPER_TREASURE_CHEST: 5, WORN_PRIMER: 2}),
        (1000000, {SPEED_UP_1_DAY: 1, SILVER_TREASURE_CHEST: 4, BOOK_OF_BATTLES: 1}),
        (3000000, {SPEED_UP_1_DAY: 3, GOLDEN_TREASURE_CHEST: 3, BOOK_OF_CHAMPIONS: 1}),
        (10000000, {SPEED_UP_3_DAYS: 2, SLATE_TREASURE_CHEST: 3, BOOK_OF_KINGS: 1}),
    ],
    CITY: [
        (4, {SPEED_UP_5_MINUTES: 10, BASKET_OF_FOOD: 3, BASKET_OF_WOOD: 3}),
        (6, {SPEED_UP_15_MINUTES: 2, CRATE_OF_STONE: 2, CRATE_OF_ORE: 2}),
        (8, {SPEED_UP_1_HOUR: 2, TAVERN_SIGN: 5, CRATE_OF_SILVER: 2}),
        (10, {SPEED_UP_8_HOURS: 2, SECOND_FOREMAN: 1, SILVER_TREASURE_CHEST: 2}),
        (13, {SPEED_UP_1_DAY: 2, FINE_GEM_BOX: 2, FINE_MATERIAL_BOX: 2}),
        (16, {SPEED_UP_3_DAYS: 1, ROYAL_GEM_BOX: 1, ROYAL_MATERIAL_BOX: 1}),
        (20, {SPEED_UP_7_DAYS: 1, JEWELLERS_TRUNK: 2, BOOK_OF_CHAMPIONS: 2}),
    ],
    MONEY: [
        (500, {SPEED_UP_1_HOUR: 3, BRASS_INVITATION: 2, COPPER_TREASURE_CHEST: 2}),
        (1500, {SPEED_UP_3_HOURS: 3, BRASS_INVITATION: 5, SILVER_TREASURE_CHEST: 2}),
        (3000, {SPEED_UP_8_HOURS: 2, SILVER_INVITATION: 2}),
        (6000, {SPEED_UP_1_DAY: 2, GOLDEN_INVITATION: 1}),
        (12000, {SPEED_UP_3_DAYS: 1, GOLDEN_INVITATION: 3}),
        (24000, {SPEED_UP_3_DAYS: 3, GOLDEN_INVITATION: 6}),
    ],
    # The best kind of troops trained so far: its id is the progress.
    CHANGE: [
        (DWARVEN_GUNNER, {SPEED_UP_5_MINUTES: 5, WHITE_BANNER_INFANTRY: 10}),
        (OUTRIDER, {SPEED_UP_5_MINUTES: 8, WHITE_BANNER_RANGED: 10}),
        (STONE_THROWER, {SPEED_UP_10_MINUTES: 5, WHITE_BANNER_CAVALRY: 10}),
        (ORC_GRUNT, {SPEED_UP_1_HOUR: 3, GREEN_BANNER_INFANTRY: 20}),
        (ORC_WARRIOR, {SPEED_UP_3_HOURS: 3, BLUE_BANNER_INFANTRY: 20}),
        (ORC_WARLORD, {SPEED_UP_8_HOURS: 3, PURPLE_BANNER_INFANTRY: 30}),
        (BONECHAIR_GUARD, {SPEED_UP_1_DAY: 3, ORANGE_BANNER_INFANTRY: 30}),
    ],
}
RANKS = [
    ((1, 1), {GOLD: 5000, JEWELLERS_TRUNK: 5, SPEED_UP_7_DAYS: 1}),
    ((2, 2), {GOLD: 3000, JEWELLERS_TRUNK: 3, SPEED_UP_3_DAYS: 2}),
    ((3, 3), {GOLD: 2000, JEWELLERS_TRUNK: 2, SPEED_UP_3_DAYS: 1}),
    ((4, 10), {GOLD: 1000, SLATE_TREASURE_CHEST: 3, SPEED_UP_1_DAY: 3}),
    ((11, 50), {GOLD: 500, GOLDEN_TREASURE_CHEST: 3, SPEED_UP_1_DAY: 1}),
    ((51, 100), {GOLD: 300, SILVER_TREASURE_CHEST: 3, SPEED_UP_8_HOURS: 1}),
    ((101, 500), {GOLD: 100, COPPER_TREASURE_CHEST: 3, SPEED_UP_3_HOURS: 1}),
]


def day_reward(day):
    if given := (GIVEN_DAYS | FIRST_WEEK | FIFTH_DAYS).get(day):
        return given
    week = (day - 1) // 7
    first, second = RESOURCE_ITEMS[day % 5], RESOURCE_ITEMS[(day + 2) % 5]
    return {GOLD: 40 + 20 * week, first + min(4, 1 + week): 2, second + min(4, 1 + week): 2}


def generate():
    rows = [{"ID": 5999 + day, "Type": LOGIN, "Stage": [day, day], "Value": day, "BuffID": 20, "Reward": day_reward(day)}
            for day in range(1, 31)]
    for kind, goals in GOALS.items():
        rows += [{"ID": 0, "Type": kind, "Stage": [step, step], "Value": value, "BuffID": 20, "Reward": reward}
                 for step, (value, reward) in enumerate(goals, 1)]
    rows += [{"ID": 0, "Type": ACHIEVEMENT, "Stage": list(ranks), "Value": ranks[0], "BuffID": 20, "Reward": reward}
             for ranks, reward in RANKS]
    for number, row in enumerate(rows):
        row["ID"] = 6000 + number
    write("L_NewEvent", rows)
