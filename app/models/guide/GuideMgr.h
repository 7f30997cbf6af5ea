#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"

#include <set>
#include <vector>

namespace tutorial {
class StepStatePB;
}

struct GuideEvent {};  // some are finished now

// Lessons that the player has been through, as the host keeps them.
class GuideMgr final : public ModuleEvent<GuideEvent> {
public:
    explicit GuideMgr(Svrconn& svrconn);
    void Refresh();

    void InitGuide();
    bool GuideIsFinish(int guideID) const;  // also for one that doesn't exist
    bool isKnown(int guideID) const { return !hasCome_ || finished_.contains(guideID); }  // likewise one without lessons of its own
    void FinishGuideStep(const std::vector<int>& guides);

private:
    void take(const tutorial::StepStatePB& steps);

    std::set<int> finished_;
    bool hasCome_ = false;
    engine::Listener telling_;
};

GuideMgr& guideMgr();
