"""Limited challenges, the tasks of solo activities, and the small tables of roulette and alliance."""

from tables import LANGUAGES, texts, write
from tasks import BUILD_TRAP, COUNT, GATHER, HERO_TRIAL, KILL_MONSTER, LEVEL, TRAIN, TROOP_TRIAL, Tasks, word, words
from things import *


def level(task, kind, number):
    return task, "research" if 50000 <= kind < 60000 else "level" if number > 1 else "build", kind, number, (LEVEL, 0, kind, number)


def train(task, troop, number):
    return task, "train", troop, number, (TRAIN, 0, troop, number)


def trap(task, kind, number):
    return task, "trap", kind, number, (BUILD_TRAP, 0, kind, number)


def gather(task, resource, number):
    return task, "gather", resource, number, (GATHER, resource, 0, number)


def foes(task, number):
    return task, "foes", 0, number, (KILL_MONSTER, 0, 0, number)


def count(task, saying, deed, number):
    return task, saying, 0, number, (COUNT, deed, 0, number)


# What each stage asks for, how many seconds it lasts, and its gold. The button of a task leads where L_LimitedChallengeIndex says.
STAGES = [
    (900, 300, [level(4500, FARM, 1)]),
    (1800, 350, [level(4501, BARRACK, 1), train(4502, SPEARMAN, 20)]),
    (1800, 400, [level(4541, CASTLE, 3), level(4542, FARM, 3)]),
    (1800, 500, [level(4503, LOGGING, 3), level(4504, QUARRY, 3), level(4505, ORE_FIELD, 3)]),
    (1800, 600, [level(4506, VILLA, 3), foes(4507, 1)]),
    (1800, 700, [gather(4508, FOOD, 2000), level(4512, DRILL_YARD, 1)]),
    (3600, 800, [foes(4509, 3), level(4513, CROP_ROTATION, 1), level(4514, TRAPCRAFT, 1)]),
    (3600, 1000, [count(4519, "heroes", HERO_TRIAL, 5)]),
    (7200, 1200, [gather(4510, WOOD, 10000), foes(4511, 5), level(4515, SCOUTING, 1), level(4516, TWO_MAN_SAWS, 1)]),
    (14400, 1500, [gather(4517, STONE, 20000), foes(4518, 8), level(4520, DRILL_YARD, 2), trap(4524, CALTROPS, 50)]),
    (21600, 2000, [level(4521, CROP_ROTATION, 2), level(4522, TRAPCRAFT, 2), trap(4525, PIT_TRAP, 100), gather(4527, ORE, 30000),
                   train(4533, DWARVEN_GUNNER, 200)]),
    (86400, 3000, [level(4523, SLATE_WEDGES, 1), trap(4526, ROLLING_LOGS, 200), foes(4528, 15), gather(4529, FOOD, 100000),
                   train(4537, OUTRIDER, 500)]),
    (86400, 4000, [gather(4530, SILVER, 20000), count(4531, "drills", TROOP_TRIAL, 10), level(4532, SHARPENED_STEEL, 2), level(4534, STUDY_OF_ROLLING_LOGS, 1),
                   train(4538, STONE_THROWER, 800)]),
    (432000, 5000, [level(4535, LAYERED_MAIL, 3), level(4536, PIT_PROPS, 2), train(4539, ORC_GRUNT, 1000), train(4540, ELVEN_ARCHER, 1000)]),
]

# The tasks of a solo activity, by what they are called in each language.
SOLO = {
    4001: ("Monsters on the map", "击败地图怪物", "擊敗地圖怪物", "وحوش الخريطة"), 4002: ("Gold spent", "消费金币", "消費金幣", "الذهب المنفق"),
    4003: ("Heroes recruited", "招募英雄", "招募英雄", "أبطال مجندون"), 4004: ("Equipment crafted", "打造装备", "打造裝備", "عتاد مصنوع"),
    4006: ("Battles won", "战斗胜利", "戰鬥勝利", "الانتصارات"), 4029: ("Soldiers defeated", "击败敌军", "擊敗敵軍", "جنود مهزومون"),
}
ABOUT = {  # {name} gathered, plundered, and so on
    4007: ("{name} gathered", "采集{name}", "採集{name}", "جمع {name}"), 4012: ("{name} plundered", "掠夺{name}", "掠奪{name}", "نهب {name}"),
    4017: ("Healed: {name}", "治疗{name}", "治療{name}", "علاج: {name}"), 4021: ("Trained: {name}", "训练{name}", "訓練{name}", "تدريب: {name}"),
    4025: ("Built: {name}", "建造{name}", "建造{name}", "بناء: {name}"),
}
RANKS = [("common troops", "普通部队", "普通部隊", "جنود عاديون"), ("good troops", "优良部队", "優良部隊", "جنود جيدون"),
         ("seasoned troops", "精良部队", "精良部隊", "جنود متمرسون"), ("the best troops", "顶尖部队", "頂尖部隊", "نخبة الجنود")]
TRAPS = [("common traps", "普通陷阱", "普通陷阱", "فخاخ عادية"), ("good traps", "优良陷阱", "優良陷阱", "فخاخ جيدة"),
         ("fine traps", "精良陷阱", "精良陷阱", "فخاخ متقنة"), ("the best traps", "顶尖陷阱", "頂尖陷阱", "أفضل الفخاخ")]


def solo_names(place, language):
    found = {f"name.{task}": names[place] for task, names in SOLO.items()}
    for first in (4007, 4012):
        for step, resource in enumerate((SILVER, FOOD, WOOD, STONE, ORE)):
            found[f"name.{first + step}"] = ABOUT[first][place].format(name=word(resource, language))
    for first, kinds in ((4017, RANKS), (4021, RANKS), (4025, TRAPS)):
        for step, kind in enumerate(kinds):
            found[f"name.{first + step}"] = ABOUT[first][place].format(name=kind[place])
    return found


def roulette():
    heavy = {1: ([*range(6, 13), 18], 0.069, 0.045), 0: ([*range(1, 6), *range(13, 18)], 0.064, 0.045)}
    for index in range(1, 5):
        slots, high, low = heavy[index % 2]
        rates = [(slot, high if slot in slots else low) for slot in range(1, 19)]
        if index % 2:  # so that they add up to 1
            rates = [(slot, 0.068 if slot in (12, 18) else rate) for slot, rate in rates]
        yield {"ID": 1, "Index": index, "BaseReward": rates, "ExReward": rates, "Rate": rates, "Rank": (index + 1) % 2}


def alliance_oddments():
    classes = {1: ([49201, *range(49214, 49218)], None), 2: ([49200, 49218, 49219, *range(49202, 49207)], (1, 20)),
               3: ([49221, 49222, 49223, 49212, 49220], (2, 10)), 4: ([49224, *range(49207, 49212), 49213], (3, 10))}
    write("L_AllianceTechnologyClass", [{"ClassIndex": index, "ClassUnlockCond": cond and [cond], "TecIndexSet": researches}
                                        for index, (researches, cond) in classes.items()])
    write("L_CityPositionCount", [{"Position": place, "MaxCount": count} for place, count in ((1, 3), (2, 1), (3, 1), (0, 99999))])


def generate():
    words.clear()
    tasks = Tasks()
    for _, _, wanted in STAGES:
        for task, saying, about, number, target in wanted:
            tasks.add(task, 0, 0, saying, about, number, target, [], names="" if not about else None)
    assert sorted(tasks.rows) == list(range(4500, 4543))
    write("L_LimitChallengeTask", [{"TaskID": task, "Target": tasks.rows[task]["Target"]} for task in sorted(tasks.rows)])
    write("L_LimitChallenge", [
        {"ID": 6000 + stage, "Trigger": [2, 5999 + stage, 0] if stage else [1, 0, 0], "Rate": 1, "Interval": seconds, "FailReset": 1,
         "ListID": sorted(entry[0] for entry in wanted), "Reward": [(GOLD, gold)]}
        for stage, (seconds, gold, wanted) in enumerate(STAGES)])
    write("L_Roulette", list(roulette()))
    alliance_oddments()
    for place, language in enumerate(LANGUAGES):
        texts("challenges", dict(sorted((solo_names(place, language) | tasks.said[language]).items(),
                                        key=lambda entry: int(entry[0].split(".")[1]))), language)
