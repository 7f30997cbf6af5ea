/*
 * Answers what an army could do before it is sent: travel time, permission, room, load and the
 * likely outcome. Distances start at the current city, bonuses come from the buffs and facts about
 * the target from the world map's tiles. CheckCanBattle strings the single checks together and
 * gives the reason for the first that fails. The forecasts build an army from the idle troops with
 * fullArmy() and let RoundBattle fight it out.
 */
#include "app/models/world/BattleLogic.h"

#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/march/MarchLogic.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/WorldMapMgr.h"

#include <algorithm>
#include <cmath>

namespace {

// The largest that one of them brings; without leaders what everybody has.
double bestAddition(int addid, std::span<const ObjectId> heroes)
{
    const auto& buffs = buffMgr();
    if (heroes.empty())
        return std::max(0.0, buffs.GetAdditionPercentage(addid));
    // Each leader is asked about alone, so their bonuses don't add up: 0.1 and 0.25 give 0.25, not
    // 0.35. Starting at 0 keeps a negative bonus from counting, as the branch without leaders does
    // with its own max.
    double best = 0;
    for (const ObjectId& hero : heroes)
        best = std::max(best, buffs.GetAdditionPercentage(addid, {&hero, 1}));
    return best;
}

double speedOf(std::span<const ObjectId> heroes, int battleCate)
{
    const bool hasCarts = battleCate == BattleQueue_Cate::BattleQueue_Business;  // a good market has quick ones
    // The carts' bonus is asked for without leaders and added on top of the march bonus, whoever
    // leads.
    return bestAddition(PropertyAdditionID::MarchSpeed, heroes) + (hasCarts ? bestAddition(PropertyAdditionID::TradeMarchSpeed, {}) : 0);
}

int distanceTo(const tutorial::MapPointPB& point)
{
    const auto home = worldMapMgr().GetCurrentCityPoint();
    // Without a current city the distance is 0, so the time, the range check and the silver are
    // worked out as if the target were next door.
    return home ? distance(Tile{*home}, Tile{point}) : 0;
}

bool isOpenToAll(int blockCate)
{
    return blockCate == MapBlockCate::Block_Monster || blockCate == MapBlockCate::Block_Throne || blockCate == MapBlockCate::Block_ThroneBarracks ||
           blockCate == MapBlockCate::Block_Throne_NPC;
}

BlockPtr blockAt(const tutorial::MapPointPB& point)
{
    return worldMapMgr().GetPointData(point);
}

std::vector<RoundBattle::Troops> armyOf(const ResultList& enemies)
{
    std::vector<RoundBattle::Troops> army;
    for (const auto& [troop, lv, count] : enemies)
        army.push_back({troop, int(lv), std::llround(count)});
    return army;
}

// What "All" sends: the best kinds first, as many as there is room for.
std::vector<RoundBattle::Troops> fullArmy()
{
    std::vector<RoundBattle::Troops> army;
    double room = BattleLogic::GetCurCityBattlePeopleLimit();
    for (const BattleLogic::IdleTroop& troop : BattleLogic::GetCutCityIdleTroop()) {
        // Room for 100 and a population of 3 give 33 soldiers, which leaves room for 1. The max
        // keeps a population of 0 from dividing by zero.
        const std::int64_t count = std::min(troop.count, std::int64_t(room / std::max(1, troop.popul)));
        // The first kind of which not even one fits ends the choice, as does reaching the greatest
        // number of kinds. This relies on the order that GetCutCityIdleTroop gives.
        if (count <= 0 || army.size() == MarchLogic::mostKinds)
            break;
        army.push_back({troop.troopID, troop.lv, count});
        room -= double(count) * troop.popul;
    }
    return army;
}

std::int64_t headsOf(const std::vector<RoundBattle::Troops>& army)
{
    std::int64_t heads = 0;
    for (const RoundBattle::Troops& troops : army)
        heads += troops.count;
    return heads;
}

} // namespace

namespace BattleLogic {

double GetMoveTime(std::span<const ObjectId> heroes, const tutorial::MapPointPB& point, int battleCate)
{
    return MarchLogic::GetMoveTime(distanceTo(point), speedOf(heroes, battleCate));
}

bool CheckMoveTime(const tutorial::MapPointPB& point, int battleCate)
{
    return MarchLogic::CheckMoveTime(distanceTo(point), speedOf({}, battleCate));
}

Verdict CheckCanBattle(const tutorial::MapPointPB& point, int battleCate, int blockCate)
{
    // These battles skip all checks below, including the player's own protection.
    if (battleCate == BattleQueue_Cate::BattleQueue_PVE)
        return {};
    const bool attacks = battleCate == BattleQueue_Cate::BattleQueue_Battle || battleCate == BattleQueue_Cate::BattleQueue_AllianceBattle;
    // Only a plain attack is held to the longest march time here; an alliance battle goes straight
    // on to the next checks. Their order decides which reason the player reads when several apply.
    if (battleCate == BattleQueue_Cate::BattleQueue_Battle && !CheckMoveTime(point))
        return {false, textOf("tip_max_move_time")};
    if (attacks && !CheckAlliance(point))
        return {false, textOf("tip_atk_same_alliance")};
    if (attacks && CheckOtherProtection(point))
        return {false, textOf("tip_other_protection")};
    if (CheckMyProtection(point, battleCate, blockCate))
        return {false, textOf("tip_my_protection")};
    return {};
}

bool CheckAlliance(const tutorial::MapPointPB& point)
{
    const BlockPtr block = blockAt(point);
    const std::int64_t own = ownAlliance::id();
    // Without an alliance of his own, or with a tile that isn't known, nobody counts as a friend.
    // Otherwise an id of 0 on both sides would make strangers look like allies.
    return own <= 0 || !block || block->GetAllianceID() != own;
}

bool CheckOtherProtection(const tutorial::MapPointPB& point)
{
    const BlockPtr block = blockAt(point);
    return block && block->CheckProtection();
}

bool CheckMyProtection(const tutorial::MapPointPB& point, int battleCate, int blockCate)
{
    if (battleCate == BattleQueue_Cate::BattleQueue_Help || isOpenToAll(blockCate))
        return false;
    // The caller's `blockCate` was tried first; now the known tile gets its say. A resource field
    // with owner 0 belongs to nobody, so protection doesn't stand in the way there, while an
    // occupied one goes on to the buff.
    if (const BlockPtr block = blockAt(point)) {
        const bool isFreeField = block->GetBlockCate() == MapBlockCate::Block_Resources && block->ownerID() == 0;
        if (isFreeField || isOpenToAll(block->GetBlockCate()))
            return false;
    }
    // The buff serves as a switch here: anything above 0.5 means that protection is on.
    return buffMgr().GetAdditionPercentage(PropertyAdditionID::WarFreeBuff) > 0.5;
}

std::int64_t GetInvestigateSilver(const tutorial::MapPointPB& point)
{
    return std::int64_t{distanceTo(point)} * WholeDefine::InvestigeteSilver;
}

double GetCurCityBattlePeopleLimit(std::span<const ObjectId> heroes)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // The castle gives the base size and the best leader's bonus raises it. Without a city the
    // limit is 0, which leaves fullArmy() empty.
    return city ? MarchLogic::GetPeopleLimit(
                      BuildingLogic::GetMarchSize(*city, Build_Cate::Build_Castle), bestAddition(PropertyAdditionID::MarchAmountAdd, heroes))
                : 0;
}

double GetArmyLoadLimit(ObjectId hero, const tutorial::ArmyTroopPB& troop)
{
    const auto& buffs = buffMgr();
    const double addition = buffs.GetAdditionPercentage(PropertyAdditionID::TroopLoad, hero ? std::span{&hero, 1} : std::span<const ObjectId>{});
    // A load of 10, 200 soldiers and a bonus of 0.25 make 10 * 200 * 1.25 = 2500. A kind without a
    // known load carries nothing.
    return TroopLT::GetLoad(troop.troopid(), troop.lv()).value_or(0) * static_cast<double>(troop.count()) * (1 + addition);
}

std::vector<ObjectId> GetCurCityIdleHeroList()
{
    std::vector<const HeroItem*> heroes;
    for (const ObjectId id : ownCity().GetHeroListByPosition(City_Position::Commander))
        if (const HeroItem* const hero = heroMgr().GetHeroItemByID(id); hero && hero->state() == HeroState::Idle)
            heroes.push_back(hero);
    // The sort is stable, so heroes of equal level keep the order of the city's list.
    std::ranges::stable_sort(heroes, std::greater{}, [](const HeroItem* hero) { return hero->lv(HeroLine::Leader); });
    std::vector<ObjectId> ids;
    for (const HeroItem* const hero : heroes)
        ids.push_back(hero->id());
    return ids;
}

std::vector<IdleTroop> GetCutCityIdleTroop()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    std::vector<IdleTroop> troops;
    if (!city)
        return troops;
    for (const auto& row : city->idleTroops()) {
        if (row.count() <= 0 || ItemLibClassify::GetCateIDOID(row.troopid()) != objectCateID::ARMY)
            continue;
        const int lv = barracksMgr().getTroopLv(row.troopid());  // the city's record may be older
        troops.push_back({row.troopid(), lv, row.count(), TroopLT::GetTroopPopul(row.troopid(), lv)});
    }
    // fullArmy() fills its room from the front, so this order decides who marches when not
    // everybody fits.
    std::ranges::sort(troops, std::greater{}, &IdleTroop::troopID);
    return troops;
}

std::int64_t soldiersAtHome()
{
    std::int64_t count = 0;
    for (const IdleTroop& troop : GetCutCityIdleTroop())
        count += troop.count;
    return count;
}

std::int64_t soldiersOfMonster(int monster, double progress)
{
    double sum = 0;
    if (const ResultList* const troops = WorldMapLT::GetTroop(monster))
        for (const Result& troop : *troops)
            sum += troop.rate;
    // The fraction is dropped: 333 soldiers at a progress of 0.5 leave 166. A monster without a
    // troop list gives 0.
    return static_cast<std::int64_t>(sum * progress);
}

// No luck is in a battle, so it is simply fought.
bool Wins(const ResultList& enemies)
{
    auto own = fullArmy(), theirs = armyOf(enemies);
    return RoundBattle::fight(own, theirs).attackersWin;
}

bool WinsEasily(const ResultList& enemies)
{
    constexpr double mostLost = 0.1;
    auto own = fullArmy(), theirs = armyOf(enemies);
    // The order matters: heads are counted while both armies are whole, and lostShare looks at
    // `own` after the fight. 100 against 120 fails at once without a fight; 150 against 120 must
    // still win and lose less than a tenth.
    return headsOf(own) >= headsOf(theirs) && RoundBattle::fight(own, theirs, {.losesHeart = 0.5}).attackersWin &&
           RoundBattle::lostShare(own) < mostLost;
}

}
