/*
 * Plays the war for the throne on a simulated host: orders go in as a player would give them, the
 * clock is moved by hand, and the tests read back who holds a site, who is king and what mail was
 * written. Tests with several lords build a ThroneWar, go to the beginning with untilWar, send
 * armies and let minutes pass until these have arrived. The later ones start from TestKingdom{0}
 * with a single player who logs in. The code that an expedition returns says whether the army may
 * go; how it fares shows after time has passed.
 */
#include "TestKingdom.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/logic/player/People.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/core/Production.h"
#include "host/event/Calendar.h"
#include "host/march/Rallies.h"
#include "host/rank/Rankings.h"
#include "host/throne/Sites.h"
#include "host/throne/Throne.h"
#include "proto/AllianceThroneWarPB.pb.h"

#include <doctest/doctest.h>

#include <random>

using namespace std::chrono_literals;

namespace {

constexpr int south = Thorne::SouthBarrack;

// Six players, each with 60'000 more soldiers of kind 83000, silver for their needs and a castle
// that is set to level 30 directly in the database. Unless a file is named, that database lives in
// memory and ends with the test.
struct ThroneWar : TestKingdom {
    explicit ThroneWar(std::filesystem::path file = ":memory:") : TestKingdom(6, std::move(file))
    {
        ally();
        for (const PlayerId player : players)
            on(player, [](Request& request) {
                Goods goods{request};
                goods.change(83000, 60'000);
                goods.change(objectCateID::SILVER, 500'000);
                request.db().run("UPDATE building SET lv = 30 WHERE player = ? AND kind = ?", request.player, Build_Cate::Build_Castle);
            });
    }
    // The id must be a BlockID of L_Throne(), because the row is read as soon as it is found.
    Tile site(int id)
    {
        const auto row = std::ranges::find(L_Throne(), id, &ThroneSite::BlockID);
        return {1, row->x, row->y};
    }
    void untilWar()
    {
        // Asks how far away the next season is and passes that time and a second more, so that the
        // clock stands inside the war and not on its edge. Called again after a war, it leads to
        // the following one.
        const HostTime begin = ask(players[0], [](Request& request) { return calendar::next(Season::Throne, request.now)->begin - request.now; });
        pass(begin + 1s, 1h);
    }
    // Returns the order's error, 0 if the army may set out. March and fight take game time, so
    // callers let minutes pass before they look at the site.
    int send(PlayerId player, int id, std::int64_t count = 20'000)
    {
        tutorial::ArmyPB wish;
        *wish.mutable_targetpos() = site(id).point();
        wish.set_cate(BattleQueue_Cate::BattleQueue_Battle);
        wish.add_trooplist()->set_troopid(83000);
        wish.mutable_trooplist(0)->set_count(count);
        return ask(player, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish); });
    }
    tutorial::ThroneBlockPB state(int id)
    {
        // The range goes from the site to itself, so the front block is the one that was asked
        // for.
        return ask(players[0], [&](Request& request) { return world::blocks(request, {site(id), site(id)}).front().thronedata(); });
    }
    // For orders other than a plain expedition: the caller fills the message and names its group
    // and action.
    template <class Pb>
    int order(PlayerId player, int group, int action, const Pb& wish)
    {
        return ask(player, [&](Request& request) { return orders::give(request, group, action, wish); });
    }
};

}

// Players 0 and 3 stand against 1 and 4; 2 and 5 look on.
TEST_CASE("a war for the throne is fought to its end, and its king gives titles and takes taxes")
{
    ThroneWar war;
    const PlayerId attacker = war.players[0], companion = war.players[3], rival = war.players[1], bystander = war.players[2];
    // Before the season begins, the throne is no target yet.
    CHECK(war.send(attacker, Thorne::Throne) == ErrDefine::Err_March_Target);
    war.untilWar();
    CHECK(war.state(Thorne::Throne).status() == ThroneState::ThroneState_ActivityStart);
    CHECK(war.state(Thorne::Throne).occupant() == 0);

    // The guards fall, and the site brings honour by the minute.
    REQUIRE(war.send(attacker, south) == 0);
    // A quarter of an hour is enough for the way and the fight. If the site isn't taken by then,
    // REQUIRE ends the test, since all that follows builds on it.
    war.pass(15min);
    REQUIRE(war.state(south).occupant() == 1);
    CHECK(war.state(south).thronearmydata_size() == 1);
    const std::int64_t honour = war.state(south).occupanthonor();
    war.pass(1min);
    // A minute of holding brings 6. The sum is compared with an earlier reading, because how long
    // the site was held within the first quarter of an hour isn't known here.
    CHECK(war.state(south).occupanthonor() == honour + 6);

    // A friend joins, both are driven out, and the way back is open.
    REQUIRE(war.send(companion, south, 10) == 0);
    war.pass(15min);
    CHECK(war.state(south).thronearmydata_size() == 2);
    // This makes 260'000 men for the rival, of whom he sends 60'000 against the 20'010 at most who
    // stand in the barracks.
    war.on(rival, [](Request& request) { Goods{request}.change(83000, 200'000); });
    REQUIRE(war.send(rival, south, 60'000) == 0);
    war.pass(15min);
    CHECK(war.state(south).occupant() == 2);
    CHECK(war.armies(companion).front().stand == Stand::Marching);

    // From the barracks to the throne, without coming home.
    tutorial::ThroneDataPB move;
    move.set_throneid(south);
    move.set_otherthroneid(Thorne::Throne);
    // The rival has sent out one army, so the front one is that which holds the barracks.
    move.add_thronearmydata()->set_armyid(war.armies(rival).front().id);
    // To the attacker, an army of somebody else counts as gone: knowing its id doesn't let him
    // move it.
    CHECK(war.order(attacker, CMD_WORLD_MAP_MODULE, CTS_MOVE_TO_OTHER_THRONE, move) == ErrDefine::Err_March_Gone);
    REQUIRE(war.order(rival, CMD_WORLD_MAP_MODULE, CTS_MOVE_TO_OTHER_THRONE, move) == 0);
    // The barracks are free as soon as the army sets out, before any time has passed.
    CHECK(war.state(south).occupant() == 0);
    war.pass(2min);
    REQUIRE(war.state(Thorne::Throne).occupant() == 2);

    // So far 15 + 1 + 15 + 15 + 2 = 48 minutes of the war are over. Twenty more bring the clock to
    // 68, past its hour, and whoever holds the throne at the end is king.
    war.pass(20min);
    CHECK(war.state(Thorne::Throne).status() == ThroneState::ThroneState_ActivityNotStart);
    REQUIRE(war.state(Thorne::Throne).occupantkingid() == rival);
    CHECK(war.state(south).occupantkingid() == 0);
    CHECK(war.ask(rival, [](Request& request) { return rankings::rankOf(request, RankingListType::RL_THRONE_WAR_KILLS_PID); }) == 1);
    war.pass(20min);
    CHECK(war.armies(rival).empty());

    tutorial::AllianceThroneWarPB title;
    title.set_playerid(bystander);
    title.set_titleid(901);
    // The attacker holds no throne, so he has no titles to give.
    CHECK(war.order(attacker, CMD_THRONE_WAR_PLAYER_MODULE, CTS_CONFER_THRONE_WAR_TITLE, title) != 0);
    // Reads the value anew at each call: it is compared before the title, with it, and once more
    // when the next war has begun.
    const auto strength = [&] {
        return war.ask(bystander, [](Request& request) { return additionPercentage(request, PropertyAdditionID::TroopAttack); });
    };
    const double before = strength();
    REQUIRE(war.order(rival, CMD_THRONE_WAR_PLAYER_MODULE, CTS_CONFER_THRONE_WAR_TITLE, title) == 0);
    // The title adds 0.08 to the share itself: 0.10 would become 0.18, not 0.108.
    CHECK(strength() == doctest::Approx(before + 0.08));
    // The same title can't be given to the same player again while he bears it.
    CHECK(war.order(rival, CMD_THRONE_WAR_PLAYER_MODULE, CTS_CONFER_THRONE_WAR_TITLE, title) != 0);

    const auto wood = [&] { return war.ask(bystander, [](Request& request) { return production::amount(request, objectCateID::WOOD); }); };
    const double stock = wood();
    CHECK(war.order(rival, CMD_THRONE_WAR_PLAYER_MODULE, CTS_THRONE_WAR_TAX, title) == 0);
    // The tax takes a twentieth: of 1000 wood 950 are left. The tolerance is relative, a
    // thousandth of the amount.
    CHECK(wood() == doctest::Approx(stock * 0.95).epsilon(0.001));
    // Player 4 is on the king's own side, and friends pay no tax.
    title.set_playerid(war.players[4]);
    CHECK(war.order(rival, CMD_THRONE_WAR_PLAYER_MODULE, CTS_THRONE_WAR_TAX, title) == ErrDefine::Err_March_Friend);

    // A week later everything begins anew.
    war.untilWar();
    // The crown is gone as soon as the new war begins, before anybody has fought, and the
    // bystander's title has ended with it.
    CHECK(war.state(Thorne::Throne).occupantkingid() == 0);
    CHECK(strength() == doctest::Approx(before));
}

TEST_CASE("where nobody plays an alliance's leader, the player who holds its throne is king")
{
    ThroneWar war;
    const PlayerId player = war.players[0];
    war.on(player, [](Request& request) {
        // Takes him out of the alliance that the fixture gave him and puts him into one whose
        // leader isn't played by anybody.
        request.db().run("UPDATE alliance_member SET aid = ? WHERE player = ?", people::playersOfServer + people::firstAlliance + 1, request.player);
    });
    war.untilWar();
    REQUIRE(war.send(player, Thorne::Throne, 30'000) == 0);
    war.pass(15min);
    // He is king after 15 minutes, while the war is still on, and remains so an hour later, when
    // it has ended.
    CHECK(war.state(Thorne::Throne).occupantkingid() == player);
    war.pass(1h);
    CHECK(war.state(Thorne::Throne).occupantkingid() == player);
}

TEST_CASE("a beaten guardian rests, and half of the guards behind him have no heart")
{
    ThroneWar war;
    war.untilWar();
    // Counts the guards as scouting reports them. The report isn't returned but queued in the
    // turn, so it is read from the last message there, within the same request that gave the
    // order.
    const auto guards = [&] {
        tutorial::ThroneDataPB wish;
        wish.set_throneid(south);
        return war.ask(war.players[0], [&](Request& request) {
            REQUIRE(orders::give(request, CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_THRONE_ARMY_INFO, wish) == 0);
            tutorial::ThroneDataPB found;
            request.turn().messages.back().second.ReadPb(found);
            std::int64_t sum = 0;
            for (const auto& row : found.npctrooplsit())
                sum += row.count();
            return sum;
        });
    };
    const std::int64_t all = guards();
    REQUIRE(all > 0);
    tutorial::ArmyPB wish;
    const GuardianRow& guardian = L_Guardian().front();
    *wish.mutable_targetpos() = Tile{1, guardian.x, guardian.y}.point();
    wish.set_cate(BattleQueue_Cate::BattleQueue_Battle);
    wish.add_trooplist()->set_troopid(83000);
    wish.mutable_trooplist(0)->set_count(20'000);
    REQUIRE(war.order(war.players[0], CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish) == 0);
    war.pass(12min);
    // Twelve minutes are enough to reach the guardian and beat him. The expected half is rounded
    // down: of 1001 guards it would be 500.
    CHECK(guards() == all / 2);
    // While he rests he can't be attacked, not even by a player who hasn't fought him yet.
    CHECK(war.order(war.players[1], CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish) == ErrDefine::Err_March_Target);
    // This makes 27 minutes since the army set out; by then his rest is over and the guards count
    // in full again.
    war.pass(15min);
    CHECK(guards() == all);
}

TEST_CASE("ten single men keep no army out of a site that their friends hold")
{
    ThroneWar war;
    // One alliance for all six, so that whoever comes to the site comes as a friend.
    war.host->db().run("UPDATE alliance_member SET aid = 1");
    war.untilWar();
    REQUIRE(war.send(war.players[0], south) == 0);
    war.pass(15min);
    // The nine go out from players 1, 2, 3, 4, 1, 2, 3, 4 and 1. Player 5 is spared for the real
    // army below.
    for (std::size_t i = 0; i < 9; ++i)
        REQUIRE(war.send(war.players[1 + i % 4], south, 1) == 0);
    war.pass(15min);
    const auto sizes = [&] {
        return war.ask(war.players[0], [&](Request& request) {
            // Equal sizes must be counted one by one: a plain set would keep a single 1 for all
            // nine men.
            std::multiset<std::int64_t> found;
            for (const Army& army : marches::standingOn(request, war.site(south)))
                found.insert(marches::people(request, army));
            return found;
        });
    };
    REQUIRE(sizes().size() == 10);
    REQUIRE(war.send(war.players[5], south, 9000) == 0);
    war.pass(15min);
    CHECK(sizes().size() == 10);
    // The site still has ten armies, but eight single men instead of nine: the 9000 took the place
    // of one of them.
    CHECK(sizes().count(1) == 8);
    checkWorld(war);
}

TEST_CASE("an hour of any orders around the throne loses nobody, and at its end everybody goes home")
{
    ThroneWar war;
    war.untilWar();
    war.host->db().run("DELETE FROM throne_guard WHERE site != ?", int{Thorne::Throne});  // so that the lords meet each other
    // A fixed seed gives the same orders in each run, so a failure can be repeated.
    std::mt19937 random{21};
    // Gives 0 to count - 1. The count must not be 0, which is why the cases below look for an
    // empty list of armies first.
    const auto upTo = [&](std::size_t count) { return random() % count; };
    for (int i = 0; i < 500; ++i) {
        const PlayerId player = war.players[upTo(war.players.size())];
        const auto armies = war.armies(player);
        const int site = L_Throne()[upTo(5)].BlockID;
        // Half of the steps send an army, a sixth moves one to another site and a sixth calls one
        // back. The last sixth changes a player's alliance one time in five, about 17 times in 500
        // steps. Refusals are ignored, as impossible orders belong to the mix.
        switch (upTo(6)) {
        case 0:
        case 1:
        case 2: war.send(player, site, static_cast<std::int64_t>(500 + upTo(8000))); break;
        case 3:
            if (!armies.empty()) {
                tutorial::ThroneDataPB move;
                // The site to leave is drawn at random too, so the army often doesn't stand there.
                move.set_throneid(L_Throne()[upTo(5)].BlockID);
                move.set_otherthroneid(site);
                move.add_thronearmydata()->set_armyid(armies[upTo(armies.size())].id);
                war.order(player, CMD_WORLD_MAP_MODULE, CTS_MOVE_TO_OTHER_THRONE, move);
            }
            break;
        case 4:
            if (!armies.empty()) {
                tutorial::BackCityArmyPB wish;
                wish.set_armyid(armies[upTo(armies.size())].id);
                war.order(player, CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE, wish);
            }
            break;
        default:
            if (upTo(5) == 0) {
                war.quit(player);
                war.host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", player, 1 + upTo(3));
            }
        }
        // Steps of 0 to 13 seconds, 6.5 on average, make about 54 minutes of 500 steps: roughly
        // the length of the war.
        war.turn(std::chrono::seconds{upTo(14)});
        if (i % 20 == 0)
            checkWorld(war);
        // Who holds a site stands there.
        CHECK(number(war.host->db(), "SELECT count(*) FROM throne_site WHERE occupant != 0 AND site NOT IN (SELECT block FROM ground JOIN army "
                                     "USING (kingdom, x, y) WHERE stand = 1 AND cate IN (107, 108))") == 0);
    }
    // One more hour brings the war to its end and leaves time for the ways home.
    war.pass(1h);
    checkWorld(war);
    for (const PlayerId player : war.players)
        CHECK(war.armies(player).empty());
    CHECK(number(war.host->db(), "SELECT count(*) FROM mail WHERE kind = 11") > 5);  // they did meet
}

TEST_CASE("whoever waits for the war finds one: his friends call him, and lords fight for the barracks")
{
    constexpr std::int64_t friends = 1'900'001;
    constexpr std::int64_t men = 12'000;
    TestKingdom war{0};
    TestPlayer player{war, "anna"};
    REQUIRE(player.login() == 0);
    war.host->db().run("INSERT INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", player.id, friends);
    war.on(player.id, [](Request& request) {
        Goods{request}.change(82000, men);
        request.db().run("UPDATE building SET lv = 15 WHERE player = ? AND lv > 0", request.player);
    });
    // Goes on in steps of ten minutes until a war is running. The qualified name calls the pass of
    // TestHost itself.
    while (!war.ask(player.id, [](Request& request) { return throne::war(request.now).has_value(); }))
        war.TestHost::pass(10min);

    war.TestHost::pass(2min);
    // Two minutes into the war there is exactly one rally in the kingdom, and the player hasn't
    // called for it.
    const std::vector<Rally> rallies = war.ask(player.id, [](Request& request) { return rallies::in(request, 1); });
    REQUIRE(rallies.size() == 1);
    tutorial::ArmyPB wish;
    *wish.mutable_targetpos() = rallies.front().home.point();
    // An army joins a rally by marching to the rally's home as help and naming its id.
    wish.set_cate(BattleQueue_Cate::BattleQueue_AllianceHelp);
    wish.set_declareid(rallies.front().id);
    wish.add_trooplist()->set_troopid(82000);
    wish.mutable_trooplist(0)->set_count(men);
    REQUIRE(war.ask(player.id, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish); }) == 0);

    std::map<int, std::set<std::int64_t>> holders;
    for (int minute = 2; minute < 59; ++minute) {
        war.TestHost::pass(1min);
        for (const ThroneSite& site : L_Throne())
            if (const auto holder = war.ask(player.id, [&](Request& request) { return throne::find(request, 1, site.BlockID).occupant; }))
                holders[site.BlockID].insert(holder);
    }
    CHECK(holders[rallies.front().block].contains(friends));
    CHECK(std::ranges::any_of(holders, [](const auto& site) { return site.second.size() > 1; }));  // they fight each other, too
    // Asked with contains, because the index operator would enter the throne with an empty set.
    CHECK_FALSE(holders.contains(Thorne::Throne));  // which is left to players
    war.TestHost::pass(30min);
    checkWorld(war);
}

TEST_CASE("another alliance wins each week, now and then its leader is king, and kings give titles and take taxes")
{
    TestKingdom war{0};
    TestPlayer player{war, "anna"};
    REQUIRE(player.login() == 0);
    war.on(player.id, [](Request& request) { request.db().run("UPDATE building SET lv = 12 WHERE player = ? AND lv > 0", request.player); });
    // Waits until a war is running, or until none is. The end is looked for minute by minute, so
    // that the standings are read soon after it.
    const auto untilWar = [&](bool is) {
        while (war.ask(player.id, [](Request& request) { return throne::war(request.now).has_value(); }) != is)
            war.TestHost::pass(is ? 10min : 1min);
    };
    const auto letters = [&](int kind) {
        return number(war.host->db(),
                      "SELECT count(*) FROM mail WHERE player = " + std::to_string(player.id) + " AND kind = " + std::to_string(kind));
    };
    std::set<std::int64_t> best;
    constexpr int weeks = 3;
    for (int week = 0; week < weeks; ++week) {
        // Stands at the top of the loop, so it also proves that the first two wars left no king.
        // The third does, as is checked after the loop.
        CHECK(war.ask(player.id, [](Request& request) { return throne::kingOf(request, 1); }) == 0);
        untilWar(true);
        untilWar(false);
        best.insert(war.ask(player.id, [](Request& request) { return throne::standings(request, 1).front().aid; }));
    }
    // A set keeps an alliance once, so three entries mean three different winners.
    CHECK(best.size() == weeks);
    CHECK(people::isMadeUp(war.ask(player.id, [](Request& request) { return throne::kingOf(request, 1); })));
    CHECK(letters(MessageType::MAIL_THRONE_WAR) == weeks);
    untilWar(true);
    CHECK(letters(MessageType::MAIL_THRONE_WAR) == weeks + 1);  // he has a word for a lord who stayed at home
    CHECK(letters(MessageType::MAIL_THRONE_TAX) == 2);
}

TEST_CASE("a war that was opened by hand, and isn't there any more when its hour is over, has no victors")
{
    TestKingdom kingdom{0};
    TestPlayer player{kingdom, "anna"};
    REQUIRE(player.login() == 0);
    // Begins the war's turns by themselves, without waiting for the season as the other tests do.
    // They fall due after a second, and the minute that follows is more than enough for them.
    kingdom.on(player.id, [](Request& request) { due::begin(request.about(0), HostDueKind::ThroneWarTurns, 1s, 1); });
    kingdom.TestHost::pass(1min);
    CHECK(kingdom.ask(player.id, [](Request& request) { return throne::standings(request, 1).empty(); }));
}
