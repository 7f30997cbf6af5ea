/*
 * Asks the host for monsters and resource fields around a place and keeps each answer sorted by
 * how long an army needs to get there. Answers also go to the world map, which in turn spares the
 * tiles of found() when it forgets distant land. Whether an own army is on its way is worked out
 * anew on each reading and isn't stored. A search by the player also starts a countdown that views
 * follow through event_find_refresh_search.
 */
#include "app/models/world/NearbyMgr.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/world/BattleLogic.h"
#include "app/models/world/WorldMapMgr.h"
#include "proto/WorldMapPB.pb.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int searchPause = 60;

const StartRequest surroundings{StartStep::Surroundings, [] { nearbyMgr().lookAround(); }};

} // namespace

void NearbyMgr::Refresh()
{
    monsterList_.clear();
    resourceList_.clear();
    searchPause_.end();
    refreshBeginTime_ = searchPause;
    searchType_ = objectCateID::FOOD;
}

void NearbyMgr::lookAround()
{
    if (const auto home = worldMapMgr().GetCurrentCityPoint()) {
        // Asked as the game, so that looking around by itself doesn't start the player's pause.
        searchAroundMonster(*home, Asker::Game);
        sendReqAroundResource(*home, Asker::Game);
    }
}

void NearbyMgr::searchAroundMonster(const tutorial::MapPointPB& point, Asker asker, int lv)
{
    tutorial::MapDataPB request;
    *request.mutable_point() = point;
    request.set_lv(lv);
    ask(CTS_REQUEST_NEARBY_MONSTER, request, monsterList_, BattleQueue_Cate::BattleQueue_Battle);
    if (asker == Asker::Player)
        beginTimeScheduler();
}

void NearbyMgr::sendReqAroundResource(const tutorial::MapPointPB& point, Asker asker)
{
    tutorial::MapDataPB request;
    *request.mutable_point() = point;
    ask(CTS_REQUEST_NEARBY_RESOURCE, request, resourceList_, BattleQueue_Cate::BattleQueue_GatherResource);
    if (asker == Asker::Player)
        beginTimeScheduler();
}

void NearbyMgr::beginTimeScheduler()
{
    // Counts from 60: the first event comes after a second and carries 59, the sixtieth carries 0.
    // By then the counter is back at 60 for the next search, which is why the event sends the copy
    // in left.
    searchPause_ = engine::scheduler().every(1s, [this] {
        const int left = --refreshBeginTime_;
        if (left <= 0) {
            refreshBeginTime_ = searchPause;
            searchPause_.end();
        }
        gViewEvent.dispatchEvent(event_find_refresh_search{left});
    });
}

void NearbyMgr::ask(int question, const tutorial::MapDataPB& request, std::vector<Found>& list, int march)
{
    // The list is held by reference until the answer comes, so it must be a member and not a local
    // of the caller. Until then the former results stay in it.
    const auto take = [&list, march](const std::shared_ptr<tutorial::MapDataPB>& reply) {
        list.clear();
        for (const auto& block : reply->blockdata())
            list.push_back({std::make_shared<tutorial::BlockDataPB>(block), BattleLogic::GetMoveTime({}, block.point(), march)});
        std::ranges::stable_sort(list, {}, &Found::time);
        // Has to come last: take() moves the blocks out of the reply, and the list above needs its
        // own copies of them before that.
        worldMapMgr().take(*reply);
    };
    CmdPB::ask<tutorial::MapDataPB>(CMD_WORLD_MAP_MODULE, question, request, take);
}

std::set<Tile> NearbyMgr::getArmyWayList() const
{
    std::set<Tile> tiles;
    for (const ArmyOnMap& army : worldMapMgr().GetArmyList()) {
        const int cate = army.march->cate();
        // An army that goes out counts for its target, one that comes home for the place it left.
        if (cate == BattleQueue_Cate::BattleQueue_Battle || cate == BattleQueue_Cate::BattleQueue_GatherResource)
            tiles.insert(Tile{army.march->target()});
        else if (cate == BattleQueue_Cate::BattleQueue_BackCity)
            tiles.insert(Tile{army.march->out()});
    }
    return tiles;
}

std::vector<NearbyMgr::Found> NearbyMgr::marked(std::vector<Found> list) const
{
    const std::set<Tile> ways = getArmyWayList();
    for (Found& each : list)
        each.onTheWay = ways.contains(Tile{each.block->point()});
    return list;
}

std::vector<NearbyMgr::Found> NearbyMgr::getResourceList(int resource) const
{
    std::vector<Found> list = marked(resourceList_);
    // Erasing keeps the order, so the fields of this kind are still sorted by time.
    std::erase_if(list, [=](const Found& each) { return each.block->lastresource().key() != resource; });
    return list;
}

std::set<Tile> NearbyMgr::found() const
{
    std::set<Tile> tiles;
    for (const auto* list : {&monsterList_, &resourceList_})
        for (const Found& each : *list)
            tiles.insert(Tile{each.block->point()});
    return tiles;
}

NearbyMgr& nearbyMgr()
{
    return gModuleMgr.sharedMgr<NearbyMgr>();
}
