/*
 * Plays battle sounds by key through one shared throttle, schedules the victors' drums and cheers
 * as delayed actions on a node, and makes the key of a death cry from the art lists.
 */
#include "app/battleModule/BattleSounds.h"

#include "app/core/Chance.h"
#include "app/util/Sounds.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"

#include <nlohmann/json.hpp>

#include <map>

using namespace std::chrono_literals;

void playBattleSound(std::string_view key, float louder)
{
    static std::map<std::string, engine::Duration, std::less<>> last;
    const auto now = engine::scheduler().now();
    auto heard = last.find(key);
    // Heard at 1000 ms, a sound is dropped at 1089 ms and played again at 1090 ms. Dropped calls
    // leave the stored time alone, so a steady stream of blows can't silence it.
    if (heard != last.end() && now >= heard->second && now - heard->second < 90ms)
        return;
    last.insert_or_assign(std::string{key}, now);
    functionCommon::playSoundDeffectEx(key, false, louder);
}

void playCheers(Node& field, Seconds first, Seconds each)
{
    for (const Seconds beat : {first, first + each}) {
        field.run(sequence(delay(beat), call([] { playBattleSound("battle_drum"); })));
        // Cheers start 0, 130 and 260 ms after the beat plus a draw of up to 30 ms, so at least
        // 100 ms lie between them and the throttle lets all three through.
        for (int i = 0; i < 3; ++i)
            field.run(sequence(delay(beat + std::chrono::milliseconds{130 * i + drawNumber(0, 30)}), call([] { playBattleSound("battle_cheer"); })));
    }
}

// Everybody cries as what he is painted as: "orcs/grunt", "female/humans/mage".
static std::map<std::string, std::string> readCries()
{
    std::map<std::string, std::string> cries;
    for (const auto& [sheet, list] : {std::pair{"heroes", "portraits"}, {"creatures", "portraits"}, {"figures", "units"}}) {
        const auto all = nlohmann::json::parse(engine::readFile(engine::projectFile(std::string{"res/art/"} + sheet + ".json")));
        for (const auto& [object, picture] : all.at(list).items()) {
            const auto painted = picture.get<std::string>();
            const auto engineer = painted.find(' ');  // "thrower dwarves/fighter"
            cries[object] = (painted.ends_with("+female") ? "female/" : "") + painted.substr(engineer == std::string::npos ? 0 : engineer + 1);
        }
    }
    return cries;
}

std::string cryOf(int object)
{
    // Read and parsed once, at the first cry.
    static const auto cries = readCries();
    const auto known = cries.find(std::to_string(object));
    // An object that isn't listed gets the bare prefix.
    return "model_die_" + (known == cries.end() ? "" : known->second);
}
