#include "host/core/Production.h"

#include "app/constant/objectCateID.h"
#include "app/logic/city/ResourceGrowth.h"
#include "host/core/Feature.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::array all{objectCateID::SILVER, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE};

const Feature productionFeature{R"(
    CREATE TABLE IF NOT EXISTS resource (
        player INTEGER NOT NULL,
        resource INTEGER NOT NULL,
        amount REAL NOT NULL,
        perHour REAL NOT NULL,
        capacity REAL NOT NULL,
        since INTEGER NOT NULL,
        PRIMARY KEY (player, resource)) WITHOUT ROWID;
)",
                                {}};

struct Stock {
    double amount = 0;
    double perHour = 0;
    double capacity = 0;
    HostTime since{};

    // Nothing grows back: who reckons with an earlier time finds what there was.
    double at(HostTime now) const
    {
        if (now <= since)
            return amount;
        return grownAmount(amount, perHour, capacity, std::chrono::duration<double>(now - since).count());
    }
};

Stock load(const Request& request, int resource)
{
    auto row =
        request.db().query("SELECT amount, perHour, capacity, since FROM resource WHERE player = ? AND resource = ?", request.player, resource);
    if (!row.step())
        return {.since = request.now};
    return {row.get<double>(0), row.get<double>(1), row.get<double>(2), HostTime{row.get<std::int64_t>(3)}};
}

void save(const Request& request, int resource, const Stock& stock)
{
    request.db().run("INSERT OR REPLACE INTO resource (player, resource, amount, perHour, capacity, since) VALUES (?, ?, ?, ?, ?, ?)", request.player,
                     resource, stock.amount, stock.perHour, stock.capacity, std::max(request.now, stock.since).count());
}

} // namespace

namespace production {

std::span<const int> resources()
{
    return all;
}

bool isResource(int object)
{
    return std::find(all.begin(), all.end(), object) != all.end();
}

double amount(const Request& request, int resource)
{
    return load(request, resource).at(request.now);
}

void add(const Request& request, int resource, double count)
{
    Stock stock = load(request, resource);
    stock.amount = stock.at(request.now) + count;
    save(request, resource, stock);
}

std::optional<HostTime> lastsFor(const Request& request, int resource, double kept)
{
    const Stock stock = load(request, resource);
    if (stock.perHour >= 0)
        return std::nullopt;
    const std::chrono::duration<double, std::ratio<3600>> hours{std::max(0.0, stock.at(request.now) - kept) / -stock.perHour};
    return std::chrono::floor<HostTime>(hours);
}

void setPace(const Request& request, int resource, double perHour, double capacity)
{
    const Stock stock = load(request, resource);
    if (perHour != stock.perHour || capacity != stock.capacity)
        save(request, resource, {stock.at(request.now), perHour, capacity, stock.since});
}

}
