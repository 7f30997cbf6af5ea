/*
 * Fills a kingdom's map with monsters, fields, throne and lords, gives cities their places, and
 * brings back what was taken from the ground. found fills a map once; settle then places cities
 * near the latest newcomer's, loosening the spacing and at last clearing the city of somebody who
 * has given up. What is taken away comes back through a due thing whose single number holds tile
 * and block, while its kind tells whether it returns nearby or in the same ring. The ground table
 * is the state that these steps share.
 */
#include "host/world/Kingdom.h"

#include "app/config/Certain.h"
#include "app/config/TableRow.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/march/MarchLogic.h"
#include "app/logic/world/Terrain.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/LeftOut.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/march/Marches.h"
#include "host/player/Absence.h"
#include "host/player/People.h"
#include "host/throne/Throne.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

using namespace std::chrono_literals;

namespace {

constexpr int cityRoom = 2;       // free tiles around a new city
constexpr int neighbourhood = 5;  // where a newcomer finds his first monsters and fields
constexpr int nearOldPlace = 15;
// Coordinates have to stay from 0 to 511 and block numbers below 100000, or packed numbers would
// run into each other. Due things still waiting depend on both values.
constexpr std::int64_t packedSide = 512, packedBlocks = 100'000;  // more than a map has columns, and blocks have numbers

bool isMonster(int block)
{
    return WorldMapLT::Monster().contains(block);
}

// Anything that isn't in the monster table is taken for a field, with the first amount of its
// resource list. A monster whose Time is 0 gets a zero until, and the daily move passes it over.
// Monsters of level 1 are made local.
Ground objectAt(const Tile& tile, int block, HostTime now)
{
    if (!isMonster(block))
        return {.tile = tile,
                .cate = MapBlockCate::Block_Resources,
                .block = block,
                .amount = certain(WorldMapLT::GetTotalResource(block)).front().value};
    const std::chrono::seconds life{WorldMapLT::Monster().at(block).Time};
    return {.tile = tile,
            .cate = MapBlockCate::Block_Monster,
            .block = block,
            .until = life > 0s ? now + life : HostTime{},
            .isLocal = WorldMapLT::Monster().at(block).Lv == 1};
}

bool isFree(const Request& request, const Tile& tile)
{
    return kingdom::isOpenLand(request, tile) && !world::find(request, tile);
}

// Its lord's fields and name lie there.
bool isBesideCity(const Request& request, const Tile& tile)
{
    // BETWEEN takes in both ends, so this covers the tile itself and the eight around it.
    return request.db()
        .query("SELECT 1 FROM ground WHERE kingdom = ? AND x BETWEEN ? AND ? AND y BETWEEN ? AND ? AND cate = ?", tile.kingdom, tile.x - 1,
               tile.x + 1, tile.y - 1, tile.y + 1, int{MapBlockCate::Block_City})
        .step();
}

const PairList& ringsOf(int block)
{
    return isMonster(block) ? WorldMapLT::Monster().at(block).lvRate : WorldMapLT::ResourceGather().at(block).lvRate;
}

Tile anywhere(int kingdom)
{
    const int x = chance::between(WholeDefine::MapMinX, WholeDefine::MapMaxX);
    const int y = chance::between(WholeDefine::MapMinY, WholeDefine::MapMaxY);
    return {kingdom, x, y};
}

// The values of the pairs serve as weights, and the index drawn leads back to the ring in the key.
// The list mustn't be empty.
int drawnRing(const PairList& rings)
{
    std::vector<double> shares;
    for (const Pair& ring : rings)
        shares.push_back(ring.value);
    return (rings.begin() + std::ptrdiff_t(chance::drawn(shares)))->key;
}

// The places that people will come to, with a step around them.
std::set<Tile> keptFree(const Request& request, int kingdom)
{
    // Room 2 keeps 25 tiles for the first city, room 1 keeps nine for each other place. Where
    // squares overlap the set holds a tile once.
    std::set<Tile> places;
    const auto keep = [&](int x, int y, int room) {
        for (int dx = -room; dx <= room; ++dx)
            for (int dy = -room; dy <= room; ++dy)
                places.insert({kingdom, x + dx, y + dy});
    };
    const Tile first = kingdom::firstCity(request, kingdom);
    keep(first.x, first.y, cityRoom);
    for (const Tile& place : people::placesIn(request, kingdom))
        keep(place.x, place.y, 1);
    return places;
}

void fill(const Request& request, int kingdom)
{
    std::set<Tile> taken = keptFree(request, kingdom);
    const int map = zones::mapOf(request.db(), kingdom);
    for (const auto& [x, y] : rows<int, int>(request, "SELECT x, y FROM ground WHERE kingdom = ?", kingdom))
        taken.insert({kingdom, x, y});
    const auto place = [&](int block, int count) {
        for (int i = 0; i < count; ++i) {
            const int ring = drawnRing(ringsOf(block));
            Tile tile;
            // There is no limit on the draws, so the counts in the tables have to fit into the
            // open land of their rings. The insert stands last in the condition: a tile refused by
            // an earlier test must not be marked as taken.
            do
                tile = anywhere(kingdom);
            while (MarchLogic::ringOf(tile) != ring || !Terrain::isOpen(map, tile.x, tile.y) || !WorldMapLT::isPosCanBuild(tile.x, tile.y) ||
                   !taken.insert(tile).second);
            world::putUntold(request, objectAt(tile, block, request.now));
        }
    };
    for (const auto& [block, row] : WorldMapLT::Monster())
        place(block, row.count);
    for (const auto& [block, row] : WorldMapLT::ResourceGather())
        place(block, row.count);

    // stands() looks for the throne, so once it is written the kingdom counts as founded, also for
    // whatever the calls below ask.
    for (const ThroneSite& site : L_Throne())
        world::putUntold(request, {.tile = {kingdom, site.x, site.y},
                                   .cate = site.BlockID == Thorne::Throne ? MapBlockCate::Block_Throne : MapBlockCate::Block_ThroneBarracks,
                                   .block = site.BlockID});
    for (const GuardianRow& guardian : L_Guardian())
        world::putUntold(request, {.tile = {kingdom, guardian.x, guardian.y}, .cate = MapBlockCate::Block_Throne_NPC, .block = guardian.BlockID});
    people::settle(request, kingdom);
    due::begin(request, HostDueKind::WanderersMove, 24h, kingdom);
    throne::startClock(request, kingdom);
}

// Another of its kind, elsewhere in the same ring of the map or near the old place.
void comeUp(Request& request, const Ground& old)
{
    if (!isMonster(old.block) && !isKnown(WorldMapLT::GetTotalResource(old.block), "thing on the map", old.block))
        return;
    constexpr int tries = 300;
    // When no try finds a tile the thing is gone, and nothing books it again.
    for (int i = 0; i < tries; ++i) {
        Tile tile = anywhere(old.tile.kingdom);
        if (old.isLocal) {
            const int dx = chance::between(-nearOldPlace, nearOldPlace);
            const int dy = chance::between(-nearOldPlace, nearOldPlace);
            tile = {old.tile.kingdom, old.tile.x + dx, old.tile.y + dy};
        }
        // The first 151 tries keep away from cities, the other 149 may also take a tile beside
        // one.
        const bool mayCrowd = i > tries / 2;
        if ((old.isLocal || MarchLogic::ringOf(tile) == MarchLogic::ringOf(old.tile)) && isFree(request, tile) &&
            (mayCrowd || !isBesideCity(request, tile))) {
            Ground ground = objectAt(tile, old.block, request.now);
            // objectAt goes by kind and level, so without this a local field would turn into one
            // that may return anywhere in its ring.
            ground.isLocal = old.isLocal;
            return world::put(request, ground);
        }
    }
}

// Place and kind in the one number that a due thing keeps.
std::int64_t packed(const Ground& ground)
{
    // Kingdom 3, x 100, y 200 and block 30306 give (3 * 512 + 100) * 512 + 200 = 837832, and with
    // the block 83783230306. The remainder by 100000 gives the block back, and the rest comes
    // apart by 512.
    return ((ground.tile.kingdom * packedSide + ground.tile.x) * packedSide + ground.tile.y) * packedBlocks + ground.block;
}

void again(Request& request, const Due& due)
{
    const int block = static_cast<int>(due.subject % packedBlocks);
    const std::int64_t place = due.subject / packedBlocks;
    const Tile tile{static_cast<int>(place / packedSide / packedSide), static_cast<int>(place / packedSide % packedSide),
                    static_cast<int>(place % packedSide)};
    // The number has no room for isLocal, so the kind of due thing carries it. Amount and lifetime
    // are made anew from the tables.
    comeUp(request, {.tile = tile, .block = block, .isLocal = due.kind == HostDueKind::GroundComesAgainNearby});
}
const DueKind coming{HostDueKind::GroundComesAgain, again};
const DueKind comingNearby{HostDueKind::GroundComesAgainNearby, again};

// Guests of the holidays strike their camps once a day, all at the same hour.
void moveOn(Request& request, const Due& due)
{
    const int kingdom = static_cast<int>(due.subject);
    // Each run books the next one; fill only starts the first.
    due::begin(request, HostDueKind::WanderersMove, 24h, kingdom);
    for (const auto& [x, y, block] : rows<int, int, int>(
             request, "SELECT x, y, block FROM ground WHERE kingdom = ? AND cate = ? AND until != 0", kingdom, int{MapBlockCate::Block_Monster})) {
        // isLocal stays false, so the camp may turn up anywhere in its ring.
        const Ground leaving{.tile = {kingdom, x, y}, .block = block};
        world::clear(request, leaving.tile);
        comeUp(request, leaving);
    }
}
const DueKind wandering{HostDueKind::WanderersMove, moveOn};

// Free tiles for monsters and fields; those beside other cities only where there are too few.
std::vector<Tile> freeAround(const Request& request, const Tile& city)
{
    std::vector<Tile> places, besideOthers;
    for (int dx = -neighbourhood; dx <= neighbourhood; ++dx)
        for (int dy = -neighbourhood; dy <= neighbourhood; ++dy) {
            const Tile tile{city.kingdom, city.x + dx, city.y + dy};
            // Leaves out the city and the eight tiles around it: of the 121 in the square at most
            // 112 remain.
            if (std::max(std::abs(dx), std::abs(dy)) > 1 && isFree(request, tile))
                (isBesideCity(request, tile) ? besideOthers : places).push_back(tile);
        }
    constexpr std::size_t enough = 30;
    // With 29 good places all those beside other cities are added, with 30 none.
    if (places.size() < enough)
        places.insert(places.end(), besideOthers.begin(), besideOthers.end());
    return places;
}

void surround(Request& request, const Tile& city)
{
    std::vector<Tile> places = freeAround(request, city);
    const auto putThere = [&request](const Tile& place, int block) {
        Ground ground = objectAt(place, block, request.now);
        ground.isLocal = true;
        world::put(request, ground);
    };
    std::vector<Tile> camps;
    std::vector<int> monsters;
    for (const Pair& kind : L_Surroundings())
        for (int i = 0; i < static_cast<int>(kind.value) && !places.empty(); ++i) {
            const auto at = places.begin() + chance::between(0, static_cast<int>(places.size()) - 1);
            // Monsters wait until all camps are drawn, because who gets which is only settled
            // below; fields are put down at once.
            if (isMonster(kind.key)) {
                camps.push_back(*at);
                monsters.push_back(kind.key);
            } else {
                putThere(*at, kind.key);
            }
            places.erase(at);
        }
    // The weakest are the nearest, or a newcomer meets those first who beat him.
    std::ranges::stable_sort(camps, {}, [&city](const Tile& camp) { return std::hypot(camp.x - city.x, camp.y - city.y); });
    std::ranges::stable_sort(monsters, {}, [](int monster) { return WorldMapLT::Monster().at(monster).Lv; });
    // Both lists grew together and so have the same length: the lowest level gets the nearest
    // camp.
    for (std::size_t i = 0; i < camps.size(); ++i)
        putThere(camps[i], monsters[i]);
}

// The more people a kingdom has, the closer they move together.
int roomFor(PlayerId player)
{
    constexpr PlayerId many = 400;
    constexpr PlayerId crowd = 1200;
    // The id's place within its server's range: 399 gets two free tiles around it, 400 one, and
    // from 1200 on none.
    const PlayerId before = player % people::playersOfServer;
    return before < many ? cityRoom : before < crowd ? 1 : 0;
}

// Where the map is full, whoever has given up makes room, the longest away first.
std::optional<Tile> leftByOthers(Request& request, int kingdom)
{
    for (const auto& [player] :
         rows<PlayerId>(request,
                        "SELECT player.id FROM ground JOIN player ON player.id = ground.player "
                        "WHERE ground.player != 0 AND kingdom = ? AND cate = ? ORDER BY lastLogin, player.id",
                        kingdom, int{MapBlockCate::Block_City})) {
        const Request gone = request.about(player);
        // A lord with armies still out keeps his city, even if he has given up.
        if (!absence::hasGivenUp(gone) || !marches::armiesOf(gone).empty())
            continue;
        const Tile place = *world::findCity(gone);
        world::clear(request, place);
        return place;
    }
    return std::nullopt;
}

// Where the latest newcomer lives; before anybody has come, the first city's place.
Tile lastSettled(const Request& request, int kingdom)
{
    const PlayerId first = kingdom * people::playersOfServer;
    // The range takes in this kingdom's own ids below firstFighter, so somebody who moved here
    // from elsewhere doesn't shift the place. The unary plus keeps SQLite from using an index on
    // kingdom or cate, so it is left to find the rows by player.
    auto row = request.db().query("SELECT x, y FROM ground WHERE player != 0 AND player BETWEEN ? AND ? AND +kingdom = ? AND +cate = ? "
                                  "ORDER BY player DESC LIMIT 1",
                                  first, first + people::firstFighter - 1, kingdom, int{MapBlockCate::Block_City});
    return row.step() ? Tile{kingdom, row.get<int>(0), row.get<int>(1)} : kingdom::firstCity(request, kingdom);
}

} // namespace

namespace kingdom {

Tile firstCity(const Request& request, int kingdom)
{
    const auto [x, y] = Terrain::settledAt(zones::mapOf(request.db(), kingdom), 175, 70);
    return {kingdom, x, y};
}

bool isOpenLand(const Request& request, const Tile& tile)
{
    // isOnMap goes first, so the lookups by coordinates only see tiles of the map. Whether
    // something stands there already isn't asked.
    return tile.isOnMap() && WorldMapLT::isPosCanBuild(tile.x, tile.y) && Terrain::isOpen(zones::mapOf(request.db(), tile.kingdom), tile.x, tile.y);
}

bool stands(const Request& request, int kingdom)
{
    return request.db().query("SELECT 1 FROM ground WHERE kingdom = ? AND cate = ? LIMIT 1", kingdom, int{MapBlockCate::Block_Throne}).step();
}

void found(const Request& request, int kingdom)
{
    if (!stands(request, kingdom))
        fill(request, kingdom);
}

Tile settle(Request& request, int kingdom)
{
    found(request, kingdom);
    const Tile last = lastSettled(request, kingdom);
    std::optional<Tile> place;
    // Starting from room 2 this looks for two free tiles around, then one, then none. Only when
    // even that fails does somebody else's city go.
    for (int room = roomFor(request.player); room >= 0 && !place; --room)
        place = world::freeNear(request, last, room);
    if (!place)
        place = leftByOthers(request, kingdom);
    // refuse must not return here, as the empty place would be read below.
    if (!place)
        request.refuse(ErrDefine::Err_Kingdom_Full);
    world::put(request, {.tile = *place, .cate = MapBlockCate::Block_City, .player = request.player});
    return *place;
}

Tile settleNewcomer(Request& request, int kingdom)
{
    const Tile place = settle(request, kingdom);
    surround(request, place);
    return place;
}

}

void world::takeAway(Request& request, const Ground& ground)
{
    // Fields come back after 600 seconds, monsters after the RefreshTime of their row.
    const std::chrono::seconds pause{isMonster(ground.block) ? WorldMapLT::Monster().at(ground.block).RefreshTime : 600};
    due::begin(request, ground.isLocal ? HostDueKind::GroundComesAgainNearby : HostDueKind::GroundComesAgain, pause, packed(ground));
    clear(request, ground.tile);
}
