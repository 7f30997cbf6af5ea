/*
 * Keeps a line on the map for each army under way. A refresh gathers the marches from the blocks
 * of the world map, removes the lines whose march is over and hands the others to showMarch, which
 * updates a line or makes a new one. Apart from that, each beat stacks the plates so that they do
 * not cover one another. Both work on marches_, so no entry may hold null or a removed node.
 */
#include "app/views/map/MarchesOnMap.h"

#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/map/MapCitiesLayer.h"
#include "app/views/map/MapGrid.h"

#include <algorithm>
#include <cmath>
#include <vector>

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

MarchesOnMap::MarchesOnMap(Node& plates) : plates_(plates)
{
    keep(onBeat([this](Seconds sinceLast) { stackPlates(sinceLast); }));
}

// Friends who go home from a rally set out at the same place. The player's own plate hangs lowest, at his army.
void MarchesOnMap::stackPlates(Seconds sinceLast)
{
    constexpr Size plate{152, 56};
    std::vector<Vec2> taken;
    // Own plates come first, while nothing is taken yet, so the others have to make way for them.
    for (const bool isOwn : {true, false})
        for (const auto& [queue, line] : marches_) {
            if ((line->march().armyinfo().playerid() == playerMgr().GetPlayerid()) != isOwn)
                continue;
            Vec2 place = line->platePlace();
            const auto covers = [&place](Vec2 other) {
                return std::abs(other.x - place.x) < plate.width && std::abs(other.y - place.y) < plate.height;
            };
            // A raised plate may run into the next one, so the search starts anew after each step.
            // Three plates at the same place with height 100 end at 100, 156 and 212.
            for (auto below = std::ranges::find_if(taken, covers); below != taken.end(); below = std::ranges::find_if(taken, covers))
                place.y = below->y + plate.height;
            taken.push_back(place);
            line->raisePlate(place.y - line->platePlace().y, sinceLast);
        }
}

void MarchesOnMap::showMarch(const MarchPtr& march)
{
    // This must come before the lookup below, which adds a null entry for an unknown queue, and
    // stackPlates would follow that null.
    if (march->timeinfo().remaining() <= 0 || Tile{march->out()} == Tile{march->target()})
        return;
    MapArmyAnimationLayer*& line = marches_[march->queueid()];
    // On the same road the node stays and only takes the new data; a changed start or target needs
    // a new node.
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
