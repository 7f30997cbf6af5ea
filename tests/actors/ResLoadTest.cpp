/*
 * Drives a picture loader in virtual time and compares what its callbacks note down with what it
 * says is loaded. One loader serves the whole case, so the groups and answers left by one step are
 * the starting point of the next, and answers come only when the clock is advanced.
 */
#include "app/constant/WholeDefineNotice.h"
#include "app/resmgr/ResLoadMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/using.h"

#include <doctest/doctest.h>

#include <vector>

using namespace std::chrono_literals;

TEST_CASE("whoever waits for pictures is answered once, and later")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    ResLoadMgr resources;
    std::vector<std::string> heard;
    std::vector<std::pair<int, int>> steps;
    const auto hear = [&](const char* name) { return [&heard, name] { heard.emplace_back(name); }; };
    const auto step = [&](int done, int total) { steps.emplace_back(done, total); };

    resources.setTexture({TextureGroup::main}, hear("city"), step);
    CHECK(heard.empty());
    // A load in the foreground counts from the moment it is asked for, though its answer still
    // waits for the clock.
    CHECK(resources.checkResLoad({TextureGroup::main}));
    scheduler().advance(20ms);
    CHECK(heard == std::vector<std::string>{"city"});
    CHECK(steps == std::vector<std::pair<int, int>>{{1, 2}, {2, 2}});

    // Nothing to load is also an answer.
    steps.clear();
    resources.setTexture({TextureGroup::language}, hear("language"), step);
    scheduler().advance(20ms);
    CHECK(heard.back() == "language");
    CHECK(steps == std::vector<std::pair<int, int>>{{1, 1}});

    // A new load takes the place of the last one; one in the background counts only when it has come.
    resources.setTexture({TextureGroup::login}, hear("login"));
    resources.setTexture({TextureGroup::map}, hear("map"), {}, false);
    CHECK(resources.checkResLoad({TextureGroup::login}));
    CHECK_FALSE(resources.checkResLoad({TextureGroup::map}));
    scheduler().advance(20ms);
    // "login" is missing: its answer was dropped when the map was asked for before the clock
    // moved.
    CHECK(heard == std::vector<std::string>{"city", "language", "map"});
    CHECK(resources.checkResLoad({TextureGroup::main, TextureGroup::map}));

    resources.setTexture({TextureGroup::copymap}, hear("lost"));
    resources.Refresh();
    scheduler().advance(20ms);
    // Refresh has dropped the answer that was still due, so "lost" is never heard and the count
    // stays at three.
    CHECK(heard.size() == 3);

    resources.unloadTexture({TextureGroup::map});
    CHECK_FALSE(resources.checkResLoad({TextureGroup::map}));
    CHECK_THROWS(resources.setTexture({"no such group"}));
}
