/*
 * Shows a single item with its count, price and remaining time, and offers either its use or its
 * purchase. refresh rebuilds everything from the item and shop data, at the start and whenever the
 * item or the gold changes, and act looks at the count again when a button is tapped. A piece with
 * a time limit adds a tick each second, and the window closes itself when the last such piece is
 * gone.
 */
#include "app/views/bag/PropWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const ListedScreens prop{[](ScreenList& list) {
    list.add<PropWindow>("PropWindow", [] { return std::make_unique<PropWindow>(PropWindow::Param{.item = SpecialItem::TOWN_PORTIAL}); });
}};

// Of all pieces that don't keep.
TimeInfoPtr shortestTime(int item)
{
    // Pieces without a time are skipped, so nullptr means that nothing owned runs out.
    TimeInfoPtr shortest;
    for (const OwnedItem& piece : itemMgr().GetInstances(item))
        if (piece.timeInfo && (!shortest || piece.timeInfo->remaining() < shortest->remaining()))
            shortest = piece.timeInfo;
    return shortest;
}

} // namespace

// The title is read from param before param_ takes it over, since the base class is initialised
// first.
PropWindow::PropWindow(Param param) : WindowBase(param.title.empty() ? textOf("bottom_pop_info_use_prop") : param.title), param_(std::move(param))
{
    setThing(param_.item);
    Node& layout = addToWindow(loadLayout("shi_yong_dao_ju"));
    layout_ = &layout;
    bindNodes(layout, {{"lab_own", lab_own},
                       {"lab_time", lab_time},
                       {"lab_gold", lab_gold},
                       {"lab_buy", lab_buy},
                       {"btn_use", btn_use},
                       {"btn_buy_new", btn_buy_new}});
    layout.get<Label>("lab_name").setText(DescriptionLT::GetName(param_.item));
    layout.get<Label>("lab_desc").setText(DescriptionLT::GetDes(param_.item));
    for (Button* const button : {btn_use, btn_buy_new})
        button->onTap([this] { act(); });
    // Gold counts too, because a change in it can alter how the price is shown.
    keep(itemCenter().NOTICED.connect([this](ObjectId object) {
        if (object.ObjectID == param_.item || object.ObjectID == objectCateID::GOLD)
            refresh();
    }));
    refresh();
}

void PropWindow::refresh()
{
    // perishes_ still holds the answer of the previous refresh here. It starts as false, so a
    // window opened with none owned stays open to sell one.
    const std::int64_t owned = itemMgr().wholeCount(param_.item);
    if (owned == 0 && perishes_)  // the last one is gone, and none is for sale
        return closeWindow();
    perishes_ = shortestTime(param_.item) != nullptr;
    // Assigning an empty Listener ends an earlier tick once nothing runs out any more.
    tick_ = perishes_ ? engine::scheduler().every(1s, [this] { showTime(); }) : Listener{};
    showTime();
    const auto offers = offersOf(ItemLibClassify::GetCateIDOID(param_.item));
    const auto offer = std::ranges::find(offers, param_.item, &ItemOffer::item);
    // An item the shop doesn't list gets a bare offer, so the window can still show and use it.
    offer_ = offer == offers.end() ? ItemOffer{param_.item, owned} : *offer;
    lab_own->setText(textOf("items_lab_own", {{"num", functionCommon::convertkDecimalStyle(owned)}}));
    lab_buy->setText(textOf(param_.buyAndUse ? "items_lab_buy_and_use" : "items_lab_buy"));
    functionCommon::setPrice(*btn_buy_new, objectCateID::GOLD, offer_.price, "lab_gold");
    functionCommon::keepFromFinger(*btn_use);
    // One button at a time: use while any is owned, buy otherwise.
    btn_use->setVisible(owned > 0);
    btn_buy_new->setVisible(owned == 0);
    // Without a shop entry buying works only if the caller brings its own buyAndUse.
    btn_buy_new->setEnabled(offer_.shopID != 0 || param_.buyAndUse);
    lab_gold->parent()->setVisible(offer_.shopID != 0);
    settle();
    fitTo(layout_->height());
}

void PropWindow::showTime()
{
    // Looked up anew each second, so when the shortest piece runs out or is used the next one
    // takes over.
    const TimeInfoPtr time = shortestTime(param_.item);
    lab_time->setVisible(::isRunning(time));
    if (::isRunning(time))
        lab_time->setText(textOf("tip_time_item_tip", {{"time", functionCommon::getTimeStringBySeconds(time->remaining())}}));
}

void PropWindow::act()
{
    // A copy, because closing may take the members along while the callbacks are still needed
    // below.
    const Param param = param_;
    const bool isOwned = itemMgr().wholeCount(param.item) > 0;
    // The window stays open here: the notice about the bought item leads to refresh, which swaps
    // the buttons.
    if (!isOwned && !param.buyAndUse) {  // what was bought can be used here at once
        WaitingView::startWaiting();
        return shopMgr().BuyInShop(objectCateID::SHOP_ITEM, offer_.shopID, 1);
    }
    // The window closes first: what is done may open the next one.
    closeWindow();
    // The caller's use comes before the bag's way. buyAndUse is certainly set in the last branch,
    // since the early return above took the case without it.
    if (isOwned && param.use)
        param.use();
    else if (isOwned)
        useFromBag({param.item, 0});
    else
        param.buyAndUse();
}
