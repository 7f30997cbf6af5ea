#pragma once

#include "app/views/battle/BattleEndPage.h"
#include "proto/MiracleEventPB.pb.h"

// After a lost battle: a comfort to fetch, three times a day, and how to do better.
class LoseRewardLayer final : public BattleEndPage {
public:
    explicit LoseRewardLayer(const tutorial::PVPLostPB& comfort);
};
