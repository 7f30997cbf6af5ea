/*
 * Registers three kinds of battle scene under their names. All share a base that starts the music,
 * adds the scene's layer, and on leaving stops the sounds and lets the battle pictures go. Only
 * BattleScene also handles a change of server, in two steps: an event starts the new game data,
 * and GAMEDATAREADY later leads to the main scene.
 */
#include "app/component/Screens.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/player/PlayerMgr.h"
#include "app/resmgr/ResLoadMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"

namespace {

// What all battles have in common: their music, ripples under the finger, and the battle itself.
class BattleSceneBase : public Node {
public:
    explicit BattleSceneBase(std::string_view name)
    {
        setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        functionCommon::addTouchEffect(*this);
        functionCommon::playBattleMusic();
        constexpr int layerTag = 100;
        addChild(app::makeSceneLayer(name)).setTag(layerTag);
        // The base serves every kind of battle, so it lets go of both groups, whichever one this
        // battle used.
        whenExited([] {
            functionCommon::stopAllDeffect();
            resLoadMgr().unloadTexture({TextureGroup::battleModuleRes, TextureGroup::battleModulePveRes});
        });
    }
};

// A hero battle of a trial or the arena. Whoever moves to another server out of it loads that server's data here.
class BattleScene final : public BattleSceneBase {
public:
    BattleScene() : BattleSceneBase("BattleScene")
    {
        keep(gViewEvent.addEventListener<event_cross_server_state_back>([] { crossServerSuccess(); }));
        keep(dataLoadMgr().GAMEDATAREADY.connect([] { reEnterMainScene(); }));
    }

private:
    // First step of the change. The clouds shown here stay until reEnterMainScene hides them.
    // GAMESTART is dispatched last, so whoever answers it finds the old data already released.
    static void crossServerSuccess()
    {
        screens().popToRootViewController();
        screens().showClouds();
        chatMgr().forgetAtNextStart();
        GameTop& gametop = gModuleMgr.getObject<GameTop>();
        gametop.ReleaseGlobalData();
        gametop.GAMESTART.dispatch(playerMgr().GetPlayerid());
    }

    // Second step, once the data is ready. The clouds go only after the main scene has been
    // entered.
    static void reEnterMainScene()
    {
        gModuleMgr.RequestMainSceneData();
        screens().enterScene("MainScene");
        screens().hideClouds();
    }
};

const app::SceneKind troops{"BattleModuleScene", [] { return std::make_unique<BattleSceneBase>("BattleModuleScene"); }};
const app::SceneKind heroes{"BattleScene", [] { return std::make_unique<BattleScene>(); }};
// Unlike the two kinds above, this one hides the clouds itself, after the scene has been built.
const app::SceneKind record("BattlePvePlayScene", [] {
    auto scene = std::make_unique<BattleSceneBase>("BattlePvePlayScene");
    screens().hideClouds();
    return scene;
});

} // namespace
