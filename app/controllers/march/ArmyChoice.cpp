/*
 * Keeps lines_, one row for each kind of soldier with the number chosen and the leader, for the
 * screens built on it. Taps and the hero screen's event change a row here; then either fillList
 * redraws all rows or refresh just the sums, both supplied by the derived screen. That screen also
 * fills lines_ itself.
 */
#include "app/controllers/march/ArmyChoice.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineHero.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroLists.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/world/BattleLogic.h"

#include <algorithm>

ArmyChoice::ArmyChoice()
{
    leaderChosen_ = gViewEvent.addEventListener<event_march_army_select_hero>([this](const event_march_army_select_hero& choice) {
        if (MarchTroop* const line = lineOf(choice.troopId))
            line->hero = choice.heroID;
        fillList();
    });
    heroesChanged_ = heroMgr().addModuleEventListener([this](const HeroEvent&) { dismissLeaders(); });
}

// Whoever was chosen may lose his post before the army leaves.
void ArmyChoice::dismissLeaders()
{
    bool isSomebodyGone = false;
    // A hero who is not found is left in place; one who is found but is no longer Commander leaves
    // his row.
    for (MarchTroop& line : lines_)
        if (const HeroItem* const hero = heroMgr().GetHeroItemByID(line.hero); hero && hero->post() != City_Position::Commander) {
            line.hero = {};
            isSomebodyGone = true;
        }
    if (isSomebodyGone)
        fillList();
}

const MarchTroop* ArmyChoice::lineOf(int troop) const
{
    const auto line = std::ranges::find(lines_, troop, &MarchTroop::troop);
    return line == lines_.end() ? nullptr : &*line;
}

MarchTroop* ArmyChoice::lineOf(int troop)
{
    return const_cast<MarchTroop*>(std::as_const(*this).lineOf(troop));
}

std::vector<int> ArmyChoice::kinds() const
{
    std::vector<int> kinds;
    for (const MarchTroop& line : lines_)
        if (line.count > 0)
            kinds.push_back(line.troop);
    return kinds;
}

// Rows without soldiers are dropped, and their leaders with them.
std::vector<ArmyConfigRow> ArmyChoice::chosen() const
{
    std::vector<ArmyConfigRow> rows;
    for (const MarchTroop& line : lines_)
        if (line.count > 0)
            rows.push_back({line.troop, line.count, line.hero});
    return rows;
}

void ArmyChoice::choose(int troop, std::int64_t count)
{
    // Going from 0 to 100 men adds a kind and redraws all rows; going from 100 to 200 leaves the
    // kinds alone and needs just the sums.
    const std::size_t before = kinds().size();
    if (MarchTroop* const line = lineOf(troop))
        line->count = count;
    if (kinds().size() == before)
        refresh();
    else
        fillList();  // other leaders may like the company
}

void ArmyChoice::changeLeader(int troop, int step)
{
    MarchTroop* const line = lineOf(troop);
    if (!line)
        return;
    std::vector<ObjectId> free{ObjectId{}};  // nobody is one of the choices, too
    for (const ObjectId hero : BattleLogic::GetCurCityIdleHeroList())
        if (hero == line->hero || std::ranges::count(lines_, hero, &MarchTroop::hero) == 0)
            free.push_back(hero);
    const auto now = std::ranges::find(free, line->hero) - free.begin();
    // The choice goes round in a circle. With nobody, A and B free, a step of 1 from B gives (2 +
    // 1 + 3) % 3 = 0, nobody; a step of -1 from nobody gives (0 - 1 + 3) % 3 = 2, B. Adding the
    // size keeps the sum from going below zero.
    line->hero = free[std::size_t(now + step + std::ssize(free)) % free.size()];
    fillList();
}

void ArmyChoice::chooseLeader(int troop)
{
    const MarchTroop* const line = lineOf(troop);
    if (!line)
        return;
    // The row's own leader is not among the taken ones; he is passed on separately as the present
    // choice.
    std::vector<ObjectId> taken;
    for (const MarchTroop& other : lines_)
        if (other.hero && other.troop != troop)
            taken.push_back(other.hero);
    gNavigationController->pushNew<HeroSelectMarchLayer>(line->hero ? std::optional(line->hero) : std::nullopt, std::move(taken), troop);
}
