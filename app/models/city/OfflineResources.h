#pragma once

#include <cstdint>
#include <vector>

// Offline gains: what the city has made while the player was away. When he leaves, its stores and its output are noted down for
// him; at his return a window tells the difference, once a run.
namespace functionCommon {

void outGameSaveResInfo();  // not before that window was shown, or it would tell of nothing

bool getNoOnlineResstate();  // is the window still due?
void setNoOnlineResstate(bool isDue);

struct OfflineGain {
    int resource;
    std::int64_t count = 0;
    bool isFull = false;  // the store could not take more
};
std::vector<OfflineGain> getOfflineGains();  // of the five resources; none after a few minutes or without a note

}
