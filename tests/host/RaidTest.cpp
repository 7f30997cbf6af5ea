/*
 * Checks when lords whom nobody plays attack a player, and what a won or lost fight leaves behind.
 * Most tests move a kingdom's clock to a given hour of the week, prepare the player and ask
 * raids::call for an attack, which shows as a rally against his city. The last two use a plain
 * host with a connected player instead, and leave it to the host to send the lords while time
 * passes. Hours count from Thursday, so the order of steps and the length of each pause decide
 * what the checks see.
 */
#include "TestKingdom.h"

#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/logic/player/People.h"
#include "host/buff/Buffs.h"
#include "host/event/Calendar.h"
#include "host/march/Raids.h"
#include "host/march/Rallies.h"
#include "host/player/People.h"

#include <functional>
#include <map>

using namespace std::chrono_literals;

// Lords whom nobody plays attack players. How their wars go for weeks is played by weeks-tests.
namespace {

constexpr HostTime week = 7 * 24h, thursday = 0h;  // since 1970 began with one

struct Frontier : TestKingdom {
    // The hours of the tests are UTC, so the process's time zone is set to match. Nine days pass
    // because a city founded seven days ago is still spared.
    explicit Frontier(int lords) : TestKingdom(lords)
    {
        ::setenv("TZ", "UTC", 1);
        ::tzset();
        pass(9 * 24h, 6h);
    }
    void until(HostTime timeOfWeek)
    {
        const HostTime now = host->now();
        // Adding a week before the remainder keeps the wait from being negative: from Friday 0:00
        // to Thursday 12:00 it is (12 - 24 + 168) % 168 = 156 hours. If that hour is now, no time
        // passes.
        pass(std::chrono::duration_cast<engine::Duration>((timeOfWeek - now % week + week) % week), 1h);
    }
    bool isAttacked(PlayerId player)
    {
        return ask(player, [](Request& request) { return !rallies::against(request, world::cityOf(request)).empty(); });
    }
    std::vector<int> letters(PlayerId player)
    {
        return ask(player, [](Request& request) {
            std::vector<int> kinds;
            // Oldest first, so back() is the newest letter.
            for (auto row = request.db().query("SELECT kind FROM mail WHERE player = ? ORDER BY id", request.player); row.step();)
                kinds.push_back(row.get<int>(0));
            return kinds;
        });
    }
};

}

TEST_CASE("somebody attacks whoever can take it, and nobody whom something speaks for")
{
    struct Case {
        const char* name;
        HostTime time;
        std::function<void(Request&)> prepare;
        // False unless a case says otherwise, so the cases without a fourth value expect no
        // attack.
        bool isCalled = false;
    };
    constexpr HostTime noon = thursday + 12h;
    const auto nothing = [](Request&) {};
    // Apart from the times, each case changes one thing about a player who would be attacked on
    // Thursday at noon. The times count from Thursday: two days later is Saturday, six are
    // Wednesday.
    const Case cases[]{
        {"a Thursday", noon, nothing, true},
        {"at night", thursday + 3h, nothing},
        {"before the war of kingdoms", thursday + 2 * 24h + 17h + 30min, nothing},
        {"after it", thursday + 2 * 24h + 20h + 1min, nothing, true},
        {"during the war for the throne", thursday + 6 * 24h + 20h + 40min, nothing},
        {"in peace", noon, [](Request& request) { buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 8h); }},
        {"a small castle", noon,
         [](Request& request) { request.db().run("UPDATE building SET lv = 7 WHERE player = ? AND kind % 100 = 0 AND lv > 0", request.player); }},
        {"a young city", noon,
         [](Request& request) { request.db().run("UPDATE player SET founded = ? WHERE id = ?", (request.now - 7 * 24h).count(), request.player); }},
        {"nobody on the wall", noon,
         [](Request& request) {
             // Takes away as many of each troop as are at home, which leaves the wall empty.
             for (const auto& [troop, count] : troops::in(request, troops::home))
                 Goods{request}.change(troop, -static_cast<double>(count));
         }},
        {"a crowd", noon,
         [](Request& request) {
             // Eight more roles that have just logged in, beside the player himself.
             for (int i = 0; i < 8; ++i)
                 request.db().run("UPDATE player SET lastLogin = ? WHERE id = ?", request.now.count(),
                                  accounts::addRole(request, "guest" + std::to_string(i), 1));
             request.db().run("UPDATE player SET lastLogin = ? WHERE id = ?", request.now.count(), request.player);
         }},
    };
    for (const Case& each : cases) {
        CAPTURE(each.name);
        // A new kingdom for each case, so that no attack or buff carries over.
        Frontier frontier{1};
        const PlayerId player = frontier.players.front();
        frontier.until(each.time);
        // Comes after the wait, since peace and the city's age are reckoned from the present time.
        frontier.on(player, each.prepare);
        CHECK(frontier.ask(player, raids::call) == each.isCalled);
        // The answer and the rally have to agree: a refusal may not leave an attack under way.
        CHECK(frontier.isAttacked(player) == each.isCalled);
    }
}

TEST_CASE("who holds his wall has a captain and a chest, and who doesn't has nine tenths of his goods, most of his men and five days of rest")
{
    Frontier frontier{1};
    const PlayerId player = frontier.players.front();
    const auto chests = [&] { return number(frontier.host->db(), "SELECT count(*) FROM chest WHERE player = " + std::to_string(player)); };
    const auto goods = [&] { return frontier.ask(player, [](Request& request) { return production::amount(request, objectCateID::STONE); }); };
    // A quarter of an hour is enough for the attack to arrive and be fought, after which its rally
    // has to be gone.
    const auto fight = [&] {
        REQUIRE(frontier.ask(player, raids::call));
        frontier.pass(15min);
        CHECK_FALSE(frontier.isAttacked(player));
    };
    frontier.until(thursday + 12h);
    const std::int64_t before = chests();
    fight();
    CHECK(chests() == before + 1);
    CHECK(number(frontier.host->db(), "SELECT count(*) FROM prisoner WHERE captor = " + std::to_string(player)) == 1);
    frontier.pass(84h, 1h);

    frontier.on(player, [](Request& request) {
        // Pretends that three raids have been, so that the next one is strong enough to break the
        // wall. The stone makes a loss measurable.
        request.db().run("UPDATE raid SET count = 3 WHERE player = ?", request.player);
        production::add(request, objectCateID::STONE, 5'000'000);
    });
    frontier.until(thursday + 12h);
    const double stock = goods();
    const std::int64_t soldiers = frontier.soldiers(player);
    fight();
    // The fire tells that the wall has fallen; without it the following checks would measure the
    // wrong outcome.
    REQUIRE(number(frontier.host->db(), "SELECT count(*) FROM fire WHERE player = " + std::to_string(player)) == 1);
    CHECK(goods() < stock);
    // With 5000000 in stock at least 4500000 have to be left, though something has to be missing.
    CHECK(goods() >= 0.9 * stock);
    CHECK(frontier.soldiers(player) + frontier.soldiers(player, troops::wounded) > 0.85 * double(soldiers));
    // Four days after the defeat he is still spared, and one day more ends the rest. Both moments
    // lie shortly after noon, so the hour of the day isn't what forbids the first call.
    frontier.pass(4 * 24h, 1h);
    CHECK_FALSE(frontier.ask(player, raids::call));
    frontier.pass(24h, 1h);
    CHECK(frontier.ask(player, raids::call));
}

TEST_CASE("a truce calls the attack off at once")
{
    Frontier frontier{1};
    const PlayerId player = frontier.players.front();
    frontier.until(thursday + 12h);
    REQUIRE(frontier.ask(player, raids::call));
    frontier.on(player, [](Request& request) { buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 8h); });
    // No time has passed since the buff was added, so adding it has to end the rally itself.
    CHECK_FALSE(frontier.isAttacked(player));
    CHECK(frontier.letters(player).back() == MessageType::MAIL_CANCEL_ALLIANCE_DECLARE);
    // Lets the attackers whose rally was dissolved get home before the world is checked.
    frontier.pass(20min);
    checkWorld(frontier);
}

TEST_CASE("each of eight friends is attacked twice a week, and no lord is missing")
{
    Frontier frontier{8};
    // Starts at the week's first hour, so that the 168 calls cover exactly one week.
    frontier.until(thursday);
    std::map<PlayerId, int> attacks;
    for (int hour = 0; hour < 7 * 24; ++hour) {
        // Each player is asked about every hour, and a call that succeeds adds 1. Refused calls
        // add nothing, so the sum is the number of attacks.
        for (const PlayerId player : frontier.players)
            attacks[player] += frontier.ask(player, raids::call);
        frontier.pass(1h, 10min);
    }
    for (const PlayerId player : frontier.players)
        CHECK(attacks[player] == 2);
    checkWorld(frontier);
}

TEST_CASE("nobody comes while a player is away, nor in the first hours after days without him")
{
    TestHost world;
    world.host->lordsAttack = true;
    TestPlayer anna{world, "anna"};
    // Logs in and then tells the listeners of PlayerCame by hand, which in this test isn't left to
    // the login.
    const auto come = [&] {
        REQUIRE(anna.login() == 0);
        world.host->perform(anna.id, [](Request& request) {
            for (const PlayerCame* listener : PlayerCame::all())
                listener->tell(request);
        });
    };
    const auto isAttacked = [&] { return number(world.host->db(), "SELECT count(*) FROM rally") > 0; };
    // Closes the connection first, then turns the host in steps of ten minutes until the given
    // time.
    const auto stayAway = [&](HostTime until) {
        anna.net().close();
        while (world.host->now() < until)
            world.turn(10min);
    };
    // The division drops the part of the week that has passed, so this Monday is 11 to 18 days
    // ahead. That makes the first absence one of many days, the second one of a single day.
    const HostTime monday = (world.host->now() / week + 2) * week + 4 * 24h;
    come();
    stayAway(monday + 10h);
    come();
    world.pass(10min);
    CHECK_FALSE(isAttacked());
    stayAway(monday + 24h + 10h);
    CHECK_FALSE(isAttacked());
    come();
    world.pass(2min);
    // Two minutes are too few even after a short absence. The first subcase adds two more, and
    // then they come.
    CHECK_FALSE(isAttacked());
    SUBCASE("the lords know when he is at home")
    {
        world.pass(2min);
    }
    SUBCASE("his machine sleeps with the game open, and they wait until he is up")
    {
        // One single turn of 40 minutes looks like a machine that slept. The lords don't use that
        // time, and come within four minutes of play after it.
        world.turn(40min);
        CHECK_FALSE(isAttacked());
        world.pass(4min);
    }
    CHECK(isAttacked());
}

TEST_CASE("on Saturdays three lords come over for whoever is at home, and leave when the passes close")
{
    TestHost world;
    world.host->lordsAttack = true;
    TestPlayer anna{world, "anna"};
    // Two weeks on from the start of this week and two days into it, which is 9 to 16 days ahead.
    const HostTime saturday = (world.host->now() / week + 2) * week + 2 * 24h;
    const auto visitors = [&] {
        // Counts ground in the first kingdom held by numbers from 2000000 up, which belong to
        // lords of other kingdoms.
        return number(world.host->db(), "SELECT count(*) FROM ground WHERE kingdom = 1 AND cate = 103 AND player > 1999999");
    };
    REQUIRE(anna.login() == 0);
    anna.net().close();
    while (world.host->now() < saturday + 18h + 10min)
        world.turn(10min);
    REQUIRE(anna.login() == 0);
    world.host->perform(anna.id, [](Request& request) {
        for (const PlayerCame* listener : PlayerCame::all())
            listener->tell(request);
    });
    std::int64_t most = 0;
    // Eleven steps of ten minutes lead from about 18:10 to shortly after 20:00, when the visitors
    // have to be gone. The peak is kept on the way for that reason.
    for (int i = 0; i < 11; ++i) {
        world.pass(10min);
        most = std::max(most, visitors());
    }
    CHECK(most == 3);
    CHECK(visitors() == 0);
    // The newest letter is the one that reports how the visit ended.
    auto row = world.host->db().query("SELECT letter FROM mail WHERE player = ? ORDER BY id DESC LIMIT 1", anna.id);
    REQUIRE(row.step());
    tutorial::Mail letter;
    letter.ParseFromString(row.get<std::string>(0));
    CHECK(letter.words().key() == "text_email_invaders");
    CHECK(letter.words().places(1).text() == "3");
    CHECK(letter.words().places(2).text() == "3");
}
