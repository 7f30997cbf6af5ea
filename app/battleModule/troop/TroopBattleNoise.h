#pragma once

#include "app/logic/battle/BattleDirector.h"
#include "engine/base/Clock.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <cstdint>
#include <map>
#include <set>
#include <vector>

// The noise of a battle of troops: told what each army does, it lets an arm be heard as long as one of its armies strikes, and
// riders also on their way. All armies of an arm together make one noise, and no arm keeps time with another.
class TroopBattleNoise {
public:
    using Army = BattleDirector::Creature;

    TroopBattleNoise(Node& field, const std::vector<Army>& armies);  // it keeps to the field's pace

    void walk(const Army& army);
    void halt(const Army& army);
    void strike(const Army& army);
    void blow(const Army& army);  // of that strike, which hits
    void cry(const Army& army);   // somebody of it has fallen
    void fall(const Army& army);  // nobody of it is left
    void end();

private:
    enum class Deed : std::uint8_t { None, Ride, Strike };
    struct Standing {
        const Army* army;
        Deed deed = Deed::None;
    };

    Standing* find(const Army& army);
    void begin(int arm);
    void goOn(int arm);

    Node& field_;
    std::vector<Standing> armies_;
    std::set<int> loudArms_;
    std::map<int, Duration> lastBlows_;  // of each arm
    Duration lastCry_{};
};
