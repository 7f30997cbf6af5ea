#pragma once

#include "proto/NotityDataPB.pb.h"

#include <cstdint>
#include <functional>
#include <string>

// Opens the choice of soldiers for a friend's city, or says why they can't go there.
void sendReinforcement(std::int64_t lord, const tutorial::NotityCityPB& city);
bool hasEmbassy();  // which one needs for it

// One army for each friend: while it is on its way nothing can be done, and once it is there one can look at it.
struct HelpForFriend {
    std::string title;
    std::function<void()> act;
    bool isOn = true;
    bool isThere = false;
};
HelpForFriend helpFor(std::int64_t lord, std::function<void()> send);
