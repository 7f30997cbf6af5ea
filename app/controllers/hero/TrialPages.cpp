/*
 * Builds the pages on which a hero grows for the trials: rank and stars, a single skill, a single
 * piece. A StepPage gets one function per tab; that function looks the hero up by id, asks
 * HeroLogic for the condition of the next step, and returns a Step with both sides, the figures
 * that change and the buttons. It returns nullopt when there is nothing to show. What comes after
 * a step is worked out on a changed copy, while the model changes through requests to the
 * managers. The functions in growthPages push these pages, and trialPages lists them with example
 * heroes.
 */
#include "app/controllers/hero/GrowthPages.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/controllers/hero/StepParts.h"
#include "app/views/shop/TrialsTopWindow.h"
#include "app/logic/hero/SkillValues.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Sounds.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

using namespace stepParts;

namespace {

// The layer is handed in rather than read from the hero, so that the same cell can also show the
// rank he would have next.
PveEquipCell::Cell trialCell(const HeroItem& hero, int layer)
{
    return {.objectID = hero.id(), .layer = layer, .lv = hero.lv(HeroLine::Trials), .pveStar = hero.data().baseproperty().pvestar()};
}

// Power gets a row in any case, a property only when its whole number rises: 120.9 to 121.1 is
// shown, 120.4 to 120.9 is not. Passing the same figures twice therefore leaves just the power,
// which is how a hero at his highest rank is shown.
void showFigures(Step& step, const HeroPower::TrialHero& now, const HeroPower::TrialHero& then)
{
    step.facts.push_back(fact(DescriptionLT::GetName(objectCateID::POWER), HeroPower::power(now), HeroPower::power(then)));
    for (const int id :
         {HeroProperty::P_MaxHP, HeroProperty::P_PhyAtk, HeroProperty::P_EnergyAtk, HeroProperty::P_PhyDef, HeroProperty::P_EnergyDef}) {
        const double before = HeroPower::property(now, id);
        const double after = HeroPower::property(then, id);
        if (std::floor(after) > std::floor(before))
            step.facts.push_back(fact(heroTexts::property(id), before, after));
    }
}

// The rows follow the properties of the later piece. Unlike showFigures it drops none that stay
// equal, so the same piece passed twice lists its values as they stand.
void showPiece(Step& step, HeroPower::Piece now, HeroPower::Piece then)
{
    step.facts.push_back(fact(DescriptionLT::GetName(objectCateID::POWER), HeroPower::piecePower(now), HeroPower::piecePower(then)));
    for (const int id : HeroPower::propertiesOf(then))
        step.facts.push_back(fact(heroTexts::property(id), HeroPower::pieceProperty(now, id), HeroPower::pieceProperty(then, id)));
}

std::optional<Step> layerStep(ObjectId id)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    if (!hero)
        return std::nullopt;
    const int layer = hero->data().baseproperty().pvelayer();
    Step step{.now = {.cell = trialCell(*hero, layer), .name = heroTexts::layer(layer)}, .hero = id.ObjectID};
    const auto cond = HeroLogic::nextLayer(hero->data());
    const auto now = hero->figures();
    // A copy in which only the layer is raised, so the difference in the rows is that of the rank
    // alone; level and stars stay as they are.
    auto then = now;
    // No condition means no higher rank: the step goes out without a next side and without a
    // button.
    if (!cond) {
        step.hint = textOf("lab_hero_layer_max");
        showFigures(step, now, now);
        return step;
    }
    ++then.layer;
    step.next = Step::Side{.cell = trialCell(*hero, layer + 1), .name = heroTexts::layer(layer + 1)};
    showFigures(step, now, then);
    for (const int skill : HeroLT::GetPveUpgradeLayerUnlockSkill(id.ObjectID, layer + 1))
        step.facts.push_back({textOf("title_skill_unlock"), {}, DescriptionLT::GetName(skill)});
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    // The button keeps the id and not the HeroItem pointer, so it holds on to nothing of the model
    // between drawing and tap. It needs both the materials and a hero who may grow.
    step.ways = {way(textOf("hero_rank_up"), [id] { heroMgr().sendUpgradePveHerolayer(id); }, asked.isMet && HeroLogic::mayGrow(hero->data()))};
    return step;
}

// A star pays with every level: what he gains by each, and what that has come to by now.
void showGrowth(Step& step, const HeroPower::TrialHero& hero, const HeroPower::TrialHero& next)
{
    const auto* const now = HeroLT::GetPveStarInfo(hero.id, hero.star);
    const auto* const then = HeroLT::GetPveStarInfo(next.id, next.star);
    // If the table lacks either star, the growth rows are left out, and so are the three
    // properties below; showFigures still adds its own.
    if (!now || !then)
        return;
    // The member pointer picks the column of the star table. A growth of 2.1 that becomes 2.3
    // shows "2.1" and "+0.2": the bare difference is 0.19999999999999973, and fourteen digits
    // round that away. Where nothing is gained, as at the highest star, the second text stays
    // empty.
    const auto show = [&](const char* name, double PVEHeroStarRow::* growth) {
        const double gain = then->*growth - now->*growth;
        step.facts.push_back({textOf(name), fmt::format("{:.14g}", now->*growth), gain > 0 ? fmt::format("+{:.14g}", gain) : std::string{}});
    };
    show("property_name_2", &PVEHeroStarRow::ArmorUp);
    show("property_name_3", &PVEHeroStarRow::FireUp);
    show("property_name_4", &PVEHeroStarRow::TechUp);
    for (const int id : {HeroProperty::P_Armor, HeroProperty::P_Fire, HeroProperty::P_Tech})
        step.facts.push_back(fact(heroTexts::property(id), HeroPower::property(hero, id), HeroPower::property(next, id)));
}

std::optional<Step> starStep(ObjectId id)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    if (!hero)
        return std::nullopt;
    const auto& base = hero->data().baseproperty();
    // Takes the hero's own cell and changes just the stars, for the side that is and the side that
    // comes.
    const auto cellOf = [&](int star) {
        PveEquipCell::Cell cell = trialCell(*hero, base.pvelayer());
        cell.pveStar = star;
        return cell;
    };
    Step step{.now = {.cell = cellOf(base.pvestar()), .name = heroTexts::stars(base.pvestar())}, .hero = id.ObjectID};
    const auto cond = HeroLogic::nextStar(hero->data());
    const auto now = hero->figures();
    auto then = now;
    // At the highest star the copy stays equal to the present. The rows can then be filled before
    // the check below, and they show what he has without a gain.
    then.star += cond ? 1 : 0;
    showGrowth(step, now, then);
    showFigures(step, now, then);
    if (!cond) {
        step.hint = textOf("lab_hero_star_max");
        return step;
    }
    step.next = Step::Side{.cell = cellOf(then.star), .name = heroTexts::stars(then.star)};
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    step.ways = {way(textOf("hero_star_up"), [id] { heroMgr().sendUpgradePveHerostar(id); }, asked.isMet && HeroLogic::mayGrow(hero->data()))};
    return step;
}

std::optional<Step> trialSkillStep(ObjectId id, int skill)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    // Level 0 stands both for a hero who is not there and for a skill he has not learned. Leaving
    // on 0 is what allows the hero to be dereferenced further down.
    const int lv = hero ? HeroLogic::learned(hero->data().pveskilllist(), skill) : 0;
    if (lv == 0)
        return std::nullopt;
    const auto side = [&](int level) {
        return Step::Side{.cell = {.objectID = {skill, 0}, .layer = Colors::PURPLE, .skillLv = level, .isTopTip = true},
                          .name = textOf("prison_lv", {{"lv", level}}),
                          .text = heroTexts::trialSkill(skill, level)};
    };
    Step step{.now = side(lv), .hero = id.ObjectID};
    const auto cond = HeroLogic::nextTrialSkill(hero->data(), skill);
    if (!cond) {
        step.hint = textOf("pve_skill_max_tip");
        return step;
    }
    step.next = side(lv + 1);
    // The gains are those of the level to come, not the sum up to it, so the middle column stays
    // empty.
    for (const auto& [property, gain] : heroTexts::gainsOf(skill, lv + 1))
        step.facts.push_back({property, {}, gain});
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    const auto points = heroMgr().getPveSkillPointData();
    const auto needed = asked.materials.find(objectCateID::PVE_HERO_SKILL_POINT);
    // A condition that asks for no points counts as having enough. The button for buying turns
    // gold only when points are short: with 1 needed and 0 owned it is gold, with 1 owned it is
    // slate.
    const bool hasPoints = needed == asked.materials.end() || needed->second.owned >= needed->second.needed;
    step.ticks = points.nextIn > 0;
    // The first button is put together by hand instead of by way(), because it opens a window and
    // sends nothing itself. Its text shows the time to the next point, or the text for the limit
    // once nextIn is 0.
    step.ways = {
        Step::Way{.title = textOf("pve_buy_skill_point"),
                  .style = hasPoints ? "button_slate" : "button_gold",
                  .above = textOf("pve_skill_tip",
                                  {{"curPoint", points.count},
                                   {"limitPoint", points.limit},
                                   {"time", points.nextIn > 0 ? functionCommon::getTimeStringBySeconds(points.nextIn) : textOf("pve_skill_limit")}}),
                  .currency = objectCateID::GOLD,
                  .price = points.price,
                  .opensWindow = true,
                  .run = growthPages::buyTrialPoints},
        way(
            textOf("building_btn_upgrade"), [id, skill] { heroMgr().sendUpgradePveHeroSkill(id, skill); },
            asked.isMet && HeroLogic::mayGrow(hero->data()))};
    return step;
}

// Places count from 1 while the hero's row of pieces counts from 0, so place 1 reads entry 0; the
// caller must pass a place that the row has. The kind of piece is fixed by hero and place, whether
// or not he wears one.
std::optional<Step> trialPieceStep(ObjectId id, int slot)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    const auto kind = HeroLT::GetHeroOriEquipId(id.ObjectID, slot);
    if (!hero || !kind)
        return std::nullopt;
    const ObjectId worn = toObjectId(hero->slots(HeroLine::Trials).Get(slot - 1).object());
    const auto side = [&](int layer) {
        return Step::Side{.cell = {.objectID = {*kind, 0}, .layer = layer}, .name = DescriptionLT::GetName(*kind), .text = heroTexts::layer(layer)};
    };
    // With the place bare, the piece is shown in white, the layer that stands in for one not yet
    // worn. There is no next side, and the figures are compared with themselves, so they appear as
    // plain values.
    if (!worn) {
        constexpr int layer = ObjectNewColor::NEW_WHITE;
        Step step{.now = side(layer), .wearer = id.ObjectID};
        showPiece(step, {*kind, layer}, {*kind, layer});
        const auto owned = equipCardMgr().GetPveEquipCountByObjectID(*kind);
        const bool mayWear = HeroLogic::mayGrow(hero->data());
        // The two hints exclude each other: this one needs a piece in store and a hero who may not
        // grow now, the one below needs an empty store.
        step.isHintMissing = owned > 0 && !mayWear;
        if (step.isHintMissing)
            step.hint = textOf("hero_add_exp_err");
        if (owned == 0) {
            step.toFind = *kind;
            step.hint = valueText(DescriptionLT::GetName(*kind), "0 / 1");
            step.isHintMissing = true;
        }
        const auto wear = [=] {
            functionCommon::playSoundDeffect(Sound::WEAR_EQUIPMENT);
            equipCardMgr().WearPveEquip(id, *kind, slot);
        };
        // Without a piece in store the button leads to where one can be got. It sends nothing, so
        // it does without way() and stays open even if the hero may not grow.
        step.ways = {owned > 0 ? way(textOf("hero_wear"), wear, mayWear)
                               : Step::Way{.title = textOf("btn_title_goto"), .run = [kind = *kind] { growthPages::goToGet(kind); }}};
        return step;
    }
    const auto record = equipCardMgr().GetEquipInfo(worn);
    // A worn piece without a record is treated as white, the lowest layer this page uses.
    const int layer = record ? record->equiplayer() : int{ObjectNewColor::NEW_WHITE};
    Step step{.now = side(layer), .wearer = id.ObjectID};
    const auto cond = HeroLogic::nextPieceLayer(*kind, layer);
    // At the highest layer the piece is compared with itself, so its values are still listed.
    showPiece(step, {*kind, layer}, {*kind, cond ? layer + 1 : layer});
    if (!cond) {
        step.hint = textOf("lab_equip_star_max");
        return step;
    }
    step.next = side(layer + 1);
    const Asked asked = askedOf(*hero, cond);
    fill(step, asked);
    step.ways = {way(
        textOf("building_btn_upgrade"), [id, worn] { equipCardMgr().sendRequestUpgradePveEquipCard(id, worn); },
        asked.isMet && HeroLogic::mayGrow(hero->data()))};
    return step;
}

using Page = std::unique_ptr<StepPage>;

// The tabs must stand in the order of RankTab: the number of the open tab is cast to it when
// another hero is chosen, so that his page opens on the same one.
Page rankPage(ObjectId hero, int tab)
{
    auto page = std::make_unique<StepPage>(
        nameOf(hero),
        std::vector<StepPage::Tab>{
            {textOf("tab_bar_upgrade"), [hero] { return layerStep(hero); }}, {textOf("tab_bar_star"), [hero] { return starStep(hero); }}},
        tab);
    offerHeroes(*page, [](ObjectId other, int on) { growthPages::openRank(other, static_cast<growthPages::RankTab>(on)); });
    return page;
}

Page trialSkillPage(ObjectId id, int skill)
{
    auto page =
        std::make_unique<StepPage>(DescriptionLT::GetName(skill), std::vector<StepPage::Tab>{{{}, [=] { return trialSkillStep(id, skill); }}});
    goOnWithOthers(*page, id, HeroPage::Skills);
    const auto levelNow = [=] {
        const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
        return hero ? HeroLogic::learned(hero->data().pveskilllist(), skill) : 0;
    };
    // The listener remembers the level last seen and stores the new one at every event. From 3 to
    // 4 the gains of level 4 rise; a further event at 4 does nothing. Starting from levelNow()
    // keeps the gains from rising when the page opens. The page itself keeps the listener, which
    // refers to one of its nodes.
    page->keep(heroMgr().addModuleEventListener([=, shown = levelNow(), &side = page->get("side_now")](const HeroEvent&) mutable {
        const int lv = levelNow();
        if (lv > std::exchange(shown, lv))
            floatGains(side, heroTexts::gainsOf(skill, lv), {}, std::chrono::milliseconds{450});
    }));
    return page;
}

// Without a kind for this place the title is empty, and trialPieceStep has nothing to show either.
Page trialPiecePage(ObjectId hero, int slot)
{
    const auto kind = HeroLT::GetHeroOriEquipId(hero.ObjectID, slot);
    auto page = std::make_unique<StepPage>(
        kind ? DescriptionLT::GetName(*kind) : std::string{}, std::vector<StepPage::Tab>{{{}, [=] { return trialPieceStep(hero, slot); }}});
    goOnWithOthers(*page, hero, HeroPage::Equipment);
    offerPieces(*page, hero, HeroLine::Trials, [hero](int other, int) { growthPages::openTrialPiece(hero, other); });
    return page;
}

ObjectId fighter()
{
    return first(HeroLine::Trials);
}

const ListedScreens trialPages{[](ScreenList& list) {
    list.add<StepPage>("PveHeroUpgradeLayer", [] { return rankPage(fighter(), growthPages::Layer); });
    list.add<StepPage>("PveHeroStarLayer", [] { return rankPage(fighter(), growthPages::Star); });
    // The skill is the first in the hero's row of the table, or 0 if he has no row.
    list.add<StepPage>("HeroPveSkillWindow", [] {
        const auto* const row = HeroLT::GetPveHeroPropertyBase(fighter().ObjectID);
        return trialSkillPage(fighter(), row ? row->SkillID[0] : 0);
    });
    // The first leader wears some pieces in the trials, too.
    list.add<StepPage>("PVEEquipUpgradeLayer", [] { return trialPiecePage(first(HeroLine::Leader), 1); });
    list.add<StepPage>("PveEquipUpgradeLayerController", [] { return trialPiecePage(first(HeroLine::Leader), 2); });
    // Places count from 1, so the number of slots is also the last place.
    list.add<StepPage>("PveEquipInfoLayer", [] { return trialPiecePage(first(HeroLine::Leader), slots); });
}};

} // namespace

namespace growthPages {

void openRank(ObjectId hero, RankTab tab)
{
    gNavigationController->pushViewController(rankPage(hero, tab));
}

void openTrialSkill(ObjectId hero, int skill)
{
    gNavigationController->pushViewController(trialSkillPage(hero, skill));
}

void openTrialPiece(ObjectId hero, int slot)
{
    gNavigationController->pushViewController(trialPiecePage(hero, slot));
}

// The price and the times bought are those at the moment of opening. This request does not go
// through way(), so the callback puts up the waiting view itself, and does so before sending.
void buyTrialPoints()
{
    const auto points = heroMgr().getPveSkillPointData();
    functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsTopWindow>(TrialsTopWindow::Param{
        .titleDes = textOf("pve_buy_skill_point"),
        .text = textOf("pve_skill_buy", {{"number", HeroLT::GetPveHeroPointBuyNum()}, {"times", points.bought}}),
        .money = points.price,
        .callBack = [] {
            WaitingView::startWaiting();
            heroMgr().sendBuyPveSkillPoint();
        }}));
}

}
