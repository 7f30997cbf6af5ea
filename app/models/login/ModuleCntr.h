#pragma once

#include "app/component/CMPEventsTrigger.h"
#include "engine/base/Signal.h"

#include <cstdint>

class GameTop;

// Begins a game: resets every manager and sends the first requests.
class ModuleCntr {
public:
    explicit ModuleCntr(GameTop& gametop);

private:
    void RefreshGame(std::int64_t playerid);
    void FirstBatchData();

    CMPEventsTrigger trigger_;
    engine::Listener gameStart_;
};
