/*
 * Passes the question for the alliance's id on to allianceBaseMgr().
 */
#include "app/models/alliance/OwnAlliance.h"

#include "app/models/alliance/AllianceBaseMgr.h"

std::int64_t ownAlliance::id()
{
    return allianceBaseMgr().GetAllianceID();
}
