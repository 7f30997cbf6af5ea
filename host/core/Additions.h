#pragma once

#include "app/logic/general/Additions.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"

// One source of a player's additions, such as buffs or technologies. They are summed up in the
// client's order; several of one source add up.
class AdditionShare : Registry<AdditionShare> {
public:
    using Share = double (*)(const Request&, int addid, std::span<const ObjectId> heroes);

    AdditionShare(AdditionSource source, Share share) : Registry(this), source(source), share(share) {}
    using Registry::all;

    const AdditionSource source;
    const Share share;
};

double additionPercentage(const Request& request, int addid, std::span<const ObjectId> heroes = {});
