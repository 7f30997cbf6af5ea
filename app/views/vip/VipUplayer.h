#pragma once

#include "app/views/Toast/PurpleFlagControllr.h"

// Celebrates a new VIP level.
class VipUplayer final : public PurpleFlagControllr {
public:
    VipUplayer();
    void btnCloseCheck() override;

private:
    void showTime();

    int level_;
    Listener tick_;
};
