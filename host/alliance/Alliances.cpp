#include "host/alliance/Alliances.h"

namespace {

constexpr int outsider = 2508;

}

// Nobody has founded one.
namespace alliances {

std::int64_t of(engine::Database&, PlayerId)
{
    return 0;
}

int post(engine::Database&, PlayerId)
{
    return outsider;
}

PlayerId leaderOf(engine::Database&, std::int64_t)
{
    return 0;
}

std::vector<PlayerId> members(engine::Database&, std::int64_t)
{
    return {};
}

int research(engine::Database&, std::int64_t, int)
{
    return 0;
}

void present(Request&, std::int64_t, int) {}

}
