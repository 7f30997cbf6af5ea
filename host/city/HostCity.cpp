/*
 * Reads one player's buildings, posts and stores from the database and answers the questions that
 * the shared game rules ask of a city. Records holds the buildings in two forms, the host's
 * Building and the rules' BuildingView, and a HostCity does not notice writes made after it. Code
 * that changes a building therefore writes to the table first and then calls tellBuilding, which
 * makes a new HostCity and pushes the result. record puts the whole city together, with CityPart
 * entries adding their share, and serves both the store house library and tellRecord.
 */
#include "host/city/HostCity.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/city/ResourceGrowth.h"
#include "app/logic/troop/BarracksLogic.h"
#include "host/buff/Buffs.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Production.h"
#include "host/core/Rows.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

namespace {

// row is AUTOINCREMENT, so a number is not given out again after its building is gone. job and
// slow hold the ids of dues, with 0 for none. stored is the amount at storedSince and
// storedPerHour the rate from then on, so the three belong together and must be kept in step.
// passed holds zones and monsters side by side, so their numbers must not overlap.
const Feature hostCity{R"(
    CREATE TABLE IF NOT EXISTS building (
        row INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kind INTEGER NOT NULL,
        private INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        state INTEGER NOT NULL DEFAULT 0,
        beforeState INTEGER NOT NULL DEFAULT 0,
        deBuff REAL NOT NULL DEFAULT 0,
        tag INTEGER NOT NULL,
        target INTEGER NOT NULL DEFAULT 0,
        job INTEGER NOT NULL DEFAULT 0,
        slow INTEGER NOT NULL DEFAULT 0,
        stored REAL NOT NULL DEFAULT 0,
        storedPerHour REAL NOT NULL DEFAULT 0,
        storedSince INTEGER NOT NULL DEFAULT 0,
        UNIQUE (player, kind, private));
    CREATE INDEX IF NOT EXISTS building_player ON building(player);  -- in the order of the rows, as a city is read
    CREATE INDEX IF NOT EXISTS building_castle ON building(player, lv) WHERE kind % 100 = 0;
    CREATE TABLE IF NOT EXISTS city_post (
        player INTEGER NOT NULL,
        position INTEGER NOT NULL,
        hero INTEGER NOT NULL,
        private INTEGER NOT NULL,
        PRIMARY KEY (player, hero, private)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS passed (
        player INTEGER NOT NULL,
        object INTEGER NOT NULL,
        PRIMARY KEY (player, object)) WITHOUT ROWID;
)",
                       {}};

// Which kinds add to something at any of their levels. Most additions are asked in vain.
const std::set<int>& kindsThatAdd(int addid)
{
    // Built at the first call and kept for good, so the reference handed out stays valid. Level 0
    // is left out, as fromBuildings skips such buildings too.
    static const std::map<int, std::set<int>> all = [] {
        std::map<int, std::set<int>> kinds;
        for (const int kind : BuildLT::GetBuildIDList())
            for (int lv = 1; lv <= BuildLT::GetBuildingMaxLevel(kind); ++lv)
                if (const PairList* const benefits = BuildLT::GetBenefits(kind, lv))
                    for (const Pair& benefit : *benefits)
                        kinds[benefit.key].insert(kind);
        return kinds;
    }();
    // Static, because the function returns a reference to it.
    static const std::set<int> none;
    const auto found = all.find(addid);
    return found == all.end() ? none : found->second;
}

double fromBuildings(const Request& request, int addid, std::span<const ObjectId>)
{
    // Asked before the city is made, so that an addition which no building gives is answered
    // without one.
    const std::set<int>& kinds = kindsThatAdd(addid);
    if (kinds.empty())
        return 0;
    double total = 0;
    const HostCity city{request};
    for (const BuildingView& building : city.buildings())
        if (building.lv > 0 && kinds.contains(building.id.ObjectID))
            total += BuildingLogic::GetBenefit(building, addid);
    return total;
}
const AdditionShare buildingShare{AdditionSource::City, fromBuildings};

// Whoever made gold or wood under the rules of full hours keeps what waits.
const WorldChange evenStores{"2027-01-01 stores grow evenly", R"(
    UPDATE building SET storedPerHour = 1 + lv / 3 WHERE kind = 21004 AND lv > 0;
    UPDATE building SET storedPerHour = 1 + lv / 4 WHERE kind = 21001 AND lv > 0
        AND EXISTS (SELECT 1 FROM building AS castle WHERE castle.player = building.player AND castle.kind = 20200);
)"};

double storedAt(const Building& building, HostTime time)
{
    const int kind = building.id.ObjectID;
    // Build_Gold takes its capacity by kind and level, and whatever else comes here gets the fairy
    // capacity. That fits the two kinds that goodsWaitingIn knows, so call this for those.
    const int room = kind == Build_Cate::Build_Gold ? BuildLT::GetCapacity(kind, building.lv) : BuildLT::GetFairyCapacity(building.lv);
    // Seconds as a double, while the rate is per hour. The time may lie before storedSince: with
    // stores reckoned at 10:10 and asked for at 10:20, storedIn looks at 10:00 and made is -600.
    const std::chrono::duration<double> made = time - building.storedSince;
    return grownAmount(building.stored, building.storedPerHour, room, made.count());
}

void fillCityLibrary(Request& request, tutorial::StoreHouseMsg& library)
{
    auto* item = library.add_item();
    setObjectId(item->mutable_objectid(), cityID);
    item->set_count(1);
    item->set_itemcate(objectCateID::CITY);
    *item->mutable_citydata() = city::record(request);
}
const Library cityLibrary{5, fillCityLibrary};

} // namespace

HostCity::HostCity(const Request& request) : request_(request), records_(request.known<Records>()) {}

static std::vector<Building> readBuildings(const Request& request)
{
    struct Jobs {
        std::int64_t job, slow;
    };
    constexpr std::size_t usual = 64;  // a grown city has fifty
    std::vector<Building> buildings;
    buildings.reserve(usual);
    // jobs[i] belongs to buildings[i], so both must grow by one with each row. The dues are looked
    // up after the loop, when the query has run to its end.
    std::vector<Jobs> jobs;
    jobs.reserve(usual);
    auto row = request.db().query(
        "SELECT row, kind, private, lv, state, beforeState, deBuff, tag, target, job, slow, stored, storedPerHour, storedSince "
        "FROM building WHERE player = ? ORDER BY row",
        request.player);
    while (row.step()) {
        buildings.push_back(
            {.row = row.get<std::int64_t>(0),
             .id = {row.get<int>(1), row.get<int>(2)},
             .lv = row.get<int>(3),
             .state = row.get<int>(4),
             .beforeState = row.get<int>(5),
             .deBuff = row.get<double>(6),
             .tag = row.get<int>(7),
             .target = row.get<int>(8),
             .stored = row.get<double>(11),
             .storedPerHour = row.get<double>(12),
             .storedSince = row.get<HostTime>(13)});
        jobs.push_back({row.get<std::int64_t>(9), row.get<std::int64_t>(10)});
    }
    for (std::size_t i = 0; i < jobs.size(); ++i) {
        if (jobs[i].job != 0)
            buildings[i].job = due::find(request, jobs[i].job);
        if (jobs[i].slow != 0)
            buildings[i].slow = due::find(request, jobs[i].slow);
        // jobEnd stays empty for a building without a job.
        if (buildings[i].job)
            buildings[i].jobEnd = buildings[i].job->info(request.now).endtime();
    }
    return buildings;
}

HostCity::Records::Records(const Request& request) : buildings(readBuildings(request))
{
    const auto remaining = [&](const std::optional<Due>& due) {
        // Rounded up, so a due with 0.2 seconds left still shows 1. No due gives 0, and an end
        // that is 5 seconds past gives -5.
        return due ? std::chrono::ceil<std::chrono::seconds>(due->end - request.now).count() : 0;
    };
    // The views keep the order of buildings, so an index means the same in both. buildings is
    // filled in the initializer list, before this loop reads it.
    views.reserve(buildings.size());
    for (const Building& building : buildings)
        views.push_back(
            {.id = building.id,
             .lv = building.lv,
             .blockState = building.state,
             .beforeBlockState = building.beforeState,
             .deBuff = building.deBuff,
             .remaining = remaining(building.job),
             .slowRemaining = remaining(building.slow),
             .endTime = building.jobEnd});
    for (const auto& [position, hero, privateID] :
         rows<int, int, int>(request, "SELECT position, hero, private FROM city_post WHERE player = ?", request.player))
        posts[position].push_back({hero, privateID});
}

const Building* HostCity::find(ObjectId id) const
{
    // The pointer leads into the shared records. It is good as long as a city that holds them
    // lives, and it shows the building as it was read. The same goes for findRow and onTag.
    const auto found = std::ranges::find_if(all(), [&](const Building& b) { return b.id == id; });
    return found == all().end() ? nullptr : &*found;
}

const Building* HostCity::findRow(std::int64_t row) const
{
    const auto found = std::ranges::find_if(all(), [&](const Building& b) { return b.row == row; });
    return found == all().end() ? nullptr : &*found;
}

const Building* HostCity::onTag(int tag) const
{
    // The table does not keep tags unique. If two buildings shared one, the lower row would be
    // found, as they are read in the order of the rows.
    const auto found = std::ranges::find_if(all(), [&](const Building& b) { return b.tag == tag; });
    return found == all().end() ? nullptr : &*found;
}

int HostCity::castleLevel() const
{
    return BuildingLogic::GetClastInfo(*this).lv;
}

int HostCity::goodsWaitingIn(const Building& building)
{
    // The 0 doubles as a no: message relies on it to leave the resource out.
    switch (building.id.ObjectID) {
    case Build_Cate::Build_Gold: return objectCateID::GOLD;
    case Build_Cate::Build_Loggingfield: return objectCateID::FAIRY_WOOD;
    default: return 0;
    }
}

double HostCity::storedIn(ObjectId id, int resource) const
{
    const Building* building = find(id);
    // The time is rounded down to the half hour: at 10:47 this tells what lay there at 10:30. An
    // unknown building gives 0.
    return building && resource == goodsWaitingIn(*building) ? storedAt(*building, request_.now - request_.now % betweenLooks) : 0;
}

double HostCity::storedNow(const Building& building) const
{
    // Reckoned to the moment, so it can differ from storedIn by up to half an hour's growth.
    return storedAt(building, request_.now);
}

double HostCity::ownedCount(ObjectId object) const
{
    return Goods{request_}.ownedCount(object);
}

double HostCity::additionPercentage(int addid) const
{
    // The leading :: reaches the free function, which the member of the same name hides here.
    return ::additionPercentage(request_, addid, heroesOn(City_Position::Aediles));
}

bool HostCity::hasBuff(int addid) const
{
    return buffs::has(request_, addid);
}

double HostCity::troopUpKeep() const
{
    // The needs are summed first and reduced once, on the total. UpKeep entries register
    // themselves, so a new sort of army counts without a change here.
    double total = 0;
    for (const UpKeep* army : UpKeep::all())
        total += army->perHour(request_);
    return BarracksLogic::reducedUpKeep(total, additionPercentage(PropertyAdditionID::ReduceUpKeep));
}

bool HostCity::isZonePassed(int zone) const
{
    return city::hasPassed(request_, zone);
}

bool HostCity::isMonsterBeaten(int monster) const
{
    return city::hasPassed(request_, monster);
}

std::vector<ObjectId> HostCity::heroesOn(int post) const
{
    // Looked up with find, since [] would insert and the records are const. A post that nobody
    // holds gives an empty list.
    const auto entry = records_->posts.find(post);
    return entry == records_->posts.end() ? std::vector<ObjectId>{} : entry->second;
}

tutorial::BuildingDataPB HostCity::message(const Building& building) const
{
    tutorial::BuildingDataPB message;
    setObjectId(message.mutable_buildingid(), building.id);
    auto* block = message.mutable_mapblock();
    block->set_lv(building.lv);
    block->set_maxlv(BuildLT::GetBuildingMaxLevel(building.id.ObjectID));
    block->set_blockstate(building.state);
    block->set_beforeblockstate(building.beforeState);
    block->set_debuff(building.deBuff);
    // The tag alone decides the side of the wall: 1999 is still inner city, 2000 is suburbs.
    block->set_blockcate(building.tag < 2000 ? MapBlockCate::InnerCityBlock : MapBlockCate::SuburbsBlock);
    block->mutable_posinfo()->set_x(building.tag);
    if (building.target != 0)
        block->set_targetid(building.target);
    // slow goes into the block and job into the building's own time, so a building can show both
    // at once.
    if (building.slow)
        *block->mutable_info() = building.slow->info(request_.now);
    if (building.job)
        *message.mutable_timeinfo() = building.job->info(request_.now);
    if (const int goods = goodsWaitingIn(building)) {
        auto* stored = message.mutable_resource()->add_resourcelist();
        stored->set_key(goods);
        // Cut to a whole number, so 59.9 is sent as 59.
        stored->set_value(static_cast<std::int64_t>(storedIn(building.id, goods)));
    }
    return message;
}

namespace city {

tutorial::CityDataPB record(Request& request)
{
    const HostCity city{request};
    tutorial::CityDataPB record;
    setObjectId(record.mutable_cityid(), cityID);
    record.mutable_mapblock()->set_lv(city.castleLevel());
    record.mutable_mapblock()->set_blockstate(BlockState::Normal_State);
    record.mutable_mapblock()->set_blockcate(MapBlockCate::Block_City);
    for (const Building& building : city.all())
        *record.add_buildinglist() = city.message(building);
    production::describe(request, production::resources(), *record.mutable_cityresource());
    auto* posts = record.mutable_cityposition();
    // These three posts are listed even when empty, so a post that has lost its last hero is sent
    // as such and not just missing.
    for (const int position : {City_Position::Commander, City_Position::Aediles, City_Position::Vindicator}) {
        auto* post = posts->add_positionlist();
        post->set_position(position);
        for (const ObjectId hero : city.heroesOn(position))
            setObjectId(post->add_heroid(), hero);
    }
    // Parts come last, when buildings, resources and posts are in place. They register as static
    // objects are made, in an order that C++ does not fix between source files, so one part must
    // not count on another having run before it.
    for (const CityPart* part : CityPart::all())
        part->fill(request, record);
    return record;
}

void tellRecord(Request& request)
{
    // The city travels under the same id and category that fillCityLibrary uses, so that both
    // speak of the same item.
    tutorial::StoreHouseItemPB item;
    setObjectId(item.mutable_objectid(), cityID);
    item.set_itemcate(objectCateID::CITY);
    *item.mutable_citydata() = record(request);
    Goods{request}.tellUpdate(std::move(item));
}

void tellBuilding(Request& request, std::int64_t row)
{
    // Made here and not taken from the caller, whose own city may be older than his write. The
    // search goes by row because that stays when a building changes its kind.
    const HostCity city{request};
    const Building* building = city.findRow(row);
    // The row is gone or belongs to another player, so there is nothing to tell.
    if (!building)
        return;
    tutorial::CityDataPB push;
    setObjectId(push.mutable_cityid(), cityID);
    *push.add_buildinglist() = city.message(*building);
    push.mutable_buildinglist(0)->set_operation("CHANGE");
    request.push(CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, push);
}

void markPassed(const Request& request, int object)
{
    // Marking twice does no harm, as the primary key turns the second insert into nothing.
    request.db().run("INSERT OR IGNORE INTO passed (player, object) VALUES (?, ?)", request.player, object);
}

bool hasPassed(const Request& request, int object)
{
    // Asks the table and not the records, so a mark made a moment ago counts even for an older
    // HostCity.
    return request.db().query("SELECT 1 FROM passed WHERE player = ? AND object = ?", request.player, object).step();
}

}
