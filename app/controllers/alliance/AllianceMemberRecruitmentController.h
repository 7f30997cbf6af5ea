#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/CheckBox.h"

// How new members find the alliance: the herald's call in the kingdom's chat, and the door, which the leader may leave open. Who
// only wants to see to the door gets nothing else.
class AllianceMemberRecruitmentController final : public SimpleControllerBase {
public:
    explicit AllianceMemberRecruitmentController(bool isDoor = false);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showTime();

    CheckBox* check_open = nullptr;
    bool isWaiting_ = false;  // for the next call
};
