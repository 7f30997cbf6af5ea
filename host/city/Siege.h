#pragma once

#include "app/logic/troop/DefenceLogic.h"
#include "host/battle/Battles.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"

#include <functional>
#include <span>

// Sieges: what happens when armies reach a city.
namespace siege {

// After a victory and before the letters: the marches load what they carry away, and name it in the report.
using Plunder = std::function<void(tutorial::MailBattleResultPB&)>;

// True when the city has fallen. `guests` are the allies who stand with its people.
bool storm(Request& attacker, std::span<const Party> attackers, PlayerId defender, std::span<const Party> guests, const Plunder& plunder);

// Lords whom nobody plays attack players to be talked about, not to ruin anybody: they give up early, and take little.
bool isRaid(PlayerId attacker, PlayerId defender);

}

namespace defence {

// The posts on the wall now: those whom the player wants there, or the best that he has.
DefenceLogic::Posts posts(const Request& request);
// The hero whose post it is to hold the wall: he helps everybody there. Nobody while he is away.
ObjectId keeper(const Request& request);

}

// Told to a city's lord when it has been stormed, whoever has won.
class CityStormed : Registry<CityStormed> {
public:
    explicit CityStormed(void (*tell)(Request&, const tutorial::MailBattleResultPB&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const tutorial::MailBattleResultPB&);
};

// Told when a city's people have had enough: it has to move.
class CityRuined : Registry<CityRuined> {
public:
    explicit CityRuined(void (*tell)(Request&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&);
};
