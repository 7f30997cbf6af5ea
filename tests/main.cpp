#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include "engine/base/Enrol.h"

#include <doctest/doctest.h>

// Before the stand-ins of the tests enrol, and after the game itself.
struct StandIns {
    StandIns() { engine::letsStandIn = true; }
};
[[gnu::init_priority(101)]] static StandIns standIns;
