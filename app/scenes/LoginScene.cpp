/*
 * Registers the login scene and the scene for a return to the foreground, each with its layer
 * under the same name. Building the login scene first pops the open screens and starts its music.
 */
#include "app/component/Screens.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/resmgr/ResLoadMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Sounds.h"
#include "app/views/login/EnterForegroundLayer.h"
#include "app/views/login/LoginLayer.h"

namespace {

const app::SceneKind login("LoginScene", [] {
    screens().popToRootViewController();
    functionCommon::playBackgroudMusic();
    auto scene = app::makeSceneLayer("LoginScene");
    // The login pictures are needed nowhere else in the groups, so they go with the scene.
    scene->whenExited([] { resLoadMgr().unloadTexture({TextureGroup::login}); });
    return scene;
});
const app::SceneLayer loginLayer{"LoginScene", [] { return std::make_unique<LoginLayer>(); }};

// Its clouds cover everything but what has to be answered.
const app::SceneKind foreground{"EnterForegroundScene", [] { return app::makeSceneLayer("EnterForegroundScene"); }};
const app::SceneLayer foregroundLayer{"EnterForegroundScene", [] { return std::make_unique<EnterForegroundLayer>(); }};

} // namespace
