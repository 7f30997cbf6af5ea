/*
 * Keeps the one replay being watched and asks the host for its fights. The answer is checked
 * against the replay wanted at that moment, so a late one for an earlier wish is dropped.
 */
#include "app/models/battle/ReplayMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"

void ReplayMgr::fetch(Replay wanted, const std::function<void()>& ready)
{
    // Stored before asking, because the answer is compared with this report's key.
    replay_ = std::move(wanted);
    tutorial::AllBattleRecordListPB wish;
    wish.set_recordkey(replay_.report.battlerecordid());
    const bool isShared = replay_.sharer != 0;
    if (isShared)
        wish.add_receiverlist(replay_.sharer);
    // `ready` is captured by copy, since the answer comes after fetch() has returned. It isn't
    // called when the host has no fights to show.
    const auto take = [this, ready](const tutorial::AllBattleRecordListPB& battles) {
        if (battles.recordkey() != replay_.report.battlerecordid())
            return;  // another one is wanted by now
        if (battles.battlerecordlistpb().empty())
            return ErrHandle::PopupTip({.content = textOf("battle_module_tip1")});
        replay_.battles = battles;
        ready();
    };
    CmdPB::ask<tutorial::AllBattleRecordListPB>(CMD_GAME_MAIL, isShared ? CTS_WATCH_SHARE_BATTLE_RECORD : CTS_MAIL_GET_MAIL_BATTLERECORD, wish, take);
}

ReplayMgr& replayMgr()
{
    return gModuleMgr.sharedMgr<ReplayMgr>();
}
