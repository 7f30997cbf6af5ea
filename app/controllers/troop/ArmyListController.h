#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// The player's armies outside of the city: where they are, how long that lasts, and what can be ordered.
class ArmyListController final : public SimpleControllerBase {
public:
    ArmyListController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void refresh();

    ListView* list = nullptr;
};
