#pragma once

#include <cstddef>
#include <span>

namespace engine {
class Database;
}

// All luck of the host. Each draw is worked out from a secret and a count that stand in the world's file and move with the
// commit: who restarts the host meets the same luck, and a test can have it again.
namespace chance {

int between(int least, int most);  // both included
bool happens(double share);        // 0: never, 1: always
std::size_t drawn(std::span<const double> weights);

void repeat(unsigned seed);  // the same draws from here on, for tests

void load(engine::Database& db);
void keep(engine::Database& db);  // with the turn that has drawn

}
