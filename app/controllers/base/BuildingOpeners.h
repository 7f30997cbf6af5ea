#pragma once

#include "app/constant/BuildCate.h"
#include "app/constant/ObjectId.h"
#include "app/controllers/base/UIViewController.h"

#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>

struct TaskRow;

// Ways that lead to a building, from wherever the player is.
namespace functionCommon {

// The screen of the building, or what its next level takes; a damaged one has another. One that can't be entered says why.
enum class BuildingPage { Own, FastUpgrade };
void openBuildingByOidPid(ObjectId building, BuildingPage page = BuildingPage::Own);
void openDamagedBuilding(ObjectId building);  // what ails it and what mending costs, also of a castle that goes on working
// The player's best building of the kind, of whatever people.
void openBuildingLayerByObjID(int kind, bool noBuildOpen = false);  // then a missing one is no news
void openBuildingFromToDoMgr(int kind, bool alsoParalysed = true);
void noBuildPopWindow(int kind);  // "You need this building first"

// Shows the highest building of the kind below the level, or a free place for one. From a list of missing resources it
// goes on to a quick upgrade.
void buildBuildingToLevel(int kind, int level, bool isFromResource = false);
void goToUpgrade(ObjectId building);                  // where it stands, and what its next level takes
void doBuildTask(int taskID, bool isUpdate = false);  // wherever the task can be done
void gotoWorldMap();                                  // to the own city

// Where the player touched the city last; screens that come back scroll there.
Vec2 getCurrentPostition();
void setCurrentPostition(Vec2 inCity);

}

using BuildingScreenMaker = std::function<std::unique_ptr<UIViewController>(ObjectId building)>;

// Conditions that show another screen than the building's own.
namespace instead_of_building {
enum InsteadOfBuilding : int { WhenParalysed, WhenSlowed, ForFastUpgrade, WhilePraying };
}
using instead_of_building::InsteadOfBuilding;

// The button that opens a building's screen, in the ring round the building: its picture, and the key of its text.
struct BuildingDoor {
    std::string_view icon, label;
};
// For a screen that opens at a tap on the building, or to which only tasks and lists lead.
inline constexpr BuildingDoor noDoor{};

// Beside a screen's class, in its .cpp: the kind of building that it shows. All peoples share it. The screen takes the
// building in its constructor or in setBuildingID.
//
//     const BuildingScreen markets{Build_Cate::Build_Market, building<MarketController>, {"icon_function_resource_help", "help"}};
//
// A maker may answer nothing: not now.
struct BuildingScreen {
    BuildingScreen(int kind, BuildingScreenMaker make, BuildingDoor door);
    BuildingScreen(InsteadOfBuilding condition, BuildingScreenMaker make);

    static const BuildingDoor* doorTo(int kind);  // nothing where none is in the ring
};

template <class Screen>
std::unique_ptr<UIViewController> building(ObjectId id)
{
    if constexpr (std::is_constructible_v<Screen, ObjectId>) {
        return std::make_unique<Screen>(id);
    } else {
        auto screen = std::make_unique<Screen>();
        screen->setBuildingID(id);
        return screen;
    }
}

// Likewise: where a task about an object of this category is done. Buildings and the city's monsters are known already.
struct TaskJump {
    TaskJump(int category, std::function<void(const TaskRow&)> go);
};
