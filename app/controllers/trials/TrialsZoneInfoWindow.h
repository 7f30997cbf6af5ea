#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/ZoneChapter.pb.h"

// A zone of the hero trials: who waits there, what he guards and what the way there costs.
class TrialsZoneInfoWindow final : public WindowBase {
public:
    explicit TrialsZoneInfoWindow(int zone);

private:
    void refresh();
    void showFoes();
    void attack();
    void sweep();
    bool mayStart();  // else the player is offered what is missing

    int zone_;
    Label* lab_limit;
    Button *btn_sweep, *btn_attack, *btn_plus;
};

// Rewards of so many runs: their sum first, then each.
class TrialsSweepRewardInfoWindow final : public WindowBase {
public:
    explicit TrialsSweepRewardInfoWindow(const tutorial::CalimRewardPB& sweep);
    void closeWindow() override;  // back to the zone

private:
    int zone_;
};
