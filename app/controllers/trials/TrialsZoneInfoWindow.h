#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/ZoneChapter.pb.h"

// Who waits in a zone of the hero trials, what he guards and what the way there costs.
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

// What so many runs have brought: their sum first, then each.
class TrialsSweepRewardInfoWindow final : public WindowBase {
public:
    explicit TrialsSweepRewardInfoWindow(const tutorial::CalimRewardPB& sweep);
    void closeWindow() override;  // back to the zone

private:
    int zone_;
};
