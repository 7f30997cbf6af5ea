#pragma once

#include "engine/base/Signal.h"

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Effects and music by key. res/sound/*.json says which file of the art package a key stands for; a key that ends with
// "*" serves all that begin so. All effects are equally loud, whatever their files are. Silent until somebody calls
// enable(), and where there is no sound card.
class Speaker {
public:
    static constexpr int nothing = -1;

    Speaker();
    ~Speaker();
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    void enable(bool enabled = true) { enabled_ = enabled; }

    int play(std::string_view key, bool loop = false);  // an id to stop it by, or `nothing`
    void stop(int id);
    void stopAll();

    void playMusic(std::string_view key);  // in a loop, from where it was left, in place of what was playing
    void stopMusic();
    const std::string& music() const { return music_; }  // its key, also while nobody can hear it
    void setMusicVolume(float volume);                   // 1 as a rule; less while somebody speaks
    void pause(bool paused);  // everything, while the program is in the background; effects asked for meanwhile are dropped

    std::filesystem::path file(std::string_view key) const;  // empty: no such key

private:
    struct Mixer;

    bool open();
    void beginMusic(double second);
    void awaitNextRound();

    std::map<std::string, std::vector<std::string>, std::less<>> files_;
    std::unique_ptr<Mixer> mixer_;
    std::string music_;
    std::map<std::string, double> leftAt_;  // seconds of each music
    Listener nextRound_;
    float musicVolume_ = 1;
    bool enabled_ = false;
    bool paused_ = false;
};

Speaker& speaker();

}  // namespace engine
