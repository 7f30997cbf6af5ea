#pragma once

#include "proto/ArmyPB.pb.h"

#include <vector>

// Which soldiers belong to an army that stands elsewhere.
void showTroopTable(const std::vector<tutorial::ArmyTroopPB>& troops);
