#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// Lantern Days: who may dig how often, and where the treasure lies.
class RamadanActivityController final : public SimpleControllerBase {
public:
    RamadanActivityController();

    void viewDidLoad() override;
    void onEnter() override;
    void refreshViewdata() override;
    void btnMoreInfoCallback() override;  // what may lie there

private:
    void showTime();
    void go();
};
