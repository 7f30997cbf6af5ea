#pragma once

#include <string_view>
#include <vector>

// Entries of the ring round a building, from what the building is up to.
enum class RingAction { Details, Upgrade, SpeedUp, JobSpeedUp, Screen, WallDefence, WallProsperity, Rebuild };

struct RingEntry {
    std::string_view icon;
    std::string_view label;
    RingAction action;

    bool operator==(const RingEntry&) const = default;
};

struct RingState {
    int kind = 0;
    bool stands = true;        // else it is being built for the first time
    bool isMaxLevel = false;
    bool isWorkedOn = false;   // built, raised, rebuilt or torn down; not mended
    bool isJobRunning = false; // training, healing, research
    bool canRebuild = false;   // into that of another people
};

std::vector<RingEntry> ringEntries(const RingState& state);
