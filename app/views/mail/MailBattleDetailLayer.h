#pragma once

#include "app/models/battle/ReplayMgr.h"
#include "app/views/WindowView/WindowBase.h"

// Rounds of a battle of troops: who moved where, who struck whom, and who didn't get to act.
class MailBattleDetailLayer final : public WindowBase {
public:
    explicit MailBattleDetailLayer(const ReplayMgr::Replay& replay);
};

// Colours in the rounds of a battle, and what they mean.
class MailBattleDetailTipWindow final : public WindowBase {
public:
    MailBattleDetailTipWindow();
};
