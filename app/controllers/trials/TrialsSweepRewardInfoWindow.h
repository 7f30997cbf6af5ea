#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/ZoneChapter.pb.h"

// Rewards of so many runs: their sum first, then each.
class TrialsSweepRewardInfoWindow final : public WindowBase {
public:
    explicit TrialsSweepRewardInfoWindow(const tutorial::CalimRewardPB& sweep);
    void closeWindow() override;  // back to the zone

private:
    int zone_;
};
