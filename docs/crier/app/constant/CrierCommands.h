#pragma once

#include "app/constant/globalcmd.h"

// In the group CMD_EVENT_MODULE. The number after a question's belongs to its answer.
inline constexpr int CTS_HEAR_CRIER = 100;
