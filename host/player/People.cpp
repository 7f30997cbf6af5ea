/*
 * Fills kingdoms with lords whom nobody plays and lets them keep pace with the players. The tables
 * give each lord a row, and his player id is built from kingdom and row index, so either can be
 * worked out from the other. settle puts the cities on the map and unite founds the alliances, but
 * a lord's own city and goods come into being when meet first sees him. Later meetings let him
 * grow and recover by the time that has passed. Names, faces, power and achievements follow from
 * fixed arithmetic, so the same lord turns out the same without anything being drawn at random.
 */
#include "host/player/People.h"

#include "app/config/Table.h"
#include "app/config/city/BuildLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/logic/world/Terrain.h"
#include "host/alliance/Alliances.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Production.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/player/Players.h"
#include "host/troop/Troops.h"
#include "host/world/Kingdom.h"
#include "host/world/World.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <string_view>

using namespace std::chrono_literals;

namespace {

// Serves two purposes: the time in which losses come back in full, and the least time between two
// ransoms.
constexpr HostTime recovery = 7 * 24h;

// Index must be unique, since the table is searched by it, and it must stay the same for a living
// world, since it is part of the player id. Alliance 0 means that the lord belongs to none.
struct LordRow {
    int Index;
    std::string Name;
    std::string City;
    int Castle;
    int Alliance;
    int Post;
    bool IsWoman;
    int x, y;

    // The values are listed in the order of the fields, so a field moved above must move here,
    // too. A place with fewer than two numbers throws.
    static LordRow read(const TableRow& row)
    {
        const auto place = row.integers("Pos");
        return {row.integer("Index"),      row.text("Name"), row.text("City"), row.integer("Castle"), row.integer("Alliance"), row.integer("Post"),
                row.integer("Woman") != 0, place.at(0),      place.at(1)};
    }
};

struct NameRow {
    std::string Woman, Man, Family;

    static NameRow read(const TableRow& row) { return {row.text("Woman"), row.text("Man"), row.text("Family")}; }
};

struct AllianceRow {
    int Map;
    int Index;
    std::string Name;
    std::string Sign;
    int Badge, Language, AutoJoin, Introduction;

    static AllianceRow read(const TableRow& row)
    {
        return {row.integer("Map"),   row.integer("Index"),    row.text("Name"),        row.text("Sign"),
                row.integer("Badge"), row.integer("Language"), row.integer("AutoJoin"), row.integer("Introduction")};
    }
};

const Table<AllianceRow>& madeUpAlliances()
{
    static const Table<AllianceRow> table{"L_PeopleAlliance"};
    return table;
}

const Table<LordRow>& lords()
{
    static const Table<LordRow> table{"L_People", &LordRow::Index};
    return table;
}

const Table<NameRow>& names()
{
    static const Table<NameRow> table{"L_PeopleName"};
    return table;
}

// Takes the kingdom off the id and looks up what remains above firstLord. With the numbers written
// out in ownPower below, lord 3910007 is row 7 of kingdom 3. Anyone who isn't made up gives null.
const LordRow* find(PlayerId lord)
{
    return people::isMadeUp(lord) ? lords().find(static_cast<int>(lord % people::playersOfServer - people::firstLord)) : nullptr;
}

// Any number is good, since it wraps around at the end of the table; the table must not be empty.
const NameRow& drawn(PlayerId number)
{
    return names().rows()[std::size_t(number) % names().rows().size()];
}

// Who lives in a lord's city. The table names those of the first map; on others live other people, with faces that fit.
struct Person {
    std::string name;
    std::string city;
    int face;
};

// On other maps the row gives only its index and sex, and names and face are picked from them by
// fixed steps. Changing a step or the order of the name table would give other people to kingdoms
// founded later.
Person personOf(const LordRow& row, int map)
{
    if (map == Terrain::firstMap)
        return {row.Name, row.City, row.Index};
    constexpr std::array<std::string_view, Terrain::maps> homes{"Rest", "Hall", "Mill", "Hold", "Ford", "Watch"};
    const NameRow& first = drawn(row.Index + 17 * map);
    // Two lords whose indexes lie a whole name table apart get the same first name. The quotient
    // then moves the family name on by one row, so their full names still differ.
    const std::string& family = drawn(5 * row.Index + row.Index / int(names().rows().size()) + 7 * map).Family;
    std::vector<int> faces;
    for (const LordRow& each : lords().rows())
        if (each.IsWoman == row.IsWoman)
            faces.push_back(each.Index);
    // Faces are shifted around the circle of lords of the same sex, so no two of them share one on
    // the same map. With 40 faces, position 35 on map 1 gets (35 + 11) % 40 = 6.
    const auto own = std::size_t(std::ranges::find(faces, row.Index) - faces.begin());
    return {(row.IsWoman ? first.Woman : first.Man) + " " + family, family + "'s " + std::string{homes[std::size_t(map)]},
            faces[(own + std::size_t(11 * map)) % faces.size()]};
}

Tile placeOf(const LordRow& row, int kingdom, int map)
{
    const auto [x, y] = Terrain::settledAt(map, row.x, row.y);
    return {kingdom, x, y};
}

// Better castles train better soldiers. The best lords are rivals, too: whatever the best player gains, they gain a part of it.
Soldiers garrison(int castle, double bestPower)
{
    constexpr int rival = 14, top = 19;
    constexpr double partOfRival = 0.5;
    constexpr std::array kinds{0, 1, 2};
    const int rank = castle >= 20 ? 83000 : castle >= rival ? 82000 : castle >= 8 ? 81000 : 80000;
    // From castle 14 on, a part of the best player's power is turned into soldiers. At castle 19
    // and a best power of 600000 it is 0.5 * 600000 / 3 = 100000 for each kind, which is then
    // divided by the power of one soldier.
    const double gained = castle >= rival ? partOfRival * bestPower * std::pow(double(castle) / top, 2) / double(kinds.size()) : 0;
    Soldiers soldiers;
    for (const int kind : kinds)
        soldiers[rank + kind] = std::int64_t{16} * castle * castle + std::int64_t(gained / TroopLT::GetPower(rank + kind, 1).value_or(1));
    return soldiers;
}

// Lords of equal castles differ a little, each in his own way, and so does each kingdom's lord of one name.
PlayerId ownWay(PlayerId lord)
{
    return (lord % people::playersOfServer - people::firstLord) * 613 + lord / people::playersOfServer * 389;
}

// The remainder runs from 0 to 996, so the factor lies between 0.9 and 1.1. Castle 10 gives about
// 49882 on average and between 44893 and 54870 for single lords. The result depends on id and
// castle alone, and grow relies on that when it takes the difference of two calls.
double powerOf(PlayerId lord, int castle)
{
    return std::round(250 * std::pow(castle, 2.3) * (1 + 0.1 * (static_cast<double>(ownWay(lord) % 997) / 498 - 1)));
}

// None has done all that the others have.
void achieve(const Request& lord, int castle)
{
    std::set<int> done;
    for (const AchievementRow& each : TaskLT::Achievement()) {
        // One achievement opens the next, and done fills as the loop goes, so this works only
        // where the table names the earlier one first.
        const bool isOpen = each.PTID == 1 || done.contains(each.PTID);
        if (isOpen && (ownWay(lord.player) + each.achievementID * 71) % 100 < 2 * castle && done.insert(each.achievementID).second)
            lord.db().run("INSERT OR IGNORE INTO achievement (player, achievement, at, paid) VALUES (?, ?, ?, 1)", lord.player, each.achievementID,
                          lord.now.count());
    }
}

// Looks at ids below firstFighter within the kingdom and gives 0 if there are none, in which case
// garrison adds nothing for rivalry.
double bestPowerOf(const Request& request, int kingdom)
{
    const PlayerId first = kingdom * people::playersOfServer;
    return request.db()
        .value<double>("SELECT count FROM item WHERE object = 345 AND player >= ? AND player < ? ORDER BY count DESC LIMIT 1", first,
                       first + people::firstFighter)
        .value_or(0);
}

int bestPlayerOf(const Request& request, int kingdom)
{
    const PlayerId first = kingdom * people::playersOfServer;
    auto row = request.db().query("SELECT max(lv) FROM building WHERE kind % 100 = 0 AND kind <= ? AND player >= ? AND player < ?",
                                  int{Build_Cate::Build_UD_Castle}, first, first + people::firstFighter);
    // max over no rows still yields one row, holding NULL, hence the second test. The level is
    // capped at what a castle can reach.
    return row.step() && !row.isNull(0) ? std::min(row.get<int>(0), BuildLT::GetBuildingMaxLevel(Build_Cate::Build_Castle)) : 0;
}

// Must run once for each lord, since it inserts the player row. The city comes before the levels
// and the goods because the update needs its buildings.
void found(Request lord, const LordRow& row, int castle, const Soldiers& soldiers)
{
    engine::Database& db = lord.db();
    const int kingdom = static_cast<int>(lord.player / people::playersOfServer);
    const Person person = personOf(row, zones::mapOf(db, kingdom));
    db.run("INSERT INTO player (id, account, zone, name, cityName) VALUES (?, '', ?, ?, ?)", lord.player, kingdom, person.name, person.city);
    city::found(lord, FirstCity::New);  // also among players who begin with more: what it taught him would be theirs to take
    // Lifts what is already built and leaves places of level 0 alone. The two halls placed next
    // get the castle's level directly.
    db.run("UPDATE building SET lv = ? WHERE player = ? AND lv > 0", castle, lord.player);
    for (const int kind : {Build_Cate::Build_Embassy, Build_Cate::Build_WarHalls})
        city::place(lord, kind, castle, 900 + kind % 100);
    Goods goods{lord};
    // change adds to what is there, so the present icon is subtracted: with 5 owned and 12 wanted
    // it adds 7.
    goods.change(objectCateID::ICON, PlayerLT::lordIcon(person.face) - goods.ownedCount(objectCateID::ICON));
    goods.change(objectCateID::POWER, powerOf(lord.player, castle));
    for (const auto& [troop, count] : soldiers)
        goods.change(troop, static_cast<double>(count));
    for (const int resource : production::resources())
        goods.change(resource, 3000.0 * castle * castle);
}

// Castles never shrink: if the best player's castle falls or he leaves, the lord stays as he is.
void grow(Request lord, int castle, const Soldiers& better)
{
    const int before = HostCity{lord}.castleLevel();
    if (castle <= before)
        return;
    lord.db().run("UPDATE building SET lv = ? WHERE player = ? AND lv > 0", castle, lord.player);
    Goods goods{lord};
    // Adds the difference between the two castles instead of setting a value, so whatever else has
    // changed his power stays in it.
    goods.change(objectCateID::POWER, powerOf(lord.player, castle) - powerOf(lord.player, before));
    // If the new garrison is of the same rank as before, the soldiers stay and recover fills up
    // the numbers. From castle 7 to 8 the rank changes from 80000 to 81000, so those at home are
    // exchanged below; soldiers on the march keep their old rank.
    if (better.contains(garrison(before, 0).begin()->first))
        return;
    for (const auto& [troop, count] : troops::in(lord, troops::home))
        goods.change(troop, -static_cast<double>(count));
    for (const auto& [troop, count] : better)
        goods.change(troop, static_cast<double>(count));
}

// The share of a week that has passed comes back of everything that is missing.
void recover(Request lord, int castle, const Soldiers& soldiers, HostTime since)
{
    const double share = std::min(1.0, std::chrono::duration<double>(since) / std::chrono::duration<double>(recovery));
    Goods goods{lord};
    for (const auto& [troop, whole] : soldiers)
        if (const std::int64_t missing = whole - troops::count(lord, troop); missing > 0)
            goods.change(troop, std::ceil(static_cast<double>(missing) * share));
    for (const int resource : production::resources())
        if (const double missing = 3000.0 * castle * castle - goods.ownedCount(resource); missing > 0)
            goods.change(resource, std::floor(missing * share));
}

// May run for several players of one kingdom, since what unite has written once does no harm when
// written again.
const Gift allianceOfLords{"alliances_of_lords", [](Request& request) { people::unite(request, accounts::zoneOf(request.db(), request.player)); }};

// A lord has a row from his first meeting on. paid begins at 0, long before any week ago, so his
// first ransom can be asked for at once.
const Feature peopleFeature{R"(
    CREATE TABLE IF NOT EXISTS lord (
        player INTEGER PRIMARY KEY,
        seen INTEGER NOT NULL,
        paid INTEGER NOT NULL DEFAULT 0);
)",
                            {}};
// Where players begin with a grown city lords had one, too, and its altar made their heroes worth a ransom each hour.
const WorldChange altars{"2027-01-02 lords have no altar", "DELETE FROM building WHERE kind = 20012 AND player % 1000000 >= 910000;"};

// The same factor as in powerOf: the remainder less 498, divided by 498, lies between -1 and 1.
// The divisor is written 498.0 because SQL would otherwise divide whole numbers and drop the
// fraction. Both must agree, since grow adds differences of powerOf to this count.
const WorldChange ownPower{"2027-01-02 lords of equal castles differ in power", R"(
    UPDATE item SET count = round(count * (1 + 0.1 * (((player % 1000000 - 910000) * 613 + player / 1000000 * 389) % 997 - 498) / 498.0))
        WHERE object = 345 AND player % 1000000 > 910000;
)"};

}

// These are the places the table means for the lords, whether or not they live there yet; settle
// may have to move one.
std::vector<Tile> people::placesIn(const Request& request, int kingdom)
{
    const int map = zones::mapOf(request.db(), kingdom);
    std::vector<Tile> places;
    for (const LordRow& row : lords().rows())
        places.push_back(placeOf(row, kingdom, map));
    return places;
}

// Alliances are looked after even where the cities already stand. The first lord of the table
// stands for all: if he has ground in this kingdom, nothing more is placed.
void people::settle(const Request& request, int kingdom)
{
    unite(request, kingdom);
    if (request.db()
            .query("SELECT 1 FROM ground WHERE player = ? AND player != 0", kingdom * playersOfServer + firstLord + lords().rows().front().Index)
            .step())
        return;
    const int map = zones::mapOf(request.db(), kingdom);
    for (const LordRow& row : lords().rows()) {
        const PlayerId lord = kingdom * playersOfServer + firstLord + row.Index;
        Tile tile = placeOf(row, kingdom, map);
        // Someone may already hold the place meant for the lord, in which case a free one nearby
        // is sought.
        if (world::find(request, tile))
            tile = world::freeNear(request, tile, 0).value_or(tile);
        // Only the ground is written here. The player behind it doesn't exist until meet founds
        // him.
        world::putUntold(request, {.tile = tile, .cate = MapBlockCate::Block_City, .player = lord});
    }
}

void people::unite(const Request& request, int kingdom)
{
    engine::Database& db = request.db();
    const PlayerId server = kingdom * playersOfServer;
    if (alliances::find(db, server + firstAlliance + madeUpAlliances().rows().front().Index))
        return;
    const int map = zones::mapOf(db, kingdom);
    // Alliances are picked by the kingdom's map, but Map is no part of the id, which is made of
    // kingdom and Index alone.
    for (const AllianceRow& row : madeUpAlliances().rows()) {
        if (row.Map != map)
            continue;
        db.run("INSERT OR IGNORE INTO alliance (aid, zone, name, sign, badge, flag, language, words, isOpen) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)",
               server + firstAlliance + row.Index, kingdom, row.Name, row.Sign, row.Badge, AllianceLogic::firstFlag, row.Language, row.Introduction,
               row.AutoJoin);
    }
    for (const LordRow& row : lords().rows())
        if (row.Alliance != 0)
            db.run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, ?)", server + firstLord + row.Index,
                   server + firstAlliance + row.Alliance, row.Post);
}

// From the third on all are sergeants. The name follows from the whole player id, so the same lord
// has the same officers' family name each time.
std::string people::officerOf(PlayerId lord, std::size_t rank)
{
    constexpr std::array ranks{"Captain ", "Lieutenant ", "Sergeant "};
    return ranks[std::min(rank, ranks.size() - 1)] + drawn(lord).Family;
}

std::vector<PlayerId> people::lordsOf(int kingdom)
{
    std::vector<PlayerId> found;
    for (const LordRow& row : lords().rows())
        found.push_back(kingdom * playersOfServer + firstLord + row.Index);
    return found;
}

// Gives a fraction, and meet cuts it down. If the best lord of the table has 20 and the best
// player 25, a castle of 10 becomes 12.5 and meet uses 12. While the best player is below the best
// lord, the table's value stands. Whoever isn't a lord gets 0.
double people::castleOf(PlayerId lord, int bestPlayer)
{
    static const int bestLord = std::ranges::max(lords().rows(), {}, &LordRow::Castle).Castle;
    const LordRow* const row = find(lord);
    return row ? row->Castle * std::max(1.0, double(bestPlayer) / bestLord) : 0;
}

// The same lord and event give the same number each time, so nothing needs to be stored and asking
// again changes nothing. The products are meant to wrap around, which unsigned numbers may do.
double people::eagerness(PlayerId lord, std::int64_t event)
{
    std::uint64_t mixed = std::uint64_t(lord) * 0x9E3779B97F4A7C15ull + std::uint64_t(event);
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9ull;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBull;
    const double part = double(mixed >> 11) / double(1ull << 53);
    // part is at least 0 and below 1, and squaring it makes low values common: 0.5 gives 0.55, and
    // the average is about 0.73. The result stays below 2.2.
    return 2.2 * part * part;
}

// Asking is paying: the update tests the week and books the payment in one step, and a row comes
// back only if it did. A second call within the week says no, and so does one for a lord who has
// never been met.
bool people::paysRansom(const Request& lord)
{
    auto row = lord.db().query(
        "UPDATE lord SET paid = ? WHERE player = ? AND paid <= ? RETURNING player", lord.now.count(), lord.player, (lord.now - recovery).count());
    return row.step();
}

// Can be called for any player id as often as one likes; real players are passed over, and a lord
// seen within the last hour is left alone.
void people::meet(const Request& request, PlayerId lord)
{
    const LordRow* const row = find(lord);
    if (!row)
        return;
    HostTime seen{};
    {
        auto known = request.db().query("SELECT seen FROM lord WHERE player = ?", lord);
        if (known.step())
            seen = known.get<HostTime>(0);
    }
    // A seen of zero means never met. Such a lord is founded only if his kingdom stands already.
    if (seen > request.now - 1h || (seen == HostTime{} && !kingdom::stands(request, int(lord / playersOfServer))))
        return;
    // Written before the work below, so that a further call for the same lord at this time ends at
    // the test above and doesn't found him twice.
    request.db().run("INSERT INTO lord (player, seen) VALUES (?, ?) ON CONFLICT DO UPDATE SET seen = excluded.seen", lord, request.now.count());
    const int kingdom = int(lord / playersOfServer);
    const int castle = int(castleOf(lord, bestPlayerOf(request, kingdom)));
    const Soldiers soldiers = garrison(castle, bestPowerOf(request, kingdom));
    achieve(request.about(lord), castle);
    if (seen == HostTime{})
        return found(request.as(lord), *row, castle, soldiers);
    // Growth comes first: recover measures against the new garrison, and soldiers of the old rank
    // brought back before would be dismissed again by grow.
    grow(request.as(lord), castle, soldiers);
    recover(request.as(lord), castle, soldiers, request.now - seen);
}
