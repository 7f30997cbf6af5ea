/*
 * Plays the world map against a host running inside the test. A case builds its own TestHost, or
 * in one instance a TestKingdom, logs players in and sends requests as a client would, then judges
 * the answers and pushed messages. Where a message can't show enough, a lambda runs inside the
 * host on behalf of a chosen player, or the tables are queried directly. Time passes when a case
 * turns the host forward, so the order of look, change, turn and look again is part of what is
 * tested.
 */
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/logic/world/Terrain.h"
#include "app/logic/world/Tile.h"
#include "host/core/Goods.h"
#include "host/login/Zones.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"
#include "host/task/Deeds.h"
#include "host/troop/Troops.h"
#include "host/world/Kingdom.h"
#include "host/world/World.h"
#include "proto/AllianceBasePB.pb.h"
#include "proto/CrossServerPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/PlayInfoPB.pb.h"
#include "tests/host/TestKingdom.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <set>

using namespace std::chrono_literals;

namespace {

// Asks for the map as this player sees it around the tile. The request carries x and y but not the
// tile's kingdom, so the host has to settle by itself which kingdom is meant.
tutorial::MapDataPB look(TestPlayer& player, const Tile& tile)
{
    tutorial::MapDataPB wish;
    wish.mutable_point()->set_x(tile.x);
    wish.mutable_point()->set_y(tile.y);
    return player.ask<tutorial::MapDataPB>(CMD_WORLD_MAP_MODULE, CTS_REQUEST_MAPDATA, wish);
}

// Takes the city's place from the host's own state, in a request made for this player, so it
// doesn't depend on what the client has been told.
Tile homeOf(TestHost& host, const TestPlayer& player)
{
    return host.ask(player.id, [](Request& request) { return world::cityOf(request); });
}

// Counts by the category in the block, whoever owns it. The result of count_if is a wide signed
// number, hence the cast to int.
int count(const tutorial::MapDataPB& map, int cate)
{
    return static_cast<int>(std::ranges::count_if(map.blockdata(), [&](const auto& block) { return block.cate() == cate; }));
}

}

TEST_CASE("a new player settles near the others, with something small to fight and to gather around him")
{
    TestHost host;
    std::set<Tile> homes;
    for (int i = 0; i < 6; ++i) {
        // The player object ends with each turn of the loop while the host lives on, so later
        // settlers must still avoid the homes of those who have left.
        TestPlayer player{host, "settler" + std::to_string(i)};
        REQUIRE(player.login() == 0);
        const Tile home = homeOf(host, player);
        CAPTURE(home.x);
        CAPTURE(home.y);
        // insert() reports false for a tile already in the set, so two players on one tile fail
        // here.
        CHECK(homes.insert(home).second);
        // The point measured from takes the home's own kingdom, so the distance compares places on
        // one and the same map.
        CHECK(distance(home, {home.kingdom, 175, 70}) < 60);

        const auto map = look(player, home);
        // The view is a square of 25 by 25, so 625 blocks are expected wherever the home lies.
        CHECK(map.blockdata_size() == 25 * 25);
        CHECK(count(map, MapBlockCate::Block_City) >= 1);
        CHECK(count(map, MapBlockCate::Block_Monster) >= 11);
        CHECK(count(map, MapBlockCate::Block_Resources) >= 13);
    }
}

TEST_CASE("nothing stands in water, on mountains or on the throne's ground")
{
    TestHost host;
    TestPlayer player{host, "surveyor"};
    REQUIRE(player.login() == 0);
    // Reads the whole table and not one player's view, so land that nobody has looked at is
    // covered as well.
    auto row = host.host->db().query("SELECT x, y, cate, kingdom FROM ground");
    int things = 0;
    while (row.step()) {
        const int x = row.get<int>(0), y = row.get<int>(1);
        CAPTURE(x);
        CAPTURE(y);
        // Which terrain applies depends on the kingdom, so its map number is looked up for each
        // row. REQUIRE ends the case at the first bad row, and the captured x and y tell which one
        // it was.
        REQUIRE(Terrain::isOpen(zones::mapOf(host.host->db(), row.get<int>(3)), x, y));
        // Categories from Block_Throne upwards may stand on ground closed to building; the rest
        // may not. The inner parentheses are needed because doctest can't take a bare || apart.
        REQUIRE((WorldMapLT::isPosCanBuild(x, y) || row.get<int>(2) >= MapBlockCate::Block_Throne));
        ++things;
    }
    // Without a lower bound an empty table would pass, as the loop would have checked nothing.
    CHECK(things > 8000);
}

TEST_CASE("whoever gets a place with a garden has open land on all sides")
{
    TestHost host;
    TestPlayer player{host, "surveyor"};
    REQUIRE(player.login() == 0);
    host.host->perform(player.id, [](Request& request) {
        // Starting points lie on a grid of 30, 60, 90 and so on, with the same upper bound for
        // both axes.
        constexpr int garden = 2, step = 30;
        const int map = zones::mapOf(request.db(), 1);
        for (int x = step; x < WholeDefine::MapMaxX; x += step)
            for (int y = step; y < WholeDefine::MapMaxX; y += step) {
                // freeNear() may answer with another tile than the one asked for, so the checks
                // below go around its answer. For a place at 30, 30 they cover 29 to 31 on both
                // axes, the place itself included.
                const Tile place = world::freeNear(request, {1, x, y}, garden).value();
                for (const int beside : {-1, 0, 1})
                    for (const int below : {-1, 0, 1})
                        CHECK(Terrain::isOpen(map, place.x + beside, place.y + below));
            }
    });
}

TEST_CASE("whoever looks around again meets a neighbour as he has become meanwhile")
{
    TestHost host;
    TestPlayer player{host, "watcher"}, neighbour{host, "neighbour"};
    REQUIRE(player.login() == 0);
    REQUIRE(neighbour.login() == 0);
    const Tile home = homeOf(host, neighbour);
    // Gives the name that a new look brings to the watcher, or an empty string if the neighbour
    // isn't mentioned. If he is mentioned several times, the last mention wins.
    const auto nameOfNeighbour = [&] {
        // Must come before the look, or a name heard earlier could be taken for the answer.
        player.heard.clear();
        look(player, home);
        std::string name;
        for (const auto& people : player.all<tutorial::NotityPlayerListPB>(STC_NOTITY_PLAYERDATA))
            for (const auto& each : people.listdata())
                if (each.playerid() == neighbour.id)
                    name = each.playername();
        return name;
    };
    // Until he chooses a name, a player is called after his number.
    CHECK(nameOfNeighbour() == "Player." + std::to_string(neighbour.id));
    tutorial::NamePB wish;
    wish.set_namestr("Wilma");
    // The neighbour renames himself over his own connection, so the watcher can learn of it just
    // by looking again.
    REQUIRE(neighbour.ask<tutorial::NamePB>(CMD_GAME_INIT, CTS_PLAYER_NAME_CHANGE, wish).err() == 0);
    CHECK(nameOfNeighbour() == "Wilma");
}

TEST_CASE("what is taken away comes again, and whoever looks there is told")
{
    TestHost host;
    TestPlayer player{host, "watcher"};
    REQUIRE(player.login() == 0);
    const Tile home = homeOf(host, player);
    const auto map = look(player, home);
    const auto monster = std::ranges::find(map.blockdata(), int{MapBlockCate::Block_Monster}, &tutorial::BlockDataPB::cate);
    const Tile tile{monster->point()};
    // Remembered before the removal, as the number that must be there again at the end.
    const int monsters = count(map, MapBlockCate::Block_Monster);

    // Drops what login and the first look brought, so that the news counted below comes from the
    // removal.
    player.heard.clear();
    host.host->perform(player.id, [&](Request& request) { world::takeAway(request, *world::find(request, tile)); });
    // Messages are collected both before and after the host's turn. Together they must hold
    // exactly one update, so neither silence nor a repeated message passes.
    player.listen();
    host.turn();
    player.listen();
    const auto news = player.all<tutorial::MapDataPB>(STC_UPDATE_MAPDATA);
    REQUIRE(news.size() == 1);
    CHECK(Tile{news[0].blockdata(0).point()} == tile);
    // The update names the same tile with its new category, so the client can replace the block it
    // has.
    CHECK(news[0].blockdata(0).cate() == MapBlockCate::Block_Ldle);

    // Eleven minutes later the land must have been filled up again.
    host.turn(std::chrono::minutes{11});
    auto row = host.host->db().query("SELECT count(*) FROM ground WHERE cate = ?", int{MapBlockCate::Block_Monster});
    row.step();
    CHECK(row.get<int>(0) >= monsters);
}

TEST_CASE("the search finds the nearest first, and some of each resource")
{
    TestHost host;
    TestPlayer player{host, "searcher"};
    REQUIRE(player.login() == 0);
    const Tile home = homeOf(host, player);
    tutorial::MapDataPB wish;
    *wish.mutable_point() = home.point();
    // The search is given the home as its centre, and the order of the blocks in the answer is
    // part of the promise.
    const auto fields = player.ask<tutorial::MapDataPB>(CMD_WORLD_MAP_MODULE, CTS_REQUEST_NEARBY_RESOURCE, wish);
    std::map<std::int64_t, int> kinds;
    int last = 0;
    for (const auto& block : fields.blockdata()) {
        // Each field must be at least as far away as the one before it. Equal distances are
        // allowed, so 3, 3, 5 passes and 3, 5, 4 fails.
        CHECK(distance(Tile{block.point()}, home) >= last);
        last = distance(Tile{block.point()}, home);
        ++kinds[block.lastresource().key()];
    }
    kinds.erase(objectCateID::GOLD);  // only in the middle of the map, and seldom in reach
    // With gold left out, five kinds of five fields each remain, so a plentiful kind can't crowd
    // out a scarce one.
    CHECK(kinds.size() == 5);
    for (const auto& [kind, found] : kinds)
        CHECK(found == 5);
}

TEST_CASE("lords whom nobody plays live near the first cities, begin when somebody looks, and recover from a battle")
{
    TestHost host;
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);
    // Player numbers carry the kingdom in the millions, so this is a lord of kingdom 1.
    const PlayerId lord = 1'000'000 + people::firstLord + 1;
    // The lord has no player record yet. The look below must show his city exactly once and create
    // the record, which the rest of the case needs.
    CHECK_FALSE(players::exists(host.host->db(), lord));
    const auto land = look(anna, {1, 190, 76});
    CHECK(std::ranges::count(land.blockdata(), lord, &tutorial::BlockDataPB::playerid) == 1);
    REQUIRE(players::exists(host.host->db(), lord));
    host.host->perform(lord, [](Request& request) {
        CHECK(BuildingLogic::GetBuildingLevel(HostCity{request}, Build_Cate::Build_HeroExpAltar) == 0);  // though players here begin with one
    });

    constexpr int guard = 82000;
    const auto soldiers = [&] { return host.ask(lord, [](Request& request) { return troops::count(request, guard); }); };
    const std::int64_t whole = soldiers();
    // The garrison grows with the square of the castle level: 16 * 14 * 14 makes at least 3136
    // soldiers at level 14.
    CHECK(whole >= 16 * 14 * 14);
    // Stands in for a lost battle. Of 3136 soldiers 2136 would be left, and after a day the number
    // must lie strictly between the two: recovery has begun but isn't complete.
    host.host->perform(lord, [&](Request& request) { Goods{request}.change(guard, -1000); });
    host.turn(24h);
    TestPlayer bert{host, "bert"};
    REQUIRE(bert.login() == 0);
    // The look comes after the day has passed, since it is somebody looking that brings the lord
    // up to date.
    look(bert, {1, 190, 76});
    CHECK(soldiers() > whole - 1000);
    CHECK(soldiers() < whole);

    // He keeps up with the best player of his kingdom.
    host.host->perform(anna.id, [](Request& request) {
        // Writes the level straight into the table, which spares the test the whole way up to 30.
        request.db().run("UPDATE building SET lv = 30 WHERE player = ? AND kind = ?", request.player, int{Build_Cate::Build_Castle});
    });
    host.turn(2h);
    TestPlayer carl{host, "carl"};
    REQUIRE(carl.login() == 0);
    look(carl, {1, 190, 76});
    host.host->perform(lord, [](Request& request) {
        CHECK(HostCity{request}.castleLevel() == 22);  // 14 when the best lord has 19
        CHECK(troops::in(request, troops::home).begin()->first == 83000);  // better soldiers in place of the old ones
        // The same rule as above at level 22: 16 * 22 * 22 makes 7744.
        CHECK(troops::count(request, 83000) >= 16 * 22 * 22);
    });
}

TEST_CASE("each kingdom has its own land, people and alliances, and one that stood before keeps those it had")
{
    TestHost host;
    std::set<std::string> lords, alliances;
    std::set<Tile> places;
    for (const int kingdom : {1, 2, 3}) {
        // Has to happen before the kingdom is founded below, because founding is what the mark
        // influences.
        if (kingdom == 3)
            host.host->db().run("UPDATE zone SET hasFirstMap = 1 WHERE id = 3");
        // Founding runs under the first number of the kingdom's own range. request.about() then
        // turns the same request to one lord after another.
        host.host->perform(kingdom * people::playersOfServer, [&](Request& request) {
            kingdom::found(request, kingdom);
            for (const PlayerId lord : people::lordsOf(kingdom)) {
                people::meet(request, lord);
                lords.insert(players::name(request.about(lord)));
                const Tile city = world::cityOf(request.about(lord));
                // The kingdom is replaced by 0, so cities at the same x and y in two kingdoms fall
                // together in the set. With their real kingdoms they would all differ and the
                // count below would show nothing.
                places.insert({0, city.x, city.y});
                CHECK(kingdom::isOpenLand(request, city));
            }
        });
        for (auto row = host.host->db().query("SELECT name FROM alliance WHERE zone = ?", kingdom); row.step();)
            alliances.insert(row.get<std::string>(0));
    }
    const std::size_t all = people::lordsOf(1).size();
    // Three kingdoms put in three times as many names, but the marked one repeats names already
    // there, so two sets remain. The same holds for the places and the alliances.
    CHECK(lords.size() == 2 * all);
    CHECK(places.size() == 2 * all);
    CHECK(alliances.size() == 2 * people::alliances);
}

TEST_CASE("a lord goes to war in another kingdom, stands beside an enemy, is brought home when the passes close, and may move there for good")
{
    TestKingdom kingdom{2};
    const PlayerId player = kingdom.players[0];
    const auto where = [&] { return kingdom.city(player).kingdom; };
    // Gives a cross-server order for the player and returns its error code, 0 meaning that it was
    // carried out.
    const auto order = [&](int action, int server) {
        tutorial::CrossServerInfoPB wish;
        wish.set_svrid(server);
        return kingdom.ask(player, [&](Request& request) { return orders::give(request, CMD_CROSS_SERVER_MODULE, action, wish); });
    };
    // Outside the hours of war the crossing is refused.
    CHECK(order(CTS_CROSS_SERVER, 2) == ErrDefine::Err_Cross_Service);
    // Saturday, a quarter past six.
    const auto saturday = kingdom.ask(player, [](Request& request) { return 7 * 24h - (request.now - (2 * 24h + 18h + 15min)) % (7 * 24h); });
    kingdom.pass(saturday, 1h);
    // The passes are open by now, but his own kingdom is no place to cross to.
    CHECK(order(CTS_CROSS_SERVER, 1) == ErrDefine::Err_Cross_Service);
    const Tile home = kingdom.city(player);
    int enemy = 2;  // each week another
    // Refused orders leave him at home, so trying one kingdom after another does no harm. If all
    // of them refuse, enemy ends at 7 and the REQUIRE below fails.
    while (enemy <= 6 && order(CTS_CROSS_SERVER, enemy) != 0)
        ++enemy;
    REQUIRE(where() == enemy);
    CHECK(kingdom.nearest(player, MapBlockCate::Block_City));
    const auto monster = kingdom.nearest(player, MapBlockCate::Block_Monster);
    REQUIRE(monster);
    CHECK(kingdom.march(player, monster->tile, 10) == 0);
    // Credits the deed directly, before the passes close, so no city has to be conquered in the
    // test.
    kingdom.on(player, [](Request& request) { deeds::count(request, CountedDeed::cityTaken); });
    kingdom.pass(2h);
    // He must return to the very tile he left, not just to his kingdom, and with no army still on
    // the road.
    CHECK(kingdom.city(player) == home);
    CHECK(kingdom.armies(player).empty());
    // The newest letter is the one with the highest id. A missing or unreadable letter gives an
    // empty key, which fails the comparison instead of ending in an error.
    CHECK(kingdom.ask(player, [](Request& request) {
        auto row = request.db().query("SELECT letter FROM mail WHERE player = ? ORDER BY id DESC LIMIT 1", request.player);
        tutorial::Mail letter;
        return row.step() && letter.ParseFromString(row.get<std::string>(0)) ? letter.words().key() : "";
    }) == "text_email_kingdoms_won");
    const troops::Book book = kingdom.ask(player, [](Request& request) { return troops::book(request, spearman); });
    // Soldiers may not vanish or double on the way home: whoever was raised and neither dismissed
    // nor dead is healthy or wounded. With 100 raised, 5 dismissed and 3 dead, 92 must be found.
    CHECK(kingdom.soldiers(player) + kingdom.soldiers(player, troops::wounded) == book.raised - book.dismissed - book.dead);

    // Moving for good is refused first on account of the castle. The level and the gold given
    // below make the same order succeed.
    CHECK(order(CTS_REQUEST_TRANSFERSERVER, 2) == ErrDefine::Err_Building_Lock);
    kingdom.on(player, [](Request& request) {
        request.db().run("UPDATE building SET lv = 20 WHERE player = ? AND kind = ?", request.player, Build_Cate::Build_Castle);
        Goods{request}.change(objectCateID::GOLD, 30'000);
    });
    // Only he forgets the places that he had marked.
    const auto marked = [&](PlayerId lord) {
        return kingdom.ask(lord,
                           [](Request& request) { return request.db().query("SELECT 1 FROM bookmark WHERE player = ?", request.player).step(); });
    };
    // All players get the same bookmark, so that afterwards the one who moved can be compared with
    // one who stayed.
    for (const PlayerId lord : kingdom.players)
        kingdom.on(lord, [](Request& request) {
            request.db().run("INSERT INTO bookmark (player, kingdom, x, y, remark) VALUES (?, 1, 10, 10, 'gold')", request.player);
        });
    // A king leaves his throne behind.
    kingdom.on(player, [](Request& request) {
        request.db().run("INSERT OR REPLACE INTO throne_title (kingdom, title, player) VALUES (1, 900, ?)", request.player);
    });
    REQUIRE(order(CTS_REQUEST_TRANSFERSERVER, 2) == 0);
    CHECK(where() == 2);
    CHECK_FALSE(kingdom.ask(player, [](Request& request) {
        return request.db().query("SELECT 1 FROM throne_title WHERE player = ?", request.player).step();
    }));
    CHECK_FALSE(marked(player));
    CHECK(marked(kingdom.players[1]));
    // He lives there now, so the same order a second time is refused.
    CHECK(order(CTS_REQUEST_TRANSFERSERVER, 2) == ErrDefine::Err_Cross_Other_Service);

    // An alliance of his new kingdom takes him.
    const auto join = [&](std::int64_t server) {
        return kingdom.ask(player, [&](Request& request) {
            tutorial::AllianceBasePB wish;
            wish.set_aid(server * people::playersOfServer + people::firstAlliance + 1);
            return orders::give(request, CMD_GAME_ALLIANCE, CTS_ALLIANCE_APPLY, wish);
        });
    };
    // The alliance of the kingdom he left no longer exists for him.
    CHECK(join(1) == ErrDefine::Err_No_Alliance);
    CHECK(join(2) == 0);

    // He is measured against his new neighbours.
    const auto best = kingdom.ask(player, [](Request& request) {
        tutorial::RankingListPB contest;
        (*std::ranges::find(RankingSource::all(), int{RankingListType::RL_SOLO_EVENT}, &RankingSource::kind))->fill(request, contest);
        return contest.rankinglist().empty() ? PlayerId{0} : contest.rankinglist(0).id();
    });
    // Whole-number division strips the number within the kingdom and leaves the kingdom itself.
    CHECK(best / people::playersOfServer == 2);
}

TEST_CASE("a kingdom is made for its first city, not for whoever names it")
{
    TestHost host;
    TestPlayer curious{host, "curious"};
    REQUIRE(curious.login() == 0);
    // Whatever is passed is appended after FROM, so a condition can come along with the table
    // name.
    const auto count = [&](const char* what) { return number(host.host->db(), std::string{"SELECT count(*) FROM "} + what); };
    const auto lords = count("player");

    tutorial::MapDataPB view;
    // Here the kingdom is set, unlike in look(), to name one in which nobody lives. The answer
    // must still show kingdom 1.
    view.mutable_point()->set_kingdom(2);
    view.mutable_point()->set_x(175);
    view.mutable_point()->set_y(70);
    const auto map = curious.ask<tutorial::MapDataPB>(CMD_WORLD_MAP_MODULE, CTS_REQUEST_MAPDATA, view);
    for (const auto& block : map.blockdata())
        REQUIRE(block.point().kingdom() == 1);
    // Divided by a million these numbers give the kingdoms 2 and 1000. Asking for such lords must
    // neither find nor create them.
    for (const PlayerId lord : {2'910'001, 1'000'910'001}) {
        tutorial::PersonInfoPB person;
        person.set_playerid(lord);
        CHECK(curious.ask<tutorial::PersonInfoPB>(CMD_GAME_INIT, CTS_GET_PLAYER_BYID, person).err() == ErrDefine::Err_Not_Found_Player);
    }
    CHECK(count("ground WHERE kingdom != 1") == 0);
    // Looking around may bring lords of kingdom 1 to life, so the number of players can grow, but
    // by no more than the rows in that range of numbers.
    CHECK(count("player") == lords + count("player WHERE id BETWEEN 1910000 AND 1999999"));

    // Worlds in which that has happened are whole again as soon as somebody looks around.
    host.host->db().run("INSERT INTO ground (kingdom, x, y, cate, block) VALUES (2, 175, 60, 101, 30301)");
    TestPlayer first{host, "first", 2};
    REQUIRE(first.login() == 0);
    CHECK(count("ground WHERE kingdom = 2") > 1000);
    // Keeps what belongs to a player and removes the rest, so the look below has to fill the land
    // around a city that is already there.
    host.host->db().run("DELETE FROM ground WHERE kingdom = 2 AND player = 0");
    look(first, homeOf(host, first));
    CHECK(count("ground WHERE kingdom = 2") > 1000);
}
