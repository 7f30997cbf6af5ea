#pragma once

#include "app/config/PairList.h"
#include "app/constant/objectCateID.h"
#include "app/models/time/TimeInfo.h"
#include "app/views/bag/ItemActions.h"
#include "app/views/bag/ItemUse.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"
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
    int good = 0;  // what lies in the bag then, if the shop calls it differently
    std::int64_t price = 0;
    int currency = objectCateID::GOLD;
    std::function<void()> take{};  // what the button does; nothing for what has its use elsewhere
    bool isUsedAtOnce = true;      // when it is bought
    bool isForSale = false;        // also to somebody who has some
    bool asksHowMany = false;      // before it costs anything
    std::function<void()> use{};   // beside buying more
    TimeInfoPtr timeInfo{};        // how long its bonus still works,
    bool isPerishing = false;      // or how long it keeps
    ResultList contents{};         // what it surely holds, told below
    bool isGone = false;           // only its place is left
    bool fitsLess = false;         // another one is the green one of its page
};
std::vector<ItemOffer> offersOf(int cate);  // what the player owns of a category, and what the item shop sells
// Nobody's next tap meets another item because the last of a kind has gone: they stay in the order in which they stood first.
std::vector<ItemOffer> offersInPlace(int cate, std::vector<int>& places);

class UseItemCell final : public engine::Row {
public:
    UseItemCell();

    static int rowId(const ItemOffer& offer) { return offer.isGone ? -offer.item : offer.item; }
    void setData(const ItemOffer& offer);

private:
    void showButtons(const ItemOffer& offer);
    void showPrice(const ItemOffer& offer);
    void showTime();
    void showContents(const ResultList& contents);

    std::function<void()> take_;
    std::function<void()> use_;
    std::function<void()> go_;
    TimeInfoPtr timeInfo_;
    bool isPerishing_ = false;
    engine::Listener tick_;
    ResultList contents_;
    std::vector<Node*> lines_;

    Node* panel = nullptr;
    ItemIcon* icon = nullptr;
    Label* lab_desc = nullptr;
    Label* lab_detail = nullptr;
    Label* lab_own = nullptr;
    Label* lab_time = nullptr;
    Label* lab_hint = nullptr;
    Button* btn_go = nullptr;
    Button* btn_use = nullptr;
    Button* btn_buy = nullptr;
    Label* lab_buy = nullptr;
    Label* lab_gold = nullptr;
};
