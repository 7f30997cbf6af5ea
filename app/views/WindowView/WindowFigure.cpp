/*
 * Puts a picture or a given node above a window's frame, with a glow behind the frame. The three
 * show methods only prepare the figure and its measures; stand() removes the old pair, adds the
 * new one and works out the rise, which the window uses for its layout. The frame owns both nodes,
 * while this class keeps references to them.
 */
#include "app/views/WindowView/WindowFigure.h"

#include "app/views/widget/HeldPictures.h"

#include <utility>

struct WindowFigure::Stance {
    float below;  // how much of it lies below the frame's upper edge
    int order;    // behind the frame, or before it
    Size light;
    float lightAbove, strength;
};

namespace {

constexpr int behind = -1, before = 1;

// Children are switched off one by one as well, so that a button inside a given thing doesn't
// react either.
void leaveTouches(Node& node)
{
    node.setTouchable(false);
    for (const auto& child : node.children())
        leaveTouches(*child);
}

NodePtr<Image> pictureWithin(std::string_view name, Size room)
{
    auto picture = std::make_unique<Image>(name);
    picture->setKeepsShape(true);
    picture->setSize(room);
    return picture;
}

}

void WindowFigure::showPerson(std::string_view portrait)
{
    // Showing the same person again leaves the nodes as they are.
    if (portrait == portrait_)
        return;
    if (portrait.empty())
        return stand(nullptr, {});
    auto person = pictureWithin(portrait, {360, 300});
    person->setName("speaker");
    person->setTurns(true);
    stand(std::move(person), {.below = 92, .order = behind, .light = {520, 340}, .lightAbove = 230, .strength = 0.75f});
    // This has to follow stand(), which clears the name and the held pictures for every new
    // figure.
    portrait_ = portrait;
    pixels_ = holdPictures(portrait);
}

void WindowFigure::showThing(NodePtr<> thing, float side)
{
    thing->setSize({side, side});
    stand(std::move(thing), {.below = 4, .order = before, .light = {460, 320}, .lightAbove = 200, .strength = 0.55f});
}

void WindowFigure::showChest(std::string_view picture)
{
    stand(pictureWithin(picture, {200, 200}), {.below = 8, .order = before, .light = {460, 360}, .lightAbove = 260, .strength = 0.55f});
}

void WindowFigure::stand(NodePtr<> figure, const Stance& stance)
{
    for (const NodeRef<>& old : {figure_, light_})
        if (old)
            old->remove();
    portrait_.clear();
    pixels_.reset();
    rise_ = 0;
    if (!figure)
        return;
    auto light = std::make_unique<Image>("glow_gold");
    light->setBlend(Blend::Add);
    light->setOpacity(stance.strength);
    light->setSize(stance.light);
    light->setPlacement({.top = -stance.lightAbove, .middleX = true});
    // The reference is taken before the move, which leaves the pointer empty.
    light_ = *light;
    frame_->addChild(std::move(light), behind);

    leaveTouches(*figure);
    // What stands out above the edge: a thing 144 high with 4 below it rises by 140, so its top is
    // placed at -140.
    rise_ = figure->height() - stance.below;
    figure->setPlacement({.top = -rise_, .middleX = true});
    figure_ = *figure;
    frame_->addChild(std::move(figure), stance.order);
}

void WindowFigure::setVisible(bool isVisible)
{
    for (const NodeRef<>& part : {figure_, light_})
        if (part && part->isVisible() != isVisible)
            part->setVisible(isVisible);
}
