#pragma once

#include "proto/BattleRecord.pb.h"
#include "proto/MailPB.pb.h"

#include <string>

class ItemIcon;
namespace engine {
class Label;
}

// Players by their leaders, monsters and trials by themselves.
void showPicture(ItemIcon& icon, const tutorial::MailBattleSidePB& side);

// The attacker stands on the left. The player's own side is the blue one, wherever it stands.
void showNames(engine::Label& attacker, engine::Label& defender, const tutorial::MailBattleResultPB& report);

// For readers who may be on neither side.
std::string winnerOf(const tutorial::MailBattleResultPB& report);

// A typical report with its battle, for those who show some.
tutorial::MailBattleResultPB exampleReport(bool isWon);
tutorial::AllBattleRecordListPB exampleRecord();
