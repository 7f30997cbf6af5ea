/*
 * Makes moving figures of heroes and fits their still portraits into a given room. showHero3D
 * builds a figure and starts its actions, and letMove uses it to swap a portrait for a figure on a
 * tap. Which of the two is shown is not stored: a node named "moving" beside the portrait tells
 * it.
 */
#include "app/views/hero/HeroFigures.h"

#include "app/config/DescriptionLT.h"

#include <algorithm>
#include <memory>

namespace functionCommon {

namespace {

// Each action starts the next one when it ends, and the remainder leads back to the start: of 4
// actions, number 4 is again the first. The list must not be empty. It is shared because the
// callbacks outlive the call that made it.
void playNext(Figure& figure, const std::shared_ptr<const std::vector<std::string>>& actions, std::size_t next)
{
    const std::string& action = (*actions)[next % actions->size()];
    figure.playOnce(action, [&figure, actions, next] { playNext(figure, actions, next + 1); });
}

}

std::vector<std::string> getHero3DActionList(int objectID)
{
    switch (objectID) {
    case 10000:
    case 10028: return {"idle", "attack", "idle", "skillQ", "idle", "victory"};
    case 10020: return {"idle", "attack", "idle", "victory"};
    default: return {"idle", "attack", "idle", "skillQ", "idle", "skillR", "idle", "victory"};
    }
}

Figure* showHero3D(Node& parent, const ShownHero& hero)
{
    auto figure = std::make_unique<Figure>(DescriptionLT::GetIcon(hero.ObjectID, {.exttype = IconExt::noext}));
    // Leaving before addChild means that the parent gets no empty node.
    if (!figure->canDo("idle"))
        return nullptr;
    figure->setPosition(hero.pos);
    figure->setScale(hero.scale);
    const auto actions =
        std::make_shared<const std::vector<std::string>>(hero.actionList.empty() ? getHero3DActionList(hero.ObjectID) : hero.actionList);
    Figure& shown = parent.addChild(std::move(figure));
    if (hero.isOnlyOneAction)
        shown.play(actions->front());
    else
        playNext(shown, actions, 0);
    return &shown;
}

void letMove(Image& portrait, int hero, float foot, std::vector<std::string> actions)
{
    constexpr std::string_view stage = "moving";
    constexpr float usualScale = 3, heightOfFigure = 57;
    Node& place = *portrait.parent();
    const auto rest = [&place, &portrait, stage] {
        if (Node* const figure = place.find(stage))
            figure->remove();
        portrait.setOpacity(1);
    };
    // The same hero goes on moving while the page draws itself anew.
    if (const Node* const moving = place.find(stage); moving && !moving->find(std::to_string(hero)))
        rest();
    portrait.setSwallows(false);  // swipes go to whoever lies below
    portrait.onTap([=, &place, &portrait] {
        if (place.find(stage))
            return rest();
        Node& ground = place.add<Node>();
        ground.setName("moving");
        ground.setOrder(portrait.order());
        // The middle of the portrait, `foot` above its lower edge, goes through world coordinates
        // into those of the parent, where the figure is placed.
        ground.setPosition(place.convertToNode(portrait.convertToWorld({portrait.width() / 2, foot})));
        // A portrait 154 high with foot 40 leaves 114, and 114 / 57 gives scale 2. From 211
        // upwards the limit of 3 holds.
        const float scale = std::min(usualScale, (portrait.height() - foot) / heightOfFigure);
        if (Figure* const figure = showHero3D(ground, {.ObjectID = hero, .actionList = actions, .scale = scale}))
            figure->setName(std::to_string(hero));
        else
            return ground.remove();
        // Reached only with a figure in place, so a hero without one keeps his portrait visible.
        portrait.setOpacity(0);
    });
}

void showPortrait(Image& picture, int hero, Size room)
{
    picture.setPicture("portrait_" + std::to_string(hero));
    const Size whole = picture.frame()->size;
    const float scale = std::min(room.width / whole.width, room.height / whole.height);
    picture.setSize({whole.width * scale, whole.height * scale});
}

}
