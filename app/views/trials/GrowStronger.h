#pragma once

#include "engine/using.h"

#include <functional>

// Five ways to grow stronger, for whoever has lost. Each leads there if somebody can make way for it.
class GrowStronger final : public Node {
public:
    explicit GrowStronger(std::function<void()> makeWay = {});
};
