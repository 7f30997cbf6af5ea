/*
 * Taps through every listed screen with one finger in a fully furnished game, and turns each
 * warning in the log into a failure.
 */
#include "tests/screens/Finger.h"

#include "engine/base/Files.h"
#include "engine/graphics/Atlas.h"

#include <spdlog/sinks/base_sink.h>
#include <spdlog/spdlog.h>

namespace {

// Whatever is logged as a warning is a fault, too.
struct Warnings final : spdlog::sinks::base_sink<spdlog::details::null_mutex> {
    void sink_it_(const spdlog::details::log_msg& message) override
    {
        if (message.level == spdlog::level::warn)
            FAIL_CHECK(std::string(message.payload.data(), message.payload.size()));
    }
    void flush_() override {}
};

}

TEST_CASE("whatever can be tapped works" * doctest::skip())
{
    engine::Atlas pictures(engine::projectFile("build/art"));  // knows their names
    engine::usePictures(&pictures);
    TestScreen game;
    liveFully(game);
    // Added only now, so warnings from setting up the game don't count.
    spdlog::get("realm")->sinks().push_back(std::make_shared<Warnings>());
    Finger finger(game);
    for (const std::string& name : screenList().names())
        finger.tapAll(name);
    // The pictures are local to this test, so the engine must let go of them before they are
    // destroyed.
    engine::usePictures(nullptr);
}
