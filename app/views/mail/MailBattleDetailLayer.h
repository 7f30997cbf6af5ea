#pragma once

#include "app/models/battle/ReplayMgr.h"
#include "app/views/WindowView/WindowBase.h"

// What happened in a battle of troops, round by round: who moved where, who struck whom, and who didn't get to act.
class MailBattleDetailLayer final : public WindowBase {
public:
    explicit MailBattleDetailLayer(const ReplayMgr::Replay& replay);
};

// What the colours in it mean.
class MailBattleDetailTipWindow final : public WindowBase {
public:
    MailBattleDetailTipWindow();
};
