"""The lessons: what is said, and what is tapped by its name.

A lesson belongs to a task and begins when the city's strip names it; those of the first chain follow one another. Taps that
follow one another are one way: the hand stands at the furthest of them that a finger can reach. `text` is the end of a key
"guide_dialogue_step_...", so rows may move without their texts.

A hint begins with a tap and has no task: whoever comes across what it names has it pointed out, until he has tapped the last.
Its first tap, and those with a text, are found wherever they stand; the others only on the way that the first has begun.
Whether it can be followed at all says a `GuideCheck` beside the feature.
"""

from tables import write

LINE, TAP, PAUSE, END, WAYS_OUT = 1, 2, 3, 6, 20
CAPTAIN, MAGE, SCHOLAR, STEWARD = 10000, 10001, 10003, 10004  # who speaks: those who serve from the first day, and who joins in lesson 110

STRIP, CLAIM = "recommended_task/img_bk", "recommended_task/img_box"
UPGRADE = "panel_bottom/btn_upgrade"


def say(text, hero=STEWARD, when="", side=""):
    """`when` this is shown, such as a round of a fight, which waits meanwhile. The steward stands right, all others left,
    but for one of two who talk without her."""
    return {"Type": LINE, "HeroID": hero, "Pos": side or ("Right" if hero == STEWARD else "Left"), "Text": text, "Target": when}


def tap(target, text="", hero=STEWARD, within=""):
    """`within` seconds; then it is left out."""
    return {"Type": TAP, "Target": target, "Time": within, **({"HeroID": hero, "Text": text} if text else {})}


def pause(seconds):
    return {"Type": PAUSE, "Time": seconds}


def build(place, *lines):
    return [pause(1), *(say(line) for line in lines), tap(place), tap("img_bottom_bk/btn_build"), tap(UPGRADE), pause(3)]


TROOP_TRIALS = [tap("btn_trials"), tap("btn_troop_trials")]


def march_to(zone, text=""):
    return [tap(zone, text), tap("troop_lineup/btn_attack"), tap("btn_out")]


# By number, in the order in which they begin: the task, and the steps.
LESSONS = {
    # The first chain
    100: (61217, [pause(1), say("100_2"), say("100_4", CAPTAIN), say("100_5"), tap(STRIP, "118_1"),
                  tap("monster_31000"), tap("attack_monster_info/btn_attack"),
                  say("100_15", CAPTAIN, "troop_battle/after_first_blow"), tap("btn_out", within=3), pause(2), tap(CLAIM, "117_2", within=3)]),
    101: (60314, build("btn_ground_3", "101_2", "101_3")),
    102: (60060, build("btn_ground_29", "102_2", "102_3")),
    105: (61087, [pause(1), say("105_2"), tap("btn_ground_29"), tap("ring/btn_detail_new"), tap("troop_80000/img_bk"),
                  tap("soldier_detail/btn_train", "105_10", CAPTAIN)]),
    103: (60000, [pause(1), say("103_2"), say("103_3"), tap("btn_ground_31"), tap("ring/btn_upgrade"), tap(UPGRADE),
                  tap("panel_bottom/lab_free"), pause(2)]),
    118: ("", [pause(1), say("120_9"), say("120_10"), tap(STRIP)]),
    # Each with its task
    108: (61189, [say("108_2"), say("108_3", CAPTAIN), tap("btn_trials", "108_4", CAPTAIN), tap("btn_hero_trials"),
                  tap("zone_340000", "108_18", SCHOLAR), tap("trials_zone_info/btn_attack"),
                  tap("trials_select_hero/btn_attack", "108_17", CAPTAIN),
                  say("108_19", SCHOLAR, "hero_battle/wave_1"), tap("card_ready_*", "108_24", CAPTAIN),
                  tap("hero_battle/btn_next"), tap("btn_out", "108_30", SCHOLAR), say("108_33", CAPTAIN)]),
    109: (61189, [say("109_1", SCHOLAR), tap(STRIP)]),
    119: (61189, [say("119_2", CAPTAIN), tap("btn_avatar"), tap("hero_10000"), tap("slot_1"), tap("act_1")]),
    # Too hard for whoever wears nothing.
    110: (61189, [say("110_1"), tap("btn_trials"), tap("btn_hero_trials"), tap("zone_340002", "110_4", SCHOLAR),
                  tap("trials_zone_info/btn_attack"), tap("trials_select_hero/btn_attack"), tap("hero_battle/btn_next"),
                  say("110_15", CAPTAIN, "hero_battle/wave_2"), tap("hero_battle/btn_next"),
                  say("110_9", SCHOLAR, "hero_battle/wave_3"), say("110_10", MAGE, "hero_battle/wave_3", "Right"),
                  say("110_11", CAPTAIN, "hero_battle/wave_3"), say("110_12", MAGE, "hero_battle/wave_3", "Right"),
                  tap("card_ready_*"), tap("btn_out"), say("110_16", MAGE)]),  # she joins whoever wins this
    106: (60547, [say("106_2", SCHOLAR), say("106_3"), tap("btn_ground_28"), tap("ring/btn_screen"), tap("row_2606/btn_to"),
                  tap("tech_50000/btn_tech"), tap("btn_study"), tap(UPGRADE)]),
    104: (61218, [say("104_2", SCHOLAR), say("104_3"), tap("monster_31001"), tap("attack_monster_info/btn_attack")]),
    121: (61190, [say("121_1", CAPTAIN), say("143_1", SCHOLAR, side="Right"), *TROOP_TRIALS, say("121_4", SCHOLAR, "zone_300000", "Right"),
                  *march_to("zone_300000", "121_5")]),
    122: (61190, [say("121_13", SCHOLAR, side="Right"), say("121_14", CAPTAIN), *TROOP_TRIALS, *march_to("zone_300001")]),
    123: (61190, [say("121_23", SCHOLAR, side="Right"), say("144_1", CAPTAIN), *TROOP_TRIALS, *march_to("zone_300002", "121_24")]),
    120: (61191, [say("120_1"), tap("btn_avatar"), tap("hero_10004"), tap("tabs_place/btn_2"), tap("skill_1"), tap("act_1"), say("120_8"),
                  {"Type": WAYS_OUT}]),
    107: (61089, [say("107_2"), say("107_3", SCHOLAR), tap("to_map/btn_home"), tap("field_357_*", "107_4"),
                  tap("resource_info/btn_occupied"), tap("battle_prepare_page/btn_all"), tap("battle_prepare_page/btn_march"),
                  pause(2), tap("to_city/btn_home", within=1)]),
}

# From which day on somebody is led there, once: each of the first week has something new.
DAYS = {155: 1, 156: 1, 137: 2, 148: 3, 131: 4, 152: 4, 147: 5, 153: 5, 146: 6, 149: 7, 154: 7}

HINTS = {
    114: [tap("btn_heroes/img_ready", "114_2", CAPTAIN), tap("hero_10000/img_ready")],
    130: [tap("inner_kinds/btn_build", "130_1")],
    131: [tap("btn_avatar", "131_3", CAPTAIN), tap("btn_leader"), tap("leaders/hero_10000"), tap("slot_1/img_ready"), tap("leader_piece/btn_2"),
          tap("leader_piece/act_1", "131_2", CAPTAIN)],
    132: [tap("castle_tabs/btn_3", "132_1")],
    133: [tap("rank/img_ready", "133_1", CAPTAIN)],
    134: [tap("stars/img_ready", "134_1", CAPTAIN)],
    135: [tap("list/slot_*/img_ready", "135_1", CAPTAIN)],
    136: [tap("card_ready_*")],
    137: [tap("btn_avatar/badge", "137_1", CAPTAIN), tap("btn_leader"), tap("leaders/hero_*/badge"), tap("tabs_place/btn_3"),
          tap("tree_*/img_ready", "137_2", CAPTAIN)],
    138: [tap("ren_wu/btn_begin*", "138_1")],
    139: [tap("btn_more", "139_1"), tap("btn_icon_alliance_big")],
    142: [tap("btn_arrange")],
    143: [tap("result_of_300*/btn_out", "143_2", SCHOLAR)],
    144: [tap("result_of_300001/btn_out")],
    146: [tap("btn_ground_31", "146_1"), tap("ring/btn_rebuild", "146_2")],
    147: [tap("side_buttons/btn_to_do", "147_1"), tap("todo_0/btn_todo"), tap("row_42013/btn_use")],
    148: [tap("btn_activity", "148_1"), tap("row_101/panel")],
    149: [tap("life_20002", "149_1", CAPTAIN), tap("ring/btn_detail_new"), tap("row_82005/img_bk")],
    154: [tap("btn_buff", "154_1", CAPTAIN), tap("row_455/panel")],
    # As soon as they open
    155: [tap("btn_trials", "155_1", CAPTAIN), tap("btn_arena")],
    156: [tap("life_20017", "156_1"), tap("ring/btn_screen"), tap("offer_3/btn")],
    # Before that the gifts that 131 and 147 need.
    152: [tap("side_buttons/btn_first_days", "152_1"), tap("first_days/row_6003/btn_get")],
    153: [tap("side_buttons/btn_first_days", "152_1"), tap("first_days/row_6004/btn_get")],
}

# What the statistics call a step when it is left. Their names are older than these lessons, and stay.
TOKENS = {
    100: {11: "ClaimTaskRewardStep_3"},
    101: {3: "BuildFarmStep_1", 4: "BuildFarmStep_2", 5: "BuildFarmStep_3", 6: "BuildFarmStep_4"},
    102: {3: "BuildBarrackStep_3", 5: "BuildBarrackStep_5", 6: "BuildBarrackStep_6"},
    103: {3: "UpgradeCastleStep_3", 4: "UpgradeCastleStep_5", 5: "UpgradeCastleStep_6", 6: "UpgradeCastleStep_7",
          7: "UpgradeCastleStep_8", 9: "UpgradeCastleStep_10"},
    105: {3: "ProductTroopStep_3", 4: "ProductTroopStep_5", 5: "ProductTroopStep_6", 6: "ProductTroopStep_7", 7: "ProductTroopStep_10"},
    107: {2: "ShowHeroStep", 3: "GoToWorldMapStep", 4: "GatherStep_1", 5: "GatherStep_2", 6: "GatherStep_3", 7: "GatherStep_4",
          8: "FinishGatherStep", 9: "GoToMainBuilding"},
    108: {10: "PVEHeroZone1Step_10"},
    118: {4: "TaskbarStep_2"},
}


def token(guide, step):
    name = TOKENS.get(guide, {}).get(step)
    return {"Token": "Guide_" + name} if name else {}


def generate():
    columns = ["Guide", "Step", "Type", "Task", "Day", "Time", "HeroID", "Pos", "Target", "Text", "Count", "ObjectID", "Token"]
    lessons = LESSONS | {hint: ("", steps) for hint, steps in HINTS.items()}
    write("L_GuideStep", [{"Guide": guide, "Step": number, "Task": task, "Day": DAYS.get(guide), **token(guide, number), **step}
                          for guide, (task, steps) in lessons.items() for number, step in enumerate([*steps, {"Type": END}], 1)], columns)
