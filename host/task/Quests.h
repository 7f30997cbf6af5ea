#pragma once

#include "app/constant/WholeDefineHero.h"

#include <map>

namespace quests {

// How often each colour is dealt. The better a quest, the rarer; those of one colour share its part.
const std::map<Colors, double>& shares(int cate);

}
