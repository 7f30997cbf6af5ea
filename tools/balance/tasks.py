"""Main tasks, quests and achievements: what they ask, what they give, in which order they are recommended.

What a target counts is told by app/config/task/TaskLT.h. Texts are put together from the names of what they are about,
in every language.
"""

import json

from chapters import CHAPTERS
from forms import fill
from tables import LANGUAGES, project, read, texts, write
from things import *

KILL_MONSTER, COLLECT, COUNT, LEVEL, UNLOCK, GATHER, PLUNDER, HEAL, TRAIN, BUILD_TRAP, KILL, BUILDINGS = range(12)
# What COUNT can count
RECRUITED, CRAFTED, HERO_TRIAL, PLAYER_BATTLE, MAP_BATTLE, TROOP_TRIAL, GEM_MADE, CHEST, HELP = range(101, 110)

IN_EVERY_NEW_CITY = {int(row["BuildID"]) for row in read("L_FirstCity") if row["City"] == "1"}
BUILD, TECHNOLOGY, BATTLE, COLLECTION, MANY, TRIAL = range(6)  # EmpireTaskKinds

# Name and description; {name} is what the task is about, {n} how many or which level, {some} both as they are said together.
SAYINGS = {
    "level": [("{name}, Level {n}", "Raise {the} {name} to level {n}."), ("{name}{n}级", "将{name}升至{n}级。"),
              ("{name}{n}級", "將{name}升至{n}級。"), ("{name}: المستوى {n}", "ارفع {name} إلى المستوى {n}.")],
    "build": [("{name}, Level {n}", "Build {the} {name}."), ("{name}{n}级", "建造{name}。"), ("{name}{n}級", "建造{name}。"),
              ("{name}: المستوى {n}", "ابنِ {name}.")],
    "research": [("Study: {name}", "Research {name} to level {n}."), ("研究：{name}", "将{name}研究至{n}级。"),
                 ("研究：{name}", "將{name}研究至{n}級。"), ("بحث: {name}", "ارفع بحث «{name}» إلى المستوى {n}.")],
    "train": [("Train: {name}", "Train {some}."), ("训练：{name}", "训练{some}。"), ("訓練：{name}", "訓練{some}。"), ("تدريب: {name}", "درّب {some}.")],
    "trap": [("On the Wall: {name}", "Build {some}."), ("城防：{name}", "布置{some}。"), ("城防：{name}", "佈置{some}。"),
             ("على السور: {name}", "ابنِ {some}.")],
    "cityfoe": [("Clear Out: {name}", "Clear the {name} off your land."), ("清剿：{name}", "击败占据你领地的{name}。"),
                ("清剿：{name}", "擊敗佔據你領地的{name}。"), ("طرد: {name}", "اهزم من يحتل أرضك: {name}.")],
    "herotrial": [("Hero Trial: {name}", "Win the hero trial {name}."), ("英雄试炼：{name}", "在英雄试炼中攻克“{name}”。"),
                  ("英雄試煉：{name}", "在英雄試煉中攻克「{name}」。"), ("تجربة الأبطال: {name}", "انتصر في تجربة الأبطال «{name}».")],
    "trooptrial": [("Troop Trial {name}", "Win troop trial {name}."), ("部队试炼 {name}", "攻克部队试炼 {name}。"),
                   ("部隊試煉 {name}", "攻克部隊試煉 {name}。"), ("تجربة الجيش {name}", "انتصر في تجربة الجيش {name}.")],
    "gather": [("Bring Home: {name}", "Gather {n} {name} on the map."), ("采集：{name}", "在地图上采集{n}{name}。"),
               ("採集：{name}", "在地圖上採集{n}{name}。"), ("اجمع: {name}", "اجمع {n} من {name} على الخريطة.")],
    "plunder": [("Take It: {name}", "Plunder {n} {name} from other cities."), ("掠夺：{name}", "从其他城市掠夺{n}{name}。"),
                ("掠奪：{name}", "從其他城市掠奪{n}{name}。"), ("انهب: {name}", "انهب {n} من {name} من المدن الأخرى.")],
    "heal": [("Back on Their Feet", "Heal {n|a soldier|{n} soldiers}."), ("伤愈归队", "治疗{n}名士兵。"), ("傷癒歸隊", "治療{n}名士兵。"),
             ("على أقدامهم من جديد", "عالج {n|جنديًا واحدًا|جنديين|{n} جنود|{n} جنديًا|{n} جندي}.")],
    "more": [("More of the Same: {name}", "Own {some}."), ("多多益善：{name}", "拥有{some}。"), ("多多益善：{name}", "擁有{some}。"),
             ("المزيد: {name}", "امتلك {some}.")],
    "foes": [("Clear the Roads", "Defeat {n|a monster|{n} monsters} on the map."), ("扫清道路", "在地图上击败怪物{n}次。"),
             ("掃清道路", "在地圖上擊敗怪物{n}次。"), ("طرق آمنة", "اهزم {n|وحشًا واحدًا|وحشين|{n} وحوش|{n} وحشًا|{n} وحش} على الخريطة.")],
    "kills": [("A Hard Season", "Defeat {n} enemy soldiers."), ("艰难的季节", "击败{n}名敌军士兵。"),
              ("艱難的季節", "擊敗{n}名敵軍士兵。"), ("موسم قاسٍ", "اهزم {n} من جنود الأعداء.")],
    "heroes": [("Names in the Book", "Win {n} hero trials."), ("留名史册", "赢得{n}次英雄试炼。"), ("留名史冊", "贏得{n}次英雄試煉。"),
               ("أسماء في الكتاب", "انتصر في {n} من تجارب الأبطال.")],
    "drills": [("Boots on the Square", "Win {n} troop trials."), ("操练场上", "赢得{n}次部队试炼。"), ("操練場上", "贏得{n}次部隊試煉。"),
               ("أحذية في الساحة", "انتصر في {n} من تجارب الجيش.")],
}
SEVERAL = {HOSPITAL, VILLA, FARM, LOGGING, QUARRY, ORE_FIELD}  # a city has more than one of them

words = {}


def word(thing, language):
    """The name of an object in a language, else in English."""
    if language not in words:
        words[language] = {}
        for file in (project / "data/text" / language).glob("*.json"):
            if file.stem not in ("tasks", "achievements"):
                words[language] |= json.loads(file.read_text())
    key = f"name.{thing}"
    return words[language].get(key) or (word(thing, "en_us") if language != "en_us" else f"#{thing}")


def counted(thing, number, language):
    """So many of it, as "20 Spearmen"."""
    word(thing, language)
    return fill(words[language].get(f"count.{thing}", ""), language, n=number)


# At these castles what the next ones will ask for is begun two castles earlier, two levels at a time: barracks that rise five levels at
# one go are tedious. Later the castle itself would wait for it too long.
EVEN = range(11, 15)


def castle_path():
    """Every building level that the castle's way to the top asks for, in the order in which it is needed."""
    needs, path, seen = {}, [], set()
    for file in (project / "data/table").glob("L_Build2*.tsv"):
        for row in read(file.stem):
            needs[int(row["BuildID"]), int(row["Lv"])] = [
                tuple(int(float(part)) for part in pair.split(":")) for pair in row["BuildCond"].split()]

    def visit(kind, level):
        if (kind, level) in seen:
            return
        seen.add((kind, level))
        if level > 1:
            visit(kind, level - 1)
        for need, number in needs.get((kind, level), []):
            if CASTLE <= need < 22000:
                visit(need, number)
        path.append((kind, level))

    wanted = {}  # for which castle a building must have which level
    for level in range(2, 31):
        for need, number in needs[CASTLE, level]:
            if CASTLE < need < 22000:
                wanted.setdefault(need, []).append((level, number))

    def level_of(kind):
        return max((own for built, own in seen if built == kind), default=0)

    for level in range(2, 31):
        if level in EVEN:
            for kind, steps in wanted.items():
                castle, number = next((step for step in steps if step[0] >= level), (0, 0))
                if castle and (begun := number - 2 * (castle - level)) > level_of(kind):
                    visit(kind, begun)
        visit(CASTLE, level)
    return path


def packages(level):
    """The size of resource packages that suit a castle of this level: the last digits of their ids."""
    return next(size for size, below in ((1, 5), (2, 9), (3, 13), (4, 17), (100, 21), (101, 25), (102, 29), (200, 99)) if level < below)


class Tasks:
    def __init__(self):
        self.rows, self.places, self.said = {}, {}, {language: {} for language in LANGUAGES}

    def add(self, task, after, kind, saying, about, number, target, prize, build=None, level=None, names=None):
        assert task not in self.rows, task
        self.rows[task] = {"TaskID": task, "Type": kind, "PTID": after, "Target": "=".join(map(str, target)),
                           "Prize": ",".join(f"{thing}=0={count}" for thing, count in prize), "BuildID": build, "Lv": level}
        for place, language in enumerate(LANGUAGES):
            what = {"name": names or word(about, language), "n": number, "some": counted(about, number, language)}
            what["the"] = "the" if about not in SEVERAL else "an" if what["name"][0] in "AEIOU" else "a"
            self.said[language] |= {f"{part}.{task}": fill(text, language, **what) for part, text in zip(("name", "des"), SAYINGS[saying][place])}

    def chain(self, tasks, after, steps):
        """Tasks one after the other; `steps` are the arguments of `add` from `kind` on."""
        for task, step in zip(tasks, steps):
            self.add(task, after, *step)
            after = task


def gold(level):
    return 10 if level < 4 else 15 if level < 7 else 20 if level < 10 else 25 if level < 13 else 30 + 5 * max(0, level - 15)


def buildings(tasks):
    """A chain for each kind of building. What the castle needs later hangs on what it needs first."""
    steps = []
    for level in range(2, 31):
        size = packages(level)
        others = size if size >= 5 or level in (3, 4) else size - 1  # the next steps after these two cost as much
        prize = [(TAVERN_SIGN, 5) if level == 4 else (POUCH_OF_FOOD + size, 1),
                 *((pouch + others, 1) for pouch in (POUCH_OF_STONE, POUCH_OF_WOOD, POUCH_OF_ORE)), (GOLD, gold(level))]
        steps.append((BUILD, "level", CASTLE, level, (LEVEL, 0, CASTLE, level), prize, CASTLE, level))
    tasks.chain(range(60000, 60029), 0, steps)
    places = {CASTLE: {level: 60000 + level - 2 for level in range(2, 31)}}

    speed = {1: (SPEED_UP_3_MINUTES, 1), 3: (SPEED_UP_5_MINUTES, 1), 6: (SPEED_UP_10_MINUTES, 1), 8: (SPEED_UP_10_MINUTES, 2),
             10: (SPEED_UP_15_MINUTES, 2), 12: (SPEED_UP_1_HOUR, 1), 17: (SPEED_UP_1_HOUR, 2), 22: (SPEED_UP_3_HOURS, 1), 27: (SPEED_UP_8_HOURS, 1)}
    chains = {WALL: (60030, 60000), BARRACK: (60060, 0), HOSPITAL: (60090, 60002), EMBASSY: (60120, 60006), VILLA: (60150, 60001),
              SMITHY: (60180, 60005), STOREHOUSE: (60210, 60003), INSTITUTE: (60240, 60001), WATCHTOWER: (60270, 60008),
              EXP_ALTAR: (60400, 60004), MARKET: (60430, 60006), PUB: (60460, 60003), WAR_HALLS: (60490, 60009),
              GOBLIN_SHOP: (60520, 60004), GOLD_MINE: (60521, 60006)}
    fields = {FARM: 60314, LOGGING: 60335, QUARRY: 60356, ORE_FIELD: 60377}
    for kind in [*chains, *fields]:
        top = max(int(row["Lv"]) for row in read(f"L_Build{kind}"))
        if kind in fields:
            first, after = fields[kind], 61217
            levels = [1, *range(2, 31, 2)]
        else:
            first, after = chains[kind]
            top = 1 if kind == GOLD_MINE else top  # nobody needs a higher one
            levels = [1, *range(3, top + 1, 2)] if kind in (HOSPITAL, STOREHOUSE) else list(range(1, top + 1))
        steps = []
        for level in levels:
            size = packages(level)
            pouches = {FARM: POUCH_OF_FOOD, LOGGING: POUCH_OF_WOOD, QUARRY: POUCH_OF_STONE, ORE_FIELD: POUCH_OF_ORE}
            pouch = pouches.get(kind, list(pouches.values())[level % 4])
            hurry = speed[max(step for step in speed if step <= level)]
            prize = [(pouch + size, 1), hurry, *([(GOLD, gold(level) // 2)] if level % 5 == 0 else [])]
            steps.append((MANY if kind in fields else BUILD, "level" if level > 1 else "build", kind, level, (LEVEL, 0, kind, level), prize, kind, level))
        numbers = range(first, first + len(levels))
        skipped = kind in IN_EVERY_NEW_CITY  # nobody has built its first level
        tasks.chain(numbers[skipped:], after, steps[skipped:])
        places[kind] = dict(zip(levels[skipped:], numbers[skipped:]))
    return places


def foes_of_the_city(tasks):
    foes = [TURNIP_RAIDERS, SQUATTERS, HILL_BANDITS, RIVER_PIRATES, ORC_WARBAND, MERCENARY_CAMP]
    steps = [(BATTLE, "cityfoe", foe, 1, (KILL_MONSTER, 0, foe, 1),
              [(SPEED_UP_5_MINUTES, 2 + place), (SILVER, 5000 * (1 + place)), (GOLD, 10 + 5 * place)])
             for place, foe in enumerate(foes)]
    tasks.chain(range(61217, 61223), 0, steps)


def technologies(tasks):
    """One chain a technology. The roots hang on the first study and the institute; 60547 and two more lead through the first days."""
    first_ones = {SCOUTING: (60547, 60001), CROP_ROTATION: (61094, 60547), TRAPCRAFT: (61098, 61094)}
    levels = {}
    for row in read("L_Technology"):
        levels[int(row["Index"])] = max(levels.get(int(row["Index"]), 0), int(row["Lv"]))
    task = 60640
    for tech, top in sorted(levels.items()):
        if tech >= 53000:
            continue
        after = 60547 if tech % 1000 < 5 else 60241 + min(7, tech % 1000 // 2)
        steps = sorted({1, *(level for level in (3, 5, 10) if level < top), top})
        if tech in first_ones:
            ids, after = [first_ones[tech][0], *range(task, task + len(steps) - 1)], first_ones[tech][1]
        else:
            ids = range(task, task + len(steps))
        task += len(steps) - (tech in first_ones)
        tasks.chain(ids, after, [
            (TECHNOLOGY, "research", tech, level, (LEVEL, 0, tech, level),
             [(SPEED_UP_10_MINUTES, 1 + place), (SILVER, 5000 * (1 + place))] if level < 5 else
             [(SPEED_UP_1_HOUR, 1 + place), (CRATE_OF_SILVER, 1 + place)], INSTITUTE, 31)
            for place, level in enumerate(steps)])
    assert task <= 60837, task


def musters(tasks):
    """The first orders of the barracks, then a chain for each kind of the common ranks."""
    def order(troop, number, prize):
        return (MANY, "train", troop, number, (TRAIN, 0, troop, number), prize, BARRACK, 31)
    tasks.add(61087, 60060, *order(SPEARMAN, 10, [(BASKET_OF_FOOD, 1), (SPEED_UP_5_MINUTES, 1), (GOLD, 10)]))
    tasks.add(61091, 61087, *order(DWARVEN_GUNNER, 20, [(BASKET_OF_WOOD, 1), (SPEED_UP_5_MINUTES, 1)]))
    tasks.add(60848, 61091, *order(OUTRIDER, 50, [(SACK_OF_FOOD, 1), (SPEED_UP_10_MINUTES, 1)]))
    tasks.add(60849, 60848, *order(STONE_THROWER, 50, [(SACK_OF_WOOD, 1), (SPEED_UP_10_MINUTES, 1)]))
    task = 60850
    for rank in range(4):
        for troop in range(80000 + 1000 * rank, 80004 + 1000 * rank):
            tasks.chain(range(task, task + 3), (61087, 60063, 60070, 60078)[rank], [
                (*order(troop, number, [(SACK_OF_FOOD + size, 1 + rank), (WHITE_BANNER_INFANTRY + 500 * rank + troop % 1000, 5 + 5 * size)]),)
                for size, number in enumerate((200, 2000, 20000))])
            task += 3
    for rank, first in enumerate((CALTROPS, FALLING_ROCKS, SPRING_SPEAR)):
        for trap in range(first, first + 4):
            tasks.chain(range(task, task + 2), 60035 + 8 * rank, [
                (MANY, "trap", trap, number, (BUILD_TRAP, 0, trap, number),
                 [(SACK_OF_STONE + rank, 1 + size), (SPEED_UP_10_MINUTES, 1 + size)], WALL, 31)
                for size, number in enumerate((100, 2000))])
            task += 2
    assert task <= 61000, task


def second_ones(tasks):
    """Without a second field of each kind nobody can pay for castle 8; the land for them is free after the Hill Bandits."""
    for place, kind in enumerate((FARM, LOGGING, QUARRY, ORE_FIELD)):
        tasks.add(61160 + place, 61219, MANY, "more", kind, 2, (BUILDINGS, 0, kind, 2), [(SPEED_UP_5_MINUTES, 2), (GOLD, 5)], kind, 1)
    # Nothing else brings silver every hour, and without it research stands still.
    tasks.chain(VILLAS, 60150, [(MANY, "more", VILLA, number, (BUILDINGS, 0, VILLA, number), [(BASKET_OF_SILVER, 1), (GOLD, 5)], VILLA, 1)
                                for number in (2, 4, 6, 8)])


def wounded(tasks):
    tasks.chain(range(61150, 61153), 60090, [
        (MANY, "heal", 0, number, (HEAL, 0, 0, number), [(BASKET_OF_FOOD + place, 1), (SPEED_UP_10_MINUTES, 1 + place)], HOSPITAL, 31, "")
        for place, number in enumerate((10, 200, 2000))])


def trials(tasks):
    """Boss points of the hero trials, and the last zones of the troop trials."""
    zones = [340002] + [340000 + 18 * chapter + zone for chapter in range(len(CHAPTERS)) for zone in (8, 17)]
    steps = [(TRIAL, "herotrial", zone, 1, (UNLOCK, 0, zone, 1), [(TRIAL_NOTES + min(3, place // 8), 3 + place // 4), (GOLD, 10 + 2 * place)],
              360000 + (zone - 340000) // 18, 30) for place, zone in enumerate(zones)]
    tasks.chain([61189, *range(61191, 61217)], 0, steps)
    zones = [300002] + [300000 + 7 * chapter + zone for chapter in range(20) for zone in (3, 6)]
    steps = [(TRIAL, "trooptrial", zone, 1, (UNLOCK, 0, zone, 1),
              [(SACK_OF_FOOD if place < 10 else CART_OF_FOOD, 1 + place // 5), (SPEED_UP_10_MINUTES, 1 + place // 5)],
              310000 + (zone - 300000) // 7, 30, f"{(zone - 300000) // 7 + 1}-{(zone - 300000) % 7 + 1}")
             for place, zone in enumerate(zones)]
    tasks.chain([61190, *range(61100, 61140)], 61218, steps)


def battles(tasks):
    """Forty-seven tasks for the world outside, which the battle panel recommends in an order of its own."""
    amounts = {FOOD: 60611, WOOD: 60616, STONE: 60621, ORE: 60626, SILVER: 60606}
    for resource, first in amounts.items():
        share = 0.5 if resource == SILVER else 1
        tasks.chain(range(first, first + 5), 60003, [
            (COLLECTION, "gather", resource, int(amount * share), (GATHER, resource, 0, int(amount * share)),
             [(SPEED_UP_10_MINUTES, 1 + place), (GOLD, 5 + 5 * place)])
            for place, amount in enumerate((5000, 20000, 200000, 2000000, 10000000))])
    # The first one teaches the commander enough for a skill point, which the second day is about (docs/balance.md).
    tasks.chain(range(60837, 60843), 60003, [
        (BATTLE, "foes", 0, number, (KILL_MONSTER, 0, 0, number),
         [(SMALL_MATERIAL_BOX, 1 + place), (WORN_PRIMER, 1) if place else (HERO_EXP, 10000), (GOLD, 10 + 10 * place)], None, None, "")
        for place, number in enumerate((1, 5, 20, 60, 150, 400))])
    tasks.chain(range(60590, 60598), 60008, [
        (BATTLE, "kills", 0, number, (KILL, 0, 0, number), [(GEM_BOX, 1 + place // 2), (GOLD, 20 + 10 * place)], None, None, "")
        for place, number in enumerate((100, 500, 2000, 10000, 50000, 200000, 1000000, 5000000))])
    tasks.chain(range(60598, 60606), 60010, [
        (BATTLE, "plunder", FOOD, amount, (PLUNDER, FOOD, 0, amount), [(CART_OF_FOOD, 1 + place // 2), (GOLD, 20 + 10 * place)])
        for place, amount in enumerate((10000, 50000, 200000, 1000000, 3000000, 10000000, 30000000, 100000000))])
    tasks.add(61089, 60003, COLLECTION, "gather", FOOD, 2000, (GATHER, FOOD, 0, 2000), [(SPEED_UP_10_MINUTES, 2), (GOLD, 10)])
    tasks.add(61099, 61218, BATTLE, "foes", 0, 3, (KILL_MONSTER, 0, 0, 3), [(SPEED_UP_10_MINUTES, 3), (GOLD, 15)], None, None, "")


BUILD_QUEUE, TROOPS, BATTLES, STUDY, HEROES = range(5)  # what a task waits for: EmpireTaskType

# What is new behind each level of the castle, then more of what is known, and only what one visit can finish: whatever takes days
# hides all that comes after it. By the level that was reached.
WAITS = {
    1: [61217, 60314, 60335, 60356, 60377, 60060, 61087],
    2: [61189],
    4: [60547, 61218, 61091, 61190, 61094],
    5: [61089, 60460, 61191, 60848, 61098, 61100],  # the gate, the tavern
    6: [60837, 61192, 60643, 61150, 60849, 61101, 60701],
    7: [60400, 61193, 61219, 60838, 60705, 60850, 60647, 60898],  # the Altar of Deeds, more land, the first traps
    8: [61194, 61220, 61221, 61102, 60651, 60853, 60709],
    9: [60659, 60862, 60698, 60856, 60702],  # from here on new soldiers: research, then muster
    10: [61222, 60660, 60865, 60644, 60859, 60679],
    11: [60661, 60868, 60682, 60706, 60710],
    12: [60662, 60871, 60655, 60648],
    13: [60683, 60717, 60652],
    14: [60684, 60721, 60713],
    15: [60667, 60874, 60725, 60699],
    16: [60668, 60877, 60663, 60729],
    17: [60669, 60880, 60689, 60703],
    18: [60670, 60883, 60671, 60707],
    19: [60690, 60908, 60711],
    20: [60691, 60910, 60645],
    21: [60675, 60886],
    22: [60676, 60889],
    23: [60677, 60892],
    24: [60678, 60895],
}
FIRST_TRIALS = 9  # from this castle on each has one of the heroes' and one of the troops', behind its first new thing
for castle, waits in WAITS.items():
    if castle >= FIRST_TRIALS:
        waits[1:1] = [61195 + castle - FIRST_TRIALS, 61103 + castle - FIRST_TRIALS]
VILLAS = range(61164, 61168)  # more and more of them
# What is built before that level of the castle although it doesn't ask for it, or not yet.
BEFORE = {
    5: [60241],
    6: [60242],
    7: [60150, VILLAS[0], 60316],
    8: [60180, VILLAS[1], 61160, 61161, 61162, 61163],
    9: [60430, VILLAS[2]],
}
# Built as soon as the castle has that level: until then they would keep it waiting. The best farm keeps up with it, in
# the end two levels behind.
AFTER = {
    6: [60520],
    7: [60336, 60337, 60357, 60358, 60378, 60379],
    8: [60521, 60317, 60338, 60359, 60380],
    10: [60318, 60339, 60360, 60381, VILLAS[3]],
    12: [60319, 60340, 60361, 60382],
    14: [60320],
    16: [60321],
    **{level: [60312 + level // 2] for level in range(20, 31, 2)},
}
# When nothing else can be begun: these take days.
LAST = [60611, 60616, 60621, 60626, 60839, 60612, 60617, 60622, 60627, 61151, 60606, 60840, 60590, 60591, 60841, 60902, 60900, 60904]


def order_of_advice(tasks, places):
    """For each level of the castle what fills the wait for it, then what it asks for, then that level."""
    built = {task: (kind, level) for kind, steps in places.items() for level, task in steps.items()}
    order, seen = [], set()

    def add(task, level=None):
        if task in seen:
            return
        seen.add(task)
        row = tasks.rows[task]
        target, _, thing, _ = map(int, row["Target"].split("="))
        if task in built:
            kind, own = built[task]
            order.append((task, kind, level or own, BUILD_QUEUE))
        elif target == BUILDINGS:
            order.append((task, thing, 1, BUILD_QUEUE))
        elif target == UNLOCK:
            order.append((task, 360000, 30, HEROES) if thing >= 340000 else (task, 310000, 30, BATTLES))
        elif target == LEVEL:
            order.append((task, INSTITUTE, 30, STUDY))
        elif target == HEAL:
            order.append((task, HOSPITAL, 30, BATTLES))  # barracks at work are no reason to wait
        elif target == TRAIN:
            order.append((task, row["BuildID"], 30, TROOPS))
        else:
            order.append((task, thing or CASTLE, 30, BATTLES))

    for first in WAITS[1]:
        add(first)
    for kind, level in castle_path():
        if (kind, level) == (CASTLE, 1):
            continue
        task = next((task for step, task in sorted(places.get(kind, {}).items()) if step >= level), None)
        if kind == CASTLE:
            for more in BEFORE.get(level, []):
                add(more)
        if task:
            add(task, level)
        if kind == CASTLE:
            for more in WAITS.get(level, []) + AFTER.get(level, []):
                add(more)
    for kind, steps in places.items():  # what the castle doesn't need
        for task in steps.values():
            add(task)
    for task in LAST:
        add(task)
    return [{"Index": place, "TaskID": task, "BuildID": build, "Lv": level, "Cate": cate}
            for place, (task, build, level, cate) in enumerate(order, 1)]


def generate():
    words.clear()
    tasks = Tasks()
    places = buildings(tasks)
    foes_of_the_city(tasks)
    technologies(tasks)
    musters(tasks)
    second_ones(tasks)
    wounded(tasks)
    trials(tasks)
    battles(tasks)
    write("L_Task", [tasks.rows[task] for task in sorted(tasks.rows)])
    write("L_TaskIndex", order_of_advice(tasks, places))
    for language in LANGUAGES:
        texts("tasks", dict(sorted(tasks.said[language].items(), key=lambda entry: int(entry[0].split(".")[1]))), language)
