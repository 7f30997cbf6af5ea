#include "app/views/city/BuildingPlace.h"

#include "app/config/city/BuildLT.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/city/CityMgr.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <string>
#include <utility>

namespace {

const bool isPlaceKnown = (addKind<BuildingPlace>("place"), true);

constexpr Size houseSize{270, 240};
constexpr Size castleSize{400, 300};
constexpr float middleOfHouse = 704;
constexpr float lowScene = 385;

} // namespace

BuildingPlace::BuildingPlace()
{
    Node& layout = addChild(loadLayout("building_place"));
    bindNodes(layout, {{"ground", ground_},
                       {"img_ground", img_ground},
                       {"img_building", img_building},
                       {"fires", fires},
                       {"people", people_},
                       {"img_shade", img_shade}});
    keep(screen().resized().connect([this] {
        if (list_)
            shareRoom(*list_.get(), wanted_);
    }));
}

void BuildingPlace::show(int kind, int level)
{
    const int plain = plainKind(kind);
    const bool isCastle = plain == Build_Cate::Build_Castle;
    setGround("place_" + std::to_string(plain));
    img_building->setPicture(BuildLT::GetModelID(kind, std::max(level, 1)) + "_large");
    img_building->setSize(isCastle ? castleSize : houseSize);
    img_building->setVisible(true);
    fires->setVisible(!isCastle && plain != Build_Cate::Build_Wall);  // where guards stand
    invalidateLayout();
}

void BuildingPlace::show(ObjectId building)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const BuildingItem* const item = city ? city->GetBuilding(building) : nullptr;
    show(building.ObjectID, item ? item->lv() : 1);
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
        auto& figure = people_->add<Figure>(person.figure);
        figure.setScale(person.scale);
        figure.setPosition({person.foot.x, people_->height() - person.foot.y});
        figure.lookLeft(person.looksLeft);
        figure.play("stand");
    }
    shown_ = std::move(people);
}

void BuildingPlace::shareRoom(Node& list, float wanted)
{
    list_ = list;
    wanted_ = wanted;
    const float display = screen().size().height;
    const float least = display < 1050 ? 210 : display > 1300 ? 420 : 300;
    const float room = height() + list.height() - least;
    list.setHeight(std::clamp(wanted, 1.0f, std::max(room, 1.0f)));
}

void BuildingPlace::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (std::string picture; attributes.read("picture", picture))
        setGround(picture);
    attributes.read("lower", lower_);
    attributes.read("upper", upper_);
    invalidateLayout();
}

void BuildingPlace::layOut()
{
    const float middle = (ground_->height() - height()) / 2;
    float above = std::max(lower_ - height(), middle);
    if (upper_ > 0)
        above = std::min(above, upper_);
    else if (img_building->isVisible())
        above = std::min(above, middleOfHouse - img_building->height() / 2);
    ground_->setPlacement({.top = -above, .middleX = true});
    img_shade->setHeight(height() < lowScene ? 70 : 110);
    Node::layOut();
}
