/*
 * Changes between the main scene and a battle scene, each time from the callback of the cloud
 * layer. Entering first notes in mainNews() whether the player came from the world map.
 */
#include "app/controllers/battle/BattleScenes.h"

#include "app/component/Screens.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/overlay/CloudLayer.h"

void enterBattle(std::string scene)
{
    const bool isOnWorldMap = gModuleMgr.sharedMgr<PlayerMgr>().getMainCityViewType() == MainCityViewType::kViewMap;
    mainNews().battleReturn = BattleReturn{.isOnWorldMap = isOnWorldMap};
    CloudLayer::show([scene = std::move(scene)] {
        // Has to happen before enterScene, while the old scene is still there.
        if (gNavigationController)
            gNavigationController->detachFromScene();
        screens().enterScene(scene);
    });
}

void leaveBattle()
{
    CloudLayer::show([] { screens().enterScene("MainScene"); });
}
