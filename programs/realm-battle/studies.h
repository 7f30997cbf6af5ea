#pragma once

#include <string>

class HBattleTables;

// Studies of many battles: what they show about the rules and the tables.
int showTournament(const HBattleTables& tables, int battles);
int showSkills(const HBattleTables& tables, int battles);
int showIdle(const HBattleTables& tables, int battles);
int showTampering(const HBattleTables& tables, int battles);

// One of the fixed battles, played like on a screen and then checked like a report.
int playScene(const HBattleTables& tables, const std::string& name);
