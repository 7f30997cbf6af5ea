#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Signal.h"

#include <cstddef>
#include <filesystem>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Effects and music by key. res/sound/*.json says which files of the art package a key stands for and how loud it is; a key
// that ends with "*" serves all that begin so. Silent until somebody calls enable(), and where there is no sound card.
class Speaker {
public:
    static constexpr int nothing = -1;

    Speaker();
    ~Speaker();
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    void enable(bool enabled = true) { enabled_ = enabled; }

    int play(std::string_view key, bool loop = false, float louder = 0);  // by so many dB; an id to stop it by, or `nothing`
    void stop(int id);
    void stopAll();

    void playMusic(std::string_view key);  // piece after piece, from where it was left, in place of what was playing
    void playNextPiece();                  // of the same music
    void stopMusic();
    const std::string& music() const { return music_; }  // its key, also while nobody can hear it
    void setMusicVolume(float volume);                   // 1 as a rule; less while somebody speaks
    void pause(bool paused);  // everything, while the program is in the background; effects asked for meanwhile are dropped

    std::vector<std::filesystem::path> files(std::string_view key) const;  // that it stands for; of all keys, if it is empty

private:
    struct Mixer;
    struct Sample {
        std::string file;
        double from = 0, length = 0;  // seconds of it, 0: to its end
        bool isBackwards = false;
        float noise = 0;  // none of the package: the rush of rain, up to this frequency
    };
    struct Sound {
        std::vector<Sample> samples;
        float level = 0;
        double fade = 0;
        std::string kind, softens;  // what is softer while it is heard
    };
    struct Piece {
        std::string file;
        float gain = 0;
        double from = 0;
    };
    struct Music {
        std::vector<Piece> pieces;
        double shortestRest = 0, longestRest = 0;
        std::size_t piece = 0;
        double second = 0;  // where it goes on
    };

    const Sound* find(std::string_view key) const;
    const Sample& draw(const Sound& sound);
    bool isSoftened(const std::string& kind) const;
    bool open();

    void changeMusic();
    void glide();
    void setLoudness(float loudness);
    void leavePiece();
    void beginPiece();
    void awaitNextPiece();
    double between(double least, double most);

    std::map<std::string, Sound, std::less<>> sounds_;
    std::map<std::string, Music, std::less<>> musics_;
    std::map<std::string, Duration, std::less<>> softenedUntil_;  // kinds of sounds, or "music"
    std::map<std::string, long> heardLast_;  // files: which of all `played_`
    long played_ = 0;
    std::unique_ptr<Mixer> mixer_;
    std::string music_;
    Music* heard_ = nullptr;  // for a moment also after another one was asked for
    bool isLeaving_ = false;
    bool wantsNext_ = false;
    Listener nextPiece_;
    Listener gliding_;
    Listener endOfSoftness_;
    float musicVolume_ = 1;
    float loudness_ = 1;  // on the way to what it should be
    std::minstd_rand luck_{std::random_device{}()};
    bool enabled_ = false;
    bool paused_ = false;
};

Speaker& speaker();

}  // namespace engine
