#pragma once

#include <cstdint>

// Chests: an id is 137, the grade in two digits, and the quality: copper, silver, gold, platinum.
namespace ChestLogic {

enum { Copper = 1, Silver, Gold, Platinum };

inline constexpr int places = 6;      // for what is brought home
inline constexpr int tempPlaces = 2;  // for what finds none of them free

int qualityOf(int chest);  // copper for any other digit
int gradeOf(int chest);
int chestOf(int grade, int quality);
int gradeOfCastle(int castleLv);  // of the points chest

// The gold for opening it at once, with so much time left.
std::int64_t openNowPrice(int chest, std::int64_t secondsLeft);

bool isOpenPlace(int place, int vipLevel);  // from 1, and for good
int priceOfPlace(int place);                // in gold, for a time

}
