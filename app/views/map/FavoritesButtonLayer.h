#pragma once

#include "engine/node/Screen.h"
#include "engine/widget/Button.h"

// A button with the institute's sign, a little above the middle of a layer. Nothing follows a tap on it.
struct FavoritesButtonLayer {
    explicit FavoritesButtonLayer(engine::Node& layer) : favoritesButton(layer.add<engine::Button>("icon_academy"))
    {
        favoritesButton.setOrder(99);
        favoritesButton.setScale(0.8f);
        favoritesButton.setPlacement({.bottom = 50, .middleX = true, .middleY = true});
    }

    engine::Button& favoritesButton;
};
