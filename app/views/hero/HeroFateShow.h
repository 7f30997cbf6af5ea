#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>

enum class HeroFate { Execution, Release, Revival };

// A hero's fate is shown over the dimmed screen, and nothing can be touched meanwhile: he falls, or goes his way.
class HeroFateShow final : public Node {
public:
    HeroFateShow(HeroFate fate, int hero, std::function<void()> then);
};

void showFateOf(int hero, HeroFate fate, std::function<void()> then);
