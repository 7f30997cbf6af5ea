/*
 * Shows the chests a player has and lets him open them, buy places for them or give them up. The
 * cells are made once in the constructor; after that refreshViewdata() refills them from
 * chestsMgr(), on its news and once a second for the countdowns. A tap reads the state from
 * chestsMgr() again and then sends a request, opens a window or explains what is lacking. Places
 * are numbered from 1 on this screen but from 0 in the requests, so number - 1 is sent.
 */
#include "app/controllers/chest/ChestsViewController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/GlobalLT.h"
#include "app/config/Text.h"
#include "app/config/chest/ChestsLT.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/chest/ChestLogic.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chest/ChestsMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Quality.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/bag/RewardWindow.h"
#include "app/views/chest/ChestCell.h"
#include "app/views/city/MoreInfoTables.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/shop/GoodsWindow.h"
#include "app/views/task/ToDo.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"

#include <algorithm>
#include <charconv>

using namespace std::chrono_literals;

namespace {

const ListedScreens chests{[](ScreenList& list) { list.add<ChestsViewController>("ChestsViewController"); }};
// The screen is opened by its listed name, so this string has to stay the same as the one in the
// list above.
const ToDo waiting(
    todoCate::box, "box_title", "chest_gold", [] { return ToDo::State{chestsMgr().GetCanOpenBoxCount(), {}}; },
    [] { functionCommon::openListed("ChestsViewController"); });

std::string timeText(std::int64_t seconds)
{
    return functionCommon::getTimeStringBySeconds(seconds);
}

std::string rankText(int chest)
{
    return textOf("box_lv_", {{"lv", ChestLogic::gradeOf(chest)}});
}

// Both arguments are text keys, not finished texts; they are looked up here.
void tell(const std::string& title, const std::string& text)
{
    ErrHandle::PopupTip({.title = textOf(title), .content = textOf(text)});
}

// With the way to where chests come from.
void tellWay(const std::string& title, const std::string& text)
{
    ErrHandle::PopupTip({.title = textOf(title), .content = textOf(text), .btnTitle = textOf("now_go"), .callback = functionCommon::gotoWorldMap});
}

// Gold opens a place for a time, or for longer.
void askForPlace(int number)
{
    const ChestsMgr::Place place = chestsMgr().place(number);
    // Rounded up to whole days: a life of 36 hours is told as 2 days.
    const std::string life = textOf("lab_day_name", {{"day", std::chrono::ceil<std::chrono::days>(GlobalLT::GetChestLifeAndReduce().live).count()}});
    const int price = ChestLogic::priceOfPlace(number);
    // A locked place is offered with its price and the VIP tip. An open one that holds a chest
    // gets a text with the chest's name and the time the place has left; an open and empty one is
    // simply offered more time.
    const std::string text =
        !place.isUnlocked  ? textOf("goto_vip_tip") + '\n' + textOf("unLock_chest", {{"time", life}, {"num", price}})
        : place.chest != 0 ? textOf("chest_tip_lose", {{"name", DescriptionLT::GetName(place.chest)}, {"time", timeText(place.placeLeft)}})
                           : textOf("chest_add_time", {{"time", life}});
    ErrHandle::PopupTip(
        {.title = textOf("btn_tittle_notity"), .content = text, .btnTitle = textOf("alliance_hurry", {{"gold", price}}), .callback = [number, price] {
             // The gold is counted at the tap, since it may have changed while the question was
             // open. The price is the one the player was shown.
             if (playerMgr().GetGoodsCount(objectCateID::GOLD) < price)
                 return ErrHandle::PopGoToRecharge();
             WaitingView::startWaiting();
             chestsMgr().ReqUnlockChests(number - 1, 1);
         }});
}

// The one thing that the free chest will hold.
GoodsWindow::Param chosenGift(int chosen)
{
    const auto& gifts = ChestsLT::Boxfreereward();
    // An ID without a row leaves the section empty, and the window opens without a gift.
    const auto gift = std::ranges::find(gifts, chosen, &ChestFreeRow::ID);
    GoodsWindow::Section one;
    if (gift != gifts.end())
        one.goods.push_back({gift->key, gift->value});
    return {.title = textOf("box_free_get"),
            .picture = chestPicture(ChestLogic::Silver),
            .about = textOf("box_cooling"),
            .sections = {std::move(one)},
            .act = textOf("btn_title_sure"),
            .tap = [](int) {}};
}

// Gold is certain. Of the rest the finest things come first.
std::vector<GoodsWindow::Section> contentsOf(int chest)
{
    constexpr std::size_t most = 12;
    const ChestInfoRow* const row = ChestsLT::GetChest(chest);
    std::vector<Gain> perhaps;
    for (const ChestReward& reward : ChestsLT::GetBoxRewardList(chest))
        if (reward.key != objectCateID::GOLD)
            perhaps.push_back({reward.key, 1});
    // The sort is stable, so things of the same colour keep the order of the config. It has to
    // come before the cut: of 15 rewards the 3 that stand last after sorting are dropped, not the
    // last 3 of the config.
    std::ranges::stable_sort(perhaps, std::greater{}, [](const Gain& gain) { return functionCommon::GetPropertyColor(gain.objectid); });
    if (perhaps.size() > most)
        perhaps.resize(most);
    // Without a row the gold counts as 1 to 1. The amount is spelled out only for a real range: 50
    // and 80 give "50–80", while 50 and 50 give an empty string and leave just the count of 50.
    const LevelRange gold = row ? row->gold : LevelRange{1, 1};
    const std::string amount = gold.low < gold.high ? std::to_string(gold.low) + "–" + std::to_string(gold.high) : std::string{};
    return {{textOf("lab_must_drop"), {{objectCateID::GOLD, gold.low}}, amount}, {textOf("lab_mybe_drop"), std::move(perhaps)}};
}

// Everything by itself, without how often it comes.
GoodsWindow::Param possibleRewards(int chest)
{
    GoodsWindow::Section all;
    for (const ChestReward& reward : ChestsLT::GetBoxRewardList(chest)) {
        // Stays 0 if the value doesn't begin with a number. Otherwise the leading digits count:
        // "20-30" would give 20.
        int count = 0;
        std::from_chars(reward.value.data(), reward.value.data() + reward.value.size(), count);
        all.goods.push_back({reward.key, count});
    }
    return {.title = DescriptionLT::GetName(chest), .about = textOf("box_open_content"), .sections = {std::move(all)}};
}

// The bare window with title, picture and contents. openChest() and openTempWindow() add time,
// price and button to what this returns.
GoodsWindow::Param chestWindow(int chest)
{
    return {.title = DescriptionLT::GetName(chest), .picture = chestPicture(chest), .sections = contentsOf(chest)};
}

// These windows are made by name alone, with no chest passed in, so a fixed gift or chest stands
// in their place.
const ListedScreens windows{[](ScreenList& list) {
    list.add<GoodsWindow>("BoxRewardWindow", [] { return std::make_unique<GoodsWindow>(chosenGift(1)); });
    list.add<GoodsWindow>("BoxRewardWindow_chest", [] { return std::make_unique<GoodsWindow>(possibleRewards(137011)); });
    list.add<GoodsWindow>("BoxDropRewardWindow", [] { return std::make_unique<GoodsWindow>(chestWindow(137011)); });
}};

}

ChestsViewController::ChestsViewController()
{
    title = textOf("box_title");
    setHorizon("place_savings");
    hasMoreInfo = true;
    Node& layout = addChild(loadLayout("chests"));
    free_ = &layout.get("top").add<ChestCell>("chest_line", [this] { tapFree(); });
    points_ = &layout.get("top").add<ChestCell>("chest_line", [this] { tapPoints(); });
    // The cell for a number lies at number - 1 in places_, and showPlace() relies on that order.
    // The callbacks hold the number and not the chest, because what lies in a place changes while
    // the cell stays.
    for (int number = 1; number <= ChestLogic::places; ++number) {
        places_.push_back(&layout.get("places").add<ChestCell>("chest_place", [this, number] { tapPlace(number); }));
        places_.back()->setName("place_" + std::to_string(number));
        places_.back()->onHourglass([number] { askForPlace(number); });
    }
    for (int number = 1; number <= ChestLogic::tempPlaces; ++number)
        temps_.push_back(
            &layout.get("temps").add<ChestCell>("chest_line", [this, number] { openTempWindow(number); }, [this, number] { leaveTemp(number); }));
    free_->setName("free");
    points_->setName("points");
}

void ChestsViewController::viewDidLoad()
{
    redrawOn(chestsMgr());
    // Countdowns run on without any news from chestsMgr(), so the whole screen is refilled each
    // second.
    keep(scheduler().every(1s, [this] { refreshViewdata(); }));
    chestsMgr().ReqChestsData();
    refreshViewdata();
}

void ChestsViewController::refreshViewdata()
{
    showFree();
    showPoints();
    for (int number = 1; number <= ChestLogic::places; ++number)
        showPlace(number);
    // Without waiting chests the panel is hidden as a whole. The loop still runs over all the
    // cells, so those that became empty are hidden too.
    const int waitingChests = chestsMgr().tempCount();
    get("panel_temps").setVisible(waitingChests > 0);
    for (int number = 1; number <= ChestLogic::tempPlaces; ++number)
        showTemp(number);
}

void ChestsViewController::showFree()
{
    // The free chest goes through three states: no gift chosen yet, chosen but still cooling, and
    // ready. The countdown matters only once a gift is chosen. tapFree() tells the same states
    // apart.
    const bool isChosen = chestsMgr().getfreeChestSelected() != 0;
    const std::int64_t left = chestsMgr().getFreeCountDown();
    free_->show({.picture = "chest_silver",
                 .title = textOf("lab_box_free"),
                 .text = !isChosen  ? textOf("box_select_reward")
                         : left > 0 ? timeText(left)
                                    : textOf("lab_open_get"),
                 .isReady = isChosen && left == 0});
}

void ChestsViewController::showPoints()
{
    const std::int64_t left = chestsMgr().getCoolingCountDown();
    const std::int64_t points = chestsMgr().getIntegralChest();
    const int needed = ChestsMgr::pointsNeeded();
    // Cooling goes before points: a player with enough points still sees the countdown until it
    // reaches 0. With no cooling, 7 points and 10 needed, the text stays empty and the cell gets
    // both numbers; while cooling or ready, pointsNeeded is passed as 0.
    const bool isReady = left == 0 && points >= needed;
    points_->show({.picture = "chest_gold",
                   .title = textOf("lab_box_point"),
                   .text = left > 0  ? timeText(left)
                           : isReady ? textOf("open")
                                     : std::string{},
                   .points = points,
                   .pointsNeeded = left > 0 || isReady ? 0 : needed,
                   .isReady = isReady});
}

void ChestsViewController::showPlace(int number)
{
    const ChestsMgr::Place place = chestsMgr().place(number);
    // A place that is no longer unlocked but still holds a chest isn't shown as locked, in keeping
    // with tapPlace(), which asks about the lock only when the place is empty.
    ChestCell::Look look{.isLocked = !place.isUnlocked && place.chest == 0, .isForATime = place.placeLeft > 0};
    if (place.chest != 0) {
        look.picture = chestPicture(place.chest);
        look.title = rankText(place.chest);
        // A chest that was begun and has 0 left is ready. Begun with time left, it shows the
        // countdown and the gold price for opening it now. Not begun, it shows how long it will
        // take and no price.
        look.isReady = place.isOpening && place.left == 0;
        const bool isRunning = place.isOpening && place.left > 0;
        look.text = look.isReady ? textOf("lab_open_get")
                    : isRunning  ? timeText(place.left)
                                 : textOf("touch_open_chests", {{"time", timeText(place.left)}});
        look.price = isRunning ? ChestLogic::openNowPrice(place.chest, place.left) : 0;
    } else {
        // These are place numbers: 5 and 6 have texts of their own, and any other locked place
        // gets the general one.
        constexpr int forHigherVip = 5, forHighestVip = 6;
        look.title = textOf("box_empty");
        look.text = textOf(place.isUnlocked          ? "go_to_get_chests"
                           : number == forHigherVip  ? "chest_unlock_vip4"
                           : number == forHighestVip ? "chest_unlock_vip12"
                                                     : "chest_unlock_tip");
    }
    places_[std::size_t(number - 1)]->show(look);
}

void ChestsViewController::showTemp(int number)
{
    const ChestsMgr::Place place = chestsMgr().tempPlace(number);
    ChestCell& cell = *temps_[std::size_t(number - 1)];
    // An empty place hides its cell and skips the refill, as there is no chest to take a picture
    // or rank from.
    cell.setVisible(place.chest != 0);
    if (place.chest != 0)
        cell.show({.picture = chestPicture(place.chest),
                   .title = rankText(place.chest),
                   .text = timeText(place.left),
                   .act = textOf("box_temporary_btn_lab")});
}

// To be called before the request is sent, so that the reward window knows the chest's picture
// before the answer can come.
void ChestsViewController::playOpenAction(int chest)
{
    WaitingView::startWaiting();
    RewardWindow::comesFrom(chestPicture(chest, true));
}

void ChestsViewController::tapFree()
{
    // With a gift chosen, a tap during the countdown shows that gift again, and a tap at 0 opens
    // the chest. With none chosen, the choice of gifts opens further down.
    if (chestsMgr().getfreeChestSelected() != 0) {
        if (chestsMgr().getFreeCountDown() > 0)
            return void(openWindow<GoodsWindow>(chosenGift(chestsMgr().getfreeChestSelected())));
        playOpenAction(ChestLogic::Silver);
        return chestsMgr().ReqOpenChests(ChestsType::Free);
    }
    GoodsWindow::Section gifts;
    for (const ChestFreeRow& gift : ChestsLT::Boxfreereward())
        gifts.goods.push_back({gift.key, gift.value});
    openWindow<GoodsWindow>(
        {.title = textOf("box_select_reward"),
         .picture = chestPicture(ChestLogic::Silver),
         .about = textOf("box_select_reward_content"),
         .sections = {std::move(gifts)},
         .time = [] { return timeText(GlobalLT::GetChestsFreeCoolWaitTime().count()); },
         .act = textOf("box_select_reward_open"),
         .tap = [](int gift) { chestsMgr().ReqOpenChests(ChestsType::SelsectFree, ChestsLT::Boxfreereward()[std::size_t(gift)].ID); },
         .choose = textOf("box_select_reward_tip")});
}

void ChestsViewController::tapPoints()
{
    // The same order as in showPoints(): while the chest cools, its own explanation comes first,
    // whatever the points are.
    if (chestsMgr().getCoolingCountDown() > 0)
        return tell("get_integral_title", "get_integral_des_2");
    if (chestsMgr().getIntegralChest() < ChestsMgr::pointsNeeded())
        return tellWay("get_integral_title", "get_integral_des");
    playOpenAction(ChestLogic::Gold);
    chestsMgr().ReqOpenChests(ChestsType::Integral);
}

void ChestsViewController::tapPlace(int number)
{
    const ChestsMgr::Place place = chestsMgr().place(number);
    if (place.chest == 0)
        return place.isUnlocked ? tellWay("go_to_get_chests", "get_chests_des") : askForPlace(number);
    // A chest that isn't begun or still runs gets the window with its contents. One that is
    // finished is opened at once, without asking.
    if (!place.isOpening || place.left > 0)
        return openChest(number);
    playOpenAction(place.chest);
    chestsMgr().ReqOpenChests(ChestsType::GetDrop, number - 1);
}

// While no other one opens it can be begun; else gold opens it at once.
void ChestsViewController::openChest(int number)
{
    const ChestsMgr::Place place = chestsMgr().place(number);
    GoodsWindow::Param param = chestWindow(place.chest);
    // Beginning costs nothing but needs every other chest at rest. The other branch has two cases:
    // this chest is running, and its countdown is shown; or another one is, and a text is shown in
    // place of the time.
    if (!place.isOpening && !chestsMgr().BoxisActivate()) {
        // The time is copied here because a chest that hasn't begun doesn't count down. The other
        // branch asks chestsMgr() again at each call.
        param.time = [left = place.left] { return timeText(left); };
        param.act = textOf("box_start");
        param.tap = [number](int) {
            WaitingView::startWaiting();
            chestsMgr().ReqOpenChests(ChestsType::ActiveDrop, number - 1);
        };
    } else {
        const auto left = [number] { return chestsMgr().place(number).left; };
        // Worked out anew at each call, since it depends on the time left. The check at the tap
        // therefore uses the price of that moment and not the one from when the window opened.
        const auto price = [left, chest = place.chest] { return ChestLogic::openNowPrice(chest, left()); };
        if (!place.isOpening)
            param.about = textOf("box_warming");
        else
            param.time = [left] { return timeText(left()); };
        param.price = price;
        param.act = textOf("open");
        param.tap = [this, number, price, chest = place.chest](int) {
            if (playerMgr().GetGoodsCount(objectCateID::GOLD) < price())
                return ErrHandle::PopGoToRecharge();
            playOpenAction(chest);
            chestsMgr().ReqOpenChests(ChestsType::AtOnceOpen, number - 1);
        };
    }
    functionCommon::addWidgetToCurWindowEx(std::make_unique<GoodsWindow>(std::move(param)));
}

void ChestsViewController::openTempWindow(int number)
{
    // The chest may be gone by the time of the tap, and without one there is nothing to show.
    const ChestsMgr::Place place = chestsMgr().tempPlace(number);
    if (place.chest == 0)
        return;
    GoodsWindow::Param param = chestWindow(place.chest);
    param.about = textOf("box_temporary_tip");
    // No button text and no action are set, so this window just informs. Giving the chest up goes
    // through leaveTemp().
    param.time = [number] { return timeText(chestsMgr().tempPlace(number).left); };
    functionCommon::addWidgetToCurWindowEx(std::make_unique<GoodsWindow>(std::move(param)));
}

void ChestsViewController::leaveTemp(int number)
{
    // The request waits for the callback, so the chest isn't given up by the first tap alone.
    ErrHandle::SureTip({.title = textOf("tip_default_title"), .content = textOf("box_temporary_window_tip"), .lBtnCallback = [number] {
                            WaitingView::startWaiting();
                            chestsMgr().ReqOpenChests(ChestsType::AbandomTempChest, number - 1);
                        }});
}

void ChestsViewController::btnMoreInfoCallback()
{
    openWindow<MoreInformation>(textOf("box_info"), MoreInfoLogic::GetChestsMoreInfo());
}
