/*
 * Gives developers a direct login and a way to produce soldiers for tests. login() stores the
 * name, points GameTop at the configured host and starts the game; GAMESTART then brings the
 * player's id back to showReady(), which uncovers the test button. Opened during a game, the
 * screen skips this and is ready at once.
 */
#include "app/views/login/TotalController.h"

#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/Keys.h"
#include "engine/Preferences.h"
#include "engine/base/Log.h"
#include "engine/layout/Layout.h"
#include "launcher/Launcher.h"

#include <fmt/format.h>

namespace {

// Nothing refers to this object: it is there for its construction, which hands over the function
// that lists the screen.
const ListedScreens total{[](ScreenList& list) { list.add<TotalController>("TotalController"); }};

} // namespace

TotalController::TotalController()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("developer_login"));
    bindNodes(layout, {{"edit_username", edit_username}, {"lab_state", lab_state}, {"StartLogin", start_login}, {"StartTest", start_test}});
    edit_username->setText(preferences().text("username", "username7"));
    start_login->onTap([this] { login(); });
    functionCommon::tapOnReturn(*this, [this] { return start_login; });
    start_test->onTap([] {
        constexpr int firstSoldiers = 80000;
        barracksMgr().ProductTroop(firstSoldiers, 5, ProductionMode::PM_Resources);
    });
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    keep(gametop.GAMESTART.connect([this](std::int64_t playerid) { showReady(playerid); }));
    // For a running game GAMESTART has already been sent, so the id comes from PlayerMgr. Only in
    // this case does the back key remove the screen.
    if (gametop.getGameTopState() == "gaming") {
        showReady(playerMgr().GetPlayerid());
        keep(input().onBack([this] {
            remove();
            return true;
        }));
    }
    keep(cityMgr().addModuleEventListener([](const CityEvent& event) {
        logInfo("city event {}: {} {}", static_cast<int>(event.type), event.building.ObjectID, event.building.PrivateID);
    }));
}

void TotalController::showReady(std::int64_t playerid)
{
    lab_state->setText(fmt::format("Game Ready! PID:{}", playerid));
    start_test->setVisible(true);
}

void TotalController::login()
{
    const std::string name = edit_username->text();
    // An empty field leaves the stored name as it is, and that one is used below.
    if (!name.empty())
        preferences().set("username", name);
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    // The setting "testPort" must begin with a number, as std::stoi throws otherwise. Host and
    // account are both set before StartGame().
    gametop.SetServerPort(Launcher::setting("testHost", "127.0.0.1"), std::stoi(Launcher::setting("testPort", "12000")), 1);
    gametop.SetUserAccount(preferences().text("username", "username7"));
    gametop.StartGame();
}
