/*
 * Finds the screen that belongs to a building and pushes it, or moves the view to the place where
 * something can be built or done. Screens and task targets are entered in tables by BuildingScreen
 * and TaskJump objects, and are looked up here by number. openBuildingByOidPid goes through the
 * building's conditions in a fixed order and hands the choice to show. Callers that know just a
 * kind come through openBest, which first picks one building. Moves within the city are sent out
 * as gViewEvent events.
 */
#include "app/controllers/base/BuildingOpeners.h"

#include "app/component/events/CityEvents.h"
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/StateDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/util/Buildings.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "engine/base/Enrol.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

#include <map>
#include <stdexcept>
#include <utility>

namespace functionCommon {

namespace {

std::map<int, BuildingScreenMaker>& makers()
{
    // Created at the first call, since the objects that enrol screens may be constructed in other
    // source files before this one's globals. The two tables below work the same way.
    static std::map<int, BuildingScreenMaker> all;
    return all;
}

std::map<int, BuildingDoor>& doors()
{
    static std::map<int, BuildingDoor> all;
    return all;
}

std::map<int, std::function<void(const TaskRow&)>>& taskJumps()
{
    static std::map<int, std::function<void(const TaskRow&)>> all;
    return all;
}

Vec2 lastTouched;

bool isBuilding(int kind)
{
    const bool is = BuildLT::GetBuildingMaxLevel(kind) > 0;
    if (!is)
        logWarning("{} is no building", kind);
    return is;
}

// False means that the maker declined, so the caller can try the next screen. A key without a
// maker is an error in the program and throws.
bool show(int key, ObjectId building)
{
    const auto* const make = lookUp(makers(), key);
    if (!make)
        throw std::logic_error(DescriptionLT::GetName(key) + " has no BuildingScreen");
    auto screen = (*make)(building);
    if (!screen)
        return false;
    gNavigationController->pushViewController(std::move(screen));
    return true;
}

void showTip(const std::string& title, const std::string& content)
{
    openWindow<SimpleTipWindow>({.title = title, .content = content});
}

void goToBuildingOf(const TaskRow& task, bool isUpdate)
{
    // BuildID must be set; doBuildTask has checked that before it comes here.
    buildBuildingToLevel(*task.BuildID, task.Lv, isUpdate);
}

void goToMonster(int monster)
{
    gViewEvent.dispatchEvent(event_city_move_to_panelpos{monster});
}

void openBest(int kind, bool alsoParalysed, bool isQuiet)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!isBuilding(kind) || !city)
        return;
    // A building under reconstruction gets a tip. One of level 0 opens only for a quiet caller,
    // and where there is none, only a caller that isn't quiet gets the popup.
    const CityItem::ToOpen best = city->GetBuildingLevelWithoutRebuilding(getBuildingType(kind), alsoParalysed);
    if (best.isRebuilding)
        showTip(textOf("tip_default_title"), textOf("rebuilding_content", {{"name", DescriptionLT::GetName(best.building.ObjectID)}}));
    else if (best.level > 0 || (isQuiet && best.building))
        openBuildingByOidPid(best.building);
    else if (!isQuiet)
        noBuildPopWindow(kind);
}

}

void openBuildingByOidPid(ObjectId building, BuildingPage page)
{
    const int kind = building.ObjectID;
    const BuildingItem* const item = ownCity().GetBuilding(building);
    if (!gNavigationController || !item)
        return;
    // Played before the conditions are tested, so a locked building is heard as well.
    playSoundDeffect(std::to_string(plainKind(kind)));
    if (item->blockState() == BlockState::BuildingLock) {
        showTip(DescriptionLT::GetName(kind), textOf("tip_errdefine_3009"));
        return;
    }
    // The screen for a condition may decline; then the tests below go on, down to the building's
    // own screen.
    if (item->isParalysed() && show(InsteadOfBuilding::WhenParalysed, building))
        return;
    // The castle is left out here, so it opens as usual while slowed; openDamagedBuilding is the
    // way to its repair screen.
    if (item->isSlowed() && !Build_Cate::isCastle(kind) && show(InsteadOfBuilding::WhenSlowed, building))
        return;
    if (page == BuildingPage::FastUpgrade) {
        // An upgrade that is already running can't be started again, so the screen that shortens
        // its countdown opens instead.
        if (isRunning(item->timeInfo()))  // it is on its way already
            return openFor(SpeedUpWish{.timeInfo = item->timeInfo(),
                                       .cateid = objectCateID::SEEP_UP_ITEM,
                                       .title = QueueLogic::speedTitle(QueueType(item->timeInfo()->queuecate())),
                                       .owner = building});
        if (show(InsteadOfBuilding::ForFastUpgrade, building))
            return;
    }
    if (kind == Build_Cate::Build_Pray && show(InsteadOfBuilding::WhilePraying, building))
        return;
    // plainKind makes all peoples share one entry; doorTo looks up its table in the same way.
    show(plainKind(kind), building);
}

void openDamagedBuilding(ObjectId building)
{
    const BuildingItem* const item = ownCity().GetBuilding(building);
    // Unlike the usual way this makes no exception for the castle. A building that isn't slowed,
    // or whose repair screen declines, opens as usual.
    if (!item || !item->isSlowed() || !show(InsteadOfBuilding::WhenSlowed, building))
        openBuildingByOidPid(building);
}

void openBuildingLayerByObjID(int kind, bool noBuildOpen)
{
    openBest(kind, true, noBuildOpen);
}

void openBuildingFromToDoMgr(int kind, bool alsoParalysed)
{
    openBest(kind, alsoParalysed, false);
}

void noBuildPopWindow(int kind)
{
    // In front of whatever has led there, also of a battle's end.
    ErrHandle::PopupTip({.content = textOf("no_building_content", {{"name", DescriptionLT::GetName(kind)}})});
}

void goToUpgrade(ObjectId building)
{
    gViewEvent.dispatchEvent(event_city_move_to_buildpos{.buildingID = building, .ObjID = building.ObjectID, .isFromResource = true});
}

void buildBuildingToLevel(int kind, int level, bool isFromResource)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!isBuilding(kind) || !city)
        return;
    // Comes after the test above, so the warning names the kind that the caller asked for.
    kind = getBuildingType(kind);
    // A building below the level goes before a free place: with level 5 wanted and one standing at
    // 3, the view moves to that one.
    if (const BuildingItem* const lower = city->GetBuildingLessThanLv(kind, level))
        return gViewEvent.dispatchEvent(event_city_move_to_buildpos{lower->id(), lower->id().ObjectID, isFromResource});
    // The kind is captured by value, as the event from the world map takes this function along and
    // may run it after the return.
    const auto showPlace = [kind] { gViewEvent.dispatchEvent(event_city_move_to_empty_block{kind < Build_Cate::Build_Farm, kind}); };
    if (gNavigationController && gNavigationController->mainLayer && gNavigationController->mainLayer->isWorldMap())
        gViewEvent.dispatchEvent(event_back_to_inner_city{showPlace});
    else
        showPlace();
}

void doBuildTask(int taskID, bool isUpdate)
{
    const TaskRow* const task = TaskLT::GetTaskByTaskID(taskID);
    if (!task) {
        logWarning("there is no task {}", taskID);
        return;
    }
    if (!task->BuildID) {
        // A task without a target gives object 0.
        const int object = task->Target.empty() ? 0 : task->Target.front().object;
        if (ItemLibClassify::GetCateIDOID(object) == objectCateID::CITYMONSTER)
            goToMonster(object);
        else
            gotoWorldMap();
        return;
    }
    const int category = ItemLibClassify::GetCateIDOID(*task->BuildID);
    // at throws for a category that nobody has enrolled, so each category of tasks other than
    // buildings needs its TaskJump.
    if (category == objectCateID::BUILDING)
        goToBuildingOf(*task, isUpdate);
    else
        taskJumps().at(category)(*task);
}

void gotoWorldMap()
{
    const auto own = otherMgr().getCityPoint(playerMgr().GetPlayerid());
    // Without a known city the event goes out with no point.
    gViewEvent.dispatchEvent(event_tiaozhuang_world_change{own ? std::optional(own->point) : std::nullopt});
    // Below this level of the castle the open screens stay where they are.
    if (getMainCityLv() >= CastleLevel::opensWorldMap)
        popToMain();
}

Vec2 getCurrentPostition()
{
    return lastTouched;
}

void setCurrentPostition(Vec2 inCity)
{
    lastTouched = inCity;
}

}

BuildingScreen::BuildingScreen(int kind, BuildingScreenMaker make, BuildingDoor door)
{
    enrol(functionCommon::makers(), kind, std::move(make), "screens");
    // noDoor has no icon and isn't entered, so doorTo answers null for such a kind.
    if (!door.icon.empty())
        enrol(functionCommon::doors(), kind, door, "doors");
}

// Conditions share the table with the kinds of buildings. They take the keys 0 to 3, so no
// building kind may use these numbers.
BuildingScreen::BuildingScreen(InsteadOfBuilding condition, BuildingScreenMaker make) : BuildingScreen(condition, std::move(make), noDoor) {}

const BuildingDoor* BuildingScreen::doorTo(int kind)
{
    return lookUp(functionCommon::doors(), plainKind(kind));
}

TaskJump::TaskJump(int category, std::function<void(const TaskRow&)> go)
{
    enrol(functionCommon::taskJumps(), category, std::move(go), "ways to tasks");
}
