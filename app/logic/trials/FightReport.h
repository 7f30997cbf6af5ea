#pragma once

#include "proto/ZoneChapter.pb.h"

class HBaseBattlePVE;

// A fight's report from the player's machine. The host fights it again and compares.
tutorial::PVEBattlePB reportOf(const HBaseBattlePVE& battle, int zone);
