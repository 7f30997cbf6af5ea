#pragma once

#include "app/models/recharge/RechargeMgr.h"
#include "app/views/shop/GoodsWindow.h"

// One package by itself, with all that is in it. It closes when the package is no longer sold.
class RechargeCell final : public GoodsWindow {
public:
    // After one that was offered on the main screen, the player is told what else there is for him.
    explicit RechargeCell(const RechargeProduct& product, bool isOffer = false);

    void closeWindow() override;

private:
    bool isOffer_;
};
