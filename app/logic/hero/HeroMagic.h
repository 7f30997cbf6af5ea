#pragma once

#include "proto/HeroData.pb.h"

#include <cstdint>

// Magic that a hero needs to call his live skill. He has enough for a call or more every day; what was bought beyond that
// stays. Times are in seconds.
namespace HeroMagic {

constexpr std::int64_t eachDay = 30;
constexpr std::int64_t perPurchase = 30;

std::int64_t owned(const tutorial::HeroPropertyPB& hero, std::int64_t now);
std::int64_t bought(const tutorial::HeroPropertyPB& hero, std::int64_t now);  // purchases of today
std::int64_t price(std::int64_t bought);  // in gold, of the next purchase; those for all heroes count
std::int64_t costOf(const tutorial::HeroSkillDataPB& skill);

void use(tutorial::HeroPropertyPB& hero, std::int64_t count, std::int64_t now);
void buy(tutorial::HeroPropertyPB& hero, std::int64_t now);

}
