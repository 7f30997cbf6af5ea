#pragma once

#include "app/views/Toast/BaseUpgradeLayer.h"
#include "app/views/main/Wishes.h"

// The castle has grown: what the level brings, and its reward. Only fetching that closes the window.
class MainCityUpgradeLayer final : public BaseUpgradeLayer {
public:
    explicit MainCityUpgradeLayer(const CastleUpWish& wish);

    void closeWindow() override {}

private:
    std::vector<Row> refreshProperList() override;
    std::string getLabDes(const Row& row) const override { return row.key; }
    void showNextAfterPropertyInfo() override;
    void onCleanup() override;

    void btnGetCallback();
    void btnCloseCheck();

    CastleUpWish wish_;
};
