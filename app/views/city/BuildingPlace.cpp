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
constexpr float feet = 940;  // of those who stand foremost
constexpr float lowScene = 385;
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
    Node& layout = addChild(loadLayout("building_place"));
    bindNodes(layout, {{"ground", ground_},
                       {"img_ground", img_ground},
                       {"img_building", img_building},
                       {"img_next", img_next},
                       {"img_light", img_light},
                       {"fires", fires},
                       {"people", people_},
                       {"img_shade", img_shade}});
    keep(screen().resized().connect([this] {
        if (list_ && strip_ > 0)
            leaveRoom(*list_.get(), wanted_, highest_);
        else if (list_)
            shareRoom(*list_.get(), wanted_, row_);
    }));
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
    auto& icon = ground_->add<ItemIcon>(object, objectSide);
    icon.closeTip();
    icon.setAmountVisible(false);
    icon.setPlacement({.top = middleOfHouse - objectSide / 2, .middleX = true});
    object_ = &icon;
    foot_ = middleOfHouse + objectSide / 2;
    size_ = nextSize_ = {objectSide, objectSide};
    invalidateLayout();
}

void BuildingPlace::setGround(std::string_view picture)
{
    img_ground->setPicture(picture);
}

void BuildingPlace::showPeople(std::vector<Person> people)
{
    if (people == shown_)
        return;
    people_->removeChildren();
    std::ranges::sort(people, {}, [](const Person& person) { return person.foot.y; });  // the nearest last
    for (const Person& person : people) {
        if (person.isThing) {
            constexpr float side = 38;
            auto& thing = people_->add<ItemIcon>(std::stoi(person.figure), side * person.scale);
            thing.setBkVisible(false);
            thing.closeTip();
            thing.setPlacement({.left = person.foot.x - thing.width() / 2, .top = person.foot.y - thing.height()});
            continue;
        }
        auto& figure = people_->add<Figure>(person.figure);
        figure.setScale(person.scale);
        figure.setPosition({person.foot.x, people_->height() - person.foot.y});
        figure.lookLeft(person.looksLeft);
        figure.play("stand");
    }
    shown_ = std::move(people);
}

void BuildingPlace::shareRoom(Node& list, float wanted, float row)
{
    list_ = list;
    wanted_ = wanted;
    row_ = row;
    const float display = screen().size().height;
    const float low = foot_ > 0 ? 262 : 210;  // those who work before a house are seen whole
    const float least = least_ > 0 ? least_ : display < 1050 ? low : display > 1300 ? 420 : 300;
    const float room = height() + list.height() - least;
    float given = std::clamp(wanted, 1.0f, std::max(room, 1.0f));
    if (given < wanted && row > 0) {
        constexpr float leastOfLast = 0.25f, mostOfLast = 0.75f;  // of the row at which it is cut
        const float rows = given / row - leastOfLast, whole = std::floor(rows);
        given = std::max((whole + leastOfLast + std::min(rows - whole, mostOfLast - leastOfLast)) * row, 1.0f);
    }
    list.setHeight(given);
}

void BuildingPlace::leaveRoom(Node& list, float needed, float highest)
{
    constexpr float leastInView = 130, highDisplay = 1300, more = 110;
    if (strip_ == 0)
        strip_ = height();
    list_ = list;
    wanted_ = needed;
    highest_ = highest;
    const float room = height() + list.height() - needed;
    const bool isSeen = room >= covered_ + leastInView;
    setHeight(isSeen ? std::min(room, highest + (screen().size().height > highDisplay ? more : 0)) : strip_);
    showParts(isSeen);
}

void BuildingPlace::beginBelow(float top, float heightOfRow, std::size_t rows)
{
    engine::Placement edges = *placement();
    edges.top = top + heightOfRow * static_cast<float>(rows);
    setPlacement(edges);
    setVisible(rows > 0);
    isBelowRows_ = true;
}

void BuildingPlace::showParts(bool areSeen)
{
    for (const char* const part : {"ground", "img_shade", "img_shade_top"})
        if (get(part).isVisible() != areSeen)
            get(part).setVisible(areSeen);
}

void BuildingPlace::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (std::string picture; attributes.read("picture", picture))
        setGround(picture);
    attributes.read("least", least_);
    attributes.read("covered", covered_);
    if (float depth = 0; attributes.read("depth", depth)) {
        ground_->setHeight(depth);
        img_ground->setHeight(depth);
        isHall_ = true;
    }
    attributes.read("shrinks", mayShrink_);
    attributes.read("lower", lower_);
    attributes.read("upper", upper_);
    invalidateLayout();
}

// Low scenes show all of it smaller, so that one sees who stands there, and high ones larger.
float BuildingPlace::scaleOfGround() const
{
    constexpr float largest = 1.12f, highScene = 860, withoutHouse = 560;
    const float smallest = width() / img_ground->width();
    if (!mayShrink_)
        return 1;
    if (isHall_)
        return std::clamp(height() * 1.2f / ground_->height(), smallest, 1.0f);
    if (height() > highScene)
        return std::min(height() / highScene, largest);
    const float first = upper_ > 0 ? upper_ : foot_ > 0 ? foot_ - nextSize_.height - overRoof : withoutHouse;
    const float last = upper_ > 0 ? foot_ : feet;
    return std::clamp((height() - covered_) / (last - first), smallest, 1.0f);
}

// All looks of a house stand on the same foot. In the lowest scenes it is smaller, so that it is seen whole.
float BuildingPlace::standHouse(float room)
{
    constexpr float smallest = 0.45f;
    const float share = std::clamp(room / nextSize_.height, smallest, 1.0f);
    if (!object_) {
        stand(*img_building, {size_.width * share, size_.height * share}, foot_);
        stand(*img_next, {nextSize_.width * share, nextSize_.height * share}, foot_);
    }
    return nextSize_.height * (object_ ? 1 : share);
}

void BuildingPlace::layOut()
{
    constexpr float leastBelowRows = 190;
    if (isBelowRows_)
        showParts(height() >= leastBelowRows);
    const float scale = scaleOfGround();
    const float seen = height() / scale, covered = covered_ / scale;
    const float middle = (ground_->height() - seen) / 2;
    float above = std::max(lower_ - seen, middle);
    if (upper_ > 0)
        above = std::min({above, upper_, foot_ > 0 ? foot_ + covered - seen : upper_});
    else if (object_ || img_building->isVisible())
        above = std::min(std::max(above, feet + covered - seen), foot_ - standHouse(seen - covered - overRoof) - overRoof);
    ground_->setScale(scale);
    ground_->setPlacement({.top = -above * scale, .middleX = true});
    img_shade->setHeight(height() < lowScene ? 70 : 110);
    Node::layOut();
}
