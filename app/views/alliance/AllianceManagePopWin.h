#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/AllianceBasePB.pb.h"

// The menu about a member: write, give, raise or lower his rank, send him away. Whatever the player's own rank doesn't
// allow is grey.
class AllianceManagePopWin final : public WindowBase {
public:
    explicit AllianceManagePopWin(const tutorial::AllianceMemberPB& member);

private:
    void showActs();
    void changeRank(int post);
    void sendAway();

    const tutorial::AllianceMemberPB member_;
};
