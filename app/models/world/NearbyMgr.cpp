#include "app/models/world/NearbyMgr.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/march/BattleLogic.h"
#include "app/models/world/WorldMapMgr.h"
#include "proto/WorldMapPB.pb.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int searchPause = 60;

WorldMapMgr& map()
{
    return gModuleMgr.sharedMgr<WorldMapMgr>();
}

const StartRequest surroundings{StartStep::Surroundings, [] { gModuleMgr.sharedMgr<NearbyMgr>().lookAround(); }};

} // namespace

NearbyMgr::NearbyMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_WORLD_MAP_MODULE, STC_REQUEST_NEARBY_MONSTER_BACK, this, &NearbyMgr::reqAroundMonsterRsp},
        {CMD_WORLD_MAP_MODULE, STC_REQUEST_NEARBY_RESOURCE_BACK, this, &NearbyMgr::reqAroundResourceRsp},
    });
}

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
    if (const auto home = map().GetCurrentCityPoint()) {
        searchAroundMonster(*home, false);
        sendReqAroundResource(*home, false);
    }
}

void NearbyMgr::searchAroundMonster(const tutorial::MapPointPB& point, bool isPlayers, int lv)
{
    tutorial::MapDataPB request;
    *request.mutable_point() = point;
    request.set_lv(lv);
    CmdPB::sendpbtable(CMD_WORLD_MAP_MODULE, CTS_REQUEST_NEARBY_MONSTER, request);
    if (isPlayers)
        beginTimeScheduler();
}

void NearbyMgr::sendReqAroundResource(const tutorial::MapPointPB& point, bool isPlayers)
{
    tutorial::MapDataPB request;
    *request.mutable_point() = point;
    CmdPB::sendpbtable(CMD_WORLD_MAP_MODULE, CTS_REQUEST_NEARBY_RESOURCE, request);
    if (isPlayers)
        beginTimeScheduler();
}

void NearbyMgr::beginTimeScheduler()
{
    searchPause_ = engine::scheduler().every(1s, [this] {
        const int left = --refreshBeginTime_;
        if (left <= 0) {
            refreshBeginTime_ = searchPause;
            searchPause_.end();
        }
        gViewEvent.dispatchEvent(event_find_refresh_search{left});
    });
}

std::vector<NearbyMgr::Found> NearbyMgr::foundIn(const tutorial::MapDataPB& reply, int march)
{
    std::vector<Found> found;
    if (!ErrHandle::hasWorked(reply.err()))
        return found;
    for (const auto& block : reply.blockdata())
        found.push_back({std::make_shared<tutorial::BlockDataPB>(block), BattleLogic::GetMoveTime({}, block.point(), march)});
    std::ranges::stable_sort(found, {}, &Found::time);
    return found;
}

void NearbyMgr::reqAroundMonsterRsp(const std::shared_ptr<tutorial::MapDataPB>& reply)
{
    monsterList_ = foundIn(*reply, BattleQueue_Cate::BattleQueue_Battle);
    map().take(*reply);
}

void NearbyMgr::reqAroundResourceRsp(const std::shared_ptr<tutorial::MapDataPB>& reply)
{
    resourceList_ = foundIn(*reply, BattleQueue_Cate::BattleQueue_GatherResource);
    map().take(*reply);
}

std::set<Tile> NearbyMgr::getArmyWayList() const
{
    std::set<Tile> tiles;
    for (const ArmyOnMap& army : map().GetArmyList()) {
        const int cate = army.march->cate();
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
