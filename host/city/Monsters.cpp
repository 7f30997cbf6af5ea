#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/mail/BattleRecords.h"
#include "host/player/Players.h"
#include "host/troop/Troops.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"

#include <algorithm>
#include <cmath>
#include <map>

// The monsters that hold places of a city: who is beaten, and how a fight against one ends.
namespace {

constexpr std::int64_t mostSoldiers = 1'000'000'000;

// So near to home most of the fallen can be saved.
std::int64_t deaths(const RoundBattle::Troops& troops)
{
    return troops.lost / 3;
}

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

using RoundBattle::Troops;

// Those that the player chose, or everybody at home when he left it open.
std::vector<Troops> armyOf(Request& request, const tutorial::ArmyPB& wish)
{
    std::map<int, std::int64_t> chosen;
    if (wish.trooplist().empty())
        for (const int troop : TroopLT::TroopIDList())
            chosen[troop] = static_cast<std::int64_t>(troops::count(request, troop));
    for (const auto& each : wish.trooplist())
        chosen[each.troopid()] += std::clamp<std::int64_t>(each.count(), 0, mostSoldiers);

    std::vector<Troops> army;
    for (const auto& [troop, count] : chosen) {
        const bool marches = ItemLibClassify::GetCateIDOID(troop) == objectCateID::ARMY;  // traps stay on the wall
        if (!wish.trooplist().empty() && (!marches || static_cast<double>(count) > troops::count(request, troop)))
            request.refuse(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{}, ErrDefine::Err_NoEnough_Troop);
        if (marches && count > 0)
            army.push_back({troop, troops::level(request, troop), count});
    }
    return army;
}

void describe(tutorial::MailArmyPB& report, const std::vector<Troops>& army)
{
    for (const Troops& each : army) {
        auto* troop = report.add_troopdetaillist();
        troop->set_troopid(each.troop);
        troop->set_trooplv(each.lv);
        troop->set_count(each.count);
        troop->set_death(deaths(each));
        troop->set_wounded(each.lost - deaths(each));
    }
}

double powerOf(const std::vector<Troops>& army)
{
    double sum = 0;
    for (const Troops& each : army)
        sum += static_cast<double>(each.count) * TroopLT::GetPower(each.troop, each.lv).value_or(0);
    return sum;
}

void attack(Request& request, const tutorial::ArmyPB& wish)
{
    const int monster = wish.monsterid();
    const HostCity city{request};
    const ResultList* const guards = BuildLT::GetCityMonsterList(monster);
    if (!guards || city.isMonsterBeaten(monster) ||
        BuildingLogic::checkBuildingCond(city, BuildLT::GetMonsterBattleCond(monster)).state != OperateState::NotCond)
        request.refuse(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{}, ErrDefine::Err_Building_Lock);
    std::vector<Troops> army = armyOf(request, wish);
    if (army.empty())
        request.refuse(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{}, ErrDefine::Err_TroopEmpty);
    std::vector<Troops> enemies;
    for (const auto& [troop, lv, count] : *guards)
        enemies.push_back({troop, static_cast<int>(lv), std::llround(count)});

    const auto battle = RoundBattle::fight(army, enemies);
    for (const Troops& each : army)
        Goods{request}.change(each.troop, -static_cast<double>(deaths(each)));
    if (battle.attackersWin)
        city::markPassed(request, monster);

    tutorial::Mail mail;
    auto& result = *mail.mutable_battleresult();
    result.set_win(battle.attackersWin);
    result.set_isnpc(true);
    result.mutable_atkinfo()->set_id(request.player);
    result.mutable_atkinfo()->set_name(players::name(request));
    result.mutable_atkinfo()->set_power(std::llround(powerOf(army)));
    result.mutable_definfo()->set_id(monster);
    result.mutable_definfo()->set_power(std::llround(powerOf(enemies)));
    describe(*result.add_atkarmylist(), army);
    describe(*result.add_defarmylist(), enemies);
    tutorial::AllBattleRecordListPB record;
    *record.add_battlerecordlistpb() = battle.record;
    record.mutable_battlerecordlistpb(0)->set_atkplayerid(request.player);
    result.set_battlerecordid(battleRecords::keep(request, record));

    request.replyFirst(STC_REQUEST_BATTLE_CITYMONSTER_BACK, tutorial::ArmyPB{});
    request.push(CMD_CITY_MODULE, STC_SEND_CITYMONSTER_RESULT_BACK, mail);
    tellMonsters(request);
}

const Feature feature{"",
                      {{{CMD_CITY_MODULE, CTS_GET_CITYMONSTER_DATA}, handle(tellMonsters)},
                       {{CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER}, handle(attack)}}};

} // namespace
