#include "app/battleModule/BattleSounds.h"

#include "app/util/Sounds.h"
#include "engine/base/Scheduler.h"

#include <map>
#include <string>

void playBattleSound(std::string_view key)
{
    using namespace std::chrono_literals;
    static std::map<std::string, engine::Duration, std::less<>> last;
    const auto now = engine::scheduler().now();
    auto heard = last.find(key);
    if (heard != last.end() && now >= heard->second && now - heard->second < 90ms)
        return;
    last.insert_or_assign(std::string{key}, now);
    functionCommon::playSoundDeffectEx(key);
}
