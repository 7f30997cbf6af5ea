/*
 * Puts the two questions of a login to the host: first the account with its proof, then the role
 * with its key. Begin works from idle, so Shutdown must come before a second one. Between the
 * questions the state waits at loginwaiting, while the listener of LOGIN_RESPONSE finds the role
 * and hands it to LoginSuccess.
 */
#include "app/models/login/Login.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/login/AccountProof.h"
#include "proto/LoginPB.pb.h"

Login::Login(Svrconn& svrconn)
    : svrconn_(svrconn),
      state_("Login", "idle",
             {
                 {"login", {"idle"}, "loginwaiting"},
                 {"loginsuccess", {"loginwaiting"}, "gatewaychecking"},
                 {"loginfailed", {"loginwaiting"}, "failed"},
                 {"gatewaychecksuccess", {"gatewaychecking"}, "done"},
                 {"gatewaycheckfailed", {"gatewaychecking"}, "failed"},
                 {"shutdown", {StateMachine::any}, "idle"},
             })
{
    state_.after("login", [this] { askToLogin(); });
    state_.after("loginsuccess", [this] { askToEnter(); });
    callbacks_ = svrconn.addcmdcbtable({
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

void Login::askToLogin()
{
    NCLogin::LoginPB wish;
    wish.set_accountid(account_);
    // Made at the moment of asking, since the proof is bound to the challenge of the connection
    // that is open now.
    wish.set_proof(proveAccount(account_, svrconn_.challenge()));
    wish.set_thissvrzoneid(svrzoneid_);
    CmdPB::ask<NCLogin::LoginPB>(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish, [this](const NCLogin::LoginPB& reply) { LOGIN_RESPONSE.dispatch(reply); });
}

void Login::askToEnter()
{
    const auto write = [this](CommandMessage& message) {
        message.WriteInt(static_cast<std::int32_t>(pid_));
        message.WriteInt(key_);
    };
    CmdPB::ask(CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST, write, [this](CommandMessage& reply) {
        const bool passed = !reply.AtEnd();  // any byte will do
        // The state settles before the dispatch, as the listener may call Shutdown in answer to a
        // refusal.
        state_.fire(passed ? "gatewaychecksuccess" : "gatewaycheckfailed");
        GATEWAY_RESPONSE.dispatch(passed);
    });
}

void Login::onKickedOff(CommandMessage& notice)
{
    const int stateCode = notice.ReadUShort();
    // Back at idle before the listener hears of it, so that a new login can begin from there.
    state_.fire("shutdown");
    KICKED_OFF.dispatch(stateCode);
}
