#pragma once

#include "engine/effect/Figure.h"
#include "engine/using.h"

#include <functional>

// An arrow, a stone or a spell on its way. It points where it flies, and is gone when it hits.
//
//     shoot(field, {.model = "Ranged_Arrow", .from = archer, .to = target, .height = 90}, [&] { target.play("hit"); });
struct Shot {
    std::string_view model;
    Vec2 from;
    Vec2 to;
    Seconds time{0.6};
    float height = 0;  // of the curve over the straight line
};
Figure& shoot(Node& field, const Shot& shot, std::function<void()> hit = {});
