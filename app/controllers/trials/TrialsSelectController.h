#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// Where fights are found that need no march: trials of troops and of heroes, and the arena.
class TrialsSelectController final : public SimpleControllerBase {
public:
    TrialsSelectController();

    void viewDidLoad() override;

private:
    void refresh();
    void enterTrials();
    void enterTrialsPVE();
    void enterArena();
};
