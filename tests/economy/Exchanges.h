#pragma once

#include "app/config/PairList.h"
#include "engine/base/Registry.h"

#include <limits>
#include <map>
#include <string>
#include <vector>

// Goods by their object ids, with how many on average.
using Basket = std::map<int, double>;

// Time goods: what only time gives, or nobody can hold in his hand.
namespace time_goods {
enum : int {
    ArmyHour = -1,
    PrayerHour = -2,
    JobHour = -3,
    ChestHour = -4,   // of the one chest that opens
    PlayedHour = -5,  // the game is open
    ChestPoint = -6,
    ResearchPoint = -7,
    DailyJob = -8,
    AllianceJob = -9,
    WatchedHour = -10,  // somebody gives orders all the time
};
}

inline constexpr double asOneLikes = std::numeric_limits<double>::infinity();
inline constexpr double once = 0;  // in a life

// An exchange: what a player may give for what, at the prices and odds of the host.
struct Exchange {
    std::string what;
    Basket takes, gives;
    double perDay = asOneLikes;  // how often at most
    int vip = 0;                 // the VIP level that it asks for
    int castle = 0;              // the castle of those who are strong enough
    double usual = 0;            // how often on a day of an ordinary lord
    bool isApart = false;        // of a king, or of accounts that somebody makes up: not of a day that anybody may have
};

// A feature lists its exchanges from the tables that it uses, so that a new row is found by itself:
//
//     const Exchanges wells{[](std::vector<Exchange>& all) { all.push_back({"a coin into the well", {{GOLD, 1}}, {{WOOD, 10}}}); }};
class Exchanges : engine::Registry<Exchanges> {
public:
    explicit Exchanges(void (*list)(std::vector<Exchange>&)) : Registry(this), list(list) {}
    using Registry::all;

    void (*const list)(std::vector<Exchange>&);
};

// All of them, in plain goods: packages are what they hold, speed-ups are minutes, and of materials, gems, banners and seals only the
// colour or level counts. What says the same twice stands there once.
const std::vector<Exchange>& exchanges();

void add(Basket& basket, const PairList& list, double times = 1);
void addAll(Basket& basket, const ResultList& list, double times = 1);    // the third number is a chance of its own
void addOneOf(Basket& basket, const ResultList& list, double times = 1);  // it is a weight
