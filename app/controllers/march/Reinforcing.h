#pragma once

#include "proto/NotityDataPB.pb.h"

#include <cstdint>

// Opens the choice of soldiers for a friend's city, or says why they can't go there.
void sendReinforcement(std::int64_t lord, const tutorial::NotityCityPB& city);
