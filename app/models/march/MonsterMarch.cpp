/*
 * Orders an attack on a monster of the city and handles two separate answers. The first ends the
 * waiting and reports an error if there is one; the second carries the battle's result and is
 * passed on as an event. Nothing about the march is stored here.
 */
#include "app/models/march/MonsterMarch.h"

#include "app/component/Screens.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"

namespace {

const ModuleMgr::StartsWithGame<MonsterMarch> marches;

}

MonsterMarch::MonsterMarch(Svrconn& svrconn)
{
    callbacks_.push_back(svrconn.addcmdcallback<tutorial::ArmyPB>(
        CMD_CITY_MODULE, STC_REQUEST_BATTLE_CITYMONSTER_BACK, [](const tutorial::ArmyPB& reply) {
            // The waiting ends before the error is looked at, so a refused order frees the screen
            // too.
            screens().stopWaiting();
            if (reply.err() != ErrDefine::Err_None)
                ErrHandle::Handle(reply.err());
        }));
    callbacks_.push_back(svrconn.addcmdcallback<tutorial::Mail>(
        CMD_CITY_MODULE, STC_SEND_CITYMONSTER_RESULT_BACK, [](const std::shared_ptr<tutorial::Mail>& result) {
            gViewEvent.dispatchEvent(event_battle_monster_back{result});
        }));
}

void MonsterMarch::attack(int monster)
{
    screens().startWaiting();
    // No troops are listed in the request, only its kind and the monster.
    tutorial::ArmyPB army;
    army.set_cate(BattleQueue_Cate::BattleQueue_CityMonster);
    army.set_monsterid(monster);
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, army);
}
