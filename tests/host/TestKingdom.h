/*
 * Sets up a world of several lords who act by calls on the host, with no network line between, and
 * checks that its tables still agree afterwards. The constructor makes the lords and gives them
 * troops; march sends armies out, and pass lets time go by. Then checkWorld compares the rows that
 * refer to each other and weighs the soldiers found against the troop book. The helpers for a
 * single player run inside the host's perform, so they see the same state as the host's own
 * handlers.
 */
#pragma once

#include "TestHost.h"

#include "app/constant/BuildCate.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/march/MarchLogic.h"
#include "host/alliance/Alliances.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Goods.h"
#include "host/core/Orders.h"
#include "host/core/Production.h"
#include "host/hero/Heroes.h"
#include "host/login/Accounts.h"
#include "host/march/Marches.h"
#include "host/troop/Troops.h"
#include "host/world/World.h"

#include <filesystem>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

inline constexpr int spearman = 80000;

// Players without a game: they give their orders on the host.
struct TestKingdom : TestHost {
    explicit TestKingdom(int lords, std::filesystem::path file = ":memory:") : TestHost(std::move(file))
    {
        chance::repeat(7);
        // Making a role belongs to no player yet, so it runs for player 0; the goods follow in a
        // second loop under each lord's own id.
        for (int i = 0; i < lords; ++i)
            host->perform(0, [&](Request& request) { players.push_back(accounts::addRole(request, "lord" + std::to_string(i), 1)); });
        for (const PlayerId player : players)
            on(player, [](Request& request) {
                Goods goods{request};
                goods.change(spearman, 3000);
                goods.change(80002, 500);
                goods.change(SpecialItem::TOWN_PORTIAL, 50);
                goods.change(47400, 50);
            });
    }

    template <class Action>
    void on(PlayerId player, Action&& action)
    {
        host->perform(player, action);
    }
    Tile city(PlayerId player)
    {
        return ask(player, [](Request& request) { return world::cityOf(request); });
    }
    // Looks at the 25 by 25 tiles around the player's city and leaves out ground of his own. A
    // block of 0 takes any block. Of two tiles equally far the one met first stays, as only a
    // smaller distance replaces it. The result is empty when nothing fits.
    std::optional<Ground> nearest(PlayerId player, int cate, int block = 0)
    {
        return ask(player, [&](Request& request) {
            const Tile home = world::cityOf(request);
            std::optional<Ground> best;
            for (int x = home.x - 12; x <= home.x + 12; ++x)
                for (int y = home.y - 12; y <= home.y + 12; ++y)
                    if (const auto ground = world::find(request, {home.kingdom, x, y});
                        ground && ground->cate == cate && (block == 0 || ground->block == block) && ground->player != player &&
                        (!best || distance(ground->tile, home) < distance(best->tile, home)))
                        best = ground;
            return best;
        });
    }

    int march(PlayerId player, const Tile& target, std::int64_t count, ObjectId hero = {}, int cate = BattleQueue_Cate::BattleQueue_Battle)
    {
        tutorial::ArmyPB wish;
        *wish.mutable_targetpos() = target.point();
        wish.set_cate(cate);
        auto* const row = wish.add_trooplist();
        row->set_troopid(spearman);
        row->set_count(count);
        if (hero)
            setObjectId(row->mutable_heroid(), hero);
        return ask(player, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish); });
    }
    std::vector<Army> armies(PlayerId player)
    {
        return ask(player, [](Request& request) { return marches::armiesOf(request); });
    }
    std::int64_t soldiers(PlayerId player, troops::Place place = troops::home)
    {
        return ask(player, [&](Request& request) { return troops::count(request, spearman, place); });
    }
    // Hides the pass of TestHost: no player has to listen here, so a step may last a minute. The
    // last one is cut to what is left: 150 seconds go as 60, 60 and 30.
    void pass(engine::Duration span, engine::Duration step = std::chrono::minutes{1})
    {
        for (; span > engine::Duration{}; span -= step)
            turn(std::min(span, step));
    }

    // Three alliances, and embassies, markets and war halls for everybody.
    void ally()
    {
        // The lords are dealt out in turn: 0, 1, 2 and 3 go to alliances 1, 2, 3 and 1.
        for (std::size_t i = 0; i < players.size(); ++i) {
            host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", players[i], 1 + i % 3);
            on(players[i], [](Request& request) {
                // A building is placed only where the level is 0, so one that stands already is
                // left alone. The last number is made from the kind's last two digits: a kind
                // ending in 03 gets 903.
                for (const int kind : {Build_Cate::Build_Embassy, Build_Cate::Build_WarHalls, Build_Cate::Build_Market})
                    if (BuildingLogic::GetBuildingLevel(HostCity{request}, kind) == 0)
                        city::place(request, kind, 10, 900 + kind % 100);
                production::add(request, objectCateID::WOOD, 100'000);
            });
        }
    }
    void quit(PlayerId player)
    {
        on(player, [](Request& request) {
            // The alliance must be read before the row is deleted, for afterwards the membership
            // is gone. The listeners are told after the deletion, so they find the player out
            // already; without an alliance nobody is told.
            const std::int64_t alliance = alliances::of(request.db(), request.player);
            request.db().run("DELETE FROM alliance_member WHERE player = ?", request.player);
            if (alliance != 0)
                for (const AllianceLeft* listener : AllianceLeft::all())
                    listener->tell(request, request.player, alliance);
        });
    }

    std::vector<PlayerId> players;
};

// The query must give a row, as count(*) does even when nothing matches; its first column is the
// result.
inline std::int64_t number(engine::Database& db, std::string_view sql)
{
    auto row = db.query(sql);
    row.step();
    return row.get<std::int64_t>(0);
}

// Every soldier is somewhere once, every army stands in one place that exists, every hero leads one row.
inline void checkWorld(TestKingdom& kingdom)
{
    engine::Database& db = kingdom.host->db();
    REQUIRE(number(db, "SELECT count(*) FROM troop_place WHERE army > 0 AND army NOT IN (SELECT id FROM army)") == 0);
    // What host means depends on stand: a march for 0, a player for 2, a rally for 3. An army with
    // stand 1 is tied to its tile instead.
    REQUIRE(number(db, "SELECT count(*) FROM army WHERE stand = 0 AND host NOT IN (SELECT id FROM march)") == 0);
    REQUIRE(number(db, "SELECT count(*) FROM march WHERE timeID NOT IN (SELECT timeID FROM due)") == 0);
    REQUIRE(number(db, "SELECT count(*) FROM march WHERE army NOT IN (SELECT id FROM army WHERE stand = 0 AND host = march.id)") == 0);
    REQUIRE(number(db, "SELECT count(*) FROM army LEFT JOIN ground USING (kingdom, x, y) WHERE stand = 1 AND ground.cate IS NULL") == 0);
    // The condition on stand belongs to the join. In the WHERE part it would drop the tiles
    // without an army, the very ones to be found.
    REQUIRE(number(db, "SELECT count(*) FROM ground LEFT JOIN army ON army.kingdom = ground.kingdom AND army.x = ground.x AND army.y = ground.y "
                       "AND stand = 1 WHERE ground.cate = 105 AND army.id IS NULL") == 0);
    REQUIRE(number(db, "SELECT count(*) FROM gathering WHERE army NOT IN (SELECT id FROM army WHERE stand = 1)") == 0);
    REQUIRE(number(db, "SELECT count(*) FROM army WHERE stand = 2 AND (kingdom, x, y) NOT IN "
                       "(SELECT kingdom, x, y FROM ground WHERE cate = 103 AND player = army.host)") == 0);
    REQUIRE(number(db, "SELECT count(*) FROM army WHERE stand = 3 AND host NOT IN (SELECT id FROM rally)") == 0);
    // A rally either still has its time in due or has a march of cate 4 under way for it.
    REQUIRE(number(db, "SELECT count(*) FROM rally WHERE timeID NOT IN (SELECT timeID FROM due) AND "
                       "id NOT IN (SELECT purpose FROM march WHERE cate = 4)") == 0);
    REQUIRE(number(db, "SELECT count(*) FROM army_leader WHERE army NOT IN (SELECT id FROM army)") == 0);
    for (const PlayerId player : kingdom.players)
        kingdom.on(player, [&](Request& request) {
            std::set<ObjectId> leading;
            const auto armies = marches::armiesOf(request);
            REQUIRE(armies.size() <= MarchLogic::mostArmies);
            for (const Army& army : armies)
                for (const Leader& leader : army.leaders)
                    REQUIRE(leading.insert(leader.hero).second);
            // This must hold both ways: a leading hero is InMarch, and a hero in that state leads
            // a row of some army.
            for (const Hero& hero : heroes::all(request))
                REQUIRE((hero.state() == HeroState::InMarch) == leading.contains(hero.id));
            for (const int troop : {spearman, 80002}) {
                std::int64_t everywhere = 0;
                for (const troops::Place place : {troops::home, troops::wounded, troops::healing, troops::hidden})
                    everywhere += troops::count(request, troop, place);
                for (const Army& army : armies)
                    for (const TroopState state : {TroopState::Troop_Idle, TroopState::Troop_Injured})
                        everywhere += troops::count(request, troop, troops::away(army.id, state));
                // The book tells how many there should be: 3000 raised, 100 dismissed and 200 dead
                // leave 2700, which may be 1700 at home and 1000 with an army. A soldier counted
                // twice or lost breaks the sum.
                const troops::Book book = troops::book(request, troop);
                REQUIRE(book.raised - book.dismissed - book.dead == everywhere);
            }
        });
}
