/*
 * Copies a battle's outcome and its check records into a message, in the order of the battle's own
 * list.
 */
#include "app/logic/trials/FightReport.h"

#include "app/battleModule/battleDirector/HBaseBattle.h"

tutorial::PVEBattlePB reportOf(const HBaseBattlePVE& battle, int zone)
{
    tutorial::PVEBattlePB report;
    report.set_zoneid(zone);
    report.set_battleversion(HBattleWholeDefine::HBATTLE_VERSION);
    // The heroes fight as HAtkArmy by default, so only that side's victory is reported as a win.
    report.set_iswin(battle.GetWinArmy() == HBattleWholeDefine::HArmyCate::HAtkArmy);
    report.set_starnum(battle.GetStarNum());
    report.set_resultmd5(battle.GetResultMd5());
    for (const CheckRecord& cast : battle.GetRecord().GetCheckRecordVec()) {
        auto& told = *report.add_recordstr();
        told.set_uid(cast.uid);
        told.set_times(cast.times);
        told.set_step(cast.step);
        told.set_cate(cast.cate);
    }
    return report;
}
