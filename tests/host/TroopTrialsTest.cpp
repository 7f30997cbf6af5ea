/*
 * Plays the troop trials as a logged-in client: it asks for a battle, waits for the messages that
 * follow and reads result, rewards and comfort from them. Each test starts with a new host and
 * 5000 more spearmen. The number sent decides the outcome: 500 win the first zone, a single one
 * loses it. What was paid is measured by comparing what the player owns before and after.
 */
#include "TestHost.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "host/core/Goods.h"
#include "host/troop/Troops.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/MiracleEventPB.pb.h"
#include "proto/ZoneChapter.pb.h"

#include <doctest/doctest.h>

namespace {

// The chapter has seven zones, 300000 to 300006.
constexpr int firstZone = 300000, lastOfChapter = 300006, spearmen = 80000;

struct TroopTrials {
    TroopTrials()
    {
        REQUIRE(player.login() == 0);
        host.host->perform(player.id, [](Request& request) { Goods{request}.change(spearmen, 5000); });
    }
    double owned(int object) { return host.owned(player.id, object); }
    // Returns 0 if the battle was fought, whether it was won or lost; hasWon tells which.
    int fight(int zone, std::int64_t count, bool isSweep = false)
    {
        tutorial::ArmyPB wish;
        wish.set_zoneid(zone);
        wish.set_issweep(isSweep);
        auto& row = *wish.add_trooplist();
        row.set_troopid(spearmen);
        row.set_count(count);
        // Forgets older messages, so that hasWon and the tests find just those of this battle.
        player.heard.clear();
        const int err = player.ask<tutorial::ArmyPB>(CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONE_BATTLE, wish).err();
        // The zone data come after an accepted battle without being asked for. Waiting for them
        // makes sure that the messages sent before them have been heard. After a refusal nothing
        // would come, so nothing is waited for.
        if (!err)
            player.waitFor(answerOf(CTS_REQUEST_ZONEDATA));
        return err;
    }
    bool hasWon() { return player.all<tutorial::Mail>(STC_SEND_ZONEBATTLE_RESULT).at(0).battleresult().win(); }

    // The host stands before the player because members are built in this order and the player
    // needs it.
    TestHost host;
    TestPlayer player{host, "anna"};
};

}

TEST_CASE("a troop trial costs stamina but no soldier, pays once for all and opens the next")
{
    TroopTrials game;
    const double stamina = game.owned(objectCateID::Vitality), soldiers = game.owned(spearmen), food = game.owned(357);
    CHECK(game.fight(firstZone + 1, 100) == ErrDefine::Err_Zone_Closed);
    // A zone can't be swept before it was won once. The same order passes at the end of the test.
    CHECK(game.fight(firstZone, 100, true) == ErrDefine::Err_Zone_Closed);
    CHECK(game.fight(firstZone, 1'000'000) == ErrDefine::Err_NoEnough_Troop);
    REQUIRE(game.fight(firstZone, 500) == 0);
    CHECK(game.hasWon());
    CHECK(game.owned(objectCateID::Vitality) == stamina - 2);
    CHECK(game.owned(spearmen) == soldiers);
    CHECK(game.owned(357) >= food + 1000);
    CHECK(game.fight(firstZone + 1, 500) == 0);
    CHECK(game.fight(firstZone, 500, true) == 0);
    CHECK(game.hasWon());
}

TEST_CASE("who stays overnight has all his stamina in the morning")
{
    TroopTrials game;
    // What he has before the first battle counts as full: a day later he must have just that
    // again, no less and no more.
    const double full = game.owned(objectCateID::Vitality);
    REQUIRE(game.fight(firstZone, 500) == 0);
    REQUIRE(game.owned(objectCateID::Vitality) < full);
    game.host.pass(std::chrono::hours{24});
    game.player.send(CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONEDATA, tutorial::SingleDataPB{});
    game.player.waitFor(answerOf(CTS_REQUEST_ZONEDATA));
    CHECK(game.owned(objectCateID::Vitality) == full);
}

TEST_CASE("a chest at the end of a chapter is opened once")
{
    TroopTrials game;
    tutorial::SingleDataPB wish;
    wish.set_key(310000);
    wish.set_value(lastOfChapter);
    // Returns the gold that the attempt brought. A refusal isn't looked at; it shows as 0.
    const auto open = [&] {
        const double gold = game.owned(objectCateID::GOLD);
        game.player.ask<tutorial::SingleDataPB>(CMD_GAME_ZONEBATTLE, CTS_CLAIM_CHAPTER_REWARD, wish);
        return game.owned(objectCateID::GOLD) - gold;
    };
    CHECK(open() == 0);
    // No soldiers are lost in the trials, so 3000 of them can fight all seven. A zone opens when
    // the one before it is won, so a defeat on the way would make the next fight fail; the last
    // zone is checked by hasWon.
    for (int zone = firstZone; zone <= lastOfChapter; ++zone)
        REQUIRE(game.fight(zone, 3000) == 0);
    REQUIRE(game.hasWon());
    CHECK(open() == 30);
    CHECK(open() == 0);
}

TEST_CASE("whoever loses is comforted three times a day")
{
    TroopTrials game;
    // The rounds 0, 1 and 2 are comforted and round 3 isn't. Each check compares two truths, so it
    // also fails if the fourth defeat is paid.
    for (int lost = 0; lost < 4; ++lost) {
        REQUIRE(game.fight(firstZone, 1) == 0);
        REQUIRE(!game.hasWon());
        const auto told = game.player.all<tutorial::PVPLostPB>(STC_SYN_LOSTREWARD);
        REQUIRE(told.size() == 1);  // the game waits for it, also when there is nothing left
        const double silver = game.owned(341);
        const auto answer = game.player.ask<tutorial::PVPLostPB>(CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD, tutorial::PVPLostPB{});
        CHECK((answer.err() == 0) == (lost < 3));
        CHECK(told[0].reward().empty() == (lost == 3));
        CHECK((game.owned(341) >= silver + 1500) == (lost < 3));
    }
}

TEST_CASE("comfort that was left lying comes with the next defeat, all at once")
{
    TroopTrials game;
    for (int lost = 0; lost < 2; ++lost)
        REQUIRE(game.fight(firstZone, 1) == 0);
    const auto told = game.player.all<tutorial::PVPLostPB>(STC_SYN_LOSTREWARD);
    REQUIRE_FALSE(told.empty());
    // The limit counts from 0.
    CHECK(told.back().limit() == 1);  // the second of the day
    const double silver = game.owned(341);
    const auto fetch = [&] { return game.player.ask<tutorial::PVPLostPB>(CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD, tutorial::PVPLostPB{}); };
    // One request brings 1500 for the first defeat and 3000 for the second. The answer then has no
    // further reward to show, and asking again is an error.
    CHECK(fetch().reward().empty());
    CHECK(game.owned(341) == doctest::Approx(silver + 1500 + 3000));
    CHECK(fetch().err() != 0);
}
