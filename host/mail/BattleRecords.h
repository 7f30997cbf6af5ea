#pragma once

#include "host/core/Request.h"
#include "proto/BattleRecord.pb.h"

#include <string>

// Battles to look at again. Reports name them by their key.
namespace battleRecords {

inline constexpr std::chrono::days lifetime{14};

tutorial::AllBattleRecordListPB find(const Request& request, const std::string& key);  // without battles when it is gone
std::string keep(const Request& request, const tutorial::AllBattleRecordListPB& battles);

}
