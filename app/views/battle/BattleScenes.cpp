/*
 * Switches between the main scene and a battle scene behind the clouds. On the way in it first
 * notes in mainNews() whether the player came from the world map and which tile was in the centre,
 * then changes the scene in the callback that it gives to CloudLayer.
 */
#include "app/views/battle/BattleScenes.h"

#include "app/component/Screens.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/overlay/CloudLayer.h"

void enterBattle(std::string scene)
{
    const bool isOnWorldMap = playerMgr().getMainCityViewType() == MainCityViewType::kViewMap;
    BattleReturn back{.isOnWorldMap = isOnWorldMap};
    if (const auto& tile = worldMapMgr().centerPoint(); isOnWorldMap && tile)
        back.tile = tile->point();
    mainNews().battleReturn = std::move(back);
    CloudLayer::show([scene = std::move(scene)] {
        if (gNavigationController)
            gNavigationController->detachFromScene();
        screens().stopToasts();  // what the battle brought would tell its end
        screens().enterScene(scene);
    });
}

void leaveBattle(std::function<void()> then)
{
    CloudLayer::show([then = std::move(then)] {
        screens().enterScene("MainScene");
        // `then` is empty by default, and calling an empty std::function would throw.
        if (then)
            then();
    });
}
