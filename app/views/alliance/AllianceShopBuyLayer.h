#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/CountChooser.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

// Something that is sold for a currency other than gold: by alliances, in the arena.
struct ShopOffer {
    int good;    // its number in the shop
    int object;  // what is shown
    std::int64_t price;
    int currency;
    std::int64_t amount = 1;               // that one gets for it
    std::int64_t most = 9999;              // that one may buy, if he can pay it
    bool isOwned = false;                  // one may have no more of it
    std::optional<std::int64_t> left{};    // how many there are, where that is worth saying
    std::function<void(std::int64_t count)> buy{};
    bool closesAtOnce = true;              // else with the answer of the alliance
    std::string verb{};                    // in place of "Buy"

    std::function<void(bool isWanted)> mark{};  // members can say that they want it
    std::vector<std::int64_t> wantedBy{};
    bool isWantedByMe = false;
};

// list->show<AllianceShopCell>(offers), in three columns. A tap opens the window below.
class AllianceShopCell final : public engine::Row {
public:
    AllianceShopCell();

    static int rowId(const ShopOffer& offer) { return offer.good; }
    void setData(const ShopOffer& offer);

private:
    ShopOffer offer_{};
};

// Offers below the titles of their sections, three in a row.
struct ShopSection {
    std::string title;  // none for the first, where the page says what it is
    std::vector<ShopOffer> offers;
};
void showSections(ListView& list, const std::vector<ShopSection>& sections);

// How many of it to buy, and who would like it.
class AllianceShopBuyLayer final : public WindowBase {
public:
    explicit AllianceShopBuyLayer(ShopOffer offer);

private:
    void refresh();
    void refreshNames();

    ShopOffer offer_;
    CountChooser* count = nullptr;
};
