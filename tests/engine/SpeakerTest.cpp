#include "engine/sound/Speaker.h"

#include "engine/base/Files.h"

#include <doctest/doctest.h>
#include <nlohmann/json.hpp>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <random>
#include <string>
#include <thread>
#include <vector>

namespace fs = std::filesystem;

TEST_CASE("every file that a sound names is there")
{
    for (const auto& sheet : fs::directory_iterator(engine::projectFile("res/sound"))) {
        const auto keys = nlohmann::json::parse(engine::readFile(sheet.path()));
        for (const auto& entry : keys.items())
            for (const nlohmann::json& file : entry.value().is_array() ? entry.value() : nlohmann::json::array({entry.value()}))
                CHECK_MESSAGE(fs::exists(fs::path{"/usr/share/games/wesnoth/1.16"} / file.get<std::string>()), entry.key());
    }
}

TEST_CASE("two dozen horns at once over the music are loud, but nothing is cut off")
{
    const fs::path record = fs::temp_directory_path() / ("realm-sound-" + std::to_string(std::random_device{}()));
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", record.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);  // milliseconds for 23 of sound
    constexpr std::size_t second = 2 * 44100 * sizeof(float);
    {
        engine::Speaker speaker;
        speaker.enable();
        const auto listen = [&](std::size_t seconds) {
            const std::size_t end = (fs::exists(record) ? fs::file_size(record) : 0) + seconds * second;
            for (int i = 0; i < 10'000 && (!fs::exists(record) || fs::file_size(record) < end); ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds{1});
        };
        speaker.playMusic("worldmapBgMusic_PVE");
        listen(2);
        const std::array horns{"expedition", "fight_captain"};
        for (const char* const horn : horns)  // what has been read already sounds at once, also on a busy machine
            speaker.play(horn);
        listen(1);
        for (int i = 0; i < 24; ++i)
            speaker.play(horns[i % horns.size()]);
        listen(4);
    }
    const std::string bytes = engine::readFile(record);
    fs::remove(record);
    std::vector<float> samples(bytes.size() / sizeof(float));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    const auto peak = [&](std::size_t from, std::size_t to) {
        float highest = 0;
        for (std::size_t i = from * 2 * 44100; i < std::min(to * 2 * 44100, samples.size()); ++i)
            highest = std::max(highest, std::abs(samples[i]));
        return highest;
    };
    REQUIRE(samples.size() * sizeof(float) >= 7 * second);
    CHECK(peak(1, 2) > 0.02f);
    CHECK(peak(3, samples.size()) > 0.9f);
    CHECK(peak(0, samples.size()) < 1);
}
