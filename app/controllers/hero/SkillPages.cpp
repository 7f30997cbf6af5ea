/*
 * Builds the pages on which a hero's slot skills and tree skills are rolled, improved, called and
 * learned. The step functions describe the present state as a Step: the skill now, the one to
 * come, hints and buttons. They are given ids and look the hero up afresh at each call, and they
 * return nullopt when he is gone. StepPage holds them as closures, one per tab, while the buttons
 * send requests through heroMgr(). The growthPages functions at the end are the way in from
 * outside.
 */
#include "app/controllers/hero/GrowthPages.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroLists.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/controllers/hero/StepParts.h"
#include "app/logic/hero/HeroMagic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/SkillTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/shop/TrialsTopWindow.h"

#include <algorithm>
#include <cmath>

using namespace stepParts;
using functionCommon::convertkDecimalStyle;
using HeroLogic::SlotKind;

namespace {

// Used for the skill in the slot as well as for one that was rolled and waits, so both sides of
// the page read alike.
Step::Side slotSide(const tutorial::HeroSkillDataPB& skill)
{
    return {.cell = {.objectID = {skill.skillid(), 0}, .lv = skill.lv()},
            .name = DescriptionLT::GetName(skill.skillid()),
            .text = heroTexts::rolled(skill) + "\n" + heroTexts::worksFor(skill.skillid())};
}

// What a roll may bring: nothing that he knows already.
std::vector<Step::Chance> chancesOf(const HeroItem& hero, int slot, SlotKind kind, const tutorial::HeroSkillDataPB& now)
{
    // Looks through all entries of his slot list, not just this slot. The present skill is
    // compared on its own, so it is left out whether or not that list holds it. A rolled skill
    // that still waits in replaceskilldata doesn't count as known.
    const auto isKnown = [&](int skill) {
        return std::ranges::any_of(hero.data().skillsoltdatalist(), [&](const auto& known) { return known.skilldata().skillid() == skill; }) ||
               now.skillid() == skill;
    };
    std::vector<Step::Chance> chances;
    // The chances are worded at the level of the present skill: with that at level 5, they are all
    // described at level 5.
    for (const SkillRandomRow& row : HeroLT::GetHeroSkillRandomListByIndex(slot, int(kind)))
        if (!isKnown(row.SkillID))
            chances.push_back({row.SkillID, DescriptionLT::GetName(row.SkillID),
                               functionCommon::getSkillName(row.SkillID, true, now.lv()) + "\n" + heroTexts::worksFor(row.SkillID)});
    return chances;
}

// Without a condition from HeroLogic::reroll the page still shows the skill and its chances, but
// has no buttons.
std::optional<Step> rerollStep(ObjectId id, int slot, SlotKind kind)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    const auto* const entry = hero ? HeroLogic::slotOf(hero->data(), slot, kind) : nullptr;
    if (!entry)
        return std::nullopt;
    Step step{.now = slotSide(entry->skilldata()), .hero = id.ObjectID};
    // Skill id 0 means that no roll is waiting to be accepted.
    const bool hasRolled = entry->replaceskilldata().skillid() != 0;
    if (hasRolled)
        step.next = slotSide(entry->replaceskilldata());
    step.heading = textOf("pub_lab_possible_ability_tip");
    step.chances = chancesOf(*hero, slot, kind, entry->skilldata());
    const auto cond = HeroLogic::reroll(id.ObjectID, slot, kind);
    if (!cond)
        return step;
    // This is the object id of what is paid with; the amount is the value of the same entry.
    const int price = cond->front().key;
    const auto owned = playerMgr().GetGoodsCount(price);
    // Stays null for a passive slot, so isRunning() is also handed null here.
    const TimeInfoPtr busy = kind == SlotKind::Live ? hero->liveSkillTime() : nullptr;  // it works or rests
    // Runs when the button is tapped, after this function has returned, hence the captures by
    // value. If a roll is still waiting, the player has to confirm before the request goes out.
    const auto roll = [=] {
        const auto send = [=] {
            WaitingView::startWaiting();
            heroMgr().ReqRefreshSkill(id, slot, kind);
        };
        if (hasRolled)
            ErrHandle::SureTip({.content = textOf("hero_skill_again_sure"), .lBtnCallback = send});
        else
            send();
    };
    // The order matters, as the lines below reach the buttons by index: 0 accepts the waiting
    // roll, 1 rolls again. A running timer blocks only the first. Owning exactly the price is
    // enough for the second.
    step.ways = {
        way(
            textOf("btn_title_replace"), [=] { heroMgr().ReqReplaceSkill(id, slot, kind); },
            hasRolled && !isRunning(busy) && HeroLogic::mayGrow(hero->data())),
        Step::Way{.title = textOf("task_refresh"), .isEnabled = owned >= cond->front().value && HeroLogic::mayGrow(hero->data()), .run = roll}};
    if (!HeroLogic::mayGrow(hero->data())) {
        step.hint = textOf("hero_add_exp_err");
        step.isHintMissing = true;
    }
    step.ticks = isRunning(busy);
    if (step.ticks) {
        const SkillDataRow* const row = HeroLT::GetSkillData(entry->skilldata().skillid(), entry->skilldata().lv());
        // Replacing has to wait for work and rest together. With 60 seconds of work left and a
        // CdTime of 300 the text says 360 seconds; if he is resting already, the 60 stand alone. A
        // skill without a row adds nothing.
        const std::int64_t rest = entry->skilldata().alive() && row ? row->CdTime.count() : 0;  // follows its work
        step.ways[0].above = textOf("hero_skill_replace_in", {{"time", functionCommon::getTimeStringBySeconds(busy->remaining() + rest)}});
    }
    step.ways[1].style = kind == SlotKind::Live ? "button_gold" : "button_slate";
    step.ways[1].currency = price;
    // Rounded for display only; the check on the button compares with the value as it is.
    step.ways[1].price = std::llround(cond->front().value);
    step.ways[1].above = valueText(DescriptionLT::GetName(price), convertkDecimalStyle(owned));
    return step;
}

// Shows the slot's skill beside the same skill one level up, for instance 4 and 5. At the top
// level there is no next side and no button, just the hint.
std::optional<Step> improveStep(ObjectId id, int slot, SlotKind kind)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    const auto* const entry = hero ? HeroLogic::slotOf(hero->data(), slot, kind) : nullptr;
    if (!entry)
        return std::nullopt;
    const auto& skill = entry->skilldata();
    Step step{.now = slotSide(skill), .hero = id.ObjectID};
    const auto cond = HeroLogic::nextSlotSkill(hero->data(), slot, kind);
    if (!cond) {
        step.hint = textOf("tech_max_level");
        return step;
    }
    step.next = Step::Side{.cell = {.objectID = {skill.skillid(), 0}, .lv = skill.lv() + 1},
                           .name = DescriptionLT::GetName(skill.skillid()),
                           .text = functionCommon::getSkillName(skill.skillid(), true, skill.lv() + 1)};
    // The same answer fills the page and decides on the button, so the two can't disagree.
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    step.ways = {
        way(textOf("building_btn_upgrade"), [=] { heroMgr().ReqUpdateSkill(id, slot, kind); }, asked.isMet && HeroLogic::mayGrow(hero->data()))};
    return step;
}

// Call it, stop it, or wait until it has rested.
std::optional<Step> callStep(ObjectId id)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    const auto* const skill = hero ? hero->liveSkill() : nullptr;
    if (!skill)
        return std::nullopt;
    Step step{.now = slotSide(*skill), .hero = id.ObjectID};
    const SkillDataRow* const row = HeroLT::GetSkillData(skill->skillid(), skill->lv());
    // Without a row for this skill and level both times are left out, and the rest of the page
    // still works.
    if (row) {
        step.facts.push_back({textOf("hero_skill_works_for"), functionCommon::getTimeStringBySeconds(row->AliveTime.count())});
        step.facts.push_back({textOf("hero_skill_rests_for"), functionCommon::getTimeStringBySeconds(row->CdTime.count())});
    }
    const TimeInfoPtr time = hero->liveSkillTime();
    // One timer serves both phases, and alive() tells which: running and alive is time left to
    // work, running and not alive is time left to rest. With no timer running, the general tip
    // stands.
    step.hint = !isRunning(time) ? textOf("hero_active_skill_tip")
                : skill->alive() ? textOf("goblin_shop_time", {{"time", functionCommon::getTimeStringBySeconds(time->remaining())}})
                                 : textOf("hero_skill_cooling_time", {{"time", functionCommon::getTimeStringBySeconds(time->remaining())}});
    step.ticks = isRunning(time);
    // While the skill works, stopping it is the one thing on offer, and magic and post aren't
    // looked at.
    if (skill->alive()) {
        step.ways = {{.title = textOf("btn_title_cancel"), .style = "button_red", .run = [id] { growthPages::stopLiveSkill(id); }}};
    } else {
        const std::int64_t cost = HeroMagic::costOf(*skill);
        const std::int64_t magic = HeroMagic::owned(hero->data().baseproperty(), activityMgr().serverTime());
        step.facts.push_back({textOf("hero_mp_consume", {{"cur", cost}}), textOf("hero_mp_left", {{"value", magic}})});
        const bool mayAct = HeroLogic::mayGrow(hero->data());
        const bool fits = isOnItsPost(*hero, *skill);
        const auto appoint = [id] { openWindow<PosSelectLayer>(id); };
        // While he rests, the cooling time stays as the hint. Otherwise the first obstacle wins:
        // his state, then his post, then magic. His state comes without a remedy, for a post
        // wouldn't help him then.
        if (!isRunning(time) && !(mayAct && fits)) {
            step.hint = mayAct ? textOf("hero_skill_not_pos") : heroTexts::state(hero->state());
            step.isHintMissing = true;
            if (mayAct)
                step.remedy = appoint;
        } else if (!isRunning(time) && magic < cost) {
            // Reached only when state and post are fine. With a cost of 30 and 20 left, the hint
            // names both numbers and the remedy opens the purchase.
            step.hint = textOf("hero_mp_consume", {{"cur", cost}}) + "   " + textOf("hero_mp_left", {{"value", magic}});
            step.isHintMissing = true;
            step.remedy = [id] { growthPages::buyMagic(id); };
        }
        // The first button offers a post if that is what he lacks, otherwise magic. Step::Way is
        // spelled out because bare braces can't stand in a conditional expression. The call itself
        // needs all four: no running timer, enough magic, a state that lets him act, and the right
        // post.
        step.ways = {mayAct && !fits ? Step::Way{.title = textOf("hero_choose_post"), .style = "button_slate", .run = appoint}
                                     : Step::Way{.title = textOf("hero_buy_mp_title"),
                                                 .style = "button_slate",
                                                 .isEnabled = mayAct,
                                                 .run = [id] { growthPages::buyMagic(id); }},
                     way(textOf("marchview_button_buy"), [id] { heroMgr().ReqAliveSkill(id); }, !isRunning(time) && magic >= cost && mayAct && fits)};
    }
    return step;
}

std::unique_ptr<TrialsTopWindow> magicWindow(ObjectId id)
{
    // Purchases are added up over all the Leader heroes, so buying for one raises the count for
    // the others. If two of them bought 1 and 2 times, the text speaks of purchase 4 and the price
    // is taken for 3 already made.
    std::int64_t bought = 0;
    for (const HeroItem* const hero : heroMgr().GetSelfHeroItemListByType(HeroLine::Leader))
        bought += HeroMagic::bought(hero->data().baseproperty(), activityMgr().serverTime());
    return std::make_unique<TrialsTopWindow>(TrialsTopWindow::Param{
        .titleDes = textOf("hero_buy_mp_title"),
        .text = textOf("hero_mp_buy", {{"number", HeroMagic::perPurchase}, {"times", bought + 1}}),
        .money = HeroMagic::price(bought),
        .callBack = [id] { heroMgr().ReqBuymagic(id); }});
}

// Level 0 stands for a skill not learned yet: its cell is white, and the next side, level 1, is
// blue. At the top level the page ends with a hint and no buttons.
std::optional<Step> treeSkillStep(ObjectId id, int skill)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    if (!hero)
        return std::nullopt;
    const int lv = HeroLogic::learned(hero->data().skilllist(), skill);
    const auto side = [&](int level) {
        return Step::Side{.cell = {.objectID = {skill, 0}, .layer = level > 0 ? Colors::BLUE : Colors::WHITE},
                          .name = textOf("prison_lv", {{"lv", level}}),
                          .text = heroTexts::treeSkill(skill, level)};
    };
    Step step{.now = side(lv), .hero = id.ObjectID};
    const auto cond = HeroLogic::nextTreeSkill(hero->data(), skill);
    if (!cond) {
        step.hint = textOf("tech_max_level");
        return step;
    }
    step.next = side(lv + 1);
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    // Names the lack of skill points, say 1 owned of 2 needed, unless the conditions have already
    // marked a hint as missing.
    if (const auto points = asked.materials.find(objectCateID::SKILL_POINT);
        !asked.isHintMissing && points != asked.materials.end() && points->second.owned < points->second.needed)
        step.hint = textOf("skill_point_cond");
    const bool mayLearn = asked.isMet && HeroLogic::mayGrow(hero->data());
    // Both buttons share one condition, though they send different requests. They are styled by
    // index below, so their order has to stay.
    step.ways = {way(
                     textOf("pvp_skill_upgrade_all"), [=] { heroMgr().UpgradeAllSkill(id, skill); }, mayLearn),
                 way(textOf("btn_title_study_skill"), [=] { heroMgr().UpgradeSkill(id, skill); }, mayLearn)};
    step.ways[0].style = "button_slate";
    step.ways[1].sound = Sound::TimeOver;
    step.ways[1].above = textOf("skill_point_num", {{"value", hero->data().skilllist().skillpoint()}});
    return step;
}

using Page = std::unique_ptr<StepPage>;

// The closures hold ids and no pointers to the hero, so they can outlive his HeroItem. A live slot
// gets the calling tab in front, which moves rolling and improving from places 0 and 1 to 1 and 2.
Page slotSkillPage(ObjectId hero, int slot, SlotKind kind)
{
    std::vector<StepPage::Tab> tabs{{textOf("task_refresh"), [=] { return rerollStep(hero, slot, kind); }},
                                    {textOf("reconstruction_btn_up"), [=] { return improveStep(hero, slot, kind); }}};
    if (kind == SlotKind::Live)
        tabs.insert(tabs.begin(), {textOf("marchview_button_buy"), [=] { return callStep(hero); }});
    return std::make_unique<StepPage>(nameOf(hero), std::move(tabs));
}

Page treeSkillPage(ObjectId hero, int skill)
{
    return std::make_unique<StepPage>(DescriptionLT::GetName(skill), std::vector<StepPage::Tab>{{{}, [=] { return treeSkillStep(hero, skill); }}});
}

// The first Leader is looked up inside the lambdas, thus when a page is built and not when the
// list is filled.
const ListedScreens skillPages{[](ScreenList& list) {
    static constexpr int treeSkill = 53040;
    list.add<StepPage>("PubHeroAbilityController", [] { return slotSkillPage(first(HeroLine::Leader), 1, SlotKind::Passive); });
    list.add<StepPage>("HeroActivationSkillsTopWindow", [] { return slotSkillPage(first(HeroLine::Leader), 1, SlotKind::Live); });
    list.add<TrialsTopWindow>("HeroBuyMpTopWindow", [] { return magicWindow(first(HeroLine::Leader)); });
    list.add<StepPage>("HeroTechPopLayer", [] { return treeSkillPage(first(HeroLine::Leader), treeSkill); });
}};

} // namespace

namespace growthPages {

void openSlotSkill(ObjectId hero, int slot, SlotKind kind)
{
    gNavigationController->pushViewController(slotSkillPage(hero, slot, kind));
}

// Count and price are worked out as the window opens and don't change while it stays open.
void buyMagic(ObjectId hero)
{
    functionCommon::addWidgetToCurWindowEx(magicWindow(hero));
}

// Sends nothing until the player confirms; the waiting view goes up just before the request.
void stopLiveSkill(ObjectId hero)
{
    ErrHandle::SureTip({.content = textOf("hero_skill_end_sure"), .lBtnCallback = [hero] {
                            WaitingView::startWaiting();
                            heroMgr().ReqCancelSkill(hero);
                        }});
}

void openTreeSkill(ObjectId hero, int skill)
{
    gNavigationController->pushViewController(treeSkillPage(hero, skill));
}

}
