#include "app/models/city/CityMonsterMgr.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<CityMonsterMgr> asks{&CityMonsterMgr::ReqCityMonsterData};

bool isBeaten(const std::vector<tutorial::CityMonsterPB>& monsters, int monster)
{
    return std::ranges::any_of(monsters, [&](const auto& each) { return each.monsterid() == monster && each.win(); });
}

}

void CityMonsterMgr::Refresh()
{
    monsterData_.clear();
    oldMonsterData_.clear();
}

void CityMonsterMgr::ReqCityMonsterData()
{
    const auto take = [this](const tutorial::CityMonsterListPB& reply) {
        monsterData_.assign(reply.citymonster().begin(), reply.citymonster().end());
        if (oldMonsterData_.empty())
            saveMonsterData();
        gViewEvent.dispatchEvent(event_city_monster_data{});
    };
    CmdPB::ask<tutorial::CityMonsterListPB>(CMD_CITY_MODULE, CTS_GET_CITYMONSTER_DATA, take, [] {});
}

bool CityMonsterMgr::isWinByMonsterID(int monster) const
{
    return isBeaten(monsterData_, monster);
}

bool CityMonsterMgr::resultChangeByMonsterID(int monster) const
{
    return isBeaten(monsterData_, monster) && !isBeaten(oldMonsterData_, monster);
}
