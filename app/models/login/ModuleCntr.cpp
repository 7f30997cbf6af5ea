/*
 * Puts the login objects into the module manager and carries a game through its start. GAMESTART
 * leads to RefreshGame(), which resets the managers and then notifies "gamestart"; that trigger
 * leads to FirstBatchData() with the first requests.
 */
#include "app/models/login/ModuleCntr.h"

#include "app/component/Screens.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/player/PlayerMgr.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"

namespace {

// The order counts: ModuleCntr needs the GameTop made just before, as its constructor connects to
// GAMESTART.
const ModuleMgr::FixedObjects login{[](ModuleMgr& mgrs, Svrconn& svrconn, LNetCenter& net) {
    mgrs.setObject(std::make_shared<PlayerRecord>());
    GameTop& gametop = mgrs.setObject(std::make_shared<GameTop>(svrconn, net));
    mgrs.setObject(std::make_shared<ModuleCntr>(gametop));
}};

}

ModuleCntr::ModuleCntr(GameTop& gametop)
{
    trigger_.setupEventsTrigger({{{"gamestart"}, [this] { FirstBatchData(); }}});
    gameStart_ = gametop.GAMESTART.connect([this](std::int64_t playerid) { RefreshGame(playerid); });
}

void ModuleCntr::RefreshGame(std::int64_t playerid)
{
    dataLoadMgr();  // and with it all managers that must hear the first answers
    gModuleMgr.RefreshAllMgr();
    trigger_.refreshEventsTrigger();
    // The id goes in before "gamestart" is notified, so that requests started by it can already
    // carry the new player's id.
    playerMgr().SetPayerid(playerid);
    trigger_.notifyEvent("gamestart");
    if (!Launcher::isDesktop())
        nativeServices().call("requestPrices", {});
}

void ModuleCntr::FirstBatchData()
{
    playerMgr().PlayerProperty();
    itemCenter().ReqInitGameData();
    screens().loadStartTextures([] { gViewEvent.dispatchEvent(event_resload_finish{20, true}); });
}
