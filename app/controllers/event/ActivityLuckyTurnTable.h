#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/widget/PrizeDisc.h"

// The great wheel: ten prizes, a pot that grows with everybody's spins, and every tenth spin counts double.
class ActivityLuckyTurnTable final : public SimpleControllerBase {
public:
    ActivityLuckyTurnTable();

    void viewDidLoad() override;
    void refreshViewdata() override;
    void btnMoreInfoCallback() override;

private:
    void spin(int draws);
    void renew();
    void stop();
    void showPrizes();
    void rest();
    void showTime();
    void showRecords();

    PrizeDisc* disc = nullptr;
    Listener gains_;  // nobody hears of the prizes before the disc rests
    bool wantsRecords_ = false;
};
