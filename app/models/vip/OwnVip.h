#pragma once

#include "app/logic/vip/VipLogic.h"
#include "app/models/time/TimeInfo.h"

// The player's own VIP. The level is his for good, its rights only while VIP is active.
namespace ownVip {

int level();
bool IsVipActive();
TimeInfoPtr GetActiveTime();  // counts down in place; nothing when VIP has run out
VipLogic rights();

}
