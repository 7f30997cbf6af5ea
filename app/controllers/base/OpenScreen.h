#pragma once

#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/NotBuilt.h"

namespace functionCommon {

// Shows what answers a wish above all other screens, if there still is a reason. As long as no feature does, the player
// is told so.
template <class Wish>
void openFor(const Wish& wish)
{
    if (!MakerOf<Wish, UIViewController>::exists())
        return tellNotBuilt();
    if (auto screen = MakerOf<Wish, UIViewController>::make(wish))
        gNavigationController->pushViewController(std::move(screen));
}

}
