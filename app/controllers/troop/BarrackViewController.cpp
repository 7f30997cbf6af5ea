/*
 * Shows the troop kinds the city can train, narrowed by three filters, with the total of idle
 * troops and what the army eats. A changed filter, news of barracksMgr and a return to the screen
 * all end in refresh, which takes the kinds of the city, lets the filters choose among them and
 * hands the cards to the list. Tapping a card opens the training of that kind.
 */
#include "app/controllers/troop/BarrackViewController.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/troop/Ranks.h"
#include "app/views/troop/TroopCellLayer.h"
#include "app/views/troop/TroopJobBar.h"
#include "app/views/troop/TroopTrainLayer.h"
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const BuildingScreen buildings{Build_Cate::Build_Barrack, building<BarrackViewController>, {"icon_function_troop_train", "more_help_train"}};
const ListedScreens barrack{[](ScreenList& list) {
    // Whoever opens the screen by its name gives no building, so it shows the barracks with number
    // 1.
    list.add<BarrackViewController>("BarrackViewController", [] {
        return std::make_unique<BarrackViewController>(ObjectId{Build_Cate::Build_Barrack, 1});
    });
}};

}

BarrackViewController::BarrackViewController(ObjectId barracks) : BuildingBaseController(barracks)
{
    speaker = WhoSpeaks::officer;
    hasMoreInfo = true;
    addChild(loadLayout("barracks"));
    bindNodes(*this, {{"place", place}, {"list", list}});
    get("panel_job").add<TroopJobBar>(QueueType::ArmyProQue).takesPlaceOf(get("lab_tap"));
    addFilters();
}

void BarrackViewController::addFilters()
{
    using Option = BarrackTroopsSelectButton::Option;
    const Option all{textOf("queue_all"), SelectTroopType::select_all_type};
    // The player's key goes before the name of each filter, so that players with different keys
    // keep their own choices.
    const std::string player = playerMgr().keptAs();
    std::vector<Option> arms;
    for (const int arm : {TroopType::Infantry, TroopType::Ranged, TroopType::Cavalry, TroopType::Siege, TroopType::Flight})
        arms.push_back({DescriptionLT::GetName(arm), arm});
    arms.push_back(all);
    const std::pair<std::string_view, std::vector<Option>> filters[]{
        {"ColorType",
         {{textOf("troop_color_white"), Colors::WHITE},
          {textOf("troop_color_green"), Colors::GREEN},
          {textOf("troop_color_bule"), Colors::BLUE},
          {textOf("troop_color_purple"), Colors::PURPLE},
          all}},
        {"KindType", arms},
        {"UnlockType", {{textOf("troop_lock"), SelectTroopType::selectLockType}, {textOf("troop_unlock"), SelectTroopType::selectUnlockType}, all}}};
    // One index reads filters, these texts and filters_, so all three must keep the same order.
    // refresh relies on it too: 0 is colour, 1 is arm, 2 is locked or not.
    constexpr std::array everything{"filter_all_colours", "filter_all_arms", "filter_all_states"};
    // refresh uses all three pointers, so no callback may come before this loop has ended.
    for (std::size_t i = 0; i < filters_.size(); ++i) {
        const auto& [key, options] = filters[i];
        filters_[i] =
            &get("panel_filters")
                 .add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{
                     .selectButton = options,
                     .buttonSaveDataKey = player + std::string(key),
                     .callback = [this] { refresh(); },
                     .everything = textOf(everything[i])});
        filters_[i]->setPlacement({.grow = 1});
    }
}

void BarrackViewController::viewDidLoad()
{
    redrawOn(barracksMgr());
    // The kind is only remembered here; its window opens when the player is back on this screen.
    keep(gViewEvent.addEventListener<event_barrack_product_troop_id>([this](const auto& event) { returnsTo_ = event.troopID; }));
    refresh();
}

// Back from getting what a training lacked.
void BarrackViewController::refreshViewdata()
{
    refresh();
    // The id is taken out only while the screen is running, and otherwise waits for the next time.
    // Taking it leaves 0, so the window opens once and not at every return.
    if (const int troop = isRunning() ? std::exchange(returnsTo_, 0) : 0)
        openWindow<TroopTrainLayer>(troop);
}

std::vector<int> BarrackViewController::kinds() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a current city there is nothing to train, and the list is empty.
    if (!city)
        return {};
    std::vector<int> kinds;
    for (const TroopTypeRow* const row : BuildingLogic::GetBarrackDataByOid(
             *city, BarracksLogic::GetTroopsListWithRace(), Build_Cate::Build_Barrack, [](int troop) { return barracksMgr().CheckTroopLock(troop); }))
        kinds.push_back(row->ID);
    // From here on the kinds go by ascending id, whatever order the lookup gave them.
    std::ranges::sort(kinds);
    return kinds;
}

void BarrackViewController::refresh()
{
    get<Label>("lab_total")
        .setText(textOf("barrack_lab_total_troops", {{"num", functionCommon::convertkDecimalStyle(barracksMgr().GetIdleTroopTotalCount())}}));
    // The cast drops any fraction before the sign is chosen, so an upkeep of 0.6 shows as 0
    // without a minus.
    const auto eaten = std::int64_t(barracksMgr().GetTroopUpKeep());
    get<Label>("lab_food").setText(textOf("army_food_hour", {{"num", (eaten > 0 ? "-" : "") + functionCommon::convertkDecimalStyle(eaten)}}));
    std::vector<TroopCard> cards;
    for (const int troop : BarracksLogic::getSelectTroopList(
             barracksMgr(), kinds(), filters_[0]->getSelectType(), filters_[1]->getSelectType(), filters_[2]->getSelectType())) {
        TroopCard card = TroopCard::ofPlayer(troop);
        // The id is copied into the handler, which runs long after this loop.
        card.tapped = [troop] { openWindow<TroopTrainLayer>(troop); };
        cards.push_back(std::move(card));
    }
    place->show(building_);
    showGarrison(*place);
    // The height is worked out from the cards and has to be taken before they are moved into the
    // list.
    place->leaveRoom(*list, heightOfOpen(cards));
    list->show<TroopCellLayer>(std::move(cards));
}
