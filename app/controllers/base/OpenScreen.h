#pragma once

#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/UINavigationController.h"

namespace functionCommon {

// Shows what answers a wish above all other screens, if there still is a reason.
template <class Wish>
void openFor(const Wish& wish)
{
    if (auto screen = MakerOf<Wish, UIViewController>::make(wish))
        gNavigationController->pushViewController(std::move(screen));
}

}
