/*
 * Turns numbers from items, rewards and buttons into jumps to a feature. openModuleById() first
 * sorts out kinds of buildings by their range, then chooses among the modules, most of which go
 * through openAlone(). RevengeShopPopControl() stands apart and reports which shops are worth a
 * visit.
 */
#include "app/controllers/base/ModuleOpeners.h"

#include "app/component/Screens.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/city/CityMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Windows.h"
#include "engine/base/Log.h"

namespace {

constexpr IdRange modules{0, 999};
constexpr IdRange buildings{10000, 29999};

// The open screens are left first, so the new one stands directly on the main screen and not on
// top of whatever led here.
void openAlone(std::string_view screen)
{
    functionCommon::popToMain();
    functionCommon::openListed(screen);
}

}

void generalUtil::jumpToAlliance()
{
    openAlone(ownAlliance::id() != 0 ? "AllianceViewController" : "AllianceCreateController");
}

void generalUtil::openModuleById(int module)
{
    if (buildings.contains(module))
        return functionCommon::openBuildingLayerByObjID(module);
    // A number outside both ranges is dropped silently, while an unknown one among the modules
    // leaves a warning in the log.
    if (!modules.contains(module))
        return;
    switch (module) {
    case moduleID::module_world:
        // The lower bar knows whether the gate is open; until then the page stays.
        if (const auto home = worldMapMgr().GetCurrentCityPoint(); home && gNavigationController)
            gNavigationController->gotoWorldMapPos(*home);
        return;
    case moduleID::module_alliance: return jumpToAlliance();
    case moduleID::module_recharge: functionCommon::popToMain(); return screens().openRecharge();
    case moduleID::module_hero: return openAlone("HeroViewController");
    case moduleID::module_task: return openAlone("TaskNewViewController");
    case moduleID::module_talk: return openAlone("ChatController");
    default: engine::logWarning("no feature has the number {}", module);
    }
}

void functionCommon::RevengeShopPopControl(const std::function<void(int todoCate)>& suggest)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city || !city->IsBuildingExist(Build_Cate::Build_GoblinShop))
        return;  // he has no table to sit at
    constexpr int firstTodoCate = 10;
    constexpr int timeToBuy = 10;  // seconds
    int todoCate = firstTodoCate;
    const auto& shops = shopMgr();
    for (const int shop : ShopMgr::getRevengeShopidList()) {
        if (shops.GetShopOpen(shop) && shops.GetShopItemLimitnum(shop) && shops.GetShopOpenLastTime(shop) > timeToBuy)
            suggest(todoCate);
        // Counts on for shops that are skipped too, since the kind belongs to the position in the
        // list: if the second of three is closed, the calls are 10 and 12.
        ++todoCate;
    }
}
