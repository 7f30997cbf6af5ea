/*
 * Logs in with account, proof and zone as one protobuf message, while the check at the gateway
 * writes bare numbers into the command itself.
 */
#include "app/command/logincmd.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "proto/LoginPB.pb.h"

void logincmd::sendlogincmd(const std::string& account, const std::string& proof, int zoneId)
{
    NCLogin::LoginPB request;
    request.set_accountid(account);
    request.set_proof(proof);
    request.set_thissvrzoneid(zoneId);
    CmdPB::sendpbtable(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, request);
}

void logincmd::sendgatewaycmd(std::int64_t roleId, int validateKey)
{
    // Captures by value, so the numbers hold even if the writer runs after this call.
    CmdPB::sendcmdcallback(CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST, [=](CommandMessage& message) {
        // Bare numbers carry no names, so their order must stay: the role first, then the key.
        message.WriteInt(static_cast<std::int32_t>(roleId));
        message.WriteInt(validateKey);
    });
}
