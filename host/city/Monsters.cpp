/*
 * Lists the monsters of a city and settles a fight against one within a single request. attack
 * checks that the monster is known, unbeaten and open, gathers an army, fights the configured
 * guards and marks the monster as passed after a victory. The outcome goes out in turn as a reply,
 * the battle letter, the changed goods and the monster list made anew.
 */
#include "app/config/city/BuildLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/battle/Battles.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/march/Marches.h"
#include "host/troop/Troops.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"

#include <cmath>

// The monsters that hold places of a city: who is beaten, and how a fight against one ends.
namespace {

using tutorial::ArmyPB;

tutorial::CityMonsterListPB monsters(const Request& request)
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
    return answer;
}

// Everybody at home when the player left it open.
marches::Muster everybody(const Request& request)
{
    marches::Muster army{.soldiers = troops::in(request, troops::home)};
    // Comes before the test for an empty army, so a home with nothing but traps or zero counts is
    // refused.
    std::erase_if(army.soldiers, [](const auto& entry) { return DefenceLogic::isTrap(entry.first) || entry.second <= 0; });
    if (army.soldiers.empty())
        army.err = ErrDefine::Err_TroopEmpty;
    return army;
}

void attack(Request& request, const ArmyPB& wish)
{
    const int monster = wish.monsterid();
    const HostCity city{request};
    const ResultList* const guards = BuildLT::GetCityMonsterList(monster);
    // guards is dereferenced further down, so this relies on refuse not returning.
    if (!guards || city.isMonsterBeaten(monster) ||
        BuildingLogic::checkBuildingCond(city, BuildLT::GetMonsterBattleCond(monster)).state != OperateState::NotCond)
        request.refuse(ErrDefine::Err_Building_Lock);
    const marches::Muster army = wish.trooplist().empty() ? everybody(request) : marches::muster(request, wish.trooplist());
    if (army.err != ErrDefine::Err_None)
        request.refuse(army.err);

    const Party attackers{.player = request.player, .army = troops::sortie, .leaders = army.leaders};
    Party defenders;
    for (const auto& [troop, lv, count] : *guards)
        defenders.monsters.push_back({troop, static_cast<int>(lv), std::llround(count)});

    // The army must stand in the sortie place before the fight, since attackers names that as its
    // army. comeHome clears it again, whether the fight was won or lost.
    troops::move(request, army.soldiers, troops::home, troops::away(troops::sortie));
    Battle battle = battles::fight(request, {&attackers, 1}, {&defenders, 1}, {.losesHeart = 0.5});
    troops::comeHome(request, troops::sortie);
    if (battle.attackersWin)
        city::markPassed(request, monster);

    battle.result.mutable_definfo()->set_id(monster);
    tutorial::Mail mail;
    *mail.mutable_battleresult() = std::move(battle.result);
    request.replyFirst(ArmyPB{});
    request.push(CMD_CITY_MODULE, STC_SEND_CITYMONSTER_RESULT_BACK, mail);
    request.sendGoods();
    // monsters makes a new HostCity after markPassed, so a monster beaten just now is listed as
    // won.
    request.push(CMD_CITY_MODULE, answerOf(CTS_GET_CITYMONSTER_DATA), monsters(request));
}

const Feature monsterFeature{
    "", {{{CMD_CITY_MODULE, CTS_GET_CITYMONSTER_DATA}, handle(monsters)}, {{CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER}, handle(attack)}}};

} // namespace
