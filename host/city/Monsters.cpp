#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"

#include <algorithm>
#include <cmath>
#include <map>

// The monsters that hold places of a city: who is beaten, and how a fight against one ends.
namespace {

void tellMonsters(Request& request)
{
    const HostCity city{request};
    tutorial::CityMonsterListPB answer;
    for (const auto& [monster, row] : BuildLT::GetCityMonsterData()) {
        tutorial::CityMonsterPB& entry = *answer.add_citymonster();
        entry.set_monsterid(monster);
        entry.set_win(city.isMonsterBeaten(monster));
        if (!entry.win())
            entry.mutable_taglist()->Assign(row.UnlockTagList.begin(), row.UnlockTagList.end());
    }
    request.reply(STC_GET_CITYMONSTER_DATA_BACK, answer);
}

struct Troops {
    int troop;
    int lv;
    double count;
};

double strength(const std::vector<Troops>& army)
{
    double sum = 0;
    for (const Troops& each : army)
        sum += each.count * TroopLT::GetPower(each.troop, each.lv).value_or(1);
    return sum;
}

// Those that the player chose, or everybody at home when he left it open.
std::vector<Troops> armyOf(const Request& request, const tutorial::ArmyPB& wish)
{
    const Goods goods{request};
    std::vector<Troops> army;
    if (wish.trooplist().empty())
        for (const int troop : TroopLT::TroopIDList())
            if (const double count = goods.ownedCount(troop); count > 0)
                army.push_back({troop, 1, count});
    std::map<int, double> chosen;
    for (const auto& each : wish.trooplist()) {
        if (each.count() <= 0 || (chosen[each.troopid()] += double(each.count())) > goods.ownedCount(each.troopid()))
            request.refuse(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{}, ErrDefine::Err_NoEnough_Troop);
        army.push_back({each.troopid(), 1, double(each.count())});
    }
    return army;
}

// The stronger army wins and loses as much of itself as the weaker one was worth beside it; the weaker one loses half.
void attack(Request& request, const tutorial::ArmyPB& wish)
{
    const int monster = wish.monsterid();
    const HostCity city{request};
    const ResultList* const defenders = BuildLT::GetCityMonsterList(monster);
    if (!defenders || city.isMonsterBeaten(monster) ||
        BuildingLogic::checkBuildingCond(city, BuildLT::GetMonsterBattleCond(monster)).state != OperateState::NotCond)
        request.refuse(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{}, ErrDefine::Err_Building_Lock);
    const std::vector<Troops> army = armyOf(request, wish);
    if (army.empty())
        request.refuse(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{}, ErrDefine::Err_TroopEmpty);

    std::vector<Troops> enemies;
    for (const auto& [troop, lv, count] : *defenders)
        enemies.push_back({troop, int(lv), count});
    const double own = strength(army);
    const double other = strength(enemies);
    const bool isWon = own > other;
    const double lost = isWon ? 0.4 * (other / own) * (other / own) : 0.5;
    Goods goods{request};
    for (const Troops& each : army)
        goods.change(each.troop, -std::floor(each.count * lost));
    if (isWon)
        city::markPassed(request, monster);

    request.reply(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{});
    tutorial::Mail result;
    result.mutable_battleresult()->set_win(isWon);
    result.mutable_battleresult()->set_isnpc(true);
    request.push(CMD_CITY_MODULE, STC_SEND_CITYMONSTER_RESULT_BACK, result);
}

const Feature feature{"",
                      {{{CMD_CITY_MODULE, CTS_GET_CITYMONSTER_DATA}, handle(tellMonsters)},
                       {{CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER}, handle(attack)}}};

} // namespace
