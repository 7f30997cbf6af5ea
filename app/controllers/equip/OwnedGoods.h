#pragma once

#include "app/views/widget/PveEquipCell.h"

#include <vector>

// Everything of a category that the player owns (jewels, materials, pieces of leaders), the best first.
std::vector<PveEquipCell::Cell> ownedGoods(int cate);
