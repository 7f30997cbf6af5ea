#pragma once

#include "proto/ZoneChapter.pb.h"

class HBaseBattlePVE;

// What the player's machine tells of a fight. The host fights it again and compares.
tutorial::PVEBattlePB reportOf(const HBaseBattlePVE& battle, int zone);
