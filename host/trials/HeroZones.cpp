/*
 * Keeps what each player has reached in the zones of the hero trials and tells him which are open.
 * find and keep read and write a single zone, all reads the lot, and describeZones turns them into
 * the chapter list that is sent on request or pushed by tell. Tries are counted by the day: read
 * drops the counts of an earlier day, and keep stamps the row with today. Whoever changes a zone
 * should therefore start from find, then call keep, then tell.
 */
#include "host/trials/HeroZones.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/trials/TrialsLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "host/trials/Stamina.h"
#include "host/vip/Vip.h"

#include <algorithm>

namespace {

// The columns are read by position, so both queries must begin with wins, stars, day, used, bought
// and finds. Wins, stars and finds outlast the day; used and bought fall to 0 on a new one.
HeroZone read(const engine::Statement& row, std::int64_t today)
{
    const bool isOfToday = row.get<std::int64_t>(2) == today;
    return {.wins = row.get<int>(0),
            .stars = row.get<int>(1),
            .used = isOfToday ? row.get<int>(3) : 0,
            .bought = isOfToday ? row.get<int>(4) : 0,
            .finds = row.get<std::string>(5)};
}

// Zones without a row are missing here, and callers take them as never won.
std::map<int, HeroZone> all(const Request& request)
{
    std::map<int, HeroZone> zones;
    auto row = request.db().query("SELECT wins, stars, day, used, bought, finds, zone FROM hero_zone WHERE player = ?", request.player);
    while (row.step())
        zones[row.get<int>(6)] = read(row, players::dayOf(request.now));
    return zones;
}

bool isOpen(const std::map<int, HeroZone>& zones, int castleLevel, const PVEZoneRow& row)
{
    // All conditions must hold, and a zone without any is open. A ZC_level condition asks for a
    // castle level; any other key is taken to name a zone that must have been won.
    return std::ranges::all_of(row.UnlockCond, [&](const Pair& cond) {
        if (cond.key == PVEZoneCond::ZC_level)
            return castleLevel >= cond.value;
        const auto before = zones.find(int(cond.value));
        return before != zones.end() && before->second.wins > 0;
    });
}

tutorial::ChapterListPB describeZones(const Request& request)
{
    const auto zones = all(request);
    const int castleLevel = HostCity{request}.castleLevel();
    tutorial::ChapterListPB answer;
    const auto addChapter = [&](auto& chapters, int chapter, const std::vector<const PVEZoneRow*>& rows) {
        // An empty chapter ends the loops below, so chapters must be numbered without a gap. It
        // also means that the first and last zone exist further down.
        if (rows.empty())
            return false;
        tutorial::ChapterPB& told = *chapters.Add();
        told.set_chapterid(chapter);
        for (const PVEZoneRow* row : rows) {
            const auto known = zones.find(row->ZoneID);
            const HeroZone state = known == zones.end() ? HeroZone{} : known->second;
            auto& zone = *told.add_zonelist();
            zone.set_zoneid(row->ZoneID);
            zone.set_open(isOpen(zones, castleLevel, *row));
            zone.set_cross(state.wins > 0);
            zone.set_starnum(state.stars);
            zone.set_remainnum(heroZones::triesLeft(row->ZoneID, state));
            zone.set_buyexplorenum(state.bought);
        }
        // A chapter opens with its first zone and is passed with its last, so the order of the
        // rows matters.
        told.set_open(told.zonelist(0).open());
        told.set_cross(told.zonelist(told.zonelist_size() - 1).cross());
        return true;
    };
    // The two kinds of chapters are numbered from different starts and go into separate lists.
    for (int chapter = TrialsLogic::firstChapter; addChapter(*answer.mutable_chapterlist(), chapter, WorldMapLT::GetNormalChapterList(chapter));)
        ++chapter;
    for (int chapter = TrialsLogic::firstEliteChapter;
         addChapter(*answer.mutable_elitechapterlist(), chapter, WorldMapLT::GetEliteChapterList(chapter));)
        ++chapter;
    const stamina::Purchases purchases = stamina::heroPurchases(request);
    answer.set_money(purchases.price);
    answer.set_num(purchases.made);
    answer.set_vitality(std::int64_t(Goods{request}.ownedCount(objectCateID::PVE_HERO_VITALITY)));
    return answer;
}

// More tries at an elite zone, for gold and as often a day as the VIP level allows.
void buyTries(Request& request, const tutorial::SingleDataPB& wish)
{
    const int id = int(wish.key());
    tutorial::TrialPurchasePB answer;
    answer.set_key(wish.key());
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(id);
    if (!row || row->Type != PVEZoneType::EliteZone || !heroZones::isOpen(request, id))
        refuse(ErrDefine::Err_Zone_Closed);
    HeroZone zone = heroZones::find(request, id);
    // The limit is tested for the purchase about to be made: with 2 bought and a limit of 2, 2 + 1
    // > 2 refuses it.
    if (!vip::isActive(request) || zone.bought + 1 > WorldMapLT::GetPVEExploreBuyMax().value(vip::level(request)))
        refuse(ErrDefine::Err_Arena_ChallengeCount_Buy_LimitCount);
    // The price depends on how many were bought today; after 2 purchases the price of the third is
    // looked up.
    if (!Goods{request}.pay(objectCateID::GOLD, WorldMapLT::GetPVEExploreMoney().value(zone.bought + 1)))
        refuse(ErrDefine::Err_Gold);
    ++zone.bought;
    heroZones::keep(request, id, zone);
    request.reply(answer);
    // The reply only repeats the key, so the new number of tries reaches the player with this
    // push.
    heroZones::tell(request);
}

// Some chapters wait for the castle.
const BuildingRisen risen{[](Request& request, ObjectId building, int) {
    if (Build_Cate::isCastle(building.ObjectID))
        heroZones::tell(request);
}};

const Feature heroZoneFeature{R"(
    CREATE TABLE IF NOT EXISTS hero_zone (
        player INTEGER NOT NULL,
        zone INTEGER NOT NULL,
        wins INTEGER NOT NULL,
        stars INTEGER NOT NULL,
        day INTEGER NOT NULL,
        used INTEGER NOT NULL,
        bought INTEGER NOT NULL,
        finds BLOB NOT NULL,
        PRIMARY KEY (player, zone)) WITHOUT ROWID;
)",
                              {{{CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEHERO_ZONEDATA}, handle(describeZones)},
                               {{CMD_GAME_ZONEBATTLE, CTS_BUY_PVEHERO_EXPLORENUM}, handle<tutorial::TrialPurchasePB>(buyTries)}}};

} // namespace

// A zone never kept has no row and comes back as an empty state, whether or not the id exists.
HeroZone heroZones::find(const Request& request, int zone)
{
    auto row = request.db().query("SELECT wins, stars, day, used, bought, finds FROM hero_zone WHERE player = ? AND zone = ?", request.player, zone);
    return row.step() ? read(row, players::dayOf(request.now)) : HeroZone{};
}

// Replaces the whole row, so the state must be complete, with the finds included.
void heroZones::keep(const Request& request, int zone, const HeroZone& state)
{
    request.db().run("INSERT OR REPLACE INTO hero_zone (player, zone, wins, stars, day, used, bought, finds) "
                     "VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                     request.player, zone, state.wins, state.stars, players::dayOf(request.now), state.used, state.bought, state.finds);
}

bool heroZones::isOpen(const Request& request, int zone)
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone);
    // The leading colons pick the function above that weighs the conditions; without them the name
    // would mean this function's own namespace. An unknown zone is closed.
    return row && ::isOpen(all(request), HostCity{request}.castleLevel(), *row);
}

int heroZones::triesLeft(int zone, const HeroZone& state)
{
    // With 3 tries a day, one purchase of 2 and 4 used, 3 + 2 - 4 leaves 1. The result never falls
    // below 0, so callers may test for exactly 0.
    return std::max(0, WorldMapLT::GetPVEZoneExploreNum(zone) + state.bought * WorldMapLT::GetPVEExploreSingleNum() - state.used);
}

// Sent under the same command as the answer to a request for the zones, with the full list and not
// just what changed.
void heroZones::tell(Request& request)
{
    request.push(CMD_GAME_ZONEBATTLE, answerOf(CTS_REQUEST_PVEHERO_ZONEDATA), describeZones(request));
}
