"""The creatures and captains of the hero trials: their skills and their strength, measured on a team of five heroes."""

from chapters import CHAPTERS
from effects import *
from growth import Standard
from keys import *

PAIRS = ["MaxHP", "PhyAtk", "PhyDef", "EnergyAtk", "EnergyDef", "PhyCrit", "EnergyCrit", "CritHurt", "Ductile", "PhyHit",
         "EnergyHit", "PhyMiss", "EnergyMiss", "Parry", "DeParry", "Back", "DeBack", "MustKill", "DeMustKill", "Morale",
         "MoraleRestore", "HPRestore", "Blood", "AttackSpeed"]
SKILL_COLUMNS = ["NormalSkillID", "SkillID1", "SkillID2", "SkillID3", "SkillID4", "InitCycle", "CombatCycle", "Range"]

# Skills of the creatures, used in the attack cycle; a chapter takes the one of its number.
RANKS = {
    "fighter": [
        ("Wild Swing", "Deals {num1} extra damage.", HITS, [(ENEMY, NEAREST, phy(5))]),
        ("Low Cut", "Deals {num1} extra damage; the wound bleeds for {num2}.", HITS,
         [(ENEMY, NEAREST, phy(3)), (ENEMY, NEAREST, bleed(4, 4))]),
        ("Brace", "Gains {num1} armour for 6 seconds.", HITS, [(OWN, SELF, raises(PHY_DEF, 8, 6))]),
        ("Trip", "Deals {num1} extra damage and stuns for 1 second.", HITS,
         [(ENEMY, NEAREST, phy(4)), (ENEMY, NEAREST, stun(1).chance(0.5))])],
    "marksman": [
        ("Two Arrows", "Hits two random foes for {num1} extra damage.", HITS, [(ENEMY, RANDOM_TWO, phy(4))]),
        ("Aim High", "Hits a foe at the back for {num1} extra damage.", HITS, [(ENEMY, BACK_ONE, phy(6))]),
        ("Poisoned Point", "Deals {num1} extra damage and poisons for {num2}.", HITS,
         [(ENEMY, NEAREST, phy(3)), (ENEMY, NEAREST, poison(5, 5))])],
    "caster": [
        ("Sparks", "Hits two random foes for {num1} extra damage.", HITS, [(ENEMY, RANDOM_TWO, energy(4))]),
        ("Mending Word", "Heals the weakest comrade by {num1} and its own attack.", HITS, [(OWN, LOWEST, heal(5))]),
        ("Cold Breath", "Deals {num1} extra damage and freezes for 1 second.", HITS,
         [(ENEMY, NEAREST, energy(4)), (ENEMY, NEAREST, freeze(1))]),
        ("Hex", "Deals {num1} extra damage and takes {num2} morale.", HITS,
         [(ENEMY, NEAREST, energy(4)), (ENEMY, NEAREST, dishearten(6, 0))])],
    "brute": [
        ("Stomp", "Hits the front row for {num1} extra damage.", HITS, [(ENEMY, FRONT_ROW, phy(4))]),
        ("Headbutt", "Deals {num1} extra damage and throws the target back.", HITS,
         [(ENEMY, NEAREST, phy(6)), (ENEMY, NEAREST, push(1))]),
        ("Thick Hide", "Takes {num1} less blade damage for 6 seconds.", HITS,
         [(OWN, SELF, softens(PHY_DAMAGE_REDUCE_PER, 0.2, 0.001, 6))])],
    "pest": [
        ("Nibble", "Deals {num1} extra damage and heals it by {num2}.", HITS,
         [(ENEMY, NEAREST, phy(4)), (OWN, SELF, heal(2))]),
        ("Dirty Bite", "Poisons for {num1}.", HITS, [(ENEMY, NEAREST, poison(8, 5))]),
        ("Get Behind", "Hits the weakest foe for {num1} extra damage.", HITS, [(ENEMY, LOWEST, phy(5))])],
}

# Captains cast one of these at full morale.
CAPTAINS = [
    ("Everybody at Once", "Hits the front row for {num1} extra damage.", ACTIVE, [(ENEMY, FRONT_ROW, phy(9))]),
    ("Old Trick", "Confuses three random foes for 3 seconds and hits them for {num1} extra damage.", ACTIVE,
     [(ENEMY, RANDOM_THREE, phy(5)), (ENEMY, RANDOM_THREE, daze(3))]),
    ("Trample", "Runs through a whole line for {num1} extra damage and throws it back.", ACTIVE,
     [(ENEMY, LINE, phy(12)), (ENEMY, LINE, push(1))]),
    ("Deep Breath", "Regains {num1} health a second for 8 seconds.", ACTIVE, [(OWN, SELF, mend(9, 8))]),
    ("Foul Brew", "All enemies are poisoned for {num1}.", ACTIVE, [(ENEMY, EVERYONE, poison(6, 6))]),
    ("Call the Others", "Two helpers of level {num1} come running.", ACTIVE, [(OWN, SELF, summon(170002, 2, 0))]),
    ("Burning Ground", "The front and middle rows burn for {num1}.", ACTIVE, [(ENEMY, FRONT_AND_MIDDLE, burn(12, 5))]),
    ("Stand Fast", "All comrades get a shield that takes {num1} damage.", ACTIVE, [(OWN, EVERYONE, shield(9, 8))]),
    ("Cold Stare", "Freezes the front row for 3 seconds and hits it for {num1} extra damage.", ACTIVE,
     [(ENEMY, FRONT_ROW, energy(7)), (ENEMY, FRONT_ROW, freeze(3))]),
    ("Dread", "All enemies lose {num1} blade attack for 8 seconds and can't use skills for 2.", ACTIVE,
     [(ENEMY, EVERYONE, lowers(PHY_ATK, 2, 8)), (ENEMY, EVERYONE, silence(2))]),
    ("Feast", "Bites everyone around the nearest foe for {num1} extra damage and heals by {num2}.", ACTIVE,
     [(ENEMY, AROUND_NEAREST, phy(9)), (OWN, SELF, heal(12))]),
    ("Shatter", "Hits all enemies for {num1} extra damage.", ACTIVE, [(ENEMY, EVERYONE, energy(7))]),
    ("Turn Coat", "A random foe fights for the wrong side for 5 seconds.", ACTIVE, [(ENEMY, ANY_ONE, turncoat(5))]),
]

ROLES = ["fighter", "fighter", "marksman", "caster", "brute", "pest"]
FIRST_IDS = [180000, 180001, 180300, 180600, 180900, 181200]
SUMMONS = 170000
CAPTAIN_ID = 188000

# By level, against a team that keeps up: how long the creatures last, and how hard they hit.
TOUGH = [(1, 0.7), (4, 1.6), (8, 1.7), (15, 1.6), (24, 1.9), (36, 3.2), (60, 4), (95, 4.8)]
FIERCE = [(1, 0.75), (4, 1.35), (8, 1.3), (15, 0.95), (24, 0.85), (36, 1), (60, 1.25), (95, 1.55)]


def between(points, level):
    (first, low), (last, high) = next((a, b) for a, b in zip(points, points[1:]) if a[0] <= level <= b[0])
    return low + (high - low) * (level - first) / (last - first)


class Strength:
    """Hit points in hits of a hero, a hit as a share of a hero's life, and how hard the creature is to hurt."""

    def __init__(self, hits, bite, phy_def, energy_def, place, reach, caster=False):
        self.hits, self.bite, self.phy_def, self.energy_def = hits, bite, phy_def, energy_def
        self.place, self.reach, self.caster = place, reach, caster

    def at(self, level, scale=1):
        hero = Standard(level, around=5)
        hits, bite = self.hits * between(TOUGH, level), self.bite * between(FIERCE, level)
        defence = hero.energy_def if self.caster else hero.phy_def
        return {
            "MaxHP": hits * hero.attack * scale, "PhyAtk": defence + bite * hero.hp * scale ** 0.5,
            "EnergyAtk": defence + bite * hero.hp * scale ** 0.5,
            "PhyDef": 10 * self.phy_def * hero.attack, "EnergyDef": 10 * self.energy_def * hero.attack,
        }


STRENGTH = {
    "fighter": Strength(6, 0.040, 0.12, 0.06, FRONT, 2),
    "marksman": Strength(4, 0.050, 0.05, 0.05, MIDDLE, 8),
    "caster": Strength(3.6, 0.048, 0.03, 0.14, BACK, 10, caster=True),
    "brute": Strength(10, 0.050, 0.16, 0.04, FRONT, 2),
    "pest": Strength(4, 0.045, 0.05, 0.05, FRONT, 2),
    "captain": Strength(18, 0.068, 0.12, 0.12, FRONT, 2),
}


def creature_ids(chapter):
    """The six kinds of a chapter, in the order of ROLES."""
    return [first + (2 * chapter if role == "fighter" else chapter) for first, role in zip(FIRST_IDS, ROLES)]


def captain_id(chapter, zone):
    """Six captains a chapter; each is met three times, the last of them at the end."""
    return CAPTAIN_ID + 6 * chapter + zone % 3 + 3 * (zone // 9)


def row(monster, strength, levels, hate, skills, cycle, energy_attack=False, scale=1, morale=0):
    low, high = levels
    begin, end = strength.at(low, scale), strength.at(high, scale)
    values = {"PhyCrit": 3, "CritHurt": 1.5, "PhyHit": 95, "EnergyHit": 95, "Morale": morale, "AttackSpeed": 1}
    for name in begin:
        up = max(0, (end[name] - begin[name]) / (high - low))
        if begin[name] < up * (low - 1):  # too steep to begin at level 1: meet the middle of the chapter
            up = (begin[name] + end[name]) / (low + high - 2)
        values[name] = max(1, round(begin[name] - up * (low - 1)))
        values[name + "Up"] = round(up, 2)
    pairs = {name: values.get(name, 0) for pair in PAIRS for name in (pair, pair + "Up")}
    return {"MonsterID": monster, "CareerType": ATK if strength.reach > 2 else DEF, "AtkType": int(energy_attack),
            "PosType": strength.place, "Hate": hate, **pairs, "NormalSkillID": 150001 if energy_attack else 150000,
            **dict(zip(("SkillID1", "SkillID2", "SkillID3", "SkillID4"), skills)),
            "InitCycle": "0", "CombatCycle": cycle, "Range": strength.reach}


def write_skills(book):
    """Adds the skills of all creatures; answers where each list begins."""
    book.add(150000, ("Blow", None, ATTACKS, [(ENEMY, NEAREST, 160000)]), levels=1)
    book.add(150001, ("Bolt", None, ATTACKS, [(ENEMY, NEAREST, 160001)]), levels=1)
    book.cells += [{"CellID": 160000, "CellCate": 5, "TriggerRate": 1, "Duration": 0, "CellResult": [(20000, 1)]},
                   {"CellID": 160001, "CellCate": 5, "TriggerRate": 1, "Duration": 0, "CellResult": [(20001, 1)]}]
    next_id, firsts = 150300, {}
    for name, skills in [*RANKS.items(), ("captain", CAPTAINS)]:
        firsts[name] = next_id
        for skill in skills:
            book.add(next_id, skill)
            next_id += 1
    return firsts


def fighters(firsts):
    rows = []
    for number, chapter in enumerate(CHAPTERS):
        for monster, role in zip(creature_ids(number), ROLES):
            skills = RANKS[role]
            own = firsts[role] + (number + monster % 2) % len(skills)
            rows.append(row(monster, STRENGTH[role], chapter.levels, 901 - ROLES.index(role) * 10,
                            [0, own, 0, 0], "0=0=2", role == "caster"))
        for index in range(6):
            active = firsts["captain"] + (6 * number + index) % len(CAPTAINS)
            own = firsts["brute"] + index % 3
            last = index == 5
            rows.append(row(CAPTAIN_ID + 6 * number + index, STRENGTH["captain"], chapter.levels, 990, [active, own, 0, 0],
                            "0=2=0", scale=1.5 if last else 0.85 + 0.1 * index, morale=40 if last else 20))
    # The first two creatures of all are given, and weak enough for three new heroes.
    given = {180000: {"MaxHP": 91, "PhyAtk": 10, "PhyDef": 20, "EnergyAtk": 4, "EnergyDef": 18},
             180001: {"MaxHP": 167, "PhyAtk": 16, "PhyDef": 29, "EnergyAtk": 12, "EnergyDef": 24}}
    for entry in rows:
        for name, value in given.get(entry["MonsterID"], {}).items():
            entry[name] = value
            if entry["MonsterID"] == 180000:
                entry[name + "Up"] = 0
        if entry["MonsterID"] in given:
            entry |= {"SkillID2": 0, "CombatCycle": 0}
    return sorted(rows, key=lambda entry: entry["MonsterID"])


def summons():
    """Who comes when called. They stand on rows of their own, never walk, and strike whoever is nearest."""
    def summon(number, career, attack, values):
        pairs = {name: 0 for pair in PAIRS for name in (pair, pair + "Up")}
        pairs |= {"CritHurt": 1.5, "PhyHit": 95, "EnergyHit": 95, "AttackSpeed": 1} | values
        return {"SummonID": SUMMONS + number, "CareerType": career, "AtkType": attack, **pairs,
                "NormalSkillID": 150001 if attack else 150000, "SkillID1": 0, "SkillID2": 0, "SkillID3": 0, "SkillID4": 0,
                "Range": 0}
    return [
        summon(0, ASSIST, ENERGY, {"MaxHP": 218, "MaxHPUp": 218, "EnergyAtk": 19, "EnergyAtkUp": 6, "PhyDef": 8,
                                   "PhyDefUp": 6, "EnergyDef": 9, "EnergyDefUp": 8}),
        summon(1, DEF, PHY, {"MaxHP": 304, "MaxHPUp": 43.55, "PhyAtk": 12, "PhyAtkUp": 2.43, "PhyDef": 17, "PhyDefUp": 11.5,
                             "EnergyDef": 9, "EnergyDefUp": 6}),
        summon(2, ATK, PHY, {"MaxHP": 120, "MaxHPUp": 45, "PhyAtk": 14, "PhyAtkUp": 4.5, "PhyDef": 10, "PhyDefUp": 8,
                             "EnergyDef": 6, "EnergyDefUp": 6}),
    ]
