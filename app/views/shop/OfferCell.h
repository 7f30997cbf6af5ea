#pragma once

#include "app/component/Screens.h"
#include "app/views/widget/RewardLine.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// An offer, for a price or for nothing.
struct Offer {
    int id;
    std::string name{};
    std::vector<Gain> goods{};
    std::string about{};         // in place of the goods, or below the name
    Gain price{};                // nothing: the button is green
    std::int64_t oldPrice = 0;   // what is less than this is a bargain
    std::string left{};          // how often, or how long
    std::string act{};           // on the button, in place of the price
    bool isOpen = true;
    bool leadsToGold = false;    // a tap of who can't pay is answered, too
    std::function<void()> buy{};
    std::string heading{};       // begins a section of the list
};

// An offer in a list. Who can't pay its price sees it in red.
class OfferCell final : public engine::Row {
public:
    OfferCell();

    static int rowId(const Offer& offer) { return offer.id; }
    void setData(const Offer& offer);

private:
    void showPrice(const Offer& offer);

    Node* heading = nullptr;
    Label* lab_name = nullptr;
    Label* lab_about = nullptr;
    RewardLine* goods = nullptr;
    Node* tag = nullptr;
    Label* lab_tag = nullptr;
    Label* lab_left = nullptr;
    Label* lab_old = nullptr;
    Button* btn_buy = nullptr;
    Button* btn_get = nullptr;
    Image* img_price = nullptr;
    Label* lab_price = nullptr;
};
