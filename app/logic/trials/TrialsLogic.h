#pragma once

#include "app/config/PairList.h"
#include "app/constant/WholeDefineTrials.h"

#include <cstddef>
#include <optional>
#include <string>

// How the trials' zones and chapters are called and where they lie: "2-4" is the fourth zone of the second chapter. An
// unknown zone has the numbers 0.
namespace TrialsLogic {

inline constexpr std::size_t mostHeroes = 5;  // in a team, also in the arena
inline constexpr int mostSweeps = 100;        // of one zone at a time
inline constexpr int firstChapter = 360000, firstEliteChapter = 365000;

// Hero trials; elite chapters count from 1 again.
std::optional<int> changeZoneIdToChapterID(int zone);
int changeZoneIdToChapter(int zone);
int changeZoneIdToLvel(int zone);
int changeChapterIDToChapter(int chapter);
PVEZoneType GetPVEChapterType(int chapter);
const PairList& GetPVEChapterUnlockCond(int chapter);  // what its first zone asks for

bool checkChaperIsEnd(int zone, int chapter);  // its last zone
// The marker that lists show for a zone: plain, one that can be fought again, or the chapter's last, in the colour of its land.
std::string GetChapterButtonIcon(int zone, int chapter, bool isLast);
std::string GetChapterButtonIconBlack(int zone, bool isLast);  // while it is closed

// The land of a chapter, 1 to 8. Two of them share a battlefield.
int getPVPMapIndex(int chapter);
int getPVPMapIndexByChapter(int chapterNumber);  // of the troop trials

// Troop trials
int changePVPZoneIdToChapter(int zone);
int changePVPZoneIdToLvel(int zone);
int changePVPChapterIDToChapter(int chapter);

}
