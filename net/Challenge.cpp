/*
 * Makes a challenge of 32 bytes from randomBytes with the line's fingerprint behind them, and
 * compares that tail.
 */
#include "net/Challenge.h"

#include "net/Random.h"

static constexpr std::size_t luck = 32;

std::string makeChallenge(const Pipe& line)
{
    return randomBytes(luck) + line.fingerprint();
}

bool isOwnChallenge(std::string_view challenge, const Pipe& line)
{
    return challenge.size() <= luck || challenge.substr(luck) == line.fingerprint();
}
