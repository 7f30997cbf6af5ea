#pragma once

#include "app/config/PairList.h"

#include <cstdint>
#include <optional>

// Questions over what shops sell and what the player has of it.
namespace ShopLogic {

// The good of the item shop that is exactly this item; 0 when it isn't sold alone.
std::optional<std::int64_t> priceOf(int item);  // its gold there

// The shop of its own that sells an item, such as plans and cards. The item shop doesn't count.
std::optional<int> GetManagerIDByPropID(int item);

struct OwnState {
    int ObjectID;
    std::int64_t Count;
    const PairList* Cond;  // to use it; nothing when it can't be used
};
// Of a good that is one piece of one thing.
std::optional<OwnState> GetOwnStateInfo(int shopID, int managerID);

struct UseCond {
    bool usable = false;
    int page = 0;  // of openModuleById, where using it means going there
};
UseCond CheckUseCond(const PairList* cond);  // one condition that is met is enough

}
