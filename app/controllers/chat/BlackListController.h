#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// Blocked players, whom the player doesn't want to hear, and the way back.
class BlackListController final : public SimpleControllerBase {
public:
    BlackListController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    ListView* list = nullptr;
};
