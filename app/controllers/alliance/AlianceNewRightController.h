#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// Rights of each rank, or of one alone.
class AlianceNewRightController final : public SimpleControllerBase {
public:
    explicit AlianceNewRightController(int post = 0);
};

// The ranks alone; each leads to what it may do.
class AlianceRightController final : public SimpleControllerBase {
public:
    AlianceRightController();
};
