#pragma once

#include "app/models/recharge/RechargeMgr.h"
#include "app/views/shop/GoodsWindow.h"

// One package by itself, with all that is in it. It closes when the package is no longer sold.
class RechargeCell final : public GoodsWindow {
public:
    explicit RechargeCell(const RechargeProduct& product, bool isGreeting = false);  // greeting: it came by itself, and other suggestions follow

    void closeWindow() override;

private:
    const bool isGreeting_;
};
