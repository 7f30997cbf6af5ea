#pragma once

#include "app/models/base/Svrconn.h"

// The hero trials as the host told them last.
class TrialsMgr {
public:
    explicit TrialsMgr(Svrconn& svrconn);
    void Refresh() {}

    bool isTooHard(int zone) const;  // lost, and the heroes are no stronger since
};
