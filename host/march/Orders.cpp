/*
 * Handles three orders of players: to send out an army, to call one back and to hasten a march.
 * Each handler checks the wish before it takes soldiers or items. Nothing after a refuse runs, and
 * the lines below one rely on that. The marches functions do the moving, while these handlers
 * decide whether it may happen and what it costs.
 */
#include "host/march/Marches.h"

#include "app/config/Certain.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/globalcmd.h"
#include "app/logic/march/MarchLogic.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/shop/Shops.h"
#include "host/world/World.h"

#include <algorithm>

using namespace std::chrono_literals;

// What players order their armies to do.
namespace {

void expedition(Request& request, const tutorial::ArmyPB& wish)
{
    const Tile city = world::cityOf(request);
    Tile target{wish.targetpos()};
    // Whatever kingdom the client names, the march stays in the one where the city stands.
    target.kingdom = city.kingdom;
    // A kind of march without a registered MarchOrder can't be sent by players at all.
    const auto order = std::ranges::find(MarchOrder::all(), wish.cate(), [](const MarchOrder* each) { return each->cate; });
    if (order == MarchOrder::all().end())
        request.refuse(ErrDefine::Err_March_Target);
    std::int64_t purpose = 0;
    // The army isn't raised yet, so the way is that of an empty one. The check also fills in the
    // purpose that is handed to send below.
    if (const int err = (*order)->check(request, wish, target, marches::way(request, {{.player = request.player}}, city, target), purpose))
        request.refuse(err);
    // Asked before raising, so that a refusal leaves the soldiers in the city.
    if (marches::armiesOf(request).size() >= MarchLogic::mostArmies)
        request.refuse(ErrDefine::Err_March_Count);
    Army army;
    if (const int err = marches::raise(request, wish.trooplist(), army))
        request.refuse(err);
    marches::tell(request, army);
    // Counts the way again, now with the leaders who were raised.
    marches::send(request, {army}, city, target, wish.cate(), marches::way(request, {army}, city, target), purpose);
    request.reply(tutorial::ArmyPB{});
}

// The id comes from the client, so somebody else's army is treated like one that doesn't exist.
std::optional<Army> ownArmy(const Request& request, std::int64_t id)
{
    const auto army = marches::find(request, id);
    return army && army->player == request.player ? army : std::nullopt;
}

void recall(Request& request, const tutorial::BackCityArmyPB& wish)
{
    tutorial::BackCityArmyPB answer;
    answer.set_armyid(wish.armyid());
    answer.set_queueid(0);
    auto army = ownArmy(request, wish.armyid());
    if (!army)
        request.refuse(answer, ErrDefine::Err_March_Gone);
    // An army that stands somewhere goes home for free; only turning round on the way costs an
    // item.
    if (army->stand != Stand::Marching) {
        marches::leave(request, army->id);
        return request.reply(answer);
    }
    const auto march = marches::findMarch(request, army->host);
    if (!march || march->goesHome() || march->cate == BattleQueue_Cate::BattleQueue_AllianceBattle)
        request.refuse(answer, ErrDefine::Err_March_Gone);
    // Paid after the other checks, so that a refused recall costs nothing.
    if (!Goods{request}.pay(SpecialItem::TOWN_PORTIAL, 1))
        request.refuse(answer, ErrDefine::Err_Not_Enough);
    answer.set_queueid(march->id);
    marches::leave(request, army->id);
    request.reply(answer);
}

void speedUp(Request& request, const tutorial::SpeedUpBattleQueuePB& wish)
{
    tutorial::SpeedUpBattleQueuePB answer;
    answer.set_armyid(wish.armyid());
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    const auto army = ownArmy(request, wish.armyid());
    const auto march = army && army->stand == Stand::Marching ? marches::findMarch(request, army->host) : std::nullopt;
    // Only the army that leads may hasten the march, since the new end holds for all who go with
    // it.
    if (!march || march->army != army->id)
        refuse(ErrDefine::Err_March_Gone);
    // Who buys may leave open which item that is.
    double share = 0;
    int err = ErrDefine::Err_Not_Enough;
    // Stops using up items after the first success. If no item fits, the error stays
    // Err_Not_Enough; otherwise it is that of the last attempt.
    for (const Pair& item : L_SpeedUpBattleQueue())
        if (share == 0 && (wish.itemid() == 0 || wish.itemid() == item.key))
            if (err = shops::useUp(request, item.key, wish.buy() ? wish.shopid() : 0); err == ErrDefine::Err_None)
                share = item.value;
    if (share == 0)
        refuse(err);
    // The item takes its share off the time that is left, not off the whole way: 0.3 with ten
    // minutes left leaves seven. At least one second remains.
    const auto left = std::chrono::duration<double, std::milli>{march->end - request.now} * (1 - share);
    const HostTime end = request.now + std::max<HostTime>(1s, std::chrono::ceil<HostTime>(left));
    due::moveEnd(request, certain(due::find(request, march->timeID)), end);
    world::changed(request, march->out);
    world::changed(request, march->target);
    // Companions have the same march, so their cities have to show the new end too.
    for (const Army& companion : marches::standingWith(request, Stand::Marching, march->id))
        world::changed(request, world::cityOf(request.about(companion.player)));
    answer.set_queueid(march->id);
    *answer.mutable_armydata() = marches::describe(request, *marches::findMarch(request, march->id));
    request.reply(answer);
}

const Feature orders{"",
                     {{{CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION}, handle(expedition)},
                      {{CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE}, handle(recall)},
                      {{CMD_ARMY_MODULE, CTS_SPEED_UP_BATTLEQUEUE}, handle(speedUp)}}};

} // namespace
