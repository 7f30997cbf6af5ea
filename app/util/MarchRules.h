#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineHero.h"

#include <initializer_list>
#include <optional>
#include <string>

// Small rules about troops, research and bonuses that several screens show.
namespace functionCommon {

constexpr int getTroopMaxRace()
{
    return 6;
}  // kinds of troops in one march

struct ArmiesOut {
    int out;  // with the carts and with those who help an ally
    int max;
};
ArmiesOut getTroopArmyMax();

// The value of a technology at a level: "5%", "10-20", "01:00:00". A result has several groups, from 1 on in fours.
std::string getTechResultStr(int technology, int level, int position = 1);
std::string getTechZeroLv(int technology);                  // before the first level: "0%"
std::string getTechNoZeroLv(int technology, double value);  // of a value that stands in no table

// The sum for the heroes on these posts; 0.25 is 25 %.
double getHeroAddtionByposition(std::initializer_list<City_Position> posts, int addition);

std::optional<buffType> getbuffType(int addition);  // where a running bonus of an item is found

}
