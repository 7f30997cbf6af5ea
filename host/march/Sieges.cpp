/*
 * Decides what happens when a march reaches a city, around the fight that siege::storm carries
 * out. If storm calls back, plunder works out what lies open, takes it from the defender and
 * shares it among the armies and their report entries. Afterwards reachCity settles leaders and
 * guests and reports the tile as changed. If a player plundered a lord whom nobody plays, a due is
 * set whose handler sends that lord's army to the player's city.
 */
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/logic/player/People.h"
#include "host/city/Construction.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Goods.h"
#include "host/core/Production.h"
#include "host/march/Lords.h"
#include "host/march/OpenLand.h"
#include "host/world/World.h"

#include <algorithm>
#include <cmath>
#include <numeric>

using namespace std::chrono_literals;

// Armies before a city: how it ends is a matter of the siege, what they carry away one of their carts.
namespace {

using Loot = std::map<int, std::int64_t>;

// What no storehouse hides.
Loot openTo(const Request& lord)
{
    const HostCity city{lord};
    const PairList own = city::untouchable(lord);
    PairList hidden;
    for (const Building& building : city.all())
        if (building.id.ObjectID == Build_Cate::Build_Storehouse)
            hidden.add(BuildLT::GetResourceAmount(building.id.ObjectID, building.lv));
    const double more = 1 + additionPercentage(lord, PropertyAdditionID::RobProtection, city.heroesOn(City_Position::Aediles));
    Loot open;
    for (const int resource : production::resources())
        if (const auto amount =
                static_cast<std::int64_t>(production::amount(lord, resource) - std::max(own.value(resource), hidden.value(resource) * more));
            amount > 0)
            open[resource] = amount;
    return open;
}

// As much of each as of the others, while there is any.
Loot evenly(Loot open, std::int64_t room)
{
    Loot taken;
    while (room > 0 && !open.empty()) {
        // At least 1, because room for 1 shared among 2 goods would give 0 and the loop would
        // never end.
        const std::int64_t each = std::max<std::int64_t>(1, room / static_cast<std::int64_t>(open.size()));
        for (auto entry = open.begin(); entry != open.end() && room > 0;) {
            const std::int64_t amount = std::min({entry->second, each, room});
            taken[entry->first] += amount;
            room -= amount;
            entry->second -= amount;
            entry = entry->second == 0 ? open.erase(entry) : std::next(entry);
        }
    }
    return taken;
}

// Of each good, by lords whom nobody plays.
Loot partOfRaiders(const Request& lord, Loot open)
{
    constexpr double part = 0.1;
    // The tenth is taken of all the lord has, not of what lies open, and the open amount remains
    // the upper limit.
    for (auto& [resource, amount] : open)
        amount = std::min(amount, static_cast<std::int64_t>(production::amount(lord, resource) * part));
    std::erase_if(open, [](const auto& each) { return each.second == 0; });
    return open;
}

// Must run while the report holds the attackers' entries in the order of the band, since both are
// reached by the same index. The loot leaves the defender before it is shared out, and the shares
// add up to exactly that loot.
void plunder(Request& request, Band& band, PlayerId defender, tutorial::MailBattleResultPB& report)
{
    std::vector<double> rooms;
    for (const Army& army : band)
        rooms.push_back(std::floor(marches::freeLoad(request, army)));
    double room = std::accumulate(rooms.begin(), rooms.end(), 0.0);
    Request lord = request.as(defender);
    const bool isRaid = siege::isRaid(band.front().player, defender);
    Loot taken = evenly(isRaid ? partOfRaiders(lord, openTo(lord)) : openTo(lord), static_cast<std::int64_t>(room));
    Goods goods{lord};
    for (const auto& [resource, amount] : taken)
        goods.carry(resource, -static_cast<double>(amount));
    // Each takes by the room in his carts; the last one what is left.
    for (std::size_t i = 0; i < band.size(); ++i) {
        // The share is of the room still left, because the loot left shrinks along with it. With
        // rooms of 300 and 100 and a loot of 200, the first takes 0.75 of it, 150, and the last
        // the remaining 50. Without any room the division is skipped.
        const double share = room > 0 ? rooms[i] / room : 0;
        room -= rooms[i];
        for (auto& [resource, left] : taken) {
            const std::int64_t part = i + 1 == band.size() ? left : static_cast<std::int64_t>(static_cast<double>(left) * share);
            band[i].load[resource] += part;
            left -= part;
            auto* const entry = report.mutable_atkarmylist(static_cast<int>(i))->add_foundlist();
            entry->set_key(resource);
            entry->set_value(part);
        }
        // Set even if the loot was empty. reachCity reads it later to see whether revenge is due.
        band[i].hasPlundered = true;
        marches::keep(request, band[i]);
    }
}

bool canFight(const Request& request, const Army& army)
{
    return !troops::in(request.about(army.player), troops::away(army.id)).empty();
}

// The target must have a lord; value() throws otherwise. Guests are fetched before the fight so
// that the same armies can be settled after it.
void reachCity(Request& request, Band& band, const March& march)
{
    const PlayerId defender = world::lordOf(request, march.target).value();
    Band guests = marches::standingWith(request, Stand::City, defender);
    siege::storm(request, openLand::partiesOf(band), defender, openLand::partiesOf(guests), [&](tutorial::MailBattleResultPB& report) {
        openLand::countLeaders(request, band);
        plunder(request, band, defender, report);
    });
    // Revenge is aimed at the player of the first army alone, even if others of the band carried
    // loot away. His id becomes the subject of the due, which strikeBack reads.
    if (people::isMadeUp(defender) && !people::isMadeUp(band.front().player) && band.front().hasPlundered)
        due::begin(request.as(defender), HostDueKind::LordStrikesBack, 8h, band.front().player);
    openLand::countLeaders(request, band);
    openLand::countLeaders(request, guests);
    // Guests who have no soldiers left leave the city, and so do guests whom nobody plays, even if
    // they can still fight.
    for (const Army& guest : guests)
        if (!canFight(request, guest) || people::isMadeUp(guest.player))
            marches::leave(request, guest.id);
    world::changed(request, march.target);
}
const TileKind cities{MapBlockCate::Block_City, reachCity};

// A lord whom nobody plays comes once for what was taken from him.
void strikeBack(Request& lord, const Due& due)
{
    // The city is looked up when the due comes and not when it was set, so the army rides to where
    // the player lives by then.
    tutorial::ArmyPB wish;
    *wish.mutable_targetpos() = world::cityOf(lord.about(due.subject)).point();
    wish.set_cate(BattleQueue_Cate::BattleQueue_Battle);
    lords::march(lord, wish);
}
const DueKind revenge{HostDueKind::LordStrikesBack, strikeBack};

} // namespace
