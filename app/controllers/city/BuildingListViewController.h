#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// New buildings for a block, as a plain list: the older form of the wheel.
class BuildingListViewController final : public SimpleControllerBase {
public:
    BuildingListViewController(bool isInner, int block);
};
