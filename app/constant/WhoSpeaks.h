#pragma once

#include <string_view>

// Speakers in windows: the same matter has the same face.
namespace WhoSpeaks {
inline constexpr std::string_view steward = "portrait_humans_mage_white_female", knight = "portrait_humans_grand_knight",
                                  officer = "portrait_humans_lieutenant", smith = "portrait_dwarves_lord", goblin = "portrait_goblin",
                                  herbalist = "portrait_dunefolk_herbalist", scholar = "portrait_humans_mage_arch", scout = "portrait_elves_scout";
}
