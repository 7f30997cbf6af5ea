/*
 * Turns the reply to a login into a refusal or a chosen role, and both leave through
 * SELECT_RESULT. A refusal sends an empty RoleChoice, whose result is false, and then a delayed
 * tip. A role sends its id and key once the player manager has got kingdom and world. Where
 * neither the reply nor the choice of last time settles the role, a window asks the player, and
 * his answer goes out through choose() as well.
 */
#include "app/models/login/LoginResultPorcess.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/player/RoleMemory.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "native/NativeLogin.h"
#include "proto/LoginPB.pb.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// An accepted code comes here too when the reply lists no role; it has no case of its own and gets
// the general text.
std::string textOfRefusal(int errorcode)
{
    switch (errorcode) {
    case LoginError::Login_Full: return textOf("tip_server_limit");
    case LoginError::PROOF_REFUSED: return textOf("tip_login_proof");
    case LoginError::MAINTENANCE: return textOf("tip_server_repair");
    case LoginError::CLIENT_TOO_OLD: return textOf("tip_client_too_old");
    default: return textOf("tip_error_login_server_fail");
    }
}

// The old one can't be proved any more, and leaves its place among those of this device.
void beginWithNewAccount()
{
    engine::Preferences& preferences = engine::preferences();
    // The count goes down only if an entry was there, so a second run for the same openid leaves
    // it alone.
    if (preferences.has("account " + global.openid)) {
        preferences.remove("account " + global.openid);
        preferences.set("playerAccount", preferences.integer("playerAccount") - 1);
    }
    nativeLogin().BeginAnew();
}

} // namespace

void LoginResultPorcess::Process(const NCLogin::LoginPB& reply, bool reselect)
{
    const int errorcode = reply.errorcode();
    const bool accepted = errorcode == LoginError::Login_OK || errorcode == LoginError::Login_Accepted;
    if (!accepted || reply.rsprolelist().empty())
        return refuse(errorcode);

    const auto& roles = reply.rsprolelist();
    if (roles.size() == 1)
        return choose(reply, roles[0]);

    const auto& trace = gModuleMgr.getObject<PlayerRecord>();
    const int remembered = rememberedRole(reply);
    const bool chosenBefore = trace.getServerIsSelected() && trace.getRoleIsSelected() && remembered > 0;
    // Positions count from 1: with three roles, 2 takes roles[1], while 0 or 5 falls back to
    // roles[0].
    if (reselect || chosenBefore)
        return choose(reply, roles[remembered > 0 && remembered <= roles.size() ? remembered - 1 : 0]);

    // The player may answer after Process() has returned, so the lambda keeps its own copy of the
    // reply.
    screens().chooseRole(reply, [this, reply](const NCLogin::LoginRolePB& role) { choose(reply, role); });
}

void LoginResultPorcess::refuse(int errorcode)
{
    screens().stopLoading();
    screens().hideClouds();
    SELECT_RESULT.dispatch({});
    if (errorcode == LoginError::PROOF_REFUSED)
        tell({.content = textOfRefusal(errorcode), .callback = beginWithNewAccount, .asks = true});
    else
        tell({.content = textOfRefusal(errorcode)});
}

void LoginResultPorcess::GWProcess(bool passed)
{
    if (!passed)
        tell({.content = textOf("tip_error_login_server_fail")});
}

// A refusal may lead back to the login scene. The tip waits for it, or it would go with the scene before.
void LoginResultPorcess::tell(const TipWindow& tip)
{
    tip_ = engine::scheduler().after(100ms, [tip] { ErrHandle::PopupTip(tip); });
}

void LoginResultPorcess::choose(const NCLogin::LoginPB& reply, const NCLogin::LoginRolePB& role)
{
    // Set before the dispatch, so that whoever hears SELECT_RESULT finds them in place.
    playerMgr().SetKingdom(reply.thissvrzoneid());
    playerMgr().setWorld(reply.world());
    SELECT_RESULT.dispatch({true, role.roleid(), role.validatekey(), role.roleblocked()});
}
