#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// Gold for money: what ends soon, then what is always sold, and how far the player's recharge level is.
class FirstPayLayer final : public SimpleControllerBase {
public:
    FirstPayLayer();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showMonthlyVip();
};
