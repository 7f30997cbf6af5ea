/*
 * Keeps called rallies as rows of a table, tells who takes part in them, and shows them on tiles
 * and in the alliances' lists of wars. A row holds neither members nor state: the members are
 * gathered from the armies and marches that bear its id, and a rally counts as out once its
 * countdown is gone. Whoever alters a rally calls changed, which marks the tiles and notes the
 * alliances in WarNews, whose tell builds the lists. A waiting rally is taken apart by end, in an
 * order that the handlers of the armies depend on.
 */
#include "host/march/Rallies.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/alliance/Alliances.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/mail/PostOffice.h"
#include "host/march/Lords.h"
#include "host/world/World.h"
#include "proto/AllianceLogic.pb.h"

#include <algorithm>
#include <set>

using rallies::Member;

namespace {

constexpr int moreRoom = 49224;  // the alliance's research
constexpr int companionsForALevel = 500;
constexpr HostTime pauseOfLetters = std::chrono::minutes{10};  // who calls and calls off all day writes no more

// The statement has to begin with rallyColumns, as the fields are read by their place there. Home
// and target share column 2, so a rally stays within one kingdom.
std::vector<Rally> readRallies(const Request& request, engine::Statement row)
{
    std::vector<Rally> rallies;
    while (row.step()) {
        const int kingdom = row.get<int>(2);
        rallies.push_back(
            {.id = row.get<std::int64_t>(0),
             .leader = row.get<PlayerId>(1),
             .home = {kingdom, row.get<int>(3), row.get<int>(4)},
             .target = {kingdom, row.get<int>(5), row.get<int>(6)},
             .aim = row.get<int>(7),
             .block = row.get<int>(8),
             .lord = row.get<PlayerId>(9),
             .slots = row.get<int>(10),
             .setsOut = {.timeID = row.get<std::int64_t>(11)}});
    }
    for (Rally& rally : rallies) {
        const auto due = due::find(request.about(rally.leader), rally.setsOut.timeID);
        // No column says that a rally is out; a missing countdown does. So a row read before its
        // timeID belongs to a running countdown would be taken for one on the way.
        rally.isOut = !due;
        if (due)
            rally.setsOut = *due;
    }
    return rallies;
}

constexpr auto rallyColumns = "SELECT id, player, kingdom, homeX, homeY, targetX, targetY, aim, block, lord, slots, timeID FROM rally ";

tutorial::DeclareBattleDataPB record(const Request& request, const Rally& rally)
{
    tutorial::DeclareBattleDataPB record;
    record.set_declareid(rally.id);
    if (!rally.isOut)
        *record.mutable_timeinfo() = rally.setsOut.info(request.now);
    record.mutable_atkdata()->set_playerid(rally.leader);
    setObjectId(record.mutable_atkdata()->mutable_city(), cityID);
    *record.mutable_atkdata()->mutable_point() = rally.home.point();
    auto& target = *record.mutable_defdata();
    *target.mutable_point() = rally.target.point();
    target.set_blockcate(rally.aim);
    target.set_blockid(rally.block);
    target.set_playerid(rally.lord);
    if (rally.lord)
        setObjectId(target.mutable_city(), cityID);
    record.set_maxcapacity(rallies::capacityOf(request.about(rally.leader)));
    record.set_maxarmycount(rally.slots);
    for (const Member& member : rallies::membersOf(request, rally)) {
        auto* const army = record.add_armylist();
        army->set_playerid(member.army.player);
        army->set_troopcount(marches::people(request, member.army));
        // Only who is still coming to join gets a time of his own here; the common march is of the
        // other kind.
        if (member.march && member.march->cate == BattleQueue_Cate::BattleQueue_AllianceHelp)
            *army->mutable_timeinfo() = due::info(request.now, member.march->begin, member.march->end, member.march->timeID);
    }
    return record;
}

tutorial::DeclareBattleListDB wars(const Request& request, std::int64_t alliance)
{
    tutorial::DeclareBattleListDB list;
    list.set_aid(alliance);
    if (alliance == 0)
        return list;
    for (const Rally& rally : readRallies(request, request.db().query(std::string{rallyColumns} + "ORDER BY id"))) {
        const auto lord = world::lordOf(request, rally.target);
        if (rallies::allianceOf(request, rally.leader) == alliance)
            *list.add_declarelist() = record(request, rally);
        else if (lord && rallies::allianceOf(request, *lord) == alliance)
            *list.add_bedeclarelist() = record(request, rally);
    }
    return list;
}

// A set, so that an alliance touched by several changes gets one message. The lists are built in
// tell and not when a change is noted, so they hold what is true by then.
struct WarNews {
    std::set<std::int64_t> alliances;

    void tell(Request& request)
    {
        for (const std::int64_t alliance : alliances)
            alliances::tellAll(request, alliance, CMD_ALLIANCE_MODULE, answerOf(CTS_ALLIANCE_DECLARE_BATTLE_DATA), wars(request, alliance));
    }
};

// On the tiles: a countdown at each participant's city, and at the target.
void fillWithRallies(const Request& request, const Area& area, TilePart::Blocks& blocks)
{
    for (const Rally& rally : rallies::in(request, area.from.kingdom)) {
        const auto entryOf = [&](const Member& member) {
            const Army& army = member.army;
            tutorial::BattleQueuePB entry;
            entry.set_cate(BattleQueue_Cate::BattleQueue_AllianceBattle);
            entry.set_declareid(rally.id);
            entry.mutable_declarddata()->set_beginbattle(rally.isOut);
            entry.mutable_armyinfo()->set_armyid(army.id);
            entry.mutable_armyinfo()->set_playerid(army.player);
            setObjectId(entry.mutable_armyinfo()->mutable_cityid(), cityID);
            *entry.mutable_out() = rally.home.point();
            *entry.mutable_target() = rally.target.point();
            // The leader's entry goes to his city and to the target alike. Once the rally is out
            // it carries no time, while each companion's entry takes that of the march.
            if (!rally.isOut)
                *entry.mutable_timeinfo() = rally.setsOut.info(request.now);
            else if (member.march && army.player != rally.leader)  // only his city sees the march itself
                *entry.mutable_timeinfo() = due::info(request.now, member.march->begin, member.march->end, member.march->timeID);
            return entry;
        };
        for (const Member& member : rallies::membersOf(request, rally)) {
            // Who is still on his way to join gets nothing at his city yet. The target gets the
            // leader's entry alone, so one for a rally and not one for each army.
            const bool isComing = member.march && member.march->cate == BattleQueue_Cate::BattleQueue_AllianceHelp;
            const Tile city = world::cityOf(request.about(member.army.player));
            if (!isComing && area.contains(city))
                blocks.fill(city, [&](auto& block) { *block.add_declarelist() = entryOf(member); });
            if (member.army.player == rally.leader && area.contains(rally.target))
                blocks.fill(rally.target, [&](auto& block) { *block.add_bedeclarelist() = entryOf(member); });
        }
    }
}
const TilePart rallyTiles{fillWithRallies};

void tellWars(Request& request, const tutorial::DeclareBattleListDB&)
{
    const std::int64_t alliance = rallies::allianceOf(request, request.player);
    tutorial::DeclareBattleListDB list = wars(request, alliance);
    // Lords get their chance only if the alliance has no rally of its own and the player could
    // lead one. They may have called one, so the list is built again.
    if (alliance != 0 && list.declarelist().empty() && rallies::capacityOf(request) > 0) {
        lords::callRally(request);
        list = wars(request, alliance);
    }
    request.reply(list);
}

void writeTo(Request& request, PlayerId reader, const Rally& rally, int kind)
{
    tutorial::Mail letter;
    auto& war = *letter.mutable_alliancedec();
    war.set_atkplayerid(rally.leader);
    // A target without a lord is named by its block instead.
    war.set_defplayerid(world::lordOf(request, rally.target).value_or(rally.block));
    *war.mutable_atkpos() = rally.home.point();
    *war.mutable_defpos() = rally.target.point();
    mail::send(request, reader, kind, letter);
}

// AUTOINCREMENT keeps SQLite from giving out an id twice, so an army or march that still bears the
// id of a past rally can't end up in a new one. The table itself would take two rallies of one
// player; refusal in RallyOrders.cpp prevents that. The count in rally_slot is kept apart, because
// the places stay when a rally is over.
const Feature rallyFeature{R"(
    CREATE TABLE IF NOT EXISTS rally (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kingdom INTEGER NOT NULL,
        homeX INTEGER NOT NULL,
        homeY INTEGER NOT NULL,
        targetX INTEGER NOT NULL,
        targetY INTEGER NOT NULL,
        aim INTEGER NOT NULL,
        block INTEGER NOT NULL DEFAULT 0,
        lord INTEGER NOT NULL DEFAULT 0,
        slots INTEGER NOT NULL,
        timeID INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS rally_player ON rally(player);
    CREATE TABLE IF NOT EXISTS rally_slot (player INTEGER PRIMARY KEY, count INTEGER NOT NULL);
)",
                           {{{CMD_ALLIANCE_MODULE, CTS_ALLIANCE_DECLARE_BATTLE_DATA}, handle(tellWars)}}};

} // namespace

namespace rallies {

std::optional<Rally> find(const Request& request, std::int64_t id)
{
    auto found = readRallies(request, request.db().query(std::string{rallyColumns} + "WHERE id = ?", id));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

std::optional<Rally> rallyOf(const Request& request)
{
    auto found = readRallies(request, request.db().query(std::string{rallyColumns} + "WHERE player = ?", request.player));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

std::vector<Rally> in(const Request& request, int kingdom)
{
    return readRallies(request, request.db().query(std::string{rallyColumns} + "WHERE kingdom = ?", kingdom));
}

// Also finds those that are already out; who wants to call them off has to look at isOut.
std::vector<Rally> against(const Request& request, const Tile& target)
{
    return readRallies(request, request.db().query(std::string{rallyColumns} + "WHERE kingdom = ? AND targetX = ? AND targetY = ?", target.kingdom,
                                                   target.x, target.y));
}

std::int64_t allianceOf(const Request& request, PlayerId player)
{
    return alliances::of(request.db(), player);
}

std::int64_t capacityOf(const Request& leader)
{
    const int lv = BuildingLogic::GetOpenLevel(HostCity{leader}, Build_Cate::Build_WarHalls);
    const std::int64_t own = lv == 0 ? 0 : BuildLT::GetCapacity(Build_Cate::Build_WarHalls, lv);
    // A hall for 10000 with research at level 3 makes 10000 + 3 * 500 = 11500. Without a hall the
    // research adds nothing, so that 0 stays the sign for that.
    return own == 0 ? 0 : own + companionsForALevel * alliances::research(leader.db(), allianceOf(leader, leader.player), moreRoom);
}

std::vector<Member> membersOf(const Request& request, const Rally& rally)
{
    std::vector<Member> members;
    for (const Army& army : marches::standingWith(request, Stand::Rally, rally.id))
        members.push_back({army, std::nullopt});
    // The key is false for the leader, and false sorts before true: players 7, 4, 9 under leader 4
    // become 4, 7, 9. Both whoMakesRoom and rallySetsOut count on him being in front.
    std::ranges::stable_sort(members, {}, [&](const Member& member) { return member.army.player != rally.leader; });
    // Both kinds of march carry the rally's id as their purpose: the first brings companions, the
    // second is the common one after setting out.
    for (const int cate : {BattleQueue_Cate::BattleQueue_AllianceHelp, BattleQueue_Cate::BattleQueue_AllianceBattle})
        for (const March& march : marches::comingTo(request, cate, rally.id))
            for (const Army& army : marches::standingWith(request, Stand::Marching, march.id))
                members.push_back({army, march});
    return members;
}

// Needs the members, as it marks their cities too. So it is called after a newcomer's army stands
// at the rally, but before the armies of an ended one are dismissed.
void changed(const Request& request, const Rally& rally)
{
    auto& news = request.about(0).part<WarNews>().alliances;
    const auto lord = world::lordOf(request, rally.target);
    for (const std::int64_t alliance : {allianceOf(request, rally.leader), lord ? allianceOf(request, *lord) : 0})
        if (alliance != 0)
            news.insert(alliance);
    world::changed(request, rally.home);
    world::changed(request, rally.target);
    for (const Member& member : membersOf(request, rally))
        world::changed(request, world::cityOf(request.about(member.army.player)));
}

void write(Request& request, const Rally& rally, int kind)
{
    const auto lord = world::lordOf(request, rally.target);
    // The pause counts for each kind by itself: a call and its calling off two minutes later both
    // reach the lord, a second call within ten minutes of the first does not.
    if (lord && !mail::hasWritten(request.about(rally.leader), *lord, kind, pauseOfLetters))
        writeTo(request, *lord, rally, kind);
}

void end(Request& request, const Rally& rally, bool isExplained)
{
    // Letters and news come before anything is removed, since they look up who takes part.
    write(request, rally, MessageType::MAIL_CANCEL_ALLIANCE_DECLARE);
    if (!isExplained)
        for (const Member& member : membersOf(request, rally))
            if (member.army.player != rally.leader)
                writeTo(request, member.army.player, rally, MessageType::MAIL_CANCEL_ALLIANCE_DECLARE);
    changed(request, rally);
    // The row has to go before the armies do. When the leader's army leaves, the handler called
    // left looks for the rally, and if it still found one waiting, it would end it a second time.
    request.db().run("DELETE FROM rally WHERE id = ?", rally.id);
    due::drop(request, rally.setsOut.timeID);
    marches::dismiss(request, Stand::Rally, rally.id);
    // Who is still marching to join doesn't stand at the rally, so dismiss doesn't reach him and
    // he is turned back here.
    for (const March& march : marches::comingTo(request, BattleQueue_Cate::BattleQueue_AllianceHelp, rally.id))
        marches::leave(request, march.army);
}

}
