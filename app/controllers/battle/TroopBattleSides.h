#pragma once

#include "proto/BattleRecord.pb.h"
#include "proto/MailPB.pb.h"

#include <string>

class ItemIcon;

// Who fought, in a report's words: players by their names and leaders, monsters and trials by their own.
std::string nameOf(const tutorial::MailBattleSidePB& side);
void showPicture(ItemIcon& icon, const tutorial::MailBattleSidePB& side);

// A typical report with its battle, for those who show some.
tutorial::MailBattleResultPB exampleReport(bool isWon);
tutorial::AllBattleRecordListPB exampleRecord();
