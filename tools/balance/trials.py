"""Zones of the hero trials and of the troop trials: who waits there, what it costs and what it gives."""

from chapters import CHAPTERS
from equipment import CITY_GEMS, CITY_LEVELS
from growth import ORDER_LEVELS, SLOT_KINDS, experience, materials
from heroes import HEROES
from keys import *
from monsters import captain_id, creature_ids
from things import *

FIRST_ZONE, FIRST_ELITE, FIRST_CHAPTER = 340000, 345000, 360000
ELITE = 5000  # from a normal chapter to the elite one of the same number
ZONES, ELITE_ZONES = 18, 6

LESSONS = 3  # zones to which somebody is led who has hardly dressed his heroes

# Which of a chapter's six kinds stand in a wave: fighters 0 and 1, marksman 2, caster 3, brute 4, pest 5.
WAVES = [(0, 3), (0, 2), (2, 3), (5, 0), (1, 2), (4, 3), (0, 1, 3), (5, 5, 2), (4, 2), (1, 0, 2), (4, 5, 3), (1, 2, 3),
         (0, 1, 2, 3), (4, 4, 3), (5, 5, 1, 2), (0, 4, 2, 3), (1, 1, 3, 2), (4, 0, 2, 3)]


def level_of(chapter, zone):
    low, high = CHAPTERS[chapter].levels
    return low + round((high - low) * zone / (ZONES - 1))


def wave(chapter, zone, number, level, captain=False):
    """The triples of one wave. A newcomer meets few at a time; later chapters send one more."""
    kinds = creature_ids(chapter)
    members = list(WAVES[(zone + 5 * number) % min(len(WAVES), 6 + zone)])
    if chapter < 3:
        members = members[:2 if chapter == 0 and zone < 8 else 3]
    elif chapter >= 4 and len(members) < 4:
        members.append((zone + number) % 6)
    if captain:
        members = members[:3]
    triples = [(kinds[kind], level, 0) for kind in members]
    return [(captain_id(chapter, zone), level, 1), *triples] if captain else triples


def grade_for(level):
    return max(grade for grade, lowest in ORDER_LEVELS.items() if lowest <= level + 4)


def exp_of(level):
    return max(10, round(experience().get(min(level, 94)) / (2 + 0.25 * level)))


def equipment(number):
    """White pieces in an order that dresses a mixed team evenly."""
    kind, family = SLOT_KINDS[number % 6], (number // 6 + number) % 3
    return 1500000 + (kind - 50) * 10000 + family * 1000


def first_finds(chapter, zone):
    """Of a zone that is won only once, while a team is being dressed: first its pieces, then what they grow with."""
    place = zone - zone // 3  # among those of its chapter
    if chapter == 0:
        return [(equipment(2 * place), 1, 1), (equipment(2 * place + 1), 1, 1), (IRON_SCRAP, 2, 1), (BREAD_CRUST, 1, 0.5)]
    hero, piece = materials(BLUE - 3 + chapter, 300), materials(BLUE - 3 + chapter, 0)
    return [(hero[place % 2], 2 * chapter, 1), (piece[place % 2], 5 * chapter, 1), (piece[(place + 1) % 2], 3 * chapter, 1)]


def rewards(chapter, zone, repeatable):
    """What is won each time; chances as the third number."""
    level = level_of(chapter, zone)
    number = chapter * ZONES + zone
    if not repeatable and chapter < 3:
        return first_finds(chapter, zone)
    grade = max(GREEN, grade_for(level))
    count = 1 + chapter // 4
    hero, piece = materials(grade, 300), materials(grade, 0)
    if not repeatable:
        return [(hero[zone % len(hero)], 4 * count, 1), (piece[zone % len(piece)], 4 * count, 1), (TRIAL_NOTES + chapter // 4, 2, 1),
                (CITY_LEVELS[chapter // 4] + (zone + chapter) % len(CITY_GEMS), 1, 1)]
    drops = [(hero[zone // 3 % len(hero)], count, 0.5), (piece[zone // 3 % len(piece)], count, 0.5),
             (hero[(zone // 3 + 1) % len(hero)], count, 0.25), (piece[(zone // 3 + 1) % len(piece)], count, 0.25)]
    drops = [drop for index, drop in enumerate(drops) if drop[0] not in [other[0] for other in drops[:index]]]
    if chapter < 3:
        drops.append((equipment(number // 3), 1, 0.3))
    return drops


# Whole heroes and first pieces, given once, at the boss points of the first chapters: by chapter and zone, from 0 on.
GIFTS = {
    (0, 2): (MAELIS_FERRAN, 1),
    (0, 8): (TOBIN_HASK, 1),
    (0, 17): (IOLWEN_REED, 1),
    (1, 8): (MEDAL_OF_BORRIN_DEEPKETTLE, 10),
    (1, 17): (EMMET_ROOK, 1),
    (2, 17): (GRUZHA_HALF_EAR, 1),
    (3, 17): (SAELWYN_THORN, 1),
    (4, 17): (SIR_GALT_THE_UNBURIED, 1),
}


def gift(chapter, zone):
    if (chapter, zone) in GIFTS:
        return [(*GIFTS[chapter, zone], 1)]
    if zone == ZONES - 1:
        return [(GOLD, 100 + 25 * chapter, 1), (TRIAL_SKILL_POINTS, 10, 1)]
    return [(TRIAL_SKILL_POINTS, 2 + chapter // 3, 1)]


def hero_zones():
    rows = []
    for chapter, info in enumerate(CHAPTERS):
        for zone in range(ZONES):
            zone_id = FIRST_ZONE + chapter * ZONES + zone
            level = 1 if chapter == 0 and zone < LESSONS else level_of(chapter, zone)
            repeatable = zone % 3 == 2
            unlock = [(1, zone_id - 1)]
            if zone == 0:
                unlock = [(0, info.castle)] + (unlock if chapter else [])
            rows.append({
                "ZoneID": zone_id, "ChapterID": FIRST_CHAPTER + chapter, "Type": 1, "AgainAttack": int(repeatable),
                "UnlockCond": unlock, "EnterCond": [(TRIAL_STAMINA, 6)], "SweepCond": None, "FailCond": [(TRIAL_STAMINA, 1)],
                "MonsterI": wave(chapter, zone, 0, level), "MonsterII": wave(chapter, zone, 1, level),
                "MonsterIII": wave(chapter, zone, 2, level, captain=True), "PVEExp": exp_of(level),
                "BaseReward": rewards(chapter, zone, repeatable),
                "SpecialReward": gift(chapter, zone) if repeatable else None,
                "SweepReward": [(TRIAL_NOTES + min(3, chapter // 4), 1, 1)], "ExploreNum": 999999999 if repeatable else 1,
            })
    rows[0] |= {  # given
        "MonsterI": [(WOODLAND_ROBBER, 1, 0), (HEDGE_WIZARD, 1, 0)], "MonsterII": [(WOODLAND_ROBBER, 1, 0), (ROBBER_BOWMAN, 1, 0)],
        "MonsterIII": [(BIG_PERRIN, 1, 1), (ROBBER_BOWMAN, 1, 0), (HEDGE_WIZARD, 1, 0)],
        "BaseReward": [(POT_HELM, 1, 1), (HUNTERS_HOOD, 1, 1), (SPEED_UP_1_MINUTE, 1, 0.25)]}
    return rows + elite_zones()


def pieces_of(chapter, zone):
    """Elite captains carry hero pieces: common heroes first, the rare ones behind the last chapters."""
    order = sorted(HEROES, key=lambda hero: (-hero.potential, hero.id))
    last = len(CHAPTERS) * ELITE_ZONES - 1
    at = (chapter * ELITE_ZONES + zone) * (len(order) - 1) / last
    return [(58500 + order[int(at)].id - 10000, 1, 1)]


def elite_zones():
    rows = []
    for chapter in range(len(CHAPTERS)):
        for zone in range(ELITE_ZONES):
            zone_id = FIRST_ELITE + chapter * ELITE_ZONES + zone
            # An elite captain waits where his chapter's boss point is, a little stronger than there, with more company.
            normal = 3 * zone + 2
            level = min(95, level_of(chapter, normal) + 2)
            after = zone_id - 1 if zone else FIRST_ZONE + (chapter + 1) * ZONES - 1
            captain = wave(chapter, normal, 2, level, captain=True)
            extra = (creature_ids(chapter)[4], level, 0)
            rows.append({
                "ZoneID": zone_id, "ChapterID": FIRST_CHAPTER + ELITE + chapter, "Type": 2, "AgainAttack": 1,
                "UnlockCond": [(1, after)], "EnterCond": [(TRIAL_STAMINA, 12)], "SweepCond": None, "FailCond": [(TRIAL_STAMINA, 2)],
                "MonsterI": [*wave(chapter, normal, 0, level), extra], "MonsterII": [*wave(chapter, normal, 1, level), extra],
                "MonsterIII": [*captain, extra], "PVEExp": 2 * exp_of(level), "BaseReward": pieces_of(chapter, zone),
                "SpecialReward": [(TRIAL_SKILL_POINTS, 5 + chapter // 2, 1)], "SweepReward": [(TRIAL_NOTES + min(3, chapter // 4), 2, 1)],
                "ExploreNum": 3,
            })
    return rows
