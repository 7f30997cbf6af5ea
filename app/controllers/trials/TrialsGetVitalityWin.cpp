/*
 * Offers more stamina for the heroes: a row for each free meal in the table and a last one that
 * leads to buying. The constructor listens, asks for fresh data and meanwhile draws what is known.
 * Each event it listens to may change the rows, so refresh() throws them away and builds them
 * anew. A meal that was taken also gets a rising number from showGain().
 */
#include "app/controllers/trials/TrialsGetVitalityWin.h"

#include "app/component/events/TrialsEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/trials/Trials.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// The same window answers to two names.
const ListedScreens trialsGetVitality{[](ScreenList& list) {
    list.add<TrialsGetVitalityWin>("TrialsGetVitalityWin");
    list.add<TrialsGetVitalityWin>("PVEVitalityFreeController");
}};

// Whatever is neither claimed nor expired gets the word for taking it, even before its hours;
// refresh() decides whether the button can be pressed.
std::string_view wordFor(int state)
{
    switch (state) {
    case RewardState::RewardState_Claimed: return "bonus_have_got_reward";
    case RewardState::RewardState_Expired: return "lab_state_expired";
    default: return "bonus_get_reward";
    }
}

}

TrialsGetVitalityWin::TrialsGetVitalityWin() : WindowBase(textOf("trial_pve_get_vitality"))
{
    Node& layout = addToWindow(loadLayout("layer_get_pve_vitality"));
    fitTo(layout.height());
    keep(gViewEvent.addEventListener<event_get_free_pve_vitality>([this](const event_get_free_pve_vitality& taken) {
        // Before refresh(), while the row whose button gives the number its position is still
        // there.
        showGain(taken.index);
        refresh();
    }));
    keep(gViewEvent.addEventListener<event_req_free_pve_vitality>([this](const event_req_free_pve_vitality&) { refresh(); }));
    keep(trialsMgr().addModuleEventListener([this](const TrialsEvent& event) {
        if (event.kind == TrialsEvent::Zones)
            refresh();
    }));
    trialsMgr().ReqGetPveVitalityData();
    refresh();
}

void TrialsGetVitalityWin::refresh()
{
    Node& column = get("column");
    column.removeChildren();
    const auto addRow = [&](const std::string& name, const std::string& title, const std::string& text) -> Node& {
        Node& row = column.addChild(loadLayout("pve_hero_vitality_cell"));
        row.setName(name);
        row.get<Label>("lab_title").setText(title);
        row.get<Label>("lab_time").setText(text);
        return row;
    };
    for (const FreeVitalityWindow& meal : WorldMapLT::L_FreePVEHeroVitalityReward()) {
        const int state = trialsMgr().getVitalityState(meal.Index);
        // The name is how showGain() finds the row again, so both must build it alike.
        Node& row =
            addRow("meal_" + std::to_string(meal.Index), textOf("sumptuous_dinner") + "  +" + std::to_string(int(meal.Reward.front().value)),
                   textOf("lab_get_reward_time_des",
                          {{"startTime", functionCommon::localClock(meal.beginSecond)}, {"endTime", functionCommon::localClock(meal.endSecond)}}));
        auto& btn_get = row.get<Button>("btn_get");
        btn_get.setTitle(textOf(wordFor(state)));
        btn_get.setEnabled(state == RewardState::RewardState_Uncliamed);
        btn_get.onTap([&btn_get, index = meal.Index] {
            // The waiting sign sits on the button itself; refresh() replaces that button once the
            // answer is in.
            WaitingView::startWaiting(&btn_get);
            trialsMgr().ReqGetPveVitalityReward(index);
        });
    }
    const auto& data = trialsMgr().GetPVEZoneData();
    Node& soup = addRow("soup", textOf("trial_pve_buy_vitality_des"),
                        textOf("lab_pve_buy_vitality") + "  +" + std::to_string(WorldMapLT::GetPVEVitalitySingleNum()));
    // Every row comes from the same layout, so the buying button bears the meal button's name and
    // is restyled here.
    auto& btn_buy = soup.get<Button>("btn_get");
    applyStyle(btn_buy, "button.gold.small");
    btn_buy.setHeight(62);
    btn_buy.setWidth(176);
    btn_buy.setTitle(functionCommon::convertkDecimalStyle(data.money()));
    btn_buy.get("img_gold").setVisible(true);
    btn_buy.onTap([] { openBuyWindow({BuyPortion::HeroStamina}); });
}

// Over the window, since the rows are made anew meanwhile.
void TrialsGetVitalityWin::showGain(int meal)
{
    const auto& meals = WorldMapLT::L_FreePVEHeroVitalityReward();
    // Looks by Index, not by position in the table; an unknown meal shows nothing.
    const auto taken = std::ranges::find(meals, meal, &FreeVitalityWindow::Index);
    if (taken == meals.end())
        return;
    const auto& btn_get = get<Button>("meal_" + std::to_string(meal) + "/btn_get");
    auto& gain = view().add<Label>("+" + std::to_string(int(taken->Reward.front().value)), 20.f);
    gain.setName("lab_gain");
    applyStyle(gain, "label.enough");
    gain.setOutline(2);
    gain.setOrder(1);
    // Button and label have different parents, so the point 10 above the button's top middle goes
    // through world coordinates into those of the view.
    gain.setPosition(view().convertToNode(btn_get.convertToWorld({btn_get.width() / 2, btn_get.height() + 10})));
    // Stands for a second, then rises 70 while it shrinks and fades, and removes itself after 1.9
    // seconds in all.
    gain.run(sequence(delay(1s), together(moveBy(900ms, Vec2{0, 70}), scaleTo(900ms, 0.9f), fadeOut(900ms)), removeSelf()));
}
