#pragma once

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/controllers/battle/HeroBattleFace.h"

// The heroes' fight of the opening film, fought while it is shown. It never ends before the film goes on.
class BattleLayerMoviePVE final : public Node {
public:
    BattleLayerMoviePVE();

private:
    HBaseBattlePVE battle_;
    std::vector<FightMemberRow> members_;
    HeroBattleFace* face_;
    bool hasFled_ = false;  // the dragon; then nobody fights on
};
