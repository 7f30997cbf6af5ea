/*
 * Lets the player pick the team for one zone, starting from one of three formations, and begins
 * the fight. It builds on HeroSelection, which asks firstChoice for a team and calls confirm for
 * the attack. slot_ ties the parts together: the tabs set it, firstChoice reads the formation it
 * points to, and confirm sends it along. The answer comes back as a Begun event to the listener
 * set in viewDidLoad.
 */
#include "app/controllers/trials/TrialsSelectHeroController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/battle/HeroBattleLayer.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const ListedScreens trialsSelectHero{[](ScreenList& list) {
    list.add<TrialsSelectHeroController>("TrialsSelectHeroController", [] { return std::make_unique<TrialsSelectHeroController>(340000); });
}};

constexpr int formations = 3;

}

TrialsSelectHeroController::TrialsSelectHeroController(int zone) : HeroSelection(textOf("btn_title_attack")), zone_(zone)
{
    get<Image>("img_land").setPicture(std::string{landOfZone(zone)} + "_way");
    get("row_formations").setVisible(true);
    // Slots count from 0, the buttons in the layout from 1: slot 2 is btn_tab_3.
    for (int slot = 0; slot < formations; ++slot)
        get<Button>("btn_tab_" + std::to_string(slot + 1)).onTap([this, slot] { showFormation(slot); });
}

void TrialsSelectHeroController::viewDidLoad()
{
    keep(trialsMgr().addModuleEventListener([this](const TrialsEvent& event) {
        if (event.kind != TrialsEvent::Begun)
            return;
        // The timer from confirm ends with any answer, good or bad, so it can't fire after the
        // matter is settled.
        patience_.end();
        if (event.err) {
            setWaiting(false);
            return ErrHandle::Handle(event.err);
        }
        // The screens below stay for the way back, this one has done its work.
        UINavigationController& stack = *gNavigationController;
        // This screen leaves before the battle is entered, so the way back from the battle doesn't
        // lead to a team already sent.
        stack.popViewControllerAnimated();
        enterHeroBattle();
    }));
    HeroSelection::viewDidLoad();
    applyStyle(get<Button>("btn_tab_1"), "button.green.small");
}

std::vector<ObjectId> TrialsSelectHeroController::firstChoice() const
{
    // Only the first slot falls back on the strongest team. An empty slot 1 or 2 is returned
    // empty, so the player sees that nothing is kept there.
    if (auto saved = trialsMgr().GetFormationsByIndex(slot_); !saved.empty() || slot_ > 0)
        return saved;
    return heroMgr().strongestTeam();
}

void TrialsSelectHeroController::showFormation(int slot)
{
    // Has to run while slot_ still names the tab being left, or the team would be saved under the
    // new one. The first slot and an empty team are not sent from here.
    if (slot_ > 0 && !chosen().empty())
        trialsMgr().ReqSaveHeroFormations(chosen(), slot_);
    slot_ = slot;
    for (int each = 0; each < formations; ++each)
        applyStyle(get<Button>("btn_tab_" + std::to_string(each + 1)), each == slot ? "button.green.small" : "button.slate.small");
    // Comes after the change of slot_, which firstChoice reads.
    choose(firstChoice());
}

void TrialsSelectHeroController::confirm()
{
    // Lifted again by an answer with an error or by the timer below; after a good answer the whole
    // screen goes.
    setWaiting(true);
    WaitingView::starWaitingNoIndicator();
    auto& sign = stage().add<Node>();
    sign.setPosition({stage().width() / 2, stage().height() / 2});
    sign.setOrder(3000);
    playEffect(sign, "UI_zhandou");
    // Without an answer the player gets his button back.
    patience_ = scheduler().after(15s, [this] { setWaiting(false); });
    trialsMgr().ReqPVERandcode(zone_, chosen(), slot_);
}
