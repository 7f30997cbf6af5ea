/*
 * Builds the pages on which a hero, a skill or a worn piece is taken one step further. The step
 * functions turn the managers' present state into a Step with what is now, what follows, what it
 * asks and the ways to act, or give nullopt when the subject isn't there. The page functions wrap
 * them as tabs that hold ids, so data is looked up anew each time a tab builds its step.
 * growthPages pushes these pages, and the listed screens open them by name for the first hero of a
 * line. Changes are requested from the managers, not made here.
 */
#include "app/controllers/hero/GrowthPages.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/StepPage.h"
#include "app/logic/general/Additions.h"
#include "app/logic/hero/HeroSteps.h"
#include "app/logic/hero/SkillValues.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/HeroFigures.h"
#include "app/util/HeroTexts.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/overlay/WaitingView.h"

#include <cmath>

#include <fmt/format.h>

using functionCommon::convertkDecimalStyle;
using GeneralLogic::CondCheck;

namespace {

constexpr int slots = 6;  // of a hero, on either line

HeroMgr& heroes() { return gModuleMgr.sharedMgr<HeroMgr>(); }
EquipCardMgr& equipment() { return gModuleMgr.sharedMgr<EquipCardMgr>(); }

// Used when no city is at hand; askedOf() prefers the current city, so that conditions can be
// checked against it as well.
HeroSteps::Means meansOf(const HeroItem& hero)
{
    return {gModuleMgr.sharedMgr<ItemMgr>(), hero.data(), static_cast<double>(heroes().getPveSkillPointData().count)};
}

// What a step asks, with levels apart: they stand below the materials.
struct Asked {
    bool isMet = false;
    std::map<int, GeneralLogic::Amount> materials;
    std::string hint;
    bool isHintMissing = false;
};
Asked askedOf(const HeroItem& hero, const HeroSteps::Cond& cond)
{
    // Without a condition there is no further step; isMet stays false, so a button that depends on
    // it is disabled.
    Asked asked;
    if (!cond)
        return asked;
    CityMgr& city = gModuleMgr.sharedMgr<CityMgr>();
    const CityItem* const view = city.GetCurrentCityItem();
    const HeroSteps::Means means = view ? HeroSteps::Means{*view, hero.data(), static_cast<double>(heroes().getPveSkillPointData().count)}
                                        : meansOf(hero);
    const CondCheck check = GeneralLogic::CheckCond(means, *cond);
    asked.isMet = check.met;
    for (const auto& [key, amount] : check.amounts) {
        // Keys that are spent become materials. The rest are things to be reached, such as levels,
        // and end up in the hint.
        if (!HeroSteps::Means::isReached(key)) {
            asked.materials[key] = amount;
            continue;
        }
        // There is room for one hint. The first condition fills it, and later ones replace it only
        // if they are missing. With one condition met and the next one unmet, the unmet one is
        // shown; of several unmet ones the last stays.
        const bool isMissing = amount.owned < amount.needed;
        if (!asked.hint.empty() && !isMissing)
            continue;
        asked.hint = heroTexts::needed(key, amount.needed);
        asked.isHintMissing = isMissing;
    }
    return asked;
}

void fill(Step& step, const Asked& asked)
{
    step.materials = asked.materials;
    step.hint = asked.hint;
    step.isHintMissing = asked.isHintMissing;
    // The heading is left alone when no material is asked, so one that was set before, as in
    // rerollStep(), is not overwritten.
    if (!asked.materials.empty())
        step.heading = textOf("title_upgrade_consume");
}

// Everything waits until the host has answered: a second tap would pay again.
Step::Way way(std::string title, std::function<void()> send, bool isEnabled = true)
{
    // The waiting view starts before the request goes out, so there is no moment in which a second
    // tap gets through.
    return {.title = std::move(title), .isEnabled = isEnabled, .run = [send = std::move(send)] {
                WaitingView::startWaiting();
                send();
            }};
}

std::string whole(double value)
{
    // Rounded down, never up, so the player isn't shown a point he doesn't have yet.
    return convertkDecimalStyle(static_cast<std::int64_t>(std::floor(value)));
}

Step::Fact fact(const std::string& name, double now, double then)
{
    // The difference of the rounded values, not the rounded difference, so that the row adds up:
    // 10.6 to 12.4 shows 10 and +2, whereas 1.8 rounded down would show +1. Without a gain the
    // text stays empty.
    const auto gain = static_cast<std::int64_t>(std::floor(then)) - static_cast<std::int64_t>(std::floor(now));
    return {name, whole(now), gain > 0 ? "+" + convertkDecimalStyle(gain) : std::string{}};
}

// The layer is passed in, since the next side shows one that the hero doesn't have yet; level and
// stars are his own.
PveEquipCell::Cell trialCell(const HeroItem& hero, int layer)
{
    return {.objectID = hero.id(), .layer = layer, .lv = hero.lv(HeroLine::Trials), .pveStar = hero.data().baseproperty().pvestar()};
}

void showFigures(Step& step, const HeroPower::TrialHero& now, const HeroPower::TrialHero& then)
{
    // Power is listed even without a gain. A property needs a rise that is visible after rounding
    // down, so with equal heroes on both sides just the power row remains.
    step.facts.push_back(fact(DescriptionLT::GetName(objectCateID::POWER), HeroPower::power(now), HeroPower::power(then)));
    for (const int id : {HeroProperty::P_MaxHP, HeroProperty::P_PhyAtk, HeroProperty::P_EnergyAtk, HeroProperty::P_PhyDef, HeroProperty::P_EnergyDef}) {
        const double before = HeroPower::property(now, id);
        const double after = HeroPower::property(then, id);
        if (std::floor(after) > std::floor(before))
            step.facts.push_back(fact(heroTexts::property(id), before, after));
    }
}

std::optional<Step> layerStep(ObjectId id)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    // Ids can outlive the hero, as the page holds the id and not the item; then there is no step
    // to show.
    if (!hero)
        return std::nullopt;
    const int layer = hero->data().baseproperty().pvelayer();
    Step step{.now = {.cell = trialCell(*hero, layer), .name = heroTexts::layer(layer)}};
    const auto cond = HeroSteps::nextLayer(hero->data());
    const auto now = hero->figures();
    auto then = now;
    // At the highest layer the step has no next side and no ways. The same hero is passed twice,
    // so the power stands there without a gain.
    if (!cond) {
        step.hint = textOf("lab_hero_layer_max");
        showFigures(step, now, now);
        return step;
    }
    // Then is a copy in which the layer alone is raised, so the figures show what this one step
    // brings and nothing else.
    ++then.layer;
    step.next = Step::Side{.cell = trialCell(*hero, layer + 1), .name = heroTexts::layer(layer + 1)};
    showFigures(step, now, then);
    // These rows have no present value: the skill is named in the place of the gain.
    for (const int skill : HeroLT::GetPveUpgradeLayerUnlockSkill(id.ObjectID, layer + 1))
        step.facts.push_back({textOf("title_skill_unlock"), {}, DescriptionLT::GetName(skill)});
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    // The function keeps the id and not the hero pointer, since it runs at a later tap. Both the
    // means and mayGrow() must allow the step.
    step.ways = {way(textOf("hero_rank_up"), [id] { heroes().sendUpgradePveHerolayer(id); }, asked.isMet && HeroSteps::mayGrow(hero->data()))};
    return step;
}

std::optional<Step> starStep(ObjectId id)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    if (!hero)
        return std::nullopt;
    const auto& base = hero->data().baseproperty();
    // Differs from trialCell() in the stars alone, which it takes as an argument to draw both
    // sides alike.
    const auto cellOf = [&](int star) {
        PveEquipCell::Cell cell = trialCell(*hero, base.pvelayer());
        cell.pveStar = star;
        return cell;
    };
    Step step{.now = {.cell = cellOf(base.pvestar()), .name = heroTexts::stars(base.pvestar())}};
    const auto cond = HeroSteps::nextStar(hero->data());
    const auto now = hero->figures();
    auto then = now;
    // With no further star both heroes stay equal, so the figures can be drawn before the two
    // cases part.
    then.star += cond ? 1 : 0;
    showFigures(step, now, then);
    if (!cond) {
        step.hint = textOf("lab_hero_star_max");
        return step;
    }
    step.next = Step::Side{.cell = cellOf(then.star), .name = heroTexts::stars(then.star)};
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    step.ways = {way(textOf("hero_star_up"), [id] { heroes().sendUpgradePveHerostar(id); }, asked.isMet && HeroSteps::mayGrow(hero->data()))};
    return step;
}

// To the next hero of the same list: the page's corner.
template <class Open>
void toOther(StepPage& page, HeroLine line, ObjectId id, Open open)
{
    const auto& all = heroes().GetSelfHeroItemListByType(line);
    const auto at = std::ranges::find(all, id, &HeroItem::id);
    // With fewer than two heroes, or with one who isn't in this list, the page gets no corner.
    if (all.size() < 2 || at == all.end())
        return;
    // After the last hero the first one follows: of A, B, C, hero C leads to A.
    const ObjectId other = (at + 1 == all.end() ? all.front() : *(at + 1))->id();
    // The other id is worked out now and copied. The old page is popped before the new one opens,
    // so going through the heroes doesn't pile up pages.
    page.setCorner([other, open] {
        gNavigationController->popViewControllerAnimated();
        open(other);
    });
}

std::optional<Step> trialSkillStep(ObjectId id, int skill)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    // A missing hero counts as level 0 too, so one test covers both. A trial skill that isn't
    // learned has no page, unlike a tree skill, which can start from 0.
    const int lv = hero ? HeroSteps::learned(hero->data().pveskilllist(), skill) : 0;
    if (lv == 0)
        return std::nullopt;
    const auto side = [&](int level) {
        return Step::Side{.cell = {.objectID = {skill, 0}, .layer = Colors::PURPLE, .skillLv = level, .isTopTip = true},
                          .name = textOf("prison_lv", {{"lv", level}}),
                          .text = heroTexts::trialSkill(skill, level)};
    };
    Step step{.now = side(lv)};
    const auto cond = HeroSteps::nextTrialSkill(hero->data(), skill);
    if (!cond) {
        step.hint = textOf("pve_skill_max_tip");
        return step;
    }
    step.next = side(lv + 1);
    // The gains are those of the level to come: a skill at 4 reads the entries of 5.
    for (const auto& [property, gain] : HBattleDataLogic::gainsOf(skill, lv + 1))
        step.facts.push_back({heroTexts::property(property), {}, "+" + gain});
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    // Read once, so count, limit, time and price on the button belong together.
    const auto points = heroes().getPveSkillPointData();
    step.ways = {Step::Way{.title = textOf("pve_buy_skill_point"),
                           .style = "button_gold",
                           .above = textOf("pve_skill_tip", {{"curPoint", points.count}, {"limitPoint", points.limit},
                                                             {"time", points.nextIn > 0 ? functionCommon::getTimeStringBySeconds(points.nextIn) : textOf("pve_skill_limit")}}),
                           .currency = objectCateID::GOLD,
                           .price = points.price,
                           .run = growthPages::buyTrialPoints},
                 way(textOf("building_btn_upgrade"), [id, skill] { heroes().sendUpgradePveHeroSkill(id, skill); },
                     asked.isMet && HeroSteps::mayGrow(hero->data()))};
    return step;
}

std::optional<Step> trialPieceStep(ObjectId id, int slot)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    const auto kind = HeroLT::GetHeroOriEquipId(id.ObjectID, slot);
    if (!hero || !kind)
        return std::nullopt;
    // Slots count from 1 and the stored list from 0. An empty object id means that nothing is worn
    // in the slot.
    const ObjectId worn = toObjectId(hero->slots(HeroLine::Trials).Get(slot - 1).object());
    const auto side = [&](int layer) {
        return Step::Side{.cell = {.objectID = {*kind, 0}, .layer = layer}, .name = DescriptionLT::GetName(*kind), .text = heroTexts::layer(layer)};
    };
    const auto figures = hero->figures();
    auto then = figures;
    if (!worn) {
        constexpr int layer = ObjectNewColor::NEW_WHITE;
        Step step{.now = side(layer)};
        // Compares the hero as he is with the same hero wearing the piece in white, so the facts
        // show what putting it on brings.
        then.worn.push_back({*kind, layer});
        showFigures(step, figures, then);
        const auto owned = equipment().GetPveEquipCountByObjectID(*kind);
        // One piece is needed. With none owned the button doesn't ask the host but tells where the
        // piece can be found.
        step.materials[*kind] = {owned, 1};
        step.ways = {owned > 0 ? way(textOf("hero_wear"), [=] { equipment().WearPveEquip(id, *kind, slot); }, HeroSteps::mayGrow(hero->data()))
                               : Step::Way{.title = textOf("get_equip_path_tip"), .run = [kind = *kind] { growthPages::whereToGet(kind); }}};
        return step;
    }
    const auto record = equipment().GetEquipInfo(worn);
    // A worn piece whose record isn't known is treated as white, the lowest case used here.
    const int layer = record ? record->equiplayer() : int{ObjectNewColor::NEW_WHITE};
    Step step{.now = side(layer)};
    const auto cond = HeroSteps::nextPieceLayer(*kind, layer);
    // The copy of the hero lists pieces by kind, so the one in this slot is found by its kind.
    // Without a condition nothing is raised, and the figures show no gain.
    for (auto& piece : then.worn)
        if (piece.id == *kind && cond)
            ++piece.layer;
    showFigures(step, figures, then);
    if (!cond) {
        step.hint = textOf("lab_equip_star_max");
        return step;
    }
    step.next = side(layer + 1);
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    // The upgrade names the worn piece by its full id, while wearing a new one above goes by kind
    // and slot.
    step.ways = {way(textOf("building_btn_upgrade"), [id, worn] { equipment().sendRequestUpgradePveEquipCard(id, worn); },
                     asked.isMet && HeroSteps::mayGrow(hero->data()))};
    return step;
}

Step::Side slotSide(const tutorial::HeroSkillDataPB& skill)
{
    return {.cell = {.objectID = {skill.skillid(), 0}, .lv = skill.lv()}, .name = DescriptionLT::GetName(skill.skillid()), .text = heroTexts::rolled(skill)};
}

std::optional<Step> rerollStep(ObjectId id, int slot, bool isLive)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    const auto* const entry = hero ? HeroSteps::slotOf(hero->data(), slot, isLive) : nullptr;
    if (!entry)
        return std::nullopt;
    Step step{.now = slotSide(entry->skilldata())};
    // A skill id of 0 means that no rolled skill waits for a decision; then there is no next side,
    // and replacing is disabled.
    const bool hasRolled = entry->replaceskilldata().skillid() != 0;
    if (hasRolled)
        step.next = slotSide(entry->replaceskilldata());
    step.heading = textOf("pub_lab_possible_ability_tip");
    // A skill that the hero has in one of his slots isn't offered as a chance. The entry is tested
    // on its own as well, in case it isn't part of that list.
    const auto isKnown = [&](int skill) {
        return std::ranges::any_of(hero->data().skillsoltdatalist(), [&](const auto& known) { return known.skilldata().skillid() == skill; }) ||
               entry->skilldata().skillid() == skill;
    };
    for (const SkillRandomRow& row : HeroLT::GetHeroSkillRandomListByIndex(slot, isLive ? 1 : 0))
        if (!isKnown(row.SkillID))
            step.chances.push_back({row.SkillID, DescriptionLT::GetName(row.SkillID),
                                    functionCommon::getSkillName(row.SkillID, true, entry->skilldata().lv())});
    // Without a price the possible skills can still be looked at, but there are no buttons.
    const auto cond = HeroSteps::reroll(id.ObjectID, slot, isLive);
    if (!cond)
        return step;
    // The first entry of the condition is the price; it is shown on the button and not among the
    // materials.
    const int price = cond->front().key;
    const auto owned = gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(price);
    // Replacing needs a rolled skill, and the present one must not be at work. Rolling needs the
    // price in full.
    step.ways = {way(textOf("btn_title_replace"), [=] { heroes().ReqReplaceSkill(id, slot, isLive); },
                     hasRolled && !entry->skilldata().alive() && HeroSteps::mayGrow(hero->data())),
                 way(textOf("task_refresh"), [=] { heroes().ReqRefreshSkill(id, slot, isLive); },
                     owned >= cond->front().value && HeroSteps::mayGrow(hero->data()))};
    step.ways[1].style = isLive ? "button_gold" : "button_slate";
    step.ways[1].currency = price;
    // Conditions hold fractional numbers and the button takes a whole one, so the value is rounded
    // to the nearest.
    step.ways[1].price = std::llround(cond->front().value);
    step.ways[1].above = DescriptionLT::GetName(price) + ": " + convertkDecimalStyle(owned);
    return step;
}

std::optional<Step> improveStep(ObjectId id, int slot, bool isLive)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    const auto* const entry = hero ? HeroSteps::slotOf(hero->data(), slot, isLive) : nullptr;
    if (!entry)
        return std::nullopt;
    const auto& skill = entry->skilldata();
    Step step{.now = slotSide(skill)};
    // Here the level of the skill rises and the skill stays; rerollStep() is the one that changes
    // the skill.
    const auto cond = HeroSteps::nextSlotSkill(hero->data(), slot, isLive);
    if (!cond) {
        step.hint = textOf("tech_max_level");
        return step;
    }
    step.next = Step::Side{.cell = {.objectID = {skill.skillid(), 0}, .lv = skill.lv() + 1},
                           .name = DescriptionLT::GetName(skill.skillid()),
                           .text = functionCommon::getSkillName(skill.skillid(), true, skill.lv() + 1)};
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    // All values are copied into the function, since hero and entry are local pointers that may no
    // longer hold at the tap.
    step.ways = {way(textOf("building_btn_upgrade"), [=] { heroes().ReqUpdateSkill(id, slot, isLive); }, asked.isMet && HeroSteps::mayGrow(hero->data()))};
    return step;
}

// Call it, stop it, or wait until it has rested.
std::optional<Step> callStep(ObjectId id)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    const auto* const skill = hero ? hero->liveSkill() : nullptr;
    if (!skill)
        return std::nullopt;
    Step step{.now = slotSide(*skill)};
    const SkillDataRow* const row = HeroLT::GetSkillData(skill->skillid(), skill->lv());
    // A skill without a row for this level shows no durations; the rest of the step doesn't need
    // them.
    if (row) {
        step.facts.push_back({textOf("hero_skill_works_for"), functionCommon::getTimeStringBySeconds(row->AliveTime.count())});
        step.facts.push_back({textOf("hero_skill_rests_for"), functionCommon::getTimeStringBySeconds(row->CdTime.count())});
    }
    const TimeInfoPtr time = hero->liveSkillTime();
    // One timer serves two phases, told apart by alive(): while it runs, a living skill shows the
    // time it still works, another one the time it still rests. The remaining time is read only
    // after isRunning() has said yes.
    step.hint = !isRunning(time) ? textOf("hero_active_skill_tip")
                : skill->alive() ? textOf("goblin_shop_time", {{"time", functionCommon::getTimeStringBySeconds(time->remaining())}})
                                 : textOf("hero_skill_cooling_time", {{"time", functionCommon::getTimeStringBySeconds(time->remaining())}});
    // A skill at work can be stopped without further conditions. One that isn't can be called once
    // the timer has run out and the hero may grow.
    if (skill->alive()) {
        step.ways = {way(textOf("btn_title_cancel"), [id] { heroes().ReqCancelSkill(id); })};
        step.ways.front().style = "button_red";
    } else {
        step.ways = {way(textOf("marchview_button_buy"), [id] { heroes().ReqAliveSkill(id); }, !isRunning(time) && HeroSteps::mayGrow(hero->data()))};
    }
    return step;
}

std::optional<Step> treeSkillStep(ObjectId id, int skill)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    if (!hero)
        return std::nullopt;
    // Level 0 is a valid start here: the present side is then drawn white, and the first step
    // leads to 1.
    const int lv = HeroSteps::learned(hero->data().skilllist(), skill);
    const auto side = [&](int level) {
        return Step::Side{.cell = {.objectID = {skill, 0}, .layer = level > 0 ? Colors::BLUE : Colors::WHITE},
                          .name = textOf("prison_lv", {{"lv", level}}),
                          .text = heroTexts::treeSkill(skill, level)};
    };
    Step step{.now = side(lv)};
    const auto cond = HeroSteps::nextTreeSkill(hero->data(), skill);
    if (!cond) {
        step.hint = textOf("tech_max_level");
        return step;
    }
    step.next = side(lv + 1);
    const Asked asked = askedOf(*hero, cond);
    // Materials aren't taken over, so fill() isn't used; the points that the player has stand
    // above the second button.
    step.hint = asked.hint;
    step.isHintMissing = asked.isHintMissing;
    const bool mayLearn = asked.isMet && HeroSteps::mayGrow(hero->data());
    // Both ways share one condition, that of the next level. The first asks for as many levels as
    // possible in one request, the second for one.
    step.ways = {way(textOf("pvp_skill_upgrade_all"), [=] { heroes().UpgradeAllSkill(id, skill); }, mayLearn),
                 way(textOf("btn_title_study_skill"), [=] { heroes().UpgradeSkill(id, skill); }, mayLearn)};
    step.ways[0].style = "button_slate";
    step.ways[1].above = textOf("skill_point_num", {{"value", hero->data().skilllist().skillpoint()}});
    return step;
}

Step::Side leaderSide(int piece, int colour)
{
    const PVPEquipLvRow* const row = EquipGemLT::GetHeroPVPEquipLv(piece);
    // A piece without a row is shown at level 1.
    return {.cell = {.objectID = {piece, 0}, .layer = colour, .lv = row ? row->Lv : 1}, .name = DescriptionLT::GetName(piece), .text = heroTexts::colour(colour)};
}

OwnedEquipProperty ownProperty(const tutorial::EquipPB& piece)
{
    OwnedEquipProperty owned{.lv_ = piece.lv(), .pvpProp_ = {}};
    for (const auto& property : piece.pvpprop())
        owned.pvpProp_.push_back({property.key(), property.value()});
    return owned;
}

void showAdditions(Step& step, const PairList& now, const PairList& then)
{
    for (const Pair& property : now) {
        // A property that is missing afterwards falls back to its present value, so its gain is 0
        // and the mark stays empty: 0.05 to 0.08 shows a gain of 0.03, a loss shows none.
        const double gain = then.value(property.key, property.value) - property.value;
        step.facts.push_back({heroTexts::addition(property.key), heroTexts::share(property.value), gain > 0 ? "+" + heroTexts::share(gain) : std::string{}});
    }
    // The second pass adds what is new, with no present value, as the first pass walks over the
    // present properties alone.
    for (const Pair& property : then)
        if (!now.contains(property.key))
            step.facts.push_back({heroTexts::addition(property.key), {}, "+" + heroTexts::share(property.value)});
}

struct Worn {
    const HeroItem* hero;
    EquipCardMgr::Record piece;
};
std::optional<Worn> wornAt(ObjectId id, int slot)
{
    const HeroItem* const hero = heroes().GetHeroItemByID(id);
    // Slots run from 1 up to the size of the list; anything else is refused here, before Get() is
    // called with slot - 1.
    if (!hero || slot < 1 || slot > hero->slots(HeroLine::Leader).size())
        return std::nullopt;
    // The record is kept in the result, so references into the piece hold as long as the caller
    // keeps its Worn.
    auto piece = equipment().followed(hero->slots(HeroLine::Leader).Get(slot - 1).object().privateid());
    return piece ? std::optional(Worn{hero, std::move(piece)}) : std::nullopt;
}

std::optional<Step> leaderPieceStep(ObjectId id, int slot, bool isLevel)
{
    const auto worn = wornAt(id, slot);
    if (!worn)
        return std::nullopt;
    const tutorial::EquipPB& piece = *worn->piece;
    const ObjectId pieceID = toObjectId(piece.equipid());
    // Two steps share this function: a level turns the piece into another one of the same colour,
    // a colour keeps the piece and raises its layer.
    const auto cond = isLevel ? HeroSteps::nextLeaderPiece(pieceID.ObjectID, piece.layer()) : HeroSteps::nextLeaderColour(pieceID.ObjectID, piece.layer());
    Step step{.now = leaderSide(pieceID.ObjectID, piece.layer())};
    const OwnedEquipProperty owned = ownProperty(piece);
    const PairList now = EquipGemLT::GetPvPEquipProperty(pieceID.ObjectID, piece.layer(), &owned).value_or(PairList{});
    // There is one running job for all pieces, so the page shows it even if it belongs to another
    // piece.
    const auto* const running = equipment().GetPVPEquipTimeinfp();
    if (running)
        step.job = running->timeInfo;
    // At the end of the line the same list is passed twice, which lists the properties without
    // gains.
    if (!cond) {
        showAdditions(step, now, now);
        step.hint = textOf("tech_max_level");
        return step;
    }
    // For a level the id changes and the colour stays, for a colour the reverse: layer 2 becomes 3
    // under the same id.
    const int nextID = isLevel ? EquipGemLT::GetHeroPVPEquipLv(pieceID.ObjectID)->NextEquipmentID : pieceID.ObjectID;
    const int nextColour = piece.layer() + (isLevel ? 0 : 1);
    step.next = leaderSide(nextID, nextColour);
    // The piece's own properties are passed along, so that the next stage is worked out for this
    // piece. If none is found, the empty list shows the present values without gains.
    const auto shown = EquipGemLT::GetHeroPVPLayerEquipByServer(nextID, nextColour, &owned);
    showAdditions(step, now, shown ? shown->Property : PairList{});
    const auto power = [](int equip, int colour) { return double(HeroPower::equipmentPower({{equip, colour, {}}})); };
    step.facts.push_back(fact(DescriptionLT::GetName(objectCateID::POWER), power(pieceID.ObjectID, piece.layer()), power(nextID, nextColour)));
    const Asked asked = askedOf(*worn->hero, cond);
    fill(step, asked);

    const auto seconds = isLevel ? EquipGemLT::GetHeroPVPEquipLv(pieceID.ObjectID)->NeedTime : EquipGemLT::GetHeroPVPLayerEquip(pieceID.ObjectID, piece.layer())->NeedTime;
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    // The city's bonus shortens the time; without a city it counts as 0. The gold below is
    // reckoned from this shortened time.
    const auto time = shortenedTime(seconds.count(), city ? city->additionPercentage(PropertyAdditionID::MergeEquipSpeed) : 0);
    std::int64_t gold = GeneralLogic::GetMinGlod(time).value_or(0);
    bool hasMaterials = !asked.isHintMissing;
    // Missing silver can be paid in gold, so it raises the price and doesn't stop the instant way.
    // With 1000 needed and 400 owned, the gold for 600 is added to that for the time. A missing
    // material of another kind, or an unmet level, does stop it.
    for (const auto& [key, amount] : asked.materials) {
        if (key == objectCateID::SILVER && amount.owned < amount.needed)
            gold += GeneralLogic::ExchangeCoin({{key, double(amount.needed - amount.owned)}}).gold;
        else if (amount.owned < amount.needed)
            hasMaterials = false;
    }
    const bool mayGrow = HeroSteps::mayGrow(worn->hero->data());
    // Compared by private id, since two pieces of the same kind share the other part of the id.
    const bool isWorkedOn = running && running->equipID.PrivateID == pieceID.PrivateID;
    const auto send = [=](bool isInstant) {
        isLevel ? equipment().sendRequestPvpUpgradeEquiplv(pieceID, id, isInstant) : equipment().sendRequestPvpUpgradeEquiplayer(pieceID, id, isInstant);
    };
    // The instant way may be used while another piece is in work, but not on the piece in work
    // itself. The ordinary way needs all that is asked, silver included, and no running job.
    step.ways = {way(textOf(isLevel ? "upgrade" : "btn_upLayer_Title"), [send] { send(true); },
                     hasMaterials && mayGrow && !isWorkedOn && gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::GOLD) >= gold),
                 way(textOf(isLevel ? "upgrade" : "btn_upLayer_Title"), [send] { send(false); }, asked.isMet && mayGrow && !running)};
    step.ways[0].style = "button_gold";
    step.ways[0].above = textOf("upgrade_at_once");
    step.ways[0].currency = objectCateID::GOLD;
    step.ways[0].price = gold;
    step.ways[1].above = functionCommon::getTimeStringBySeconds(time);
    return step;
}

std::optional<Step> polishStep(ObjectId id, int slot)
{
    const auto worn = wornAt(id, slot);
    if (!worn)
        return std::nullopt;
    const tutorial::EquipPB& piece = *worn->piece;
    const ObjectId pieceID = toObjectId(piece.equipid());
    const OwnedEquipProperty owned = ownProperty(piece);
    const PairList now = EquipGemLT::GetPvPEquipProperty(pieceID.ObjectID, piece.layer(), &owned).value_or(PairList{});
    Step step{.now = leaderSide(pieceID.ObjectID, piece.layer())};
    const auto cond = HeroSteps::polish(piece);
    // Rolled properties lie beside the present ones until the player takes them over, so both can
    // be compared.
    const bool hasRolled = piece.pvprefineprop_size() > 0;
    if (hasRolled) {
        step.next = leaderSide(pieceID.ObjectID, piece.layer());
        PairList rolled;
        // Collected into the same form as the present properties, so that showAdditions() can set
        // one against the other.
        for (const auto& property : piece.pvprefineprop())
            rolled.set(property.key(), property.value());
        showAdditions(step, now, rolled);
    } else {
        showAdditions(step, now, now);
    }
    if (!cond) {
        step.hint = textOf("polish_tip");
        return step;
    }
    // What a roll may bring is listed only while none waits; after that the next side shows the
    // real result.
    if (const auto* const row = EquipGemLT::GetHeroPVPLayerEquip(pieceID.ObjectID, piece.layer()); row && !hasRolled)
        for (const Result& chance : row->RefineProp)
            step.chances.push_back({chance.key, heroTexts::addition(chance.key), "+" + heroTexts::share(chance.value)});
    const Asked asked = askedOf(*worn->hero, cond);
    fill(step, asked);
    // A new roll throws the one that waits away.
    const auto roll = [=] {
        // The waiting view starts here and not at the tap, because a question may come first and
        // the player may decline it. That is why the button below is built without way(), which
        // would start waiting at once.
        const auto send = [=] {
            WaitingView::startWaiting();
            equipment().GetRefineEquip(pieceID);
        };
        if (hasRolled)
            ErrHandle::SureTip({.content = textOf("polish_again_sure"), .lBtnCallback = send});
        else
            send();
    };
    // Taking over a roll needs nothing but the roll, as it was paid for when it was made.
    step.ways = {way(textOf("btn_title_replace"), [=] { equipment().GetreplaceEquip(pieceID); }, hasRolled),
                 Step::Way{.title = textOf("btn_polish_Title"), .style = "button_slate", .isEnabled = asked.isMet, .run = roll}};
    return step;
}

using Page = std::unique_ptr<StepPage>;

std::string nameOf(ObjectId hero)
{
    const HeroItem* const item = heroes().GetHeroItemByID(hero);
    // The name is a mere heading, so a missing hero gives an empty one; the steps themselves then
    // return nullopt.
    return item ? item->name() : std::string{};
}

Page rankPage(ObjectId hero, int tab)
{
    auto page = std::make_unique<StepPage>(
        nameOf(hero),
        std::vector<StepPage::Tab>{{textOf("tab_bar_upgrade"), [hero] { return layerStep(hero); }}, {textOf("tab_bar_star"), [hero] { return starStep(hero); }}}, tab);
    // The next hero opens on the same tab that this page was opened with. The number is cast back
    // to RankTab, so its values must match the order of the tabs above.
    toOther(*page, HeroLine::Trials, hero, [tab](ObjectId other) { growthPages::openRank(other, static_cast<growthPages::RankTab>(tab)); });
    return page;
}

Page trialSkillPage(ObjectId hero, int skill)
{
    // A page with one step gives its tab an empty title.
    return std::make_unique<StepPage>(DescriptionLT::GetName(skill), std::vector<StepPage::Tab>{{{}, [=] { return trialSkillStep(hero, skill); }}});
}

Page trialPiecePage(ObjectId hero, int slot)
{
    const auto kind = HeroLT::GetHeroOriEquipId(hero.ObjectID, slot);
    auto page = std::make_unique<StepPage>(kind ? DescriptionLT::GetName(*kind) : std::string{},
                                           std::vector<StepPage::Tab>{{{}, [=] { return trialPieceStep(hero, slot); }}});
    page->setCorner([=] {
        gNavigationController->popViewControllerAnimated();
        // Goes round the six slots: 1 leads to 2, and 6 leads back to 1.
        growthPages::openTrialPiece(hero, slot % slots + 1);
    });
    return page;
}

Page slotSkillPage(ObjectId hero, int slot, bool isLive)
{
    std::vector<StepPage::Tab> tabs{{textOf("task_refresh"), [=] { return rerollStep(hero, slot, isLive); }},
                                    {textOf("reconstruction_btn_up"), [=] { return improveStep(hero, slot, isLive); }}};
    // Only a live skill can be called, and that tab is put in front, which shifts the other two by
    // one.
    if (isLive)
        tabs.insert(tabs.begin(), {textOf("marchview_button_buy"), [=] { return callStep(hero); }});
    return std::make_unique<StepPage>(nameOf(hero), std::move(tabs));
}

Page treeSkillPage(ObjectId hero, int skill)
{
    return std::make_unique<StepPage>(DescriptionLT::GetName(skill), std::vector<StepPage::Tab>{{{}, [=] { return treeSkillStep(hero, skill); }}});
}

Page leaderPiecePage(ObjectId hero, int slot, int tab)
{
    // The tab numbers follow this order: 0 for the level, 1 for the colour, 2 for the polish. The
    // listed screens below pass them as plain numbers.
    auto page = std::make_unique<StepPage>(textOf("hero_btn_title_1"),
                                           std::vector<StepPage::Tab>{{textOf("upgrade"), [=] { return leaderPieceStep(hero, slot, true); }},
                                                                      {textOf("btn_upLayer_Title"), [=] { return leaderPieceStep(hero, slot, false); }},
                                                                      {textOf("btn_polish_Title"), [=] { return polishStep(hero, slot); }}},
                                           tab);
    page->setCorner([=] {
        gNavigationController->popViewControllerAnimated();
        growthPages::openLeaderPiece(hero, slot % slots + 1, tab);
    });
    return page;
}

ObjectId first(HeroLine line)
{
    const auto& all = heroes().GetSelfHeroItemListByType(line);
    // Without heroes an empty id is returned; the step functions find no hero for it and show
    // nothing.
    return all.empty() ? ObjectId{} : all.front()->id();
}

ObjectId leader() { return first(HeroLine::Leader); }
ObjectId fighter() { return first(HeroLine::Trials); }

// These screens are opened by name alone, so hero and slot are chosen here. The heroes are looked
// up inside the functions, when a screen opens and not when the list is filled.
const ListedScreens listed{[](ScreenList& list) {
    static constexpr int treeSkill = 53040;
    list.add<StepPage>("PveHeroUpgradeLayer", [] { return rankPage(fighter(), growthPages::Layer); });
    list.add<StepPage>("PveHeroStarLayer", [] { return rankPage(fighter(), growthPages::Star); });
    list.add<StepPage>("HeroPveSkillWindow", [] {
        const auto* const row = HeroLT::GetPveHeroPropertyBase(fighter().ObjectID);
        // With no row for the hero the skill is 0, and the page has no step to show.
        return trialSkillPage(fighter(), row ? row->SkillID[0] : 0);
    });
    list.add<StepPage>("PVEEquipUpgradeLayer", [] { return trialPiecePage(leader(), 1); });
    list.add<StepPage>("PveEquipInfoLayer", [] { return trialPiecePage(leader(), slots); });
    list.add<StepPage>("PubHeroAbilityController", [] { return slotSkillPage(leader(), 1, false); });
    list.add<StepPage>("HeroActivationSkillsTopWindow", [] { return slotSkillPage(leader(), 1, true); });
    list.add<StepPage>("HeroTechPopLayer", [] { return treeSkillPage(leader(), treeSkill); });
    list.add<StepPage>("EquipUpgradeViewController", [] { return leaderPiecePage(leader(), 1, 0); });
    list.add<StepPage>("NewEquipInfoViewController", [] { return leaderPiecePage(leader(), 2, 1); });
    list.add<StepPage>("EquipPolishViewController", [] { return leaderPiecePage(leader(), 1, 2); });
}};

} // namespace

namespace growthPages {

// The page is built from ids at this moment and then pushed; whoever calls doesn't need to look up
// the hero first.
void openRank(ObjectId hero, RankTab tab)
{
    gNavigationController->pushViewController(rankPage(hero, tab));
}

void openTrialSkill(ObjectId hero, int skill)
{
    gNavigationController->pushViewController(trialSkillPage(hero, skill));
}

// Slots count from 1 to 6, as in the round that the page's corner makes.
void openTrialPiece(ObjectId hero, int slot)
{
    gNavigationController->pushViewController(trialPiecePage(hero, slot));
}

void openSlotSkill(ObjectId hero, int slot, bool isLive)
{
    gNavigationController->pushViewController(slotSkillPage(hero, slot, isLive));
}

void openTreeSkill(ObjectId hero, int skill)
{
    gNavigationController->pushViewController(treeSkillPage(hero, skill));
}

// The tab is 0, 1 or 2 in the order of leaderPiecePage(), and moving on to the next slot keeps it.
void openLeaderPiece(ObjectId hero, int slot, int tab)
{
    gNavigationController->pushViewController(leaderPiecePage(hero, slot, tab));
}

void buyTrialPoints()
{
    // Read again at the tap, so the question names the purchases made up to now. The request goes
    // out only from the question's callback, and waiting starts with it.
    const auto points = heroes().getPveSkillPointData();
    ErrHandle::SureTip({.content = textOf("pve_skill_buy", {{"number", HeroLT::GetPveHeroPointBuyNum()}, {"times", points.bought}}), .lBtnCallback = [] {
                            WaitingView::startWaiting();
                            heroes().sendBuyPveSkillPoint();
                        }});
}

}
