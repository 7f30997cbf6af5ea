#pragma once

// A newcomer is led to his first research in each of the three common trees. Where he stands is kept for each player.
namespace ResearchHints {

inline constexpr int none = 10;           // nobody is led any more
inline constexpr int castleWithoutHints = 7;

int value();          // how many trees he hasn't begun, or `none`; 0 before the first visit
void set(int value);
bool isEntry(int technology);  // the first of one of those trees

}
