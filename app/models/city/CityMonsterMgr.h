#pragma once

#include "app/models/base/Svrconn.h"
#include "proto/BuildPB.pb.h"

#include <vector>

// Monsters on the city's ground. Beaten ones leave room for buildings.
class CityMonsterMgr {
public:
    explicit CityMonsterMgr(Svrconn& svrconn);
    void Refresh();

    void ReqCityMonsterData();
    const std::vector<tutorial::CityMonsterPB>& GetMonsterData() const { return monsterData_; }
    bool isWinByMonsterID(int monster) const;
    void saveMonsterData() { oldMonsterData_ = monsterData_; }  // the player has seen how they stand
    bool resultChangeByMonsterID(int monster) const;            // beaten since then

private:
    void take(const tutorial::CityMonsterListPB& list);

    std::vector<tutorial::CityMonsterPB> monsterData_;
    std::vector<tutorial::CityMonsterPB> oldMonsterData_;
    CommandCallbacks callbacks_;
};

CityMonsterMgr& cityMonsterMgr();
