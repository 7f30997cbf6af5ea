#include "host/core/Chance.h"

#include "engine/base/Database.h"
#include "host/core/Feature.h"

#include <cstdint>
#include <random>
#include <stdexcept>

namespace {

struct Luck {
    std::uint64_t seed = std::random_device{}();
    std::uint64_t count = 0;
    bool hasChanged = true;
};
Luck luck;

// Every bit of the result hangs on every bit of seed and count.
std::uint64_t next()
{
    luck.hasChanged = true;
    std::uint64_t mixed = luck.seed + ++luck.count * 0x9E3779B97F4A7C15ull;
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9ull;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBull;
    return mixed ^ (mixed >> 31);
}

double share()
{
    return static_cast<double>(next() >> 11) * 0x1p-53;
}

const Feature chanceFeature{"CREATE TABLE IF NOT EXISTS chance (one INTEGER PRIMARY KEY, seed INTEGER NOT NULL, count INTEGER NOT NULL);", {}};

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
    luck = {seed, 0, true};
}

void load(engine::Database& db)
{
    auto row = db.query("SELECT seed, count FROM chance WHERE one = 1");
    if (row.step())
        luck = {static_cast<std::uint64_t>(row.get<std::int64_t>(0)), static_cast<std::uint64_t>(row.get<std::int64_t>(1)), false};
}

void keep(engine::Database& db)
{
    if (!luck.hasChanged)
        return;
    db.run("INSERT OR REPLACE INTO chance (one, seed, count) VALUES (1, ?, ?)", static_cast<std::int64_t>(luck.seed),
           static_cast<std::int64_t>(luck.count));
    luck.hasChanged = false;
}

}
