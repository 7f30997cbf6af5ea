#pragma once

#include <cstdint>

namespace tutorial {
class MailBattleResultPB;
}

// Shows a battle of troops as its report tells it. For the first time it goes on to what was won.
void watchBattle(const tutorial::MailBattleResultPB& report, bool isFirstTime = false);
void watchSharedBattle(const tutorial::MailBattleResultPB& report, std::int64_t sharer);
