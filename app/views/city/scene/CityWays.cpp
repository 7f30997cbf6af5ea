/*
 * Writes ways: lists of node names that lead from the city's button to the one a task needs. The
 * TaskWay objects pair a class of task with a function that makes such a list. Ways to buildings
 * all pass through CityWays::to, which picks the plot with the help of isCovered and puts its
 * number into the names. Where a free plot is covered, openCovered sends a wish for it instead.
 */
#include "app/views/city/scene/CityWays.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/city/PlotLists.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityPlaces.h"
#include "app/util/Buildings.h"
#include "app/views/task/TaskWay.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <limits>

namespace {

const CityItem* city()
{
    return cityMgr().GetCurrentCityItem();
}

// At the edge of the land a plot lies under the buttons beside the city, however far it is turned.
bool isUnderButtons(const engine::Rect& plot, const engine::Node& root)
{
    constexpr float widthOfButtons = 96;
    const engine::Node* const land = root.find("changjing");
    // The distance is taken from the land's right edge, or from its left edge in right-to-left
    // layouts. With the land ending at 1000 and the plot at 930, 70 is less than 96 and the plot
    // counts as hidden. Without the land's node nothing does.
    return land && (engine::isRightToLeft() ? plot.x - land->worldBox().x : land->worldBox().right() - plot.right()) < widthOfButtons;
}

// The castle's towers hide half of what stands right behind them.
bool isBehindCastle(int tag)
{
    return plotNumber(tag) == 23 || plotNumber(tag) == 24;
}

// Signs hang over the plots behind their buildings, and a finger that means the plot would take them.
bool isCovered(int tag)
{
    // This needs only the number, so it holds even when the plot's node isn't in the tree; the
    // tests below then find nothing and the answer is false.
    if (isBehindCastle(tag))
        return true;
    const engine::Node& root = engine::screen().root();
    const engine::Node* const plot = root.find("btn_ground_" + std::to_string(plotNumber(tag)));
    if (plot && isUnderButtons(plot->worldBox(), root))
        return true;
    const engine::Node* const signs = root.find("signboards");
    return plot && signs && std::ranges::any_of(signs->children(), [box = plot->worldBox()](const engine::NodePtr<>& owner) {
               const engine::Node* const sign = owner->find("building_sign");
               return sign && sign->worldBox().meets(box);
           });
}

// What is short lies in the bag, or some are finished for nothing: then other buttons lead on.
Way raise(int kind, int level)
{
    kind = functionCommon::getBuildingType(kind);
    Way way{"ring/btn_upgrade"};
    // With no building of this kind below the level, the way leads to a new one instead: for a
    // kind 400, "cell_400" and then "new_400/btn_build". Making the way already sends the event,
    // so calling this is more than a question.
    if (!city() || !city()->GetBuildingLessThanLv(kind, level)) {
        gViewEvent.dispatchEvent(event_city_wants_building{kind});
        const std::string number = std::to_string(kind);
        way = {"cell_" + number, "new_" + number + "/btn_build"};  // no other that he has turned to
    }
    way.insert(way.end(), {"btn_getresource", "row_9*/btn_use", "panel_window/btn_use", "panel_bottom/btn_upgrade", "panel_bottom/lab_free"});
    return CityWays::to(kind, level, std::move(way));
}

// Two entries serve EVENT_LEVEL, this one and `studies`. The last function tells by the object
// which of them is meant, so the two must not accept the same ids.
const TaskWay levels(
    TaskClass::EVENT_LEVEL, [](const TaskTarget& target) { return raise(target.object, static_cast<int>(target.targetNum)); },
    [](int object) { return ItemLibClassify::GetCateIDOID(object) == objectCateID::BUILDING; });
const TaskWay counts{TaskClass::BUILDING_COUNT, [](const TaskTarget& target) { return raise(target.object, 0); }};

const TaskWay squatters(
    TaskClass::KILL_MONSTER,
    [](const TaskTarget& target) {
        return Way{"to_city/btn_home", "monster_" + std::to_string(target.object), "attack_monster_info/btn_attack", "battle_prepare_page/btn_march"};
    },
    [](int object) { return ItemLibClassify::GetCateIDOID(object) == objectCateID::CITYMONSTER; });

const TaskWay studies(
    TaskClass::EVENT_LEVEL,
    [](const TaskTarget& target) {
        return CityWays::into(Build_Cate::Build_Institute,
                              {"ring/btn_screen", "row_" + std::to_string(TechnologyLogic::GetTechnologyCate(target.object)) + "/btn_to",
                               "tech_" + std::to_string(target.object) + "/btn_tech", "btn_study", "panel_bottom/btn_upgrade"});
    },
    [](int object) { return TechnologyLT::GetTechnologyMaxLevel(object) > 0; });

} // namespace

Way CityWays::to(int kind, int level, Way more)
{
    const int place = plotNumber(CityPlaces::of(kind, level, isCovered));
    // No place was found, and the empty way says so.
    if (place == 0)
        return {};
    constexpr std::string_view ring = "ring/";
    Way way{"to_city/btn_home", "btn_ground_" + std::to_string(place)};
    for (std::string& name : more) {
        // A ring belongs to a plot, so its number goes in behind the prefix: for place 7
        // "ring/btn_upgrade" becomes "ring/plot_7/btn_upgrade". Other names stay as they are.
        if (name.starts_with(ring))
            name.insert(ring.size(), "plot_" + std::to_string(place) + '/');
        way.push_back(std::move(name));
    }
    return way;
}

Way CityWays::into(int kind, Way more)
{
    // The highest possible level is given as the limit, because here any level of the building
    // will do.
    return to(functionCommon::getBuildingType(kind), std::numeric_limits<int>::max(), std::move(more));
}

void CityWays::openCovered(int kind)
{
    kind = functionCommon::getBuildingType(kind);
    const int tag = CityPlaces::free(kind, isCovered);
    // The tag is tested again, as the search may have had only a covered plot to give. With no
    // free plot, or with one in plain sight, nothing is done.
    if (tag && isCovered(tag))
        functionCommon::openFor(NewBuildingWish{.isInner = CityPlaces::isInside(tag), .block = tag, .wanted = kind});
}
