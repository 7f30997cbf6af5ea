/*
 * Shows a part of a tall picture as a scene and divides the height of a column between that scene
 * and a list. Callers choose shareRoom, where the list gets a height and the scene keeps the rest,
 * or leaveRoom, where the scene gets a height or shrinks back to its strip. Both remember their
 * arguments, so a change of the screen's size can repeat the division. In layOut the height
 * decides the scale, the scale decides which line of the picture lies on the upper edge, and the
 * ground is moved to match.
 */
#include "app/views/widget/Place.h"

#include "app/views/widget/HeldPictures.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// Registers the kind while statics are initialised, so that "people" is known when a Place later
// loads its layout.
const bool arePeopleKnown = (addKind<People>("people"), true);

constexpr float lowScene = 385;
constexpr Color dusk = Color::hex(0x9EA6BA);

} // namespace

Place::Place()
{
    Node& layout = addChild(loadLayout("place"));
    bindNodes(layout, {{"ground", ground_}, {"img_ground", img_ground}, {"img_light", img_light}, {"people", people_}, {"img_shade", img_shade}});
    // A strip_ above zero tells that leaveRoom was used last or earlier, so that way is repeated;
    // otherwise it is shareRoom. Nothing happens while there is no list, or once it is gone.
    keep(screen().resized().connect([this] {
        if (list_ && strip_ > 0)
            leaveRoom(*list_.get(), wanted_, highest_);
        else if (list_)
            shareRoom(*list_.get(), wanted_, row_);
    }));
}

void Place::setGround(std::string_view picture)
{
    if (picture == picture_)
        return;
    picture_ = picture;
    // The handle is kept as long as this picture is shown; assigning a new one lets the former go.
    pixels_ = holdPictures(picture);
    img_ground->setPicture(picture);
}

void Place::setLower(float line)
{
    lower_ = line;
    invalidateLayout();
}

void Place::setUpper(float line)
{
    upper_ = line;
    invalidateLayout();
}

// This can turn the light on but not off: with false its visibility stays as it was.
void Place::setDusk(bool hasLight)
{
    img_ground->setTint(dusk);
    if (hasLight)
        img_light->setVisible(true);
}

// Both heights together are the room there is. With a scene of 500, a list of 400 and a least of
// 300, the list may get up to 600.
void Place::shareRoom(Node& list, float wanted, float row)
{
    list_ = list;
    wanted_ = wanted;
    row_ = row;
    const float display = screen().size().height;
    const float least = least_ > 0 ? least_ : display < 1050 ? lowest() : display > 1300 ? 420 : 300;
    const float room = height() + list.height() - least;
    float given = std::clamp(wanted, 1.0f, std::max(room, 1.0f));
    // A list that is cut ends between a quarter and three quarters into a row. With rows of 100,
    // 590 gives rows 5.65 and whole 5, the rest is limited to 0.5, and the list gets 575; 640 lies
    // within the range and stays. The outer max keeps the height at 1 or more when not even a
    // quarter of a row fits.
    if (given < wanted && row > 0) {
        constexpr float leastOfLast = 0.25f, mostOfLast = 0.75f;  // of the row at which it is cut
        const float rows = given / row - leastOfLast, whole = std::floor(rows);
        given = std::max((whole + leastOfLast + std::min(rows - whole, mostOfLast - leastOfLast)) * row, 1.0f);
    }
    list.setHeight(given);
}

void Place::leaveRoom(Node& list, float needed, float highest)
{
    constexpr float leastInView = 130, highDisplay = 1300, more = 110;
    // Taken on the first call, before the picture changes the height; later calls must not
    // overwrite it with the height of the open scene.
    if (strip_ == 0)
        strip_ = height();
    list_ = list;
    wanted_ = needed;
    highest_ = highest;
    // With a scene of 100, a list of 700 and 500 needed, the room is 300. That is enough if
    // nothing is covered, and the scene becomes 290 where highest is 290 and the display isn't a
    // high one.
    const float room = height() + list.height() - needed;
    const bool isSeen = room >= covered_ + leastInView;
    setHeight(isSeen ? std::min(room, highest + (screen().size().height > highDisplay ? more : 0)) : strip_);
    showParts(isSeen);
}

void Place::beginBelow(float top, float heightOfRow, std::size_t rows)
{
    // Copies the placement to change its top edge alone, so the node must already have one. A top
    // of 120 and three rows of 90 put the edge at 390.
    engine::Placement edges = *placement();
    edges.top = top + heightOfRow * static_cast<float>(rows);
    setPlacement(edges);
    setVisible(rows > 0);
    isBelowRows_ = true;
    setDusk(false);
}

void Place::showParts(bool areSeen)
{
    // Parts are touched only on a change, as layOut may call this on each pass.
    for (const char* const part : {"ground", "img_shade", "img_shade_top"})
        if (get(part).isVisible() != areSeen)
            get(part).setVisible(areSeen);
}

void Place::apply(const Attributes& attributes)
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
float Place::scaleOfGround(float height) const
{
    constexpr float largest = 1.12f, highScene = 860;
    const float smallest = width() / img_ground->width();
    if (!mayShrink_)
        return 1;
    if (isHall_)
        return std::clamp(height * 1.2f / ground_->height(), smallest, 1.0f);
    if (height > highScene)
        return std::min(height / highScene, largest);
    const auto [first, last] = mustBeSeen();
    return std::clamp((height - covered_) / (last - first), smallest, 1.0f);
}

Place::Lines Place::mustBeSeen() const
{
    constexpr float behindThem = 560;
    return {upper_ > 0 ? upper_ : behindThem, feet};
}

float Place::firstSeen(float seen, float /*covered*/) const
{
    const float above = std::max(lower_ - seen, (ground_->height() - seen) / 2);
    return upper_ > 0 ? std::min(above, upper_) : above;
}

float Place::lowest() const
{
    return 210;
}

float Place::depthOf(float line, float height) const
{
    const float scale = scaleOfGround(height);
    return (line - firstSeen(height / scale, covered_ / scale)) * scale;
}

void Place::layOut()
{
    constexpr float leastBelowRows = 190;
    if (isBelowRows_)
        showParts(height() >= leastBelowRows);
    const float scale = scaleOfGround(height());
    // Both values are in the picture's units, so whatever stands on the ground is scaled along
    // with it.
    standThings(height() / scale, covered_ / scale);
    ground_->setScale(scale);
    ground_->setPlacement({.top = depthOf(0, height()), .middleX = true});
    img_shade->setHeight(height() < lowScene ? 70 : 110);
    // Comes last, so that the children are laid out with the sizes and placements set above.
    Node::layOut();
}
