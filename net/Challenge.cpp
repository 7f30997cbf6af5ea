#include "net/Challenge.h"

#include "net/Random.h"

namespace {

constexpr std::size_t luck = 32;

std::string fingerprintOf(const Pipe& line)
{
    const auto* const certified = dynamic_cast<const Certified*>(&line);
    return certified ? certified->fingerprint() : std::string{};
}

} // namespace

std::string makeChallenge(const Pipe& line)
{
    return randomBytes(luck) + fingerprintOf(line);
}

bool isOwnChallenge(std::string_view challenge, const Pipe& line)
{
    return challenge.size() <= luck || challenge.substr(luck) == fingerprintOf(line);
}
