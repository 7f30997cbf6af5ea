/*
 * Keeps the armies that have left home: where they stand, who leads them and what they carry,
 * while the soldiers are moved and counted through troops. raise checks a wish with muster,
 * creates the row with form, moves the soldiers and saves the rest with keep. Other features load
 * an army, change it and hand it back to keep. Changes in soldiers are noted in ArmyNews by id,
 * and the owner and the listeners are told from there, so several changes to one army make one
 * message.
 */
#include "app/logic/city/BuildingKinds.h"
#include "host/march/Marches.h"

#include "app/config/Certain.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/march/MarchLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/hero/Heroes.h"
#include "host/world/World.h"

#include <algorithm>
#include <set>
#include <utility>

// Who belongs to an army, and what it carries. Its soldiers stand in the ledger.
namespace {

// readArmies fetches these columns by position, so a change of order or number here must be made
// there too.
constexpr auto armyColumns = "SELECT id, player, kingdom, x, y, stand, host, field, hasPlundered FROM army ";

std::vector<Leader> leadersOf(const Request& request, std::int64_t army)
{
    // Sorted by troop, so the first leader of a loaded army is the one with the lowest troop
    // number. record shows him as the army's hero.
    std::vector<Leader> leaders;
    for (const auto& [troop, hero, privateID] :
         rows<int, int, int>(request, "SELECT troop, hero, private FROM army_leader WHERE army = ? ORDER BY troop", army))
        leaders.push_back({troop, {hero, privateID}});
    return leaders;
}

std::map<int, std::int64_t> loadOf(const Request& request, std::int64_t army)
{
    std::map<int, std::int64_t> load;
    for (const auto& [object, count] : rows<int, std::int64_t>(request, "SELECT object, count FROM army_load WHERE army = ?", army))
        load[object] = count;
    return load;
}

std::vector<Army> readArmies(const Request& request, engine::Statement row)
{
    // The statement is stepped to its end before leaders and loads are asked for, so no query runs
    // while this one is still open.
    std::vector<Army> armies;
    while (row.step())
        armies.push_back({.id = row.get<std::int64_t>(0),
                          .player = row.get<PlayerId>(1),
                          .tile = {row.get<int>(2), row.get<int>(3), row.get<int>(4)},
                          .stand = static_cast<Stand>(row.get<int>(5)),
                          .host = row.get<std::int64_t>(6),
                          .field = row.get<int>(7),
                          .hasPlundered = row.get<bool>(8)});
    for (Army& army : armies) {
        army.leaders = leadersOf(request, army.id);
        army.load = loadOf(request, army.id);
    }
    return armies;
}

std::vector<ObjectId> heroesOf(const std::vector<Leader>& leaders)
{
    std::vector<ObjectId> heroes;
    for (const Leader& leader : leaders)
        heroes.push_back(leader.hero);
    return heroes;
}

// The largest that one of them brings; without leaders what everybody has.
double bestAddition(const Request& request, int addid, const std::vector<Leader>& leaders)
{
    if (leaders.empty())
        return std::max(0.0, additionPercentage(request, addid));
    // Additions of several leaders don't add up: 0.05 and 0.2 give 0.2. Starting at 0 means that a
    // negative one slows nobody down.
    double best = 0;
    for (const ObjectId& hero : heroesOf(leaders))
        best = std::max(best, additionPercentage(request, addid, {&hero, 1}));
    return best;
}

// A castle whose works are slowed sends out smaller carts.
double castleSlowness(const Request& request)
{
    const HostCity city{request};
    // Without a castle, or with one that isn't slowed, the result is 0. Otherwise it is the share
    // that freeLoad takes off the room.
    const Building* const castle = city.find(BuildingLogic::GetClastInfo(city).id);
    return castle && castle->beforeState == BlockState::Slow ? castle->deBuff : 0;
}

tutorial::ArmyInfoPB record(const Request& owner, const Army& army)
{
    tutorial::ArmyInfoPB info;
    info.set_armyid(army.id);
    // Both groups are written even when one has no soldiers, and the idle ones come first.
    for (const TroopState state : {TroopState::Troop_Idle, TroopState::Troop_Injured}) {
        auto* const group = info.add_troopdata();
        group->set_state(state);
        marches::describe(owner, army, *group->mutable_troopdata(), state);
    }
    if (!army.leaders.empty()) {
        setObjectId(info.mutable_heroid(), army.leaders.front().hero);
        if (const auto hero = heroes::find(owner, army.leaders.front().hero))
            info.set_herolv(hero->lv());
    }
    for (const auto& [object, count] : army.load) {
        auto* const entry = info.add_resourcedata();
        entry->set_key(object);
        entry->set_value(count);
    }
    return info;
}

void tellAll(Request& request)
{
    tutorial::ArmyInfoListPB answer;
    for (const Army& army : marches::armiesOf(request))
        if (army.stand != Stand::City)
            *answer.add_armylist() = record(request, army);
    request.reply(answer);
}

// Armies whose soldiers have become more or fewer. Whoever has one reads it at once, and so does the friend with whom it stands.
struct ArmyNews {
    // A set, so an army that changes several times in one request is told of once, with its latest
    // state.
    std::set<std::int64_t> armies;

    void tell(Request& request)
    {
        // Taken out before the loop: marches::tell erases from this set and a listener may cause
        // new entries, either of which would disturb a loop over the set itself.
        for (const std::int64_t id : std::exchange(armies, {})) {
            const auto army = marches::find(request, id);
            // An army may be noted and then dissolved within the same request.
            if (!army)
                continue;
            if (army->stand != Stand::City)
                marches::tell(request, *army);
            // Listeners hear of armies that stand somewhere, including those in a city, whose
            // owner gets no message from the lines above.
            if (army->stand != Stand::Marching)
                for (const StandChanged* listener : StandChanged::all())
                    listener->tell(request, *army);
        }
    }
};

// An army with a friend is fed by him.
bool isFedHere(const Request& request, std::int64_t army)
{
    const auto found = marches::find(request, army);
    // An army that can't be found counts as fed here; just one that stands in a city doesn't.
    return !found || found->stand != Stand::City;
}
const ArmyPart armyIsFed(
    isFedHere,
    [](Request& request, tutorial::ArmyInfoPB& info) {
        if (const auto army = marches::find(request, info.armyid())) {
            // Takes over the hero, his level and the load. The soldiers in info are left as they
            // came.
            const tutorial::ArmyInfoPB whole = record(request, *army);
            *info.mutable_heroid() = whole.heroid();
            info.set_herolv(whole.herolv());
            *info.mutable_resourcedata() = whole.resourcedata();
        }
    },
    [](const Request& request, std::int64_t army) { request.part<ArmyNews>().armies.insert(army); });

const Feature armyFeature{R"(
    CREATE TABLE IF NOT EXISTS army (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kingdom INTEGER NOT NULL,
        x INTEGER NOT NULL,
        y INTEGER NOT NULL,
        stand INTEGER NOT NULL,
        host INTEGER NOT NULL,
        field INTEGER NOT NULL DEFAULT 0,
        hasPlundered INTEGER NOT NULL DEFAULT 0);
    CREATE INDEX IF NOT EXISTS army_player ON army(player);
    CREATE INDEX IF NOT EXISTS army_stand ON army(stand, host);
    CREATE INDEX IF NOT EXISTS army_tile ON army(kingdom, x, y);
    CREATE TABLE IF NOT EXISTS army_leader (
        army INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        hero INTEGER NOT NULL,
        private INTEGER NOT NULL,
        PRIMARY KEY (army, troop)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS army_load (
        army INTEGER NOT NULL,
        object INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (army, object)) WITHOUT ROWID;
)",
                          {{{CMD_ARMY_MODULE, CTS_REQUEST_ARMYLIST}, handle<tutorial::ArmyInfoListPB>(tellAll)}}};

} // namespace

namespace marches {

Muster muster(const Request& request, const google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& wish)
{
    // The wish is checked as a whole before anything is read out of it. muster changes nothing, so
    // it can also be asked whether an army would be possible.
    tutorial::ArmyPB chosen;
    *chosen.mutable_trooplist() = wish;
    if (const int err = troops::check(request, chosen); err != ErrDefine::Err_None)
        return {.err = err};
    Muster army;
    for (const auto& row : wish) {
        // A row without soldiers brings no leader either.
        if (row.count() <= 0)
            continue;
        army.soldiers[row.troopid()] = row.count();
        if (const ObjectId hero = toObjectId(row.heroid()))
            army.leaders.push_back({row.troopid(), hero});
    }
    // The limit depends on the leaders just chosen, so it can be tested no earlier than here. Too
    // many kinds and too many people give the same error.
    if (army.soldiers.size() > MarchLogic::mostKinds || static_cast<double>(people(wish)) > peopleLimit(request, army.leaders))
        return {.err = ErrDefine::Err_March_OverSize};
    return army;
}

int raise(Request& request, const google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& wish, Army& army)
{
    // Both refusals come before form, so a march that isn't allowed leaves no row behind and the
    // caller's army is untouched.
    if (HostCity{request}.castleLevel() < CastleLevel::opensWorldMap)
        return ErrDefine::Err_Castle_Low;
    const Muster chosen = muster(request, wish);
    if (chosen.err != ErrDefine::Err_None)
        return chosen.err;
    army = form(request);
    army.leaders = chosen.leaders;
    // Needs the id that form has just been given, since the ledger names the soldiers' place by
    // it.
    troops::move(request, chosen.soldiers, troops::home, troops::away(army.id));
    for (const Leader& leader : chosen.leaders) {
        Hero hero = certain(heroes::find(request, leader.hero));
        // The state is saved with the hero, so that he counts as away while he leads.
        hero.base().set_state(HeroState::InMarch);
        heroes::update(request, hero);
    }
    // form writes the bare row; the leaders reach the database with this call.
    keep(request, army);
    return ErrDefine::Err_None;
}

// The army starts on the tile of its player's city, marching and with no host. It has neither
// leaders, load nor soldiers yet; the caller adds them and then calls keep.
Army form(Request& request)
{
    Army army{.player = request.player, .tile = world::cityOf(request)};
    army.id = request.db()
                  .value<std::int64_t>("INSERT INTO army (player, kingdom, x, y, stand, host) VALUES (?, ?, ?, ?, ?, 0) RETURNING id", army.player,
                                       army.tile.kingdom, army.tile.x, army.tile.y, int(Stand::Marching))
                  .value();
    return army;
}

std::int64_t people(const google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& wish)
{
    // Each count is limited before it is multiplied, as it comes straight from the client: -5
    // counts as 0 and 5,000,000,000,000 as 1,000,000,000. Without the limit the product could
    // overflow and slip under the people limit.
    constexpr std::int64_t most = 1'000'000'000;  // of whatever somebody wishes
    std::int64_t sum = 0;
    for (const auto& row : wish)
        sum += std::clamp(row.count(), std::int64_t{0}, most) * TroopLT::GetTroopPopul(row.troopid(), 1);
    return sum;
}

std::int64_t people(const Request& request, const Army& army)
{
    std::int64_t sum = 0;
    // The injured take up room like the healthy, so both are counted.
    for (const TroopState state : {TroopState::Troop_Idle, TroopState::Troop_Injured})
        for (const auto& [troop, count] : troops::in(request.about(army.player), troops::away(army.id, state)))
            sum += count * TroopLT::GetTroopPopul(troop, 1);
    return sum;
}

// Castle and additions are those of the request's player, so for somebody else's army the caller
// has to pass request.about with the owner.
double peopleLimit(const Request& request, const std::vector<Leader>& leaders)
{
    return MarchLogic::GetPeopleLimit(
        BuildingLogic::GetMarchSize(HostCity{request}, Build_Cate::Build_Castle), bestAddition(request, PropertyAdditionID::MarchAmountAdd, leaders));
}

// Example: 100 soldiers who carry 10 each with an addition of 0.2 have room for 1200. If they
// gather for a castle slowed by 0.25, 900 are left, and a load that weighs 300 leaves 600 free.
double freeLoad(const Request& request, const Army& army, bool gathers)
{
    const Request owner = request.about(army.player);
    double room = 0;
    for (const auto& [troop, count] : troops::in(owner, troops::away(army.id))) {
        const auto leader = std::ranges::find(army.leaders, troop, &Leader::troop);
        const bool isLed = leader != army.leaders.end();
        // A leader's addition helps the troop he leads. Soldiers without one get what holds for
        // the player without a hero.
        const double addition =
            additionPercentage(owner, PropertyAdditionID::TroopLoad, isLed ? std::span{&leader->hero, 1} : std::span<const ObjectId>{});
        room += TroopLT::GetLoad(troop, troops::level(owner, troop)).value_or(0) * static_cast<double>(count) * (1 + addition);
    }
    if (gathers)
        room *= 1 - castleSlowness(owner);
    for (const auto& [object, count] : army.load)
        room -= static_cast<double>(count) * MarchLogic::weightOf(object);
    // An army can weigh more than it has room for, for instance after losing soldiers; then
    // nothing more fits.
    return std::max(0.0, room);
}

Party partyOf(const Army& army)
{
    return {.player = army.player, .army = army.id, .leaders = army.leaders};
}

HostTime way(const Request& request, const Band& band, const Tile& out, const Tile& target, bool trades)
{
    // The first party sets the pace for the whole band, with its owner's additions and its
    // leaders. The band must not be empty.
    const Request owner = request.about(band.front().player);
    double speed = bestAddition(owner, PropertyAdditionID::MarchSpeed, band.front().leaders);
    if (trades)
        speed += additionPercentage(owner, PropertyAdditionID::TradeMarchSpeed);
    // Rounded up to whole units of HostTime, so nobody arrives before the computed time is over.
    return std::chrono::ceil<HostTime>(std::chrono::duration<double>{MarchLogic::GetMoveTime(distance(out, target), speed)});
}

// Finds the army of any player, unlike armiesOf, so a caller who acts on a number from the client
// has to compare the owner himself.
std::optional<Army> find(const Request& request, std::int64_t army)
{
    auto found = readArmies(request, request.db().query(std::string{armyColumns} + "WHERE id = ?", army));
    return found.empty() ? std::nullopt : std::optional{std::move(found.front())};
}

std::vector<Army> armiesOf(const Request& request)
{
    return readArmies(request, request.db().query(std::string{armyColumns} + "WHERE player = ? ORDER BY id", request.player));
}

std::vector<Army> standingWith(const Request& request, Stand stand, std::int64_t host)
{
    return readArmies(request, request.db().query(std::string{armyColumns} + "WHERE stand = ? AND host = ? ORDER BY id", int(stand), host));
}

std::vector<Army> standingOn(const Request& request, const Tile& tile)
{
    // Armies that march or stay in a city have a tile as well, so the stand is asked for too.
    return readArmies(request, request.db().query(std::string{armyColumns} + "WHERE kingdom = ? AND x = ? AND y = ? AND stand = ? ORDER BY id",
                                                  tile.kingdom, tile.x, tile.y, int(Stand::Ground)));
}

// Writes the army as it is in memory: leaders and load are deleted and inserted anew. An army that
// was put together with an empty load therefore wipes out what was stored. The row must already
// exist, since the update creates none.
void keep(Request& request, const Army& army)
{
    request.db().run("UPDATE army SET kingdom = ?, x = ?, y = ?, stand = ?, host = ?, field = ?, hasPlundered = ? WHERE id = ?", army.tile.kingdom,
                     army.tile.x, army.tile.y, int(army.stand), army.host, army.field, int{army.hasPlundered}, army.id);
    request.db().run("DELETE FROM army_leader WHERE army = ?", army.id);
    for (const Leader& leader : army.leaders)
        request.db().run("INSERT INTO army_leader (army, troop, hero, private) VALUES (?, ?, ?, ?)", army.id, leader.troop, leader.hero.ObjectID,
                         leader.hero.PrivateID);
    request.db().run("DELETE FROM army_load WHERE army = ?", army.id);
    for (const auto& [object, count] : army.load)
        if (count > 0)
            request.db().run("INSERT INTO army_load (army, object, count) VALUES (?, ?, ?)", army.id, object, count);
}

void describe(const Request& request, const Army& army, google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& rows, TroopState state)
{
    const Request owner = request.about(army.player);
    for (const auto& [troop, count] : troops::in(owner, troops::away(army.id, state))) {
        auto* const row = rows.Add();
        row->set_troopid(troop);
        // Shown as 1 at least, even if the troop has no level yet.
        row->set_lv(std::max(1, troops::level(owner, troop)));
        row->set_count(count);
        const auto leader = std::ranges::find(army.leaders, troop, &Leader::troop);
        // The row is complete without a hero by now. Leaders are named with the idle soldiers
        // alone, so a hero doesn't appear a second time beside the injured of his troop.
        if (leader == army.leaders.end() || state != TroopState::Troop_Idle)
            continue;
        setObjectId(row->mutable_heroid(), leader->hero);
        if (const auto hero = heroes::find(owner, leader->hero))
            row->set_herolevel(hero->lv());
    }
}

void tell(const Request& request, const Army& army)
{
    const Request owner = request.about(army.player);
    // The message below carries the latest state, so a change noted earlier for this army needs no
    // message of its own.
    owner.part<ArmyNews>().armies.erase(army.id);
    owner.tell(army.player, CMD_ARMY_MODULE, STC_ADD_ARMY, record(owner, army));
}

}
