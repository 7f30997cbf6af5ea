#pragma once

#include "host/core/DueKinds.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/TimeInfoPB.pb.h"

#include <chrono>
#include <cstdint>
#include <optional>

// Something that ends at a time: a building's work, a training, a march. All of them stand in one table under one
// numbering, and end in order, also after a restart and for players who are away.
struct Due {
    std::int64_t timeID;
    PlayerId player;
    int kind;
    HostTime begin;
    HostTime end;
    std::int64_t subject;  // whatever the feature wants to find again

    tutorial::TimeInfoPB info(HostTime now) const;
};

// A kind of due things, and what it does. Players see those of QueueType; the host's own stand in DueKinds.h.
class DueKind : Registry<DueKind> {
public:
    using Happen = void (*)(Request&, const Due&);

    // `changed` tells the player of a new end, `cancelled` gives back what is given back. Without `cancelled` nobody can
    // cancel, without `changed` nobody can speed it up. `finished` runs once: when it fails, `failed` has to bring home
    // whoever was on the way, soldiers, heroes or coins.
    DueKind(int kind, Happen finished, Happen changed = nullptr, Happen cancelled = nullptr, Happen failed = nullptr)
        : Registry(this, kind), kind(kind), finished(finished), changed(changed), cancelled(cancelled), failed(failed)
    {}
    using Registry::all;
    static const DueKind* find(int kind);
    static const DueKind& of(int kind);

    const int kind;
    const Happen finished;
    const Happen changed;
    const Happen cancelled;
    const Happen failed;
};

namespace due {

std::int64_t begin(const Request& request, int kind, HostTime length, std::int64_t subject = 0);
std::optional<Due> find(const Request& request, std::int64_t timeID);  // of this player
std::optional<Due> findKind(const Request& request, int kind);         // the first of a kind

// Ends it now: what should happen at its end happens.
void finish(Request& request, const Due& due);
// Moves its end. An end that has passed finishes it.
void moveEnd(Request& request, Due due, HostTime end);
// Forgets it: nothing happens at its end.
void drop(const Request& request, std::int64_t timeID);
void dropAll(const Request& request, int kind);  // of this player

std::optional<HostTime> next(engine::Database& db);
std::optional<Due> firstUntil(engine::Database& db, HostTime now);

// A countdown that runs in no queue.
tutorial::TimeInfoPB info(HostTime now, HostTime begin, HostTime end, std::int64_t timeID = 0, int queueCate = 0);

}
