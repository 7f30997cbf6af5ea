/*
 * Lets a player put gold in a bag and call it out in world or alliance chat, and shows what came
 * of reaching into one. The form has two modes set by product_: 0 spends the player's own gold,
 * any other value spends the coupon belonging to that product. Choosing an offer leads through
 * showTab and take into the form, and send either hands the bag out at once or buys the coupon
 * first and goes on when event_buy_redpack arrives. Requests are answered by events, after which
 * the form is drawn again from the counters and the player's goods.
 */
#include "app/controllers/shop/RedbagControllers.h"

#include "app/component/Screens.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/models/shop/RedBagMgr.h"
#include "app/util/Keys.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/recharge/FirstPayCell.h"
#include "app/views/shop/OfferCell.h"
#include "app/views/shop/RecordsWindow.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>

namespace {

// The values are what the tab bar is given; 0 stays free because a coupon's form selects neither
// tab with it.
enum Tab { OwnGold = 1, Bought };

// Reads the amount from the first entry of the coupon's contents without checking its kind, so the
// gold has to come first there. A coupon without contents counts as 0.
std::int64_t goldIn(int coupon)
{
    const ResultList* const contents = ObjectLT::GetResult(coupon);
    return contents && !contents->empty() ? std::int64_t(contents->front().value) : 0;
}

// Null when no product has this id, for instance before the list has arrived. The pointer leads
// into a list that may be replaced, so use it at once and don't keep it.
const RechargeProduct* productOf(int id)
{
    const std::vector<RechargeProduct>& all = rechargeMgr().GetRedBagRechargeList();
    const auto found = std::ranges::find(all, id, &RechargeProduct::id);
    return found == all.end() ? nullptr : &*found;
}

// Stands in for a host's answer when the window is opened from the screen list. Both shares carry
// the player's own id, so the search in RedBagGetLayer stops at the first and finds 84. Ten shares
// with eight left agree with the two listed.
tutorial::RedPackRobPB exampleOutcome()
{
    tutorial::RedPackRobPB outcome;
    tutorial::RedPackDataPB& bag = *outcome.mutable_data();
    bag.set_namestr("Hedda Brook");
    bag.set_totlemoney(500);
    bag.set_totlecount(10);
    bag.set_remcount(8);
    bag.set_icon(5);
    for (const int gold : {84, 17}) {
        auto& share = *bag.add_data();
        share.set_namestr("Old Tobin");
        share.set_playerid(playerMgr().GetPlayerid());
        share.set_money(gold);
        share.set_isget(true);
    }
    return outcome;
}

// Its window comes with the host's answer.
const MakerOf<RedBagWish, UIViewController> handInBag{[](const RedBagWish& wish) -> std::unique_ptr<UIViewController> {
    // Static, because the answer comes long after this function has returned. A later wish
    // replaces the listener, so one answer doesn't open two windows.
    static Listener answer;
    WaitingView::startWaiting();
    // Listening starts before the request goes out, so that the answer can't be missed.
    answer = gViewEvent.addEventListener<event_get_redpack>([](const event_get_redpack& event) {
        // This one error gets a mere tip; with the others the window still opens and gives the
        // reason in lab_why.
        if (event.msg.err() == ErrDefine::Err_Red_Pack_Had_Over)
            ErrHandle::PopupTip({.content = textOf("tip_errdefine_1727")});
        else
            openWindow<RedBagGetLayer>(event.msg);
    });
    redBagMgr().getRobRedpack(wish.bag);
    return nullptr;
}};

// Whoever has written nothing wishes everybody luck, in the reader's own language.
std::string greetingOf(const tutorial::RedPackDataPB& bag)
{
    return bag.content().empty() ? textOf("redbag_lab_redbag") : functionCommon::KillSign(bag.content());
}

// The second screen needs a maker of its own, since its constructor wants an outcome.
const ListedScreens redbag{[](ScreenList& list) {
    list.add<RedbagControllers>("RedbagControllers");
    list.add<RedBagGetLayer>("RedBagGetLayer", [] { return std::make_unique<RedBagGetLayer>(exampleOutcome()); });
}};

// Used for the player's own records and for those of a single bag, so a change here shows in both.
// The luckiest share is the one that gets marked.
RecordsWindow::Record recordOf(const tutorial::RedPackShareDataPB& share)
{
    return {.name = functionCommon::KillSign(share.namestr()),
            .about = functionCommon::convertToDataByTimeStr(share.time(), functionCommon::DateForm::Moment),
            .count = share.money(),
            .picture = "icon_gold",
            .isMarked = share.isluck()};
}

// The gold this player has taken from bags. The note counts the records and the lucky ones among
// them, and stays empty when there are none.
RecordsWindow::Page recordsOf(const tutorial::RedPackPB& taken)
{
    RecordsWindow::Page page{
        .title = textOf("redbag_btn_collect_record"),
        .sumOf = textOf("redbag_get_all_redbag_title"),
        .sum = taken.totlemoney(),
        .picture = "icon_gold",
        .note = taken.data().empty() ? std::string{} : textOf("redbag_taken_count", {{"all", taken.data_size()}, {"value", taken.luckcount()}})};
    for (const auto& share : taken.data())
        page.records.push_back(recordOf(share));
    return page;
}

RecordsWindow::Page recordsOf(const tutorial::RedPackWholePB& given)
{
    RecordsWindow::Page page{.title = textOf("redbag_btn_release_record"),
                             .sumOf = textOf("redbag_send_all_redbag_title"),
                             .sum = given.totlemoney(),
                             .picture = "icon_gold"};
    // Each row opens the records of its bag. The lambda holds a copy of the bag, because it may be
    // tapped when the list it came from has been replaced. A bag of 10 shares with 8 left reads as
    // 2 of 10.
    for (const auto& bag : given.list())
        page.records.push_back({.name = greetingOf(bag),
                                .about = textOf("redbag_title_6", {{"value", bag.totlecount() - bag.remcount()}, {"all", bag.totlecount()}}),
                                .count = bag.totlemoney(),
                                .picture = "icon_gold",
                                .look = [bag] { openRedBagInfo(bag); }});
    return page;
}

}

RedbagControllers::RedbagControllers() : tabs_(add<TabBarTwoBtnLayer>()), channel_(ChatType::COUNTRY_CHAT)
{
    title = textOf("redbag_title");
    setHorizon("place_market");
    Node& layout = addChild(loadLayout("red_bag"));
    bindNodes(layout, {{"panel_form", panel_form},
                       {"coupons", coupons},
                       {"count_gold", count_gold},
                       {"count_people", count_people},
                       {"edit_words", edit_words},
                       {"btn_world", btn_world},
                       {"btn_alliance", btn_alliance},
                       {"btn_send", btn_send}});
    tabs_.setOrder(1);
    tabs_.setTitle({textOf("redbag_gold"), textOf("recharge_title")}, [this](int tab) { showTab(tab); });

    const RedPackLimit& limit = RedBagLT::getRedPacklimit();
    // The least amount of gold is the greatest number of people, so that even a full bag holds one
    // gold for each. With a MaxCount of 20, typing 5 gives 20. The form is drawn after the
    // correction and shows the corrected amount.
    keep(count_gold->changed().connect([this, least = limit.MaxCount](std::int64_t count) {
        if (count < least)
            count_gold->setCount(least);
        showForm();
    }));
    // The number of people starts at twice the minimum; the listener below lifts anything lower
    // back to MinCount.
    count_people->setMost(limit.MaxCount);
    count_people->setCount(2 * limit.MinCount);
    keep(count_people->changed().connect([this, least = limit.MinCount](std::int64_t count) {
        if (count < least)
            count_people->setCount(least);
        showForm();
    }));
    // The same text that greetingOf shows for a bag without words, so the sender sees what the
    // readers will get.
    edit_words->setPlaceholder(textOf("redbag_lab_redbag"));
    edit_words->setFilter([](std::string text) { return PlayerLT::CheckLeachKeyWord(functionCommon::KillSign(std::move(text))).masked; });
    btn_world->onTap([this] { chooseChannel(ChatType::COUNTRY_CHAT); });
    btn_alliance->onTap([this] { chooseChannel(ChatType::UNION_CHAT); });
    btn_send->onTap([this] { send(); });
    layout.get("btn_records").onTap([this] { openRecords(); });
    // Comes last, since it goes through take and showForm, which use the nodes bound above and the
    // limits of both counters.
    showTab(OwnGold);
}

void RedbagControllers::viewDidLoad()
{
    keep(redBagMgr().addModuleEventListener([this](const RedBagEvent& event) {
        // After a bag has gone out the form returns to the player's own gold, so a spent coupon
        // doesn't stay chosen.
        if (event.what == RedBagEvent::Sent) {
            ErrHandle::PopupTip({.content = textOf("redbag_send_ok_tip")});
            tabs_.selectBtn(OwnGold);
            take(0);
        }
        // The kind of event is tested first, so other events leave the question open. The flag is
        // cleared even if there is nothing to show, which lets the player ask again.
        if (event.what == RedBagEvent::Given && std::exchange(asksRecords_, false) && redBagMgr().taken())
            openWindow<RecordsWindow>(textOf("redbag_records"), std::vector{recordsOf(*redBagMgr().taken()), recordsOf(*redBagMgr().given())});
        redrawLater();
    }));
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    keep(playerMgr().addObjectIDEventListener(objectCateID::GOLD, 0, [this] { redrawLater(); }));
    // Goes on where send left off when the coupon was missing. Deliveries of other products, or
    // those arriving after the player has gone back to own gold, don't send a bag; the coupon then
    // stays with the goods.
    keep(gViewEvent.addEventListener<event_buy_redpack>([this](const event_buy_redpack& delivery) {
        if (product_ == 0 || delivery.id != product_)
            return;
        // The held notice is dropped before the hold ends, so the player isn't told of a coupon
        // that giveOut spends right away.
        itemCenter().dropHeldGains();
        gains_.end();
        giveOut();
    }));
    redrawOn(rechargeMgr());
    if (rechargeMgr().GetRedBagRechargeList().empty())
        rechargeMgr().ReqRechargeList();
    refreshViewdata();
}

// The gold may have changed since the last time, so the ceiling is renewed before the form reads
// the counter.
void RedbagControllers::refreshViewdata()
{
    limitGold();
    showForm();
    showCoupons();
}

// The form's tab always passes through take, so tapping it without a product leads back to own
// gold. Leaving for the coupons doesn't touch product_, which is why stepBack also looks at
// whether the form is visible.
void RedbagControllers::showTab(int tab, int product)
{
    const bool isForm = tab == OwnGold;
    panel_form->setVisible(isForm);
    btn_send->setVisible(isForm);
    coupons->setVisible(!isForm);
    get("lab_closed").setVisible(!isForm && rechargeMgr().isClosed());
    if (isForm)
        take(product);
}

// From a coupon's form the way back leads to the coupons.
bool RedbagControllers::stepBack()
{
    // False means that no step was taken here: own gold and the list of coupons have nothing to go
    // back to within this screen.
    if (product_ == 0 || !panel_form->isVisible())
        return false;
    tabs_.selectBtn(Bought);
    showTab(Bought);
    return true;
}

// product_ is set first because gold, coupon and showForm all depend on it. The amount starts at
// ten times the minimum, or at the ceiling if that is lower: with a MaxCount of 20 it is 200, but
// 120 for a player who owns 120.
void RedbagControllers::take(int product)
{
    product_ = product;
    limitGold();
    count_gold->setCount(std::min<std::int64_t>(10 * RedBagLT::getRedPacklimit().MaxCount, count_gold->most()));
    showForm();
}

// The ceiling is the player's gold up to Limit, but not below the minimum, so that the range can't
// turn over. With a MaxCount of 20 and 5 gold owned it is 20; showForm then disables the button,
// because the gold doesn't suffice.
void RedbagControllers::limitGold()
{
    const RedPackLimit& limit = RedBagLT::getRedPacklimit();
    count_gold->setMost(std::max<std::int64_t>(limit.MaxCount, std::min<std::int64_t>(limit.Limit, playerMgr().GetGoodsCount(objectCateID::GOLD))));
}

// 0 when the table knows no coupon for the product.
int RedbagControllers::coupon() const
{
    return functionCommon::getRedbagShuaxuan(product_).value_or(0);
}

// A coupon's amount is fixed by its contents, so the counter is read for own gold alone.
std::int64_t RedbagControllers::gold() const
{
    return product_ ? goldIn(coupon()) : count_gold->count();
}

// Draws the whole form anew from product_, channel_, the counters and the goods, and keeps nothing
// itself. It can therefore be called after any change.
void RedbagControllers::showForm()
{
    const RedPackLimit& limit = RedBagLT::getRedPacklimit();
    const bool isOwn = product_ == 0;
    const std::int64_t items = playerMgr().GetGoodsCount(GoodsID::RedBagItem);
    const std::int64_t vip = playerMgr().GetGoodsCount(objectCateID::VIP_LV);
    panel_form->get<Label>("lab_sum").setText(functionCommon::convertkDecimalStyle(gold()));
    panel_form->get("panel_gold").setVisible(isOwn);
    panel_form->get("panel_need").setVisible(isOwn);
    panel_form->get<Label>("lab_own_gold")
        .setText(textOf("redbag_lab_nave_coin", {{"money", functionCommon::convertkDecimalStyle(playerMgr().GetGoodsCount(objectCateID::GOLD))}}));
    // Whole gold, rounded down: 500 for 30 people shows 16. The lower bound of 1 keeps a count of
    // 0 from dividing by zero.
    panel_form->get<Label>("lab_each")
        .setText(textOf("redbag_each", {{"num", functionCommon::convertkDecimalStyle(gold() / std::max<std::int64_t>(count_people->count(), 1))}}));
    auto& lab_items = panel_form->get<Label>("lab_items");
    lab_items.setText(textOf("troop_lab_own", {{"value", items}}));
    applyStyle(lab_items, items > 0 ? "label.enough" : "label.missing");
    auto& lab_vip = panel_form->get<Label>("lab_vip");
    lab_vip.setText("VIP " + std::to_string(limit.VipLimit));
    applyStyle(lab_vip, vip >= limit.VipLimit ? "label.enough" : "label.missing");

    // Measured after the two panels have been shown or hidden, because the frame follows the
    // height of the fields inside it.
    constexpr float edges = 38;
    panel_form->get("panel_fields").setHeight(panel_form->get("fields").height() + edges);

    const bool hasAlliance = ownAlliance::id() != 0;
    btn_alliance->setEnabled(hasAlliance);
    applyStyle(*btn_world, channel_ == ChatType::COUNTRY_CHAT ? "button.green.small" : "button.slate.small");
    applyStyle(*btn_alliance, channel_ == ChatType::UNION_CHAT ? "button.green.small" : "button.slate.small");
    const RechargeProduct* const product = productOf(product_);
    // Own gold needs the VIP level, an item and the gold itself. With a coupon the button is open
    // throughout, since it either sends the bag or starts the purchase.
    const bool mayGive = !isOwn || (vip >= limit.VipLimit && items > 0 && playerMgr().GetGoodsCount(objectCateID::GOLD) >= gold());
    btn_send->setEnabled(mayGive);
    // The first reason that applies becomes the title: a low VIP level comes before a missing
    // item. In a coupon's form an owned coupon offers sending and a missing one shows its price.
    // The title is empty while the product isn't in the list.
    btn_send->setTitle(isOwn && vip < limit.VipLimit                      ? textOf("redbag_world_error_tip_6")
                       : isOwn && items == 0                              ? textOf("redbag_no_enough")
                       : isOwn || playerMgr().GetGoodsCount(coupon()) > 0 ? textOf("redbag_btn_sed_redbag")
                       : product                                          ? product->priceStr
                                                                          : std::string{});
    // The gold is shown as a price only where it will be paid from the player's own; 0 stands for
    // a coupon or a closed button.
    functionCommon::setPrice(*btn_send, objectCateID::GOLD, isOwn && mayGive ? gold() : 0);
}

void RedbagControllers::chooseChannel(int channel)
{
    channel_ = channel;
    showForm();
}

// Coupons hold their gold already, and whoever has one needs nothing else.
void RedbagControllers::showCoupons()
{
    std::vector<Offer> offers;
    for (const RechargeProduct& product : rechargeMgr().GetRedBagRechargeList()) {
        const int coupon = functionCommon::getRedbagShuaxuan(product.id).value_or(0);
        const std::int64_t count = playerMgr().GetGoodsCount(coupon);
        // Buying here only opens the form for the product; payment starts in send. The id is
        // copied, because the product belongs to a list that may change before the tap. An owned
        // coupon shows how many there are in place of the price.
        offers.push_back({.id = product.id,
                          .name = DescriptionLT::GetName(coupon),
                          .goods = {{objectCateID::GOLD, goldIn(coupon)}},
                          .about = count > 0 ? std::string{} : playMoney(),
                          .act = count > 0 ? textOf("troop_lab_own", {{"value", count}}) : product.priceStr,
                          .buy = [this, id = product.id] {
                              tabs_.selectBtn(0);  // either of them leads away from this form
                              applyStyle(*tabs_.btn_right, "button.tab.open");
                              showTab(OwnGold, id);
                          }});
    }
    // Smallest amount first. front is valid because each offer above was given exactly one good.
    std::ranges::sort(offers, {}, [](const Offer& offer) { return offer.goods.front().count; });
    coupons->show<OfferCell>(std::move(offers));
}

// A coupon that is still missing is bought; the bag goes out once it has been delivered.
void RedbagControllers::send()
{
    if (product_ != 0 && playerMgr().GetGoodsCount(coupon()) == 0) {
        // Nothing happens if the product has left the list meanwhile. The screen may be closed
        // before the callback comes, so it is held by a reference that can be tested.
        if (const RechargeProduct* const product = productOf(product_))
            rechargeMgr().Recharge(*product, [screen = NodeRef<RedbagControllers>(*this)] {
                if (screen)
                    screen->gains_ = itemCenter().holdGains();  // the coupon, which is spent at once
            });
        return;
    }
    // The gold may have been spent since the form was last drawn, so it is compared once more.
    if (product_ == 0 && gold() > playerMgr().GetGoodsCount(objectCateID::GOLD))
        return ErrHandle::PopGoToRecharge();
    giveOut();
}

// Reached from send and from the delivery of a coupon, and reads the form as it stands at that
// moment. Empty words are sent as they are; greetingOf fills them in for the reader.
void RedbagControllers::giveOut()
{
    WaitingView::startWaiting(btn_send);
    redBagMgr().getSendRedpack(coupon(), gold(), count_people->count(), channel_, edit_words->text());
}

// Both lists are asked for; the second one opens the window.
void RedbagControllers::openRecords()
{
    // A second tap while the answers are under way asks for nothing more; the event handler clears
    // the flag.
    if (std::exchange(asksRecords_, true))
        return;
    redBagMgr().getRedpackRecrd();
    redBagMgr().getRedpackData();
}

RedBagGetLayer::RedBagGetLayer(const tutorial::RedPackRobPB& outcome)
{
    const tutorial::RedPackDataPB& bag = outcome.data();
    const int err = outcome.err();
    setSize(screen().size());
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("red_bag_taken"));
    const std::int64_t own = playerMgr().GetPlayerid();
    // The player's own share decides what is shown. Found without an error, it is a win; found
    // with an error, it tells that the player has already had a share. Without one, the error
    // picks the text.
    const auto share = std::ranges::find(bag.data(), own, &tutorial::RedPackShareDataPB::playerid);
    const bool hasShare = share != bag.data().end();
    const bool isWon = err == ErrDefine::Err_None && hasShare;
    layout.get<ItemIcon>("icon").setIconName(PlayerLT::GetIcon(bag.icon() ? bag.icon() : 5));
    layout.get<Label>("lab_from").setText(textOf("redbag_title_8", {{"name", functionCommon::KillSign(bag.namestr())}}));
    layout.get<Label>("lab_words").setText(greetingOf(bag));
    layout.get("panel_won").setVisible(isWon);
    // share is read only behind isWon, because it may be the end of the list.
    layout.get<Label>("lab_won").setText(isWon ? functionCommon::convertkDecimalStyle(std::int64_t(share->money())) : std::string{});
    layout.get("lab_why").setVisible(!isWon);
    layout.get<Label>("lab_why").setText(isWon ? std::string{} : textOf(hasShare ? "redbag_had_share" : "tip_errdefine_" + std::to_string(err)));
    layout.get("close_view").onTap([this] { remove(); });
    layout.get("btn_close").onTap([this] { remove(); });
    // The outcome is copied, since the caller's message may be gone by the time of the tap. The
    // window is removed last, because the lambda with its copy belongs to a button inside it.
    layout.get("btn_info").onTap([this, outcome, hasShare] {
        if (hasShare)
            redBagMgr().lookInto(outcome.id(), openRedBagInfo);  // others have been quick since
        else
            openRedBagInfo(outcome.data());
        remove();
    });
    keep(gViewEvent.addBackSecondEventView([this] { remove(); }));
    functionCommon::tapOnReturn(*this, [this] { return functionCommon::questionOf(*this); });
}

void openRedBagInfo(const tutorial::RedPackDataPB& bag)
{
    RecordsWindow::Page page{.sumOf = textOf("redbag_title_7"),
                             .sum = bag.totlemoney(),
                             .picture = "icon_gold",
                             .note = textOf("redbag_title_6", {{"value", bag.totlecount() - bag.remcount()}, {"all", bag.totlecount()}})};
    // Shares that nobody has taken yet are part of the total but get no row.
    for (const auto& share : bag.data())
        if (share.isget())
            page.records.push_back(recordOf(share));
    openWindow<RecordsWindow>(textOf("redbag_title_8", {{"name", functionCommon::KillSign(bag.namestr())}}), std::vector{std::move(page)});
}
