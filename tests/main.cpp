#define DOCTEST_CONFIG_IMPLEMENT_WITH_MAIN
#include "engine/base/Enrol.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>

// Before the stand-ins of the tests enrol, and after the game itself.
struct StandIns {
    StandIns() { engine::letsStandIn = true; }
};
[[gnu::init_priority(101)]] static StandIns standIns;

// No test finds what the player or another test keeps.
struct OwnData {
    OwnData() { ::setenv("REALM_DATA", folder.path.c_str(), 1); }
    TemporaryFolder folder;
};
[[gnu::init_priority(102)]] static OwnData ownData;
