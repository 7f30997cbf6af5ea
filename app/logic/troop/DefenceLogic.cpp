/*
 * Picks who stands on the city wall and reckons what strengthens them. Candidates come from the
 * idle soldiers of TroopView, and room comes from wallPlaces as two separate pools, one for
 * soldiers and one for traps. Posts take their room one after another through fit, so the order of
 * a list decides who gets in. defenders joins the player's wish, filtered by present, with kinds
 * that the wish doesn't mention, or hands over to strongest when there is no wish. keepAbsent
 * works on the wishes themselves and needs no room. companyOf uses the table behind additionsOf to
 * sort a leader's bonuses into attack, health and defence.
 */
#include "app/logic/troop/DefenceLogic.h"

#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/hero/HeroAdditions.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <cmath>

namespace {

using namespace PropertyAdditionID;
using DefenceLogic::AdditionIds;
using DefenceLogic::Places;
using DefenceLogic::Post;
using DefenceLogic::Posts;

// Each row holds attack, health and defence ids in the order of the fields of AdditionIds, so a
// list in the wrong place would strengthen the wrong figure. Traps lack TroopAttackBuff and
// TroopDefenseBuff, which the other arms have.
const std::map<int, AdditionIds>& additionsByArms()
{
    static const std::map<int, AdditionIds> rows{
        {TroopType::Infantry,
         {{InfantryAttack, TroopAttackBuff, TroopAttack, InfantryHeroSkillAttack},
          {InfantryHealth, TroopAndTrapHealth},
          {InfantryDefense, TroopAndTrapDefense, TroopDefenseBuff, InfantryHeroSkillDefense}}},
        {TroopType::Cavalry,
         {{CavalryAttack, TroopAttackBuff, TroopAttack, CavalryHeroSkillAttack},
          {CavalryHealth, TroopAndTrapHealth},
          {CavalryDefense, TroopAndTrapDefense, TroopDefenseBuff, CavalryHeroSkillDefense}}},
        {TroopType::Ranged,
         {{RangedAttack, TroopAttackBuff, TroopAttack, RangedHeroSkillAttack, RangedHeroSkillAttackAddEx, RangedHeroSkillAttackAdd},
          {RangedHealth, TroopAndTrapHealth},
          {RangedDefense, TroopAndTrapDefense, TroopDefenseBuff, RangedHeroSkillDefense}}},
        {TroopType::Siege,
         {{SiegeAttack, TroopAttackBuff, TroopAttack, SiegeHeroSkillAttack},
          {SiegeEngineHealth, TroopAndTrapHealth},
          {SiegeDefense, TroopAndTrapDefense, TroopDefenseBuff, SiegeHeroSkillDefense}}},
        {TroopType::Trap,
         {{TrapAttack, TroopAttack, TrapHeroSkillAttack},
          {TroopAndTrapHealth, FortificationsHealth},
          {TroopAndTrapDefense, TrapDefense, TrapHeroSkillDefense}}},
        {TroopType::Flight,
         {{FlyingTroopAttack, TroopAttackBuff, TroopAttack},
          {FlyingTroopHealth, TroopAndTrapHealth},
          {FlyingTroopDefense, TroopAndTrapDefense, TroopDefenseBuff}}},
    };
    return rows;
}

const std::map<int, AdditionIds>& additionsByPeople()
{
    static const std::map<int, AdditionIds> rows{
        {0, {{HumanTroopAttack}, {HumanTroopHealth}, {HumanTroopDefense}}},
        {1, {{OrcTroopAttack, OrcTroopHeroSkillAttack}, {OrcTroopHealth, OrcTroopHeroSkillHealth}, {OrcTroopDefense}}},
        {2, {{FairyTroopAttack}, {FairyTroopHealth}, {FairyTroopDefense}}},
        {3, {{AcademyTroopAttack}, {AcademyTroopHealth}, {AcademyTroopDefense}}},
    };
    return rows;
}

void append(std::vector<int>& ids, const std::vector<int>& more)
{
    ids.insert(ids.end(), more.begin(), more.end());
}

// The ids by arms come first and those by people are appended. A kind without a race is looked up
// as -1, which has no row, so it keeps only the ids of its arms.
AdditionIds reckonAdditions(int troop)
{
    AdditionIds ids;
    if (const auto* const arms = engine::lookUp(additionsByArms(), TroopLT::GetTroopType(troop)))
        ids = *arms;
    if (const auto* const people = engine::lookUp(additionsByPeople(), TroopLT::GetTroopRace(troop).value_or(-1))) {
        append(ids.attack, people->attack);
        append(ids.hp, people->hp);
        append(ids.defend, people->defend);
    }
    return ids;
}

// As many of them as there is room for; the room gets smaller.
std::int64_t fit(std::int64_t count, int people, double& room)
{
    // Only whole soldiers fit: room 10.5 at 2 people each takes 5 and leaves 0.5. A room below
    // zero takes nobody, as the clamp starts at 0; the clamp also needs a count that isn't
    // negative.
    const auto fitting = std::clamp<std::int64_t>(static_cast<std::int64_t>(std::floor(room / people)), 0, count);
    room -= static_cast<double>(fitting * people);
    return fitting;
}

} // namespace

namespace DefenceLogic {

bool isTrap(int troop)
{
    return ItemLibClassify::GetCateIDOID(troop) == objectCateID::TRAP_ARMY;
}

// Returns a reference, because fit and defenders lower the chosen pool in place.
double& Places::of(int troop)
{
    return isTrap(troop) ? traps : soldiers;
}

Places wallPlaces(const CityView& city)
{
    const auto places = BuildLT::GetCityWallArmsTroops(Build_Cate::Build_Wall, BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Wall));
    // The addition is a share on top of the table's places: 1000 places with 0.2 become 1200.
    // Fractions stay in the room, and fit rounds down later.
    return {places.troops * (1 + city.additionPercentage(DefendArmsBuff)), places.traps * (1 + city.additionPercentage(DefendTroopsBuff))};
}

Posts present(const CityView& city, const TroopView& troops, const Posts& wish, const MayLead& mayLead)
{
    Posts posts;
    Places room = wallPlaces(city);
    const Soldiers home = troops.troopsIn(TroopState::Troop_Idle);
    // Earlier wishes take their room first, so a later kind may be cut down or dropped.
    for (const Post& post : wish) {
        const auto there = home.find(post.troop);
        if (there == home.end())
            continue;
        const int people = TroopLT::GetTroopPopul(post.troop, troops.troopLevel(post.troop));
        // The wish is capped by the number at home, which is how a count as large as `everyone`
        // comes to mean all of them. A hero whom mayLead refuses leaves the post without a leader,
        // but the soldiers stay.
        if (const auto count = fit(std::min(post.count, there->second), people, room.of(post.troop)); count > 0)
            posts.push_back({post.troop, count, post.hero && mayLead(post.hero) ? post.hero : ObjectId{}});
    }
    return posts;
}

Posts strongest(const CityView& city, const TroopView& troops, std::span<const ObjectId> leaders)
{
    const Soldiers home = troops.troopsIn(TroopState::Troop_Idle);
    Posts posts;
    for (const auto& [troop, count] : home)
        posts.push_back({troop, count});
    std::ranges::sort(posts, [](const Post& a, const Post& b) { return isBetter(a.troop, b.troop); });
    Places room = wallPlaces(city);
    std::size_t next = 0;
    for (Post& post : posts) {
        // A kind that finds no room uses up no leader, so the first leader goes to the best kind
        // that really stands there. The loop goes on after a kind that didn't fit, since a later
        // one may need fewer people or use the other pool.
        post.count = fit(post.count, TroopLT::GetTroopPopul(post.troop, troops.troopLevel(post.troop)), room.of(post.troop));
        if (post.count > 0 && next < leaders.size())
            post.hero = leaders[next++];
    }
    std::erase_if(posts, [](const Post& post) { return post.count == 0; });
    return posts;
}

Posts defenders(const CityView& city, const TroopView& troops, const Posts& wish, std::span<const ObjectId> leaders)
{
    if (wish.empty())
        return strongest(city, troops, leaders);
    Posts posts = present(city, troops, wish, [&](ObjectId hero) { return std::ranges::find(leaders, hero) != leaders.end(); });
    // present used up a room of its own, so the places that its posts take are subtracted again
    // here before anybody else is let in.
    Places room = wallPlaces(city);
    const auto peopleOf = [&](int troop) { return TroopLT::GetTroopPopul(troop, troops.troopLevel(troop)); };
    for (const Post& post : posts)
        room.of(post.troop) -= static_cast<double>(post.count * peopleOf(post.troop));
    Posts others;
    // The search goes through the wish and not through the posts: a kind wished with count 0 is
    // missing from the posts, yet must not be filled in here.
    for (const auto& [troop, count] : troops.troopsIn(TroopState::Troop_Idle))
        if (std::ranges::count(wish, troop, &Post::troop) == 0)
            others.push_back({troop, count});
    std::ranges::sort(others, [](const Post& a, const Post& b) { return isBetter(a.troop, b.troop); });
    // These kinds join without a leader, behind the player's own posts.
    for (Post& post : others)
        if (post.count = fit(post.count, peopleOf(post.troop), room.of(post.troop)); post.count > 0)
            posts.push_back(post);
    return posts;
}

Posts keepAbsent(const TroopView& troops, const Posts& before, Posts now)
{
    const Soldiers home = troops.troopsIn(TroopState::Troop_Idle);
    for (const Post& old : before) {
        const auto there = home.find(old.troop);
        // Looked up anew for each old post, because push_back may move the elements and make
        // earlier iterators invalid.
        const auto chosen = std::ranges::find(now, old.troop, &Post::troop);
        // A kind with nobody at home can't be chosen now, so its old post is carried over unless
        // the new choice names it already.
        if (there == home.end()) {
            if (chosen == now.end())
                now.push_back(old);
        } else if (chosen != now.end() && chosen->count == there->second) {
            // Choosing all who are at home counts as keeping the old wish: with 800 posted before
            // and 500 at home, a choice of 500 is saved as 800. A choice of 300 stays 300.
            chosen->count = std::max(chosen->count, old.count);
        }
    }
    return now;
}

bool isBetter(int troop, int other)
{
    // Soldiers come before traps whatever their colours.
    if (isTrap(troop) != isTrap(other))
        return isTrap(other);
    const auto colour = [](int kind) {
        const ItemRange* const range = ItemLibClassify::GetRangeOID(kind);
        return range ? static_cast<int>(range->color) : 0;
    };
    // Strictly greater, so a kind never comes before itself, as std::ranges::sort requires. Colour
    // 3 with kind 5 comes before colour 2 with kind 9.
    return std::pair{colour(troop), troop} > std::pair{colour(other), other};
}

const AdditionIds& additionsOf(int troop)
{
    // Built once, on the first call, for the kinds in TroopIDList. The references handed out stay
    // valid because the map doesn't change afterwards; an unknown kind gets the empty lists.
    static const std::map<int, AdditionIds> all = [] {
        std::map<int, AdditionIds> rows;
        for (const int kind : TroopLT::TroopIDList())
            rows[kind] = reckonAdditions(kind);
        return rows;
    }();
    static const AdditionIds none;
    const auto found = all.find(troop);
    return found == all.end() ? none : found->second;
}

RoundBattle::Strength companyOf(const tutorial::HeroData& leader, int troop, std::span<const int> kinds)
{
    const AdditionIds& ids = additionsOf(troop);
    RoundBattle::Strength more;
    for (const HeroAdditions::TroopBonus& bonus : HeroAdditions::troopBonuses(leader)) {
        // One that suits him by arms and by people counts twice.
        const auto suiting =
            std::ranges::count_if(kinds, [&](int kind) { return bonus.troopCate == TroopLT::GetTroopType(kind); }) +
            std::ranges::count_if(kinds, [&](int kind) { return bonus.troopRace && bonus.troopRace == TroopLT::GetTroopRace(kind); });
        // For a bonus that asks for Infantry of race 0, two such kinds give a suiting of 4, enough
        // for a needNum of 4. A bonus without needNum is passed over.
        if (!bonus.needNum || *bonus.needNum > suiting)
            continue;
        // A bonus counts for one figure at most, the first whose ids hold its buffID, and for none
        // when this kind has no such id.
        if (std::ranges::count(ids.attack, bonus.buffID) > 0)
            more.attack += bonus.value;
        else if (std::ranges::count(ids.hp, bonus.buffID) > 0)
            more.health += bonus.value;
        else if (std::ranges::count(ids.defend, bonus.buffID) > 0)
            more.defence += bonus.value;
    }
    return more;
}

}
