#include "app/views/battle/WatchBattle.h"

#include "app/models/base/ModuleMgr.h"
#include "app/models/battle/ReplayMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/views/battle/BattleScenes.h"
#include "app/views/overlay/WaitingView.h"

void watchBattle(const tutorial::MailBattleResultPB& report, bool isFirstTime)
{
    WaitingView::startWaiting();
    gModuleMgr.sharedMgr<ReplayMgr>().fetch(report, isFirstTime, [isFirstTime, enemy = report.definfo().id()] {
        if (isFirstTime)
            gModuleMgr.sharedMgr<DataAnalysisMgr>().FinishMonsterPanel(enemy, "enterBattle");
        enterBattle("BattleModuleScene");
    });
}
