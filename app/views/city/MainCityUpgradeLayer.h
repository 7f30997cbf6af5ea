#pragma once

#include "app/controllers/base/Wishes.h"
#include "app/views/Toast/BaseUpgradeLayer.h"
#include "app/views/Toast/PurpleFlagControllr.h"
#include "engine/widget/ListView.h"

// The castle has grown: what the level brings, and its reward. No tap beside its button closes the window; the back key
// fetches the reward as well.
class MainCityUpgradeLayer final : public BaseUpgradeLayer {
public:
    explicit MainCityUpgradeLayer(const CastleUpWish& wish);

    void closeWindow() override {}
    void backPressed() override { btnGetCallback(); }

private:
    void initLayer() override;
    std::vector<Row> refreshProperList() override;
    std::string getLabDes(const Row& row) const override { return row.key; }
    void showNextAfterPropertyInfo() override;
    void onCleanup() override;

    void btnGetCallback();

    CastleUpWish wish_;
};

// The older form of it: under a banner, with fireworks, and its rewards in a row. A tap beside it leaves the reward where
// it is.
class MainCityUpLayer final : public PurpleFlagControllr {
public:
    explicit MainCityUpLayer(const CastleUpWish& wish);

    void btnCloseCheck() override;

private:
    void onCleanup() override;

    void scrollTo(std::size_t reward);
    void lightFireworks();

    CastleUpWish wish_;
    std::size_t shown_ = 0;
    ListView* list = nullptr;
    Node* btn_previous = nullptr;
    Node* btn_next = nullptr;
};
