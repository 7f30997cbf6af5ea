#pragma once

#include "app/battleModule/troop/TroopBattleView.h"
#include "engine/using.h"

#include <cstdint>

namespace engine {
class Image;
}

// The city behind the defenders of a battle of troops: its wall breaks once, and the more of them fall, the more roofs burn.
class BesiegedCity {
public:
    enum class Wall : std::uint8_t { Whole, Broken };

    BesiegedCity(Node& field, Node& world, TroopBattleView& view, Wall wall);

    void placeAt(float height);  // its middle
    void breakWall();
    void breakWallAfter(Seconds time);
    void burn(double lost);  // the share of the defenders

private:
    void fall();
    void show(Wall wall);

    Node& field_;  // keeps its time
    Node& world_;
    TroopBattleView& view_;
    Image& wall_;
    bool isHit_;
    std::size_t fires_ = 0;
};
