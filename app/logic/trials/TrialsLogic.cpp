/*
 * Translates zone and chapter ids into chapter numbers, places, lands and marker names. A zone id
 * is first looked up for its chapter id; the chapter's number is then an offset from a fixed first
 * id, and the zone's number is its place among the chapter's zones. Hero and troop trials follow
 * the same path through separate tables.
 */
#include "app/logic/trials/TrialsLogic.h"

#include "app/config/world/WorldMapLT.h"

#include <algorithm>
#include <array>

namespace {

constexpr int firstEliteChapter = 365000;
constexpr int firstTroopChapter = 310000;

template <class Rows, class IdOf>
int placeIn(const Rows& zones, int zone, IdOf idOf)
{
    // Counts the smaller ids, so the list needs no order: 13 among 12, 13 and 11 has two below it
    // and gets place 3.
    int before = 0;
    for (const auto* row : zones)
        before += idOf(*row) < zone;
    return before + 1;
}

std::vector<const PVEZoneRow*> zonesOf(int chapter)
{
    return chapter < firstEliteChapter ? WorldMapLT::GetNormalChapterList(chapter) : WorldMapLT::GetEliteChapterList(chapter);
}

}

std::optional<int> TrialsLogic::changeZoneIdToChapterID(int zone)
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone);
    return row ? std::optional(row->ChapterID) : std::nullopt;
}

int TrialsLogic::changeChapterIDToChapter(int chapter)
{
    // 360000 and 365000 both become 1, and 365004 becomes 5.
    return chapter - (chapter < firstEliteChapter ? firstChapter : firstEliteChapter) + 1;
}

int TrialsLogic::changeZoneIdToChapter(int zone)
{
    const auto chapter = changeZoneIdToChapterID(zone);
    return chapter ? changeChapterIDToChapter(*chapter) : 0;
}

PVEZoneType TrialsLogic::GetPVEChapterType(int chapter)
{
    // Asks the table and not the id range, so a chapter without elite zones counts as normal, even
    // an unknown one.
    return WorldMapLT::GetEliteChapterList(chapter).empty() ? PVEZoneType::PVENormalZone : PVEZoneType::EliteZone;
}

const PairList& TrialsLogic::GetPVEChapterUnlockCond(int chapter)
{
    const auto zones = zonesOf(chapter);
    // The reference outlives `zones`, because the vector holds only pointers to the table's rows.
    return zones.empty() ? PairList::none : zones.front()->UnlockCond;
}

bool TrialsLogic::checkChaperIsEnd(int zone, int chapter)
{
    const auto zones = zonesOf(chapter);
    const auto last = std::ranges::max_element(zones, {}, &PVEZoneRow::ZoneID);
    // A chapter without zones has no last one, and end() must not be dereferenced.
    return last != zones.end() && (*last)->ZoneID == zone;
}

static std::string markerOf(int zone, bool isLast, int land)
{
    // Being the last zone outranks being repeatable.
    const int kind = isLast ? 3 : WorldMapLT::CheckAgainAttack(zone) ? 2 : 1;
    return "checkpoint_" + std::to_string(kind) + "_" + std::to_string(land);
}

std::string TrialsLogic::GetChapterButtonIcon(int zone, int chapter, bool isLast)
{
    // Lands 1 and 2 become 1, 3 and 4 become 2, and so on up to 4. Chapter 360000 lies in land 3,
    // so its last zone shows checkpoint_3_2.
    return markerOf(zone, isLast, (getPVPMapIndex(chapter) + 1) / 2);
}

std::string TrialsLogic::GetChapterButtonIconBlack(int zone, bool isLast)
{
    return markerOf(zone, isLast, 0);
}

int TrialsLogic::getPVPMapIndex(int chapter)
{
    constexpr std::array lands{3, 4, 1, 2, 7, 8, 5, 6, 3, 4, 7, 8, 2};
    // An id below the first chapter gives a negative number, which turns huge as size_t and so
    // falls back to land 1, like one past the list.
    const auto number = std::size_t(changeChapterIDToChapter(chapter) - 1);
    return number < lands.size() ? lands[number] : 1;
}

int TrialsLogic::getPVPMapIndexByChapter(int chapterNumber)
{
    constexpr int lands = 8, chapters = 40;
    // Chapter 8 is land 8, and chapter 9 starts again at 1.
    return chapterNumber >= 1 && chapterNumber <= chapters ? (chapterNumber - 1) % lands + 1 : 1;
}

int TrialsLogic::changeZoneIdToLvel(int zone)
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone);
    if (!row)
        return 0;
    return placeIn(zonesOf(row->ChapterID), zone, [](const PVEZoneRow& each) { return each.ZoneID; });
}

int TrialsLogic::changePVPZoneIdToChapter(int zone)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    return row ? changePVPChapterIDToChapter(row->ChapterID) : 0;
}

int TrialsLogic::changePVPChapterIDToChapter(int chapter)
{
    return chapter - firstTroopChapter + 1;
}

int TrialsLogic::changePVPZoneIdToLvel(int zone)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    const auto* const zones = row ? WorldMapLT::GetChapterInfoByID(row->ChapterID) : nullptr;
    return zones ? placeIn(*zones, zone, [](const ZoneChapterRow& each) { return each.ZoneID; }) : 0;
}
