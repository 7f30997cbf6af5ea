/*
 * Builds the page that follows a fight of the hero trials. The constructor picks one of two
 * layouts by the win flag: a victory shows stars, finds and the heroes with their experience, a
 * defeat shows two pieces of advice. For the advice, possibleAdvice asks what the fighters could
 * improve now, chosenAdvice puts that in order of worth and fills up by luck, and showAdvice draws
 * it. Every way off the page goes through quit_, which takes along what is to be opened next, or
 * an empty function. A new hero among the finds holds the way out back until he has been greeted.
 */
#include "app/controllers/battle/HeroBattleResult.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/controllers/hero/HeroLists.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/controllers/hero/PubRecruitRewardLayer.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/util/NodeEffects.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/Preferences.h"
#include "engine/base/LookUp.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>
#include <map>

using namespace std::chrono_literals;

namespace {

// adviceAtOnce has to agree with the layout: showAdvice looks its cells up by number, so 2 needs
// advice_1 and advice_2.
constexpr int kindsOfAdvice = 7, adviceAtOnce = 2;
// The cell at place 3 begins to appear after 500 + 3 * 160 = 980 ms. The greeting at 2100 ms
// leaves time for ten cells in a row: the last begins at 500 + 9 * 160 = 1940 ms and needs 160 ms
// more.
constexpr Seconds firstCell = 500ms, eachCell = 160ms, beforeGreeting = 2100ms;

// Experience comes in the same list as the objects and is told apart by its category alone.
// experienceOf picks it out and showFinds leaves it out, so both have to ask here.
bool isExperience(const tutorial::KeyValuePB& find)
{
    return ItemLibClassify::GetCateIDOID(find.key()) == objectCateID::PVE_HERO_EXP;
}

// One such find is enough for the constructor to hold back the way out.
bool isHero(const tutorial::KeyValuePB& find)
{
    return ItemLibClassify::GetCateIDOID(int(find.key())) == objectCateID::HERO;
}

// The cell is made invisible at once, else it would be seen during its delay. Places count from 0
// in each row, so finds and heroes appear side by side in time.
void popUp(Node& cell, int place)
{
    cell.setOpacity(0);
    cell.run(sequence(delay(firstCell + eachCell * place), fadeIn(160ms)));
}

// Two pictures that say it without words: what is there, and what it could be.
struct Advice {
    PveEquipCell::Cell first, second;
};

// A hero as the player has him now, for a change that names real heroes; the other advice makes do
// with the fixed samples of pictureOf.
PveEquipCell::Cell cellOf(const HeroItem& hero)
{
    const auto& base = hero.data().baseproperty();
    return {.objectID = hero.id(), .layer = base.pvelayer(), .lv = base.pvelv(), .pveStar = base.pvestar()};
}

// Fixed samples, the same for each player: for HeroLayer the same hero in white and in green, for
// HeroUpgrade at level 20 and at level 40. Whatever has no case of its own gets two different
// heroes; for ArrayAdjust showAdvice then puts the real ones in their place.
Advice pictureOf(int kind)
{
    using namespace object_new_color;
    const auto hero = [](int id, int layer, int star) { return PveEquipCell::Cell{.objectID = {id, 0}, .layer = layer, .pveStar = star}; };
    switch (kind) {
    case FailDescType::SkillUpgrade: return {{.objectID = {150017, 0}, .lv = 1}, {.objectID = {150017, 0}, .lv = 20}};
    case FailDescType::HeroUpgrade:
        return {{.objectID = {10000, 0}, .layer = NEW_PURPLE_IV, .lv = 20}, {.objectID = {10000, 0}, .layer = NEW_PURPLE_IV, .lv = 40}};
    case FailDescType::HeroLayer: return {hero(10000, NEW_WHITE, 5), hero(10000, NEW_GREEN, 5)};
    case FailDescType::HeroStar: return {hero(10000, NEW_PURPLE_IV, 4), hero(10000, NEW_PURPLE_IV, 5)};
    case FailDescType::WearEquip: return {{.objectID = {1510000, 0}, .layer = NEW_WHITE}, hero(10000, NEW_PURPLE_IV, 5)};
    case FailDescType::EquipLayer: return {{.objectID = {1510000, 0}, .layer = NEW_BLUE_II}, {.objectID = {1510000, 0}, .layer = NEW_PURPLE_II}};
    default: return {hero(10000, NEW_PURPLE_IV, 5), hero(10004, NEW_PURPLE_IV, 5)};
    }
}

// Those who fought, as they are now. After a new start nobody remembers who it was.
HeroMgr::Heroes teamOf(const std::vector<tutorial::HeroDetailPB>& fought)
{
    // A hero whom the manager no longer finds is left out, so the pointers here are never null.
    HeroMgr::Heroes team;
    for (const auto& detail : fought)
        if (const HeroItem* const hero = heroMgr().GetHeroItemByID(toObjectId(detail.herodata().object())))
            team.push_back(hero);
    // This also covers a team of which nobody was found. All heroes of the trials then count as
    // the team, so possibleChange finds nobody left at home and proposes nothing.
    return team.empty() ? heroMgr().GetSelfHeroItemListByType(HeroLine::Trials) : team;
}

// Somebody who sat at home, and who fought in his place: nobody, where a place was free.
struct Change {
    const HeroItem *out, *in;
};
// Compares the strongest at home with the weakest of the team. With a full team he must be
// stronger, not equal: 900 against 900 gives nothing, 901 against 900 gives the change.
std::optional<Change> possibleChange(const HeroMgr::Heroes& team)
{
    HeroMgr::Heroes others = heroMgr().GetSelfHeroItemListByType(HeroLine::Trials);
    // Membership is decided by the pointer, so the team has to hold the manager's own items, as
    // teamOf delivers them.
    std::erase_if(others, [&](const HeroItem* hero) { return !HeroLogic::mayGrow(hero->data()) || std::ranges::count(team, hero) > 0; });
    // Both lists need somebody in them, since the results of max_element and min_element are
    // dereferenced below.
    if (others.empty() || team.empty())
        return std::nullopt;
    const auto power = [](const HeroItem* hero) { return hero->power(HeroLine::Trials); };
    const HeroItem* const best = *std::ranges::max_element(others, {}, power);
    // A free place needs no comparison of power: even a weak hero adds to the team. The null in
    // `out` is what chosenAdvice and showAdvice recognise this case by.
    if (team.size() < TrialsLogic::mostHeroes)
        return Change{nullptr, best};
    const Change change{*std::ranges::min_element(team, {}, power), best};
    return power(change.in) > power(change.out) ? std::optional(change) : std::nullopt;
}

// What the player could do this minute for those who fought: by its kind, what opens the page where it is done.
std::map<int, std::function<void()>> possibleAdvice(const HeroMgr::Heroes& team)
{
    // Sorts an entry by its id: everything that begins with slot_ is equipment, put on if it is
    // missing and improved if it is there. An id that isn't named here counts as a skill.
    const auto kindOf = [](const HeroEntry& entry) {
        return entry.id.starts_with("slot_") ? (entry.isMissing ? FailDescType::WearEquip : FailDescType::EquipLayer)
               : entry.id == "rank"          ? FailDescType::HeroLayer
               : entry.id == "stars"         ? FailDescType::HeroStar
                                             : FailDescType::SkillUpgrade;
    };
    // try_emplace keeps the first that it gets for a kind, so the order of the team and then of
    // the tabs decides whose page opens: if the first and the third hero can both rise in rank,
    // the advice leads to the first.
    std::map<int, std::function<void()>> possible;
    for (const HeroItem* const hero : team) {
        for (const int tab : {HeroPage::Equipment, HeroPage::Skills, HeroPage::Growth})
            for (const HeroEntry& entry : heroEntries::of(*hero, HeroLine::Trials, tab))
                if (entry.isReady)
                    possible.try_emplace(kindOf(entry), [id = hero->id(), tab] {
                        // Runs only when the player has tapped the advice, so it keeps the id and
                        // the tab by value instead of the entry, which is gone after the loop.
                        gNavigationController->pushNew<HeroPage>(HeroLine::Trials, id, 0, tab);
                    });
        if (hasBooksFor(*hero, HeroLine::Trials))
            possible.try_emplace(FailDescType::HeroUpgrade, [id = hero->id()] { openExperience(id, HeroLine::Trials); });
    }
    // The change has no page of its own, yet the map needs a function for it: one that does
    // nothing, so a tap just leaves the result.
    if (possibleChange(team))
        possible.try_emplace(FailDescType::ArrayAdjust, [] {});  // before the next fight
    return possible;
}

// The kind selects the picture and the numbered texts, `follow` is what a tap hands to quit_.
struct ChosenAdvice {
    int kind;
    std::function<void()> follow;
};

// What helps most comes first of that which is possible; luck names the rest, but never an exchange: only some teams have
// somebody better at home.
std::vector<ChosenAdvice> chosenAdvice(const HeroMgr::Heroes& team)
{
    // From the most useful down. Each kind stands here once, so nothing that is possible can be
    // missed.
    constexpr std::array byWorth{FailDescType::WearEquip,   FailDescType::EquipLayer,  FailDescType::HeroLayer,   FailDescType::HeroStar,
                                 FailDescType::ArrayAdjust, FailDescType::HeroUpgrade, FailDescType::SkillUpgrade};
    const auto possible = possibleAdvice(team);
    std::vector<ChosenAdvice> chosen;
    // Adds a kind only if it is possible and not yet there, so asking twice for the same one, as
    // happens with ArrayAdjust, does no harm.
    const auto choose = [&](int kind) {
        if (const auto* const found = lookUp(possible, kind); found && std::ranges::count(chosen, kind, &ChosenAdvice::kind) == 0)
            chosen.push_back({kind, *found});
    };
    // Only a free place jumps the queue. An exchange of two heroes waits for its turn in byWorth,
    // behind equipment, rank and stars.
    if (const auto change = possibleChange(team); change && !change->out)
        choose(FailDescType::ArrayAdjust);  // nothing helps like one more
    std::ranges::for_each(byWorth, choose);
    const auto openRoster = [] { gNavigationController->pushNew<HeroNewListView>(HeroLine::Trials); };
    // Draws as many as there are kinds because some drop out here. What is added has nothing ready
    // behind it, so it opens the list of heroes instead of a certain page.
    for (const int kind : functionCommon::randomIndex(kindsOfAdvice, kindsOfAdvice))
        if (kind != FailDescType::ArrayAdjust && std::ranges::count(chosen, kind, &ChosenAdvice::kind) == 0)
            chosen.push_back({kind, openRoster});
    // Cuts off what is worth least: with a free place, missing equipment and a possible star, the
    // star falls away.
    chosen.resize(adviceAtOnce);
    return chosen;
}

std::string numberAndName(int zone)
{
    return textOf("battle_zone_name", {{"chapter", TrialsLogic::changeZoneIdToChapter(zone)},
                                       {"zone", TrialsLogic::changeZoneIdToLvel(zone)},
                                       {"name", DescriptionLT::GetName(zone)}});
}

// Gives 0 without such an entry. One is expected: a second would replace the first, not add to it.
std::int64_t experienceOf(const tutorial::PVEBattlePB& end)
{
    std::int64_t gained = 0;
    for (const auto& find : end.rewardlist())
        if (isExperience(find))
            gained = find.value();
    return gained;
}

// Only cells that are shown count as places, so experience leaves no gap in the rhythm: experience
// and two objects give places 0 and 1. With experience alone the count stays 0 and lab_nothing
// appears.
void showFinds(Node& layout, const tutorial::PVEBattlePB& end)
{
    int place = 0;
    Node& finds = layout.get("row_finds");
    for (const auto& find : end.rewardlist()) {
        if (isExperience(find))
            continue;  // the heroes show it
        auto& cell = finds.add<PveEquipCell>(PveEquipCell::Cell{.objectID = {int(find.key()), 0}, .lv = find.value(), .isTopTip = true}, 96.f);
        popUp(cell, place++);
        // The key holds a single id, so of two new heroes the later one stays.
        if (HeroLT::GetPveHeroPropertyBase(find.key()))
            engine::preferences().set(newHeroKey, int(find.key()));
    }
    layout.get("lab_nothing").setVisible(place == 0);
}

// Sets each hero as he went in against what the manager knows of him now; `gained` is the same for
// all of them.
void showTeam(Node& layout, const std::vector<tutorial::HeroDetailPB>& heroes, std::int64_t gained)
{
    int place = 0;
    Node& team = layout.get("row_heroes");
    for (const auto& before : heroes) {
        const ObjectId id = toObjectId(before.herodata().object());
        const HeroItem* const now = heroMgr().GetHeroItemByID(id);
        // A hero whom the manager doesn't find is drawn as he went in; his levels then differ by 0
        // and no rise is shown.
        const auto& hero = (now ? now->data() : before.herodata()).baseproperty();
        auto& cell = team.add<PveEquipCell>(
            PveEquipCell::Cell{.objectID = id, .layer = hero.pvelayer(), .lv = hero.pvelv(), .pveStar = hero.pvestar()}, 100.f);
        cell.showStarPanel();
        // The heroes share one lab_limit, so the last cell that reports a limit has its numbers
        // there.
        cell.setExpBarAndLable(gained, HeroLT::GetPveHeroExpByLv(hero.pvelv()), hero.pveexp(), [&](int castle, int highest) {
            Label& limit = layout.get<Label>("lab_limit");
            limit.setText(textOf("tip_hero_lv_limited", {{"castleLv", castle}, {"heroLv", highest}}));
            limit.setVisible(true);
        });
        // In with level 8 and now at 10 gives +2.
        if (const int levels = hero.pvelv() - before.herodata().baseproperty().pvelv(); levels > 0) {
            auto& risen = cell.add<Label>("+" + std::to_string(levels), 20.f);
            applyStyle(risen, "label.enough");
            risen.setOutline(2);
            risen.setPlacement({.left = 6, .top = 4});
        }
        popUp(cell, place++);
    }
}

// Made up for the list of screens. Victory and defeat get the same finds and stars; the page of a
// defeat shows neither.
tutorial::PVEBattlePB example(bool isWon)
{
    tutorial::PVEBattlePB end;
    end.set_zoneid(340008);
    end.set_iswin(isWon);
    end.set_starnum(2);
    for (const auto& [object, count] : {std::pair{705, 10}, {10013, 1}, {321000, 2}, {1510000, 1}}) {
        auto& find = *end.add_rewardlist();
        find.set_key(object);
        find.set_value(count);
    }
    return end;
}

// If the manager knows none of these heroes, showTeam draws them from the values set here, while
// teamOf turns to the player's own.
std::vector<tutorial::HeroDetailPB> exampleTeam()
{
    std::vector<tutorial::HeroDetailPB> team;
    for (const int id : {10000, 10003, 10001, 10004, 10002}) {
        auto& hero = *team.emplace_back().mutable_herodata();
        hero.mutable_object()->set_objectid(id);
        hero.mutable_baseproperty()->set_pvelv(8);
        hero.mutable_baseproperty()->set_pvelayer(311);
        hero.mutable_baseproperty()->set_pvestar(1);
        hero.mutable_baseproperty()->set_pveexp(20);
    }
    return team;
}

// The quit given here does nothing, so buttons and advice can be tapped without leading anywhere.
const ListedScreens heroBattleResult{[](ScreenList& list) {
    list.add<HeroBattleResult>("TrialsWinWindow", [] {
        return std::make_unique<HeroBattleResult>(example(true), exampleTeam(), [](const auto&) {});
    });
    list.add<HeroBattleResult>("TrialsLoseWindow", [] {
        return std::make_unique<HeroBattleResult>(example(false), exampleTeam(), [](const auto&) {});
    });
}};

} // namespace

// Needs the manager to still hold the last end and the heroes of that fight. On leaving, the node
// takes itself away first and then opens what was asked for; the plain way out brings an empty
// function, hence the check.
LateBattleResult::LateBattleResult()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    const auto& trials = trialsMgr();
    addChild(std::make_unique<HeroBattleResult>(trials.lastEnd(), trials.fight().heroes, [this](const std::function<void()>& then) {
        remove();
        if (then)
            then();
    }));
}

HeroBattleResult::HeroBattleResult(const tutorial::PVEBattlePB& end, const std::vector<tutorial::HeroDetailPB>& heroes, Quit quit)
    : BattleEndPage(textOf(end.iswin() ? "battle_victory" : "battle_defeat"), end.iswin()), quit_(std::move(quit))
{
    if (end.iswin())
        showWon(end, heroes);
    else
        showAdvice(end.zoneid(), teamOf(heroes));
    // Copied into the delayed call below, which runs long after the constructor and its locals are
    // gone.
    const auto addWayOut = [this] { addButton("btn_out", textOf("title_out"), [this] { quit_({}); }); };
    // An empty list has no hero in it, so the button is there at once. Otherwise there is none for
    // 2100 ms, and it comes in the same step as the greeting.
    if (std::ranges::none_of(end.rewardlist(), isHero))
        addWayOut();
    else  // nobody leaves without having met who has joined
        run(sequence(delay(beforeGreeting), call([addWayOut] {
                         addWayOut();
                         showNewHeroes(textOf("trials_pve_new_hero"));
                     })));
}

void HeroBattleResult::showWon(const tutorial::PVEBattlePB& end, const std::vector<tutorial::HeroDetailPB>& heroes)
{
    showStars(end.starnum());
    Node& layout = page().addChild(loadLayout("hero_battle_won"));
    layout.get<Label>("lab_zone").setText(numberAndName(end.zoneid()));
    showFinds(layout, end);
    showTeam(layout, heroes, experienceOf(end));
    if (heroes.empty()) {  // nobody remembers them after a new start
        layout.get("heading_team").setVisible(false);
        // The finds move up to where the team would have been, and the page shrinks to fit.
        layout.get("panel_finds").setPlacement({.left = 0, .right = 0, .top = 38});
        setPageHeight(310);
    }
}

void HeroBattleResult::showAdvice(int zone, const std::vector<const HeroItem*>& team)
{
    Node& layout = page().addChild(loadLayout("hero_battle_lost"));
    layout.get<Label>("lab_zone").setText(numberAndName(zone));
    int place = 0;
    for (const auto& [kind, follow] : chosenAdvice(team)) {
        // Counts before use, so the cells begin with advice_1.
        Node& cell = layout.get("advice_" + std::to_string(++place));
        // `next` is a copy because the chosen advice lives no longer than this loop, while the tap
        // comes later.
        cell.onTap([this, next = follow] { quit_(next); });
        cell.get<Label>("lab_title").setText(textOf("pve_fail_desc_title_" + std::to_string(kind)));
        cell.get<Label>("lab_tip").setText(textOf("pve_fail_desc_tip_" + std::to_string(kind)));
        Advice advice = pictureOf(kind);
        // Asks again with the same team as chosenAdvice did, to have the names and heroes for the
        // texts and pictures.
        if (const auto change = kind == FailDescType::ArrayAdjust ? possibleChange(team) : std::nullopt) {
            cell.get<Label>("lab_title").setText(textOf("pve_fail_change_title"));
            cell.get<Label>("lab_tip").setText(
                change->out ? textOf("pve_fail_change_tip", {{"name", change->in->name()}, {"other", change->out->name()}})
                            : textOf("pve_fail_free_tip", {{"name", change->in->name()}}));
            // For a free place the first picture stays without an object, which is what
            // SetEmptyCell below looks for.
            advice = {change->out ? cellOf(*change->out) : PveEquipCell::Cell{}, cellOf(*change->in)};
        }
        for (const auto& [panel, picture] : {std::pair{"panel_first", &advice.first}, {"panel_second", &advice.second}}) {
            auto& shown = cell.get(panel).add<PveEquipCell>(*picture, 100.f);
            shown.setPlacement({.left = 0, .top = 0});
            if (picture->objectID == ObjectId{})
                shown.SetEmptyCell();
            if (kind == FailDescType::HeroStar)
                shown.showStarPanel();
            // Only the skill needs its level written on it: both pictures show the same object,
            // and 1 and 20 are all that differs.
            if (kind != FailDescType::SkillUpgrade)
                continue;
            auto& level = shown.add<Label>(textOf("prison_lv", {{"lv", picture->lv.value_or(1)}}));
            applyStyle(level, "label.outlined");
            level.setPlacement({.bottom = 4, .middleX = true});
        }
    }
    setPageHeight(486);
}
