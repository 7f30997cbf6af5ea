#pragma once

#include <string>

namespace functionCommon {

// A leader's skill, by its name or description, with its values at that level: "Infantry attack +10%~15%."
std::string getSkillName(int skill, bool isDescription, int level);

}
