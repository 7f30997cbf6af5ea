/*
 * Works out a city's resources from one row each: an amount, the time it was true, and an hourly
 * pace. Nothing is written as time passes. Reading counts forward from that time, and a change
 * counts up to now before it stores the result. Beside the amount goes the part that was given,
 * which change() moves along and add() leaves to the limits in save().
 */
#include "host/core/Production.h"

#include "app/constant/objectCateID.h"
#include "app/logic/city/ResourceGrowth.h"
#include "host/core/Feature.h"
#include "proto/BuildPB.pb.h"

#include <algorithm>
#include <array>
#include <cmath>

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
        given REAL NOT NULL DEFAULT 0,
        PRIMARY KEY (player, resource)) WITHOUT ROWID;
)",
                                {}};

// Older worlds didn't count what a city was given. It matters only while the city is young, and then it is what it began with.
const WorldChange givenBefore{"2027-01-02 what cities were given is counted", "UPDATE resource SET given = min(amount, 100000);"};

struct Stock {
    double amount = 0;
    double perHour = 0;
    double capacity = 0;
    HostTime since{};
    double given = 0;

    // Nothing grows back: who reckons with an earlier time finds what there was.
    double at(HostTime now) const
    {
        if (now <= since)
            return amount;
        return grownAmount(amount, perHour, capacity, std::chrono::duration<double>(now - since).count());
    }
};

// A resource without a row is an empty stock with no pace that begins now; the first save() makes
// the row.
Stock load(const Request& request, int resource)
{
    auto row = request.db().query(
        "SELECT amount, perHour, capacity, since, given FROM resource WHERE player = ? AND resource = ?", request.player, resource);
    if (!row.step())
        return {.since = request.now};
    return {.amount = row.get<double>(0),
            .perHour = row.get<double>(1),
            .capacity = row.get<double>(2),
            .since = row.get<HostTime>(3),
            .given = row.get<double>(4)};
}

// `since` never moves back: a request with an earlier time finds the later amount, and would
// otherwise have the growth in between counted twice. The inner max is for negative amounts, as
// clamp needs an upper bound that isn't below 0.
void save(const Request& request, int resource, const Stock& stock)
{
    request.db().run("INSERT OR REPLACE INTO resource (player, resource, amount, perHour, capacity, since, given) VALUES (?, ?, ?, ?, ?, ?, ?)",
                     request.player, resource, stock.amount, stock.perHour, stock.capacity, std::max(request.now, stock.since).count(),
                     std::clamp(stock.given, 0.0, std::max(0.0, stock.amount)));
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

// The row knows the given part as of its last writing. If the stock has shrunk to 70 since then,
// with 80 given, the answer is 70.
double given(const Request& request, int resource)
{
    const Stock stock = load(request, resource);
    return std::min(stock.given, stock.at(request.now));
}

// Of 300 with 100 given, using 150 leaves 150 and a given part of -50, which save() raises to 0.
void change(const Request& request, int resource, double count)
{
    Stock stock = load(request, resource);
    stock.amount = stock.at(request.now) + count;
    stock.given += count;
    save(request, resource, stock);
}

void describe(const Request& request, std::span<const int> resources, tutorial::CityResourcePB& record)
{
    const auto list = [](auto& pairs, int resource, double count) {
        auto* const entry = pairs.Add();
        entry->set_key(resource);
        // Amounts lose their fraction, while describe() rounds the given part up beforehand: 120.7
        // is told as 120, but 40.2 given as 41.
        entry->set_value(static_cast<std::int64_t>(count));
    };
    for (const int resource : resources) {
        list(*record.mutable_resourcelist(), resource, amount(request, resource));
        list(*record.mutable_givenlist(), resource, std::ceil(given(request, resource)));
    }
}

// Of 300 with 100 given, taking out 250 leaves 50, and save() lowers the given part to 50 as well.
void add(const Request& request, int resource, double count)
{
    Stock stock = load(request, resource);
    stock.amount = stock.at(request.now) + count;
    save(request, resource, stock);
}

// The result is a span from the request's time, not a date. 500 in stock with 200 kept and a pace
// of -100 last 3 hours; a stock at or below `kept` lasts 0.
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
        save(request, resource, {stock.at(request.now), perHour, capacity, stock.since, stock.given});
}

}
