/*
 * Declares the requests about the player, from name and icon to push settings and daily login;
 * none of them returns a result.
 */
#pragma once

#include <cstdint>
#include <string>

namespace PlayerCmd {

void sendPlayerProperty();
void sendChangeName(const std::string& name);
void sendSetIcon(int iconID);
void sendGetPushData();
void sendSetPushData(int kind, bool state);
void sendToken(const std::string& token, int device, int language, int channel);
void sendDeviceType(std::int64_t playerid, int device);
void sendDailyLoginData();
void sendDailyCheckIn(int kind);

}
