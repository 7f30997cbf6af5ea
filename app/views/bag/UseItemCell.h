#pragma once

#include "app/views/widget/ItemIcon.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <vector>

// An item that helps. What the player doesn't have he can buy and use in one step.
struct ItemOffer {
    int item;
    std::int64_t owned;
    int shopID = 0;
    std::int64_t price = 0;
    std::function<void()> take{};  // what the button does; nothing for what has its use elsewhere
    bool isUsedAtOnce = true;      // when it is bought
    bool isForSale = false;        // also to somebody who has some
};
std::vector<ItemOffer> offersOf(int cate);  // what the player owns of a category, and what the item shop sells

// Asks how many, if there is a choice, and lets the player wait for the answer to what `send` sends.
void useSome(int item, std::int64_t most, std::function<void(std::int64_t count)> send);
void useFromBag(int item);
void buySome(const ItemOffer& offer, std::int64_t most, std::function<void(std::int64_t count)> send);

class UseItemCell final : public engine::Row {
public:
    UseItemCell();

    static int rowId(const ItemOffer& offer) { return offer.item; }
    void setData(const ItemOffer& offer);

private:
    std::function<void()> take_;
    ItemIcon* icon = nullptr;
    Label* lab_desc = nullptr;
    Label* lab_detail = nullptr;
    Label* lab_own = nullptr;
    Button* btn_use = nullptr;
    Button* btn_buy = nullptr;
    Label* lab_buy = nullptr;
    Label* lab_gold = nullptr;
};
