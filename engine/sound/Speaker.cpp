#include "engine/sound/Speaker.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Missing.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <nlohmann/json.hpp>

#include <random>
#include <set>

namespace engine {

namespace fs = std::filesystem;

namespace {

constexpr auto artPackage = "/usr/share/games/wesnoth/1.16";
constexpr int channels = 24;
constexpr std::size_t mostKept = 32;  // decoded effects

struct Free {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};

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
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || SDL_GetNumAudioDevices(0) == 0 ||
            Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) != 0) {
            logInfo("no sound: {}", SDL_GetError());
            return;
        }
        Mix_AllocateChannels(channels);
        works = true;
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
        if (!chunk)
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
                files_[key] = value.is_array() ? value.get<std::vector<std::string>>()
                                               : std::vector<std::string>{value.get<std::string>()};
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
    // "battle_pve_*" for "battle_pve_10107": the longest beginning that is listed.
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
    if (!mixer_)
        mixer_ = std::make_unique<Mixer>();
    return mixer_->works;
}

int Speaker::play(std::string_view key, bool loop)
{
    const fs::path path = file(key);  // a name that doesn't exist is told of also where nothing can be heard
    if (!open())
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
    const fs::path path = file(key);
    if (!open())
        return;
    stopMusic();
    if (path.empty())
        return;
    mixer_->music.reset(Mix_LoadMUS(path.c_str()));
    setMusicVolume(musicVolume_);
    if (mixer_->music)
        Mix_FadeInMusic(mixer_->music.get(), -1, 600);
}

void Speaker::setMusicVolume(float volume)
{
    musicVolume_ = volume;
    if (mixer_ && mixer_->works)
        Mix_VolumeMusic(int(volume * MIX_MAX_VOLUME));
}

void Speaker::stopMusic()
{
    if (!mixer_ || !mixer_->works)
        return;
    Mix_HaltMusic();
    mixer_->music.reset();
}

bool Speaker::isMusicPlaying() const
{
    return mixer_ && mixer_->works && Mix_PlayingMusic() != 0;
}

void Speaker::pause(bool paused)
{
    if (!mixer_ || !mixer_->works)
        return;
    if (paused) {
        Mix_Pause(-1);
        Mix_PauseMusic();
    } else {
        Mix_Resume(-1);
        Mix_ResumeMusic();
    }
}

Speaker& speaker()
{
    static Speaker instance;
    return instance;
}

}  // namespace engine
