#pragma once

#include "app/logic/city/CityView.h"

#include <cstdint>

// Fates of heroes: the ransom for a captured one, and what is left of one who is called back from the dead.
namespace HeroFates {

std::int64_t ransom(int lv);  // in gold, that a captor may ask

struct Learned {
    int lv = 1;
    std::int64_t exp = 0;  // within the level

    bool operator==(const Learned&) const = default;
};
Learned calledBack(const Learned& before, double share);
double keptShare(const CityView& city);  // of his experience, thanks to the altar; less while it lies in ruins

}
