#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"
#include "engine/widget/ListView.h"

// The shop for loyalty and medals, and the list of goods with which officers stock it.
class AllianceShopController final : public SimpleControllerBase {
public:
    enum Tab { Shop, Honour, Wishes };
    explicit AllianceShopController(int tab = Shop);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showTab(int tab);

    int tab_;
    TabBarThreeBtnLayer* tabs_ = nullptr;
    ListView* list = nullptr;
};
