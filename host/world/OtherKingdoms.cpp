/*
 * Runs a weekly war in which kingdoms attack one another. The clock and the list of open kingdoms
 * decide when it is on and who meets whom, so no schedule is stored. A lord who crosses gets a row
 * in kingdom_war and a due thing that brings him home when the passes close; while it waits he
 * counts as a guest. Cities that guests take or lose are added to their rows and summed up by home
 * kingdom for the letter at the end. Moving for good also goes through settleIn, but costs gold
 * and changes the player's zone.
 */
#include "host/world/OtherKingdoms.h"

#include "app/constant/CrossServerCommands.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/CityPrices.h"
#include "app/logic/march/MarchLogic.h"
#include "host/alliance/Succession.h"
#include "host/chat/Voices.h"
#include "host/city/HostCity.h"
#include "host/city/Prison.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/login/Zones.h"
#include "host/mail/PostOffice.h"
#include "host/march/Marches.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "host/world/Kingdom.h"
#include "host/world/World.h"
#include "proto/CrossServerPB.pb.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

using namespace std::chrono_literals;

// On Saturday evenings the passes are open: each kingdom's lords may take their city over into the next one, and fight there
// until the passes close. Who pays for it stays for good.
namespace {

// The first of January 1970 was a Thursday, so this is Saturday at 18:00 UTC.
constexpr HostTime firstWar = 2 * 24h + 18h;  // since 1970
constexpr HostTime week = 7 * 24h;
constexpr HostTime length = 2h;
constexpr int medalsOfVictors = 20;

HostTime lastBegun(HostTime now)
{
    // The division drops the part of a week: ten days after firstWar gives one week after it. It
    // cuts towards zero, so now mustn't lie before firstWar.
    return firstWar + (now - firstWar) / week * week;
}

bool isWar(HostTime now)
{
    return now < lastBegun(now) + length;
}

int kingdomOf(const Request& request)
{
    return world::cityOf(request).kingdom;
}

// The war that is on, or the next one.
HostTime warAt(HostTime now)
{
    return isWar(now) ? lastBegun(now) : lastBegun(now) + week;
}

// The values are signs: neighbourOf goes as many steps forward to the enemy as back to the
// attacker.
enum class Side { Enemy = 1, Attacker = -1 };

// The kingdom that one attacks, or the one by which it is attacked: each week another. 0 where there is no other.
int neighbourOf(const Request& request, int kingdom, Side side)
{
    std::vector<int> open;
    for (const Zone& zone : zones::all(request.db()))
        if (zone.status != svStatus::maintain)
            open.push_back(zone.id);
    const auto own = std::ranges::find(open, kingdom);
    // A closed kingdom or a lone one has no neighbour, and with only one open the remainder below
    // would divide by zero.
    if (own == open.end() || open.size() < 2)
        return 0;
    // Between two wars this already counts the coming one, so the opponents change when a war
    // ends, not when the next begins.
    const auto wars = (warAt(request.now) - firstWar) / week;
    // The step runs from 1 to one less than the number of open kingdoms, so a kingdom doesn't meet
    // itself. With four of them and step 1, index 1 attacks index 2 and is attacked by index 0.
    // Adding the size keeps the sum from going below zero before it becomes unsigned: index 0 with
    // step -3 gives 1.
    const auto step = (1 + wars % (std::ssize(open) - 1)) * static_cast<int>(side);
    return open[std::size_t(own - open.begin() + step + std::ssize(open)) % open.size()];
}

constexpr int perAxis = 512;  // columns and rows have lower numbers

// A place in the one number that a due thing keeps.
std::int64_t packed(const Tile& tile)
{
    return (std::int64_t{tile.kingdom} * perAxis + tile.x) * perAxis + tile.y;
}

// Those who left before this was kept have only their kingdom's number.
Tile unpacked(std::int64_t place)
{
    // A packed tile of kingdom 1 or above is at least 512 * 512, so a number below 512 can only be
    // a bare kingdom. Kingdom 2, x 10, y 20 packs to 529428 and comes apart into the same three.
    if (place < perAxis)
        return {static_cast<int>(place), 0, 0};
    return {static_cast<int>(place / perAxis / perAxis), static_cast<int>(place / perAxis % perAxis), static_cast<int>(place % perAxis)};
}

// For which he fights, wherever his city stands now.
int homeKingdomOf(const Request& request)
{
    // cross books this due thing with the old place as its subject. Without it the city is taken
    // to stand at home.
    const auto isAway = due::findKind(request, HostDueKind::GuestGoesHome);
    return isAway ? unpacked(isAway->subject).kingdom : kingdomOf(request);
}

// Lords whom nobody plays cross over where they have players to themselves.
bool somebodyComesFrom(const Request& request, int kingdom)
{
    // Without company the lords whom nobody plays may attack, so any kingdom will do. Otherwise at
    // least one player with an account must belong to it.
    return !voices::hasCompany(request, homeKingdomOf(request)) ||
           request.db().query("SELECT 1 FROM player WHERE zone = ? AND account <> '' LIMIT 1", kingdom).step();
}

void tellWars(Request& request)
{
    tutorial::CrossServerInfoListPB answer;
    const HostTime begun = lastBegun(request.now);
    // Outside a war the span runs from the last beginning to the next, so it ends when the passes
    // open; during one it ends when they close.
    const auto describe = [&](int kingdom, tutorial::CrossServerInfoPB& entry) {
        entry.set_svrid(kingdom);
        entry.set_begin(isWar(request.now));
        *entry.mutable_timeinfo() = isWar(request.now) ? due::info(request.now, begun, begun + length) : due::info(request.now, begun, begun + week);
    };
    if (const int target = neighbourOf(request, homeKingdomOf(request), Side::Enemy))
        describe(target, *answer.add_targetinfolist());
    if (const int enemy = neighbourOf(request, homeKingdomOf(request), Side::Attacker); enemy != 0 && somebodyComesFrom(request, enemy))
        describe(enemy, *answer.add_otherinfolist());
    request.reply(answer);
}

// Everything of his is in the city when it moves. Whoever comes home finds his old place, or the nearest that is free.
void settleIn(Request& request, int kingdom, std::optional<Tile> place = {})
{
    for (const Army& army : marches::armiesOf(request))
        marches::leave(request, army.id);
    world::clear(request, world::cityOf(request));
    if (place)
        place = world::freeNear(request, *place, 0);
    // Asked a second time, because the search above may have emptied place. Then settle picks one,
    // and founds the kingdom if it doesn't stand yet.
    if (place)
        world::put(request, {.tile = *place, .cate = MapBlockCate::Block_City, .player = request.player});
    else
        kingdom::settle(request, kingdom);
    marches::tellPoints(request);
}

void tellArrived(Request& request, int kingdom)
{
    CommandMessage state{CMD_GAME_PLAYER_JOIN_SERVER, STS_ACTION_SERVER_SWITCH_STATE, request.player};
    // The order of the four numbers is the layout of the message. Each has 16 bits, so a kingdom
    // above 65535 would be cut off.
    state.WriteUShort(static_cast<std::uint16_t>(kingdom));
    state.WriteUShort(CrossServerState::STATE_CODE_SWITCH_SRV_FINISH);
    state.WriteUShort(CrossServerErrDefine::ERROR_SWITCH_SRV_SUCC);
    state.WriteUShort(0);
    request.send(std::move(state));
}

// Whoever goes over wants somebody to fight: the best lord there whom he can beat.
std::optional<Tile> besideAnEnemy(const Request& request, int kingdom)
{
    kingdom::found(request, kingdom);
    const int own = HostCity{request}.castleLevel();
    // Prey counts with its castle level, others with the negative of theirs. Of prey at 8 and 12
    // the 12 is chosen; without any prey, of 20 and 25 the 20. The list mustn't be empty, as max
    // needs an element.
    const PlayerId enemy = std::ranges::max(people::lordsOf(kingdom), {}, [own](PlayerId lord) {
        const double castle = people::castleOf(lord, 0);
        return MarchLogic::isPrey(int(castle), own) ? castle : -castle;
    });
    constexpr int garden = 2;  // between the walls
    return world::freeNear(request, world::cityOf(request.about(enemy)), garden);
}

int whyNotAway(const Request& request)
{
    if (!marches::armiesOf(request).empty())
        return ErrDefine::Err_Armies_Out;
    const auto isAway = [](const Hero& hero) { return hero.state() == HeroState::BeCaptured || hero.state() == HeroState::Expore; };
    // Err_None has to be zero, as callers take any other value for a refusal.
    return std::ranges::any_of(heroes::all(request), isAway) ? ErrDefine::Err_HeroIsNotIdle : ErrDefine::Err_None;
}

bool isGuest(const Request& request)
{
    return due::findKind(request, HostDueKind::GuestGoesHome).has_value();
}

void cross(Request& request, const tutorial::CrossServerInfoPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    // Taken before the city moves, since it is packed below as the place to come back to.
    const Tile home = world::cityOf(request);
    if (isGuest(request))
        refuse(ErrDefine::Err_IsNot_Current_Service);
    // neighbourOf gives 0 where there is no other kingdom, so without the test for 0 an empty wish
    // would match it.
    if (!isWar(request.now) || wish.svrid() == 0 || wish.svrid() != neighbourOf(request, home.kingdom, Side::Enemy))
        refuse(ErrDefine::Err_Cross_Service);
    if (const int err = whyNotAway(request))
        refuse(err);
    settleIn(request, wish.svrid(), besideAnEnemy(request, wish.svrid()));
    // Replacing the row also sets taken and lost back to 0, their defaults, so a new war starts a
    // new count.
    request.db().run("INSERT OR REPLACE INTO kingdom_war (player, home, enemy, begun) VALUES (?, ?, ?, ?)", request.player, home.kingdom,
                     wish.svrid(), lastBegun(request.now).count());
    // Whoever crosses half an hour after the beginning has an hour and a half left.
    due::begin(request, HostDueKind::GuestGoesHome, lastBegun(request.now) + length - request.now, packed(home));
    request.reply(tutorial::CrossServerInfoPB{});
    tellArrived(request, wish.svrid());
}

// Whoever came over counts: a city that he takes for his kingdom, his own for the enemy's.
const DeedListener score{[](Request& request, const Deed& deed) {
    const bool isTaken = deed.goods == static_cast<int>(CountedDeed::cityTaken), isLost = deed.goods == static_cast<int>(CountedDeed::cityLost);
    // Lords who are at home are passed over, even if a row from an earlier war is still there.
    if (deed.kind == TaskClass::FINISH_COUNT && (isTaken || isLost) && isGuest(request))
        request.db().run("UPDATE kingdom_war SET taken = taken + ?, lost = lost + ? WHERE player = ?", int{isTaken}, int{isLost}, request.player);
}};

void tellResult(Request& request)
{
    if (people::isMadeUp(request.player))
        return;
    int home = 0, enemy = 0, taken = 0, lost = 0;
    {
        // own is the player's row, each those of everybody from his home who crossed in the same
        // war, himself included. With one row of 2 taken and 1 lost and another of 0 and 1, both
        // players read 2 to 2, an even war.
        auto row = request.db().query("SELECT own.home, own.enemy, sum(each.taken), sum(each.lost) FROM kingdom_war own JOIN kingdom_war each "
                                      "ON each.home = own.home AND each.begun = own.begun WHERE own.player = ? GROUP BY own.player",
                                      request.player);
        if (!row.step())
            return;  // he left before anybody counted
        home = row.get<int>(0), enemy = row.get<int>(1), taken = row.get<int>(2), lost = row.get<int>(3);
    }
    tutorial::Mail letter;
    const std::string_view end = taken > lost ? "text_email_kingdoms_won" : taken < lost ? "text_email_kingdoms_lost" : "text_email_kingdoms_even";
    *letter.mutable_words() =
        mail::words(end, otherKingdoms::nameOf(request, enemy),
                    {{"home", otherKingdoms::nameOf(request, home)}, {"taken", std::to_string(taken)}, {"lost", std::to_string(lost)}});
    if (taken > lost) {
        auto* const prize = letter.add_item();
        prize->set_key(objectCateID::MEDAL_OF_HONOR);
        prize->set_value(medalsOfVictors);
        voices::speak(request, {voices::Occasion::Conqueror});
    }
    mail::send(request, request.player, MessageType::MAIL_ITEM, std::move(letter));
}

const DueKind goingHome(HostDueKind::GuestGoesHome, [](Request& request, const Due& due) {
    const Tile home = unpacked(due.subject);
    // 0, 0 marks an entry without a place; settle then finds one in the kingdom.
    settleIn(request, home.kingdom, home.x == 0 && home.y == 0 ? std::nullopt : std::optional{home});
    tellArrived(request, home.kingdom);
    tellResult(request);
});

void moveForGood(Request& request, const tutorial::CrossServerInfoPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const auto all = zones::all(request.db());
    const auto zone = std::ranges::find(all, wish.svrid(), &Zone::id);
    if (isGuest(request))
        refuse(ErrDefine::Err_IsNot_Current_Service);
    if (zone == all.end() || zone->noTransfer || zone->status == svStatus::maintain || zone->status == svStatus::full ||
        zone->id == kingdomOf(request))
        refuse(ErrDefine::Err_Cross_Other_Service);
    if (HostCity{request}.castleLevel() < CastleLevel::mayMoveToKingdoms)
        refuse(ErrDefine::Err_Building_Lock);
    if (const int err = whyNotAway(request))
        refuse(err);
    // Gold is asked for after the checks above, so a wish that they refuse costs nothing.
    if (!Goods{request}.pay(objectCateID::GOLD, CityPrices::otherKingdom))
        refuse(ErrDefine::Err_Gold);
    prison::empty(request);
    alliances::goAway(request);
    settleIn(request, zone->id);
    request.db().run("DELETE FROM bookmark WHERE player = ?", request.player);
    request.db().run("DELETE FROM throne_title WHERE player = ?", request.player);  // a throne stays where it stands
    // From now on he is found among the roles of that server.
    request.db().run("UPDATE player SET zone = ? WHERE id = ?", zone->id, request.player);
    request.reply(tutorial::CrossServerInfoPB{});
}

void tellServer(Request& request)
{
    tutorial::CrossServerInfoPB answer;
    // For a guest this is the kingdom he is visiting, as it goes by the city.
    answer.set_svrid(kingdomOf(request));
    answer.set_map(zones::mapOf(request.db(), answer.svrid()));
    request.reply(answer);
}

// Whether somebody has come over for a war: then his kingdom isn't that of his account.
void tellPlayersServer(Request& request, const tutorial::CrossServerPlayerPB& wish)
{
    tutorial::CrossServerPlayerPB answer;
    if (!players::exists(request.db(), wish.id()))
        request.refuse(answer, ErrDefine::Err_Not_Found_Player);
    // An answer without an id means that he isn't a guest anywhere.
    if (isGuest(request.about(wish.id())))
        answer.set_id(wish.id());
    request.reply(answer);
}

const Feature otherKingdoms{
    R"(
    CREATE TABLE IF NOT EXISTS kingdom_war (
        player INTEGER PRIMARY KEY,
        home INTEGER NOT NULL,
        enemy INTEGER NOT NULL,
        begun INTEGER NOT NULL,
        taken INTEGER NOT NULL DEFAULT 0,
        lost INTEGER NOT NULL DEFAULT 0);
)",
    {{{CMD_CROSS_SERVER_MODULE, CTS_REQUEST_THIS_SERVER_ID}, handle<tutorial::CrossServerInfoPB>(tellServer)},
     {{CMD_CROSS_SERVER_MODULE, CTS_REQUEST_CROSS_SERVER_LIST}, handle<tutorial::CrossServerInfoListPB>(tellWars)},
     {{CMD_CROSS_SERVER_MODULE, CTS_REQUEST_PLAYER_INFO_SERVER_ID}, handle(tellPlayersServer)},
     {{CMD_CROSS_SERVER_MODULE, CTS_CROSS_SERVER}, handle(cross)},
     {{CMD_CROSS_SERVER_MODULE, CTS_REQUEST_TRANSFERSERVER}, handle(moveForGood)}}};

} // namespace

std::string otherKingdoms::nameOf(const Request& request, int kingdom)
{
    const auto all = zones::all(request.db());
    const auto zone = std::ranges::find(all, kingdom, &Zone::id);
    return zone == all.end() ? std::to_string(kingdom) : zone->name;
}

std::optional<otherKingdoms::War> otherKingdoms::warOfToday(const Request& player)
{
    const HostTime begin = warAt(player.now);
    const int enemy = neighbourOf(player, homeKingdomOf(player), Side::Enemy);
    // Before the opening on the same day the coming war is given. Once it has ended warAt jumps to
    // next week, so for the rest of the day there is none.
    if (enemy == 0 || dayOf(begin) != dayOf(player.now))
        return {};
    return War{begin, begin + length, nameOf(player, enemy), neighbourOf(player, homeKingdomOf(player), Side::Attacker)};
}
