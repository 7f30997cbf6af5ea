#pragma once

#include <span>
#include <string>

#include "app/constant/WholeDefineGuide.h"

// One step of a guide. Its dialogue, if it has one, is the text "guide_dialogue_step_GUIDE_STEP".
struct GuideStep {
    int guide;
    int step;
    GuideStepType type;
    double time;           // of a pause, in seconds
    int heroid;            // who speaks, 0 for nobody
    std::string pos;       // the speaker's side: "Left" or "Right"
    std::string armature;  // the mark on a shade's target
    std::string event_tokenID;
    int count;  // of the object shown
    int objectid;
    int nextGuide;  // what follows when the list runs out, 0 for nothing
};

// The steps of a guide by rising number from 1 on; empty for a guide without a list.
std::span<const GuideStep* const> guideSteps(int guide);
