#pragma once

#include "app/constant/WholeDefineGuide.h"

#include <functional>

namespace engine {
class Node;
}

// What the game asks of the tutorial, and tells it. Until somebody leads the player, every guide is finished and none is
// under way. The tutorial's manager puts itself here with useGuide().
class Guide {
public:
    virtual ~Guide() = default;

    virtual bool GuideIsFinish(int /*guideID*/) const { return true; }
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
