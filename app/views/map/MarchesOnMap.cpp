#include "app/views/map/MarchesOnMap.h"

#include "app/models/world/WorldMapMgr.h"
#include "app/views/map/MapCitiesLayer.h"
#include "app/views/map/MapGrid.h"

namespace {

// How far before the middle of its target an army ends its way to fight there.
float roomBefore(const tutorial::BattleQueuePB& march)
{
    const BlockPtr target = worldMapMgr().GetPointData(march.target());
    if (march.cate() != BattleQueue_Cate::BattleQueue_Battle || !isThere(target) || target->GetBlockCate() == MapBlockCate::Block_Resources)
        return 0;
    return target->GetBlockCate() == MapBlockCate::Block_City || target->isThroneSite() ? 130 : 90;
}

}

void MarchesOnMap::showMarch(const MarchPtr& march)
{
    if (march->timeinfo().remaining() <= 0 || Tile{march->out()} == Tile{march->target()})
        return;
    MapArmyAnimationLayer*& line = marches_[march->queueid()];
    if (line && Tile{line->march().out()} == Tile{march->out()} && Tile{line->march().target()} == Tile{march->target()}) {
        line->setMarch(march);
    } else {
        if (line)
            line->remove();
        line = &add<MapArmyAnimationLayer>(march, MapGrid::placeOf(Tile{march->out()}), MapGrid::placeOf(Tile{march->target()}), plates_);
    }
    line->setFight(roomBefore(*march));
}

void MarchesOnMap::refresh()
{
    std::map<std::int64_t, MarchPtr> all;
    for (const auto& [tile, block] : worldMapMgr().mapdata())
        for (const auto& list : {block->GetOutArmyList(), block->GetArriveArmyList()})
            for (const MarchPtr& march : list)
                if (march->timeinfo().remaining() > 0)
                    all.try_emplace(march->queueid(), march);
    std::erase_if(marches_, [&](auto& entry) {
        const bool isOver = !all.contains(entry.first);
        if (isOver)
            entry.second->remove();
        return isOver;
    });
    for (const auto& [queue, march] : all)
        showMarch(march);
}

std::optional<Vec2> MarchesOnMap::placeOf(std::int64_t march) const
{
    const auto line = marches_.find(march);
    return line == marches_.end() ? std::nullopt : std::optional{line->second->armyPlace()};
}
