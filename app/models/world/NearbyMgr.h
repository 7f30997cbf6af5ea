#pragma once

#include "app/constant/objectCateID.h"
#include "app/logic/world/Tile.h"
#include "engine/base/Signal.h"

#include <cstdint>
#include <memory>
#include <set>
#include <vector>

namespace tutorial {
class BlockDataPB;
class MapDataPB;
}

// Monsters and fields near a place. A search of the player's own lets the next one wait for a minute.
class NearbyMgr {
public:
    enum class Asker : std::uint8_t { Player, Game };

    void Refresh();

    struct Found {
        std::shared_ptr<const tutorial::BlockDataPB> block;
        double time;            // an army's way there, in seconds
        bool onTheWay = false;  // an own army is heading there, or coming back from there
    };
    void lookAround();  // around the own city
    void searchAroundMonster(const tutorial::MapPointPB& point, Asker asker, int lv = 0);
    void sendReqAroundResource(const tutorial::MapPointPB& point, Asker asker);
    std::vector<Found> getMonsterList() const { return marked(monsterList_); }
    std::vector<Found> getResourceList(int resource) const;
    std::set<Tile> found() const;
    void setSearchType(int resource) { searchType_ = resource; }  // the kind that the player has chosen
    int getSearchType() const { return searchType_; }
    int getRefreshBeginTime() const { return refreshBeginTime_; }
    std::set<Tile> getArmyWayList() const;

private:
    std::vector<Found> marked(std::vector<Found> list) const;
    void ask(int question, const tutorial::MapDataPB& request, std::vector<Found>& list, int march);
    void beginTimeScheduler();

    std::vector<Found> monsterList_;
    std::vector<Found> resourceList_;
    int searchType_ = objectCateID::FOOD;
    int refreshBeginTime_ = 60;
    engine::Listener searchPause_;
};

NearbyMgr& nearbyMgr();
