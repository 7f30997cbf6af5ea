#pragma once

#include <chrono>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "app/constant/WholeDefineGuide.h"

// One step of a lesson. Taps that follow one another lead on together, to the last of them.
struct GuideStep {
    int guide;
    int step;
    int day;             // of a hint: from when on it is given
    GuideStepType type;  // a spoken line, a tap, a pause, the end, or what films have
    int task;            // whose lesson it is, 0 for none
    std::optional<std::chrono::duration<double>> time;  // of a pause; a tap is left out after it
    int heroid;          // who speaks, 0 for nobody
    bool isRight;        // where he stands
    std::string target;  // the name of what is tapped, or the moment at which somebody speaks
    std::string text;    // the key of what he says, or nothing
    int count;           // of what is shown
    int objectid;
    std::string token;   // under which the statistics hear that it is left, or nothing
};

// The steps of a lesson by rising number from 1 on; empty for one that doesn't exist.
std::span<const GuideStep* const> guideSteps(int guide);
const std::vector<int>& allGuides();  // the lessons, in the order in which they begin
const std::vector<int>& allHints();   // what is pointed out when the player comes across it
