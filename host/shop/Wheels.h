#pragma once

#include "app/config/Table.h"

// The goblin's wheels: one is drawn for gold, and turned for each of its ten prizes. None comes twice.
namespace wheels {

inline constexpr int drawCost = 30;

struct WheelRow {
    int WheelID;  // from 1
    int Point;
    int Cost, AllCost;
    ResultList Reward;  // with weights

    static WheelRow read(const TableRow& row);
};
const Table<WheelRow>& all();

}
