/*
 * Ids of tutorial guides and the types of the steps they are made of. Guide ids are split over two
 * enums that continue one numbering, guideID up to 149 and newGuideID from 150, while
 * GuideStepType is a scale of its own from 1 to 20. A stored step is therefore best held as int
 * and compared with either enum.
 */
#pragma once

// Tutorial guides, step of "StepStatePB".
namespace guide_id {
enum guideID : int {
    op_UnlockBeiFeng = 100,
    op_BuildFarm = 101,
    op_BuildBarrack = 102,
    op_UpgradeCastle = 103,
    op_UnlockCityMonsterII = 104,
    op_ProductTroop = 105,
    op_ResearchTechnology = 106,
    op_Gather = 107,
    op_PVEHeroZone1 = 108,
    op_PVEHeroZone2 = 109,
    op_PVEHeroZone3 = 110,
    op_Welcome = 111,
    op_BuildStone = 112,
    op_BuildAcademy = 113,
    op_EquipCard = 114,
    op_ShowHero = 115,
    op_ChangeHero = 116,
    op_ClaimTaskReward = 117,
    op_Taskbar = 118,
    op_WearPVEEquipment = 119,
    op_UpgradePVEHeroSkill = 120,
    op_LegionCopy = 121,
    // The numbering jumps from 121 to 130, so a loop or range test over guide ids also meets
    // numbers without a name.
    op_BuildThirdIn = 130,
    op_MergeEquip = 131,
    op_GetGift = 132,
    op_UpgradePVEHeroLayer = 133,
    op_UpgradePVEHeroStar = 134,
    op_UpgradePVEEquipmentLayer = 135,
    op_UsePVESkill = 136,
    op_AddSkill = 137,
    op_FinishDailyQuest = 138,
    op_JoinAlliance = 139,
    op_Rename = 140,
    op_Expedition = 141,
    op_Click_Wall = 142,
    op_PVPZone1 = 143,
    op_PVPZone2 = 144,
    op_Recommended = 145,
    op_RebuildCastle = 146,
    op_SecondForeman = 147,
    op_Contests = 148,
    op_NewTroops = 149,
};
}
using guide_id::guideID;

// More guides, in the same id space.
namespace new_guide_id {
// A separate type from guideID, so a switch over guideID does not list these values. New ids must
// stay clear of both enums.
enum newGuideID : int {
    op_Chests = 150,
    op_FreeChests = 151,
    op_FourthGift = 152,
    op_FifthGift = 153,
    op_EndOfPeace = 154,
    op_Arena = 155,
    op_Tavern = 156,
};
}
using new_guide_id::newGuideID;

// Types of guide steps.
namespace guide_step_type {
enum GuideStepType : int {
    // Zero is no step type, so an unset type can be told from a dialogue.
    type_dialogue = 1,
    type_shade = 2,
    type_delay = 3,
    type_wait = 4,
    type_doFuc = 5,
    type_sendCmd = 6,
    type_showhero = 7,
    type_doNot = 8,
    type_movie_callback = 9,
    type_fadein_black_screen = 10,
    type_dialogue_scroll = 11,
    type_showhero_armature = 12,
    type_show_reward_layer = 13,
    type_show_image = 14,
    type_dialogue_movie = 15,
    type_fadein_screen = 16,
    type_play_action = 17,
    type_send_move = 18,
    type_show_item = 19,
    type_show_win = 20,
};
}
using guide_step_type::GuideStepType;
