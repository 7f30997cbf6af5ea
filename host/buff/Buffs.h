#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "host/core/Feature.h"
#include "host/core/Request.h"
#include "proto/BuffPB.pb.h"

// Buffs raise a player's additions for a while: items, gifts, titles, protection.
namespace buffs {

// Begins a buff. What a running one gives already goes on for as much longer. Others of its type with the same first addition
// end, but for one that gives more besides.
void add(Request& request, int buffType, const PairList& additions, HostTime length, ObjectId belongsTo = {});
void remove(Request& request, int addid);

bool has(const Request& request, int addid, int buffType = -1);  // of any type
HostTime remaining(const Request& request, int addid);

void tell(Request& request);  // the whole list, after something that standing buffs hang on has changed

}

// Told when nobody may attack a player's city any more.
struct PeaceBegins : MomentListener<PeaceBegins> {
    using MomentListener::MomentListener;
};

// Buffs that last as long as what they come from: an alliance's research, a title. They are worked out whenever somebody
// asks, so nobody has to end them.
class StandingBuffs : Registry<StandingBuffs> {
public:
    explicit StandingBuffs(void (*fill)(const Request&, tutorial::BuffPropertyListPB&)) : Registry(this), fill(fill) {}
    using Registry::all;

    void (*const fill)(const Request&, tutorial::BuffPropertyListPB&);
};
