/*
 * Keeps the world map in the table ground, which has a row only for a tile where something stands;
 * a tile without a row starts out as idle ground, its kind taken from the static map. Requests
 * read rows into Ground, described turns them into block records and lets each TilePart add its
 * share, and the records go out together as one MapDataPB. Whoever changes the ground through put
 * or clear leaves the tile in MapNews, which later draws it afresh for the players concerned.
 * Asking for a city with cityOf can found one, so even a reading request may write.
 */
#include "host/world/World.h"

#include "app/config/Certain.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/world/Terrain.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/core/LeftOut.h"
#include "host/core/Pairs.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/world/Kingdom.h"

#include <algorithm>
#include <set>
#include <stdexcept>

namespace {

// Half of the 25 x 25 tiles that an answer holds: somewhat more than a screen in each direction.
constexpr int sight = 12;
// The widest range that a search tries. The finds are then described within an area of the same
// range, so all of them lie inside it.
constexpr int searchRange = 64;
constexpr int mostFound = 30;
// Counts for fields only, by the kind of their resource. Monsters are given mostFound here
// instead, which limits nothing further.
constexpr int mostFoundOfEach = 5;

// read takes these by position, so a column that is added or moved here must be added or moved
// there too.
constexpr auto columns = "SELECT kingdom, x, y, cate, block, player, amount, progress, until, isLocal FROM ground ";

Ground read(const engine::Statement& row)
{
    return {.tile = {row.get<int>(0), row.get<int>(1), row.get<int>(2)},
            .cate = row.get<int>(3),
            .block = row.get<int>(4),
            .player = row.get<PlayerId>(5),
            .amount = row.get<double>(6),
            .progress = row.get<double>(7),
            .until = row.get<HostTime>(8),
            .isLocal = row.get<bool>(9)};
}

// Row by row of the map, as the table lies: a range in both directions would read all that stands beside the area.
std::vector<Ground> within(engine::Database& db, const Area& area)
{
    static const std::string inRow = std::string{columns} + "WHERE kingdom = ? AND x = ? AND y BETWEEN ? AND ?";
    std::vector<Ground> found;
    // With kingdom and x fixed, the range of y is one unbroken stretch of the primary key. An area
    // of 25 x 25 tiles takes 25 short queries.
    for (int x = area.from.x; x <= area.to.x; ++x)
        for (auto row = db.query(inRow, area.from.kingdom, x, area.from.y, area.to.y); row.step();)
            found.push_back(read(row));
    return found;
}

// One of thousands among which the nearest are looked for. The index alone tells this much.
struct Spot {
    int away;
    Tile tile;
    int block;

    // Compares the members in the order in which they stand: sorting puts the nearest first, and
    // equally near spots come in the order of their tiles, so the same ground gives the same
    // choice each time.
    auto operator<=>(const Spot&) const = default;
};

std::vector<Spot> within(engine::Database& db, const Tile& centre, int range, int cate)
{
    std::vector<Spot> found;
    const Area area = Area::around(centre, range);
    for (int x = area.from.x; x <= area.to.x; ++x) {
        // What is spent on x is no longer there for y, so the tiles form a diamond and not a
        // square: with a range of 8, the column 3 away from the centre is read only from 5 above
        // to 5 below.
        const int rest = range - std::abs(x - centre.x);
        // Asks only for what the index ground_block holds, so the rows of the table itself are not
        // touched. The full row is fetched later, for the few that are chosen.
        auto row = db.query("SELECT y, block FROM ground WHERE kingdom = ? AND cate = ? AND x = ? AND y BETWEEN ? AND ?", centre.kingdom, cate, x,
                            centre.y - rest, centre.y + rest);
        while (row.step()) {
            const Tile tile{centre.kingdom, x, row.get<int>(0)};
            found.push_back({distance(tile, centre), tile, row.get<int>(1)});
        }
    }
    return found;
}

// Expects a record whose point is set already and replaces the idle kind in it. A kind without a
// case of its own sends no more than cate and block.
void describe(const Request& request, const Ground& ground, tutorial::BlockDataPB& block)
{
    block.set_cate(ground.cate);
    block.set_blockid(ground.block);
    switch (ground.cate) {
    case MapBlockCate::Block_City:
        block.set_playerid(ground.player);
        setObjectId(block.mutable_cityid(), cityID);
        break;
    case MapBlockCate::Block_Resources:
        // A block without an entry in the table goes out without a resource. Otherwise the key is
        // that of the first pair alone, and the amount loses its fraction: 99.9 is sent as 99.
        if (const PairList* const total = WorldMapLT::GetTotalResource(ground.block)) {
            block.mutable_lastresource()->set_key(total->front().key);
            block.mutable_lastresource()->set_value(static_cast<std::int64_t>(ground.amount));
        }
        break;
    case MapBlockCate::Block_Monster:
        block.set_progress(ground.progress);
        if (const ResultList* const rewards = WorldMapLT::GetRewardData(ground.block))
            addPairs(*block.mutable_reward(), *rewards);
        // An end that is not later than now sends no time at all, which also covers the column's
        // default of 0.
        if (ground.until > request.now)
            *block.mutable_timeinfo() = due::info(request.now, request.now, ground.until);
        break;
    // Sends its progress and then, by falling through, the throne id that all three kinds share.
    case MapBlockCate::Block_Throne_NPC: block.set_progress(ground.progress); [[fallthrough]];
    case MapBlockCate::Block_Throne:
    case MapBlockCate::Block_ThroneBarracks: block.mutable_thronedata()->set_throneid(ground.block); break;
    default: break;
    }
}

// Sets the same fields for every tile, without a condition. idleTiles fills one record over and
// over and never clears it, so a field set here for some tiles only would stay on for the tiles
// after them.
void describeIdle(const Tile& tile, tutorial::BlockDataPB& block)
{
    block.mutable_point()->set_kingdom(tile.kingdom);
    block.mutable_point()->set_x(tile.x);
    block.mutable_point()->set_y(tile.y);
    block.set_cate(WorldMapLT::isPosCanBuild(tile.x, tile.y) ? MapBlockCate::Block_Ldle : MapBlockCate::Block_ProtectBlock);
}

tutorial::BlockDataPB idle(const Tile& tile)
{
    tutorial::BlockDataPB block;
    describeIdle(tile, block);
    return block;
}

// With all that stands there. The area holds all of the tiles.
std::vector<tutorial::BlockDataPB> described(const Request& request, const Area& area, TilePart::Blocks& blocks, std::span<const Ground> grounds)
{
    // The grounds go first, so each part finds the kind and the owner of a tile already written
    // when its turn comes.
    for (const Ground& ground : grounds)
        blocks.fill(ground.tile, [&](auto& block) { describe(request, ground, block); });
    for (const TilePart* part : TilePart::all())
        part->fill(request, area, blocks);
    std::vector<tutorial::BlockDataPB> found;
    found.reserve(blocks.found.size());
    // The records are moved out. Afterwards the caller's blocks still has its tiles, but their
    // contents must not be read any more.
    for (auto& [tile, block] : blocks.found)
        found.push_back(std::move(block));
    return found;
}

// Nobody sees another kingdom's map than the one that his city stands in. A client may name a place beside the map.
Tile placeOf(const Request& request, const tutorial::MapPointPB& point)
{
    // The kingdom in the client's point is not looked at. x and y are drawn to the nearest edge,
    // so the place is always one on the map. A player without a city is settled by this call.
    return {world::cityOf(request).kingdom, std::clamp(point.x(), WholeDefine::MapMinX, WholeDefine::MapMaxX),
            std::clamp(point.y(), WholeDefine::MapMinY, WholeDefine::MapMaxY)};
}

// Who lives there must be known before the city can be drawn.
void introduceOwners(Request& request, const std::vector<tutorial::BlockDataPB>& blocks)
{
    // A set, so that somebody with a city and two marches in view is introduced once. The player
    // who asks is taken out again below.
    std::set<PlayerId> owners;
    for (const auto& block : blocks) {
        if (block.playerid() != 0)
            owners.insert(block.playerid());
        for (const auto& march : block.atklist())
            owners.insert(march.armyinfo().playerid());
    }
    owners.erase(request.player);
    for (const PlayerId owner : owners)
        people::meet(request, owner);
    players::introduceCrowd(request, std::vector(owners.begin(), owners.end()));
}

// Takes the blocks by value and moves them on. Who needs them no longer hands them over with
// std::move; MapNews::tell lets them be copied.
tutorial::MapDataPB message(std::vector<tutorial::BlockDataPB> blocks)
{
    tutorial::MapDataPB answer;
    for (auto& block : blocks)
        *answer.add_blockdata() = std::move(block);
    return answer;
}

// What has changed in a turn, told once it is over.
struct MapNews {
    // A tile that changes five times in a turn is in here once, and is told as it stands at the
    // end, since the ground is read only when the news is told.
    std::set<Tile> tiles;

    void tell(Request& request);
};

// Gathers the lord of the tile, the players of the marches in its three lists, for a throne also
// the players of its kingdom, and whoever looks at the map nearby. As a set it names each of them
// once, however many reasons he has.
std::set<PlayerId> concernedBy(const Request& request, const tutorial::BlockDataPB& block)
{
    const Tile tile{block.point()};
    std::set<PlayerId> watchers{block.playerid()};
    for (const auto* marches : {&block.battlelist(), &block.atklist(), &block.declarelist()})
        for (const auto& march : *marches)
            watchers.insert(march.armyinfo().playerid());
    // Must stand before the two steps that follow only because those add online players alone;
    // whatever is inserted after them from elsewhere needs this test too.
    std::erase_if(watchers, [&](PlayerId player) { return !request.host().isOnline(player); });
    if (block.has_thronedata())  // all the kingdom looks at the throne
        for (const PlayerId player : request.host().online())
            if (world::cityOf(request.about(player)).kingdom == tile.kingdom)
                watchers.insert(player);
    for (const PlayerId watcher : world::watchersOf(request, tile))
        watchers.insert(watcher);
    return watchers;
}

void MapNews::tell(Request& request)
{
    if (request.host().online().empty())  // a year of changes that nobody sees is made up for in a moment
        return;
    // Sorted by player first, so that each gets one message with all of his tiles instead of one
    // message for each tile.
    std::map<PlayerId, std::vector<tutorial::BlockDataPB>> news;
    for (const Tile& tile : tiles) {
        // An area of a single tile yields exactly one record, even if nothing stands there any
        // more. That is how a cleared tile reaches the client as idle ground.
        const auto block = world::blocks(request, {tile, tile}).front();
        for (const PlayerId watcher : concernedBy(request, block))
            news[watcher].push_back(block);
    }
    for (const auto& [watcher, blocks] : news)
        request.tell(watcher, CMD_WORLD_MAP_MODULE, STC_UPDATE_MAPDATA, message(blocks));
}

// Most tiles have nothing to tell. One record, filled again and again, serves for all of them.
std::string idleTiles(const Area& area, const std::vector<tutorial::BlockDataPB>& others)
{
    // These tiles have a full record already. A second, idle one for the same tile would
    // contradict it.
    std::set<Tile> told;
    for (const auto& block : others)
        told.emplace(block.point());
    std::string bytes;
    tutorial::MapDataPB list;
    auto& block = *list.add_blockdata();
    for (int x = area.from.x; x <= area.to.x; ++x)
        for (int y = area.from.y; y <= area.to.y; ++y)
            if (const Tile tile{area.from.kingdom, x, y}; !told.contains(tile)) {
                describeIdle(tile, block);
                // Each round appends a complete list with one block. Protobuf joins the repeated
                // fields of messages that are written one after the other, so the bytes read as
                // one long list: with 40 of 625 tiles told, 585 blocks follow.
                list.AppendToString(&bytes);
            }
    return bytes;
}

void showMap(Request& request, const tutorial::MapDataPB& wish)
{
    const Tile centre = placeOf(request, wish.point());
    // Remembers where the player looks, which watchersOf reads to find whom a change concerns. The
    // last condition spares a write when he asks for the same place again.
    request.note("INSERT INTO map_view (player, kingdom, x, y) VALUES (?, ?, ?, ?) ON CONFLICT (player) DO UPDATE SET "
                 "kingdom = excluded.kingdom, x = excluded.x, y = excluded.y WHERE (kingdom, x, y) <> (excluded.kingdom, excluded.x, excluded.y)",
                 request.player, centre.kingdom, centre.x, centre.y);
    // Both calls come before the area is read, so whatever they put on the ground is in this very
    // answer.
    kingdom::found(request, centre.kingdom);
    people::settle(request, centre.kingdom);
    const Area area = Area::around(centre, sight);
    // Starts empty but with the area set: a record comes into being only for a tile that a ground
    // or a part touches. All other tiles are left to idleTiles.
    TilePart::Blocks blocks{.area = area, .found = {}};
    auto found = described(request, area, blocks, within(request.db(), area));
    introduceOwners(request, found);
    // Must be made before found is moved into the message below, as it needs to know which tiles
    // have been told.
    const std::string idle = idleTiles(area, found);
    CommandMessage answer = request.emptyAnswer(tutorial::MapDataPB::descriptor());
    answer.WriteBinary(message(std::move(found)).SerializeAsString() + idle);
    request.reply(std::move(answer));
}

// The nearest things of a kind that nobody holds, and of each level or resource not too many. The search begins within a range
// in which there may be enough of them.
template <class Fits, class Sort>
std::vector<tutorial::BlockDataPB> search(const Request& request, const Tile& centre, int cate, int range, int mostOfEach, Fits fits, Sort sortOf)
{
    std::vector<Ground> nearest;
    // Each round begins anew with twice the range. Monsters start at 8 and go on to 16, 32 and 64
    // as long as fewer than 30 are found; fields start at 64 and so have one round.
    for (; nearest.size() < mostFound && range <= searchRange; range *= 2) {
        nearest.clear();
        std::vector<Spot> found = within(request.db(), centre, range, cate);
        // What does not fit goes before the counting, or it would use up places. It also lets
        // sortOf rely on what fits has checked.
        std::erase_if(found, [&](const Spot& spot) { return !fits(spot.block); });
        std::ranges::sort(found);
        std::map<int, int> counts;
        // Going from near to far, the limits cut off the distant ones. At most 30 full rows are
        // fetched in a round, however many spots the index gave.
        for (const Spot& spot : found)
            if (nearest.size() < mostFound && ++counts[sortOf(spot.block)] <= mostOfEach)
                nearest.push_back(certain(world::find(request, spot.tile)));
    }
    // Left without an area, so Blocks::at creates nothing: the parts can add to the tiles found
    // but cannot bring in others.
    TilePart::Blocks blocks;
    for (const Ground& ground : nearest)
        blocks.found.emplace(ground.tile, idle(ground.tile));
    auto answer = described(request, Area::around(centre, searchRange), blocks, nearest);
    // described returns the records in the order of their container, so the order by distance has
    // to be made again.
    std::ranges::sort(answer, {}, [&](const auto& block) { return std::pair{distance(Tile{block.point()}, centre), Tile{block.point()}}; });
    return answer;
}

void nearbyMonsters(Request& request, const tutorial::MapDataPB& wish)
{
    // A level of 0 in the wish stands for every level. The constant sort puts all monsters under
    // one count, whose limit equals that of the whole list.
    auto found = search(
        request, placeOf(request, wish.point()), MapBlockCate::Block_Monster, searchRange / 8, mostFound,
        [&](int block) { return wish.lv() == 0 || WorldMapLT::GetMLV(block) == wish.lv(); }, [](int) { return 0; });
    request.reply(message(std::move(found)));
}

void nearbyFields(Request& request, const tutorial::MapDataPB& wish)
{
    // Looks as far as possible at once: with 5 of each resource, the full 30 would take six
    // resources, so a search from a small range would mostly double in vain. The first function
    // drops blocks that the table lacks, which the second takes for granted.
    auto found = search(
        request, placeOf(request, wish.point()), MapBlockCate::Block_Resources, searchRange, mostFoundOfEach,
        [](int block) { return isKnown(WorldMapLT::GetTotalResource(block), "field", block); },
        [](int block) { return certain(WorldMapLT::GetTotalResource(block)).front().key; });
    request.reply(message(std::move(found)));
}

void fillCity(Request& request, tutorial::CityDataPB& record)
{
    *record.mutable_mapblock()->mutable_posinfo() = world::cityOf(request).point();
}
const CityPart filling{fillCity};

void fillOthersCity(const Request& request, const HostCity&, tutorial::NotityCityPB& record)
{
    // findCity and not cityOf: looking at somebody must not settle him. Without a city the point
    // stays unset.
    if (const auto city = world::findCity(request))
        *record.mutable_point() = city->point();
    // Rounded up, so that a protection with a part of a second left is still told as 1 and not as
    // 0.
    record.set_warfree(std::chrono::ceil<std::chrono::seconds>(buffs::remaining(request, PropertyAdditionID::WarFreeBuff)).count());
}
const PlayerCityPart othersPlace{fillOthersCity};

// Called for its effect alone: cityOf founds the city if there is none, and the tile it returns is
// not needed.
const Gift settling{"world.settle", [](Request& request) { world::cityOf(request); }};

// Fighters of the arena once got cities when somebody read their ranking. What came up around them leaves too, unless somebody
// marches on it or a player lives as near.
const WorldChange fightersLeave{"2027-01-02 fighters of the arena have no cities", R"(
    CREATE TEMP TABLE fighter AS SELECT kingdom, x, y FROM ground WHERE player % 1000000 BETWEEN 900001 AND 900100;
    CREATE TEMP TABLE near AS SELECT ground.kingdom, ground.x, ground.y, min(max(abs(fighter.x - ground.x), abs(fighter.y - ground.y))) AS steps
        FROM fighter JOIN ground ON ground.kingdom = fighter.kingdom AND ground.isLocal != 0
            AND ground.x BETWEEN fighter.x - 5 AND fighter.x + 5 AND ground.y BETWEEN fighter.y - 5 AND fighter.y + 5
        GROUP BY ground.kingdom, ground.x, ground.y;
    DELETE FROM near WHERE EXISTS (SELECT 1 FROM ground city WHERE city.player != 0 AND city.player % 1000000 < 900000
                                       AND city.kingdom = near.kingdom AND max(abs(city.x - near.x), abs(city.y - near.y)) <= near.steps)
        OR EXISTS (SELECT 1 FROM march WHERE march.kingdom = near.kingdom AND march.targetX = near.x AND march.targetY = near.y)
        OR EXISTS (SELECT 1 FROM army WHERE army.kingdom = near.kingdom AND army.x = near.x AND army.y = near.y);
    DELETE FROM ground WHERE (kingdom, x, y) IN (SELECT kingdom, x, y FROM near) OR player % 1000000 BETWEEN 900001 AND 900100;
    DROP TABLE near;
    DROP TABLE fighter;
)"};

// WITHOUT ROWID makes the rows lie in the order of the key, on which reading an area column by
// column depends. ground_block ends with block so that the search for near things is answered from
// the index. map_view keeps one row for each player, the place he last asked for.
const Feature worldFeature{R"(
    CREATE TABLE IF NOT EXISTS ground (
        kingdom INTEGER NOT NULL,
        x INTEGER NOT NULL,
        y INTEGER NOT NULL,
        cate INTEGER NOT NULL,
        block INTEGER NOT NULL,
        player INTEGER NOT NULL DEFAULT 0,
        amount REAL NOT NULL DEFAULT 0,
        progress REAL NOT NULL DEFAULT 1,
        until INTEGER NOT NULL DEFAULT 0,
        isLocal INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (kingdom, x, y)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS ground_player ON ground(player) WHERE player != 0;
    CREATE INDEX IF NOT EXISTS ground_block ON ground(kingdom, cate, x, y, block);
    CREATE TABLE IF NOT EXISTS map_view (
        player INTEGER PRIMARY KEY,
        kingdom INTEGER NOT NULL,
        x INTEGER NOT NULL,
        y INTEGER NOT NULL);
)",
                           {{{CMD_WORLD_MAP_MODULE, CTS_REQUEST_MAPDATA}, handle(showMap)},
                            {{CMD_WORLD_MAP_MODULE, CTS_REQUEST_NEARBY_MONSTER}, handle(nearbyMonsters)},
                            {{CMD_WORLD_MAP_MODULE, CTS_REQUEST_NEARBY_RESOURCE}, handle(nearbyFields)}}};

// The index now in use has a different name because CREATE INDEX IF NOT EXISTS would leave an
// index of the same name as it is, whatever its columns.
const WorldChange widerIndex{"2027-01-01 the index of grounds tells their kind", "DROP INDEX IF EXISTS ground_cate;"};

} // namespace

// Both corners belong to the area. Each is clamped on its own, so at the edge the area shrinks and
// does not shift: around the leftmost column, a range of 12 gives 13 columns instead of 25.
Area Area::around(const Tile& tile, int range)
{
    const auto onMap = [](int x, int y) {
        return std::pair{std::clamp(x, WholeDefine::MapMinX, WholeDefine::MapMaxX), std::clamp(y, WholeDefine::MapMinY, WholeDefine::MapMaxY)};
    };
    const auto [left, top] = onMap(tile.x - range, tile.y - range);
    const auto [right, bottom] = onMap(tile.x + range, tile.y + range);
    return {{tile.kingdom, left, top}, {tile.kingdom, right, bottom}};
}

// Creates an idle record on the first request for a tile of the area. Outside of it, or with no
// area set, only records that exist already are found, so callers must reckon with a null pointer.
tutorial::BlockDataPB* TilePart::Blocks::at(const Tile& tile)
{
    auto entry = found.find(tile);
    if (entry == found.end() && area && area->contains(tile))
        entry = found.emplace(tile, idle(tile)).first;
    return entry == found.end() ? nullptr : &entry->second;
}

bool Area::contains(const Tile& tile) const
{
    return tile.kingdom == from.kingdom && tile.x >= from.x && tile.x <= to.x && tile.y >= from.y && tile.y <= to.y;
}

// What has a garden stands neither in the water nor half on a mountain.
static bool isOpenAround(int map, int x, int y, int garden)
{
    // A garden of 0 looks at the tile alone, one of 1 at the nine tiles around and including it.
    for (int column = x - garden; column <= x + garden; ++column)
        for (int row = y - garden; row <= y + garden; ++row)
            if (!Terrain::isOpen(map, column, row))
                return false;
    return true;
}

// As world::freeNear, but no further away than `range`.
static std::optional<Tile> freeWithin(const Request& request, const Tile& tile, int room, int range)
{
    const int map = zones::mapOf(request.db(), tile.kingdom);
    const Tile first = kingdom::firstCity(request, tile.kingdom);
    const Area area = Area::around(tile, range);
    const int width = area.to.x - area.from.x + 1;
    const auto indexOf = [&](int x, int y) { return static_cast<std::size_t>((y - area.from.y) * width + x - area.from.x); };
    // One flag for each tile of the area, row after row. The last corner has the highest index,
    // hence the 1 more: 33 x 33 tiles end at 32 * 33 + 32 = 1088 and need 1089 flags.
    std::vector<char> isTaken(indexOf(area.to.x, area.to.y) + 1);
    // A ground outside the area still keeps tiles inside it from being free if it is no more than
    // room away, so the rows are read from that much further out.
    const Area wider = Area::around(tile, range + room);
    for (const auto& [takenX, takenY] :
         rows<int, int>(request, "SELECT x, y FROM ground WHERE kingdom = ? AND x BETWEEN ? AND ? AND y BETWEEN ? AND ?", tile.kingdom, wider.from.x,
                        wider.to.x, wider.from.y, wider.to.y))
        for (int x = std::max(area.from.x, takenX - room); x <= std::min(area.to.x, takenX + room); ++x)
            for (int y = std::max(area.from.y, takenY - room); y <= std::min(area.to.y, takenY + room); ++y)
                isTaken[indexOf(x, y)] = true;
    // Of equally near places the one closer to the first city: so the settlement stays together.
    using Rank = std::tuple<int, int, Tile>;
    std::optional<Rank> best;
    for (int x = area.from.x; x <= area.to.x; ++x)
        for (int y = area.from.y; y <= area.to.y; ++y) {
            const Tile place{tile.kingdom, x, y};
            // The area is a square, and its corners may be further away than range by the measure
            // of distance.
            if (isTaken[indexOf(x, y)] || distance(place, tile) > range)
                continue;
            const Rank rank{distance(place, tile), distance(place, first), place};
            // The comparison comes first because it is cheap: terrain and map are asked only about
            // a place that would beat the best so far. However large room is, the terrain is
            // checked no further than one tile around.
            if ((!best || rank < *best) && isOpenAround(map, x, y, std::min(room, 1)) && WorldMapLT::isPosCanBuild(x, y))
                best = rank;
        }
    return best ? std::optional{std::get<Tile>(*best)} : std::nullopt;
}

namespace world {

// Gives nothing for idle ground, which has no row.
std::optional<Ground> find(const Request& request, const Tile& tile)
{
    auto row = request.db().query(std::string{columns} + "WHERE kingdom = ? AND x = ? AND y = ?", tile.kingdom, tile.x, tile.y);
    if (!row.step())
        return std::nullopt;
    return read(row);
}

// Replaces the whole row of the tile, so a caller who wants to change one value must pass all the
// others as they were. Nobody hears of it unless changed is called as well.
void putUntold(const Request& request, const Ground& ground)
{
    request.db().run("INSERT OR REPLACE INTO ground (kingdom, x, y, cate, block, player, amount, progress, until, isLocal) "
                     "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                     ground.tile.kingdom, ground.tile.x, ground.tile.y, ground.cate, ground.block, ground.player, ground.amount, ground.progress,
                     ground.until.count(), int{ground.isLocal});
}

void put(Request& request, const Ground& ground)
{
    putUntold(request, ground);
    changed(request, ground.tile);
}

void clear(Request& request, const Tile& tile)
{
    // The listeners are told while the row is still there, so they can look up what is leaving.
    // The tile is noted as changed afterwards.
    for (const GroundLeaves* listener : GroundLeaves::all())
        listener->tell(request, tile);
    request.db().run("DELETE FROM ground WHERE kingdom = ? AND x = ? AND y = ?", tile.kingdom, tile.x, tile.y);
    changed(request, tile);
}

// Only notes the tile, without reading or sending anything, so calling it repeatedly in a turn
// costs next to nothing.
void changed(const Request& request, const Tile& tile)
{
    // One list for all players of the turn.
    request.about(0).part<MapNews>().tiles.insert(tile);
}

// Sends the tiles to this one player and does not wait for the end of the turn, unlike changed.
// They may lie far apart, so each is read as an area of its own.
void show(Request& request, std::span<const Tile> tiles)
{
    std::vector<tutorial::BlockDataPB> found;
    for (const Tile& tile : tiles)
        found.push_back(blocks(request, {tile, tile}).front());
    request.push(CMD_WORLD_MAP_MODULE, STC_UPDATE_MAPDATA, message(std::move(found)));
}

// Reaches twice as far as the answer of showMap: who last asked for x = 100 was sent 88 to 112,
// but hears of changes from 76 to 124. A view is kept for players who have left, too, hence the
// test for being online.
std::vector<PlayerId> watchersOf(const Request& request, const Tile& tile)
{
    std::vector<PlayerId> watchers;
    auto row = request.db().query("SELECT player FROM map_view WHERE kingdom = ? AND x BETWEEN ? AND ? AND y BETWEEN ? AND ?", tile.kingdom,
                                  tile.x - 2 * sight, tile.x + 2 * sight, tile.y - 2 * sight, tile.y + 2 * sight);
    while (row.step())
        if (const auto player = row.get<PlayerId>(0); request.host().isOnline(player))
            watchers.push_back(player);
    return watchers;
}

// Everyone who looks at the place is introduced to the lord first; the tile is only noted at the
// end and drawn later, when they know whose city it is.
void showCity(Request& request)
{
    const Tile tile = cityOf(request);
    players::introduce(request, request.player);
    for (const PlayerId watcher : watchersOf(request, tile))
        if (watcher != request.player) {
            Request other = request.about(watcher);
            players::introduce(other, request.player);
        }
    changed(request, tile);
}

// Only looks and never founds a city. Player 0, who stands for nobody in the table, gets no
// result.
std::optional<Tile> findCity(const Request& request)
{
    // The index is of grounds with a player, and is used only by who says so.
    auto row = request.db().query(
        "SELECT kingdom, x, y FROM ground WHERE player = ? AND player != 0 AND cate = ?", request.player, int{MapBlockCate::Block_City});
    return row.step() ? std::optional{Tile{row.get<int>(0), row.get<int>(1), row.get<int>(2)}} : std::nullopt;
}

Tile cityOf(const Request& request)
{
    if (const auto city = findCity(request))
        return *city;
    // Keeps an id that belongs to no player from being given a city; such a call ends in an
    // exception.
    if (!players::exists(request.db(), request.player))
        throw std::logic_error{"player " + std::to_string(request.player) + " has no city"};
    // The request is const here, so settling works on a copy of it.
    Request newcomer = request;
    return kingdom::settleNewcomer(newcomer, accounts::zoneOf(request.db(), request.player));
}

// Nothing for idle ground or for anything but a city. A lord who is found is also met through
// people::meet, so this is more than a lookup.
std::optional<PlayerId> lordOf(const Request& request, const Tile& tile)
{
    const auto ground = find(request, tile);
    if (!ground || ground->cate != MapBlockCate::Block_City)
        return std::nullopt;
    people::meet(request, ground->player);
    return ground->player;
}

std::optional<Tile> freeNear(const Request& request, const Tile& tile, int room)
{
    // A wider range is tried only when the smaller one has no place at all, so the result is the
    // nearest place, as if the whole map had been searched at once, but usually with far fewer
    // rows read. A room of 2 keeps the 5 x 5 tiles around each ground free.
    for (const int range : {16, 48, WholeDefine::MapMaxX})
        if (const auto place = freeWithin(request, tile, room, range))
            return place;
    return std::nullopt;
}

std::vector<tutorial::BlockDataPB> blocks(const Request& request, const Area& area)
{
    TilePart::Blocks all{.area = area, .found = {}};
    // Asks for every tile once so that idle ones get a record as well. Callers who pass a single
    // tile rely on this when they take the front of the result.
    for (int x = area.from.x; x <= area.to.x; ++x)
        for (int y = area.from.y; y <= area.to.y; ++y)
            all.at({area.from.kingdom, x, y});
    return described(request, area, all, within(request.db(), area));
}

}
