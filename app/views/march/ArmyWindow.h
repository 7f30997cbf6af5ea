#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/ArmyPB.pb.h"

#include <memory>
#include <vector>

// Soldiers of an army that stands elsewhere.
std::unique_ptr<WindowBase> troopTable(const std::vector<tutorial::ArmyTroopPB>& troops);
void showTroopTable(const std::vector<tutorial::ArmyTroopPB>& troops);
