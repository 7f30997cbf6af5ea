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

constexpr float middle = 320;
constexpr float overRoof = 18;  // else a house would look cut by what lies above the scene
constexpr float objectSide = 132, footOfObject = 800;

struct Stand {
    Size room, light;
    float foot;
};
constexpr Stand house{{400, 300}, {520, 380}, 836}, castle{{360, 330}, {560, 420}, 850};

const Stand& standOf(int kind)
{
    return plainKind(kind) == Build_Cate::Build_Castle ? castle : house;
}

// No house is larger than its picture: beside those who stand there it would look coarse.
Size sizeOf(const Stand& stand, const std::string& look)
{
    const Size own = pictures().frame(look).size;
    const float share = std::min({stand.room.width / own.width, stand.room.height / own.height, 1.0f});
    return {own.width * share, own.height * share};
}

// Its own foot stands in the middle, or it would jump aside when its next look appears.
void put(Image& image, Size size, float foot)
{
    image.setSize(size);
    const float share = image.frame() ? size.width / image.frame()->size.width : 1;
    const float footOfPicture = image.frame() ? image.frame()->foot.x * share : 0;
    image.setPlacement({.left = middle - footOfPicture, .top = foot - size.height});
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
    const Stand& stand = standOf(kind);
    const auto look = [kind](int lv) { return BuildLT::GetModelID(kind, std::max(lv, 1)) + "_large"; };
    setGround("place_" + std::to_string(plainKind(kind)));
    img_building->setPicture(look(level));
    img_building->setVisible(true);
    const std::string picture = next > level && look(next) != look(level) ? look(next) : "";
    alternate(picture);
    isCastle_ = plainKind(kind) == Build_Cate::Build_Castle;
    foot_ = stand.foot;
    size_ = sizeOf(stand, look(level));
    nextSize_ = picture.empty() ? size_ : sizeOf(stand, picture);
    constexpr float whereItCanGrow = 0.8f, elsewhere = 0.5f;
    img_light->setSize(stand.light);
    img_light->setPlacement({.atX = middle, .atY = foot_ - size_.height / 2});
    img_light->setOpacity(next > 0 ? whereItCanGrow : elsewhere);
    img_light->setVisible(true);
    fires->setVisible(false);
    invalidateLayout();
}

void BuildingPlace::show(ObjectId building)
{
    const BuildingItem* const item = ownCity().GetBuilding(building);
    show(building.ObjectID, item ? item->lv() : 1);
}

// The new house appears over the old one, which then goes: where they differ, both would be seen. It stays, for who reads prices
// wants no house that changes all the time.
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
    img_next->run(sequence(delay(1200ms), fadeIn(500ms)));
    img_building->run(sequence(delay(1700ms), fadeTo(200ms, 0)));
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
    icon.setPlacement({.top = footOfObject - objectSide, .middleX = true});
    object_ = &icon;
    foot_ = footOfObject;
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

// In low scenes a house is smaller, so that those who work before it are seen whole. In the lowest it must be seen whole itself. Then
// only their heads would look over what lies below: it stands farther back, which hides them, and the castle's guards leave.
void BuildingPlace::standThings(float seen, float covered)
{
    constexpr float smallest = 0.62f, legs = 40, heads = 36;
    const float room = seen - covered - overRoof, beforeIt = feet - foot_;
    const bool areHidden = covered < beforeIt && room - beforeIt + legs < nextSize_.height * smallest;  // below words alone they are seen
    const bool isLowest = !object_ && !keepsSize() && upper() == 0 && areHidden;
    const float share =
        object_ || keepsSize() ? 1 : std::min(std::clamp((room - beforeIt) / nextSize_.height, smallest, 1.0f), room / nextSize_.height);
    standsAt_ = isLowest ? foot_ - heads : foot_;
    if (!object_) {
        put(*img_building, {size_.width * share, size_.height * share}, standsAt_);
        put(*img_next, {nextSize_.width * share, nextSize_.height * share}, standsAt_);
    }
    standing_ = nextSize_.height * share;
    if (isCastle_)
        setGround(isLowest ? "place_20000_idle" : "place_20000");
}

float BuildingPlace::firstSeen(float seen, float covered) const
{
    const float above = Place::firstSeen(seen, covered);
    if (upper() > 0)
        return foot_ > 0 ? std::min(above, foot_ + covered - seen) : above;
    if (!object_ && !img_building->isVisible())
        return above;
    return std::min(std::max(above, feet + covered - seen), standsAt_ - standing_ - overRoof);
}
