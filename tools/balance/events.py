"""The new-player event: six pages with a month of rewards."""

from tables import write

LOGIN, POWER, CITY, MONEY, CHANGE, ACHIEVEMENT = range(1, 7)
RESOURCE_ITEMS = (90000, 91000, 92000, 93000, 94000)

# The days whose rewards are agreed. The others give gold and two kinds of resources, more with each week.
# What begins on days 3 to 6 needs something (docs/balance.md): orcs their cards, the smith his materials, a builder his pay.
FIRST_WEEK = {2: {342: 40, 92001: 2, 46200: 1}, 3: {102030: 10, 93001: 2, 46200: 2}, 4: {341: 50000, 70500: 2, 70505: 2, 46200: 2},
              5: {42013: 1, 96510: 3, 46400: 1}, 6: {342: 40, 91003: 2, 46400: 1}, 7: {342: 40, 92003: 2, 46400: 1}}
GIVEN_DAYS = {1: {342: 500, 90001: 1, 92000: 1}, 8: {342: 800, 90002: 2, 91003: 2}, 17: {42000: 1, 93004: 2, 90000: 4}}
FIFTH_DAYS = {10: {46401: 1, 102029: 5, 97015: 2}, 15: {46403: 1, 42013: 1, 97015: 4},
              20: {46403: 2, 97500: 1, 97510: 2}, 25: {47000: 1, 97502: 1, 97510: 4}, 30: {47001: 1, 97504: 2, 98001: 1}}

GOALS = {
    POWER: [(10000, {46200: 2, 90001: 2, 91001: 2}), (50000, {46200: 2, 90003: 2, 91003: 2}), (150000, {46400: 3, 92004: 2, 93004: 2}),
            (400000, {46401: 2, 96510: 5, 97008: 2}), (1000000, {46403: 1, 97015: 4, 97009: 1}), (3000000, {46403: 3, 97510: 3, 98001: 1}),
            (10000000, {47000: 2, 97520: 3, 98002: 1})],
    CITY: [(4, {46002: 10, 90001: 3, 91001: 3}), (6, {46005: 2, 92003: 2, 93003: 2}), (8, {46200: 2, 102029: 5, 94003: 2}),
           (10, {46401: 2, 42013: 1, 97015: 2}), (13, {46403: 2, 97000: 2, 97001: 2}), (16, {47000: 1, 97500: 1, 97502: 1}),
           (20, {47001: 1, 97504: 2, 98001: 2})],
    MONEY: [(500, {46200: 3, 97010: 2, 96510: 2}), (1500, {46400: 3, 97010: 5, 97015: 2}), (3000, {46401: 2, 97012: 2}),
            (6000, {46403: 2, 98000: 1}), (12000, {47000: 1, 98000: 3}), (24000, {47000: 3, 98000: 6})],
    # The best kind of troops trained so far: its id is the progress.
    CHANGE: [(80001, {46002: 5, 55000: 10}), (80002, {46002: 8, 55001: 10}), (80003, {46003: 5, 55002: 10}), (81000, {46200: 3, 55500: 20}),
             (82000, {46400: 3, 56000: 20}), (83000, {46401: 3, 56500: 30}), (84000, {46403: 3, 56600: 30})],
}
RANKS = [((1, 1), {342: 5000, 97504: 5, 47001: 1}), ((2, 2), {342: 3000, 97504: 3, 47000: 2}), ((3, 3), {342: 2000, 97504: 2, 47000: 1}),
         ((4, 10), {342: 1000, 97520: 3, 46403: 3}), ((11, 50), {342: 500, 97510: 3, 46403: 1}), ((51, 100), {342: 300, 97015: 3, 46401: 1}),
         ((101, 500), {342: 100, 96510: 3, 46400: 1})]


def day_reward(day):
    if given := (GIVEN_DAYS | FIRST_WEEK | FIFTH_DAYS).get(day):
        return given
    week = (day - 1) // 7
    first, second = RESOURCE_ITEMS[day % 5], RESOURCE_ITEMS[(day + 2) % 5]
    return {342: 40 + 20 * week, first + min(4, 1 + week): 2, second + min(4, 1 + week): 2}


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
