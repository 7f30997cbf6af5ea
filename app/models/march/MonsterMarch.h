#pragma once

#include "app/models/base/Svrconn.h"

// Sends everybody who is at home against a monster of the city, until armies can be chosen on a screen of their own. How
// it went comes back as event_battle_monster_back.
class MonsterMarch final {
public:
    explicit MonsterMarch(Svrconn& svrconn);
    void Refresh() {}

    void attack(int monster);

private:
    CommandCallbacks callbacks_;
};
