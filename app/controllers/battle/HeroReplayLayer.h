#pragma once

#include "app/battleModule/battleDirector/HBattleRecord.h"
#include "app/controllers/battle/HeroBattleFace.h"
#include "proto/ArenaPB.pb.h"

#include <memory>

// A battle of heroes that was fought elsewhere, seen once more: the arena's, and those that players share.
class HeroReplayLayer final : public Node {
public:
    explicit HeroReplayLayer(std::shared_ptr<const tutorial::PVEBattleRecordPB> record, bool isStored);

    void btnQuitCallBack();

private:
    void update(double seconds);
    void showEnd();
    void openPause();

    std::shared_ptr<const tutorial::PVEBattleRecordPB> record_;
    bool isStored_;  // else it has just been fought, and nobody looks away
    HBattleRecordPlayHelper player_;
    HeroBattleFace* face_;
    bool isOver_ = false;
    bool isLeaving_ = false;
};

// Into the record that the arena's manager has chosen, and back to the screens from which it began.
void enterHeroReplay();
