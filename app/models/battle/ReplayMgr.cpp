#include "app/models/battle/ReplayMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"

#include <utility>

namespace {

const ModuleMgr::StartsWithGame<ReplayMgr> replays;

}

ReplayMgr::ReplayMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({{CMD_GAME_MAIL, STC_MAIL_GET_MAIL_BATTLERECORD_BACK, this, &ReplayMgr::recordRsp}});
}

void ReplayMgr::fetch(const tutorial::MailBattleResultPB& report, bool isFirstTime, std::function<void()> ready)
{
    replay_ = {.report = report, .isFirstTime = isFirstTime};
    ready_ = std::move(ready);
    tutorial::AllBattleRecordListPB wish;
    wish.set_recordkey(report.battlerecordid());
    CmdPB::sendpbtable(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_BATTLERECORD, wish);
}

void ReplayMgr::recordRsp(const tutorial::AllBattleRecordListPB& reply)
{
    if (!ready_ || reply.recordkey() != replay_.report.battlerecordid())
        return;
    screens().stopWaiting();
    const auto ready = std::exchange(ready_, nullptr);
    if (reply.battlerecordlistpb().empty())
        return ErrHandle::PopupTip({.content = textOf("battle_module_tip1")});
    replay_.battles = reply;
    ready();
}
