#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

#include <cstdint>

// What celebrates stands under a waving banner: a new level, a reward, the end of a battle. Its class adds the rest, and
// closes it when the back key asks.
class PurpleFlagControllr : public Node {
public:
    PurpleFlagControllr();
    virtual void btnCloseCheck() {}
};

// "Power +120" beside the sign of power. It fades in and out, and ends by itself.
class PowerLabelChange final : public Node {
public:
    explicit PowerLabelChange(std::int64_t change);
};
