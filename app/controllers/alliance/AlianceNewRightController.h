#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// What each rank may do; for one rank, that alone.
class AlianceNewRightController final : public SimpleControllerBase {
public:
    explicit AlianceNewRightController(int post = 0);
};

// The ranks alone; each leads to what it may do.
class AlianceRightController final : public SimpleControllerBase {
public:
    AlianceRightController();
};
