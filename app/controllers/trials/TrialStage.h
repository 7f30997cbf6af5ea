#pragma once

#include "app/controllers/march/MarchController.h"

// A troop trial before it begins: the guards on one side, on the other whoever has been chosen so far.
class TrialStage final : public MarchStage {
public:
    explicit TrialStage(int zone);

    void show(const std::vector<MarchTroop>& lines) override;

private:
    struct Fighters {
        int troop;
        std::int64_t count;
    };
    void fill(Node& side, const std::vector<Fighters>& army, bool isOwn) const;

    double guards_ = 0;  // their power
    Node *panel_own, *panel_foe;
};

// Whether there is stamina for a zone; else the player is offered some.
bool hasTroopStamina(int zone);
// Chooses the soldiers for a zone, and sends them in.
void openTrialLineup(int zone, bool isSweep);
// Sweeps a zone once more with the soldiers of last time; whoever has swept another one since chooses them.
void sweepAgain(int zone);
// The same after a defeat, when the player may prefer to choose others.
void askToSweepAgain(int zone);
