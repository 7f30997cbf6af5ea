#include "app/logic/trials/TrialsLogic.h"

#include "app/config/world/WorldMapLT.h"

#include <algorithm>

namespace {

constexpr int firstChapter = 360000;
constexpr int firstEliteChapter = 365000;
constexpr int firstTroopChapter = 310000;

template <class Rows, class IdOf>
int placeIn(const Rows& zones, int zone, IdOf idOf)
{
    int before = 0;
    for (const auto* row : zones)
        before += idOf(*row) < zone;
    return before + 1;
}

}

int TrialsLogic::changeZoneIdToChapter(int zone)
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone);
    if (!row)
        return 0;
    return row->ChapterID - (row->ChapterID < firstEliteChapter ? firstChapter : firstEliteChapter) + 1;
}

int TrialsLogic::changeZoneIdToLvel(int zone)
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone);
    if (!row)
        return 0;
    const auto zones = row->ChapterID < firstEliteChapter ? WorldMapLT::GetNormalChapterList(row->ChapterID)
                                                          : WorldMapLT::GetEliteChapterList(row->ChapterID);
    return placeIn(zones, zone, [](const PVEZoneRow& each) { return each.ZoneID; });
}

int TrialsLogic::changePVPZoneIdToChapter(int zone)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    return row ? row->ChapterID - firstTroopChapter + 1 : 0;
}

int TrialsLogic::changePVPZoneIdToLvel(int zone)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    const auto* const zones = row ? WorldMapLT::GetChapterInfoByID(row->ChapterID) : nullptr;
    return zones ? placeIn(*zones, zone, [](const ZoneChapterRow& each) { return each.ZoneID; }) : 0;
}
