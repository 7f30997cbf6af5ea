#pragma once

#include "app/views/battle/BattleEndPage.h"
#include "proto/ArenaPB.pb.h"

// Ends every battle of the arena that is watched: both teams, who won and, right after the fight, the new rank.
class ArenaResultWindow final : public BattleEndPage {
public:
    ArenaResultWindow(std::function<void()> leave, std::function<void()> replay, const tutorial::PVEBattleRecordPB& record, bool isRecord);

private:
    static void showSide(Node& panel, const tutorial::ArenaSideData& side, bool isWinner);
};
