#pragma once

#include "proto/NotityDataPB.pb.h"
#include "proto/SingleDataPB.pb.h"

#include <string>

// The owner's name, with his alliance's tag.
std::string ownerName(const tutorial::NotityPlayerPB& player);
std::string positionText(const tutorial::MapPointPB& point);
bool isFriend(const tutorial::NotityPlayerPB* player);
