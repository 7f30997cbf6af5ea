#pragma once

#include "app/controllers/march/MarchController.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/views/troop/Ranks.h"

// A troop trial before it begins: the guards on one side, on the other whoever has been chosen so far.
class TrialStage final : public MarchStage {
public:
    explicit TrialStage(int zone);

    void show(const std::vector<MarchTroop>& lines) override;

private:
    void placeCounts(const std::vector<People::Person>& army);

    ArmyInField guards_;
    double guardsPower_ = 0;
    People* people = nullptr;
    Node* counts = nullptr;  // above each kind of guards; one's own stand in the rows
};

// Chooses the soldiers for a zone, and sends them in.
void openTrialLineup(int zone, TrialKind kind);
// Sweeps a zone once more with the soldiers of last time; whoever has swept another one since chooses them.
void sweepAgain(int zone);
// The same after a defeat, when the player may prefer to choose others.
void askToSweepAgain(int zone);
