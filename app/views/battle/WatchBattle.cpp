/*
 * Fetches the replay for a report and then enters the battle scene; the two public functions
 * differ only in the wish that they hand to watch().
 */
#include "app/views/battle/WatchBattle.h"

#include "app/models/battle/ReplayMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/views/battle/BattleScenes.h"
#include "app/views/overlay/WaitingView.h"

namespace {

void watch(ReplayMgr::Replay wish)
{
    WaitingView::startWaiting();
    // Read before the wish is moved into fetch(); a battle that isn't watched for the first time
    // passes 0.
    const std::int64_t firstEnemy = wish.isFirstTime ? wish.report.definfo().id() : 0;
    replayMgr().fetch(std::move(wish), [firstEnemy] {
        dataAnalysisMgr().FinishMonsterPanel(firstEnemy, "enterBattle");
        enterBattle("BattleModuleScene");
    });
}

}

void watchBattle(const tutorial::MailBattleResultPB& report, bool isFirstTime)
{
    watch({.report = report, .isFirstTime = isFirstTime});
}

void watchSharedBattle(const tutorial::MailBattleResultPB& report, std::int64_t sharer)
{
    watch({.report = report, .sharer = sharer});
}
