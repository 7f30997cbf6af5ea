/*
 * Lets lords whom nobody plays help the players of their alliance: they join rallies, defend
 * cities, call a rally and bring goods. Most of this starts as a due entry and runs later, when
 * its handler goes through friendsOf from the nearest on. The lords act through orders::give, so
 * an order can fail, and its ErrDefine decides what comes next: withFewer tries again with fewer
 * men, askFriends turns to the next friend.
 */
#include "host/march/Lords.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/player/People.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Voices.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Orders.h"
#include "host/march/Marches.h"
#include "host/march/Requests.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/world/World.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr HostTime moment = 10s;  // until they have heard of it
constexpr int companions = 3;     // who join a rally
constexpr int defenders = 2;      // who come to a city under attack
constexpr int attempts = 6;       // until so few may go as the order allows
constexpr std::array<HostTime, 3> cartTimes{5min, 12min, 20min};
constexpr double cartLoad = 27'000;

// Player 0 is nobody, so it doesn't count as played.
bool isPlayed(PlayerId player)
{
    return player != 0 && !people::isMadeUp(player);
}

tutorial::ArmyPB wishFor(const Tile& target, int cate)
{
    tutorial::ArmyPB wish;
    *wish.mutable_targetpos() = target.point();
    wish.set_cate(cate);
    return wish;
}

// His levy, half of it, a quarter... until as few as the order allows. Its leader walks with the first kind, where most blows fall.
template <class Order>
int withFewer(const Request& lord, const lords::Levy& levy, Order order)
{
    int err = ErrDefine::Err_TroopEmpty;
    double part = levy.part;
    // A levy of 0.5 is tried as 1/2, 1/4, 1/8 and so on down to 1/64. Of 800 men at home 400 would
    // go, then 200, 100, 50, 25 and at last 12.
    for (int i = 0; i < attempts; ++i, part /= 2) {
        google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB> troops;
        // The share is cut down to whole men, and a kind of which none is left gets no row: 3 men
        // at a quarter give 0. Traps stay with the city.
        for (const auto& [troop, count] : troops::in(lord, troops::home))
            if (const auto going = static_cast<std::int64_t>(static_cast<double>(count) * part); !DefenceLogic::isTrap(troop) && going > 0) {
                auto* const row = troops.Add();
                row->set_troopid(troop);
                row->set_count(going);
                if (levy.leader && troops.size() == 1)
                    setObjectId(row->mutable_heroid(), levy.leader);
            }
        err = order(troops);
        // Only these two errors can be cured by sending fewer. Success or another error ends the
        // loop, and the caller gets the last answer.
        if (err != ErrDefine::Err_March_OverSize && err != ErrDefine::Err_Embassy_Full)
            break;
    }
    return err;
}

// Until so many of his friends have done it.
template <class Act>
void askFriends(const Request& player, int most, Act act)
{
    // A friend who can't do it doesn't use up the number, so the next one is asked. With 3 wanted
    // and the second refusing, the first, third and fourth go.
    for (const PlayerId lord : lords::friendsOf(player))
        if (most > 0 && act(player.about(lord)) == ErrDefine::Err_None)
            --most;
}

int sayIfHeComes(const Request& player, voices::Occasion occasion, const Request& lord, int err)
{
    // He speaks only when his order has gone through. The error is handed on unchanged, because
    // askFriends counts by it.
    if (err == ErrDefine::Err_None)
        voices::speak(player, {.occasion = occasion, .lord = lord.player});
    return err;
}

void join(Request& leader, const Due& due)
{
    askFriends(leader, companions, [&](const Request& lord) {
        tutorial::ArmyPB wish = wishFor(world::cityOf(leader), BattleQueue_Cate::BattleQueue_AllianceHelp);
        // The due's subject is the rally's id, as joinRally gave it.
        wish.set_declareid(due.subject);
        return sayIfHeComes(leader, voices::Occasion::Rally, lord, lords::march(lord, wish));
    });
}
const DueKind joining{HostDueKind::FriendsJoinRally, join};

// Those who come too late stay at home.
void defend(Request& defender, const Due& due)
{
    // The subject is the id of the attacking march. If that has turned back or arrived meanwhile,
    // there is nothing to defend against.
    const auto attack = marches::findMarch(defender, due.subject);
    if (!attack)
        return;
    const Tile city = world::cityOf(defender);
    askFriends(defender, defenders, [&](const Request& lord) {
        // Arriving at the same moment is too late: at 100 s with a way of 50 s, an attack that
        // ends at 150 s keeps him at home. The error lets askFriends go on to the next, who lives
        // farther away but may be faster.
        if (defender.now + marches::way(defender, {{.player = lord.player}}, world::cityOf(lord), city) >= attack->end)
            return int{ErrDefine::Err_March_Distance};
        return sayIfHeComes(defender, voices::Occasion::Attacked, lord, lords::march(lord, wishFor(city, BattleQueue_Cate::BattleQueue_Help)));
    });
}
const DueKind defending{HostDueKind::FriendsDefend, defend};

// Runs for every march that begins, and picks attacks on the city of a played lord with an
// alliance. The entry is begun for the one attacked, since his friends are to come, and carries
// the march's id.
const MarchBegun attacked{[](Request& request, const March& march) {
    const bool attacks = march.cate == BattleQueue_Cate::BattleQueue_Battle || march.cate == BattleQueue_Cate::BattleQueue_AllianceBattle;
    const auto lord = attacks ? world::lordOf(request, march.target) : std::nullopt;
    if (lord && isPlayed(*lord) && alliances::of(request.db(), *lord) != 0)
        due::begin(request.about(*lord), HostDueKind::FriendsDefend, moment, march.id);
}};

// What he could beat without anybody: friends must not fall because he called them.
std::optional<Ground> preyOf(const Request& lord)
{
    constexpr int range = 20;
    constexpr int least = 3;
    // The highest monster level is a third of the castle's, but at most 5. Castle 10 allows 3 and
    // castle 20 gives 5. Below castle 9 it is under the least level of 3, so no prey is found.
    const int most = std::min(5, BuildingLogic::GetClastInfo(HostCity{lord}).lv / 3);
    const Tile home = world::cityOf(lord);
    std::optional<Ground> best;
    for (const auto& block : world::blocks(lord, Area::around(home, range))) {
        if (block.cate() != MapBlockCate::Block_Monster)
            continue;
        const int lv = WorldMapLT::GetMLV(block.blockid()).value_or(0);
        // A block without a known level counts as 0 and drops out. Of several with the same level
        // the first one found is kept.
        if (lv >= least && lv <= most && (!best || lv > WorldMapLT::GetMLV(best->block).value_or(0)))
            best = Ground{.tile = Tile{block.point()}, .cate = block.cate(), .block = block.blockid()};
    }
    return best;
}

void cart(Request& asking, const Due& due)
{
    // Read when the cart is due, not when it was ordered, so wishes fulfilled since then bring no
    // more carts.
    const std::vector<int> wanted = goodsRequests::of(asking);
    const auto friends = lords::friendsOf(asking);
    if (wanted.empty() || friends.empty())
        return;
    // The subject is the cart's number, 0 to 2. With 2 friends and 3 wishes, the carts come from
    // friends 0, 1, 0 with goods 0, 1, 2. The remainder keeps the number inside lists of any
    // length but zero, which is ruled out above.
    const Request lord = asking.about(friends[std::size_t(due.subject) % friends.size()]);
    const int castle = BuildingLogic::GetClastInfo(HostCity{lord}).lv;
    // A friend without a market gets one at his castle's level before he is given the trading
    // order.
    if (BuildingLogic::GetBuildingLevel(HostCity{lord}, Build_Cate::Build_Market) == 0)
        city::place(lord, Build_Cate::Build_Market, castle, 900 + Build_Cate::Build_Market % 100);
    tutorial::ArmyPB wish = wishFor(world::cityOf(asking), BattleQueue_Cate::BattleQueue_Business);
    auto* const goods = wish.add_resource();
    goods->set_key(wanted[std::size_t(due.subject) % wanted.size()]);
    goods->set_value(static_cast<std::int64_t>(cartLoad));
    orders::give(lord, CMD_ARMY_MODULE, CTS_REQUSET_ARMY_BUSINESS, wish);
}
const DueKind carts{HostDueKind::FriendsBringGoods, cart};

// One row for each player, holding the last day on which a rally was offered. A new day replaces
// the old one.
const Feature lordFeature{"CREATE TABLE IF NOT EXISTS rally_offer (player INTEGER PRIMARY KEY, day INTEGER NOT NULL);", {}};

}

namespace lords {

std::vector<PlayerId> friendsOf(const Request& player)
{
    const std::int64_t alliance = alliances::of(player.db(), player.player);
    if (alliance == 0)
        return {};
    std::vector<PlayerId> friends = alliances::members(player.db(), alliance);
    // Played members decide for themselves, so only made-up lords other than the player remain.
    std::erase_if(friends, [&](PlayerId each) { return isPlayed(each) || each == player.player; });
    for (const PlayerId lord : friends)
        people::meet(player, lord);
    const Tile home = world::cityOf(player);
    // The sort is stable, so friends at the same distance keep the order of the member list.
    std::ranges::stable_sort(friends, {}, [&](PlayerId each) { return distance(world::cityOf(player.about(each)), home); });
    return friends;
}

int march(const Request& lord, tutorial::ArmyPB wish, const Levy& levy)
{
    // wish is a copy of its own, as each try overwrites its troops.
    return withFewer(lord, levy, [&](const auto& troops) {
        *wish.mutable_trooplist() = troops;
        return orders::give(lord, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish);
    });
}

void joinRally(const Request& leader, std::int64_t rally)
{
    // A rally led by a made-up lord draws no others through here.
    if (isPlayed(leader.player))
        due::begin(leader, HostDueKind::FriendsJoinRally, moment, rally);
}

void callRally(const Request& player)
{
    const std::int64_t today = players::dayOf(player.now);
    if (!isPlayed(player.player) || player.db().query("SELECT 1 FROM rally_offer WHERE player = ? AND day = ?", player.player, today).step())
        return;
    // Noted before anybody is asked, so the day is used up even if no friend finds prey.
    player.db().run("INSERT OR REPLACE INTO rally_offer (player, day) VALUES (?, ?)", player.player, today);
    askFriends(player, 1, [](const Request& lord) {
        // A friend without prey answers with an error, and askFriends turns to the next one.
        const auto prey = preyOf(lord);
        return prey ? lords::callAgainst(lord, prey->tile) : int{ErrDefine::Err_March_Target};
    });
}

int callAgainst(const Request& lord, const Tile& target, const Levy& levy, HostTime wait)
{
    tutorial::DeclareBattlePB wish;
    *wish.mutable_defpos() = target.point();
    // The order takes whole seconds: the usual 15 minutes become 900, and parts of a second are
    // dropped.
    wish.set_time(std::chrono::floor<std::chrono::seconds>(wait).count());
    return withFewer(lord, levy, [&](const auto& troops) {
        *wish.mutable_trooplist() = troops;
        return orders::give(lord, CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE, wish);
    });
}

void bringGoods(const Request& asking)
{
    // The index goes along as the due's subject, and cart picks friend and goods by it.
    for (std::size_t i = 0; i < cartTimes.size(); ++i)
        due::begin(asking, HostDueKind::FriendsBringGoods, cartTimes[i], static_cast<std::int64_t>(i));
}

}
