#include "app/models/login/Login.h"

#include "app/command/logincmd.h"
#include "app/constant/globalcmd.h"
#include "app/models/login/AccountProof.h"
#include "proto/LoginPB.pb.h"

Login::Login(Svrconn& svrconn)
    : svrconn_(svrconn), state_("Login", "idle",
                                {
                                    {"login", {"idle"}, "loginwaiting"},
                                    {"loginsuccess", {"loginwaiting"}, "gatewaychecking"},
                                    {"loginfailed", {"loginwaiting"}, "failed"},
                                    {"gatewaychecksuccess", {"gatewaychecking"}, "done"},
                                    {"gatewaycheckfailed", {"gatewaychecking"}, "failed"},
                                    {"shutdown", {StateMachine::any}, "idle"},
                                })
{
    state_.after("login", [this] {
        logincmd::sendlogincmd(account_, proveAccount(account_, svrconn_.challenge()), svrzoneid_);
    });
    state_.after("loginsuccess", [this] { logincmd::sendgatewaycmd(pid_, key_); });
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_LOGIN, STC_ACTION_LOGIN_BACK, this, &Login::onLoginResponse},
        {CMD_LOW_GAME_PLAYER_CHECK, STC_ACTION_PLAYER_CHECK_BACK, this, &Login::onGatewayResponse},
        {CMD_MANAGER_NOTIFY_CLIENT_KICKEDOFF, STC_CLIENT_KICKEDOFF, this, &Login::onKickedOff},
    });
}

void Login::Begin(const std::string& account, int zoneId)
{
    account_ = account;
    svrzoneid_ = zoneId;
    state_.fire("login");
}

void Login::LoginSuccess(std::int64_t roleId, int validateKey)
{
    pid_ = roleId;
    key_ = validateKey;
    state_.fire("loginsuccess");
}

void Login::Shutdown()
{
    state_.fire("shutdown");
}

void Login::onLoginResponse(const NCLogin::LoginPB& reply)
{
    LOGIN_RESPONSE.dispatch(reply);
}

void Login::onGatewayResponse(CommandMessage& reply)
{
    const bool passed = !reply.AtEnd();  // any byte will do
    state_.fire(passed ? "gatewaychecksuccess" : "gatewaycheckfailed");
    GATEWAY_RESPONSE.dispatch(passed);
}

void Login::onKickedOff(CommandMessage& notice)
{
    const int stateCode = notice.ReadUShort();
    state_.fire("shutdown");
    KICKED_OFF.dispatch(stateCode);
}
