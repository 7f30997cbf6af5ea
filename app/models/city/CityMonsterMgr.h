#pragma once

#include "proto/BuildPB.pb.h"

#include <vector>

// Monsters on the city's ground. Beaten ones leave room for buildings.
class CityMonsterMgr {
public:
    void Refresh();

    void ReqCityMonsterData();
    const std::vector<tutorial::CityMonsterPB>& GetMonsterData() const { return monsterData_; }
    bool isWinByMonsterID(int monster) const;
    void saveMonsterData() { oldMonsterData_ = monsterData_; }  // the player has seen how they stand
    bool resultChangeByMonsterID(int monster) const;            // beaten since then

private:
    std::vector<tutorial::CityMonsterPB> monsterData_;
    std::vector<tutorial::CityMonsterPB> oldMonsterData_;
};
