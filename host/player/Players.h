#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/NotityDataPB.pb.h"

#include <span>

// A part of the record that players read of each other. Alliances, rankings and others add theirs.
class PlayerPart : Registry<PlayerPart> {
public:
    explicit PlayerPart(void (*fill)(const Request&, tutorial::NotityPlayerPB&)) : Registry(this), fill(fill) {}
    using Registry::all;

    void (*const fill)(const Request&, tutorial::NotityPlayerPB&);
};

class HostCity;

// The same for their cities. The map adds where they stand.
class PlayerCityPart : Registry<PlayerCityPart> {
public:
    using Fill = void (*)(const Request&, const HostCity&, tutorial::NotityCityPB&);
    explicit PlayerCityPart(Fill fill) : Registry(this), fill(fill) {}
    using Registry::all;

    const Fill fill;
};

namespace players {

void entered(Request& request);   // notes the visit, and how many days in a row it was
void beginDay(Request& request);  // of somebody who is there: he gets and hears what an entry brings
bool exists(engine::Database& db, PlayerId player);
std::string name(const Request& request);
std::string checkedName(const std::string& wish);  // without what the client can't show; empty if it is none, or a rude one

bool isReadable(const std::string& text);                // letters with a look of their own, in lines

// The record that others may read of this player.
tutorial::NotityPlayerPB record(const Request& request);
// Tells `request`'s player all about others and their cities, as is due whenever a message names them.
void introduce(Request& request, std::span<const PlayerId> others);
void introduce(Request& request, PlayerId other);
// The same for those among whom he only looks around: hundreds look at the same people each second, so what comes about without
// them, such as their alliance's new name, may be some seconds late.
void introduceCrowd(Request& request, std::span<const PlayerId> others);

using ::dayOf;

}
