/*
 * Answers a request to watch a battle with a notice alone.
 */
#include "app/controllers/battle/WatchBattle.h"

#include "app/util/NotBuilt.h"

void watchBattle(const tutorial::MailBattleResultPB&, bool)
{
    functionCommon::tellNotBuilt();
}
