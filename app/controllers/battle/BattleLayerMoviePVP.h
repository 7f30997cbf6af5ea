#pragma once

#include "engine/using.h"

// The troops of the opening film: two armies meet before the player has a name.
class BattleLayerMoviePVP final : public Node {
public:
    BattleLayerMoviePVP();
};
