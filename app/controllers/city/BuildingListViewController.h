#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// What may be built on a block, as a plain list: the older form of the wheel.
class BuildingListViewController final : public SimpleControllerBase {
public:
    BuildingListViewController(bool isInner, int block);
};
