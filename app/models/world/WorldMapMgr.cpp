/*
 * Holds the known tiles of the world map and answers from them where the own armies are and who
 * marches on the city. News from the host wait in blockData_ first; a timer moves them into
 * mapdata_ in small portions and tells the views after each. The points where the player has
 * something, together with the throne sites, decide which tiles outlive ClearBlockData() and where
 * GetArmyList() looks. Init() sends two requests, and the notice that loading is complete waits
 * for both answers. Requests that move the city end in moved(), which asks for the map around its
 * new place.
 */
#include "app/models/world/WorldMapMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/world/NearbyMgr.h"
#include "engine/base/LookUp.h"
#include "proto/BuildPB.pb.h"
#include "proto/InvestigatePB.pb.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int MAX_PUSH_NUM = 10;  // tiles with something on them that are taken in during one frame

const DataLoadMgr::FirstData<WorldMapMgr> firstData{"WorldMapMgr", &WorldMapMgr::Init};
const QueueJobs marchJobs{QueueType::MarchQue, [] { return worldMapMgr().jobs(); }};

ObjectId currentCity()
{
    return cityMgr().id();
}

bool isIdle(const tutorial::BlockDataPB& entry)
{
    // Land without an owner still counts as news while a march or a battle is listed on it.
    return entry.cate() == MapBlockCate::Block_Ldle && entry.atklist().empty() && entry.battlelist().empty();
}

} // namespace

WorldMapMgr::WorldMapMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_WORLD_MAP_MODULE, STC_UPDATE_MAPDATA, this, &WorldMapMgr::updateMapData},
        {CMD_WORLD_MAP_MODULE, answerOf(CTS_REQUEST_PLAYER_POINT), this, &WorldMapMgr::takePoints},
    });
}

void WorldMapMgr::Refresh()
{
    mapdata_.clear();
    blockData_.clear();
    // The timer has to end along with the queue, as take() starts a new one only while none is
    // running.
    pushing_.end();
    curCenterPoint_.reset();
    pointList_.clear();
    thornePointList_.clear();
    create_resource_point_.reset();
    hasMap_ = hasPoints_ = false;
    // Lets InitCompleteNotice() report once more after the next Init().
    isinit_ = true;
}

void WorldMapMgr::Init()
{
    ReqMapData(centre().point());
    ReqPlayerPoint();
}

BlockPtr WorldMapMgr::GetPointData(tutorial::MapPointPB point) const
{
    // Kingdom 0 means the player's own. The point is a copy, so the caller's stays as it was.
    if (point.kingdom() == 0)
        point.set_kingdom(playerMgr().GetKingdom());
    return engine::lookUp(mapdata_, Tile{point}, nullptr);
}

void WorldMapMgr::SetCenterPoint(const tutorial::MapPointPB& point)
{
    // Set before asking, so that tiles which already wait are sorted around the new place from the
    // next portion on.
    curCenterPoint_ = Tile{point};
    ReqMapData(point);
}

void WorldMapMgr::ReqMapData(const tutorial::MapPointPB& point)
{
    tutorial::MapDataPB request;
    *request.mutable_point() = point;
    CmdPB::ask<tutorial::MapDataPB>(CMD_WORLD_MAP_MODULE, CTS_REQUEST_MAPDATA, request, [this](const std::shared_ptr<tutorial::MapDataPB>& reply) {
        take(*reply);
        // Says that the answer is here, not that its tiles are in mapdata_: they may still be
        // waiting in blockData_ when the notice goes out.
        hasMap_ = true;
        InitCompleteNotice();
    });
}

void WorldMapMgr::ReqPlayerPoint()
{
    CmdPB::ask(CMD_WORLD_MAP_MODULE, CTS_REQUEST_PLAYER_POINT);
}

void WorldMapMgr::ClearBlockData()
{
    if (!curCenterPoint_)
        return;
    // Results of a search may lie far away, but their tiles are still needed while they are
    // listed.
    const std::set<Tile> found = nearbyMgr().found();
    std::erase_if(mapdata_, [&](const auto& entry) {
        const Tile& tile = entry.first;
        // One axis is enough. If ScreenX were 10, a tile 20 columns from the centre would be far
        // and one 19 columns away would not, unless its rows make it so.
        const bool isFar =
            std::abs(tile.x - curCenterPoint_->x) >= 2 * WholeDefine::ScreenX || std::abs(tile.y - curCenterPoint_->y) >= 2 * WholeDefine::ScreenY;
        return isFar && !entry.second->isSave && !found.contains(tile);
    });
}

std::optional<tutorial::MapPointPB> WorldMapMgr::GetCurrentCityPoint() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city ? std::optional{city->mapBlock().posinfo()} : std::nullopt;
}

Tile WorldMapMgr::centre() const
{
    // Without a map view and without a city this is the tile of an empty point, so callers always
    // get a tile.
    return curCenterPoint_ ? *curCenterPoint_ : Tile{GetCurrentCityPoint().value_or(tutorial::MapPointPB{})};
}

bool WorldMapMgr::checkCurCity(const tutorial::MapPointPB& point) const
{
    const auto home = GetCurrentCityPoint();
    return home && Tile{*home} == Tile{point};
}

tutorial::BlockDataPB WorldMapMgr::ConstructHomeBlockData() const
{
    constexpr int homeBlock = 30916;
    const PlayerMgr& player = playerMgr();
    // The place is fixed at 5, 10 in the own kingdom and has nothing to do with where the city
    // really stands.
    tutorial::BlockDataPB home;
    *home.mutable_point() = Tile{player.GetKingdom(), 5, 10}.point();
    home.set_cate(MapBlockCate::Block_City);
    home.set_blockid(homeBlock);
    home.set_playerid(player.GetPlayerid());
    home.set_progress(0);
    setObjectId(home.mutable_cityid(), currentCity());
    return home;
}

// Empties the blocks of the message, so a caller that still needs them must copy them first. Both
// pushes and answers come through here.
void WorldMapMgr::take(tutorial::MapDataPB& news)
{
    for (auto& block : *news.mutable_blockdata()) {
        // Read before the block is moved from, since afterwards its point may be gone.
        const Tile tile{block.point()};
        // Later news of a tile replace those still waiting, so just the latest state is taken in.
        blockData_[tile] = std::make_shared<tutorial::BlockDataPB>(std::move(block));
    }
    // Even a message without blocks starts the timer; the next portion then only reports that
    // everything is in and ends it.
    if (!pushing_)
        pushing_ = engine::scheduler().every(33ms, [this] { PushBlockData(); });
}

bool WorldMapMgr::isIdleStill(const Tile& tile, const Entry& entry) const
{
    const auto old = mapdata_.find(tile);
    // Land that a march has just left is idle now but wasn't before, so it isn't still idle and is
    // treated as a change.
    return isIdle(*entry) && (old == mapdata_.end() || isIdle(old->second->data()));
}

// The nearest first, so that what the player looks at stands at once; land on which nothing has changed comes last, and
// all of it together.
void WorldMapMgr::PushBlockData()
{
    std::vector<Tile> news;
    for (const auto& [tile, entry] : blockData_)
        if (!isIdleStill(tile, entry))
            news.push_back(tile);
    // Tiles at the same distance are ordered by the tile itself, which keeps the order fixed. The
    // centre is worked out once for the whole sort.
    std::ranges::sort(news, {}, [&, around = centre()](const Tile& tile) { return std::pair{distance(tile, around), tile}; });
    if (news.size() > MAX_PUSH_NUM)
        news.resize(MAX_PUSH_NUM);

    event_worldmap_data changes;
    // Looked up before anything is taken out, so the closing event comes in a round of its own.
    // With 25 changed tiles and some idle land, the rounds take in 10, 10 and 5, the fourth takes
    // the idle land, and the fifth finds the queue empty, sends push_state as true and stops the
    // timer.
    changes.push_state = blockData_.empty();
    if (news.empty()) {
        for (const auto& [tile, entry] : std::exchange(blockData_, {}))
            if (!mapdata_.contains(tile))
                mapdata_[tile] = std::make_shared<BlockData>(entry);
    }
    for (const Tile& tile : news) {
        const Entry entry = blockData_.extract(tile).mapped();
        SaveBlockData(entry);
        changes.pointList.push_back(entry->point());
    }
    if (changes.push_state)
        pushing_.end();
    gViewEvent.dispatchEvent(changes);
}

void WorldMapMgr::SaveBlockData(const Entry& entry)
{
    const Tile tile{entry->point()};
    const auto block = std::make_shared<BlockData>(entry);
    // The new block is in mapdata_ before any event goes out, so listeners that look the tile up
    // find the new state. The old one is null for a tile seen for the first time.
    const BlockPtr old = std::exchange(mapdata_[tile], block);
    // Each piece of news makes a new block, so the mark has to be worked out again, or
    // ClearBlockData() could drop a tile that matters.
    block->isSave = staysKnown(*block);
    if (block->isThroneSite())
        thornePointList_[entry->thronedata().throneid()] = entry->point();
    if (old)
        CheckQueueRemove(*old, *block);

    dispatchModuleEvent({OperateType::CHANGE, entry->point()});
    // Marches in jobs() come from the city's tile and the throne sites, so news of these tiles may
    // change the march queue.
    if (block->isThroneSite() || checkCurCity(entry->point()))
        timeQueueMgr().dispatchQueueEvent(OperateType::CHANGE, QueueType::MarchQue);
}

// A march that stands on a tile no more has arrived, or turned round.
void WorldMapMgr::CheckQueueRemove(const BlockData& old, const BlockData& now)
{
    // Marches are matched by their queue number. If 7 and 8 stood here before and 8 and 9 do now,
    // 7 is reported as stopped, while 9 causes no event.
    const auto compare = [](const std::vector<MarchPtr>& before, const std::vector<MarchPtr>& after) {
        for (const MarchPtr& march : before)
            if (std::ranges::none_of(after, [&](const MarchPtr& each) { return each->queueid() == march->queueid(); }))
                gViewEvent.dispatchEvent(event_march_stop{march->armyinfo().armyid(), march->queueid()});
    };
    // The lists are compared one by one, so a march that changes from one to the other is reported
    // too.
    compare(old.GetOutArmyList(), now.GetOutArmyList());
    compare(old.GetArriveArmyList(), now.GetArriveArmyList());
}

// Where own men are, and all that the page of the throne shows.
bool WorldMapMgr::staysKnown(const BlockData& block) const
{
    return block.isThroneSite() || block.GetBlockCate() == MapBlockCate::Block_Throne_NPC || pointList_.contains(Tile{block.GetPoint()});
}

void WorldMapMgr::takePoints(const tutorial::PlayerPointPB& reply)
{
    // After an error the former points stay, and this answer doesn't count towards the completion
    // notice.
    if (!ErrHandle::hasWorked(reply.err()))
        return;
    pointList_.clear();
    for (const auto& point : reply.pointlist())
        pointList_.insert(Tile{point});
    // Tiles may have come before the points did, or belong to points that are gone, so the mark of
    // each known tile is renewed from the new list.
    for (const auto& [tile, block] : mapdata_)
        block->isSave = staysKnown(*block);
    hasPoints_ = true;
    InitCompleteNotice();
}

void WorldMapMgr::InitCompleteNotice()
{
    // The two answers may come in either order. Later map answers call this as well, and isinit_
    // keeps them from sending the notice again.
    if (!isinit_ || !hasMap_ || !hasPoints_)
        return;
    isinit_ = false;
    gViewEvent.dispatchEvent(event_initnotice{"WorldMapMgr"});
}

std::vector<BlockPtr> WorldMapMgr::throneSites() const
{
    std::vector<BlockPtr> sites;
    for (const auto& [site, point] : thornePointList_)
        if (const BlockPtr block = GetPointData(point))
            sites.push_back(block);
    return sites;
}

std::vector<ArmyOnMap> WorldMapMgr::GetArmyList() const
{
    const auto home = GetCurrentCityPoint();
    if (!home)
        return {};
    std::vector<ArmyOnMap> armies;
    // An army can turn up in several places, such as the city's list and a throne site. It is kept
    // once by its number, and the first find wins: the city, then the player's points, then the
    // throne sites.
    const auto add = [&armies](std::vector<ArmyOnMap> more) {
        for (ArmyOnMap& army : more)
            if (std::ranges::none_of(armies, [&](const ArmyOnMap& known) {
                    return known.march->armyinfo().armyid() == army.march->armyinfo().armyid();
                }))
                armies.push_back(std::move(army));
    };
    if (const BlockPtr city = GetPointData(*home))
        add(city->getArmyList());
    for (const Tile& tile : pointList_) {
        const BlockPtr block = GetPointData(tile);
        if (!block)
            continue;
        // What stands on the tile decides which call knows the army there; points of other kinds
        // add nothing.
        if (block->GetBlockCate() == MapBlockCate::Block_Resources)
            add({block->GetGatherResourceData()});
        else if (block->GetBlockCate() == MapBlockCate::Block_BeStationed)
            add({block->BeStationedData()});
        else if (block->isThroneSite())
            add(block->GetThroneData());
    }
    for (const BlockPtr& site : throneSites())
        add(site->getThroneArmyList());
    // By army number, downwards: 12, 15, 9 becomes 15, 12, 9. Latest first therefore holds as long
    // as later armies get higher numbers.
    std::ranges::sort(armies, std::greater{}, [](const ArmyOnMap& army) { return army.march->armyinfo().armyid(); });
    return armies;
}

std::vector<MarchPtr> WorldMapMgr::GetCityBattleQueue() const
{
    const auto home = GetCurrentCityPoint();
    const BlockPtr city = home ? GetPointData(*home) : nullptr;
    std::vector<MarchPtr> marches = city ? city->GetBattleQueue(false) : std::vector<MarchPtr>{};
    for (const BlockPtr& site : throneSites())
        for (const MarchPtr& march : site->GetThroneBattleQueue())
            if (std::ranges::none_of(marches, [&](const MarchPtr& known) { return known->armyinfo().armyid() == march->armyinfo().armyid(); }))
                marches.push_back(march);
    return marches;
}

std::optional<WorldMapMgr::Enemies> WorldMapMgr::comingEnemies() const
{
    const auto home = GetCurrentCityPoint();
    const BlockPtr city = home ? GetPointData(*home) : nullptr;
    std::optional<Enemies> first;
    const auto consider = [&](const MarchPtr& march, bool isOut) {
        const std::int64_t left = march->timeinfo().remaining();
        // Those on the march go before those still gathering, whatever their times, since false
        // sorts before true. An army 300 seconds away beats a rally that sets out in 20, and among
        // two armies on the march the one with less time left wins. Whoever has no time left is
        // passed over.
        if (left > 0 && (!first || std::pair{!isOut, left} < std::pair{!first->isOut, first->left}))
            first = Enemies{isOut, left};
    };
    // Other marches that arrive here, of any further kind, are no reason for a warning.
    for (const MarchPtr& march : city ? city->GetArriveArmyList() : std::vector<MarchPtr>{})
        if (march->cate() == BattleQueue_Cate::BattleQueue_Battle || march->cate() == BattleQueue_Cate::BattleQueue_AllianceBattle)
            consider(march, true);
    // For a rally the time left runs until it sets out, not until it arrives.
    for (const MarchPtr& rally : city ? city->GetBeDeclareList() : std::vector<MarchPtr>{})
        consider(rally, false);
    return first;
}

std::vector<std::vector<ArmyOnMap>> WorldMapMgr::GetPointArmyDataForThroneMove() const
{
    std::vector<std::vector<ArmyOnMap>> sites;
    for (const Tile& tile : pointList_)
        if (const BlockPtr block = GetPointData(tile); block && block->isThroneSite())
            if (auto armies = block->GetThroneData(); !armies.empty())
                sites.push_back(std::move(armies));
    return sites;
}

std::vector<QueueJob> WorldMapMgr::jobs() const
{
    std::vector<QueueJob> jobs;
    for (const MarchPtr& march : GetCityBattleQueue())
        jobs.push_back({.timeInfo = timeOf(march), .march = march});
    // Help from the embassy follows the own marches, without a check for duplicates.
    for (const QueueJob& help : embassyMgr().jobs())
        jobs.push_back(help);
    return jobs;
}

bool WorldMapMgr::CheckCanInvestigate() const
{
    return researchInstituteMgr().GetTechnologyLevel(WholeDefine::InvestigateTec) > 0;
}

void WorldMapMgr::ReqInvestigate(const tutorial::MapPointPB& point)
{
    tutorial::InvestigatePB request;
    setObjectId(request.mutable_city(), currentCity());
    *request.mutable_point() = point;
    CmdPB::ask<tutorial::InvestigatePB>(CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_POINT, request, [](const tutorial::InvestigatePB& reply) {
        ErrHandle::PopupTip({.title = textOf("detect_success_title"), .content = textOf("detect_success_content")});
        gViewEvent.dispatchEvent(event_investigate_success{reply.point()});
    });
}

void WorldMapMgr::ReqMoveCity(const tutorial::MapPointPB& point)
{
    tutorial::MoveCityPB request;
    request.set_randmove(false);
    *request.mutable_target() = point;
    moveCity(request);
}

void WorldMapMgr::ReqRandomMoveCity()
{
    tutorial::MoveCityPB request;
    // No target is set here; the host picks it, and moved() reads it from the answer.
    request.set_randmove(true);
    moveCity(request);
}

void WorldMapMgr::moveCity(tutorial::MoveCityPB request)
{
    // The city is filled in here for both kinds of move, so the callers set just what differs.
    setObjectId(request.mutable_cityid(), currentCity());
    screens().startWaiting();
    CmdPB::ask<tutorial::MoveCityPB>(CMD_CITY_MODULE, CTS_MOVE_CITY, request, [this](const tutorial::MoveCityPB& reply) { moved(reply); });
}

void WorldMapMgr::moved(const tutorial::MoveCityPB& reply)
{
    const auto& target = reply.target();
    // The city gets its new place before the map around it is asked for, because checkCurCity()
    // compares incoming tiles with that place.
    if (CityItem* const city = cityMgr().GetCityItemByCityID(toObjectId(reply.cityid())))
        city->SetCityPos(target);
    ReqMapData(target);
    screens().showToast({.type = InfoType::CityMove,
                         .objectID = reply.randmove() ? SpecialItem::RANDOM_PORTIAL : SpecialItem::SENIOR_PORTIAL,
                         .place = {target.kingdom(), target.x(), target.y()}});
}

void WorldMapMgr::ReqCancelAllDecBattle(std::int64_t declareID)
{
    tutorial::QuestBattlePB request;
    request.set_declarebattleid(declareID);
    CmdPB::ask<tutorial::QuestBattlePB>(CMD_WORLD_MAP_MODULE, CTS_CANCEL_ALLIANCE_DECLARE_BATTLE, request);
}

void WorldMapMgr::reqCreateNewResource()
{
    tutorial::CreateCityPB request;
    setObjectId(request.mutable_city(), currentCity());
    // Stays readable through getCreateResourcePoint() until another answer or Refresh().
    const auto take = [this](const tutorial::CreateCityPB& reply) { create_resource_point_ = reply.point(); };
    CmdPB::ask<tutorial::CreateCityPB>(CMD_WORLD_MAP_MODULE, CTS_CREATE_NEWBIE_RESOURCE, request, take, [] {});
}

std::optional<tutorial::MapPointPB> WorldMapMgr::getThronePos(int throneId) const
{
    const auto site = thornePointList_.find(throneId);
    return site == thornePointList_.end() ? std::nullopt : std::optional{site->second};
}

void WorldMapMgr::ReqThroneSites()
{
    // The table needs at least one row, as front() has no meaning on an empty one.
    const ThroneSite& throne = L_Throne().front();
    ReqMapData(Tile{playerMgr().GetKingdom(), throne.x, throne.y}.point());
    // The host tells of what lies around the last place that was asked for: that stays the map's own.
    ReqMapData(centre().point());
}

WorldMapMgr& worldMapMgr()
{
    return gModuleMgr.sharedMgr<WorldMapMgr>();
}
