#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// What each rank may do; for one rank, that alone.
class AlianceNewRightController final : public SimpleControllerBase {
public:
    explicit AlianceNewRightController(int post = 0);
};
