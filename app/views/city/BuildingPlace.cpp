#include "app/views/city/BuildingPlace.h"

#include "app/config/city/BuildLT.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/city/CityMgr.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <utility>

using namespace std::chrono_literals;

namespace {

const bool isPlaceKnown = (addKind<BuildingPlace>("place"), true);

constexpr Size houseSize{270, 240};
constexpr std::array<Size, 3> castleSizes{{{400, 300}, {430, 343}, {476, 379}}};  // from level 1, 10 and 20
constexpr Size houseLight{420, 320}, castleLight{560, 380};
constexpr float middleOfHouse = 704;
constexpr float overRoof = 18;  // else a house would look cut by what lies above the scene
constexpr float objectSide = 132;

Size roomOf(int kind, int level)
{
    return plainKind(kind) == Build_Cate::Build_Castle ? castleSizes[std::size_t(std::clamp(level / 10, 0, 2))] : houseSize;
}

// No house is larger than its picture: beside those who stand there it would look coarse.
Size sizeOf(int kind, int level, const std::string& look)
{
    const Size room = roomOf(kind, level), own = pictures().frame(look).size;
    const float share = std::min({room.width / own.width, room.height / own.height, 1.0f});
    return {own.width * share, own.height * share};
}

void stand(Image& house, Size size, float foot)
{
    house.setSize(size);
    house.setPlacement({.top = foot - size.height, .middleX = true});
}

} // namespace

BuildingPlace::BuildingPlace()
{
    constexpr int behindPeople = -1;
    Node& layout = ground().addChild(loadLayout("building_place"), behindPeople);
    bindNodes(layout, {{"img_building", img_building}, {"img_next", img_next}, {"fires", fires}});
}

void BuildingPlace::show(int kind, int level, int next)
{
    const int plain = plainKind(kind);
    const bool isCastle = plain == Build_Cate::Build_Castle;
    const auto look = [kind](int lv) { return BuildLT::GetModelID(kind, std::max(lv, 1)) + "_large"; };
    setGround("place_" + std::to_string(plain));
    img_building->setPicture(look(level));
    img_building->setVisible(true);
    img_light->setSize(isCastle ? castleLight : houseLight);
    img_light->setPlacement({.atX = 320, .atY = middleOfHouse});
    img_light->setOpacity(0.8f);
    img_light->setVisible(next > 0);
    const std::string picture = next > level && look(next) != look(level) ? look(next) : "";
    alternate(picture);
    foot_ = middleOfHouse + roomOf(kind, 1).height / 2;
    size_ = sizeOf(kind, level, look(level));
    nextSize_ = picture.empty() ? size_ : sizeOf(kind, next, picture);
    fires->setVisible(!isCastle && plain != Build_Cate::Build_Wall);  // where guards stand
    invalidateLayout();
}

void BuildingPlace::show(ObjectId building)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const BuildingItem* const item = city ? city->GetBuilding(building) : nullptr;
    show(building.ObjectID, item ? item->lv() : 1);
}

// The new house appears over the old one, which then goes: where they differ, both would be seen.
void BuildingPlace::alternate(const std::string& next)
{
    if (next == next_)
        return;
    next_ = next;
    img_next->stopActions();
    img_building->stopActions();
    img_building->setOpacity(1);
    img_next->setOpacity(0);
    img_next->setVisible(!next.empty());
    if (next.empty())
        return;
    img_next->setPicture(next);
    img_next->run(forever(sequence(delay(1200ms), fadeIn(500ms), delay(1600ms), fadeTo(500ms, 0))));
    img_building->run(forever(sequence(delay(1700ms), fadeTo(200ms, 0), delay(1200ms), fadeTo(200ms, 1), delay(500ms))));
}

void BuildingPlace::showObject(int kind, int object)
{
    setGround("place_" + std::to_string(plainKind(kind)));
    fires->setVisible(true);
    if (object_)
        object_->remove();
    auto& icon = ground().add<ItemIcon>(object, objectSide);
    icon.closeTip();
    icon.setAmountVisible(false);
    icon.setPlacement({.top = middleOfHouse - objectSide / 2, .middleX = true});
    object_ = &icon;
    foot_ = middleOfHouse + objectSide / 2;
    size_ = nextSize_ = {objectSide, objectSide};
    invalidateLayout();
}

float BuildingPlace::lowest() const
{
    return foot_ > 0 ? 262 : Place::lowest();  // those who work before a house are seen whole
}

Place::Lines BuildingPlace::mustBeSeen() const
{
    if (foot_ == 0)
        return Place::mustBeSeen();
    return upper() > 0 ? Lines{upper(), foot_} : Lines{foot_ - nextSize_.height - overRoof, feet};
}

// All looks of a house stand on the same foot. In the lowest scenes it is smaller, so that it is seen whole.
void BuildingPlace::standThings(float seen, float covered)
{
    constexpr float smallest = 0.45f;
    const float share = object_ ? 1 : std::clamp((seen - covered - overRoof) / nextSize_.height, smallest, 1.0f);
    if (!object_) {
        stand(*img_building, {size_.width * share, size_.height * share}, foot_);
        stand(*img_next, {nextSize_.width * share, nextSize_.height * share}, foot_);
    }
    standing_ = nextSize_.height * share;
}

float BuildingPlace::firstSeen(float seen, float covered) const
{
    const float above = Place::firstSeen(seen, covered);
    if (upper() > 0)
        return foot_ > 0 ? std::min(above, foot_ + covered - seen) : above;
    if (!object_ && !img_building->isVisible())
        return above;
    return std::min(std::max(above, feet + covered - seen), foot_ - standing_ - overRoof);
}
