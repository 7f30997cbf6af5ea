/*
 * Plays marches on a test host and checks that soldiers, goods, letters and stored tables come out
 * right. The scripted cases give orders as a player, let the kingdom's clock run with pass or
 * turn, and then ask for armies, soldiers or mail; some write straight into the database to set
 * the scene. The random cases draw orders from a seeded generator through anyFriendsOrder, which
 * falls back on anyOrder, and call checkWorld and checkMeals between them. playedWorld builds on
 * the same orders and hands back worldText, so that two runs with different time steps or restarts
 * can be compared as strings.
 */
#include "TestKingdom.h"

#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/march/MarchLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "host/alliance/Alliances.h"
#include "host/bag/Items.h"
#include "host/buff/Buffs.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Goods.h"
#include "host/core/Orders.h"
#include "host/hero/Heroes.h"
#include "host/login/Accounts.h"
#include "host/march/Lords.h"
#include "host/march/Marches.h"
#include "host/march/Rallies.h"
#include "host/player/People.h"
#include "host/technology/HostResearch.h"
#include "host/troop/Troops.h"
#include "host/world/World.h"
#include "proto/InvestigatePB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/WorldMapPB.pb.h"
#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>
#include <fmt/core.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <set>

using namespace std::chrono_literals;

namespace {

// One order out of many, likely or not.
void anyOrder(TestKingdom& kingdom, std::mt19937& random)
{
    // Gives 0 to count - 1, so count must not be 0: that would be a division by zero, which is why
    // lists are tested for emptiness before one of their elements is drawn. The bare remainder
    // also gives the same numbers on every standard library, which the standard distributions
    // don't promise.
    const auto upTo = [&](std::size_t count) { return random() % count; };
    const PlayerId player = kingdom.players[upTo(kingdom.players.size())];
    const auto armies = kingdom.armies(player);
    const Tile home = kingdom.city(player);
    const auto heroes = kingdom.ask(player, [](Request& request) { return heroes::all(request); });
    // With no heroes the first test ends the expression, so nothing is drawn from an empty list.
    // How many numbers are drawn thus depends on the state of the world: two runs with one seed
    // give the same orders only as long as their worlds agree.
    const ObjectId hero = heroes.empty() || upTo(2) == 0 ? ObjectId{} : heroes[upTo(heroes.size())].id;
    const auto count = static_cast<std::int64_t>(1 + upTo(400));
    // Out of eight draws one goes to a city, two to a field, one to a monster, one to a tile near
    // by, two call an army back and one speeds an army up. Answers are dropped, since a refusal is
    // as good a trial as a march.
    switch (upTo(8)) {
    // The draw may hit the player's own city, which is refused as a target.
    case 0: kingdom.march(player, kingdom.city(kingdom.players[upTo(kingdom.players.size())]), count, hero); break;
    case 1:
    case 2:
        if (const auto field = kingdom.nearest(player, MapBlockCate::Block_Resources))
            kingdom.march(player, field->tile, count, hero);
        break;
    case 3:
        if (const auto monster = kingdom.nearest(player, MapBlockCate::Block_Monster))
            kingdom.march(player, monster->tile, count, hero);
        break;
    case 4: {
        // Nine values less 4 give -4 to 4, so the tile lies in a square of 9 by 9 around the home,
        // with the home itself among the choices.
        const int x = home.x + int(upTo(9)) - 4, y = home.y + int(upTo(9)) - 4;
        kingdom.march(player, {home.kingdom, x, y}, count, hero);
        break;
    }
    case 5:
    case 6:
        if (!armies.empty()) {
            tutorial::BackCityArmyPB wish;
            wish.set_armyid(armies[upTo(armies.size())].id);
            // The lambda returns nothing, so the answer of the order is lost on purpose: the army
            // may already be on its way home.
            kingdom.on(player, [&](Request& request) { orders::give(request, CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE, wish); });
        }
        break;
    default:
        if (!armies.empty()) {
            tutorial::SpeedUpBattleQueuePB wish;
            wish.set_armyid(armies[upTo(armies.size())].id);
            wish.set_itemid(47400);
            kingdom.on(player, [&](Request& request) { orders::give(request, CMD_ARMY_MODULE, CTS_SPEED_UP_BATTLEQUEUE, wish); });
        }
    }
}

// The same among friends: help, goods, rallies, quarrels.
void anyFriendsOrder(TestKingdom& kingdom, std::mt19937& random)
{
    const auto upTo = [&](std::size_t count) { return random() % count; };
    const PlayerId player = kingdom.players[upTo(kingdom.players.size())];
    // May be the same player as the one who orders, so orders to help, attack or recall oneself
    // occur too.
    const PlayerId other = kingdom.players[upTo(kingdom.players.size())];
    const auto count = static_cast<std::int64_t>(1 + upTo(300));
    const Tile city = kingdom.city(other);
    // Nine draws: two send help, one sends goods, one calls a rally, two join one, one recalls or
    // sends back, one may change alliance, and the last gives an order from anyOrder.
    switch (upTo(9)) {
    case 0:
    case 1: kingdom.march(player, city, count, {}, BattleQueue_Cate::BattleQueue_Help); break;
    case 2: {
        tutorial::ArmyPB wish;
        *wish.mutable_targetpos() = city.point();
        auto* const wood = wish.add_resource();
        wood->set_key(objectCateID::WOOD);
        wood->set_value(100);
        kingdom.on(player, [&](Request& request) { orders::give(request, CMD_ARMY_MODULE, CTS_REQUSET_ARMY_BUSINESS, wish); });
        break;
    }
    case 3: {
        tutorial::DeclareBattlePB wish;
        *wish.mutable_defpos() = city.point();
        wish.set_time(300);
        // The setter returns nothing, so the entry is added with its troop first and then reached
        // again by its index 0 for the count.
        wish.add_trooplist()->set_troopid(spearman);
        wish.mutable_trooplist(0)->set_count(count);
        kingdom.on(player, [&](Request& request) { orders::give(request, CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE, wish); });
        break;
    }
    case 4:
    case 5: {
        // The newest rally, whoever called it, so strangers try to join as well. max over an empty
        // table is NULL, which coalesce turns into 0; the query for the home then has no row and
        // the case ends without an order.
        const std::int64_t rally = number(kingdom.host->db(), "SELECT coalesce(max(id), 0) FROM rally");
        tutorial::ArmyPB wish;
        auto row = kingdom.host->db().query("SELECT homeX, homeY FROM rally WHERE id = ?", rally);
        if (!row.step())
            break;
        *wish.mutable_targetpos() = Tile{1, row.get<int>(0), row.get<int>(1)}.point();
        wish.set_cate(BattleQueue_Cate::BattleQueue_AllianceHelp);
        wish.set_declareid(rally);
        wish.add_trooplist()->set_troopid(spearman);
        wish.mutable_trooplist(0)->set_count(count);
        kingdom.on(player, [&](Request& request) { orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish); });
        break;
    }
    case 6: {
        tutorial::RequestReinforceRecallPB wish;
        wish.set_playerid(other);
        kingdom.on(player, [&](Request& request) {
            // The coin is tossed inside the lambda, while the order is being given. Both orders
            // take the same message, with the other player in it.
            orders::give(request, CMD_CITY_MODULE, upTo(2) ? CTS_EMBASSY_SENDBACK_ARMY : CTS_EMBASSY_CALLBACK_ARMY, wish);
        });
        break;
    }
    case 7:
        // One time in four of one in nine, thus about one order in 36; more often, the alliances
        // would seldom last long enough for rallies to ripen. The player quits first, and then the
        // new membership, in alliance 1, 2 or 3, is written straight into the table without an
        // order to join.
        if (upTo(4) == 0) {
            kingdom.quit(player);
            kingdom.host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", player, 1 + upTo(3));
        }
        break;
    default: anyOrder(kingdom, random);
    }
}

// All that is kept of the world, as a text.
std::string worldText(engine::Database& db)
{
    std::string text;
    for (const char* table : {"ground", "army", "army_leader", "army_load", "march", "rally", "gathering", "troop_place", "troop_book", "item"}) {
        std::vector<std::string> names;
        // The columns are read from the schema, so a column added to one of these tables is
        // compared without a change here.
        for (auto row = db.query("SELECT name FROM pragma_table_info(?)", table); row.step();)
            names.push_back(row.get<std::string>(0));
        std::string columns;
        // Builds one expression that joins the columns with blanks: for a and b it is coalesce(a,
        // '') || ' ' || coalesce(b, ''). Without coalesce a single NULL would make the whole line
        // NULL and hide the other columns.
        for (const std::string& name : names)
            columns += (columns.empty() ? "" : " || ' ' || ") + fmt::format("coalesce({}, '')", name);
        text += std::string{table} + "\n";
        // Sorted by the finished line, so the order in which rows were written doesn't matter. Ids
        // are part of the line, however, and must agree between two worlds.
        for (auto row = db.query("SELECT " + columns + " AS line FROM " + table + " ORDER BY line"); row.step();)
            text += row.get<std::string>(0) + "\n";
    }
    return text;
}

// Whoever stands with a friend eats there, and nobody eats twice.
void checkMeals(TestKingdom& kingdom)
{
    // Only the sums over the whole kingdom can be compared, because a guest's meals are booked in
    // his host's city and not in his own.
    double soldiers = 0, cities = 0;
    for (const PlayerId player : kingdom.players)
        kingdom.on(player, [&](Request& request) {
            const HostTroops levels{request};
            // Counts a player's soldiers wherever they are: at home, hidden, and with each of his
            // armies, whether it marches or stands somewhere.
            std::vector<troops::Place> places{troops::home, troops::hidden};
            for (const Army& army : marches::armiesOf(request))
                places.push_back(troops::away(army.id));
            for (const troops::Place place : places)
                soldiers += BarracksLogic::upKeepOf(levels, troops::in(request, place));
            auto row = request.db().query("SELECT perHour FROM resource WHERE player = ? AND resource = ?", player, int{objectCateID::FOOD});
            REQUIRE(row.step());
            // perHour is what is left of the harvest after the meals, so full output less perHour
            // is what the city feeds. With an output of 1000 and 940 kept, 60 go to soldiers.
            cities += double(BuildingLogic::GetResourceInfo(HostCity{request}, objectCateID::FOOD).TotalOutPut) - row.get<double>(0);
        });
    // A soldier whom no city feeds pulls the sum below this bound, and one fed twice pushes it
    // over the next. The 0.1 allows for sums of fractions; the upper bound leaves 1 for each city,
    // so 12 players may be 12 over.
    REQUIRE(cities >= soldiers - 0.1);
    REQUIRE(cities <= soldiers + double(kingdom.players.size()));  // each city rounds up
}

}

TEST_CASE("nobody leaves a city whose castle doesn't open the map, whatever his game lets him ask")
{
    TestKingdom kingdom{2};
    const auto [lord, other] = std::pair{kingdom.players[0], kingdom.players[1]};
    for (const int castle : {4, 5}) {
        CAPTURE(castle);
        kingdom.host->db().run("UPDATE building SET lv = ? WHERE kind = ? AND player = ?", castle, int{Build_Cate::Build_Castle}, lord);
        // Compares two truths: at level 4 the refusal must be this one, at level 5 it must not be.
        // Another answer at level 5 would pass, as the case is only about the castle.
        CHECK((kingdom.march(lord, kingdom.city(other), 10) == ErrDefine::Err_Castle_Low) == (castle < 5));
    }
}

TEST_CASE("an army gathers what it can carry, and brings it home")
{
    TestKingdom kingdom{1};
    const PlayerId player = kingdom.players.front();
    const auto field = kingdom.nearest(player, MapBlockCate::Block_Resources, 30306);
    REQUIRE(field);
    // Taken before the march, like the number of soldiers, so that both can be compared after the
    // army is back.
    const double food = kingdom.ask(player, [](Request& request) { return Goods{request}.ownedCount(objectCateID::FOOD); });
    const std::int64_t all = kingdom.soldiers(player);
    REQUIRE(kingdom.march(player, field->tile, 100) == 0);
    // soldiers counts those at home: it falls as soon as the order is accepted, and later cases
    // rely on that to see that an army is back.
    CHECK(kingdom.soldiers(player) == all - 100);
    kingdom.pass(1min, 1s);
    REQUIRE(kingdom.armies(player).size() == 1);
    CHECK(kingdom.armies(player).front().stand == Stand::Ground);

    const std::int64_t load = 100 * *TroopLT::GetLoad(spearman, 1);
    // The field yields 50,000 an hour, so a load of 1000 would take 1000 * 3600 / 50000 = 72
    // seconds. The two minutes on top cover the way home and the fraction lost in the whole-number
    // division.
    kingdom.pass(std::chrono::seconds{load * 3600 / 50000} + 2min, 1s);
    CHECK(kingdom.armies(player).empty());
    CHECK(kingdom.soldiers(player) == all);
    // Half the load is enough here, because the city's own harvest and meals move the same store
    // in the meantime. The field has no such disturbance and is held to nine tenths below.
    CHECK(kingdom.ask(player, [](Request& request) { return Goods{request}.ownedCount(objectCateID::FOOD); }) >= food + double(load) / 2);
    CHECK(kingdom.ask(player, [&](Request& request) { return world::find(request, field->tile)->amount; }) <= field->amount - double(load) * 0.9);
}

TEST_CASE("a monster falls to enough soldiers, and each army finds something in its camp")
{
    TestKingdom kingdom{1};
    const PlayerId player = kingdom.players.front();
    const auto monster = kingdom.nearest(player, MapBlockCate::Block_Monster, 30500);
    REQUIRE(monster);
    REQUIRE(kingdom.march(player, monster->tile, 40) == 0);
    kingdom.pass(1min, 1s);
    // 40 soldiers are too few: the monster must still be there, but weakened, so that the second
    // army meets one that has already been fought.
    const auto weakened = kingdom.ask(player, [&](Request& request) { return world::find(request, monster->tile); });
    REQUIRE(weakened);
    CHECK(weakened->progress < 1);

    // Time for the first army to get home, so that the one army found further down is the second.
    kingdom.pass(2min, 1s);
    REQUIRE(kingdom.march(player, monster->tile, 400) == 0);
    // Waits for exactly the way there and one second more. The army has then fought but is still
    // walking home, the only time at which its load can be seen.
    kingdom.pass(std::chrono::seconds{distance(kingdom.city(player), monster->tile) * WholeDefine::Base_Move_Time + 1}, 1s);
    CHECK_FALSE(kingdom.ask(player, [&](Request& request) { return world::find(request, monster->tile); }));
    REQUIRE(kingdom.armies(player).size() == 1);
    CHECK(kingdom.armies(player).front().load.size() == 1);
    kingdom.pass(2min, 1s);
    CHECK(kingdom.armies(player).empty());
    checkWorld(kingdom);
}

TEST_CASE("an army that is called back walks as long as it has been out")
{
    TestKingdom kingdom{2};
    const PlayerId player = kingdom.players.front();
    const Tile target = kingdom.city(kingdom.players.back());
    const std::int64_t all = kingdom.soldiers(player);
    REQUIRE(kingdom.march(player, target, 100) == 0);
    kingdom.pass(10s, 1s);
    tutorial::BackCityArmyPB wish;
    wish.set_armyid(kingdom.armies(player).front().id);
    CHECK(kingdom.ask(player, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE, wish); }) == 0);
    // Out for 10 seconds, so the way back takes 10 too: after 9 it is still on the road, and after
    // 11 it is home. The target must be more than 10 seconds away, or the army would have arrived
    // before the call.
    kingdom.pass(9s, 1s);
    CHECK(kingdom.armies(player).size() == 1);
    kingdom.pass(2s, 1s);
    CHECK(kingdom.armies(player).empty());
    CHECK(kingdom.soldiers(player) == all);
}

TEST_CASE("whoever waits for friends hears that they have turned round, or have come")
{
    TestKingdom kingdom{4};
    kingdom.ally();
    // After ally() these two are in one alliance, without which the help would be refused.
    const PlayerId helper = kingdom.players[0], lord = kingdom.players[3];
    const auto letters = [&](int kind) {
        return number(kingdom.host->db(), fmt::format("SELECT count(*) FROM mail WHERE player = {} AND kind = {}", lord, kind));
    };
    const auto send = [&] { return kingdom.march(helper, kingdom.city(lord), 100, {}, BattleQueue_Cate::BattleQueue_Help); };
    REQUIRE(send() == 0);
    kingdom.turn(1s);
    tutorial::BackCityArmyPB wish;
    wish.set_armyid(kingdom.armies(helper).front().id);
    REQUIRE(kingdom.ask(helper, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE, wish); }) == 0);
    // The letter is there as soon as the order is accepted, before the army has walked back.
    CHECK(letters(MessageType::MAIL_CANCEL_ALLIANCE_HELP) == 1);
    kingdom.turn(1h);
    REQUIRE(send() == 0);
    kingdom.turn(5h);
    // Still the one letter from the first attempt: an arrival doesn't count as turning round. The
    // help letter below is also single although help was sent twice, so it is written on arrival
    // and not on departure.
    CHECK(letters(MessageType::MAIL_CANCEL_ALLIANCE_HELP) == 1);
    CHECK(letters(MessageType::MAIL_ALLIANCE_HELP) == 1);

    tutorial::RequestReinforceRecallPB recall;
    // The helper asks, and the message names the lord with whom his army stands.
    recall.set_playerid(lord);
    REQUIRE(kingdom.ask(helper, [&](Request& request) { return orders::give(request, CMD_CITY_MODULE, CTS_EMBASSY_CALLBACK_ARMY, recall); }) == 0);
    auto row = kingdom.host->db().query("SELECT letter FROM mail WHERE player = ? AND kind = ?", lord, int{MessageType::MAIL_RECALL_ALLIANCE_HELP});
    REQUIRE(row.step());
    tutorial::Mail letter;
    REQUIRE(letter.ParseFromString(row.get<std::string>(0)));
    // The lord learns whose army leaves by the city it came from.
    CHECK(Tile{letter.earlywarn().armydata().outpoint()} == kingdom.city(helper));
}

TEST_CASE("an army that is called back on its way to a second place marches all the way home")
{
    TestKingdom kingdom{2};
    const PlayerId player = kingdom.players.front();
    const Tile home = kingdom.city(player);
    const Tile camp = kingdom.ask(player, [home](Request& request) { return *world::freeNear(request, {home.kingdom, home.x + 20, home.y}, 0); });
    REQUIRE(kingdom.march(player, camp, 100) == 0);
    kingdom.pass(5min, 1s);
    // The army must really stand at the camp, since the second march starts from there.
    REQUIRE(kingdom.armies(player).front().tile == camp);
    // Moves the army on by a direct call instead of an order, so that it starts from the camp, 20
    // tiles from home, and not from the city.
    kingdom.on(player, [home](Request& request) {
        marches::moveOn(request, marches::armiesOf(request).front(), {home.kingdom, home.x + 20, home.y + 10}, BattleQueue_Cate::BattleQueue_Battle);
    });
    kingdom.pass(4s, 1s);
    kingdom.on(player, [](Request& request) { marches::leave(request, marches::armiesOf(request).front().id); });
    // Only 4 seconds of the second march were walked. If the way back were reckoned from those
    // alone, the army would be home long before these 30 seconds are over.
    kingdom.pass(30s, 1s);
    CHECK(kingdom.armies(player).size() == 1);
    kingdom.pass(5min, 1s);
    CHECK(kingdom.armies(player).empty());
}

TEST_CASE("orders that can't be carried out are refused whole, each for its reason")
{
    TestKingdom kingdom{2};
    const PlayerId player = kingdom.players.front();
    const Tile home = kingdom.city(player);
    const auto field = kingdom.nearest(player, MapBlockCate::Block_Resources);
    // Far more than one march may take, so that sending them all fails for its size and not for
    // lack of soldiers.
    kingdom.on(player, [](Request& request) { Goods{request}.change(spearman, 100'000); });
    const std::int64_t all = kingdom.soldiers(player);
    CHECK(kingdom.march(player, home, 10) == ErrDefine::Err_March_Target);
    CHECK(kingdom.march(player, {home.kingdom, 175, 173}, 10) == ErrDefine::Err_March_Target);
    CHECK(kingdom.march(player, {home.kingdom, 900, 1}, 10) == ErrDefine::Err_March_Target);
    // all + 1 is too many for a march as well, so this also fixes the order of the tests: what the
    // player owns is looked at before the size of the army.
    CHECK(kingdom.march(player, field->tile, all + 1) == ErrDefine::Err_NoEnough_Troop);
    CHECK(kingdom.march(player, field->tile, 0) == ErrDefine::Err_TroopEmpty);
    CHECK(kingdom.march(player, field->tile, all) == ErrDefine::Err_March_OverSize);
    const ObjectId hero = kingdom.ask(player, [](Request& request) { return heroes::all(request).front().id; });
    CHECK(kingdom.march(player, field->tile, 10, hero) == 0);
    // The refused order must not use up a march, for two more are accepted after it. With the one
    // under the hero that makes three, and the fourth is refused for the count.
    CHECK(kingdom.march(player, field->tile, 10, hero) == ErrDefine::Err_HeroIsNotIdle);
    CHECK(kingdom.march(player, field->tile, 10) == 0);
    CHECK(kingdom.march(player, field->tile, 10) == 0);
    CHECK(kingdom.march(player, field->tile, 10) == ErrDefine::Err_March_Count);
    // Three accepted marches of 10; the refused ones have taken no soldiers.
    CHECK(kingdom.soldiers(player) == all - 30);
}

TEST_CASE("a scout tells what stands in a city, and its lord who sent him")
{
    TestKingdom kingdom{2};
    const PlayerId player = kingdom.players.front(), lord = kingdom.players.back();
    tutorial::InvestigatePB wish;
    *wish.mutable_point() = kingdom.city(lord).point();
    const auto scout = [&] {
        return kingdom.ask(player, [&](Request& request) { return orders::give(request, CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_POINT, wish); });
    };
    CHECK(scout() == ErrDefine::Err_Technology_level);
    kingdom.host->db().run(
        "INSERT OR REPLACE INTO technology (player, id, lv, state, job) VALUES (?, ?, 1, 0, 0)", player, WholeDefine::InvestigateTec);
    REQUIRE(scout() == 0);
    // Reads the newest letter of its kind, since each scouting adds one and the older reports stay
    // in the table.
    const auto letter = [&](PlayerId reader, int kind) {
        auto row = kingdom.host->db().query("SELECT letter FROM mail WHERE player = ? AND kind = ? ORDER BY id DESC", reader, kind);
        REQUIRE(row.step());
        tutorial::Mail mail;
        mail.ParseFromString(row.get<std::string>(0));
        return mail.investigate();
    };
    const auto spearmen = [&] {
        const auto report = letter(player, MessageType::MAIL_INVESTIGATE);
        REQUIRE(report.armydata_size() == 1);
        // The search runs in the local copy of the report, and the value is taken out before that
        // copy goes. The entry for spearmen must exist, as the result isn't compared with the end.
        return std::ranges::find(report.armydata(0).troop(), spearman, &tutorial::KeyValuePB::key)->value();
    };
    // No time passes between the order and the letter: a scout reports at once, so the count can
    // be compared with the city as it stands.
    CHECK(spearmen() == kingdom.soldiers(lord));
    CHECK(letter(lord, MessageType::MAIL_INVESTIGATE_EARLYWAPEN).playerid() == player);

    // What the lord can buy against it, and against those who come after the scout.
    const auto use = [&](int item) {
        // Gives the lord one piece and uses it up at once. Effects add up over the case: the straw
        // soldiers are still in force when the fog lantern is lit.
        kingdom.on(lord, [&](Request& request) {
            Goods{request}.change(item, 1);
            CHECK(items::use(request, item, 1) == 0);
        });
    };
    constexpr int strawSoldiers = 41002, fogLantern = 43000, truce = 42000;
    use(strawSoldiers);
    REQUIRE(scout() == 0);
    // The report shows twice the number while the lord's real soldiers stay the same.
    CHECK(spearmen() == 2 * kingdom.soldiers(lord));
    use(fogLantern);
    REQUIRE(scout() == 0);
    CHECK(letter(player, MessageType::MAIL_INVESTIGATE).armydata_size() == 0);
    use(truce);
    CHECK(kingdom.march(player, kingdom.city(lord), 10) == ErrDefine::Err_March_Protected);
}

TEST_CASE("orcs who know their craft are noticed late, and seem to be fewer")
{
    TestKingdom kingdom{2};
    const PlayerId player = kingdom.players.front(), lord = kingdom.players.back();
    constexpr int manyFires = 59011, silentPaws = 59012;  // at level 2 a tenth is hidden, and all for two minutes
    for (const int craft : {manyFires, silentPaws})
        kingdom.host->db().run("INSERT INTO technology (player, id, lv, state, job) VALUES (?, ?, 2, 0, 0)", player, craft);
    // Without a letter the message stays empty and its nested parts read as defaults, so both no
    // letter and a letter without troops give 0.
    const auto seen = [&] {
        auto row = kingdom.host->db().query("SELECT letter FROM mail WHERE player = ? AND kind = ?", lord, MessageType::MAIL_EARLYWARN);
        tutorial::Mail mail;
        if (row.step())
            mail.ParseFromString(row.get<std::string>(0));
        const auto& coming = mail.earlywarn().armydata();
        return coming.armydata_size() > 0 ? coming.armydata(0).troopdetaillist(0).count() : 0;
    };
    REQUIRE(kingdom.march(player, kingdom.city(lord), 1000) == 0);
    const Tile from = kingdom.city(player), to = kingdom.city(lord);
    // The way is reckoned for this player, so that whatever his technology does to his speed is in
    // it.
    const HostTime way = kingdom.ask(player, [&](Request& request) { return marches::way(request, {{.player = player}}, from, to); });
    // On a way under four minutes, half of it is shorter than the two minutes of silence, and the
    // army is expected to be seen from the halfway point. On a way of three minutes the looks fall
    // at 88 and 92 seconds.
    REQUIRE(way < 4min);
    kingdom.pass(way / 2 - 2s);
    CHECK(seen() == 0);
    kingdom.pass(4s);
    // 1000 marched, and a tenth of them is hidden.
    CHECK(seen() == 900);
}

TEST_CASE("a city moves when its armies are home, and whoever was marching on it turns round")
{
    TestKingdom kingdom{2};
    const PlayerId player = kingdom.players.front(), lord = kingdom.players.back();
    const Tile home = kingdom.city(lord);
    kingdom.on(lord, [](Request& request) { Goods{request}.change(SpecialItem::RANDOM_PORTIAL, 1); });
    REQUIRE(kingdom.march(player, home, 100) == 0);
    // The lord needs an army of his own outside, or the first attempt to move wouldn't be refused.
    REQUIRE(kingdom.march(lord, kingdom.nearest(lord, MapBlockCate::Block_Resources)->tile, 10) == 0);
    tutorial::MoveCityPB wish;
    wish.set_randmove(true);
    const auto move = [&] {
        return kingdom.ask(lord, [&](Request& request) { return orders::give(request, CMD_CITY_MODULE, CTS_MOVE_CITY, wish); });
    };
    CHECK(move() == ErrDefine::Err_Armies_Out);
    // Called back in the moment it left, the army has hardly any way to walk, so two seconds are
    // enough to have it home.
    kingdom.on(lord, [](Request& request) { marches::leave(request, marches::armiesOf(request).front().id); });
    kingdom.turn(2s);
    REQUIRE(move() == 0);
    CHECK(kingdom.city(lord) != home);
    // The old tile must be empty, otherwise the army still marching there would find a city that
    // has moved away.
    CHECK_FALSE(kingdom.ask(lord, [&](Request& request) { return world::find(request, home); }));
    kingdom.pass(5min, 1s);
    CHECK(kingdom.armies(player).empty());
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM mail WHERE kind = 11") == 0);
    CHECK(number(kingdom.host->db(), fmt::format("SELECT count(*) FROM mail WHERE player = {}", player)) == 1);  // why he comes home
    checkWorld(kingdom);
}

TEST_CASE("a lord whom nobody plays is plundered once, and comes for his goods eight hours later")
{
    TestKingdom kingdom{1};
    const PlayerId player = kingdom.players.front();
    const PlayerId lord = 1'000'000 + people::firstLord + 61;
    // This lord isn't among the kingdom's players, so he has to be met before his city can be
    // looked up.
    const Tile city = kingdom.ask(player, [&](Request& request) {
        people::meet(request, lord);
        return world::cityOf(request.about(lord));
    });
    // Takes away each soldier at home, so that the plunder doesn't depend on a battle.
    kingdom.on(lord, [](Request& request) {
        for (const auto& [troop, count] : troops::in(request, troops::home))
            Goods{request}.change(troop, -static_cast<double>(count));
    });
    kingdom.on(player, [](Request& request) {
        Goods{request}.change(spearman, 50'000);
        city::slow(request, {Build_Cate::Build_Castle, 1}, 0.5, 1h);  // only fields yield less to him
    });
    REQUIRE(kingdom.march(player, city, 2500) == 0);
    const auto loot = [&] { return number(kingdom.host->db(), "SELECT coalesce(sum(count), 0) FROM army_load"); };
    // Looks every 10 seconds, for 20 minutes at most, and stops at the first loot. Waiting a fixed
    // time could miss it, because the load is gone from the table once the army is home.
    for (int i = 0; i < 120 && loot() == 0; ++i)
        kingdom.pass(10s, 10s);
    // A full load for each of the 2500, so the slowed castle has cost him nothing here.
    CHECK(loot() == 2500 * *TroopLT::GetLoad(spearman, 1));
    kingdom.pass(20min, 10s);
    CHECK(kingdom.armies(player).empty());
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM due WHERE kind = 1105") == 1);
    // His city was emptied above, so he needs soldiers again before he can come.
    kingdom.on(lord, [](Request& request) { Goods{request}.change(spearman, 500); });
    kingdom.pass(8h, 1min);
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM enemy WHERE enemy > 1900000") == 1);
    checkWorld(kingdom);
}

TEST_CASE("whatever many players order, nobody is lost and nobody is in two places")
{
    TestKingdom kingdom{12};
    // A fixed seed, so that a failure comes back with the same orders.
    std::mt19937 random{11};
    for (int i = 0; i < 700; ++i) {
        anyOrder(kingdom, random);
        // Two orders out of three are given in the same moment as the one before, and then up to
        // 59 seconds pass. Armies thus meet in every stage of their marches.
        if (i % 3 == 0)
            kingdom.turn(std::chrono::seconds{random() % 60});
        if (i % 20 == 0)
            checkWorld(kingdom);
    }
    checkWorld(kingdom);
}

TEST_CASE("an army that nobody has called eats its friend's food, and not his soldiers")
{
    TestKingdom kingdom{4};
    kingdom.ally();
    const PlayerId guest = kingdom.players[0], lord = kingdom.players[3];
    const std::int64_t own = kingdom.soldiers(lord), his = kingdom.soldiers(guest);
    // change adds a difference, so the store is brought to exactly 60,000, whether he had more or
    // less.
    kingdom.on(lord, [](Request& request) { Goods{request}.change(objectCateID::FOOD, 60'000 - Goods{request}.ownedCount(objectCateID::FOOD)); });
    REQUIRE(kingdom.march(guest, kingdom.city(lord), 2500, {}, BattleQueue_Cate::BattleQueue_Help) == 0);
    kingdom.pass(36h, 1h);
    CHECK(kingdom.soldiers(lord) == own);
    // Counted before the march, and soldiers leaves out those who are away: equality means that
    // the 2500 are home again and none has starved.
    CHECK(kingdom.soldiers(guest) == his);
    CHECK(number(kingdom.host->db(), fmt::format("SELECT count(*) FROM mail WHERE player = {} AND kind = {}", guest, int{MessageType::MAIL_ITEM})) ==
          1);
}

TEST_CASE("a lord whom nobody plays calls his friends only against monsters whom he beats alone")
{
    constexpr int alliances = 8;
    TestKingdom kingdom{1};
    const PlayerId player = kingdom.players.front();
    std::set<std::int64_t> seen;
    // Joins one alliance after another and repeats the inner pass until it finds no new rally.
    // With none seen, before starts at 1 to let the first pass in; it is then set to 0, and a pass
    // that adds nothing leaves both equal and ends the loop.
    for (std::int64_t aid = 1'900'001; aid <= 1'900'000 + alliances; ++aid)
        for (std::size_t before = seen.size() + 1; before != seen.size();) {  // until none is left who could call
            before = seen.size();
            kingdom.host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", player, aid);
            kingdom.host->db().run("DELETE FROM rally_offer");
            kingdom.on(player, [&](Request& request) {
                lords::callRally(request);
                for (const Rally& rally : rallies::in(request, 1)) {
                    // The rallies of earlier passes are still listed, so each is fought only once.
                    if (!seen.insert(rally.id).second)
                        continue;
                    std::vector<RoundBattle::Troops> own, monsters;
                    const Army army = marches::armiesOf(request.about(rally.leader)).front();
                    // The leader's own army alone, without friends, is set against the whole camp;
                    // both sides are built anew for each rally.
                    for (const auto& [troop, count] : troops::in(request.about(rally.leader), troops::away(army.id)))
                        own.push_back({troop, 1, count});
                    for (const auto& [troop, lv, count] : *WorldMapLT::GetTroop(rally.block))
                        monsters.push_back({troop, int(lv), std::llround(count)});
                    CHECK(RoundBattle::fight(own, monsters, {.losesHeart = 0.5}).attackersWin);
                    // Asked of the same list after the fight. The limit is the share at which the
                    // attackers were told to lose heart.
                    CHECK(RoundBattle::lostShare(own) < 0.5);
                }
            });
        }
    // Without this the case would pass even if no lord ever called.
    CHECK(seen.size() > 10);
}

TEST_CASE("a rally waits for friends, and they fight as one")
{
    TestKingdom kingdom{6};
    kingdom.ally();
    const PlayerId leader = kingdom.players[0], friendOfHis = kingdom.players[3], enemy = kingdom.players[1];
    tutorial::DeclareBattlePB call;
    *call.mutable_defpos() = kingdom.city(enemy).point();
    call.set_time(900);
    call.add_trooplist()->set_troopid(spearman);
    call.mutable_trooplist(0)->set_count(500);
    const auto declare = [&](PlayerId who) {
        return kingdom.ask(who, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE, call); });
    };
    // He would be attacking his own city. The refusal must leave no rally behind, for the id 1
    // used below belongs to the leader's.
    CHECK(declare(enemy) != 0);
    REQUIRE(declare(leader) == 0);

    tutorial::ArmyPB join;
    *join.mutable_targetpos() = kingdom.city(leader).point();
    join.set_cate(BattleQueue_Cate::BattleQueue_AllianceHelp);
    // The first rally of a new kingdom has the id 1.
    join.set_declareid(1);
    *join.mutable_trooplist() = call.trooplist();
    const auto follow = [&](PlayerId who) {
        return kingdom.ask(who, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, join); });
    };
    CHECK(follow(enemy) != 0);
    REQUIRE(follow(friendOfHis) == 0);
    kingdom.pass(4min, 1s);
    CHECK(kingdom.armies(friendOfHis).front().stand == Stand::Rally);
    checkWorld(kingdom);

    // He may think better of it, and come again; the others go on waiting.
    tutorial::QuestBattlePB without;
    // Withdraws one companion, not the rally: the leader's army must still stand there afterwards.
    without.set_declarebattleid(1);
    REQUIRE(kingdom.ask(friendOfHis, [&](Request& request) {
        return orders::give(request, CMD_WORLD_MAP_MODULE, CTS_CANCEL_ALLIANCE_DECLARE_BATTLE, without);
    }) == 0);
    kingdom.pass(4min, 1s);
    CHECK(kingdom.armies(friendOfHis).empty());
    CHECK(kingdom.armies(leader).front().stand == Stand::Rally);
    REQUIRE(follow(friendOfHis) == 0);
    // Eight of the rally's 15 minutes (900 seconds) have gone. These 15 cover the seven that
    // remain, the march, the battle and the way home.
    kingdom.pass(15min, 1s);
    checkWorld(kingdom);
    auto row = kingdom.host->db().query("SELECT letter FROM mail WHERE player = ? AND kind = ?", friendOfHis, int{MessageType::MAIL_BATTLE_RESULT});
    REQUIRE(row.step());
    tutorial::Mail letter;
    letter.ParseFromString(row.get<std::string>(0));
    // The friend's own report lists two attacking armies, his and the leader's, which shows that
    // they fought in one battle.
    CHECK(letter.battleresult().atkarmylist_size() == 2);
    CHECK(kingdom.armies(leader).empty());
    CHECK(kingdom.armies(friendOfHis).empty());
}

TEST_CASE("whoever was to be attacked, and who came to help, hear that the rally is off, whatever has ended it")
{
    TestKingdom kingdom{6};
    kingdom.ally();
    const PlayerId leader = kingdom.players[0], enemy = kingdom.players[1], companion = kingdom.players[3];
    tutorial::DeclareBattlePB call;
    *call.mutable_defpos() = kingdom.city(enemy).point();
    call.set_time(900);
    call.add_trooplist()->set_troopid(spearman);
    call.mutable_trooplist(0)->set_count(500);
    REQUIRE(kingdom.ask(leader, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE, call); }) == 0);
    tutorial::ArmyPB join;
    *join.mutable_targetpos() = kingdom.city(leader).point();
    join.set_cate(BattleQueue_Cate::BattleQueue_AllianceHelp);
    join.set_declareid(1);
    *join.mutable_trooplist() = call.trooplist();
    REQUIRE(kingdom.ask(companion, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, join); }) == 0);
    const auto letters = [&](int kind, PlayerId reader) {
        return number(kingdom.host->db(), fmt::format("SELECT count(*) FROM mail WHERE player = {} AND kind = {}", reader, kind));
    };
    CHECK(letters(MessageType::MAIL_ALLIANCE_DECLARE, enemy) == 1);
    CHECK(letters(MessageType::MAIL_CANCEL_ALLIANCE_DECLARE, enemy) == 0);
    // doctest runs the whole case anew for each subcase, so both start with a fresh kingdom and a
    // waiting rally, and the checks before and after them hold for both endings.
    SUBCASE("the leader leaves his friends")
    {
        kingdom.quit(leader);
        CHECK(letters(MessageType::MAIL_CANCEL_ALLIANCE_DECLARE, companion) == 1);
    }
    SUBCASE("he takes a truce, and the others read why they go home")
    {
        // The truce lasts an hour, well beyond the 15 minutes of waiting, so it is in force when
        // the rally would set out.
        kingdom.ask(enemy, [](Request& request) {
            buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 1h);
            return 0;
        });
        kingdom.pass(16min, 1s);
        // Here the friends get a letter with the reason instead of the cancellation, and nobody
        // gets both.
        CHECK(letters(MessageType::MAIL_ITEM, leader) == 1);
        CHECK(letters(MessageType::MAIL_ITEM, companion) == 1);
        CHECK(letters(MessageType::MAIL_CANCEL_ALLIANCE_DECLARE, companion) == 0);
    }
    // However the rally ended, the enemy hears of it exactly once, and the leader isn't sent the
    // cancellation of his own call.
    CHECK(letters(MessageType::MAIL_CANCEL_ALLIANCE_DECLARE, enemy) == 1);
    CHECK(letters(MessageType::MAIL_CANCEL_ALLIANCE_DECLARE, leader) == 0);
}

TEST_CASE("a rally ends as soon as its target has gone")
{
    TestKingdom kingdom{6};
    kingdom.ally();
    const PlayerId leader = kingdom.players[0];
    Tile target;
    {
        // Takes the nearest monster, by steps along x and y. The query lives in a block of its
        // own, so the unfinished read is closed before the orders write.
        auto row = kingdom.host->db().query("SELECT kingdom, x, y FROM ground WHERE cate = ? ORDER BY abs(x - ?) + abs(y - ?)",
                                            int{MapBlockCate::Block_Monster}, kingdom.city(leader).x, kingdom.city(leader).y);
        REQUIRE(row.step());
        target = {row.get<int>(0), row.get<int>(1), row.get<int>(2)};
    }
    tutorial::DeclareBattlePB call;
    *call.mutable_defpos() = target.point();
    call.set_time(900);
    call.add_trooplist()->set_troopid(spearman);
    call.mutable_trooplist(0)->set_count(500);
    REQUIRE(kingdom.ask(leader, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE, call); }) == 0);
    kingdom.ask(kingdom.players[1], [&](Request& request) {  // he was quicker
        world::clear(request, target);
        return 0;
    });
    // No time has passed since the monster went: clearing the tile itself ends the rally, not the
    // end of its waiting time.
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM rally") == 0);
    CHECK(number(kingdom.host->db(), fmt::format("SELECT count(*) FROM mail WHERE player = {}", leader)) == 1);
    // The leader's soldiers were still waiting in his city, so one second is enough to have them
    // back.
    kingdom.turn(1s);
    CHECK(kingdom.armies(leader).empty());
    checkWorld(kingdom);
}

TEST_CASE("friends help, trade, rally and quarrel, and when all alliances are gone everybody comes home")
{
    TestKingdom kingdom{12};
    kingdom.ally();
    std::mt19937 random{3};
    for (int i = 0; i < 900; ++i) {
        anyFriendsOrder(kingdom, random);
        if (i % 3 == 0)
            kingdom.turn(std::chrono::seconds{random() % 60});
        if (i % 20 == 0) {
            checkWorld(kingdom);
            checkMeals(kingdom);
        }
    }
    checkWorld(kingdom);
    // Makes sure that the random orders have really led to such letters; a run in which nearly
    // everything is refused would prove nothing.
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM mail WHERE kind = 22") > 20);
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM mail WHERE kind = 20") > 10);
    for (const PlayerId player : kingdom.players)
        kingdom.quit(player);
    // Looks only after the last player has quit. By then no army may still stand with a friend or
    // wait in a rally: each is marching or holds open ground.
    for (const PlayerId player : kingdom.players)
        for (const Army& army : kingdom.armies(player))
            CHECK((army.stand == Stand::Marching || army.stand == Stand::Ground));
    // No rally may be left whose time is still to come, or it would set out for an alliance that
    // is gone.
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM rally WHERE timeID IN (SELECT timeID FROM due)") == 0);
}

namespace {

// Rounds of orders with hours between them, on a host that is looked at as often as `step` says.
std::string playedWorld(int lords, int rounds, int orders, engine::Duration between, engine::Duration step, bool restarts)
{
    // Declared before the kingdom and therefore destroyed after it, so the database is closed when
    // its folder is removed. The world lies in a file because a restarted host has to find it
    // again.
    const TemporaryFolder folder;
    TestKingdom kingdom{lords, folder.path / "world.db"};
    kingdom.ally();
    std::mt19937 random{5};
    for (int round = 0; round < rounds; ++round) {
        // All orders of a round are given in one moment, and only then do the hours pass. Every
        // run therefore gives its orders at the same times, whatever its step.
        for (int i = 0; i < orders; ++i)
            anyFriendsOrder(kingdom, random);
        // Restarts after the orders and before the hours, when armies are on the road, so what the
        // host kept only in memory would be missed now.
        if (restarts)
            kingdom.restart();
        kingdom.pass(between, step);
        checkWorld(kingdom);
    }
    // SQLite keeps the highest id it has given out here, so marches long finished and deleted are
    // counted too.
    MESSAGE(number(kingdom.host->db(), "SELECT seq FROM sqlite_sequence WHERE name = 'march'"), " marches of ", lords, " lords");
    return worldText(kingdom.host->db());
}

}

TEST_CASE("the world ends the same, looked at every minute, once after hours, or with restarts")
{
    // Six hours of play in each run. Every round of two hours is looked at 120 times here, once in
    // the second run and four times in the third, which also restarts in each round.
    const std::string often = playedWorld(8, 3, 40, 2h, 1min, false);
    CHECK(often == playedWorld(8, 3, 40, 2h, 2h, false));
    CHECK(often == playedWorld(8, 3, 40, 2h, 30min, true));
}

// REALM_LORDS=500 plays a whole day of them, some 17,000 marches.
TEST_CASE("a day of a full kingdom loses nobody, whether the host restarts or not")
{
    const char* const wish = std::getenv("REALM_LORDS");
    // Without the variable the case ends at once and counts as passed, which keeps the long run
    // out of everyday testing.
    if (!wish)
        return;
    // Text that isn't a number makes stoi throw, and the case fails instead of playing some
    // default.
    const int lords = std::stoi(wish);
    // Four orders for each lord and hour: with 500 lords that is 2000 a round and 48,000 in the 24
    // rounds, many of which are refused or are no marches. This run restarts every hour and looks
    // once; the other never restarts and looks 60 times an hour.
    const std::string rarely = playedWorld(lords, 24, lords * 4, 1h, 1h, true);
    CHECK(rarely == playedWorld(lords, 24, lords * 4, 1h, 1min, false));
}
