#include "engine/sound/Speaker.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Missing.h"
#include "engine/base/Scheduler.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <nlohmann/json.hpp>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <random>
#include <set>
#include <span>

namespace engine {

namespace fs = std::filesystem;

namespace {

constexpr auto artPackage = "/usr/share/games/wesnoth/1.16";
constexpr int channels = 24;
constexpr std::size_t mostKept = 32;  // decoded effects
constexpr int rate = 44100;
constexpr double musicBegins = 2;  // seconds, before which most pieces are silent

struct Free {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};

std::span<float> samplesOf(std::uint8_t* bytes, std::size_t size)
{
    return {reinterpret_cast<float*>(bytes), size / sizeof(float)};
}

float peakOf(std::span<const float> samples)
{
    float peak = 0;
    for (const float sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

void scale(std::span<float> samples, float factor)
{
    for (float& sample : samples)
        sample *= factor;
}

// The loudest tenth of a second gets -18 dB, unless a peak would pass -6 dB.
void level(Mix_Chunk& chunk)
{
    constexpr float loudest = 0.126f, highest = 0.5f;
    constexpr std::size_t tenth = 2 * rate / 10;
    const auto samples = samplesOf(chunk.abuf, chunk.alen);
    float power = 0;
    for (std::size_t i = 0; i < samples.size(); i += tenth) {
        const auto part = samples.subspan(i, std::min(tenth, samples.size() - i));
        power = std::max(power, std::inner_product(part.begin(), part.end(), part.begin(), 0.0f) / tenth);
    }
    if (power > 0)
        scale(samples, std::min(loudest / std::sqrt(power), highest / peakOf(samples)));
}

// Where too much falls together, everything is turned down for a moment: cut off, it would crackle.
void limit(void*, std::uint8_t* bytes, int size)
{
    constexpr float highest = 0.98f, recovery = 0.02f;
    static float volume = 1;  // only the thread that mixes comes here
    const auto samples = samplesOf(bytes, std::size_t(size));
    volume = std::min({1.0f, volume + recovery, highest / peakOf(samples)});
    scale(samples, volume);
}

}  // namespace

struct Speaker::Mixer {
    std::map<std::string, std::unique_ptr<Mix_Chunk, Free>> effects;
    std::unique_ptr<Mix_Music, Free> music;
    int playing[channels] = {};  // the id that each channel plays or played last
    int lastId = 0;
    bool works = false;

    Mixer()
    {
        // Asked first: opening a card that isn't there fills the terminal with complaints of other libraries.
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && SDL_GetNumAudioDevices(0) == 0)
            SDL_SetError("there is no sound card");
        else if (Mix_OpenAudioDevice(rate, AUDIO_F32SYS, 2, 1024, nullptr, 0) == 0)
            works = true;
        if (!works) {
            logInfo("no sound: {}", SDL_GetError());
            return;
        }
        Mix_AllocateChannels(channels);
        Mix_SetPostMix(limit, nullptr);
    }
    ~Mixer()
    {
        if (works) {
            Mix_HaltChannel(-1);
            effects.clear();
            music.reset();
            Mix_CloseAudio();
        }
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    Mix_Chunk* effect(const fs::path& file)
    {
        if (const auto known = effects.find(file.string()); known != effects.end())
            return known->second.get();
        if (effects.size() >= mostKept) {
            std::set<Mix_Chunk*> heard;
            for (int channel = 0; channel < channels; ++channel) {
                if (Mix_Playing(channel))
                    heard.insert(Mix_GetChunk(channel));
            }
            std::erase_if(effects, [&](const auto& entry) { return !heard.contains(entry.second.get()); });
        }
        Mix_Chunk* chunk = Mix_LoadWAV(file.c_str());
        if (chunk)
            level(*chunk);
        else
            logWarning("can't play {}: {}", file.string(), Mix_GetError());
        effects[file.string()].reset(chunk);
        return chunk;
    }
};

Speaker::Speaker()
{
    const fs::path folder = projectFile("res/sound");
    if (!fs::exists(folder))
        return;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.path().extension() != ".json")
            continue;
        try {
            const auto sheet = nlohmann::json::parse(readFile(entry.path()));
            for (const auto& [key, value] : sheet.items()) {
                files_[key] = value.is_array() ? value.get<std::vector<std::string>>() : std::vector<std::string>{value.get<std::string>()};
            }
        } catch (const nlohmann::json::exception& error) {
            logError("{}: {}", entry.path().string(), error.what());
        }
    }
}

Speaker::~Speaker() = default;

fs::path Speaker::file(std::string_view key) const
{
    auto known = files_.find(key);
    // "roulette_rank_*" for "roulette_rank_3": the longest beginning that is listed.
    for (std::size_t length = key.size(); known == files_.end() && length > 0; --length)
        known = files_.find(std::string(key.substr(0, length)) + "*");
    if (known == files_.end()) {
        reportMissing("sound", key);
        return {};
    }
    // Several files take turns by luck: fifty blows in a battle must not sound like one.
    std::vector<fs::path> there;
    for (const std::string& name : known->second) {
        if (fs::path path = fs::path(artPackage) / name; fs::exists(path))
            there.push_back(std::move(path));
    }
    if (there.empty())
        return {};
    static std::minstd_rand luck;
    return there[luck() % there.size()];
}

bool Speaker::open()
{
    if (!enabled_)
        return false;
    if (!mixer_) {
        mixer_ = std::make_unique<Mixer>();
        setMusicVolume(musicVolume_);
    }
    return mixer_->works;
}

int Speaker::play(std::string_view key, bool loop)
{
    const fs::path path = file(key);  // a name that doesn't exist is told of also where nothing can be heard
    if (paused_ || !open())
        return nothing;
    Mix_Chunk* chunk = path.empty() ? nullptr : mixer_->effect(path);
    const int channel = chunk ? Mix_PlayChannel(-1, chunk, loop ? -1 : 0) : -1;
    if (channel < 0 || channel >= channels)
        return nothing;
    return mixer_->playing[channel] = ++mixer_->lastId;
}

void Speaker::stop(int id)
{
    if (!mixer_ || id == nothing)
        return;
    for (int channel = 0; channel < channels; ++channel) {
        if (mixer_->playing[channel] == id)
            Mix_HaltChannel(channel);
    }
}

void Speaker::stopAll()
{
    if (mixer_ && mixer_->works)
        Mix_HaltChannel(-1);
}

void Speaker::playMusic(std::string_view key)
{
    if (key == music_)
        return;
    stopMusic();
    music_ = key;
    const fs::path path = file(key);
    if (path.empty() || !open())
        return;
    mixer_->music.reset(Mix_LoadMUS(path.c_str()));
    if (!mixer_->music)
        return logWarning("can't play {}: {}", path.string(), Mix_GetError());
    beginMusic(leftAt_.try_emplace(music_, musicBegins).first->second);
}

void Speaker::beginMusic(double second)
{
    Mix_FadeInMusicPos(mixer_->music.get(), -1, 600, second);
    if (paused_)
        Mix_PauseMusic();
    else
        awaitNextRound();
}

// It begins anew when it has faded away, before the silence at its end.
void Speaker::awaitNextRound()
{
    constexpr double faded = 4.5;
    Mix_Music* const music = mixer_->music.get();
    const std::chrono::duration<double> left{Mix_MusicDuration(music) - Mix_GetMusicPosition(music) - faded};
    nextRound_ = scheduler().after(std::chrono::duration_cast<Duration>(left), [this] { beginMusic(musicBegins); });
}

void Speaker::setMusicVolume(float volume)
{
    constexpr int loudest = MIX_MAX_VOLUME / 2;  // below the effects
    musicVolume_ = volume;
    if (mixer_ && mixer_->works)
        Mix_VolumeMusic(int(volume * loudest));
}

void Speaker::stopMusic()
{
    if (mixer_ && mixer_->music)
        leftAt_[music_] = Mix_GetMusicPosition(mixer_->music.get());
    nextRound_.end();
    music_.clear();
    if (mixer_)
        mixer_->music.reset();  // which ends it
}

void Speaker::pause(bool paused)
{
    if (paused == std::exchange(paused_, paused) || !mixer_ || !mixer_->works)
        return;
    if (paused) {
        Mix_Pause(-1);
        Mix_PauseMusic();
        nextRound_.end();
    } else {
        Mix_Resume(-1);
        Mix_ResumeMusic();
        if (mixer_->music)
            awaitNextRound();
    }
}

Speaker& speaker()
{
    static Speaker instance;
    return instance;
}

}  // namespace engine
