/*
 * Builds a bubble inside a bare point node and returns the point, so that callers place, hide or
 * remove both together. The scaling runs on the point too.
 */
#include "app/views/city/scene/CitySign.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

using namespace std::chrono_literals;

Node& addCitySign(Node& parent, const CitySign& sign)
{
    Node& point = parent.add<Node>();
    Node& bubble = point.addChild(loadLayout("building_sign"));
    if (!sign.picture.empty())
        bubble.get<Image>("img_icon").setPicture(sign.picture);
    auto& word = bubble.get<Label>("lab_word");
    word.setText(sign.text);
    // The layout's width is the least; a longer word widens it. A word 80 wide needs 98.
    bubble.setWidth(std::max(bubble.width(), word.width() + 18));
    point.setScale(0);
    if (sign.isQuiet) {
        constexpr float quietSize = 0.75f;
        point.run(scaleTo(200ms, quietSize));
        return point;
    }
    point.run(sequence(scaleTo(200ms, 1.15f), scaleTo(100ms, 1)));
    point.keep(scheduler().every(5s, [&point] {
        if (point.isRunning())  // while the map is shown, no action would end
            point.run(sequence(scaleTo(120ms, 1.12f), eased(ease::bounceOut, scaleTo(350ms, 1))));
    }));
    return point;
}
