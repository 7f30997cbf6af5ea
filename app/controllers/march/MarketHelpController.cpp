/*
 * Lets the player load goods of five kinds for another player's city and shows what the toll takes
 * from them. A GoodsForFriendWish has to pass a distance check before the screen is made. The
 * constructor works out the limits and builds one chooser per resource; loads_ points to these
 * choosers, and they alone hold the chosen amounts. A changed choice runs refresh(), a changed
 * stock runs showOwned(), and send() reads the same choosers for the request.
 */
#include "app/controllers/march/MarketHelpController.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/world/Tile.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// Opened from the list, the screen gets player 0 and a fixed tile and skips the distance check
// that the wish below makes. The check in refresh() still governs the button.
const ListedScreens marketHelp{[](ScreenList& list) {
    list.add<MarketHelpController>("MarketHelpController", [] { return std::make_unique<MarketHelpController>(0, Tile{1, 176, 72}.point()); });
}};

// A null result opens no screen, so the tip is what tells the player why nothing came.
const MakerOf<GoodsForFriendWish, UIViewController> loads{[](const GoodsForFriendWish& wish) -> std::unique_ptr<UIViewController> {
    if (BattleLogic::CheckMoveTime(wish.city, BattleQueue_Cate::BattleQueue_Business))
        return std::make_unique<MarketHelpController>(wish.player, wish.city);
    ErrHandle::PopupTip({.content = textOf("tip_over_limit_distance")});
    return nullptr;
}};

constexpr std::array resourcesToAskFor{objectCateID::STONE, objectCateID::WOOD, objectCateID::ORE, objectCateID::FOOD, objectCateID::SILVER};

}

void MarketHelpController::Show(std::int64_t player, const tutorial::MapPointPB& point)
{
    functionCommon::openFor(GoodsForFriendWish{player, point});
}

MarketHelpController::MarketHelpController(std::int64_t player, const tutorial::MapPointPB& point) : player_(player), point_(point)
{
    title = textOf("alliance_resource_help");
    setHorizon("letter_carts");
    addChild(loadLayout("market_help"));
    bindNodes(*this, {{"btn_help", btn_help}});
    const int level = ownCity().GetBuildingLevel(Build_Cate::Build_Market).lv;
    tax_ = BuildLT::GetTax(Build_Cate::Build_Market, level);
    capacity_ = BuildLT::GetHelpCapacity(Build_Cate::Build_Market, level);
    // The most that can be loaded so that a full load still fills the carts once the toll is gone;
    // the tax must stay below 1. With a capacity of 1000 and a tax of 0.2 this is 1250: the toll
    // takes 250 and 1000 arrive.
    most_ = std::llround(static_cast<double>(capacity_) / (1 - tax_));
    for (const int resource : resourcesToAskFor) {
        Node& row = get("rows").addChild(loadLayout("market_load"));
        row.get<Image>("img_resource").setPicture(DescriptionLT::GetIcon(resource));
        row.get<Label>("lab_name").setText(DescriptionLT::GetName(resource));
        auto& count = row.get<CountChooser>("count");
        // All choosers share most_, so each may hold what is left plus what it holds already. With
        // most_ at 1250, stone at 500 and wood at 300, stone may go up to 1250 - 800 + 500 = 950.
        // Without adding its own count back, a chooser would be limited by its own load.
        count.setLimit([this, &count] { return most_ - total() + count.count(); });
        keep(count.changed().connect([this](std::int64_t) { refresh(); }));
        loads_[resource] = &count;
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { showOwned(); }));
    }
    if (const auto receiver = otherMgr().GetPlayerData(player_); receiver.found)
        get<Label>("lab_help").setText(valueText(textOf("help"), functionCommon::KillSign(receiver.player->playername())));
    showOwned();
    btn_help->onTap([this] { send(); });
}

void MarketHelpController::viewDidLoad()
{
    keep(gViewEvent.addEventListener<event_send_army_back>([] { functionCommon::popToMain(); }));
    refresh();
}

std::int64_t MarketHelpController::total() const
{
    std::int64_t sum = 0;
    for (const auto& [resource, count] : loads_)
        sum += count->count();
    return sum;
}

// A whole slider is what may leave the city, as far as the carts could take it.
void MarketHelpController::showOwned()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    bool isKept = false;
    for (const auto& [resource, count] : loads_) {
        const std::int64_t kept = city ? city->keptGoods(resource) : 0;
        // Stock below the kept amount counts as nothing to send: 300 owned with 500 kept gives 0,
        // not -200.
        const std::int64_t free = std::max<std::int64_t>(0, playerMgr().GetGoodsCount(resource) - kept);
        isKept = isKept || kept > 0;
        count->parent()->get<Label>("lab_own").setText(
            textOf(kept > 0 ? "market_may_leave" : "items_lab_own", {{"num", functionCommon::convertkDecimalStyle(free)}}));
        count->setMost(std::min(free, most_));
    }
    get<Label>("lab_about").setText(textOf(isKept ? "tip_errdefine_3143" : "tip_maket_message"));
}

void MarketHelpController::refresh()
{
    // The load includes the toll, so the carts are compared with load - toll. A load of 625 at a
    // tax of 0.2 pays 125 and shows 500 against the capacity.
    const std::int64_t load = total();
    const std::int64_t toll = std::llround(static_cast<double>(load) * tax_);
    get<Label>("lab_tax").setText(functionCommon::convertPercent(tax_) + "  (" + functionCommon::convertkDecimalStyle(toll) + ")");
    get<Label>("lab_load").setText(functionCommon::convertkDecimalStyle(load - toll) + " / " + functionCommon::convertkDecimalStyle(capacity_));
    const double way = BattleLogic::GetMoveTime({}, point_, BattleQueue_Cate::BattleQueue_Business);
    get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(std::int64_t(way)));
    btn_help->setEnabled(load > 0 && BattleLogic::CheckMoveTime(point_, BattleQueue_Cate::BattleQueue_Business));
}

void MarketHelpController::send()
{
    // The amounts go out with the toll still in them. Each resource gets an entry, even with a
    // count of 0, and at() finds them all because the constructor filled loads_ from the same
    // array.
    ArmyMgr::Load goods;
    for (const int resource : resourcesToAskFor) {
        auto& entry = goods.emplace_back();
        entry.set_key(resource);
        entry.set_value(loads_.at(resource)->count());
    }
    WaitingView::startWaiting(btn_help);
    armyMgr().ReqBusiness(point_, player_, goods);
}
