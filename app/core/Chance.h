#pragma once

#include <random>

// For what only has to look different each time. Whatever counts is drawn by the host or by a battle's own generator.
inline int drawNumber(int least, int most)
{
    static std::minstd_rand generator{std::random_device{}()};
    return std::uniform_int_distribution{least, most}(generator);
}
