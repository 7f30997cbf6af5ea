/*
 * Lets an army dig on a resource field for a set time and loads the yield when the digging ends.
 * begin stores the most it can take and starts a timer; the yield so far is worked out from the
 * time passed, with no regular updates. The digging ends through finished when the timer runs out,
 * or earlier through stop. Both delete the gathering row before calling load, so a harvest is not
 * loaded twice. fillFields shows the running harvests on the map.
 */
#include "host/march/Gathering.h"

#include "app/config/Certain.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineTask.h"
#include "app/logic/march/MarchLogic.h"
#include "host/chat/Chat.h"
#include "host/core/Additions.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/march/OpenLand.h"
#include "host/task/Deeds.h"
#include "host/world/World.h"

#include <algorithm>

using namespace std::chrono_literals;

// Armies on fields. The field loses what an army takes when it leaves, so nothing has to be given back.
namespace {

constexpr std::chrono::duration<double> timeOfHidden = 2h;  // for which the table tells the chances of what lies hidden

struct Harvest {
    std::int64_t most = 0;
    double speed = 0;  // an hour
    Due due;

    // The part of the digging time that has passed: 30 minutes into 2 hours gives 0.25. Before the
    // start it is 0 and after the end it stays 1.
    double share(HostTime now) const
    {
        return std::clamp(std::chrono::duration<double>{now - due.begin} / std::chrono::duration<double>{due.end - due.begin}, 0.0, 1.0);
    }
};

// Yields nothing when the army is not gathering or when its timer no longer exists.
std::optional<Harvest> find(const Request& owner, std::int64_t army)
{
    auto row = owner.db().query("SELECT most, speed, timeID FROM gathering WHERE army = ?", army);
    if (!row.step())
        return std::nullopt;
    const auto due = due::find(owner, row.get<std::int64_t>(2));
    if (!due)
        return std::nullopt;
    return Harvest{row.get<std::int64_t>(0), row.get<double>(1), *due};
}

// The best single value counts, not the sum. If the player alone has 10, and leaders looked up one
// at a time give 25 and 15, the addition is 25.
double speedOf(const Request& owner, const Army& army, int field)
{
    double addition = additionPercentage(owner, PropertyAdditionID::GatherSpeed);
    for (const Leader& leader : army.leaders)
        addition = std::max(addition, additionPercentage(owner, PropertyAdditionID::GatherSpeed, {&leader.hero, 1}));
    return MarchLogic::GetGatherSpeed(field, addition);
}

// Changes the army in memory only, so the caller must save it with marches::keep afterwards. The
// field is written back here. If the field has vanished or become something else, the army gets
// nothing.
void load(Request& request, Army& army, const Harvest& harvest, HostTime now)
{
    auto field = world::find(request, army.tile);
    if (!field || field->cate != MapBlockCate::Block_Resources)
        return;
    const int resource = certain(WorldMapLT::GetTotalResource(field->block)).front().key;
    const double share = harvest.share(now);
    // The field may hold less than was planned at the start. With most at 1000 and a share of 0.25
    // the army takes 250, but only 200 if no more is left. Fractions are dropped.
    const auto amount = static_cast<std::int64_t>(std::min(field->amount, static_cast<double>(harvest.most) * share));
    army.load[resource] += amount;
    army.field = field->block;
    deeds::count(request.as(army.player), TaskClass::PICK_RES, static_cast<double>(amount), resource);

    // The longer one digs, the likelier one finds something that lies hidden there. One man finds as much as an army.
    if (const ResultList* const hidden = WorldMapLT::GetReward(field->block); hidden && !hidden->empty()) {
        // Counts the digging time in units of two hours and stops at the planned end, so a late
        // call does not raise the chances. Six hours make 3 turns.
        const double turns = std::chrono::duration<double>{std::min(now, harvest.due.end) - harvest.due.begin} / timeOfHidden;
        std::vector<double> chances;
        double nothing = 1;
        for (const Result& thing : *hidden) {
            chances.push_back(thing.rate * turns);
            nothing -= thing.rate * turns;
        }
        // The last entry stands for finding nothing. Rates of 0.1 and 0.05 over 3 turns give 0.3,
        // 0.15 and 0.55. If the finds add up to more than 1, this entry is held at 0 instead of
        // going negative.
        chances.push_back(std::max(0.0, nothing));
        // One draw covers the whole list, so at most one thing is found. An index equal to the
        // list's size means nothing was.
        if (const std::size_t found = chance::drawn(chances); found < hidden->size()) {
            army.load[(*hidden)[found].key] += static_cast<std::int64_t>((*hidden)[found].value);
            Request finder = request.about(army.player);
            chat::praise(finder, ChatCate::GatherMaterial, (*hidden)[found].key);
        }
    }

    field->amount -= static_cast<double>(amount);
    // Less than one whole unit cannot be gathered, so such a field is removed from the map.
    if (field->amount < 1)
        world::takeAway(request, *field);
    else
        world::put(request, *field);
}

// A timer whose army or gathering row is already gone has no effect.
void finished(Request& request, const Due& due)
{
    auto army = marches::find(request, due.subject);
    if (!army)
        return;
    auto row = request.db().query("SELECT most, speed FROM gathering WHERE army = ?", due.subject);
    if (!row.step())
        return;
    const Harvest harvest{row.get<std::int64_t>(0), row.get<double>(1), due};
    // The army is the primary key, so there is no second row. This step brings the query to its
    // end before the row is deleted.
    row.step();
    request.db().run("DELETE FROM gathering WHERE army = ?", due.subject);
    // Reckoned at due.end and not at the present time, so the share is exactly 1 however late the
    // timer is handled.
    load(request, *army, harvest, due.end);
    marches::keep(request, *army);
    // Comes last, after the load is saved, so that the army sets off with what it gathered.
    marches::leave(request, army->id);
}
const DueKind ending{HostDueKind::GatheringEnds, finished, nullptr, nullptr,
                     [](Request& request, const Due& due) { marches::leave(request, due.subject); }};

// openLand::take decides whether the band gets the field, and digging starts for its first army
// only if it does.
void reachField(Request& request, Band& band, const March& march)
{
    if (!openLand::take(request, band, march.target))
        return;
    gathering::begin(request, band.front(), march.target);
}
const TileKind fields{MapBlockCate::Block_Resources, reachField};

void fillFields(const Request& request, const Area& area, TilePart::Blocks& blocks)
{
    for (const auto& [army, player, x, y] : rows<std::int64_t, PlayerId, int, int>(
             request,
             "SELECT army.id, army.player, x, y FROM gathering JOIN army ON army.id = gathering.army "
             "WHERE kingdom = ? AND x BETWEEN ? AND ? AND y BETWEEN ? AND ?",
             area.from.kingdom, area.from.x, area.to.x, area.from.y, area.to.y)) {
        const Tile tile{area.from.kingdom, x, y};
        auto* const block = blocks.at(tile);
        // Tiles without a block in this part of the map are skipped before the harvest is looked
        // up.
        const auto harvest = block ? find(request.about(player), army) : std::nullopt;
        if (!harvest)
            continue;
        auto& record = *block->mutable_gatherdata();
        record.mutable_armyinfo()->set_armyid(army);
        record.mutable_armyinfo()->set_playerid(player);
        // This is the progress at the time of the request, worked out afresh and not stored.
        record.set_resource(static_cast<double>(harvest->most) * harvest->share(request.now));
        record.set_maxgather(harvest->most);
        record.set_gatherspeed(harvest->speed);
        *record.mutable_timeinfo() = harvest->due.info(request.now);
        *record.mutable_resourcepoint() = tile.point();
    }
}
const TilePart fieldTiles{fillFields};

const Feature gatheringFeature{R"(
    CREATE TABLE IF NOT EXISTS gathering (
        army INTEGER PRIMARY KEY,
        most INTEGER NOT NULL,
        speed REAL NOT NULL,
        timeID INTEGER NOT NULL);
)",
                               {}};

// Amount and speed shrink together, so running timers still fit: 10000 at 500 an hour and 1000 at
// 50 an hour both take 20 hours.
const WorldChange poorerGold{"2027-01-02 gold fields hold a tenth", R"(
    UPDATE gathering SET most = most / 10, speed = speed / 10 WHERE army IN
        (SELECT army.id FROM army JOIN ground USING (kingdom, x, y) WHERE stand = 1 AND block BETWEEN 30331 AND 30333);
    UPDATE ground SET amount = amount / 10 WHERE block BETWEEN 30331 AND 30333;
)"};

} // namespace

namespace gathering {

// The tile must hold a resource field. Returns false, with nothing stored, when there is nothing
// to gather, for instance because the army has no room left.
bool begin(Request& request, Army& army, const Tile& tile)
{
    const Request owner = request.about(army.player);
    const auto field = world::find(request, tile);
    const int resource = certain(WorldMapLT::GetTotalResource(field->block)).front().key;
    const std::int64_t most = MarchLogic::GetMaxGather(resource, marches::freeLoad(request, army, true), field->amount);
    if (most <= 0)
        return false;
    const double speed = speedOf(owner, army, field->block);
    // Speed is per hour, so 1000 at 600 an hour takes 6000 seconds. Rounding up keeps the timer
    // from ending before the full amount is due.
    const auto time = std::chrono::ceil<std::chrono::seconds>(std::chrono::duration<double>{static_cast<double>(most) / speed * 3600});
    // The timer comes first because the gathering row stores its id. The minimum of one second
    // keeps begin and end apart, which share needs for its division.
    const std::int64_t timeID = due::begin(owner, HostDueKind::GatheringEnds, std::max(time, 1s), army.id);
    request.db().run("INSERT INTO gathering (army, most, speed, timeID) VALUES (?, ?, ?, ?)", army.id, most, speed, timeID);
    marches::stay(request, army, tile, Stand::Ground);
    return true;
}

// Ends the digging early and loads what has been earned so far. An army that is not gathering is
// left unchanged, and the army is not sent away here.
void stop(Request& request, Army& army)
{
    const auto harvest = find(request.about(army.player), army.id);
    if (!harvest)
        return;
    // The timer is dropped as well, so that finished is not called later for a harvest already
    // settled.
    due::drop(request, harvest->due.timeID);
    request.db().run("DELETE FROM gathering WHERE army = ?", army.id);
    load(request, army, *harvest, request.now);
    marches::keep(request, army);
}

}
