/*
 * Answers three wishes of a player: to call a rally, to call it off, and to buy a further place in
 * it. A call is checked as a whole by refusal before declare writes anything; then row, countdown
 * and army are made one after the other, since each later step needs the rally's id. The code goes
 * on after request.refuse as if nothing were wrong, so it counts on refuse not returning.
 */
#include "host/march/Rallies.h"

#include "app/config/Certain.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/march/MarchLogic.h"
#include "host/alliance/Alliances.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/march/Lords.h"
#include "host/world/World.h"
#include "proto/AllianceHelp.pb.h"
#include "proto/AllianceLogic.pb.h"

#include <algorithm>
#include <array>
#include <cmath>

// Calling a rally, and calling it off.
namespace {

// A wish has to match one of these exactly: 600 is taken, 601 is refused.
constexpr std::array waits{300, 600, 900, 1800, 2700, 3600};  // seconds
constexpr int slotItem = 102020;

int slotsOf(const Request& leader)
{
    return leader.db().value<int>("SELECT count FROM rally_slot WHERE player = ?", leader.player).value_or(WholeDefine::BaseHelpSlot);
}

// Changes no rally and returns the first reason that applies, so the order decides what the player
// reads: without a war hall he gets that error, and not that his army is too large for a capacity
// of 0.
int refusal(Request& request, const Tile& target, const tutorial::DeclareBattlePB& wish)
{
    constexpr std::array aims{MapBlockCate::Block_City, MapBlockCate::Block_Monster, MapBlockCate::Block_Throne, MapBlockCate::Block_ThroneBarracks,
                              MapBlockCate::Block_Throne_NPC};
    const auto ground = world::find(request, target);
    if (!ground || std::ranges::count(aims, ground->cate) == 0 || std::ranges::count(waits, wish.time()) == 0)
        return ErrDefine::Err_March_Target;
    if (rallies::allianceOf(request, request.player) == 0)
        return ErrDefine::Err_No_Alliance;
    // An army without soldiers is enough to measure the way before the real one is raised.
    if (marches::way(request, {{.player = request.player}}, world::cityOf(request), target) > std::chrono::seconds{WholeDefine::MaxMoveTime})
        return ErrDefine::Err_March_Distance;
    if (const int err = marches::mayAttack(request, target))
        return err;
    if (rallies::capacityOf(request) == 0)
        return ErrDefine::Err_No_War_Hall;
    // This keeps a player to one rally at a time, which rallyOf relies on when it returns the
    // first it finds. The leader's own army needs a free place among his marches too.
    if (rallies::rallyOf(request) || marches::armiesOf(request).size() >= MarchLogic::mostArmies)
        return ErrDefine::Err_March_Count;
    return marches::people(wish.trooplist()) > rallies::capacityOf(request) ? ErrDefine::Err_March_OverSize : ErrDefine::Err_None;
}

void declare(Request& request, const tutorial::DeclareBattlePB& wish)
{
    const Tile home = world::cityOf(request);
    Tile target{wish.defpos()};
    // The kingdom is that of his city, whatever the message says.
    target.kingdom = home.kingdom;
    if (const int err = refusal(request, target, wish))
        request.refuse(err);
    Army army;
    if (const int err = marches::raise(request, wish.trooplist(), army))
        request.refuse(err);
    const Ground aim = certain(world::find(request, target));
    // Row and countdown need each other's id. So the row starts with timeID 0, the countdown takes
    // the new id as its subject, and the update then closes the circle. Reading the rally before
    // that could show it as already out.
    const auto id =
        request.db()
            .value<std::int64_t>("INSERT INTO rally (player, kingdom, homeX, homeY, targetX, targetY, aim, block, lord, slots, timeID) "
                                 "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, 0) RETURNING id",
                                 request.player, home.kingdom, home.x, home.y, target.x, target.y, aim.cate, aim.block, aim.player, slotsOf(request))
            .value();
    const std::int64_t timeID = due::begin(request, HostDueKind::RallySetsOut, std::chrono::seconds{wish.time()}, id);
    request.db().run("UPDATE rally SET timeID = ? WHERE id = ?", timeID, id);
    marches::stay(request, army, home, Stand::Rally, id);
    marches::tell(request, army);
    const Rally rally = certain(rallies::find(request, id));
    // Comes after the army was put with the rally, so that the leader is found among its members.
    rallies::changed(request, rally);
    rallies::write(request, rally, MessageType::MAIL_ALLIANCE_DECLARE);
    lords::joinRally(request, id);
    request.reply(tutorial::DeclareBattlePB{});
}

void cancel(Request& request, const tutorial::QuestBattlePB& wish)
{
    const auto rally = rallies::find(request, wish.declarebattleid());
    std::vector<Army> own = marches::armiesOf(request);
    // Leaves only the armies that stand at this very rally, and none if there is no rally. A
    // companion who is still marching towards it is therefore refused here.
    std::erase_if(own, [&](const Army& army) { return army.stand != Stand::Rally || !rally || army.host != rally->id; });
    if (!rally || rally->isOut || own.empty())
        request.refuse(wish, ErrDefine::Err_March_Gone);
    if (rally->leader == request.player)
        rallies::end(request, *rally);
    else
        marches::leave(request, own.front().id);  // a companion calls off only his own part
    request.reply(wish);
}

// Each further place costs five times as many seals as the one before.
void openSlot(Request& request)
{
    tutorial::OpenAllianceHelpPB answer;
    const int slots = slotsOf(request);
    // The limit is tested first, so nothing is paid once it is reached. With the base number of
    // slots the next one costs 5^0 = 1, then 5, then 25.
    if (slots >= WholeDefine::MaxHelpSlot || !Goods{request}.pay(slotItem, std::pow(5, slots - WholeDefine::BaseHelpSlot)))
        request.refuse(answer, ErrDefine::Err_Not_Enough);
    request.db().run("INSERT OR REPLACE INTO rally_slot (player, count) VALUES (?, ?)", request.player, slots + 1);
    // A rally keeps the number of slots it was called with in its own row, so one that is running
    // has to be raised as well.
    request.db().run("UPDATE rally SET slots = ? WHERE player = ?", slots + 1, request.player);
    if (const auto rally = rallies::rallyOf(request))
        rallies::changed(request, *rally);
    request.reply(answer);
}

const Feature rallyOrders{"",
                          {{{CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE}, handle(declare)},
                           {{CMD_WORLD_MAP_MODULE, CTS_CANCEL_ALLIANCE_DECLARE_BATTLE}, handle(cancel)},
                           {{CMD_ALLIANCE_MEMBER_MODULE, CTS_OPEN_ALLIANCE_HELP}, handle<tutorial::OpenAllianceHelpPB>(openSlot)}}};

} // namespace
