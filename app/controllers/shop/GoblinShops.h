#pragma once

#include "app/controllers/shop/OffersController.h"
#include "app/views/TabBar/TabBar.h"

// The goblin's shop, for a few days each week.
class ExchangeShopController final : public OffersController {
public:
    explicit ExchangeShopController(int allshopid);

    void viewDidLoad() override;

private:
    std::vector<Offer> offers() const override;
    std::int64_t timeLeft() const override;
    std::string whyEmpty() const override;

    int allshopid_;
};

// Comfort after a lost battle, for a fallen hero or for starved troops: open for a day.
using RevengeShopController = ExchangeShopController;

// Gold that is put aside, one heading for each length. Whoever has a plan sees that one alone.
class GrowthPlanController final : public OffersController {
public:
    GrowthPlanController();

    void viewDidLoad() override;

private:
    std::vector<Offer> offers() const override;
    std::int64_t timeLeft() const override;
};

// The market of the festival. Its four branches open one after the other.
class RamadanShopController final : public OffersController {
public:
    RamadanShopController();

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    std::vector<Offer> offers() const override;
    std::string whyEmpty() const override;

    TabBarFourBtnNewLayer& tabs_;
    int tab_ = 0;
};
