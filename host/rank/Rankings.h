#pragma once

#include "app/config/PairList.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/RankingListPB.pb.h"

#include <cstdint>
#include <vector>

// Who is ahead, in each kind of ranking (RankingListType) and, for events, in each occasion.
namespace rankings {

void set(const Request& request, int kind, double score, std::int64_t occasion = 0);
int rankOf(const Request& request, int kind, std::int64_t occasion = 0);  // 0 for none. Of equals the first to reach it is ahead

struct Bracket {
    int first, last;
    PairList reward;
};
const std::vector<Bracket>& bracketsOf(int kind);

}

// A ranking that follows from other records, such as those of alliances.
class RankingSource : Registry<RankingSource> {
public:
    RankingSource(int kind, void (*fill)(Request&, tutorial::RankingListPB&)) : Registry(this, kind), kind(kind), fill(fill) {}
    using Registry::all;

    const int kind;
    void (*const fill)(Request&, tutorial::RankingListPB&);
};
