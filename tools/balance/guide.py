"""The tutorial: the steps of every guide, around the targets that the screens register."""

from tables import write

DIALOGUE, SHADE, DELAY, WAIT, REPORT, NOTHING, ACTION, MOVE, ITEM = 1, 2, 3, 4, 6, 8, 17, 18, 19
GIFT = (100, 80000)  # spearmen that every new city has


def talk(hero=None, side="Left"):
    return {"Type": DIALOGUE, "HeroID": hero, "Pos": side if hero else ""}


def tap(token="", mark="xinshouzhiyin2"):
    return {"Type": SHADE, "Armature": mark, "Token": token}


def pause(seconds):
    return {"Type": DELAY, "Time": seconds}


def do(kind):
    return {"Type": kind}


def march(*tokens):
    """The march screen: all troops, then the march itself."""
    return [tap(*tokens[:1]), tap(*tokens[1:])]


WIDE, SQUARE = "xinshouzhiyin620x200", "xinshouzhiyin90x90"
CAPTAIN, MAGE, SCOUT, SCHOLAR, STEWARD = 10000, 10001, 10002, 10003, 10004  # the heroes who speak


def building(name, tokens):
    """To a plot, to the building's entry in the list, to the button that builds at once."""
    numbered = [f"Guide_{name}Step_{number}" for number in tokens]
    first = [numbered.pop(0)] if len(numbered) == 4 else [""]
    return [pause(0.5), {**talk(STEWARD), "Token": first[0]}, talk(STEWARD), pause(0.3),
            tap(numbered[0]), pause(0.5), tap(numbered[1], WIDE), tap(numbered[2]), do(REPORT)]


def trial_fight():
    """One march of the troop trials: marker, attack, all troops, march, and the battle."""
    return [do(MOVE), pause(0.3), tap("", SQUARE), tap(), *march(), do(NOTHING)]


GUIDES = {
    # number: (steps, the guide that follows)
    111: ([talk(STEWARD), talk(STEWARD)], 101),  # op_Welcome
    100: ([  # op_UnlockBeiFeng: the first monster
        pause(1), talk(STEWARD), talk(STEWARD), talk(CAPTAIN, "Right"), talk(STEWARD),
        {"Type": ITEM, "Count": GIFT[0], "ObjectID": GIFT[1]}, do(NOTHING), tap(), pause(0.3), tap(), *march(),
        do(REPORT), do(NOTHING), talk(CAPTAIN), talk(SCOUT, "Right"), talk(CAPTAIN), do(ACTION)], None),
    101: (building("BuildFarm", (1, 2, 3, 4)), 102),
    102: (building("BuildBarrack", (3, 5, 6)), 105),
    105: ([  # op_ProductTroop
        pause(0.5), talk(STEWARD), pause(0.3), tap("Guide_ProductTroopStep_3"), pause(0.3),
        tap("Guide_ProductTroopStep_5"), tap("Guide_ProductTroopStep_6", WIDE), tap("Guide_ProductTroopStep_7"),
        do(REPORT), talk(CAPTAIN, "Right"), tap("Guide_ProductTroopStep_10", SQUARE)], 103),
    103: ([  # op_UpgradeCastle
        pause(0.5), {**talk(STEWARD), "Token": "Guide_UpgradeCastleStep_3"}, talk(STEWARD), pause(0.3), do(MOVE), pause(0.5),
        tap("Guide_UpgradeCastleStep_5"), pause(0.3), tap("Guide_UpgradeCastleStep_6"), tap("Guide_UpgradeCastleStep_7"),
        {**do(REPORT), "Token": "Guide_UpgradeCastleStep_8"}, tap("Guide_UpgradeCastleStep_10", SQUARE)], 104),
    104: ([  # op_UnlockCityMonsterII
        pause(0.5), talk(SCOUT, "Right"), talk(STEWARD), pause(0.3), tap(), pause(0.3), tap(), *march(), do(REPORT)], None),
    106: ([  # op_ResearchTechnology
        pause(0.5), talk(SCHOLAR, "Right"), talk(STEWARD), do(MOVE), pause(1), tap(), pause(0.3), tap(), tap("", WIDE), tap(),
        tap(), tap(), do(REPORT), tap("", SQUARE), tap("", SQUARE)], 108),
    108: ([  # op_PVEHeroZone1: the first hero trial
        pause(0.5), talk(STEWARD), talk(CAPTAIN, "Right"), talk(CAPTAIN, "Right"), do(MOVE), do(MOVE), pause(0.3),
        tap(), tap("", WIDE), tap("Guide_PVEHeroZone1Step_10", SQUARE), tap(), tap("", SQUARE), tap("", SQUARE),
        tap("", SQUARE), tap(), do(NOTHING), talk(CAPTAIN), talk(SCOUT, "Right"), talk(CAPTAIN), do(ACTION), do(NOTHING),
        tap("", SQUARE), do(NOTHING), talk(CAPTAIN), tap("", SQUARE), do(NOTHING), tap("", SQUARE), do(NOTHING),
        talk(SCOUT, "Right"), talk(CAPTAIN), do(ACTION), do(NOTHING), talk(CAPTAIN), tap(), do(REPORT)], None),
    109: ([  # op_PVEHeroZone2: a screen ends it, its report stays the last step
        talk(SCOUT, "Right"), tap(), tap("", WIDE), tap("", SQUARE), tap(), tap(), do(NOTHING), do(REPORT)], None),
    110: ([  # op_PVEHeroZone3
        talk(STEWARD), tap(), tap("", WIDE), talk(SCOUT, "Right"), tap("", SQUARE), tap(), tap(), do(NOTHING),
        talk(CAPTAIN), talk(MAGE, "Right"), talk(CAPTAIN), talk(SCOUT, "Right"), do(ACTION), do(NOTHING),
        talk(CAPTAIN), talk(MAGE, "Right"), do(MOVE), do(MOVE), do(MOVE), do(MOVE), do(MOVE),
        do(ACTION), do(NOTHING), do(REPORT)], None),
    119: ([  # op_WearPVEEquipment: the hero screen goes on with the next guide
        pause(0.5), talk(CAPTAIN, "Right"), tap("", SQUARE), tap("", WIDE), tap("", SQUARE), tap(), do(REPORT)], None),
    120: ([  # op_UpgradePVEHeroSkill: the end of the tutorial
        talk(MAGE, "Right"), tap("", SQUARE), tap("", WIDE), tap(), pause(0.3), tap("", WIDE), tap(),
        talk(MAGE, "Right"), talk(STEWARD), talk(STEWARD), do(REPORT)], None),
    121: ([  # op_LegionCopy: leaving step 3 ends it; the trial screen starts it again at 4, 13 and 23
        talk(CAPTAIN, "Right"), tap("", WIDE), do(NOTHING), talk(CAPTAIN, "Right"), talk(STEWARD), *trial_fight(),
        talk(SCOUT, "Right"), talk(CAPTAIN), do(MOVE), *trial_fight(),
        talk(CAPTAIN, "Right"), talk(STEWARD), do(MOVE), *trial_fight()[:-1], do(REPORT)], None),
    107: ([  # op_Gather
        pause(1), {**talk(STEWARD), "Token": "Guide_ShowHeroStep"}, talk(SCOUT, "Right"), talk(STEWARD),
        tap("Guide_GoToWorldMapStep"), do(WAIT), tap("Guide_GatherStep_1"), tap("Guide_GatherStep_2"),
        *march("Guide_GatherStep_3", "Guide_GatherStep_4"), {**do(REPORT), "Token": "Guide_FinishGatherStep"},
        tap("Guide_GoToMainBuilding"), do(WAIT)], None),
    # The other guides of the Parts: no screen starts them.
    112: ([pause(0.5), talk(STEWARD), pause(0.3), pause(0.3), tap("Guide_BuildStoneStep_4", WIDE), do(WAIT), do(REPORT)], 102),
    113: ([pause(0.5), talk(SCHOLAR, "Right"), pause(0.3), pause(0.3), tap("Guide_BuildAcademyStep_4", WIDE), do(WAIT), do(REPORT),
           {**talk(STEWARD), "Token": "Guide_FinishBuildingStep"}], 107),
    114: ([pause(0.5), talk(SCHOLAR, "Right"), tap(), do(REPORT)], 137),
    137: ([pause(0.5), talk(MAGE, "Right"), tap("", WIDE), tap(), do(WAIT), tap("", SQUARE), do(REPORT)], 116),
    116: ([pause(0.5), talk(CAPTAIN, "Right"), do(REPORT)], None),
    117: ([pause(0.5), talk(STEWARD), tap("Guide_ClaimTaskRewardStep_3"), do(WAIT), do(REPORT)], 118),
    118: ([talk(STEWARD), tap("Guide_TaskbarStep_2", WIDE), do(REPORT)], None),
    145: ([talk(STEWARD), tap("", WIDE)], None),
}

# How far the screens count on each list.
LENGTHS = {100: 18, 101: 9, 102: 9, 103: 12, 104: 10, 105: 11, 106: 15, 107: 13, 108: 35, 109: 8, 110: 24, 111: 2, 112: 7,
           113: 8, 114: 4, 116: 3, 117: 5, 118: 3, 119: 7, 120: 11, 121: 32, 137: 7, 145: 2}


def generate():
    columns = ["Guide", "Step", "Type", "Time", "HeroID", "Pos", "Armature", "Token", "Count", "ObjectID", "NextGuide"]
    rows = []
    for guide, (steps, after) in sorted(GUIDES.items()):
        assert len(steps) == LENGTHS[guide], (guide, len(steps))
        for number, step in enumerate(steps, 1):
            rows.append({"Guide": guide, "Step": number, "NextGuide": after or 0,
                         **{column: value for column, value in step.items() if value not in (None, "")}})
    write("L_GuideStep", rows, columns)
