#pragma once

#include "app/controllers/vip/LevelRightsController.h"

// The monthly VIP: how much gold it still takes, what each level brings, and its gift.
class MVIPController final : public LevelRightsController {
public:
    MVIPController();

private:
    void viewDidLoad() override;
    void btnMoreInfoCallback() override;
    int ownLevel() const override;
    std::vector<Right> rightsOf(int level) const override;
    void showHead() override;
    void showGift();
    void buyGift();
};
