#pragma once

#include "app/controllers/vip/LevelRightsController.h"

// The player's VIP: how long it lasts, how far the next level is, and what each level brings.
class VIPController final : public LevelRightsController {
public:
    explicit VIPController(int level = 0);  // shown at first; 0: the next one

private:
    void viewDidLoad() override;
    int ownLevel() const override;
    std::vector<Right> rightsOf(int level) const override;
    void refreshViewdata() override;
    void showHead() override;
    void showTime();

    int known_ = 0;  // own level, as it was shown last
    Listener tick_;
};
