/*
 * Checks that the files of all sounds exist, and how loud the mix gets when many play together.
 * For the second part SDL writes its output to a file instead of playing it, and the test reads
 * the samples back as floats. The variables that arrange this are set before the speaker is made
 * and enabled.
 */
#include "engine/sound/Speaker.h"

#include "engine/base/Files.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <thread>

namespace fs = std::filesystem;

TEST_CASE("every file that a sound names is there")
{
    const auto files = engine::Speaker{}.files({});
    CHECK(files.size() > 100);
    for (const fs::path& file : files)
        CHECK_MESSAGE(fs::exists(file), file.string());
}

TEST_CASE("two dozen horns at once over the music are loud, but nothing is cut off")
{
    const TemporaryFolder folder;
    const fs::path record = folder.path / "sound";
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);  // milliseconds for 23 of sound
    constexpr std::size_t second = 2 * 44100 * sizeof(float);
    const auto peak = [&] {
        const std::string bytes = engine::readFile(record);
        float highest = 0;
        // The file is still growing while it is read, so an unfinished sample at its end is left
        // out.
        for (std::size_t i = 0; i + sizeof(float) <= bytes.size(); i += sizeof(float)) {
            float sample = 0;
            std::memcpy(&sample, &bytes[i], sizeof sample);
            highest = std::max(highest, std::abs(sample));
        }
        return highest;
    };
    engine::Speaker speaker;
    speaker.enable();
    const auto listen = [&](std::size_t seconds) {
        // Counts from the present length, so that it waits for new sound and not for what is
        // already recorded.
        const std::size_t end = (fs::exists(record) ? fs::file_size(record) : 0) + seconds * second;
        // Gives up after 10,000 waits of at least a millisecond, so a silent device fails the
        // check below instead of hanging the test.
        for (int i = 0; i < 10'000 && (!fs::exists(record) || fs::file_size(record) < end); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds{1});
        REQUIRE(fs::file_size(record) >= end);
    };
    // On a busy machine the music begins late, and some horns come too late to be heard with the others.
    constexpr int attempts = 10;
    speaker.playMusic("worldmapBgMusic_PVE");
    listen(2);
    for (int attempt = 0; attempt < attempts && peak() <= 0.02f; ++attempt)
        listen(2);
    CHECK(peak() > 0.02f);
    for (int attempt = 0; attempt < attempts && peak() <= 0.9f; ++attempt) {
        for (int i = 0; i < 24; ++i)
            speaker.play(i % 2 == 0 ? "expedition" : "fight_captain");
        listen(4);
    }
    CHECK(peak() > 0.9f);
    // The peak is taken over the whole record, so this covers the music and every round of horns.
    CHECK(peak() < 1);
}
