#pragma once

#include "engine/effect/Figure.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <string>
#include <vector>

// Heroes and monsters that show what they can do.
namespace functionCommon {

std::vector<std::string> getHero3DActionList(int objectID = 0);

struct ShownHero {
    int ObjectID = 10000;
    Vec2 pos{};                             // of its foot
    std::vector<std::string> actionList{};  // one after the other, without end; its own if empty
    float scale = 1;
    bool isOnlyOneAction = false;           // the first of them, again and again
};
// Nothing for an object without a figure.
Figure* showHero3D(Node& parent, const ShownHero& hero);

// A tap on his picture puts his figure in its place, and the next one brings the picture back. Who has no figure keeps it.
// `foot` is how far above the lower edge of the picture he stands: more where something lies over it.
// With hero 0 nobody is left.
void letMove(Image& portrait, int hero, float foot = 40, std::vector<std::string> actions = {});

// The hero's large picture, as large as the room allows. Where it stands is its owner's.
void showPortrait(Image& picture, int hero, Size room);

}
