#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

#include <cstdint>

// Celebrations have a waving banner: a new level, a reward, the end of a battle. Each class adds the rest, and closes it
// when the back key asks. In the layout "feast" the banner hangs behind what is new.
class PurpleFlagControllr : public Node {
public:
    PurpleFlagControllr();
    virtual void btnCloseCheck() {}

protected:
    void onEnter() override;

private:
    Node* banner_;
};

// "Power +120" beside the sign of power. It fades in and out, and ends by itself.
class PowerLabelChange final : public Node {
public:
    explicit PowerLabelChange(std::int64_t change);
};
