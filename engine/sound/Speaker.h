#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Effects and music by key. res/sound/*.json says which file of the art package a key stands for; a key that ends with
// "*" serves all that begin so. Silent until somebody calls enable(), and where there is no sound card.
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

    void playMusic(std::string_view key);  // in a loop, in place of what was playing
    void stopMusic();
    bool isMusicPlaying() const;
    void setMusicVolume(float volume);  // 0 to 1
    void pause(bool paused);  // everything, while the program is in the background

    std::filesystem::path file(std::string_view key) const;  // empty: no such key

private:
    struct Mixer;

    bool open();

    std::map<std::string, std::vector<std::string>, std::less<>> files_;
    std::unique_ptr<Mixer> mixer_;
    float musicVolume_ = 0.5f;
    bool enabled_ = false;
};

Speaker& speaker();

}  // namespace engine
