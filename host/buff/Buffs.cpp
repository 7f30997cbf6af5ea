/*
 * Keeps the buffs of players, which add to their values for a limited time. A running buff is a
 * row with its additions in a second table, both numbered by the countdown that ends it, so rows
 * and countdown have to go together. Standing buffs have no rows and are filled in whenever a list
 * or a sum is made. The list for the client and the sums for other rules both join the two sorts,
 * while finding, extending and removing deal with running buffs alone.
 */
#include "host/buff/Buffs.h"

#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/world/World.h"
#include "proto/BuffPB.pb.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {

tutorial::BuffPropertyListPB list(const Request& request)
{
    tutorial::BuffPropertyListPB message;
    for (const auto& [timeID, type, belongs, belongsPrivate] :
         rows<std::int64_t, int, int, int>(request, "SELECT timeID, type, belongs, belongsPrivate FROM buff WHERE player = ?", request.player)) {
        const auto due = due::find(request, timeID);
        // A buff without a countdown has no time to show and is left out.
        if (!due)
            continue;
        auto* buff = message.add_bufflist();
        *buff->mutable_timeinfo() = due->info(request.now);
        buff->mutable_timeinfo()->set_queuecate(QueueType::NoDefineQue);
        buff->set_bufftype(type);
        // An empty source is not sent at all.
        if (const ObjectId source{belongs, belongsPrivate})
            setObjectId(buff->mutable_belongid(), source);
        for (const auto& [property, value] : rows<int, double>(request, "SELECT addition, value FROM buff_addition WHERE timeID = ?", timeID)) {
            auto* addition = buff->add_addproperty();
            addition->set_addpropertyid(property);
            addition->set_value(value);
        }
    }
    for (const StandingBuffs* standing : StandingBuffs::all())
        standing->fill(request, message);
    return message;
}

void forget(const Request& request, std::int64_t timeID)
{
    request.db().run("DELETE FROM buff WHERE timeID = ?", timeID);
    request.db().run("DELETE FROM buff_addition WHERE timeID = ?", timeID);
}

void ended(Request& request, const Due& due)
{
    // Has to be asked before the rows are deleted, since afterwards nothing tells what the buff
    // gave.
    const bool wasSeen =
        request.db()
            .query("SELECT 1 FROM buff_addition WHERE timeID = ? AND addition IN (?, ?)", due.timeID, PropertyAdditionID::CityAppearance,
                   PropertyAdditionID::WarFreeBuff)
            .step();
    forget(request, due.timeID);
    buffs::tell(request);
    if (wasSeen)  // the map shows the city's own walls again, or no dome
        world::showCity(request);
}
const DueKind kind{HostDueKind::BuffEnds, ended};

// Removing a buff is silent, so the map and the player's list are brought up to date here, once
// for both kinds of protection.
void deleteProtection(Request& request)
{
    for (const int addid : {PropertyAdditionID::WarFreeBuff, int{ProtectState::NewProtect}})
        buffs::remove(request, addid);
    world::showCity(request);
    buffs::tell(request);
}

const Feature buffFeature{
    R"(
    CREATE TABLE IF NOT EXISTS buff (
        timeID INTEGER PRIMARY KEY,
        player INTEGER NOT NULL,
        type INTEGER NOT NULL,
        belongs INTEGER NOT NULL,
        belongsPrivate INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS buff_player ON buff(player);
    CREATE TABLE IF NOT EXISTS buff_addition (
        timeID INTEGER NOT NULL,
        addition INTEGER NOT NULL,
        value REAL NOT NULL,
        PRIMARY KEY (timeID, addition)) WITHOUT ROWID;
)",
    {{{CMD_BUFF_MODULE, CTS_REQUEST_BUFF_PROPERTY_LIST}, handle(list)}, {{CMD_BUFF_MODULE, CTS_DEL_FREEWAR}, handleSilently(deleteProtection)}}};

// What a player's buffs add: those that run, the oldest first, and those that stand.
struct BuffAdditions {
    explicit BuffAdditions(const Request& request)
    {
        for (const auto& [timeID, type, addition, value] : rows<std::int64_t, int, int, double>(
                 request, "SELECT timeID, type, addition, value FROM buff JOIN buff_addition USING (timeID) WHERE player = ? ORDER BY timeID",
                 request.player)) {
            // A buff with three additions gives three entries here. No timeID comes twice for the
            // same addition, as the table's key forbids it.
            running.push_back({timeID, type, addition});
            // Values of the same addition are added up: buffs of 0.1 and 0.2 give 0.3.
            sums[addition] += value;
        }
        // Standing buffs go into the sums but not into the running ones, for they have no
        // countdown that could be extended or dropped.
        tutorial::BuffPropertyListPB lasting;
        for (const StandingBuffs* standing : StandingBuffs::all())
            standing->fill(request, lasting);
        for (const auto& buff : lasting.bufflist())
            for (const auto& addition : buff.addproperty())
                sums[addition.addpropertyid()] += addition.value();
    }

    struct Running {
        std::int64_t timeID;
        int type, addition;
    };
    std::vector<Running> running;
    std::map<int, double> sums;
};

double share(const Request& request, int addid, std::span<const ObjectId>)
{
    const auto additions = request.known<BuffAdditions>();
    const auto sum = additions->sums.find(addid);
    return sum == additions->sums.end() ? 0 : sum->second;
}
const AdditionShare buffShare{AdditionSource::Buffs, share};

// A negative type matches buffs of any type.
std::vector<std::int64_t> findAll(const Request& request, int addid, int buffType = -1)
{
    std::vector<std::int64_t> found;
    for (const auto& each : request.known<BuffAdditions>()->running)
        if (each.addition == addid && (each.type == buffType || buffType < 0))
            found.push_back(each.timeID);
    return found;
}

PairList additionsOf(const Request& request, std::int64_t timeID)
{
    PairList additions;
    for (const auto& [addition, value] : rows<int, double>(request, "SELECT addition, value FROM buff_addition WHERE timeID = ?", timeID))
        additions.set(addition, value);
    return additions;
}

// Values must be equal. A buff of 10 doesn't give one of 5, so a stronger and a weaker buff of the
// same addition don't extend each other.
bool gives(const PairList& additions, const PairList& wanted)
{
    return std::ranges::all_of(wanted, [&](const Pair& each) { return additions.value(each.key) == each.value; });
}

} // namespace

namespace buffs {

void tell(Request& request)
{
    request.push(CMD_BUFF_MODULE, answerOf(CTS_REQUEST_BUFF_PROPERTY_LIST), list(request));
}

// At least one addition is needed, as the first decides which running buffs are looked at. If the
// same buff still has 2 hours left, a new one of 8 hours runs for 10. If the values differ, the
// old one ends and its remaining time is lost. Several matches don't add up: the longest remainder
// counts.
void add(Request& request, int buffType, const PairList& additions, HostTime length, ObjectId belongsTo)
{
    HostTime left{};
    for (const auto timeID : findAll(request, additions.front().key, buffType)) {
        const PairList running = additionsOf(request, timeID);
        const bool givesAll = gives(running, additions);
        // Time is carried over in either direction: if the running buff gives all the new one
        // does, or if the new one gives all the running one did.
        if (const auto due = due::find(request, timeID); due && (givesAll || gives(additions, running)))
            left = std::max(left, due->end - request.now);
        if (givesAll && running.size() > additions.size())
            continue;  // a truce hides from scouts as well: fog goes on behind it and doesn't end it
        // The countdown goes with the rows, or it would end later for a buff that is no longer
        // there.
        due::drop(request, timeID);
        forget(request, timeID);
    }
    length += left;
    // Begun first, because its number is the key of the rows that follow.
    const auto timeID = due::begin(request, HostDueKind::BuffEnds, length);
    request.db().run("INSERT INTO buff (timeID, player, type, belongs, belongsPrivate) VALUES (?, ?, ?, ?, ?)", timeID, request.player, buffType,
                     belongsTo.ObjectID, belongsTo.PrivateID);
    for (const Pair& addition : additions)
        request.db().run("INSERT INTO buff_addition (timeID, addition, value) VALUES (?, ?, ?)", timeID, addition.key, addition.value);
    tell(request);
    if (additions.contains(PropertyAdditionID::CityAppearance) || additions.contains(PropertyAdditionID::WarFreeBuff))
        world::showCity(request);
    // Listeners are told last, when the protection is stored and the player has his new list.
    if (additions.contains(PropertyAdditionID::WarFreeBuff))
        for (const PeaceBegins* listener : PeaceBegins::all())
            listener->tell(request);
}

// Ends all running buffs with this addition, whatever their type and whatever else they give.
// Neither the player nor the map is told, so the caller has to do that.
void remove(Request& request, int addid)
{
    for (const auto timeID : findAll(request, addid)) {
        due::drop(request, timeID);
        forget(request, timeID);
    }
}

bool has(const Request& request, int addid, int buffType)
{
    return !findAll(request, addid, buffType).empty();
}

// Buffs side by side don't add up, the one that ends last counts. Without any the result is zero.
HostTime remaining(const Request& request, int addid)
{
    HostTime longest{};
    for (const auto timeID : findAll(request, addid))
        if (const auto due = due::find(request, timeID))
            longest = std::max(longest, due->end - request.now);
    return longest;
}

}
