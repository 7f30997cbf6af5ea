#pragma once

#include "app/constant/CrierCommands.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "proto/CrierPB.pb.h"

class CrierMgr {
public:
    void Refresh() {}  // nothing to forget when somebody else logs in
    void hear() { CmdPB::ask<tutorial::CrierPB>(CMD_EVENT_MODULE, CTS_HEAR_CRIER); }
};
inline CrierMgr& crierMgr()  // how everybody reaches it
{
    return gModuleMgr.sharedMgr<CrierMgr>();
}
