#include "host/core/Chance.h"

#include "engine/base/Database.h"
#include "host/core/Feature.h"
#include "net/Random.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>

namespace {

constexpr std::size_t secretSize = 32;

// Players are told many draws and know the rest of this page. Without the secret none of it says anything of the next draw.
struct Luck {
    std::string secret = randomBytes(secretSize);
    std::uint64_t count = 0;
    bool hasChanged = true;
};
Luck luck;

std::uint64_t next()
{
    luck.hasChanged = true;
    const std::uint64_t count = ++luck.count;
    unsigned char digest[EVP_MAX_MD_SIZE];
    if (!HMAC(EVP_sha256(), luck.secret.data(), static_cast<int>(luck.secret.size()), reinterpret_cast<const unsigned char*>(&count), sizeof count, digest, nullptr))
        throw std::runtime_error{"there is no luck to be had"};
    std::uint64_t drawn = 0;
    std::memcpy(&drawn, digest, sizeof drawn);
    return drawn;
}

double share()
{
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
    if (!(sum > 0))
        throw std::invalid_argument{"chance::drawn: nothing to draw from"};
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
    return last;
}

void repeat(unsigned seed)
{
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
