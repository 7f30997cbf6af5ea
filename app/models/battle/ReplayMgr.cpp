#include "app/models/battle/ReplayMgr.h"

#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"

void ReplayMgr::fetch(const tutorial::MailBattleResultPB& report, bool isFirstTime, const std::function<void()>& ready)
{
    replay_ = {.report = report, .isFirstTime = isFirstTime};
    tutorial::AllBattleRecordListPB wish;
    wish.set_recordkey(report.battlerecordid());
    const auto take = [this, ready](const tutorial::AllBattleRecordListPB& battles) {
        if (battles.recordkey() != replay_.report.battlerecordid())
            return;  // another one is wanted by now
        if (battles.battlerecordlistpb().empty())
            return ErrHandle::PopupTip({.content = textOf("battle_module_tip1")});
        replay_.battles = battles;
        ready();
    };
    CmdPB::ask<tutorial::AllBattleRecordListPB>(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_BATTLERECORD, wish, take);
}
