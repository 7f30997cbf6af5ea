#pragma once

#include "app/logic/vip/VipLogic.h"
#include "host/core/Request.h"

#include <chrono>

namespace vip {

int level(const Request& request);
bool isActive(const Request& request);
VipLogic rights(const Request& request);
// Building work that has no more than this left is finished for nothing.
std::chrono::seconds freeBuildingTime(const Request& request);

}
