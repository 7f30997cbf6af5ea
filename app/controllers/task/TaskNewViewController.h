#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"

// Everything that a player can earn by what he does: the main tasks, the achievements, and the powers that these open.
class TaskNewViewController final : public SimpleControllerBase {
public:
    enum Tab { Tasks, Achievements, Powers };
    explicit TaskNewViewController(int tab = Tasks);

private:
    void viewDidLoad() override;
    void showTab(int tab);
    void setTaskFinishedCount();

    TabBarThreeBtnLayer& tabs_;
    NodeRef<> page_;
    int tab_;
};
