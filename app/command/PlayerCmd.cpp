/*
 * Packs each request about the player into its message and hands it to CmdPB::sendpbtable with a
 * module and an action. Nothing is kept here and no answer is read. Requests that have nothing to
 * tell go without a message.
 */
#include "app/command/PlayerCmd.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "proto/DailyPB.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/PlayInfoPB.pb.h"
#include "proto/PushDataPB.pb.h"
#include "proto/SingleDataPB.pb.h"

void PlayerCmd::sendPlayerProperty()
{
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_PLAYER_PROPERTY);
}

void PlayerCmd::sendChangeName(const std::string& name)
{
    tutorial::NamePB request;
    request.set_namestr(name);
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_PLAYER_NAME_CHANGE, request);
}

void PlayerCmd::sendSetIcon(int iconID)
{
    tutorial::AvatarPB request;
    request.set_avatarid(iconID);
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_SET_PLAYER_ICON, request);
}

void PlayerCmd::sendGetPushData()
{
    // Push settings and the token go to this module, the other requests here to CMD_GAME_INIT.
    CmdPB::sendpbtable(CMD_NOTITY_MODULE, CTS_GET_PUSHDATA);
}

void PlayerCmd::sendSetPushData(int kind, bool state)
{
    // Carries one kind and its state, so changing several kinds takes several calls.
    tutorial::PushDataPB request;
    request.set_pushtype(kind);
    request.set_state(state);
    CmdPB::sendpbtable(CMD_NOTITY_MODULE, CTS_SET_PUSHDATA, request);
}

void PlayerCmd::sendToken(const std::string& token, int device, int language, int channel)
{
    tutorial::TokenPB request;
    request.set_tokenstr(token);
    // The device travels as cate and the channel as type. All three numbers are plain ints, so a
    // swap would still compile.
    request.set_cate(device);
    request.set_language(language);
    request.set_type(channel);
    CmdPB::sendpbtable(CMD_NOTITY_MODULE, CTS_SAVE_TOKEN, request);
}

void PlayerCmd::sendDeviceType(std::int64_t playerid, int device)
{
    // A general pair of numbers: the key is the player, the value the device.
    tutorial::SingleDataPB request;
    request.set_key(playerid);
    request.set_value(device);
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_SAVE_GAMETYPE, request);
}

void PlayerCmd::sendDailyLoginData()
{
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_REQUEST_DAILY_LOGIN_INFO);
}

void PlayerCmd::sendDailyCheckIn(int kind)
{
    tutorial::DailyLoginInfoPB request;
    request.set_id(kind);
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_DAILY_LOGIN_CHECK_IN, request);
}
