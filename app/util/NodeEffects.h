#pragma once

#include "engine/node/Action.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Small motions that screens share. Fading, scaling and moving are the engine's own actions, and an opacity holds for
// everything below a node anyway.
namespace functionCommon {

void runMoveAndBackAction(Node& node, Vec2 target, Seconds moveTime, Seconds pause = {}, std::function<void()> mid = {});
void runScaleAndBackAction(Node& node);  // a hop that leaves it a tenth larger

void addHighLightSprite(Node& widget, std::string_view picture);         // flashes up in the picture's shape
Image& addHighLightSpriteForever(Node& widget, std::string_view picture);  // stays lit, until it is removed

// After so many thirtieths of a second, unless the node goes before. Without one it waits in the scene.
void addFrameEndCallFunc(Node* owner, int frames, std::function<void()> call);

// Another colour for a button, by its picture: "button_gold", "button_slate_small".
void setButtonLook(Button& button, const std::string& picture);

// Pictures "name_01", "name_02"... again and again. Several of a kind don't step together.
Image& addEffect(Node& layer, const std::string& name, Vec2 position, float scale = 1);

std::vector<int> randomIndex(int count, int chosen = 0);  // different numbers from 1 to count; 0: all of them
int getPosDistance(Vec2 a, Vec2 b);

struct Direction {
    std::string_view name;  // up, down, right, right_up, right_down
    bool flip;              // to the left
};
Direction getDirectionOfTwoPoints(Vec2 from, Vec2 to);

}
