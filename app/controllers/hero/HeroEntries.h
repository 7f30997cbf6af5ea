#pragma once

#include "app/controllers/hero/HeroPage.h"

// Entries on the tabs of a hero's page.
namespace heroEntries {

std::vector<HeroEntry> of(const HeroItem& hero, HeroLine line, int tab);
HeroEntry ofSlot(const HeroItem& hero, HeroLine line, int slot);  // one of his six pieces
PveEquipCell& addCell(engine::Node& place, const HeroEntry& entry, float side);
int ready(const std::vector<HeroEntry>& entries);
bool countsDown(const HeroItem& hero, HeroLine line);  // his skills tell a time

bool canLearnToLead(const HeroItem& hero);  // he has points for the tree of his post
int learners();                             // how many leaders can
int newcomers(HeroLine line);               // who would join for the seals or medals that are there
bool canGrow(const HeroItem& hero, HeroLine line);   // anything of his could be done now
bool canAnyGrow(HeroLine line);                      // of one's own
int tabToOpen(const HeroItem& hero, HeroLine line);  // the first where that is so

}
