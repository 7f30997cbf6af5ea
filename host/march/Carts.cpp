/*
 * Carries goods from a player to the city of a friend in his alliance, less a tax set by the
 * sender's market. send checks the wish, takes the goods from the sender and starts a march that
 * names the receiver. unload pays them out on arrival, or leaves them on the carts if the receiver
 * has moved or is no longer a friend. The cart table keeps the time of each player's last sending,
 * which enforces a pause between two sendings.
 */
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/march/MarchLogic.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Production.h"
#include "host/mail/PostOffice.h"
#include "host/march/Marches.h"
#include "host/task/Deeds.h"
#include "host/world/World.h"

#include <algorithm>
#include <cmath>
#include <map>

using namespace std::chrono_literals;

// Carts with goods for a friend: an army without soldiers.
namespace {

struct Market {
    int kind = Build_Cate::Build_Market;
    int lv = 0;

    double tax() const { return BuildLT::GetTax(kind, lv); }
    // The limit is on what is loaded, before tax. With a capacity of 900 and a tax of 0.1 it is
    // 900 / 0.9 = 1000, of which 100 is taxed and 900 arrives. The tax must stay below 1.
    std::int64_t most() const  // so that the friend gets what the carts hold, whatever the tax
    {
        const auto capacity = static_cast<double>(BuildLT::GetHelpCapacity(kind, lv));
        return std::llround(capacity / (1 - tax()));
    }
};

Market marketOf(const Request& lord)
{
    return {.lv = BuildingLogic::GetBuildingLevel(HostCity{lord}, Build_Cate::Build_Market)};
}

// A player is not his own friend, and two players without an alliance are not friends either,
// although both have alliance 0.
bool areFriends(const Request& request, PlayerId one, PlayerId other)
{
    const std::int64_t alliance = alliances::of(request.db(), one);
    return one != other && alliance != 0 && alliances::of(request.db(), other) == alliance;
}

// The checks rely on refuse not coming back: lord, for instance, is read later without another
// test.
void send(Request& request, const tutorial::ArmyPB& wish)
{
    const Tile home = world::cityOf(request);
    Tile target{wish.targetpos()};
    // The kingdom in the wish is replaced by that of the sender's city, so carts stay within it.
    target.kingdom = home.kingdom;
    const auto lord = world::lordOf(request, target);
    if (!lord || !areFriends(request, request.player, *lord))
        request.refuse(ErrDefine::Err_March_Target);
    // The carts are not formed yet, so the way is reckoned for an army that has just a player.
    const HostTime way = marches::way(request, {{.player = request.player}}, home, target, true);
    if (way > std::chrono::seconds{WholeDefine::MaxMoveTime})
        request.refuse(ErrDefine::Err_March_Distance);
    const Market market = marketOf(request);
    if (market.lv == 0)
        request.refuse(ErrDefine::Err_Building_Lock);
    if (BuildingLogic::isOutOfOrder(HostCity{request}, Build_Cate::Build_Market))
        request.refuse(ErrDefine::Err_Building_Paralysis);
    if (marches::armiesOf(request).size() >= MarchLogic::mostArmies)
        request.refuse(ErrDefine::Err_March_Count);
    // Without a row the player has not sent carts before and need not wait.
    auto row = request.db().query("SELECT time FROM cart WHERE player = ?", request.player);
    if (row.step() && request.now - row.get<HostTime>(0) < std::chrono::seconds{WholeDefine::BusinessIntervalTime})
        request.refuse(ErrDefine::Err_Carts_Resting);

    const PairList own = city::untouchable(request);
    // Entries for the same resource are added up, so two of 300 are checked against the stock as
    // 600.
    std::map<int, double> goods;
    double sum = 0;
    for (const auto& each : wish.resource()) {
        const int resource = static_cast<int>(each.key());
        // Negative values are refused one by one, as they could otherwise hide an excess in the
        // sum.
        if (!production::isResource(resource) || each.value() < 0 || each.value() > market.most())
            request.refuse(ErrDefine::Err_March_OverSize);
        goods[resource] += static_cast<double>(each.value());
        sum += static_cast<double>(each.value());
    }
    if (sum <= 0 || sum > static_cast<double>(market.most()))
        request.refuse(ErrDefine::Err_March_OverSize);
    Army carts = marches::form(request);
    for (const auto& [resource, count] : goods) {
        const double there = production::amount(request, resource);
        if (count > there)
            request.refuse(ErrDefine::Err_Resource);
        // With 1000 in stock and 300 untouchable, 700 may go, 701 is refused here and 1001 is
        // refused above. The test for count > 0 lets an entry of zero pass even when the stock is
        // below the untouchable amount.
        if (count > 0 && count > there - own.value(resource))
            request.refuse(ErrDefine::Err_First_Goods);
        Goods{request}.carry(resource, -count);
        carts.load[resource] = static_cast<std::int64_t>(count);
    }
    marches::keep(request, carts);
    // Written after the last check, so a refused wish does not start a new pause. The player is
    // the primary key, so the new time replaces the old one.
    request.db().run("INSERT OR REPLACE INTO cart (player, time) VALUES (?, ?)", request.player, request.now.count());
    marches::tell(request, carts);
    marches::send(request, {carts}, home, target, BattleQueue_Cate::BattleQueue_Business, way, *lord);
    request.reply(tutorial::ArmyPB{});
}

// The march's purpose holds the receiver's id, and the carts are the first army of the band. Both
// early returns leave the load as it is.
void unload(Request& request, Band& band, const March& march)
{
    const auto lord = static_cast<PlayerId>(march.purpose);
    Army& carts = band.front();
    // If the friend has moved or left, everything comes back.
    if (world::cityOf(request.about(lord)) != march.target)
        return marches::writeOfNothing(request, carts.player, march.target, ErrDefine::Err_March_Gone);
    // Friendship is tested again because either player may have changed alliance since the carts
    // set out.
    if (!areFriends(request, carts.player, lord))
        return marches::writeOfNothing(request, carts.player, march.target, ErrDefine::Err_Not_Member);
    // The tax follows the sender's market as it is on arrival, not as it was when the carts left.
    const double tax = marketOf(request.about(carts.player)).tax();
    Request receiver = request.as(lord);
    Goods goods{receiver};
    tutorial::Mail letter;
    auto& about = *letter.mutable_earlywarn();
    setObjectId(about.mutable_cityid(), cityID);
    about.set_playerid(carts.player);
    about.mutable_armydata()->set_playerid(carts.player);
    *about.mutable_armydata()->mutable_outpoint() = march.out.point();
    *about.mutable_armydata()->mutable_targetpoint() = march.target.point();
    std::int64_t sent = 0;
    for (const auto& [resource, count] : carts.load) {
        sent += count;
        // The tax is rounded for each resource by itself, with halves going up. Of 105 at a tax of
        // 0.1, 10.5 becomes 11 and 94 arrives.
        const std::int64_t left = count - std::llround(static_cast<double>(count) * tax);
        if (people::isMadeUp(carts.player))
            goods.change(resource, static_cast<double>(left));  // whom everybody may ask
        else
            goods.carry(resource, static_cast<double>(left));
        auto* const entry = about.mutable_armydata()->add_resource();
        entry->set_key(resource);
        entry->set_value(left);
    }
    // The emptied load must be saved, or the carts would bring home goods the friend already has.
    carts.load.clear();
    marches::keep(request, carts);
    // The sender's deed counts the goods before tax, while the receiver's letter lists what is
    // left after it.
    deeds::count(request.as(carts.player), TaskClass::CART_ARRIVED, static_cast<double>(sent));
    mail::send(request, lord, MessageType::MAIL_ALLIANCE_HELP, letter);
}
const MarchKind cartMarch{BattleQueue_Cate::BattleQueue_Business, unload};

// Works in both directions when a player leaves his alliance. Carts coming to him are sent off
// with a letter to their owners, then his own carts are called back.
const AllianceLeft cartsPart{[](Request& request, PlayerId player, std::int64_t) {
    for (const March& march : marches::comingTo(request, BattleQueue_Cate::BattleQueue_Business, player)) {
        marches::writeOfNothing(request, march.player, march.target, ErrDefine::Err_Not_Member);
        marches::leave(request, march.army);
    }
    marches::callBack(request, player, BattleQueue_Cate::BattleQueue_Business);
}};

const Feature cartFeature{"CREATE TABLE IF NOT EXISTS cart (player INTEGER PRIMARY KEY, time INTEGER NOT NULL);",
                          {{{CMD_ARMY_MODULE, CTS_REQUSET_ARMY_BUSINESS}, handle(send)}}};

} // namespace
