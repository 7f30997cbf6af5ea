#pragma once

#include "app/constant/ObjectId.h"
#include "engine/node/Node.h"
#include "engine/using.h"

// Heads a screen about the next level of a building: how long it takes, and the ways to begin. While goods are missing,
// only gold does it.
class UpgradeTitleLayer final : public Node {
public:
    explicit UpgradeTitleLayer(ObjectId building);

private:
    void refresh();

    ObjectId building_;
};
