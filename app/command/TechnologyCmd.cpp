/*
 * Fills a TechnologyPB with the technology and one further fact, then sends it to CMD_TECHNOLOGY.
 * Research adds the way it is done, the relieving of a seal the id of its time; the action tells
 * the two apart.
 */
#include "app/command/TechnologyCmd.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "proto/TechnologyPB.pb.h"

namespace TechnologyCmd {

void sendResearchTechnology(ObjectId technology, ProductionMode researchWay)
{
    tutorial::TechnologyPB request;
    setObjectId(request.mutable_technologyid(), technology);
    request.set_researchway(researchWay);
    CmdPB::sendpbtable(CMD_TECHNOLOGY, CTS_RESEARCH_TECHNOLOGY, request);
}

void sendSealTechnologyRelieve(ObjectId technology, std::int64_t timeID)
{
    tutorial::TechnologyPB request;
    setObjectId(request.mutable_technologyid(), technology);
    request.mutable_timeinfo()->set_timeid(timeID);
    CmdPB::sendpbtable(CMD_TECHNOLOGY, CTS_RECOVER_TECHNOLOGY, request);
}

}
