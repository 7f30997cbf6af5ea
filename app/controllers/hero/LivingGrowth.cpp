/*
 * Celebrates one hero's growth on a layer over the whole display, then takes itself away. The
 * constructor does it in one pass: name, rank and power, then the figure, the floating gains, the
 * timer and, where one has opened, the new skill. What needs the figure comes last, because the
 * constructor stops where there is none. A tap and the timer both end in closeCallBack(), which
 * sends event_close_hero_up_back.
 */
#include "app/controllers/hero/LivingGrowth.h"

#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/hero/StepParts.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/Sounds.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/widget/NumJump.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

#include <fmt/format.h>

using namespace std::chrono_literals;

namespace {

const ListedScreens livingGrowth{[](ScreenList& list) {
    list.add<PveHeroUpgradeToWindow>("PveHeroUpgradeToWindow", [] {
        const HeroItem& hero = *heroMgr().GetHeroItemByID(stepParts::first(HeroLine::Trials));
        const auto now = hero.figures();
        // Half of today's power stands in for the old one, so that the counter has a way to go:
        // 5000 starts from 2500.
        PveHeroUpgradeToWindow::Param param{.objectID = hero.id(),
                                            .skillID = HeroLT::GetPveHeroPropertyBase(hero.GetObjectID())->SkillID[0],
                                            .oldPower = hero.power(HeroLine::Trials) / 2};
        for (const int id : {HeroProperty::P_Armor, HeroProperty::P_Fire, HeroProperty::P_Tech})
            param.propertyList.emplace_back(heroTexts::property(id), fmt::format("+{:.0f}", HeroPower::property(now, id)));
        return std::make_unique<PveHeroUpgradeToWindow>(param);
    });
}};

}

PveHeroUpgradeToWindow::PveHeroUpgradeToWindow(const Param& param)
{
    constexpr auto each = 1100ms;
    constexpr auto afterLast = 3s;
    constexpr float scale = 2.2f;
    setSize(screen().size());
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    addChild(loadLayout("living_growth"));
    get("close_view").onTap([this] { closeCallBack(); });
    keep(gViewEvent.addBackSecondEventView([this] { remove(); }));
    functionCommon::playSoundDeffect(Sound::Victory);

    get<Label>("lab_name").setText(stepParts::nameOf(param.objectID));
    // Name and figure need only the id. Rank and power need the hero himself, so without him they
    // stay unfilled and the power is hidden.
    if (const HeroItem* const hero = heroMgr().GetHeroItemByID(param.objectID)) {
        const auto& base = hero->data().baseproperty();
        get<Label>("lab_rank").setText(heroTexts::layer(base.pvelayer()) + "   " + heroTexts::stars(base.pvestar()));
        // The old number has to be in place before refresh() gets the new one, or there is nothing
        // to count up from.
        get<NumJump>("power").setNumber(param.oldPower);
        get<NumJump>("power").refresh(hero->power(HeroLine::Trials));
    }
    get("power").setVisible(heroMgr().GetHeroItemByID(param.objectID) != nullptr);

    Node& stage = get("stage");
    // Whoever has no figure waits for a tap.
    if (!functionCommon::showHero3D(
            stage, {.ObjectID = param.objectID.ObjectID, .pos = {stage.width() / 2, 20}, .actionList = {"idle", "victory"}, .scale = scale}))
        return;
    stepParts::floatGains(stage, param.propertyList, each, each);
    // One beat for each gain, one more, and then the rest: three gains stay for 4 × 1.1 + 3 = 7.4
    // seconds, none at all for 4.1.
    run(sequence(delay(each * static_cast<int>(param.propertyList.size() + 1) + afterLast), call([this] { closeCallBack(); })));
    if (param.skillID != 0)
        showSkill(param.skillID, stage);
}

void PveHeroUpgradeToWindow::showSkill(int skill, Node& stage)
{
    constexpr float aside = 150;
    stage.run(moveBy(800ms, {engine::isRightToLeft() ? aside : -aside, 0}));
    Node& panel = get("panel_skill");
    panel.setVisible(true);
    Node& place = panel.get("place");
    place.add<PveEquipCell>(PveEquipCell::Cell{.objectID = {skill, 0}, .layer = Colors::PURPLE}, place.width())
        .setPlacement({.middleX = true, .middleY = true});
    panel.get<Label>("lab_skill").setText(DescriptionLT::GetName(skill));
}

void PveHeroUpgradeToWindow::closeCallBack()
{
    // Tap and timer may both arrive; the second must not send the event again.
    if (!isAlive())
        return;
    remove();
    // Sent after remove(), so nothing from here on may touch a member.
    gViewEvent.dispatchEvent(event_close_hero_up_back{});
}
