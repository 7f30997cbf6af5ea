#pragma once

#include "proto/BattleRecord.pb.h"
#include "proto/MailPB.pb.h"

class ItemIcon;

// Players by their leaders, monsters and trials by themselves.
void showPicture(ItemIcon& icon, const tutorial::MailBattleSidePB& side);

// A typical report with its battle, for those who show some.
tutorial::MailBattleResultPB exampleReport(bool isWon);
tutorial::AllBattleRecordListPB exampleRecord();
