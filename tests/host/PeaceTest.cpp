/*
 * Plays three weeks of a small kingdom and measures how a newcomer fares beside a stronger
 * neighbour. Settlers visit four times a day: each visit sets their city to the level of that day,
 * pays for troops, heals and trains. The neighbour has a week's lead and attacks after each of the
 * newcomer's visits, while a hermit with the newcomer's routine is left alone and serves as the
 * measure. In the end the newcomer's army and moves are judged against the hermit's army and fixed
 * bounds.
 */
#include "TestKingdom.h"

#include "app/logic/troop/BarracksLogic.h"
#include "host/core/Production.h"
#include "proto/TroopPB.pb.h"

#include <array>

using namespace std::chrono_literals;

// War between people who know how to wage it. docs/balance.md tells how newcomers fare in it.
namespace {

// One level for each of 21 days. The neighbour ends on day 13 + 7 = 20, the last entry; a longer
// test needs more entries, or at() throws.
constexpr std::array castleOnDay{10, 12, 12, 13, 13, 13, 13, 14, 14, 15, 15, 15, 16, 16, 16, 17, 17, 17, 18, 18, 18};

// Somebody who comes by four times a day. His city grows as free players' do, and pays for half of what his barracks could
// train; for everything else he gives orders.
struct Settler {
    TestKingdom& kingdom;
    PlayerId id;
    // Needs kingdom and id, so it has to stay below them.
    Tile home = kingdom.city(id);
    int exiled = 0;

    void visit(int day)
    {
        kingdom.on(id, [&](Request& request) {
            for (const int kind : {Build_Cate::Build_Barrack, Build_Cate::Build_Hospital})
                if (BuildingLogic::GetBuildingLevel(HostCity{request}, kind) == 0)
                    city::place(request, kind, 1, 900 + kind % 100);
            // Comes after the placing, so that new barracks and hospitals rise to the day's level
            // too. Whatever is at level 0 stays there.
            request.db().run("UPDATE building SET lv = ? WHERE player = ? AND lv > 0", castleOnDay.at(std::size_t(day)), request.player);
            const double barracks = BuildingLogic::GetMarchSize(HostCity{request}, Build_Cate::Build_Barrack);
            // A size of 1000 brings 100000 food and 12500 of each other resource.
            for (const int resource : production::resources())
                production::add(request, resource, barracks * (resource == objectCateID::FOOD ? 100 : 12.5));
            heal(request);
            train(request);
        });
        // Several moves between two visits count as one. An attacker's own move counts as well, so
        // the number tells of exile only for somebody who doesn't attack.
        exiled += kingdom.city(id) != home;
        home = kingdom.city(id);
    }
    static void heal(const Request& request)
    {
        tutorial::CureTroopPB wish;
        auto& row = *wish.add_troop();
        row.set_key(spearman);
        row.set_value(troops::count(request, spearman, troops::wounded));
        orders::give(request, CMD_TROOP_MODULE, CTS_CURE_TROOP, wish);
    }
    static void train(const Request& request)
    {
        tutorial::TroopProductPB wish;
        auto& row = *wish.add_troop();
        row.set_key(spearman);
        // Asks for as many as can be trained right now, which is why the resources are added
        // first.
        row.set_value(BarracksLogic::GetCanProductMaxSize(HostCity{request}, HostTroops{request}, spearman, {}));
        orders::give(request, CMD_TROOP_MODULE, CTS_REQUEST_TROOP_PRODUCT, wish);
    }

    // With all that he has. Whoever was driven away isn't rid of him.
    int attack(const Settler& other)
    {
        constexpr int near = 12;
        if (distance(home, kingdom.city(other.id)) > near)
            kingdom.on(id, [&](Request& request) {
                tutorial::MoveCityPB wish;
                *wish.mutable_target() = world::freeNear(request, world::cityOf(request.about(other.id)), 1)->point();
                // The move uses up this item, so he gets one just before.
                Goods{request}.change(SpecialItem::SENIOR_PORTIAL, 1);
                orders::give(request, CMD_CITY_MODULE, CTS_MOVE_CITY, wish);
            });
        const std::int64_t most =
            kingdom.ask(id, [](Request& request) { return std::int64_t{BuildingLogic::GetMarchSize(HostCity{request}, Build_Cate::Build_Castle)}; });
        // The castle limits the size of a march, and he can't send more than he has at home.
        return kingdom.march(id, kingdom.city(other.id), std::min(most, kingdom.soldiers(id)));
    }
    // Wounded, healing and hidden soldiers count too, so a lost fight lowers the sum only by those
    // who are gone for good.
    std::int64_t army()
    {
        std::int64_t sum = 0;
        for (const troops::Place place : {troops::home, troops::wounded, troops::healing, troops::hidden})
            sum += kingdom.soldiers(id, place);
        return sum;
    }
};

}

TEST_CASE("a newcomer keeps his place for a week beside a neighbour who is a week older, and his army after it")
{
    constexpr int week = 7;
    TestKingdom kingdom{0};
    kingdom.host->firstCity = FirstCity::New;
    const auto settle = [&](const char* account) {
        return Settler{kingdom, kingdom.ask(0, [&](Request& request) { return accounts::addRole(request, account, 1); })};
    };
    const auto visits = [&](auto visit) {
        // The pauses add up to 24 hours, so one round of visits is one day.
        for (const auto pause : {3h, 5h, 4h, 12h}) {
            visit();
            kingdom.pass(pause, 1h);
        }
    };
    Settler neighbour = settle("neighbour");
    // The neighbour plays days 0 to 6 alone, and goes on with day 7 when the newcomer is on day 0.
    for (int day = 0; day < week; ++day)
        visits([&] { neighbour.visit(day); });
    Settler newcomer = settle("newcomer");
    Settler hermit = settle("hermit");  // whom nobody attacks
    int attacks = 0;
    for (int day = 0; day < 2 * week; ++day) {
        visits([&] {
            neighbour.visit(day + week);
            newcomer.visit(day);
            hermit.visit(day);
            attacks += neighbour.attack(newcomer) == 0;
        });
        // During the first week attacks may not cost a single soldier, so both armies are equal.
        if (day < week)
            REQUIRE(newcomer.army() == hermit.army());
    }
    // Without a single attack the bounds below would prove nothing.
    CHECK(attacks > 0);
    CHECK(newcomer.exiled <= 1);
    // More than a third of the hermit's army has to be left.
    CHECK(newcomer.army() * 3 > hermit.army());
    MESSAGE(attacks, " attacks; driven out ", newcomer.exiled, " times; ", newcomer.army(), " soldiers, the hermit has ", hermit.army());
}
