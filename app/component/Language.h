#pragma once

#include "app/constant/WholeDefineSystem.h"

#include <optional>
#include <string>

// The language of the game: what the player has chosen, else the device's.
namespace functionCommon {

int getGameLanguage();  // a LanguageType
void keepGameLanguage(LanguageType language);  // for the next start, too
void setGameLanguage(std::optional<int> language = {});  // texts and layouts; what is shown must be built anew

// A sentence of the game's own that may begin with a name: in letters of the other direction that would turn it round.
std::string inOwnDirection(const std::string& sentence);

}
