/*
 * Checks the game's economy with the prices of worth.tsv. goods() reads them once, sum() values a
 * basket with one of their columns, and the cases apply this to the entries of exchanges().
 * Exchanges without a limit must gain nothing; those with a limit are added up to a day, which is
 * compared with docs/balance.md. With REALM_EXCHANGES set, the last case writes the exchanges out
 * for the tool that finds the prices.
 */
#include "Exchanges.h"

#include "app/config/chest/ChestsLT.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Files.h"

#include <doctest/doctest.h>
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <sstream>

using namespace objectCateID;

// tests/economy/worth.tsv gives each good a worth at which no exchange gains: that there are such numbers proves that no circle of
// exchanges makes something out of nothing. `tools/balance/worth` works them out anew, after a change that breaks a rule here.
namespace {

constexpr double rounding = 1e-4;  // of the numbers in the file
constexpr int freeVip = 7, castleOfDay = 20;

// What a day is measured by: each has a column of its own, with prices that prove its sum.
struct Measure {
    const char* name;
    Basket units;
};
// The order is that of the price columns in worth.tsv and of the numbers in docs/balance.md, and
// the case about the throne relies on resources being at index 2. Good 46001 is a minute and so a
// sixtieth of an hour; each grade of material counts as four of the grade before.
const std::array<Measure, 4> measures{{
    {"gold", {{GOLD, 1}}},
    {"hours", {{46001, 1.0 / 60}}},
    {"resources", {{SILVER, 1}, {FOOD, 1}, {WOOD, 1}, {STONE, 1}, {ORE, 1}}},
    {"materials", {{70000, 1}, {70500, 4}, {71000, 16}, {71500, 64}, {72000, 256}}},
}};

struct Good {
    std::string name;
    double worth = 0;
    std::array<double, measures.size()> day{};
};

const std::map<int, Good>& goods()
{
    static const std::map<int, Good> all = [] {
        std::map<int, Good> found;
        std::istringstream file{engine::readFile(engine::projectFile("tests/economy/worth.tsv"))};
        std::string line;
        // The first line holds the headings and is dropped.
        std::getline(file, line);
        while (std::getline(file, line)) {
            std::istringstream cells{line};
            std::string id, name;
            // Number and name are cut at tabs, since a name may contain spaces; the prices can
            // then be read with >>. The file must not have blank lines, as std::stoi throws on an
            // empty cell.
            std::getline(cells, id, '\t');
            std::getline(cells, name, '\t');
            Good& good = found[std::stoi(id)];
            good.name = name;
            cells >> good.worth;
            for (double& price : good.day)
                cells >> price;
        }
        return found;
    }();
    return all;
}

template <class Price>
double sum(const Basket& basket, Price&& price)
{
    double all = 0;
    for (const auto& [good, count] : basket) {
        const auto known = goods().find(good);
        if (known == goods().end())
            FAIL_CHECK("tools/balance/worth hasn't seen good ", good, " yet");
        else
            all += count * price(known->second);
    }
    return all;
}

std::string told(const Basket& basket)
{
    std::string text;
    for (const auto& [good, count] : basket) {
        const auto known = goods().find(good);
        text += fmt::format("{}{:.4g} {}", text.empty() ? "" : ", ", count, known == goods().end() ? std::to_string(good) : known->second.name);
    }
    return text.empty() ? "nothing" : text;
}

double worth(const Basket& basket)
{
    return sum(basket, [](const Good& good) { return good.worth; });
}

bool isOfDay(const Exchange& exchange)
{
    return exchange.vip <= freeVip && exchange.castle <= castleOfDay && !exchange.isApart;
}

// The most that a day without paying brings. At prices where what can be repeated gains nothing, only what has a limit counts.
double mostOfDay(std::size_t measure)
{
    double most = 0;
    for (const Exchange& exchange : exchanges()) {
        if (!isOfDay(exchange))
            continue;
        const auto price = [measure](const Good& good) { return good.day[measure]; };
        const double given = sum(exchange.gives, price), taken = sum(exchange.takes, price);
        // What is limited counts with its gain times its number: three times a day 10 for 4 makes
        // 18. A bad bargain counts as 0, because nobody has to accept it. What has no limit must
        // not gain at all at these prices, or the sum would be no upper bound.
        if (exchange.perDay != asOneLikes)
            most += exchange.perDay * std::max(0.0, given - taken);
        else
            CHECK_MESSAGE(given <= taken * (1 + rounding), exchange.what, " needs other prices: run tools/balance/worth");
    }
    // Prices that are too low would make any day look poor. So each good that is measured has to
    // cost at least its unit, as 256 for good 72000.
    for (const auto& [good, unit] : measures[measure].units)
        CHECK(goods().at(good).day[measure] >= unit * (1 - rounding));
    return most;
}

// Prices in gold of what a shop sells by itself.
std::map<int, double> prices()
{
    std::map<int, double> found;
    // Only plain sales tell a price: gold alone for one kind of good, without a limit.
    for (const Exchange& exchange : exchanges())
        if (exchange.perDay == asOneLikes && exchange.takes.size() == 1 && exchange.takes.contains(GOLD) && exchange.gives.size() == 1) {
            const auto& [good, count] = *exchange.gives.begin();
            const double price = exchange.takes.at(GOLD) / count;
            // try_emplace leaves a known price as it is, and the minimum then keeps the cheaper
            // one: 5 for 100 and 10 for 150 are 20 and 15 each, so 15 stays.
            const auto [known, isNew] = found.try_emplace(good, price);
            known->second = std::min(known->second, price);
        }
    return found;
}

// What an ordinary lord has in his bag at the end of the day, at the same prices. His time and his stamina are nothing that he keeps.
double usualDay(std::size_t measure)
{
    // Takes the basket by value, since it strikes out goods. Besides time, which has negative
    // numbers, and both kinds of stamina, chests are left out too.
    const auto kept = [measure](Basket basket) {
        std::erase_if(basket, [](const auto& good) {
            const int id = good.first;
            return id < 0 || id == Vitality || id == PVE_HERO_VITALITY || ChestsLT::GetChest(id);
        });
        return sum(basket, [measure](const Good& good) { return good.day[measure]; });
    };
    double usual = 0;
    for (const Exchange& exchange : exchanges())
        if (exchange.usual > 0)
            usual += exchange.usual * (kept(exchange.gives) - kept(exchange.takes));
    return usual;
}

// A row of the table in docs/balance.md.
std::array<double, measures.size()> documented(const std::string& who)
{
    const std::string page = engine::readFile(engine::projectFile("docs/balance.md"));
    const std::size_t row = page.find("| " + who + " |");
    REQUIRE_MESSAGE(row != std::string::npos, "docs/balance.md says nothing of ", who);
    // The 4 stands for "| " before the name and " |" behind it. From "| x | 1,200 | 3 |" there
    // remain " 1200   3  " once commas and bars are gone, and the numbers are read in the order of
    // measures. A missing cell stays 0.
    std::string cells = page.substr(row + who.size() + 4, page.find('\n', row) - row - who.size() - 4);
    std::erase(cells, ',');
    std::ranges::replace(cells, '|', ' ');
    std::istringstream numbers{cells};
    std::array<double, measures.size()> found{};
    for (double& number : found)
        numbers >> number;
    return found;
}

}

TEST_CASE("nobody gains by exchanges that can be repeated")
{
    // Gold is the unit of all worths.
    CHECK(goods().at(GOLD).worth == 1);
    for (const auto& entry : goods())
        CHECK_MESSAGE(entry.second.worth > 0, entry.second.name, " is worth nothing");
    for (const Exchange& exchange : exchanges()) {
        if (exchange.perDay != asOneLikes)
            continue;
        const double given = worth(exchange.gives), taken = worth(exchange.takes);
        CHECK_MESSAGE(given <= taken * (1 + rounding), exchange.what, " gives ", told(exchange.gives), " (", given, ") for ", told(exchange.takes),
                      " (", taken, ")");
    }
}

TEST_CASE("nothing that can be repeated beats the shop threefold")
{
    for (const auto& sold : prices()) {
        const Good& good = goods().at(sold.first);
        // A good that costs 300 in the shop must be worth at least 100; less would mean that
        // another repeatable exchange gives it away too cheaply.
        CHECK_MESSAGE(good.worth >= sold.second / 3, good.name, " costs ", sold.second, " in the shop, and somewhere else it comes for ", good.worth);
    }
}

TEST_CASE("a day brings what the balance page says, and at most three times as much to who knows every trick")
{
    const auto usual = documented("an ordinary lord"), most = documented("who knows every trick");
    constexpr double tolerance = 0.1;
    for (std::size_t i = 0; i < measures.size(); ++i) {
        CAPTURE(measures[i].name);
        const double ordinary = usualDay(i), best = mostOfDay(i);
        // The tolerance is a tenth of what was worked out here: for 1000 the page may say 900 to
        // 1100.
        CHECK_MESSAGE(std::abs(ordinary - usual[i]) <= tolerance * ordinary, "an ordinary day brings ", ordinary);
        CHECK_MESSAGE(std::abs(best - most[i]) <= tolerance * best, "the best day brings ", best);
        CHECK(best <= 3 * ordinary);
    }
}

TEST_CASE("neither a throne nor fifty accounts that somebody makes up bring two ordinary days")
{
    constexpr std::size_t resources = 2;
    int seen = 0;
    for (const Exchange& exchange : exchanges())
        if (exchange.isApart) {
            // Only the gains are counted, without what is paid for them, so the bound is on the
            // strict side.
            const double brought = exchange.perDay * sum(exchange.gives, [](const Good& good) { return good.day[resources]; });
            CHECK_MESSAGE(brought < 2 * usualDay(resources), exchange.what, " brings ", brought);
            CHECK(brought > 0);
            ++seen;
        }
    // Makes sure that both cases are still in the list; the loop would pass without a word if they
    // were missing.
    CHECK(seen == 2);
}

// For tools/balance/worth.
TEST_CASE("the exchanges are listed for whoever asks" * doctest::skip(!std::getenv("REALM_EXCHANGES")))
{
    std::ofstream file{std::getenv("REALM_EXCHANGES")};
    const auto list = [&file](const Basket& basket) {
        file << '\t';
        for (const auto& [good, count] : basket)
            file << fmt::format("{}:{} ", good, count);
    };
    for (const Exchange& exchange : exchanges()) {
        // One line for each exchange, cut by tabs: name, number per day, whether it belongs to a
        // day, usual share, then what it takes and what it gives as "good:count" pairs.
        file << fmt::format("{}\t{}\t{}\t{}", exchange.what, exchange.perDay, isOfDay(exchange) ? 1 : 0, exchange.usual);
        list(exchange.takes);
        list(exchange.gives);
        file << '\n';
    }
    CHECK(file.good());
}
