/*
 * Follows what protects a city and what harms it: the bunker, the army on the wall, fire and
 * prosperity, the peace banner, and captured heroes with their ransom. Orders go through the
 * client's packets, while attacks are replaced by direct calls such as wall::burn and
 * prison::capture inside a request. turn() then lets the effects run, and the cases compare gold,
 * troops, prosperity or a hero's state before and after.
 */
#include "TestCity.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/city/Prison.h"
#include "host/city/Wall.h"
#include "host/core/Additions.h"
#include "host/hero/Heroes.h"
#include "host/player/People.h"
#include "host/troop/Troops.h"
#include "host/world/World.h"
#include "proto/ArmyPB.pb.h"
#include "proto/BuffPB.pb.h"
#include "proto/NotityDataPB.pb.h"
#include "proto/PrisonPB.pb.h"
#include "proto/SingleDataPB.pb.h"

using namespace std::chrono_literals;

namespace {

constexpr int spearman = 80000;

// Builds a bunker order with a single row of troops. length is the index of a bunker time and not
// a number of hours.
tutorial::BunkerDataPB hide(int length, int count, int object = spearman)
{
    tutorial::BunkerDataPB wish;
    wish.set_timeindex(length);
    auto* troop = wish.add_trooplist();
    troop->set_key(object);
    troop->set_value(count);
    return wish;
}

} // namespace

TEST_CASE("troops hide in the bunker for as long as was paid, or until they are called")
{
    TestCity city;
    const auto protect = [&](const tutorial::BunkerDataPB& wish) {
        return city.player.ask<tutorial::BunkerDataPB>(CMD_CITY_MODULE, CTS_REQUEST_PROTECT_TROOP, wish).err();
    };
    const auto state = [&] { return city.player.ask<tutorial::BunkerDataPB>(CMD_CITY_MODULE, CTS_GET_PROTECT_TROOP, tutorial::BunkerDataPB{}); };
    const double all = city.owned(spearman);
    const double gold = city.owned(objectCateID::GOLD);
    CHECK(state().err() == ErrDefine::Err_No_Protect_Queue);
    CHECK(protect(hide(4, 10)) == ErrDefine::Err_No_Timeval);
    CHECK(protect(hide(2, 0)) == ErrDefine::Err_TroopEmpty);
    CHECK(protect(hide(2, 1'000'000)) == ErrDefine::Err_NoEnough_Troop);
    // Gold is an object that the player owns but no troop, so the answer is the same as for troops
    // that are missing.
    CHECK(protect(hide(2, 1, objectCateID::GOLD)) == ErrDefine::Err_NoEnough_Troop);
    CHECK(protect(hide(1, 10)) == ErrDefine::Err_Resource);
    REQUIRE(protect(hide(2, 100)) == 0);
    CHECK(protect(hide(2, 100)) == ErrDefine::Err_Protect_Queue_Is_Full);
    // Hidden troops leave the count of those at home and are counted under troops::hidden, so none
    // are lost or doubled.
    CHECK(city.owned(spearman) == all - 100);
    CHECK(city.owned(objectCateID::GOLD) < gold);
    const auto hidden = [&] { return city.ask([](Request& request) { return troops::count(request, spearman, troops::hidden); }); };
    CHECK(hidden() == 100);
    const auto running = state();
    CHECK(running.timeinfo().remaining() > 0);

    SUBCASE("after their time")
    {
        // One second beyond the remaining time, so that the end lies safely in the past.
        city.turn(std::chrono::seconds{running.timeinfo().remaining()} + 1s);
    }
    SUBCASE("or when they are called")
    {
        // The bunker's time is an ordinary timer, so the general cancel order calls the troops
        // back.
        CHECK(city.player.ask<tutorial::TimeInfoPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL, running.timeinfo()).err() == 0);
    }
    CHECK(hidden() == 0);
    CHECK(city.owned(spearman) == all);
}

TEST_CASE("the army on the wall is kept as it was arranged, within the wall's places")
{
    TestCity city;
    const auto arrange = [&](int troop, int count) {
        tutorial::ArmySaveConfigPB wish;
        wish.set_index(1);
        auto* row = wish.add_trooplist();
        row->set_troopid(troop);
        row->set_count(count);
        return city.player.ask<tutorial::ArmySaveConfigPB>(CMD_CITY_MODULE, CTS_DEFEND_ARMY_CONFIG, wish);
    };
    CHECK(arrange(spearman, 300).err() == 0);
    // Asking for more than there are is an error, but the answer still brings the arrangement that
    // stands, so the client can show it.
    const auto refused = arrange(spearman, 100'000'000);
    CHECK(refused.err() == ErrDefine::Err_NoEnough_Troop);
    REQUIRE(refused.trooplist_size() == 1);  // whoever was at home and left out stays off the wall
    CHECK(refused.trooplist(0).troopid() == spearman);
    CHECK(refused.trooplist(0).count() == 300);

    city.give(spearman, 1e6);
    // With a million more at home the numbers suffice, and now the wall's places are the limit.
    CHECK(arrange(spearman, 1'000'000).err() == ErrDefine::Err_Troop_OverSize);
    const auto kept = city.ask([](Request& request) { return city::record(request); }).cityposition();
    REQUIRE(kept.inconfig_size() == 1);
    // Neither of the two refused orders has touched the arrangement that was stored first.
    CHECK(kept.inconfig(0).config(0).count() == 300);

    // Whoever posts the strongest has others behind them, who take the places of the fallen.
    constexpr int best = 84003;
    const int places = 18'000;
    // 54,000 for 18,000 places: two thirds stay behind as a reserve at the time of posting.
    city.give(best, 3 * places);
    REQUIRE(arrange(best, places).err() == 0);
    // Brings the strongest down to a single one, whatever the number was.
    city.give(best, 1 - city.owned(best));
    const auto now = arrange(best, 1'000'000);
    // That one soldier can't fill the places, so weaker troops must stand in the list behind him.
    REQUIRE(now.trooplist_size() > 1);
    CHECK(now.trooplist(0).count() == 1);
}

TEST_CASE("one fire drives nobody out of his place, and whom the next ones drive out leaves the flames behind")
{
    TestCity city;
    const auto home = [&] { return city.ask([](Request& request) { return world::cityOf(request); }); };
    const auto burn = [&](int enemies) {
        city.ask([&](Request& request) {
            for (int i = 0; i < enemies; ++i)
                wall::burn(request);
            return 0;
        });
        // One minute more than the half hour that a fire lasts, so it has gone out when the checks
        // run.
        city.turn(31min);
    };
    const Tile first = home();
    REQUIRE(city.owned(objectCateID::CITY_BOOM) == 100);
    burn(1);
    // One enemy's fire costs 30 in its half hour, from 100 to 70.
    CHECK(city.owned(objectCateID::CITY_BOOM) == 70);
    CHECK(home() == first);
    burn(2);
    // The second round takes 30 again, from 70 to 40, although two enemies lit it: the city moved
    // away and didn't burn on to the end.
    CHECK(city.owned(objectCateID::CITY_BOOM) == 40);
    CHECK_FALSE(home() == first);
}

TEST_CASE("whoever looks at a city sees its peace banner go up and down")
{
    TestCity city;
    TestPlayer berta{city, "berta"};
    REQUIRE(berta.login() == 0);
    city.host->perform(city.player.id, [&](Request& request) {
        const Tile home = world::cityOf(request);
        // Makes berta a watcher of the city's tile without opening the map as a client.
        request.db().run("INSERT OR REPLACE INTO map_view (player, kingdom, x, y) VALUES (?, ?, ?, ?)", berta.id, home.kingdom, home.x, home.y);
        buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 1h);
    });
    // Needs a turn, so that the host can push the change. The last push counts, since earlier ones
    // may still show the old state of the banner.
    const auto isSafe = [&](TestPlayer& watcher) {
        city.turn();
        watcher.listen();
        const auto seen = watcher.all<tutorial::NotityCityListPB>(STC_NOTITY_CITYDATA);
        return !seen.empty() && seen.back().listdata(0).warfree() > 0;
    };
    CHECK(isSafe(berta));
    CHECK(isSafe(city.player));
    // The answer comes under the action of the buff list and not under that of the question, so it
    // has to be named.
    city.player.ask<tutorial::BuffPropertyListPB>(
        CMD_BUFF_MODULE, CTS_DEL_FREEWAR, tutorial::SingleDataPB{}, answerOf(CTS_REQUEST_BUFF_PROPERTY_LIST));
    CHECK_FALSE(isSafe(berta));
    CHECK_FALSE(isSafe(city.player));
}

TEST_CASE("a burning city does worse and worse, until somebody pays for water and masons")
{
    TestCity city;
    const double most = BuildLT::GetBoomSize(Build_Cate::Build_Wall, 9);
    city.ask([&](Request& request) {
        // Changing by the difference sets prosperity to exactly 90, whatever it was before.
        Goods{request}.change(objectCateID::CITY_BOOM, 90 - wall::prosperity(request));
        for (int i = 0; i < 3; ++i)
            wall::burn(request);  // three enemies, one after the other
        return 0;
    });
    const auto prosperity = [&] { return city.owned(objectCateID::CITY_BOOM); };
    const auto farms = [&] { return city.ask([](Request& request) { return additionPercentage(request, PropertyAdditionID::FoodProduction); }); };
    const auto order = [&](int question) {
        return city.player.ask<tutorial::SingleDataPB>(CMD_CITY_MODULE, question, tutorial::SingleDataPB{}).err();
    };
    const double well = farms();
    city.turn(10min);
    // Three enemies at one point a minute each take 30 in ten minutes, from 90 to 60. At that
    // level the farms lose 0.1 of their bonus.
    CHECK(prosperity() == 60);
    CHECK(farms() == doctest::Approx(well - 0.1));

    const double gold = city.owned(objectCateID::GOLD);
    CHECK(order(CTS_CITY_OUTFIRE) == 0);
    CHECK(city.owned(objectCateID::GOLD) == gold - 50);
    city.turn(10min);
    // Another ten minutes cost nothing, so the 50 gold have put the fire out.
    CHECK(prosperity() == 60);

    CHECK(order(CTS_WALL_REINFROCE) == 0);
    CHECK(order(CTS_WALL_REINFROCE) == ErrDefine::Err_Building_State);
    // Mending adds 10 and can't be repeated at once.
    CHECK(prosperity() == 70);
    CHECK(order(CTS_BOOM_TO_MAX) == 0);
    CHECK(prosperity() == most);
    // 50 for the water and 20 for each point from 70 up to the most. The mending isn't in the sum,
    // so it was free.
    CHECK(city.owned(objectCateID::GOLD) == gold - 50 - (most - 70) * 20);
}

TEST_CASE("a fire that a second enemy has stirred up goes out in time, and prosperity comes back")
{
    TestCity city;
    const auto burn = [](Request& request) {
        Goods{request}.change(objectCateID::CITY_BOOM, 110 - wall::prosperity(request));  // or they leave
        wall::burn(request);
        return 0;
    };
    const auto burns = [&] { return city.ask([](Request& request) { return city::record(request); }).mapblock().blockstate() == BlockState::Fired; };
    city.ask(burn);
    city.turn(90s);
    city.ask(burn);
    city.turn(29min);
    // 30 minutes and 30 seconds after the first fire it still burns, as the second enemy has
    // started its half hour anew.
    CHECK(burns());
    city.turn(61s);
    // 29 minutes and 61 seconds after the second fire its half hour is over by one second.
    CHECK_FALSE(burns());
    const double left = city.owned(objectCateID::CITY_BOOM);
    city.turn(10h);
    CHECK(city.owned(objectCateID::CITY_BOOM) > left + 5);
}

TEST_CASE("a lord whom nobody plays pays for his hero")
{
    TestCity city;
    tutorial::BlackailHeroPB wish;
    const PlayerId lord = city.ask([&](Request& request) {
        const auto lords = people::lordsOf(1);
        // Looks for a lord whose castle is high enough to lose heroes. The result is used without
        // a check, so the first kingdom must have one.
        const PlayerId lord = *std::ranges::find_if(lords, [](PlayerId each) { return people::castleOf(each, 0) >= CastleLevel::losesHeroes; });
        // Comes before his heroes are asked for, as front() needs at least one to be there.
        people::meet(request, lord);
        const ObjectId hero = heroes::all(request.as(lord)).front().id;
        REQUIRE(prison::capture(request, lord, hero));
        wish.set_index(1);
        setObjectId(wish.mutable_heroid(), hero);
        return lord;
    });
    const double before = city.owned(objectCateID::GOLD);
    CHECK(city.player.ask<tutorial::BlackailHeroPB>(CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, wish).err() == 0);
    // Nobody plays the lord, so the host has to decide for him; two hours are enough for the gold
    // to arrive.
    city.turn(2h);
    const double paid = city.owned(objectCateID::GOLD);
    CHECK(paid > before);
    CHECK(city.ask(lord, [](Request& request) { return heroes::all(request).front().state(); }) == HeroState::Idle);

    // He has no more until a week later.
    REQUIRE(city.ask([&](Request& request) { return prison::capture(request, lord, toObjectId(wish.heroid())); }));
    wish.set_index(2);
    CHECK(city.player.ask<tutorial::BlackailHeroPB>(CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, wish).err() == 0);
    city.turn(2h);
    // The second demand is accepted like the first, but his purse is empty and no gold comes.
    CHECK(city.owned(objectCateID::GOLD) == paid);
}

TEST_CASE("a captured hero goes free in time, for gold, or never")
{
    TestCity city;
    TestPlayer bert{city, "bert"};
    REQUIRE(bert.login() == 0);
    const ObjectId hero = city.ask(bert.id, [](Request& request) { return heroes::all(request).front().id; });
    REQUIRE(city.ask([&](Request& request) { return prison::capture(request, bert.id, hero); }));
    const auto his = [&] { return city.ask(bert.id, [&](Request& request) { return *heroes::find(request, hero); }); };
    CHECK(his().state() == HeroState::BeCaptured);
    // A hero who already sits in a prison can't be captured a second time.
    CHECK_FALSE(city.ask([&](Request& request) { return prison::capture(request, bert.id, hero); }));
    // Bert's own prison isn't open yet, so nobody sits there.
    city.host->db().run("UPDATE building SET state = ? WHERE player = ? AND kind = ?", int{BlockState::BuildingLock}, bert.id,
                        Build_Cate::Build_Prison);
    const ObjectId own = city.ask([](Request& request) { return heroes::all(request).front().id; });
    // Capture depends on the captor's prison: while it's locked, the call fails and the hero stays
    // with his owner.
    CHECK_FALSE(city.ask(bert.id, [&](Request& request) { return prison::capture(request, city.player.id, own); }));

    SUBCASE("he waits")
    {
        city.turn(26h);
        CHECK(his().state() == HeroState::Idle);
    }
    SUBCASE("his owner pays")
    {
        tutorial::BlackailHeroPB wish;
        wish.set_index(1);
        setObjectId(wish.mutable_heroid(), hero);
        const auto pay = [&] { return bert.ask<tutorial::BlackailHeroPB>(CMD_HERO_MODULE, CTS_PAYRANSOM, wish).err(); };
        // No price has been named yet, so there is nothing to pay.
        CHECK(pay() == ErrDefine::Err_Not_Hero);
        CHECK(city.player.ask<tutorial::BlackailHeroPB>(CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, wish).err() == 0);
        CHECK(pay() == ErrDefine::Err_Not_Hero);  // he pays the price that he has seen
        // The price is read from the hero, where the demand has written it.
        wish.set_money(his().base().blackmailmoney());
        const double rich = city.owned(objectCateID::GOLD);
        const double poor = city.owned(bert.id, objectCateID::GOLD);
        CHECK(pay() == 0);
        CHECK(his().state() == HeroState::Idle);
        CHECK(city.owned(objectCateID::GOLD) > rich);
        // What the captor gains is exactly what the owner loses; nothing is kept back on the way.
        CHECK(city.owned(objectCateID::GOLD) - rich == poor - city.owned(bert.id, objectCateID::GOLD));
    }
    SUBCASE("a small castle may not execute him")
    {
        tutorial::PrisonRequestPB wish;
        wish.set_index(1);
        // Only the execution is refused. Letting the same captive go works at once, which shows
        // that the index was right.
        CHECK(city.player.ask<tutorial::PrisonRequestPB>(CMD_CITY_MODULE, CTS_EXECUTED_HERO, wish).err() != 0);
        CHECK(city.player.ask<tutorial::PrisonRequestPB>(CMD_CITY_MODULE, CTS_RELEASE_HERO, wish).err() == 0);
        CHECK(his().state() == HeroState::Idle);
    }
}
