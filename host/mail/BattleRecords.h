#pragma once

#include "host/core/Request.h"
#include "proto/BattleRecord.pb.h"

#include <string>

// Battles to look at again. Reports name them by their key.
namespace battleRecords {

inline constexpr std::chrono::days lifetime{14};

std::string keep(const Request& request, const tutorial::AllBattleRecordListPB& battles);

}
