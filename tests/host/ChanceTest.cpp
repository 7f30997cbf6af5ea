/*
 * Checks that weighted draws keep to their weights and that the state of the luck survives a
 * restart of the host.
 */
#include "TestHost.h"

#include "host/core/Chance.h"
#include "tests/TemporaryFolder.h"

#include <array>
#include <doctest/doctest.h>

TEST_CASE("draws follow their weights, and never hit what weighs nothing")
{
    chance::repeat(7);
    constexpr std::array weights{0.0, 1.0, 3.0, 0.0};
    std::array<int, 4> hits{};
    for (int i = 0; i < 100'000; ++i)
        ++hits[chance::drawn(weights)];
    CHECK(hits[0] + hits[3] == 0);
    // Weights 1 and 3 share 100,000 draws, so the first gets a quarter, give or take about three
    // percent.
    CHECK(hits[1] == doctest::Approx(25'000).epsilon(0.03));
    CHECK_FALSE(chance::happens(0));
    CHECK(chance::happens(1));
}

TEST_CASE("who restarts the host meets the same luck")
{
    const TemporaryFolder folder;
    TestHost host{folder.path / "world.db"};
    const auto draw = [&] { return host.ask(0, [](Request&) { return chance::between(1, 1'000'000); }); };
    chance::repeat(3);
    draw();
    host.restart();
    const int afterwards = draw();
    chance::repeat(3);
    draw();
    // The draw after the restart must be the second one of seed 3, as if nothing had happened in
    // between.
    CHECK(draw() == afterwards);
}
