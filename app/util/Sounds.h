#pragma once

#include "app/constant/WholeDefineSound.h"

#include <string_view>

// Effects and the three musics of the game, under the player's two switches.
namespace functionCommon {

// One key sounds once a second at most, however often it is asked for; an empty key is silence.
void playSoundDeffect(std::string_view key, bool loop = false);
int playSoundDeffectEx(std::string_view key, bool loop = false, float louder = 0);  // by so many dB; an id to stop it by
void stopSoundDeffectEx(int id);
void stopAllDeffect();

void playBackgroudMusic();
void playWorldBackgroudMusic();
void playBattleMusic();  // the world's, but another piece than on the map
void playMovieBackgroudMusic();
void playMusicOfView();  // the city's or the world's, whichever is in front
void stopBackgroundMusic();

bool isSoundOn();
bool isMusicOn();
void setSoundOn(bool on);
void setMusicOn(bool on);

}
