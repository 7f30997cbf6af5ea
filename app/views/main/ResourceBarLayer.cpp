/*
 * Shows what the player owns of five resources and keeps each figure current through a listener on
 * its goods count. Each entry ties a resource to its icon, label and button; a change restyles and
 * rewrites only that label. A tap flashes the icon and opens the resource's screen a moment later.
 */
#include "app/views/main/ResourceBarLayer.h"

#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/main/MainLayer.h"
#include "engine/base/Log.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <string>

using namespace std::chrono_literals;

namespace {

// Exists for its side effect: initialising it registers the class, so that layouts can name it.
const bool isKnownToLayouts = (addKind<ResourceBarLayer>("resources"), true);

// Farms bring nothing more then.
bool isFull(int resource)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const auto info = city ? BuildingLogic::GetResourceInfo(*city, resource) : BuildingLogic::ResourceInfo{};
    // A capacity of 0 is not full, although 0 >= 0 would say so.
    return info.TotalCapacity > 0 && info.TotalOwn >= info.TotalCapacity;
}

bool isArmyStarving()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city && BuildingLogic::foodLasts(*city);
}

} // namespace

ResourceBarLayer::ResourceBarLayer(MainLayer* host)
    : host_(host), counts_{{{objectCateID::FOOD}, {objectCateID::WOOD}, {objectCateID::STONE}, {objectCateID::ORE}, {objectCateID::SILVER}}}
{
    setPlacement({.left = 0, .right = 0});
    setHeight(addChild(loadLayout("resource_bar")).height());
    static constexpr std::string_view names[] = {"food", "wood", "stone", "ore", "silver"};
    // Paired by index, so the names must stand in the same order as the resources above.
    for (std::size_t i = 0; i < counts_.size(); ++i)
        bind(counts_[i], names[i]);
}

void ResourceBarLayer::bind(Count& count, std::string_view name)
{
    // "food" leads to ImageView_food, lab_food and Button_food; a new resource needs all three in
    // the layout.
    const std::string suffix{name};
    count.icon = &get("ImageView_" + suffix);
    count.label = &get<Label>("lab_" + suffix);
    get("Button_" + suffix).onTap([this, &count] { opening_ = openFlashing(*count.icon, {count.resource}, host_); });
    // The handlers hold a reference to this entry, so the entries must stay where they are as long
    // as the bar lives. The refresh after it fills the label before any change comes.
    keep(playerMgr().addObjectIDEventListener(count.resource, 0, [this, &count] { refresh(count); }));
    refresh(count);
}

void ResourceBarLayer::refresh(const Count& count)
{
    const std::int64_t owned = playerMgr().GetGoodsCount(count.resource);
    // Being short is tested before being full, so food can show as missing even while its stores
    // are full.
    const bool isShort = owned == 0 || (count.resource == objectCateID::FOOD && isArmyStarving());
    applyStyle(*count.label, isShort ? "label.resource.missing" : isFull(count.resource) ? "label.resource.full" : "label.resource");
    count.label->setText(functionCommon::convertNumberWithUnit(static_cast<double>(owned)));
}

Node* ResourceBarLayer::getResImg(int resource) const
{
    const auto found = std::ranges::find(counts_, resource, &Count::resource);
    if (found != counts_.end())
        return found->icon;
    // A resource outside the bar gives null, so callers have to check the result.
    logWarning("no resource {} in the resource bar", resource);
    return nullptr;
}

Listener openFlashing(Node& icon, ResourceWish wish, MainLayer* host)
{
    playEffect(icon, "highlight");
    // Runs after this function has returned, so it copies the wish and the pointer; the host must
    // still exist 200 ms later. With a host the screen opens on an emptied stack, without one it
    // goes on top of the present stack.
    return scheduler().after(200ms, [wish, host] {
        auto screen = MakerOf<ResourceWish, UIViewController>::make(wish);
        if (host)
            host->initNavigationController(std::move(screen));
        else
            gNavigationController->pushViewController(std::move(screen));
    });
}
