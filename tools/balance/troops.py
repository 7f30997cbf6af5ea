"""Troops as fighters: what one soldier is worth in a battle, by arms, rank and grade. Also the lineups of the troop trials."""

from army import PIECES_BY_RANK, piece
from curves import nice
from effects import *
from keys import *
from tables import read
from things import FOOD, GOLD, ORE, SILVER, STAMINA, STONE, WOOD

INFANTRY, CAVALRY, RANGED, SIEGE, TRAP, FLIGHT = range(270, 276)

# Against the foot soldier of the first rank, who is given: hit points, attack, defence; then speed of attack and place.
ARMS = {
    INFANTRY: (1.00, 1.00, 1.00, 1.0, FRONT, 950, 0),
    CAVALRY: (0.95, 1.15, 0.85, 1.1, FRONT, 930, 2),
    RANGED: (0.70, 1.30, 0.60, 1.0, MIDDLE, 640, 0),
    SIEGE: (0.75, 1.60, 0.45, 0.75, BACK, 320, 0),
    TRAP: (1.10, 1.20, 1.10, 0.8, FRONT, 900, 0),
    FLIGHT: (0.85, 1.25, 0.75, 1.15, MIDDLE, 660, 2),
}
SOLDIER = {"MaxHP": 971, "PhyAtk": 118, "EnergyAtk": 30, "PhyDef": 383, "EnergyDef": 383}
STEP = {"MaxHP": 43, "PhyAtk": 2, "EnergyAtk": 2, "PhyDef": 11, "EnergyDef": 11}  # a grade more
RANK = 1.45  # a rank more; the defence grows slower, or blows would glance off

GRADES = range(310, 324)
# Which skills follow the blows, by how many are learned. The foot soldier's are given.
CYCLES = {INFANTRY: {"InitCycle": "0,0=2,0=2,0=2", "CombatCycle": "0,0=0=0=0=2,0=0=0=0=2,0=0=0=0=2"}}
LEARNED_CYCLES = {"InitCycle": "0,0=2,0=2=3,0=2=3", "CombatCycle": "0,0=0=0=0=2,0=0=3=0=2,0=0=3=0=2"}

TROOP_PIECE, FIRST_SKILLS = 89000, {INFANTRY: 153000, CAVALRY: 153003, RANGED: 153006, SIEGE: 153009, TRAP: 153012,
                                    FLIGHT: 153015}

# Three skills an arm: one every fifth blow, one for those who are hit, one at the start.
SKILLS = {
    INFANTRY: [
        ("Push the Line", "Deals {num1} extra damage.", HITS, [(ENEMY, NEAREST, phy(40))]),
        ("Close Ranks", "Has {num1} more armour.", BEGINS, [(OWN, SELF, raises(PHY_DEF, 60))]),
        ("Locked Shields", "Takes {num1} less blade damage.", BEGINS, [(OWN, SELF, softens(PHY_DAMAGE_REDUCE_PER, 0.1, 0.005, -1))])],
    CAVALRY: [
        ("Charge", "Rides through a line for {num1} extra damage.", HITS, [(ENEMY, LINE, phy(35))]),
        ("Ride Down", "Hits the weakest foe for {num1} extra damage.", HITS, [(ENEMY, LOWEST, phy(30))]),
        ("Fresh Horses", "Has {num1} more blade attack.", BEGINS, [(OWN, SELF, raises(PHY_ATK, 12))])],
    RANGED: [
        ("Volley", "Hits two random foes for {num1} extra damage.", HITS, [(ENEMY, RANDOM_TWO, phy(28))]),
        ("Over Their Heads", "Hits a foe at the back for {num1} extra damage.", HITS, [(ENEMY, BACK_ONE, phy(35))]),
        ("Full Quivers", "Critical hits +{num1}.", BEGINS, [(OWN, SELF, raises(PHY_CRIT, 60))])],
    SIEGE: [
        ("Big Stone", "Hits the front row for {num1} extra damage.", HITS, [(ENEMY, FRONT_ROW, phy(35))]),
        ("Burning Pitch", "Burns the front row for {num1}.", HITS, [(ENEMY, FRONT_ROW, burn(60, 5))]),
        ("Long Arm", "Ignores {num1} armour.", BEGINS, [(OWN, SELF, raises(PHY_PENETRATION, 80))])],
    TRAP: [
        ("Spring", "Deals {num1} extra damage and holds the target for 1 second.", HITS,
         [(ENEMY, NEAREST, phy(45)), (ENEMY, NEAREST, stun(1))]),
        ("Splinters", "Hits everyone around the nearest foe for {num1} extra damage.", HITS,
         [(ENEMY, AROUND_NEAREST, phy(25))]),
        ("Well Hidden", "Has {num1} more dodge.", BEGINS, [(OWN, SELF, raises(PHY_MISS, 80))])],
    FLIGHT: [
        ("Dive", "Hits a foe at the back for {num1} extra damage.", HITS, [(ENEMY, BACK_ONE, phy(38))]),
        ("Wing Beat", "Hits the front row for {num1} extra damage and throws it back.", HITS,
         [(ENEMY, FRONT_ROW, phy(18)), (ENEMY, FRONT_ROW, push(1))]),
        ("Out of Reach", "Has {num1} more dodge.", BEGINS, [(OWN, SELF, raises(PHY_MISS, 60))])],
}


def kinds():
    """Troop id, arms type and race of every kind."""
    return [(int(row["ID"]), int(row["ArmsType"]), int(row["Race"])) for row in read("L_TroopType")]


def rank(troop):
    return (troop - 86000) // 500 if troop >= 86000 else (troop - 80000) // 1000


def write_skills(book):
    for arm, skills in SKILLS.items():
        for number, skill in enumerate(skills):
            book.add(FIRST_SKILLS[arm] + number, skill, levels=30)
    for prop, skill in LEADERS.items():
        book.add(FIRST_LEADER_SKILL + prop, skill, levels=30)


def fighter_rows():
    for troop, arm, _ in sorted(kinds()):
        hp, attack, defence, speed, place, hate, reach = ARMS[arm]
        shares = {"MaxHP": hp, "PhyAtk": attack, "EnergyAtk": attack, "PhyDef": defence, "EnergyDef": defence}
        first = FIRST_SKILLS[arm]
        for grade in GRADES:
            values = {}
            for name, share in shares.items():
                climb = RANK ** (rank(troop) * (0.6 if name.endswith("Def") else 1))
                values[name] = round((SOLDIER[name] + STEP[name] * (grade - 310)) * share * climb)
            yield {
                "TroopID": troop, "Level": grade, "Cons": [(20002, 1) if grade == 310 else (TROOP_PIECE, 10 * (grade - 310))],
                "UnlockSkill": {310: FIRST_LEADER_SKILL, 311: first, 314: first + 1, 318: first + 2}.get(grade),
                "Power": round((1 + 0.1 * (grade - 310)) * 1.5 ** rank(troop), 2),
                "AtkType": PHY, "PropType": None, "PosType": place, "Hate": hate - troop % 100 % 20,
                # What a soldier has none of stands there as 0, or no leader and no research could give it to him.
                "Armor": 11, "Fire": 10, "Tech": 10, **values, "PhyCrit": 0, "EnergyCrit": 0, "Ductile": 0, "PhyHit": 100, "EnergyHit": 100,
                **dict.fromkeys(("PhyMiss", "EnergyMiss", "Parry", "DeParry", "Back", "DeBack", "MustKill", "DeMustKill", "Morale",
                                 "MoraleRestore", "HPRestore", "Blood"), 0),
                "AttackSpeed": speed, "PhyPenetration": 0, "EnergyPenetration": 0, "Range": reach, "NormalSkillID": 150000, "SkillID1": None, "SkillID2": first,
                "SkillID3": first + 1, "SkillID4": first + 2, **CYCLES.get(arm, LEARNED_CYCLES)}


def star_rows():
    for troop, arm, _ in sorted(kinds()):
        for star in range(1, 6):
            yield {"TroopsID": troop, "StarLv": star, "Cons": [(TROOP_PIECE, (10, 50, 100, 200, 400)[star - 1])],
                   "ArmorUp": 1 + 2 * star, "FireUp": round(0.95 + 1.05 * star, 2), "TechUp": 1 + star}


# What a hero teaches the troop he leads.
LEADERS = {
    ARMOR: ("Led from the Front", "Has {num1} more armour.", BEGINS, [(OWN, SELF, raises(PHY_DEF, 40))]),
    FIRE: ("Led by Example", "Has {num1} more blade attack.", BEGINS, [(OWN, SELF, raises(PHY_ATK, 10))]),
    TECH: ("Led with Care", "Regains {num1} health a second for 10 seconds.", BEGINS, [(OWN, SELF, mend(6, 10))]),
}
FIRST_LEADER_SKILL = 156000

TRIAL_CHAPTERS, TRIAL_ZONES = 20, 7
PLACES = [(5, 12), (8, 12), (9, 10), (10, 8), (11, 6), (14, 6), (16, 8)]  # row and column on the chapter's map

# The chapters lead through desert, steppe, forest, fen, snow, ice, graves and moor: which of the six small lands is most like each.
LANDS = (6, 3, 1, 2, 4, 4, 5, 5)

# The first six zones are given, for the screens and for the battle.
GIVEN_TROOPS = [[(80001, 1, 8), (80000, 1, 8)], [(80000, 1, 16), (80001, 1, 16)], [(80001, 1, 24), (80003, 1, 24)],
                [(80001, 1, 32), (80002, 1, 32)], [(80000, 1, 26), (80003, 1, 26), (80001, 1, 28)],
                [(80002, 1, 32), (80003, 1, 32), (80001, 1, 32)]]
GIVEN_LINEUPS = {
    0: [(80000, 0, 1, 310, 10)],
    2: [(80000, 0, 1, 310, 10), (80001, 0, 1, 310, 10), (82001, 10004, 1, 310, 10)],
    4: [(80000, 0, 1, 310, 25), (80001, 0, 1, 1, 25), (82001, 0, 1, 1, 25)],
    5: [(80000, 10000, 1, 310, 35), (82000, 0, 1, 310, 35), (82001, 0, 1, 310, 35)]}


# Defenders by the number of the zone, in step with the armies of players who get there; between two of them they grow by a steady share.
ARMIES = [(6, 150), (13, 900), (20, 2200), (34, 7000), (69, 19000), (139, 44000)]


def soldiers(number):
    if number < 6:
        return 16 * (number + 1)
    (first, few), (last, many) = next((low, high) for low, high in zip(ARMIES, ARMIES[1:]) if low[0] <= number <= high[0])
    return few * (many / few) ** ((number - first) / (last - first))


def defenders(number):
    """The kinds of a zone with their counts. A rank is reached every five chapters, and stronger kinds join."""
    chapter = number // TRIAL_ZONES
    first = 80000 + 1000 * min(3, chapter // 5)
    kinds = [first + (number + step) % 4 for step in (0, 1, 3)]
    return [(kind, round(soldiers(number) / 3)) for kind in kinds]


# Who joins with each chapter from the second on.
RECRUITS = [81004, 81005, 81006, 82004, 82010, 82013, 82018, 82006, 82017, 82016, 83005, 83006, 83007, 83008, 83014, 83010, 83016, 83012, 83017]


def chest(chapter):
    """What waits at the last zone of a chapter: gold, stamina, silver, and all muster scraps of one kind of soldiers."""
    recruits = RECRUITS[chapter - 1:chapter] if chapter else []
    return [(GOLD, 30 + 10 * chapter, 1), (STAMINA, 20, 1), (SILVER, 2000 * (chapter + 1), 1)] + \
        [(piece(troop), PIECES_BY_RANK[rank(troop)], 1) for troop in recruits]


def spoils(number):
    """One good in turn, so that whoever sweeps a zone has chosen what for. The first six are given: a little of everything."""
    # Late zones give hardly more than those before them, or nobody would need farms, the map or friends.
    amount = 1100 * (6310 / 1100) ** (min(number, 5) / 5) * 1.045 ** (min(max(number, 5), 15) - 5) * 1.019 ** max(0, number - 15)
    amount = round(amount, -1)
    if number < 6:
        return [(resource, int(amount), 0.12) for resource in (FOOD, WOOD, STONE, ORE)] + [(SILVER, int(amount // 20 * 10), 0.12)]
    resource = (FOOD, WOOD, STONE, ORE, SILVER)[number % 5]
    return [(resource, nice(amount * (2.25 if resource == SILVER else 4.5)), 0.3)]


def trial_zones():
    """The table of the trial screens and that of the battle, zone by zone."""
    screens, battles = [], []
    for number in range(TRIAL_CHAPTERS * TRIAL_ZONES):
        chapter, zone = divmod(number, TRIAL_ZONES)
        zone_id, troops = 300000 + number, defenders(number)
        common = {"ZoneID": zone_id, "ChapterID": 310000 + chapter, "UnlockCond": [(1, zone_id - 1)] if number else None,
                  "EnterCond": [(346, 2)]}
        screens.append(common | {
            "SweepCond": None,
            "TroopList": GIVEN_TROOPS[number] if number < 6 else [(kind, 1, count) for kind, count in troops],
            "BaseReward": spoils(number),
            "SpecialReward": chest(chapter) if zone == TRIAL_ZONES - 1 else None, "Vitality": 20, "ExpRatio": 0.1, "Lv": number + 1, "Coordinate": list(PLACES[zone]),
            "Map": LANDS[chapter % len(LANDS)]})
        leader = 10000 + (0, 4, 3, 10, 22, 23, 26)[chapter % 7] if zone in (4, 6) else 0
        grade = 310 + min(13, chapter // 2)
        lineup = [(kind, leader if index == 0 else 0, 1, grade, count) for index, (kind, count) in enumerate(troops)]
        battles.append(common | {
            "SweepCond": [(346, 2)], "TroopList": GIVEN_LINEUPS.get(number, lineup),
            "BaseReward": screens[-1]["BaseReward"], "Vitality": 16, "Type": 0, "exploreNum": None, "ExpRatio": 0.35})
    screens[0]["UnlockCond"] = None
    return screens, battles
