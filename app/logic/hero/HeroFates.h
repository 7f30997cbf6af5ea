#pragma once

#include <cstdint>

// What a hero is worth to others, and what is left of one who is called back from the dead.
namespace HeroFates {

std::int64_t ransom(int lv);  // in gold, that a captor may ask

struct Learned {
    int lv = 1;
    std::int64_t exp = 0;  // within the level

    bool operator==(const Learned&) const = default;
};
Learned calledBack(const Learned& before, double share);  // the share of his experience that he keeps

}
