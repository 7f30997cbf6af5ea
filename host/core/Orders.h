#pragma once

#include "host/core/Request.h"

// Requests inside a request: people whom nobody plays, and tests, act by the same rules as players.
namespace orders {

// Has `lord`'s player ask for something. What a refused order did is taken back, the rest of the turn stays.
// The error code, or 0.
int give(const Request& lord, CommandMessage wish);

template <class Pb>
int give(const Request& lord, int group, int action, const Pb& wish)
{
    CommandMessage message{group, action, lord.player};
    message.WritePb(wish);
    return give(lord, std::move(message));
}

}
