/*
 * Holds two copies of the monster list: the latest answer and the one last saved as seen. take()
 * replaces the latest copy on each good answer and fills the seen copy only while that is empty,
 * so the first list counts as seen already. After that only saveMonsterData() moves the seen copy
 * on, and a win that lies between the two is what resultChangeByMonsterID() reports.
 */
#include "app/models/city/CityMonsterMgr.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ModuleMgr.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<CityMonsterMgr> monstersAsk{&CityMonsterMgr::ReqCityMonsterData};

bool isBeaten(const std::vector<tutorial::CityMonsterPB>& monsters, int monster)
{
    return std::ranges::any_of(monsters, [&](const auto& each) { return each.monsterid() == monster && each.win(); });
}

}

CityMonsterMgr::CityMonsterMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_CITY_MODULE, answerOf(CTS_GET_CITYMONSTER_DATA), this, &CityMonsterMgr::take},
    });
}

void CityMonsterMgr::Refresh()
{
    monsterData_.clear();
    oldMonsterData_.clear();
}

void CityMonsterMgr::ReqCityMonsterData()
{
    CmdPB::ask(CMD_CITY_MODULE, CTS_GET_CITYMONSTER_DATA);
}

void CityMonsterMgr::take(const tutorial::CityMonsterListPB& list)
{
    // A refused answer leaves both lists as they were and sends no event.
    if (list.err() != ErrDefine::Err_None)
        return;
    monsterData_.assign(list.citymonster().begin(), list.citymonster().end());
    if (oldMonsterData_.empty())
        saveMonsterData();
    gViewEvent.dispatchEvent(event_city_monster_data{});
}

bool CityMonsterMgr::isWinByMonsterID(int monster) const
{
    return isBeaten(monsterData_, monster);
}

// Not beaten in the seen copy but beaten in the latest gives true, until saveMonsterData() makes
// both equal.
bool CityMonsterMgr::resultChangeByMonsterID(int monster) const
{
    return isBeaten(monsterData_, monster) && !isBeaten(oldMonsterData_, monster);
}

CityMonsterMgr& cityMonsterMgr()
{
    return gModuleMgr.sharedMgr<CityMonsterMgr>();
}
