#pragma once

#include "app/controllers/base/Wishes.h"
#include "app/views/Toast/PurpleFlagControllr.h"

// A kind of troops can be opened, or raised to its next level. The button leads to its training.
class ArmsUnlockAndUpLayer final : public PurpleFlagControllr {
public:
    explicit ArmsUnlockAndUpLayer(const TroopNewsWish& news);

    void btnCloseCheck() override;

private:
    void btnGetCallBack();

    int troop_;
    const bool isUnlock_;
};
