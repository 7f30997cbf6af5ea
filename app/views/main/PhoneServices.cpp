/*
 * Passes facts about the player to native services, each under the method name that its platform
 * knows, and does nothing on platforms that have none.
 */
#include "app/views/main/PhoneServices.h"

#include "app/component/DeviceTime.h"
#include "app/constant/objectCateID.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Buildings.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"

#include <algorithm>

namespace functionCommon {

std::string getHelpShiftTags(std::int64_t paidExperience)
{
    // Rounds up to steps of 200 and caps the result: 0 gives r0, 1 and 200 give r1, 201 gives r2,
    // and from 1801 on it is r10.
    constexpr std::int64_t step = 200;
    return "r" + std::to_string(std::clamp<std::int64_t>((paidExperience + step - 1) / step, 0, 10));
}

void sendWappierInAppAction(std::string_view action)
{
    if (Launcher::isAndroid())
        nativeServices().call("sendWappierInAppAction", {std::string{action}});
    else if (Launcher::isIos())
        nativeServices().call("dezozTrackEvent", {std::string{action}});
}

void YarpSDKUpdateGameRoleData(bool created)
{
    if (!Launcher::isAndroid() || Launcher::channel != Launcher::PlatformType::kiv2_yarp_android)
        return;
    const auto& player = playerMgr();
    // A player without a name yet is sent under a placeholder.
    const std::string name = player.GetName().empty() ? "player" : player.GetName();
    // The values go by position, all as text; the time is filled in only for a new role.
    nativeServices().call("updateGameRoleData", {std::to_string(player.GetKingdom()), "OL", name, std::to_string(player.GetPlayerid()), "999",
                                                 std::to_string(player.GetGoodsCount(objectCateID::VIP_LV)), std::to_string(getMainCityLv()), "party",
                                                 created ? std::to_string(deviceTime()) : "", created ? "true" : "false"});
}

}
