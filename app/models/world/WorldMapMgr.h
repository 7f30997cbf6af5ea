#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/QueueJobs.h"
#include "app/models/world/BlockData.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <vector>

struct WorldMapEvent {
    OperateType type;
    tutorial::MapPointPB point;
};

// The world map as far as it is known: the tiles that the host told of last, and where the own armies are.
// News are taken in a few tiles a frame; views hear event_worldmap_data.
class WorldMapMgr final : public ModuleEvent<WorldMapEvent> {
public:
    explicit WorldMapMgr(Svrconn& svrconn);
    void Refresh();
    void Init();

    BlockPtr GetPointData(tutorial::MapPointPB point) const;  // without a kingdom in the own one; nothing for an unknown tile
    BlockPtr GetPointData(const Tile& tile) const { return GetPointData(tile.point()); }
    const std::map<Tile, BlockPtr>& mapdata() const { return mapdata_; }

    void SetCenterPoint(const tutorial::MapPointPB& point);  // where the map view looks; asks for everything around
    void lookAt(const Tile& tile) { curCenterPoint_ = tile; }  // what is around it has been asked for
    void RemoveCenterPoint() { curCenterPoint_.reset(); }
    const std::optional<Tile>& centerPoint() const { return curCenterPoint_; }  // nothing while no map is shown
    void ReqMapData(const tutorial::MapPointPB& point);
    void take(tutorial::MapDataPB& news);
    void ClearBlockData();  // forgets what lies far from the centre
    void ReqPlayerPoint();

    std::optional<tutorial::MapPointPB> GetCurrentCityPoint() const;
    bool checkCurCity(const tutorial::MapPointPB& point) const;
    tutorial::BlockDataPB ConstructHomeBlockData() const;  // the city as it stands on small maps, without marches

    std::vector<ArmyOnMap> GetArmyList() const;  // latest first
    std::vector<MarchPtr> GetCityBattleQueue() const;
    struct Enemies {
        bool isOut;         // else they still gather
        std::int64_t left;  // seconds until they arrive, or set out
    };
    std::optional<Enemies> comingEnemies() const;  // the first who march on the city
    std::vector<std::vector<ArmyOnMap>> GetPointArmyDataForThroneMove() const;  // a list for each site
    std::vector<QueueJob> jobs() const;

    // Moving and scouting
    bool CheckCanInvestigate() const;
    void ReqInvestigate(const tutorial::MapPointPB& point);
    void ReqMoveCity(const tutorial::MapPointPB& point);
    void ReqRandomMoveCity();
    void ReqCancelAllDecBattle(std::int64_t declareID);
    void reqCreateNewResource();
    const std::optional<tutorial::MapPointPB>& getCreateResourcePoint() const { return create_resource_point_; }

    // The throne and its barracks, by their numbers
    std::optional<tutorial::MapPointPB> getThronePos(int throneId) const;
    const std::map<int, tutorial::MapPointPB>& getAllThornePoint() const { return thornePointList_; }
    void ReqThroneSites();  // all of them at once; afterwards their news come by themselves

private:
    using Entry = std::shared_ptr<tutorial::BlockDataPB>;

    Tile centre() const;  // of what the host tells unasked: where the map looks, else the city
    void PushBlockData();
    void SaveBlockData(const Entry& entry);
    bool staysKnown(const BlockData& block) const;
    void CheckQueueRemove(const BlockData& old, const BlockData& now);
    void InitCompleteNotice();
    bool isIdleStill(const Tile& tile, const Entry& entry) const;
    std::vector<BlockPtr> throneSites() const;

    void updateMapData(const std::shared_ptr<tutorial::MapDataPB>& push) { take(*push); }
    void takePoints(const tutorial::PlayerPointPB& reply);
    void moveCity(tutorial::MoveCityPB request);
    void moved(const tutorial::MoveCityPB& reply);

    std::map<Tile, BlockPtr> mapdata_;
    std::map<Tile, Entry> blockData_;  // came, but not taken in yet
    engine::Listener pushing_;
    std::optional<Tile> curCenterPoint_;
    std::set<Tile> pointList_;  // where the player has something
    std::map<int, tutorial::MapPointPB> thornePointList_;
    std::optional<tutorial::MapPointPB> create_resource_point_;
    bool hasMap_ = false;
    bool hasPoints_ = false;
    bool isinit_ = true;
    CommandCallbacks callbacks_;
};

WorldMapMgr& worldMapMgr();
