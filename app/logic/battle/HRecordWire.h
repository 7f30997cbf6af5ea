#pragma once

#include "app/battleModule/battleDirector/HBattleRecord.h"
#include "proto/HRecord.pb.h"

// A battle's record as it travels: in a host's reply, in a report that players share.
namespace HBattleService {

tutorial::HRecordPB ConvertToProtobuf(const HRecordList& record);

// Never fails: what a message leaves out is 0, and what it has too much is ignored.
HRecordList ConvertToTable(const tutorial::HRecordPB& message);

}
