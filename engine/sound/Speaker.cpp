/*
 * Reads the sheets of res/sound into sounds and musics, and plays them through SDL_mixer. An
 * effect goes from find() over draw() to a decoded chunk that the mixer keeps, and then to a free
 * channel. Music goes through changeMusic(), which lets the old piece glide to silence before
 * beginPiece() loads the next; awaitNextPiece() then keeps the sequence going by timer. All output
 * passes limit() last, which shares only `master` with the rest. No device is opened before
 * something is to be heard and the speaker is enabled.
 */
#include "engine/sound/Speaker.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "engine/base/Missing.h"
#include "engine/base/Scheduler.h"
#include "engine/sound/Loudness.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <nlohmann/json.hpp>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <random>
#include <set>
#include <span>

namespace engine {

namespace fs = std::filesystem;

namespace {

constexpr int channels = 24;
constexpr std::size_t mostKept = 48;  // decoded effects
constexpr int shortFade = 300;  // milliseconds
// effect() makes the samples louder by this much and play() turns the channel down by as much,
// because a channel's volume can only lower. With nothing added, a channel stands at 64 of 128.
constexpr float headroom = 6;  // dB by which somebody may want an effect louder than it is as a rule

fs::path fileOf(const std::string& name)
{
    static const fs::path package = projectFile("build/art/package");  // a link that tools/art/pack makes
    return package / (name.find('/') == std::string::npos ? "data/core/sounds/" + name : name);
}

// For amplitudes, not for power: 6 dB is about 2, -9 dB about 0.35.
float factorOf(float decibels)
{
    return std::pow(10.f, decibels / 20);
}

struct Free {
    void operator()(Mix_Chunk* chunk) const { Mix_FreeChunk(chunk); }
    void operator()(Mix_Music* music) const { Mix_FreeMusic(music); }
};

// The size is in bytes. Reading them as floats holds because the device is opened with
// AUDIO_F32SYS and SDL_mixer converts what it loads to that format.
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

// Where it is cut, it must not click.
void cut(Mix_Chunk& chunk, double from, double length)
{
    // Counted in floats of both sides: 1764 of them, or 20 milliseconds.
    constexpr std::size_t fade = 2 * soundRate / 50;
    const auto all = samplesOf(chunk.abuf, chunk.alen);
    // Whole frames are counted before doubling, so the cut begins with a left sample: 0.5 seconds
    // gives 22050 frames, float 44100. A start beyond the end leaves nothing.
    const std::size_t begin = std::min(all.size(), 2 * std::size_t(from * soundRate));
    const std::size_t end = length > 0 ? std::min(all.size(), begin + 2 * std::size_t(length * soundRate)) : all.size();
    // What is kept moves to the front, because abuf must stay the pointer that is freed later.
    std::ranges::copy(all.subspan(begin, end - begin), all.begin());
    const auto kept = all.first(end - begin);
    // Runs back from the last sample, which becomes 0. A sound kept to its own end isn't faded.
    for (std::size_t i = 0; i < std::min(fade, kept.size()) && end < all.size(); ++i)
        kept[kept.size() - 1 - i] *= float(i) / fade;
    chunk.alen = std::uint32_t(kept.size_bytes());
}

// It can go round without a seam: the filter comes to its beginning as it left its end.
Mix_Chunk* makeNoise(float highest)
{
    constexpr std::size_t seconds = 4;
    const std::size_t size = 2 * seconds * soundRate * sizeof(float);
    // Mix_FreeChunk() releases with SDL_free(), so both blocks come from SDL_malloc(); `allocated`
    // makes it free the samples as well.
    auto* const chunk = static_cast<Mix_Chunk*>(SDL_malloc(sizeof(Mix_Chunk)));  // freed as one that was read
    *chunk = {.allocated = 1, .abuf = static_cast<std::uint8_t*>(SDL_malloc(size)), .alen = std::uint32_t(size), .volume = MIX_MAX_VOLUME};
    const auto samples = samplesOf(chunk->abuf, size);
    std::minstd_rand luck;
    std::ranges::generate(samples, [&] { return std::uniform_real_distribution{-1.f, 1.f}(luck); });
    // The share of the way that the output goes towards each new sample. The lower the frequency,
    // the smaller it is and the duller the noise: 1000 gives about 0.13.
    const float part = 1 - std::exp(-2 * std::numbers::pi_v<float> * highest / soundRate);
    float side[2] = {};
    for (int round = 0; round < 2; ++round)
        for (std::size_t i = 0; i < samples.size(); ++i)
            samples[i] = side[i % 2] += part * (samples[i] - side[i % 2]);
    return chunk;
}

// Atomic because limit() runs on the audio thread while pause() sets it from outside.
std::atomic<float> master = 1;

// Where too much falls together, everything is turned down for a moment: cut off, it would crackle.
void limit(void*, std::uint8_t* bytes, int size)
{
    constexpr float highest = 0.98f, recovery = 0.02f;
    const auto samples = samplesOf(bytes, std::size_t(size));
    // Falls at once as far as the loudest sample of this block demands, but rises by no more than
    // 0.02 a block. A peak of 1.96 gives 0.5, and the block after it gets 0.52 at most. In silence
    // the division yields infinity, which the minimum passes over.
    const float volume = std::min({1.0f, master + recovery, highest / peakOf(samples)});
    master = volume;
    scale(samples, volume);
}

}  // namespace

// What needs the sound device. It is made once, by open(); if the device can't be opened, `works`
// stays false and nobody tries again.
struct Speaker::Mixer {
    std::map<const Sample*, std::unique_ptr<Mix_Chunk, Free>> effects;
    std::unique_ptr<Mix_Music, Free> music;
    int playing[channels] = {};  // the id that each channel plays or played last
    int fades[channels] = {};    // milliseconds in which it ends when somebody stops it
    int lastId = 0;
    bool works = false;

    Mixer()
    {
        // Asked first: opening a card that isn't there fills the terminal with complaints of other libraries.
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && SDL_GetNumAudioDevices(0) == 0)
            SDL_SetError("there is no sound card");
        else if (Mix_OpenAudioDevice(soundRate, AUDIO_F32SYS, 2, 1024, nullptr, 0) == 0)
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
            // Channels stop before their chunks are freed, and both chunks and music go before the
            // device closes.
            Mix_HaltChannel(-1);
            effects.clear();
            music.reset();
            Mix_CloseAudio();
        }
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    // Decodes a sample at its first use. The key is the sample's address, which stays valid
    // because sounds_ is filled only in the constructor.
    Mix_Chunk* effect(const Sample& sample, float level)
    {
        // May be null: a file that couldn't be loaded is remembered too, so the warning doesn't
        // come with every call.
        if (const auto* const known = lookUp(effects, &sample))
            return known->get();
        if (effects.size() >= mostKept) {
            // Chunks still on a channel must stay, since freeing one would break it off.
            // Everything else goes at once and is decoded anew when wanted.
            std::set<Mix_Chunk*> heard;
            for (int channel = 0; channel < channels; ++channel) {
                if (Mix_Playing(channel))
                    heard.insert(Mix_GetChunk(channel));
            }
            std::erase_if(effects, [&](const auto& entry) { return !heard.contains(entry.second.get()); });
        }
        Mix_Chunk* const chunk = sample.noise > 0 ? makeNoise(sample.noise) : Mix_LoadWAV(fileOf(sample.file).c_str());
        if (chunk) {
            cut(*chunk, sample.from, sample.length);
            const auto samples = samplesOf(chunk->abuf, chunk->alen);
            // Turned round after the cut, so `from` and `length` count from the file's own
            // beginning.
            if (sample.isBackwards)
                std::ranges::reverse(samples);
            // Measured last, on just the part that will be heard. With level -20 and a measured
            // -14, the gain is -20 + 6 + 14 = 0 dB, and the samples stay as they are.
            scale(samples, factorOf(level + headroom - loudnessOf(samples)));
        } else {
            logWarning("can't play {}: {}", sample.file, Mix_GetError());
        }
        effects[&sample].reset(chunk);
        return chunk;
    }
};

Speaker::Speaker()
{
    using Json = nlohmann::json;
    // A bare string stands for a whole file; an object may name a part of it, turn it round, or
    // ask for noise instead.
    const auto sampleOf = [](const Json& entry) {
        if (entry.is_string())
            return Sample{.file = entry.get<std::string>()};
        return Sample{entry.value("file", ""), entry.value("from", 0.0), entry.value("length", 0.0), entry.value("backwards", false),
                      entry.value("noise", 0.f)};
    };
    const auto take = [&](const std::string& name, const Json& kind) {
        if (kind.contains("pieces")) {
            Music& music = musics_[name];
            music.shortestRest = kind.value("rest", Json::array({0, 0}))[0];
            music.longestRest = kind.value("rest", Json::array({0, 0}))[1];
            for (const Json& piece : kind["pieces"])
                music.pieces.push_back({piece["file"], piece.value("gain", 0.f), piece.value("from", 0.0)});
            // Chance picks the piece to begin with; from there they follow in the order of the
            // sheet.
            music.piece = luck_() % music.pieces.size();
            music.second = music.pieces[music.piece].from;
            return;
        }
        for (const auto& [key, value] : kind["sounds"].items()) {
            Sound& sound = sounds_[key];
            sound = {.level = kind["level"], .fade = kind.value("fade", 0.0), .kind = name, .softens = kind.value("softens", "")};
            for (const Json& entry : value.is_array() ? value : Json::array({value}))
                sound.samples.push_back(sampleOf(entry));
        }
    };
    const fs::path folder = projectFile("res/sound");
    if (!fs::exists(folder))
        return;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.path().extension() != ".json")
            continue;
        // A mistake ends its own sheet only: kinds taken before it stay, and the other sheets are
        // still read.
        try {
            const auto sheet = Json::parse(readFile(entry.path()));
            for (const auto& [name, kind] : sheet.items())
                take(name, kind);
        } catch (const Json::exception& error) {
            logError("{}: {}", entry.path().string(), error.what());
        }
    }
}

Speaker::~Speaker() = default;

std::vector<fs::path> Speaker::files(std::string_view key) const
{
    std::vector<fs::path> found;
    const auto add = [&](const Sound& sound) {
        for (const Sample& sample : sound.samples)
            if (sample.noise == 0)
                found.push_back(fileOf(sample.file));
    };
    if (!key.empty()) {
        if (const Sound* const sound = find(key))
            add(*sound);
        return found;
    }
    for (const auto& [name, sound] : sounds_)
        add(sound);
    for (const auto& [name, music] : musics_)
        for (const Piece& piece : music.pieces)
            found.push_back(fileOf(piece.file));
    return found;
}

const Speaker::Sound* Speaker::find(std::string_view key) const
{
    // The exact key wins. Otherwise the loop tries "roulette_rank_3*", then "roulette_rank_*", and
    // shortens down to "*" alone.
    auto known = sounds_.find(key);
    // "roulette_rank_*" for "roulette_rank_3": the longest beginning that is listed.
    for (std::size_t length = key.size() + 1; known == sounds_.end() && length > 0; --length)
        known = sounds_.find(std::string(key.substr(0, length - 1)) + "*");
    if (known != sounds_.end())
        return &known->second;
    reportMissing("sound", key);
    return nullptr;
}

// Several files take turns by luck: of two, the one is played that hasn't been heard for longer, whatever it was played for. So none
// comes twice running, and fifty blows in a battle don't sound like one.
const Speaker::Sample& Speaker::draw(const Sound& sound)
{
    const std::size_t count = sound.samples.size();
    // The second is never the first if there is a choice: of three with first = 1, it is (1 + 1 +
    // 0 or 1) % 3, so 2 or 0.
    const std::size_t first = luck_() % count, second = count > 1 ? (first + 1 + luck_() % (count - 1)) % count : first;
    // A file not heard yet gets 0 here and so goes before any that was, as played_ counts from 1.
    // The count belongs to the file, so sounds that share one also share its turn.
    const Sample& drawn = sound.samples[heardLast_[sound.samples[first].file] < heardLast_[sound.samples[second].file] ? first : second];
    heardLast_[drawn.file] = ++played_;
    return drawn;
}

double Speaker::between(double least, double most)
{
    return std::uniform_real_distribution{least, most}(luck_);
}

bool Speaker::isSoftened(const std::string& kind) const
{
    const auto known = softenedUntil_.find(kind);
    // Nothing clears these entries; they simply run out. At the very end the softening is already
    // over, which the timer in play() relies on.
    return known != softenedUntil_.end() && scheduler().now() < known->second;
}

bool Speaker::open()
{
    if (!enabled_)
        return false;
    if (!mixer_)
        mixer_ = std::make_unique<Mixer>();
    return mixer_->works;
}

int Speaker::play(std::string_view key, bool loop, float louder)
{
    const Sound* const sound = find(key);  // a name that doesn't exist is told of also where nothing can be heard
    if (!sound || paused_ || !open())
        return nothing;
    const Sample& sample = draw(*sound);
    Mix_Chunk* const chunk = mixer_->effect(sample, sound->level);
    // The first free channel. While all 24 are busy the new effect is dropped, and none that plays
    // is cut short.
    const int channel = chunk ? Mix_GroupAvailable(-1) : -1;
    if (channel < 0 || channel >= channels)
        return nothing;
    constexpr float soft = -9, luck = 2;  // dB
    if (isSoftened(sound->kind))
        louder += soft;
    if (sound->samples.size() > 1)
        louder += float(between(-luck, luck));
    // Full volume is the limit, so more than 6 dB extra adds nothing. A softened sound comes to -9
    // - 6 = -15 dB, which is 22 of 128.
    Mix_Volume(channel, int(MIX_MAX_VOLUME * factorOf(std::min(louder - headroom, 0.f))));
    const int rounds = loop ? -1 : 0;
    if (sound->fade > 0)
        Mix_FadeInChannel(channel, chunk, rounds, int(1000 * sound->fade));
    else
        Mix_PlayChannel(channel, chunk, rounds);
    if (!sound->softens.empty()) {
        // A second has 2 * 4 * 44100 = 352,800 bytes. A chunk of 705,600 lasts 2 seconds and
        // softens for 3.
        const std::chrono::duration<double> length{double(chunk->alen) / (2 * sizeof(float) * soundRate)};
        const Duration rest = std::chrono::duration_cast<Duration>(length) + std::chrono::seconds{1};
        softenedUntil_[sound->softens] = scheduler().now() + rest;
        // Effects ask isSoftened() once, when they start. Music is already playing, so it has to
        // glide now and again when the time is over.
        if (sound->softens == "music") {
            glide();
            endOfSoftness_ = scheduler().after(rest, [this] { glide(); });
        }
    }
    // Kept for stop(): a sound with a fade of 0.5 seconds ends in 500 milliseconds, one without in
    // 300.
    mixer_->fades[channel] = std::max(int(1000 * sound->fade), shortFade);
    // Ids count up from 1, so an old id doesn't stop what has since taken its channel, and the 0
    // of an unused channel matches none.
    return mixer_->playing[channel] = ++mixer_->lastId;
}

void Speaker::stop(int id)
{
    if (!mixer_ || id == nothing)
        return;
    for (int channel = 0; channel < channels; ++channel) {
        if (mixer_->playing[channel] == id)
            Mix_FadeOutChannel(channel, mixer_->fades[channel]);
    }
}

void Speaker::stopAll()
{
    if (mixer_ && mixer_->works)
        Mix_FadeOutChannel(-1, shortFade);
}

void Speaker::playMusic(std::string_view key)
{
    if (key == music_)
        return;
    music_ = key;
    // An unknown key is still kept as the wish: what was playing fades out, and beginPiece() then
    // finds nothing to start.
    if (!musics_.contains(music_))
        reportMissing("music", key);
    changeMusic();
}

void Speaker::playNextPiece()
{
    wantsNext_ = true;
    changeMusic();
}

void Speaker::stopMusic()
{
    music_.clear();
    changeMusic();
}

// What was heard fades away first.
void Speaker::changeMusic()
{
    // The timer must not start a piece in the middle of the change. Another wish during the fade
    // just goes on fading, and beginPiece() reads music_ only at the end, so the last wish counts.
    nextPiece_.end();
    isLeaving_ = true;
    if (heard_ && Mix_PlayingMusic())
        glide();
    else
        beginPiece();
}

// The music becomes softer or louder step by step. SDL_mixer could fade it out by itself, but then the next piece would hold the
// picture until that is over.
void Speaker::glide()
{
    gliding_ = scheduler().every(std::chrono::milliseconds{40}, [this] {
        constexpr float step = 0.1f, softened = 0.4f;
        // Asked anew at each step, so a change of mind takes effect halfway. From 1 to silence
        // takes about ten steps or 0.4 seconds, to the softened 0.4 about six.
        const float wish = isLeaving_ ? 0 : isSoftened("music") ? softened : 1;
        // The clamp makes the last step land on the wish itself, which ends the timer.
        setLoudness(loudness_ + std::clamp(wish - loudness_, -step, step));
        if (loudness_ != wish)
            return;
        gliding_.end();
        if (isLeaving_)
            beginPiece();
    });
}

void Speaker::setLoudness(float loudness)
{
    loudness_ = loudness;
    // Three factors multiply: a gain of -6 dB, a music volume of 0.5 and full loudness make 32 of
    // 128. With no piece loaded, the loudness is only remembered.
    if (heard_)
        Mix_VolumeMusic(int(MIX_MAX_VOLUME * factorOf(heard_->pieces[heard_->piece].gain) * musicVolume_ * loudness_));
}

void Speaker::setMusicVolume(float volume)
{
    musicVolume_ = volume;
    // Sets the same loudness again so that the new volume is heard at once and a running glide
    // isn't disturbed.
    setLoudness(loudness_);
}

// Whoever comes back hears it go on.
void Speaker::leavePiece()
{
    if (!heard_)
        return;
    Music& music = *std::exchange(heard_, nullptr);
    // A piece broken off keeps its position. One that ended by itself hands over to the next, and
    // after the last comes the first.
    if (Mix_PlayingMusic()) {
        music.second = Mix_GetMusicPosition(mixer_->music.get());
    } else {
        music.piece = (music.piece + 1) % music.pieces.size();
        music.second = music.pieces[music.piece].from;
    }
    mixer_->music.reset();  // which ends it
}

void Speaker::beginPiece()
{
    // Has to come before the look-up and loading: it stores the old position, which counts if the
    // same music is asked for again.
    leavePiece();
    isLeaving_ = false;
    const bool isNext = std::exchange(wantsNext_, false);
    const auto known = musics_.find(music_);
    if (known == musics_.end() || !open())
        return;
    Music& music = known->second;
    if (isNext) {
        music.piece = (music.piece + 1) % music.pieces.size();
        music.second = music.pieces[music.piece].from;
    }
    const fs::path path = fileOf(music.pieces[music.piece].file);
    mixer_->music.reset(Mix_LoadMUS(path.c_str()));
    if (!mixer_->music)
        return logWarning("can't play {}: {}", path.string(), Mix_GetError());
    // Set only once the file is loaded, and before setLoudness(), which takes the gain from it.
    heard_ = &music;
    setLoudness(1);
    Mix_FadeInMusicPos(mixer_->music.get(), 1, 600, music.second);
    // A piece begun during a pause stands still at its start; pause(false) sets the timer for it.
    if (paused_)
        Mix_PauseMusic();
    else
        awaitNextPiece();
}

// The clock may be ahead of the sound card: then the end would be heard twice.
void Speaker::awaitNextPiece()
{
    constexpr double breath = 0.1;
    // At second 20 of a 60-second piece with a rest of 5 to 10, the timer runs 45.1 to 50.1
    // seconds. If the piece still plays then, it waits again; otherwise leavePiece() moves on.
    const double left = Mix_PlayingMusic() ? Mix_MusicDuration(mixer_->music.get()) - Mix_GetMusicPosition(mixer_->music.get()) : 0;
    const std::chrono::duration<double> rest{left + breath + between(heard_->shortestRest, heard_->longestRest)};
    nextPiece_ = scheduler().after(std::chrono::duration_cast<Duration>(rest), [this] { Mix_PlayingMusic() ? awaitNextPiece() : beginPiece(); });
}

void Speaker::pause(bool paused)
{
    // The exchange stands first so that the flag is kept even without a mixer, as play() and
    // beginPiece() ask for it.
    if (paused == std::exchange(paused_, paused) || !mixer_ || !mixer_->works)
        return;
    if (paused) {
        Mix_Pause(-1);
        Mix_PauseMusic();
        // The timer would run on while the music stands still; it is reckoned anew from the
        // position on return.
        nextPiece_.end();
    } else {
        // Set before the channels resume, so that limit() lets them rise from silence instead of
        // bursting in.
        master = 0;  // it comes back within a second
        Mix_Resume(-1);
        Mix_ResumeMusic();
        if (heard_)
            awaitNextPiece();
    }
}

// Made at the first call, which reads the sheets.
Speaker& speaker()
{
    static Speaker instance;
    return instance;
}

}  // namespace engine
