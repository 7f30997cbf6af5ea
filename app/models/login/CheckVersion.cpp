/*
 * Decides whether the player goes on into the game, is sent back to the login for an update, or
 * hears that the server is in maintenance. Each call takes one of these ways, and enter runs on
 * the first alone. The update question comes before the one about maintenance, so a player with an
 * old version is told of the update even while the server is closed.
 */
#include "app/models/login/CheckVersion.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/Log.h"
#include "launcher/Launcher.h"

namespace {

void enterGame(const std::function<void()>& enter)
{
    // The download runs beside the game: enter doesn't wait for it, and its end is only logged.
    if (Launcher::GetIsBackgroundDownloadExtraFile())
        Launcher::downloadExtraBackground([] { engine::logInfo("the extra resources are there"); });
    if (enter)
        enter();
}

bool isUpdateDue()
{
    const auto& player = playerMgr();
    const std::string installed = engine::preferences().text("CUR_GAME_VERSION", Launcher::gameVersion);
    // Any non-zero comparison means an update. The app's own code only has to reach the base: 8
    // passes a base of 8, 7 does not.
    return Launcher::GetIsForceDownloadExtraFile() || Launcher::compareVersion(installed, player.getServerVersion()) ||
           Launcher::getAppVersionCode() < player.getBaseVersion();
}

// Nothing here installs an update, so the player is told to do it and stands at the choice of a server again.
void askForUpdate()
{
    gModuleMgr.getObject<GameTop>().backToLogin(textOf("tip_update_due"));
}

} // namespace

void CheckVersion(std::function<void()> enter, bool needLoading, std::function<void()> maintained)
{
    if (needLoading)
        screens().startLoading(textOf("tip_check_version"));
    if (!Launcher::isUpdate || global.gameStatus == gameStatusEnum::EnterLogin)
        return enterGame(enter);

    auto& analysis = dataAnalysisMgr();
    analysis.SecondCheckVersionBefore();
    if (isUpdateDue())
        return askForUpdate();

    const int state = playerMgr().getStateByServerID(global.selectServerID);
    if (state == svStatus::maintain && !serverMgr().getIsOpenId()) {
        gModuleMgr.getObject<PlayerRecord>().clearPlayerTrace();
        if (maintained)
            maintained();
        return;
    }
    analysis.SecondCheckVersionFinsih();
    enterGame(enter);
}
