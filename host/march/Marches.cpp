/*
 * Moves armies between tiles and keeps where each one stands. send stores a march with a due entry
 * for its end. When that is up, arrive ends the march and hands the band to the MarchKind of its
 * cate, and whoever is given no new place goes home. leave turns armies round on their way or
 * fetches them from where they stand, while stay settles them. An army's host depends on its
 * stand, and for Marching it is the march's id. Listeners hear of marches that begin and end and
 * of changed stands, so other code can follow without being called by name.
 */
#include "host/march/Marches.h"

#include "app/config/Certain.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/march/Gathering.h"
#include "host/world/World.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

// read takes the columns by position, so their order must match it. begin and end live in the due
// entry, so a march whose entry is gone isn't found with this query.
constexpr auto marchColumns = "SELECT march.id, cate, kingdom, outX, outY, targetX, targetY, aim, purpose, army, march.player, march.timeID, "
                              "begin, end FROM march JOIN due ON due.timeID = march.timeID ";

// One kingdom is stored for each march, and both ends get it.
March read(const engine::Statement& row)
{
    const int kingdom = row.get<int>(2);
    return {.id = row.get<std::int64_t>(0),
            .cate = row.get<int>(1),
            .out = {kingdom, row.get<int>(3), row.get<int>(4)},
            .target = {kingdom, row.get<int>(5), row.get<int>(6)},
            .aim = row.get<int>(7),
            .purpose = row.get<std::int64_t>(8),
            .army = row.get<std::int64_t>(9),
            .player = row.get<PlayerId>(10),
            .timeID = row.get<std::int64_t>(11),
            .begin = row.get<HostTime>(12),
            .end = row.get<HostTime>(13)};
}

std::vector<March> readMarches(engine::Statement row)
{
    std::vector<March> found;
    while (row.step())
        found.push_back(read(row));
    return found;
}

// Puts marches and standing armies onto the map blocks of an area. A march shows at both ends: in
// the battle list where it set out and in the attack list where it is going.
void fillTiles(const Request& request, const Area& area, TilePart::Blocks& blocks)
{
    // Column names can't be bound as parameters, so they are joined into the text. They come from
    // the two calls below, while all values are bound.
    const auto within = [&](const char* x, const char* y) {
        return readMarches(
            request.db().query(std::string{marchColumns} + "WHERE kingdom = ? AND " + x + " BETWEEN ? AND ? AND " + y + " BETWEEN ? AND ?",
                               area.from.kingdom, area.from.x, area.to.x, area.from.y, area.to.y));
    };
    for (const March& march : within("outX", "outY"))
        blocks.fill(march.out, [&](auto& block) { *block.add_battlelist() = marches::describe(request, march); });
    for (const March& march : within("targetX", "targetY"))
        blocks.fill(march.target, [&](auto& block) { *block.add_atklist() = marches::describe(request, march); });

    // Whoever stands on open ground holds it.
    auto row = request.db().query("SELECT id, player, kingdom, x, y FROM army WHERE kingdom = ? AND x BETWEEN ? AND ? AND y BETWEEN ? AND ? AND "
                                  "stand = ? ORDER BY id",
                                  area.from.kingdom, area.from.x, area.to.x, area.from.y, area.to.y, int(Stand::Ground));
    while (row.step()) {
        auto* const block = blocks.at({row.get<int>(2), row.get<int>(3), row.get<int>(4)});
        // The rows come by id, so of several armies on one tile the one with the lowest id holds
        // it. Blocks with throne data keep their own holder.
        if (!block || block->has_thronedata() || block->armyinfo().armyid() != 0)
            continue;
        auto& holder = *block->mutable_armyinfo();
        holder.set_armyid(row.get<std::int64_t>(0));
        holder.set_playerid(row.get<PlayerId>(1));
        setObjectId(holder.mutable_cityid(), cityID);
        block->set_playerid(holder.playerid());
    }
}
const TilePart marchTiles{fillTiles};

void forget(Request& request, const March& march)
{
    // The listeners hear of it first, while the march and its due entry are still stored. The
    // tiles are reported last, when the march no longer shows on them.
    for (const MarchEnds* listener : MarchEnds::all())
        listener->tell(request, march);
    request.db().run("DELETE FROM march WHERE id = ?", march.id);
    due::drop(request, march.timeID);
    world::changed(request, march.out);
    world::changed(request, march.target);
}

void sendHome(Request& request, Army army, std::optional<HostTime> way = {})
{
    const Request owner = request.about(army.player);
    const Tile city = world::cityOf(owner);
    // An army that is already on its city's tile needs no march and goes in at once.
    if (army.tile == city)
        return marches::enterCity(request, army, city);
    // Must be read before the stand is overwritten below. Armies from a friend's city or a rally
    // march under a cate of their own, though both kinds end alike in HomeComing.cpp.
    const bool hasHelped = army.stand == Stand::City || army.stand == Stand::Rally;
    const Tile from = army.tile;
    // army is a copy, so the caller's own still shows the old stand. send stores the new one.
    army.stand = Stand::Marching;
    marches::send(request, {army}, from, city, hasHelped ? BattleQueue_Cate::BattleQueue_HelpBack : BattleQueue_Cate::BattleQueue_BackCity,
                  way.value_or(marches::way(request, {army}, from, city)));
    marches::tell(request, army);
}

// How much of its way lies behind it.
double shareOf(const March& march, HostTime now)
{
    // Begun at 100 s and ending at 300 s, a march has done 0.25 at 150 s. Before the beginning it
    // is 0, after the end 1.
    return std::clamp(std::chrono::duration<double>{now - march.begin} / std::chrono::duration<double>{march.end - march.begin}, 0.0, 1.0);
}

Tile placeOf(const March& march, HostTime now)
{
    // From (10, 20) to (30, 40) with a share of 0.25 the place is (15, 25). Each coordinate is
    // rounded to the nearest tile.
    const double share = shareOf(march, now);
    const auto between = [share](int from, int to) { return static_cast<int>(std::lround(std::lerp(from, to, share))); };
    return {march.out.kingdom, between(march.out.x, march.target.x), between(march.out.y, march.target.y)};
}

// Its time is up, so the list of what is due doesn't have it any more.
std::optional<March> marchOf(const Request& request, const Due& due)
{
    // The same columns as in marchColumns and in the same order, for read, but begin and end are
    // bound from the due entry in hand.
    auto found = readMarches(request.db().query("SELECT id, cate, kingdom, outX, outY, targetX, targetY, aim, purpose, army, player, timeID, ?, ? "
                                                "FROM march WHERE id = ?",
                                                due.begin.count(), due.end.count(), due.subject));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

void arrive(Request& request, const Due& due)
{
    // A march that is no longer stored has nobody to bring in.
    const auto march = marchOf(request, due);
    if (!march)
        return;
    Band band = marches::standingWith(request, Stand::Marching, march->id);
    // false sorts before true, so the army that leads the march comes first and the rest keep
    // their order. Handlers such as that for guests take the front one.
    std::ranges::stable_sort(band, {}, [&](const Army& army) { return army.id != march->army; });
    // Only the copies in the band are moved here. The stored armies keep the tile they set out
    // from until a handler or the loop below stores another.
    for (Army& army : band)
        army.tile = march->target;
    // The march is ended before its handler runs, so whatever the handler reads or sends no longer
    // meets it. march is a copy and can still be handed over.
    forget(request, *march);
    const auto kind = std::ranges::find(MarchKind::all(), march->cate, [](const MarchKind* each) { return each->cate; });
    if (kind != MarchKind::all().end())
        (*kind)->arrived(request, band, *march);
    // An army that was settled has another stand, and one that was sent on has a new march id.
    // Those still listed under the old id were given no place, whether the handler refused them or
    // there was none for this cate, so they go home.
    for (const Army& army : marches::standingWith(request, Stand::Marching, march->id)) {
        Army idle = army;
        idle.tile = march->target;
        sendHome(request, idle);
    }
}

// What went wrong where they arrived must not keep them there.
void bringHome(Request& request, const Due& due)
{
    // They enter the city directly, without a march back, so nothing else has to succeed on the
    // way. The tile handed over is the one they set out from.
    for (const Army& army : marches::standingWith(request, Stand::Marching, due.subject))
        marches::enterCity(request, army, army.tile);
    if (const auto march = marchOf(request, due))
        forget(request, *march);
}
const DueKind arrival{QueueType::MarchQue, arrive, nullptr, nullptr, bringHome};

// AUTOINCREMENT keeps SQLite from giving an old id out again, so an id left in an army or a due
// entry can't come to mean a later march. The indexes serve the searches by either end and by cate
// with purpose.
const Feature marchFeature{R"(
    CREATE TABLE IF NOT EXISTS march (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        cate INTEGER NOT NULL,
        kingdom INTEGER NOT NULL,
        outX INTEGER NOT NULL,
        outY INTEGER NOT NULL,
        targetX INTEGER NOT NULL,
        targetY INTEGER NOT NULL,
        aim INTEGER NOT NULL,
        purpose INTEGER NOT NULL,
        army INTEGER NOT NULL,
        player INTEGER NOT NULL,
        timeID INTEGER NOT NULL DEFAULT 0);
    CREATE INDEX IF NOT EXISTS march_out ON march(kingdom, outX, outY);
    CREATE INDEX IF NOT EXISTS march_target ON march(kingdom, targetX, targetY);
    CREATE INDEX IF NOT EXISTS march_purpose ON march(cate, purpose);
)",
                           {}};

} // namespace

namespace marches {

std::int64_t send(Request& request, const Band& band, const Tile& out, const Tile& target, int cate, HostTime way, std::int64_t purpose)
{
    // The band must not be empty: its first army leads, and the march and its due entry belong to
    // that army's player.
    const Army& leader = band.front();
    const auto id =
        request.db()
            .value<std::int64_t>("INSERT INTO march (cate, kingdom, outX, outY, targetX, targetY, aim, purpose, army, player) "
                                 "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING id",
                                 cate, out.kingdom, out.x, out.y, target.x, target.y, kindAt(request, target), purpose, leader.id, leader.player)
            .value();
    // March and due entry name each other. The march is stored first to get an id for the entry's
    // subject, then the entry's timeID is written back into it. A way shorter than a second is
    // stretched to one, so the end lies after the beginning.
    const std::int64_t timeID = due::begin(request.about(leader.player), QueueType::MarchQue, std::max<HostTime>(1s, way), id);
    request.db().run("UPDATE march SET timeID = ? WHERE id = ?", timeID, id);
    // Works on copies, so the caller's armies keep their old stand and host. The stored ones now
    // carry the march's id as host, by which standingWith finds them.
    for (Army army : band) {
        army.tile = out;
        army.stand = Stand::Marching;
        army.host = id;
        keep(request, army);
    }
    world::changed(request, out);
    world::changed(request, target);
    // Read back only now, since the search joins the due entry and needs the timeID. The listeners
    // thus get a march that is complete, with its armies already under way.
    const March march = certain(findMarch(request, id));
    for (const MarchBegun* listener : MarchBegun::all())
        listener->tell(request, march);
    return id;
}

// Unlike send, this changes the caller's army too, so what follows in a handler sees the new tile,
// stand and host. host must fit the stand, such as the friend's player id for City.
void stay(Request& request, Army& army, const Tile& tile, Stand stand, std::int64_t host)
{
    army.tile = tile;
    army.stand = stand;
    army.host = host;
    keep(request, army);
    // A camp is a thing like any other: nothing else comes up there.
    if (stand == Stand::Ground && !world::find(request, tile))
        world::put(request, {.tile = tile, .cate = MapBlockCate::Block_BeStationed});
    world::changed(request, tile);
    tellPoints(request.about(army.player));
    // Told after storing, so a listener that looks the army up finds the new stand.
    for (const StandChanged* listener : StandChanged::all())
        listener->tell(request, army);
}

void leave(Request& request, std::int64_t id)
{
    auto army = find(request, id);
    if (!army)
        return;
    if (army->stand == Stand::Marching) {
        const auto march = findMarch(request, army->host);
        // An army on its way home can't be turned round again, so a second call for the same march
        // does nothing.
        if (!march || march->goesHome())
            return;
        // Place and band are taken before forget, and march is a copy that shareOf can still use
        // afterwards.
        const Tile place = placeOf(*march, request.now);
        const Band band = standingWith(request, Stand::Marching, march->id);
        forget(request, *march);
        for (Army each : band) {  // nobody goes on alone
            // Whoever came from home has as far to go as he has come, however much he was hurried.
            const bool cameFromHome = world::cityOf(request.about(each.player)) == march->out;
            // The way back is the unhurried way times the share done. If 600 s were cut to 300 s
            // and the army turns after 100 s, the share is a third and the way back takes 200 s.
            // Who set out from elsewhere gets no time here, and sendHome reckons it from the place
            // to his city.
            const HostTime whole = way(request, band, march->out, march->target, march->cate == BattleQueue_Cate::BattleQueue_Business);
            const auto back = std::chrono::duration<double, HostTime::period>{whole} * shareOf(*march, request.now);
            each.tile = place;
            sendHome(request, each, cameFromHome ? std::optional{std::chrono::round<HostTime>(back)} : std::nullopt);
        }
        return;
    }
    if (army->stand == Stand::Ground) {
        // What was gathered must be loaded before the army is sent off, because the load travels
        // with it.
        gathering::stop(request, *army);
        // The army itself is still stored here, so a count of 1 means that it is the last one.
        // With others in the camp the tile stays as it is.
        if (kindAt(request, army->tile) == MapBlockCate::Block_BeStationed && standingOn(request, army->tile).size() == 1)
            world::clear(request, army->tile);
    }
    // Kept so that the listeners learn which stand and host the army has left. By the time they
    // hear of it, the stored army is marching or has already entered its city.
    const Army stood = *army;
    sendHome(request, *army);
    world::changed(request, stood.tile);
    tellPoints(request.about(stood.player));
    for (const StandChanged* listener : StandChanged::all())
        listener->tell(request, stood);
}

void moveOn(Request& request, const Army& army, const Tile& target, int cate)
{
    // The army goes straight from where it stands to another target, without passing home. army
    // itself keeps the old stand, which is what the listeners below are told.
    send(request, {army}, army.tile, target, cate, way(request, {army}, army.tile, target));
    tellPoints(request.about(army.player));
    for (const StandChanged* listener : StandChanged::all())
        listener->tell(request, army);
}

void dismiss(Request& request, Stand stand, std::int64_t host)
{
    // The list is complete before the first one leaves, so the changes that leave makes to the
    // stored armies don't disturb the loop.
    for (const Army& army : standingWith(request, stand, host))
        leave(request, army.id);
}

void callBack(Request& request, PlayerId player, int cate)
{
    // Finds marches through the player's own armies, also where another player leads. leave then
    // turns the whole band round, not just his army.
    for (const Army& army : armiesOf(request.about(player)))
        if (const auto march = army.stand == Stand::Marching ? findMarch(request, army.host) : std::nullopt; march && march->cate == cate)
            leave(request, army.id);
}

std::optional<March> findMarch(const Request& request, std::int64_t march)
{
    auto found = readMarches(request.db().query(std::string{marchColumns} + "WHERE march.id = ?", march));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

std::vector<March> comingTo(const Request& request, int cate, std::int64_t purpose)
{
    // What purpose means depends on cate, so the two are searched together: for help marches it is
    // the host's player id.
    return readMarches(request.db().query(std::string{marchColumns} + "WHERE cate = ? AND purpose = ? ORDER BY march.id", cate, purpose));
}

tutorial::BattleQueuePB describe(const Request& request, const March& march)
{
    tutorial::BattleQueuePB record;
    record.set_queueid(march.id);
    record.set_cate(march.cate);
    record.mutable_armyinfo()->set_armyid(march.army);
    record.mutable_armyinfo()->set_playerid(march.player);
    setObjectId(record.mutable_armyinfo()->mutable_cityid(), cityID);
    *record.mutable_out() = march.out.point();
    *record.mutable_target() = march.target.point();
    *record.mutable_timeinfo() = due::info(request.now, march.begin, march.end, march.timeID, QueueType::MarchQue);
    // For this cate the purpose is the rally's id. For others it isn't sent as such.
    if (march.cate == BattleQueue_Cate::BattleQueue_AllianceBattle)
        record.set_declareid(march.purpose);
    return record;
}

int kindAt(const Request& request, const Tile& tile)
{
    const auto ground = world::find(request, tile);
    // A tile on which nothing is stored counts as idle ground, so callers need no case for it.
    return ground ? ground->cate : MapBlockCate::Block_Ldle;
}

}
