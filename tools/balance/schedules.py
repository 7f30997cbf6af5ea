"""The prizes of a day's activities, the throne's hour; and what else is agreed whole."""

from tables import write

RESOURCES = (341, 357, 358, 359, 360)
PRIZES = [{46002: 5}, {90001: 3, 92000: 3, 91000: 3}, {90001: 5, 92000: 5, 91000: 5, 93000: 5, 94002: 5, 46003: 5}]
POINTS = [(300, 800, 1500), (500, 1000, 2000), (700, 1400, 2500), (800, 1600, 3000), (900, 1800, 3500), (1000, 2000, 4000), (1500, 3000, 5000)]
ALLIANCE_POINTS = [(9000, 24000, 45000), (10000, 20000, 40000), (14000, 28000, 50000), (16000, 32000, 60000), (18000, 36000, 70000),
                   (20000, 40000, 80000), (30000, 60000, 100000)]


def prizes(first, points):
    return [{"ActivityID": first + place, "Activation": least, "Prize": prize}
            for place, steps in enumerate(points) for least, prize in zip(steps, PRIZES)]


def generate():
    write("L_ActivationReward", prizes(11, POINTS))
    write("L_AllianceActivationReward", prizes(21, ALLIANCE_POINTS))
    write("L_ThroneWarConfig", [{"BeginTime": "2014-1-1 20:30", "EndTime": "2014-1-1 21:30"}])
    write("L_BoomDebuff", [{"Count": count, "Move": move, "debuff": {resource: loss for resource in RESOURCES}}
                           for count, move, loss in ((80, 1, -0.05), (60, 0, -0.1), (40, 1, -0.15), (20, 0, -0.2))])
    write("L_SpeedUpBattleQueue", [{"itemID": 47400, "SpeedUpRate": 0.25}, {"itemID": 47600, "SpeedUpRate": 0.5}])
