#pragma once

#include "app/config/PairList.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/RankingListPB.pb.h"

#include <cstdint>
#include <vector>

// Leaderboards: who is ahead, in each kind of ranking (RankingListType) and, for events, in each occasion.
namespace rankings {

// Somebody in a ranking, the best first.
struct Standing {
    std::int64_t who;
    double score;
};

void set(const Request& request, int kind, double score, std::int64_t occasion = 0);
// For a ranking of others than players: alliances.
void setFor(const Request& request, std::int64_t who, int kind, double score, std::int64_t occasion);
double scoreOf(const Request& request, std::int64_t who, int kind, std::int64_t occasion);
int rankOf(const Request& request, int kind, std::int64_t occasion = 0);  // 0 for none. Of equals the first to reach it is ahead
int rankOf(const Request& request, std::int64_t who, int kind, std::int64_t occasion);

struct Bracket {
    int first, last;
    PairList reward;
};
const std::vector<Bracket>& bracketsOf(int kind);
const Bracket* bracketFor(int kind, int rank);  // nothing for whoever comes too late

// Kept scores, the best first, in the order in which they were reached: of the player's server, with the lords who take part.
std::vector<Standing> kept(const Request& request, int kind, std::int64_t occasion);
std::vector<Standing> lordsIn(const Request& request, int kingdom, int kind, std::int64_t occasion);  // see LordsTakePart

void sendPrize(Request& request, int kind, int rank, int letter);  // of a MessageType; nothing for whoever comes too late

void describe(const Request& request, PlayerId player, tutorial::RankingDataPB& entry);  // as rows show him

// The player's heroes have changed: their rankings are worked out at the end of the turn.
void heroesChanged(const Request& request);

}

// Lords whom nobody plays take part in an event's ranking, or whoever is alone in his kingdom would have its first prize for a
// single deed. An eager one reaches `score` by the end.
class LordsTakePart : Registry<LordsTakePart> {
public:
    LordsTakePart(int kind, double score) : Registry(this, kind), kind(kind), score(score) {}
    using Registry::all;

    const int kind;
    const double score;
};

// A ranking that follows from other records, such as those of alliances. It may hold everybody: only the part that was
// asked for goes out.
class RankingSource : Registry<RankingSource> {
public:
    RankingSource(int kind, void (*fill)(Request&, tutorial::RankingListPB&)) : Registry(this, kind), kind(kind), fill(fill) {}
    using Registry::all;

    const int kind;
    void (*const fill)(Request&, tutorial::RankingListPB&);
};
