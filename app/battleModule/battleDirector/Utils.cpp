/*
 * Holds the battle's random draws and small helpers for bits and text. Random keeps a single state
 * that each uRandom call moves on, and RandomCheck and randomIndex draw through it, so the number
 * of their draws is part of a battle's outcome.
 */
#include "app/battleModule/battleDirector/Utils.h"

#include <charconv>
#include <cmath>

#include "app/constant/HBattleRules.h"

namespace Utils {

using namespace HBattleRandom;

void Random::uRandomseed(std::int64_t seed)
{
    state_ = seed % RANDOM_MODULUS;
    if (state_ < 0)
        state_ += RANDOM_MODULUS;
}

int Random::uRandom(int begin, int end)
{
    state_ = (RANDOM_MULTIPLIER * state_ + RANDOM_INCREMENT) % RANDOM_MODULUS;
    return static_cast<int>(state_ % (end - begin + 1)) + begin;
}

bool Random::RandomCheck(double rate)
{
    if (rate >= 1)
        return true;
    // Written this way round, the test also turns away a NaN. Between the limits 0.25 succeeds for
    // draws of 1 to 250.
    if (!(rate > 0))
        return false;
    return uRandom(1, 1000) <= static_cast<int>(rate * 1000);
}

void Random::randomIndex(int n, int k, std::vector<int>& drawn)
{
    drawn.clear();
    for (int left = n; left > 0 && static_cast<int>(drawn.size()) < k; --left) {
        // The rank counts only free places: with 1 already drawn, rank 2 passes 0, skips 1 and
        // lands on 2. If k exceeds n, all n places are drawn.
        int rank = uRandom(1, left);
        int index = -1;
        while (rank > 0) {
            ++index;
            bool taken = false;
            for (const int earlier : drawn)
                taken = taken || earlier == index;
            if (!taken)
                --rank;
        }
        drawn.push_back(index);
    }
}

bool GetInt32BitFlag(double number, int bit)
{
    if (bit < 1 || bit > 32 || !std::isfinite(number))
        return false;
    double wrapped = std::fmod(number, 4294967296.0);
    // -1 becomes 4294967295, which has all 32 bits set.
    if (wrapped < 0)
        wrapped += 4294967296.0;
    return (static_cast<std::uint64_t>(wrapped) >> (bit - 1) & 1) != 0;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> pieces;
    std::size_t begin = 0;
    for (std::size_t end; (end = text.find(separator, begin)) != std::string_view::npos; begin = end + separator.size())
        pieces.emplace_back(text.substr(begin, end - begin));
    pieces.emplace_back(text.substr(begin));
    return pieces;
}

void appendNumber(std::string& text, double number)
{
    char digits[32];
    const auto end = std::to_chars(digits, digits + sizeof digits, number, std::chars_format::general, 14).ptr;
    text.append(digits, end);
}

std::string numberText(double number)
{
    std::string text;
    appendNumber(text, number);
    return text;
}

}
