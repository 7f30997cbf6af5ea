/*
 * Shared limits and tuning numbers as inline constexpr int, usable in constant expressions such as
 * array sizes.
 */
#pragma once

// Numbers that many features share.
namespace WholeDefine {
inline constexpr int MaxCollectMail = 50;
inline constexpr int task60547 = 60547;
inline constexpr int task61087 = 61087;
inline constexpr int HeroMaxLv = 70;
// A layer id on the scale of ObjectNewColor, not a count: 322 equals NEW_PURPLE_IV, the thirteenth
// layer counting from NEW_WHITE at 310.
inline constexpr int maxPveLayer = 322;
inline constexpr int GemMaxLv = 6;
inline constexpr int InvestigateTec = 50000;
inline constexpr int RouletteItemCount = 18;
inline constexpr int MAX_Vitality = 100;
inline constexpr int MapMinX = 0;
inline constexpr int MapMaxX = 350;
inline constexpr int MapMinY = 0;
inline constexpr int MapMaxY = 350;
inline constexpr int ScreenX = 12;
inline constexpr int ScreenY = 12;
inline constexpr int Base_Move_Time = 5;
inline constexpr int MaxMoveTime = 1800;
inline constexpr int InvestigeteSilver = 100;
inline constexpr int BusinessIntervalTime = 60;
inline constexpr int GetGoldCount = 10;
inline constexpr int BaseHelpSlot = 5;
// Upper limit to BaseHelpSlot, so keep it at or above that value.
inline constexpr int MaxHelpSlot = 10;
inline constexpr int RankingList = 150;
}
