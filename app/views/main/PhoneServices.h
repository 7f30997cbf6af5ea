#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Services around the game, and what they hear of the player. On a desktop nobody listens.
namespace functionCommon {

std::string getHelpShiftTags(std::int64_t paidExperience);  // "r0" to "r10", by what he has paid; for the help desk
void sendWappierInAppAction(std::string_view action);       // "ACHIEVEMENT", "LEVELCOMPLETE"
void YarpSDKUpdateGameRoleData(bool created = false);       // one channel wants to know who plays

}
