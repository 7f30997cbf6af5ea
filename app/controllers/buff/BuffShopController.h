#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// Every kind of bonus that a city can have, and what works now.
class BuffShopController final : public SimpleControllerBase {
public:
    BuffShopController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void refresh();

    ListView* list = nullptr;
};
