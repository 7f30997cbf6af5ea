#include "app/models/alliance/OwnAlliance.h"

#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ModuleMgr.h"

std::int64_t ownAlliance::id()
{
    return gModuleMgr.sharedMgr<AllianceBaseMgr>().GetAllianceID();
}
