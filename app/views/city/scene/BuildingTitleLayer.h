#pragma once

#include "app/constant/ObjectId.h"
#include "app/models/time/TimeInfo.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <string>

// Heads a screen that has no yard: the building with its level, the way to the next one, and the countdown while the
// builders are at work.
class BuildingTitleLayer final : public Node {
public:
    explicit BuildingTitleLayer(ObjectId building);

private:
    void refresh();
    void showCountdown(const TimeInfoPtr& time, const std::string& tip);

    ObjectId building_;
};
