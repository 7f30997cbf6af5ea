#pragma once

#include "app/views/battle/BattleEndPage.h"
#include "proto/MailPB.pb.h"

// How a battle of troops ended: who fell on both sides, what was won, and after a lost trial five ways to grow stronger.
class TroopBattleResult final : public BattleEndPage {
public:
    enum class Whose { Own, Others };  // others' names their victor, whoever reads it
    // `makeWay` closes it for whoever goes one of them; in a replay they only stand there.
    TroopBattleResult(const tutorial::MailBattleResultPB& report, std::function<void()> quit, std::function<void()> makeWay = {},
                      Whose whose = Whose::Own);
};
