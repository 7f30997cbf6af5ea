#pragma once

#include "app/constant/WholeDefineGuide.h"

#include <functional>
#include <string>
#include <vector>

namespace engine {
class Node;
}

// The names of what a player taps one after the other to get somewhere, as the layouts and their screens give them: "btn_x",
// "ring/btn_upgrade" for one below another, "field_357_*" for any of that name.
using Way = std::vector<std::string>;

// What the game asks of the tutorial, and tells it. Until somebody leads the player, every guide is finished and none is
// under way. The tutorial's manager puts itself here with useGuide().
class Guide {
public:
    virtual ~Guide() = default;

    virtual bool GuideIsFinish(int /*guideID*/) const { return true; }
    // Puts the hand at the furthest of these that a finger can reach, until the last is tapped. An empty way ends it.
    virtual void lead(Way /*way*/) {}
    virtual void advised(int /*task*/) {}  // the strip names it

    virtual int currentGuide() const { return 0; }  // the one at whose steps the player is, or 0
    virtual int currentStep() const { return 0; }

    virtual void StartGuide() {}  // the first that isn't finished
    virtual void StartGatherGuide() {}
    virtual void ReqCreateNewResource() {}  // a newcomer's field to gather from, beside the city
    virtual void finishStep(int /*guideID*/) {}
    virtual void ShowGuideDialogue(int /*guideID*/) {}

    // What a step points at. The step's own tap calls `tap`.
    virtual void SetGuideWidget(int /*guideID*/, int /*step*/, engine::Node& /*widget*/, std::function<void()> /*tap*/) {}

    // The hand that points at something until it is removed.
    virtual engine::Node& pointAt(engine::Node& target);

    bool isUnderWay(int guideID) const { return currentGuide() == guideID && currentStep() > 0; }
    // Windows that open by themselves would be in the way of the first lessons.
    bool letsWindowsPopUp() const;
};

Guide& guide();
void useGuide(Guide* guide);  // nullptr: none any more
