/*
 * Draws random numbers as HMAC-SHA256 of a running count under a secret key. next() turns each
 * count into 64 bits, which between() maps to a range and share() to a fraction for happens() and
 * drawn(). load() takes up secret and count from the database, and keep() writes them back if
 * anything was drawn; without it a restart would repeat draws.
 */
#include "host/core/Chance.h"

#include "engine/base/Database.h"
#include "host/core/Feature.h"
#include "net/Random.h"

#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/params.h>

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string>

namespace {

constexpr std::size_t secretSize = 32;

using Keyed = std::unique_ptr<EVP_MAC_CTX, decltype(&EVP_MAC_CTX_free)>;

// Kept, since looking up the algorithm takes longer than a draw, and a month that the host makes up for has a million of them.
Keyed keyedWith(const std::string& secret)
{
    const std::unique_ptr<EVP_MAC, decltype(&EVP_MAC_free)> hmac{EVP_MAC_fetch(nullptr, "HMAC", nullptr), EVP_MAC_free};
    Keyed keyed{EVP_MAC_CTX_new(hmac.get()), EVP_MAC_CTX_free};
    // An array, since OpenSSL wants a char* that isn't const. The length 0 below makes it measure
    // the string itself.
    char digest[] = "SHA256";
    const std::array parameters{OSSL_PARAM_construct_utf8_string(OSSL_MAC_PARAM_DIGEST, digest, 0), OSSL_PARAM_construct_end()};
    if (!keyed || !EVP_MAC_init(keyed.get(), reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), parameters.data()))
        throw std::runtime_error{"there is no luck to be had"};
    return keyed;
}

// Players are told many draws and know the rest of this page. Without the secret none of it says anything of the next draw.
struct Luck {
    std::string secret = randomBytes(secretSize);
    std::uint64_t count = 0;
    // True from the start, so that a fresh secret is stored even before the first draw.
    bool hasChanged = true;
    // Has to stand behind the secret, from which it is made: members are initialized in this
    // order.
    Keyed keyed = keyedWith(secret);
};
Luck luck;

std::uint64_t next()
{
    luck.hasChanged = true;
    const std::uint64_t count = ++luck.count;
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest{};
    std::size_t size = 0;
    // Without a key, the context starts anew with the one it got in keyedWith().
    if (!EVP_MAC_init(luck.keyed.get(), nullptr, 0, nullptr) ||
        !EVP_MAC_update(luck.keyed.get(), reinterpret_cast<const unsigned char*>(&count), sizeof count) ||
        !EVP_MAC_final(luck.keyed.get(), digest.data(), &size, digest.size()))
        throw std::runtime_error{"there is no luck to be had"};
    std::uint64_t drawn = 0;
    std::memcpy(&drawn, digest.data(), sizeof drawn);
    return drawn;
}

double share()
{
    // 53 bits are what a double holds exactly. The result is at least 0 and below 1, so a chance
    // of 0 never happens and one of 1 always does.
    return static_cast<double>(next() >> 11) * 0x1p-53;
}

const Feature chanceFeature{"CREATE TABLE IF NOT EXISTS luck (one INTEGER PRIMARY KEY, secret BLOB NOT NULL, count INTEGER NOT NULL);", {}};

// Its seed could be worked out from what players were told.
const WorldChange forgetSeed{"luck comes from a secret", "DROP TABLE IF EXISTS chance;"};

} // namespace

namespace chance {

int between(int least, int most)
{
    if (most < least)
        throw std::invalid_argument{"chance::between: the most is less than the least"};
    // Reckoned in 64 bits, as the span of all ints doesn't fit into one. From 1 to 6 it is 6, and
    // the remainders 0 to 5 give 1 to 6.
    const auto span = static_cast<std::uint64_t>(std::int64_t{most} - least + 1);
    return static_cast<int>(least + static_cast<std::int64_t>(next() % span));
}

bool happens(double chance)
{
    return share() < chance;
}

std::size_t drawn(std::span<const double> weights)
{
    double sum = 0;
    for (const double weight : weights)
        sum += weight;
    // Written this way round, it also refuses a sum that is not a number.
    if (!(sum > 0))
        throw std::invalid_argument{"chance::drawn: nothing to draw from"};
    // With the weights 1, 0, 3 and a share of 0.5, left starts at 2, falls to 1, passes over the
    // zero and falls to -2: index 2 is drawn.
    double left = share() * sum;
    std::size_t last = 0;
    for (std::size_t i = 0; i < weights.size(); ++i) {
        if (weights[i] <= 0)
            continue;
        last = i;
        left -= weights[i];
        if (left < 0)
            return i;
    }
    // Rounding may leave a tiny remainder after the last weight. Then the last index with a weight
    // above zero is taken.
    return last;
}

void repeat(unsigned seed)
{
    // The keyed context isn't named, so its initializer makes a new one from the new secret.
    luck = {std::to_string(seed), 0, true};
}

void load(engine::Database& db)
{
    auto row = db.query("SELECT secret, count FROM luck WHERE one = 1");
    if (row.step())
        luck = {row.get<std::string>(0), row.get<std::uint64_t>(1), false};
}

void keep(engine::Database& db)
{
    if (!luck.hasChanged)
        return;
    db.run("INSERT OR REPLACE INTO luck (one, secret, count) VALUES (1, ?, ?)", luck.secret, luck.count);
    luck.hasChanged = false;
}

}
