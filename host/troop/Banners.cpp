/*
 * Redirects troop banners to the one their group shares, taken from the price of a kind's second
 * level. Gains and losses pass through changeBanners, while gather moves older stocks over when
 * the player enters.
 */
#include "app/config/troop/TroopLT.h"
#include "app/constant/objectCateID.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"

#include <map>
#include <vector>

// All troops of one rank and arm gather under the banner of their first kind, whichever of their banners is given.
namespace {

constexpr int firstTrap = 86000;
constexpr int firstTroop = 80000;

int ownBanner(int troop)
{
    const bool isTrap = troop >= firstTrap;
    const int rank = isTrap ? (troop - firstTrap) / 500 : (troop - firstTroop) / 1000;
    const int number = isTrap ? (troop - firstTrap) % 500 : (troop - firstTroop) % 1000;
    constexpr int highest = 4;
    // Troop 83004 has rank 3 and number 4, which gives 55000 + 1500 + 4 = 56504. Trap 86504 gives
    // 55000 + 500 + 200 + 4 = 55704.
    return rank == highest ? 56600 + number : 55000 + 500 * rank + (isTrap ? 200 : 0) + number;
}

int sharedBanner(int banner)
{
    static const auto shared = [] {
        std::map<int, int> byOwn;
        for (const int troop : TroopLT::TroopIDList())
            if (const PairList* const cond = TroopLT::GetUnlockCond(troop, 2); cond && !cond->empty())
                byOwn[ownBanner(troop)] = cond->front().key;
        return byOwn;
    }();
    const auto found = shared.find(banner);
    // A banner without an entry stands for itself.
    return found == shared.end() ? banner : found->second;
}

void changeBanners(Request&, Goods& goods, ObjectId banner, double count)
{
    goods.changePlain({sharedBanner(banner.ObjectID), 0}, count);
}
const GoodsKind banners{objectCateID::TROOP_TOTEM_PIECE, changeBanners};

// Older players have some that were given before they were shared.
void gather(Request& request)
{
    // Collected first, so that the items are not changed while their rows are being read.
    std::vector<std::pair<int, std::int64_t>> own;
    for (const auto& [object, count] :
         rows<int, std::int64_t>(request, "SELECT object, count FROM item WHERE player = ? AND object BETWEEN 55000 AND 56999", request.player))
        if (sharedBanner(object) != object)
            own.emplace_back(object, count);
    Goods goods{request};
    for (const auto& [banner, count] : own) {
        // Taken off with changePlain, because the redirection would otherwise hit the shared
        // banner.
        goods.changePlain({banner, 0}, -double(count));
        goods.change(banner, double(count));
    }
}
const EntryNotice gathered{gather};

}
