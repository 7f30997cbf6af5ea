/*
 * Lets the player choose how many wounded of one kind are healed. The chooser's limit comes from
 * HospitalLogic, which is given the reserved resources; each change of the chooser runs refresh,
 * which works out costs, time and the button anew. The number leaves the window through the chosen
 * callback, called with the count at the moment of the tap, before the window closes.
 */
#include "app/views/troop/SelectHealCountLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/troop/HospitalLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/troop/TroopPortrait.h"
#include "app/views/troop/TroopStep.h"
#include "app/views/widget/CountChooser.h"
#include "engine/layout/Layout.h"

namespace {

const ListedScreens selectHealCount{[](ScreenList& list) {
    list.add<SelectHealCountLayer>("SelectHealCountLayer", [] {
        return std::make_unique<SelectHealCountLayer>(80000, PairList{}, [](std::int64_t) {});
    });
}};

constexpr float content = 524;

}

SelectHealCountLayer::SelectHealCountLayer(int troop, const PairList& reserved, std::function<void(std::int64_t)> chosen)
    : WindowBase(DescriptionLT::GetName(troop), "Large"), troopID(troop), reserved_(reserved)
{
    addToWindow(loadLayout("bingzhongshengchan"));
    fitTo(content);
    bindNodes(*this, {{"chooser", chooser}});
    get<TroopPortrait>("portrait").show(troop, barracksMgr().getTroopLv(troop));
    const TroopStep step = TroopStep::of(troop);
    showPieces(*this, step);
    get("img_upgrade_arrow").setVisible(step.isReady);
    const std::int64_t wounded = barracksMgr().GetTroopItem(troop)->count(TroopState::Troop_Injured);
    get<Label>("lab_troop_number").setText(valueText(textOf("mail_injury"), functionCommon::convertkDecimalStyle(wounded)));
    keep(chooser->changed().connect([this](std::int64_t) { refresh(); }));
    chooser->setMost(HospitalLogic::GetCanCureMaxSize(ownCity(), barracksMgr(), troop, reserved));
    // Starts with all that can be healed; the limit has to be set before, as the percentage refers
    // to it.
    if (chooser->most() > 0)
        chooser->setPercent(100);
    get<Button>("btn_train").onTap([this, chosen = std::move(chosen)] {
        chosen(chooser->count());
        closeWindow();
    });
    refresh();
}

void SelectHealCountLayer::refresh()
{
    const std::int64_t count = chooser->count();
    const bool isShort = chooser->most() == 0;  // not even one: what he lacks says why
    // If not even one can be healed, the price of one is asked for, so that there is something to
    // compare with the stock.
    const auto cure = HospitalLogic::GetTroopCureInfo(ownCity(), barracksMgr(), {{troopID, isShort ? 1 : count}});
    std::string costs;
    // When short, only what is lacking is listed: with 500 in stock, 450 reserved and a price of
    // 80, 50 is left and the resource shows.
    for (const Pair& pair : cure.ResourceCond)
        if (!isShort || static_cast<double>(playerMgr().GetGoodsCount(pair.key)) - reserved_.value(pair.key) < pair.value)
            costs += (costs.empty() ? "" : "   ") + valueText(DescriptionLT::GetName(pair.key), functionCommon::convertNumberWithUnit(pair.value));
    get<Label>("lab_costs").setText(costs);
    applyStyle(get<Label>("lab_costs"), isShort ? "label.missing" : "label");
    // Where healing is possible the button stays on at a count of 0 too, so the callback has to
    // cope with 0.
    get<Button>("btn_train").setEnabled(count > 0 || !isShort);
    get<Label>("lab_train_time").setText(functionCommon::getTimeStringBySeconds(count > 0 ? cure.RecruitTime : 0));
}
