/*
 * Turns the conditions of a growth step into the parts that StepPage draws, and gives the page its
 * ways to other heroes and pieces. askedOf compares a condition with what city and hero have, and
 * fill writes the outcome into a Step, with the first lack as its hint. The callbacks handed to a
 * page keep ids and look the heroes up when they run, so they follow later changes. When they lead
 * on, they close the current page before they open the next, so that pages don't pile up.
 */
#include "app/controllers/hero/StepParts.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/ResourceGetController.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/ChoiceWindow.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <cmath>

namespace {

std::function<void()> wayTo(int missing, ObjectId hero)
{
    switch (missing) {
    case objectCateID::HERO_LV:
    case objectCateID::SKILL_POINT: return [hero] { openExperience(hero, HeroLine::Leader); };
    case objectCateID::PVE_HERO_LV: return [hero] { openExperience(hero, HeroLine::Trials); };
    case objectCateID::PVE_HERO_LAYER: return [hero] { growthPages::openRank(hero); };
    case objectCateID::PVE_HERO_SKILL_POINT: return growthPages::buyTrialPoints;
    default: break;
    }
    // What the switch doesn't name is either a skill to be reached in the hero's tree or, failing
    // that, a material to be found.
    if (HeroLogic::Means::isReached(missing))
        return [hero, missing] { growthPages::openTreeSkill(hero, missing); };
    return [missing] { stepParts::findMore(missing); };
}

} // namespace

namespace stepParts {

Asked askedOf(const HeroItem& hero, const HeroLogic::Cond& cond, bool needsHim)
{
    Asked asked;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a condition or a current city nothing can be compared, and the caller gets an Asked
    // as it was created.
    if (!cond || !city)
        return asked;
    const HeroLogic::Means means{*city, hero.data(), static_cast<double>(heroMgr().getPveSkillPointData().count)};
    const GeneralLogic::CondCheck check = GeneralLogic::CheckCond(means, *cond);
    asked.isMet = check.met;
    for (const auto& [key, amount] : check.amounts) {
        const bool isMissing = amount.owned < amount.needed;
        // The amounts fall into two kinds: what is reached, such as a level, becomes the hint;
        // what is owned goes into the materials.
        if (!HeroLogic::Means::isReached(key)) {
            asked.materials[key] = amount;
            if (isMissing && !asked.remedy)
                asked.remedy = wayTo(key, hero.id());
            continue;
        }
        // A level that is met fills the hint only while it is empty, and one that is short
        // replaces it. If the first is met and the second is short, the second is shown.
        if (!asked.hint.empty() && !isMissing)
            continue;
        asked.hint = heroTexts::needed(key, amount.needed);
        if (isMissing && !asked.isHintMissing)
            asked.remedy = wayTo(key, hero.id());  // a level comes before a material
        asked.isHintMissing = isMissing;
    }
    // A hero who may not grow outweighs the other reasons, and there is no place to send the
    // player for it, so the remedy is dropped. isMet still speaks of the condition alone.
    if (needsHim && !HeroLogic::mayGrow(hero.data())) {
        asked.hint = textOf("hero_add_exp_err");
        asked.isHintMissing = true;
        asked.remedy = nullptr;
    }
    return asked;
}

std::string lacking(const Asked& asked)
{
    // The hint comes before the materials, of which the first short one is named, with amounts
    // such as 3 / 5. An empty result means that nothing is short; fill builds on that.
    if (asked.isHintMissing)
        return asked.hint;
    for (const auto& [material, amount] : asked.materials)
        if (amount.owned < amount.needed)
            return valueText(DescriptionLT::GetName(material),
                             functionCommon::convertkDecimalStyle(amount.owned) + " / " + functionCommon::convertkDecimalStyle(amount.needed));
    return {};
}

// The first thing that is short stands above the button: that is why it is grey.
void fill(Step& step, const Asked& asked)
{
    const std::string lack = lacking(asked);
    step.materials = asked.materials;
    step.hint = lack.empty() ? asked.hint : lack;
    step.isHintMissing = !lack.empty();
    step.remedy = asked.remedy;
    // Without materials the heading stays as the caller has set it, for instance above chances.
    if (!asked.materials.empty())
        step.heading = textOf("title_upgrade_consume");
}

void findMore(int material)
{
    if (material == objectCateID::SILVER)
        gNavigationController->pushNew<ResourceGetController>(material);
    else
        growthPages::whereToGet(material);
}

Step::Way way(std::string title, std::function<void()> send, bool isEnabled)
{
    // The waiting view goes up before the action is sent. Taking it down is not done here.
    return {.title = std::move(title), .isEnabled = isEnabled, .run = [send = std::move(send)] {
                WaitingView::startWaiting();
                send();
            }};
}

Step::Fact fact(const std::string& name, double now, double then)
{
    // Both values are rounded down before they are subtracted, so that the numbers on display add
    // up: 10.6 to 12.4 shows 10 and +2. From 10.2 to 10.9 no gain is shown.
    const auto before = static_cast<std::int64_t>(std::floor(now));
    const auto gain = static_cast<std::int64_t>(std::floor(then)) - before;
    return {name, functionCommon::convertkDecimalStyle(before), gain > 0 ? "+" + functionCommon::convertkDecimalStyle(gain) : std::string{}};
}

std::vector<Step::Fact> compared(const PairList& now, const PairList& then)
{
    // Properties that only the later state has join the list with 0, so that they appear as gains
    // and not at all as gaps.
    PairList all = now;
    for (const Pair& property : then)
        all.add(property.key, 0);
    std::vector<Step::Fact> facts;
    for (const Pair& property : all) {
        // Differences of doubles are rarely exactly zero; without this limit an unchanged value
        // could show a gain or a loss of nothing.
        constexpr double noise = 1e-6;
        const double change = then.value(property.key) - property.value;
        Step::Fact fact{.name = heroTexts::addition(property.key), .now = heroTexts::share(property.value)};
        if (std::abs(change) > noise)
            fact.gain = (change > 0 ? "+" : "−") + heroTexts::share(std::abs(change));
        fact.isLoss = change < -noise;
        facts.push_back(std::move(fact));
    }
    return facts;
}

void offerHeroes(StepPage& page, std::function<void(ObjectId hero, int tab)> open)
{
    // The list is built on the tap, so it shows the heroes and marks of that moment. The tab is
    // read then, too, because the page is gone when open runs.
    page.setCorner([&page, open = std::move(open)] {
        std::vector<ChoiceWindow::Choice> choices;
        for (const HeroItem* const hero : heroMgr().GetSelfHeroItemListByType(HeroLine::Trials)) {
            const auto& base = hero->data().baseproperty();
            choices.push_back(
                {.id = "choice_" + std::to_string(hero->GetObjectID()),
                 .cell = {.objectID = hero->id(),
                          .layer = base.pvelayer(),
                          .lv = base.pvelv(),
                          .pveStar = base.pvestar(),
                          .tanhao = heroEntries::canGrow(*hero, HeroLine::Trials)},
                 .name = hero->name(),
                 .choose = [open, id = hero->id(), tab = page.chosen()] {
                     gNavigationController->popViewControllerAnimated();
                     open(id, tab);
                 }});
        }
        functionCommon::addWidgetToCurWindowEx(std::make_unique<ChoiceWindow>(textOf("hero_list_replace"), std::move(choices)));
    });
}

void offerPieces(StepPage& page, ObjectId hero, HeroLine line, std::function<void(int slot, int tab)> open)
{
    page.setCorner([&page, hero, line, open = std::move(open)] {
        const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
        std::vector<ChoiceWindow::Choice> choices;
        // Slots count from 1. An unknown hero ends the loop at once, and the empty list then leads
        // to the tip below instead of an empty window.
        for (int slot = 1; item && slot <= item->slots(line).size(); ++slot) {
            HeroEntry entry = heroEntries::ofSlot(*item, line, slot);
            if (entry.isMissing)
                continue;
            entry.cell.tanhao = entry.isReady;
            choices.push_back(
                {.id = "choice_" + std::to_string(slot), .cell = entry.cell, .name = entry.name, .choose = [open, slot, tab = page.chosen()] {
                     gNavigationController->popViewControllerAnimated();
                     open(slot, tab);
                 }});
        }
        if (choices.empty())
            return ErrHandle::PopupTip({.content = textOf("hero_slot_empty")});
        functionCommon::addWidgetToCurWindowEx(std::make_unique<ChoiceWindow>(textOf("piece_list_replace"), std::move(choices)));
    });
}

void goOnWithOthers(StepPage& page, ObjectId hero, int tab)
{
    page.setNext([hero, tab] {
        const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
        // Stops at the first entry that is ready and can be opened. If there is none, the page
        // stays where it is.
        for (const HeroEntry& entry : item ? heroEntries::of(*item, HeroLine::Trials, tab) : std::vector<HeroEntry>{})
            if (entry.isReady && entry.open) {
                gNavigationController->popViewControllerAnimated();
                return entry.open();
            }
    });
}

void floatGains(Node& from, const std::vector<std::pair<std::string, std::string>>& gains, Seconds first, Seconds each)
{
    Seconds wait = first;
    for (const auto& [name, gain] : gains) {
        auto& label = from.add<Label>(name + " " + gain, 24.f);
        label.setName("lab_gain");
        applyStyle(label, "label.enough");
        label.setOutline(2);
        label.setOrder(1);
        // The labels are added together but wait for their turn, and must not be seen until then.
        // With first = 0.5 s and each = 0.3 s they appear after 0.5, 0.8 and 1.1 s.
        label.setOpacity(0);
        label.setPosition({from.width() / 2, from.height() * 0.6f});
        // The fading fills the last 400 of the 1000 ms, so the label vanishes just as it stops
        // rising and can then be removed.
        auto rise = together(moveBy(std::chrono::milliseconds{1000}, Vec2{0, 80}),
                             sequence(delay(std::chrono::milliseconds{600}), fadeOut(std::chrono::milliseconds{400})));
        label.run(sequence(delay(wait), call([] { functionCommon::playSoundDeffect(Sound::ShowGood); }), fadeIn(std::chrono::milliseconds{120}),
                           std::move(rise), removeSelf()));
        wait += each;
    }
}

std::string nameOf(ObjectId hero)
{
    const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
    return item ? item->name() : std::string{};
}

ObjectId first(HeroLine line)
{
    const auto& all = heroMgr().GetSelfHeroItemListByType(line);
    // Without heroes of this line the result is an empty id, which callers have to expect.
    return all.empty() ? ObjectId{} : all.front()->id();
}

}
