#pragma once

#include "proto/MailPB.pb.h"

class Report;

// Sections of the report in each kind of letter.
namespace mailSections {

void tellBattle(Report& report, const tutorial::MailBattleResultPB& battle, bool isShared);  // then the reader may be neither side
// The host sends all that a scout could see; how much of it this player understands depends on his research by now.
void tellScouted(Report& report, const tutorial::InvestigatePB& scouted);
// Likewise with the watchtower of the city that is marched on.
bool isBlind(const tutorial::EarlyWarningPB& warning);  // the tower sees that somebody comes, and no more
bool seesKinds(const tutorial::EarlyWarningPB& warning);
void tellWarning(Report& report, const tutorial::EarlyWarningPB& warning);  // a section for each kind of soldiers
void tellFriends(Report& report, const tutorial::EarlyWarningMarchPB& march);
void tellGathered(Report& report, const tutorial::MailGatherDataPB& gathered);
void tellFallen(Report& report, const tutorial::MailDeathTroopPB& fallen);
void tellRanking(Report& report, const tutorial::MailRankInfoPB& ranking);
void tellGifts(Report& report, const tutorial::Mail& letter);

}
