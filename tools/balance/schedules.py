"""What a calendar offers: a day's activities with their prizes, offers of gold, the throne's hour; and what else is agreed whole."""

from datetime import date, timedelta

from tables import write

GOLD = 342
RESOURCES = (341, 357, 358, 359, 360)
FIRST_DAY = date(2015, 2, 10)

# The tasks of the seven activities that take turns, one a day.
TASKS = [[4002, 4025, *range(4007, 4012)], [*range(4007, 4012)], [*range(4025, 4029)], [4001, *range(4021, 4025)],
         [4006, *range(4012, 4021), 4029], [4003], [*range(4030, 4040)]]
PRIZES = [{46002: 5}, {90001: 3, 92000: 3, 91000: 3}, {90001: 5, 92000: 5, 91000: 5, 93000: 5, 94002: 5, 46003: 5}]
POINTS = [(300, 800, 1500), (500, 1000, 2000), (700, 1400, 2500), (800, 1600, 3000), (900, 1800, 3500), (1000, 2000, 4000), (1500, 3000, 5000)]
ALLIANCE_POINTS = [(9000, 24000, 45000), (10000, 20000, 40000), (14000, 28000, 50000), (16000, 32000, 60000), (18000, 36000, 70000),
                   (20000, 40000, 80000), (30000, 60000, 100000)]

# Price, gold, the share on the badge, the tier of the store, and what comes with it.
ALWAYS = [(648, 24000, 270, 60, {99300: 2, 46403: 5, 98000: 2, 97502: 1}), (328, 9600, 192, 50, {99300: 1, 46401: 3, 98000: 1}),
          (128, 3300, 157, 20, {99200: 1, 46400: 3, 97012: 2}), (68, 1540, 126, 10, {99100: 1, 46200: 5, 97010: 3}),
          (30, 960, 220, 5, {99000: 1, 46200: 3, 97010: 1})]
TIMED = [(30, 1200, 300, 5, {99000: 2, 46200: 5, 97010: 2}), (648, 28000, 332, 60, {99300: 2, 47000: 2, 98000: 3, 97502: 2})]
OFFERS = [(11, 12), (13, 14), (15, 16), (17, 18), (19, 21), (22, 25)]  # days of February


def schedule(first):
    return [{"activityID": first + day % 7, "BeginTime": f"{FIRST_DAY + timedelta(day)} 00:00:00", "length": 86400, "EventList": TASKS[day % 7]}
            for day in range(16)]


def prizes(first, points):
    return [{"ActivityID": first + place, "Activation": least, "Prize": prize}
            for place, steps in enumerate(points) for least, prize in zip(steps, PRIZES)]


def recharge_products():
    products = [(product, 200, None, None) for product in ALWAYS]
    products += [(product, 201 + place, f"2015-02-{begin} 00:00:00", f"2015-02-{end} 23:59:59")
                 for place, (begin, end) in enumerate(OFFERS) for product in TIMED]
    return [{"Id": 123001 + number, "Rtype": int(begin is not None), "Scales": scales, "ROriginalAmount": price, "RToAmount": {GOLD: gold},
             "ROther": other, "FirstRate": 1, "RechargeCount": 1, "ExtraBonus": None, "ExtraDays": None, "Fixed": int(begin is None),
             "BeginTime": begin, "EndTime": end, "ActivityID": offer, "productID": f"com.parlow.korvi.{tier}"}
            for number, ((price, gold, scales, tier, other), offer, begin, end) in enumerate(products)]


def generate():
    write("L_Solo_Activity", schedule(11))
    write("L_AllianceActivity", schedule(21))
    write("L_ActivationReward", prizes(11, POINTS))
    write("L_AllianceActivationReward", prizes(21, ALLIANCE_POINTS))
    write("L_RechargeInfo", recharge_products())
    write("L_ThroneWarConfig", [{"BeginTime": "2014-1-1 20:30", "EndTime": "2014-1-1 21:30"}])
    write("L_BoomDebuff", [{"Count": count, "Move": move, "debuff": {resource: loss for resource in RESOURCES}}
                           for count, move, loss in ((80, 1, -0.05), (60, 0, -0.1), (40, 1, -0.15), (20, 0, -0.2))])
    write("L_SpeedUpBattleQueue", [{"itemID": 47400, "SpeedUpRate": 0.25}, {"itemID": 47600, "SpeedUpRate": 0.5}])
    write("L_HospitalIndex", [{"Position": position} for position in (41, 44, 46, 45, 52, 38, 37, 51, 49, 42, 48, 35, 36, 29, 28, 30, 31, 32,
                                                                      33, 34, 39, 40, 47, 43)])
