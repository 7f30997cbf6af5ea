/*
 * Splits a chest's id into grade and quality by its decimal digits, and works out prices and
 * places with the config tables.
 */
#include "app/logic/chest/ChestLogic.h"

#include "app/config/GlobalLT.h"
#include "app/config/chest/ChestsLT.h"

#include <cmath>

namespace ChestLogic {

int qualityOf(int chest)
{
    const int quality = chest % 10;
    return quality >= Copper && quality <= Platinum ? quality : int{Copper};
}

int gradeOf(int chest)
{
    // 137 / 10 is 13, and % 100 drops any digits further left.
    return chest / 10 % 100;
}

int chestOf(int grade, int quality)
{
    return ChestsLT::GetDropout(grade)->BoxID.at(std::size_t(quality - 1));
}

int gradeOfCastle(int castleLv)
{
    const int grades = ChestsLT::GetChestsAllRankLen();
    // The last grade isn't tested: it takes every castle above the other ranges.
    for (int grade = 1; grade < grades; ++grade)
        if (castleLv <= ChestsLT::GetDropout(grade)->HeroTowerLv.high)
            return grade;
    return grades;
}

std::int64_t openNowPrice(int chest, std::int64_t secondsLeft)
{
    constexpr double rest = 1e-9;  // 120 x 0.55 is a little less than 66
    const double minutes = double(secondsLeft) / 60;
    // Fractions of a coin are dropped, but 65.9999999999 must still count as 66.
    return secondsLeft <= 0
               ? 0
               : std::int64_t(std::floor(minutes * GlobalLT::GetWaitConsumeGold(qualityOf(chest)) * GlobalLT::GetGrade(gradeOf(chest)) + rest));
}

int priceOfPlace(int place)
{
    constexpr int ofOthers = 200;
    return GlobalLT::GetChestOpenGold(place).value_or(ofOthers);
}

bool isOpenPlace(int place, int vipLevel)
{
    // A place without a price needs only level 0 here, though priceOfPlace asks 200 for it.
    return vipLevel >= GlobalLT::GetChestOpenGold(place).value_or(0);
}

}
