/*
 * Plays effects and music through the engine's speaker, as far as the switches in the preferences
 * allow. playSoundDeffect drops repeats and hands the rest to playSoundDeffectEx, which checks the
 * switch. Music goes through playMusic, which remembers the wanted key even while music is off, so
 * that setMusicOn can start it later.
 */
#include "app/util/Sounds.h"

#include "app/constant/WholeDefineSystem.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "engine/sound/Speaker.h"

#include <chrono>
#include <string>

namespace functionCommon {

namespace {

constexpr std::string_view soundSwitch = "sound_setting";
constexpr std::string_view musicSwitch = "music_setting";

bool isOn(std::string_view key)
{
    // A switch that was never stored counts as on.
    return engine::preferences().text(key, "on") == "on";
}

void setOn(std::string_view key, bool on)
{
    engine::preferences().set(key, on ? "on" : "off");
}

struct LastRequest {
    std::string key;
    std::chrono::seconds second{};
} last;

bool isRepeated(std::string_view key)
{
    const auto second = std::chrono::duration_cast<std::chrono::seconds>(engine::scheduler().now());
    // Whole seconds of the clock are compared: the same key at 5.1 s and 5.8 s sounds once, and at
    // 6.0 s again.
    const bool repeated = key == last.key && second == last.second;
    last = {std::string(key), second};
    return repeated;
}

// A view and no copy, so a key handed to playMusic has to outlive it.
std::string_view wantedMusic;  // the city's, the world's or the film's; heard as soon as the switch allows it

void playMusic(std::string_view key)
{
    wantedMusic = key;
    if (isMusicOn())
        engine::speaker().playMusic(key);
    else
        stopBackgroundMusic();
}

}

void playSoundDeffect(std::string_view key, bool loop)
{
    if (!isRepeated(key))
        playSoundDeffectEx(key, loop);
}

int playSoundDeffectEx(std::string_view key, bool loop, float louder)
{
    // With the switch off or an empty key the caller gets Speaker::nothing in place of an id.
    return isSoundOn() && !key.empty() ? engine::speaker().play(key, loop, louder) : engine::Speaker::nothing;
}

void stopSoundDeffectEx(int id)
{
    engine::speaker().stop(id);
}

void stopAllDeffect()
{
    engine::speaker().stopAll();
}

void playBackgroudMusic()
{
    playMusic(SoundFile::Music_City);
}

void playWorldBackgroudMusic()
{
    playMusic(SoundFile::Music_World);
}

void playBattleMusic()
{
    playWorldBackgroudMusic();
    engine::speaker().playNextPiece();
}

void playMovieBackgroudMusic()
{
    playMusic(SoundFile::Music_Movie);
}

void playMusicOfView()
{
    const bool isMap = playerMgr().getMainCityViewType() == MainCityViewType::kViewMap;
    isMap ? playWorldBackgroudMusic() : playBackgroudMusic();
}

void stopBackgroundMusic()
{
    engine::speaker().stopMusic();
}

bool isSoundOn()
{
    return isOn(soundSwitch);
}

bool isMusicOn()
{
    return isOn(musicSwitch);
}

void setSoundOn(bool on)
{
    setOn(soundSwitch, on);
}

void setMusicOn(bool on)
{
    // Stored first, because playMusic reads the switch: on starts the remembered music, off stops
    // it.
    setOn(musicSwitch, on);
    if (!wantedMusic.empty())
        playMusic(wantedMusic);
}

}
