#include "app/models/alliance/AllianceResearchMgr.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ModuleMgr.h"

using namespace tutorial;

namespace {

const ModuleMgr::StartsWithGame<AllianceResearchMgr> starts;

}

AllianceResearchMgr::AllianceResearchMgr(Svrconn& svrconn)
    : research_{svrconn, CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_TECHNOLOGY, STC_REQUEST_ALLIANCE_TECHNOLOGY_BACK}
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_TECHNOLOGY, STC_REQUEST_ALLIANCE_DONATE_BACK, this, &AllianceResearchMgr::DonateAllianceTechRsp},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_ACTIVE_ALLIANCE_TECHNOLOGY_BACK, this, &AllianceResearchMgr::ActivateAllianceTechRsp},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_ELIMINATE_DONATE_COOL_TIME_BACK, this, &AllianceResearchMgr::RemoveAllianceTechCDRsp},
    });
    came_ = research_.came().connect([this](bool isRefused) {
        if (!isRefused)
            researchCame();
    });
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this](const event_own_alliance& own) {
        Refresh();
        if (own.aid != 0)
            getAllianceTechList();
    });
}

void AllianceResearchMgr::Refresh()
{
    research_.forget();
    waiting_ = {};
}

void AllianceResearchMgr::researchCame()
{
    waiting_ = {};
    if (donatetime() > 0)
        waiting_ = engine::scheduler().after(std::chrono::seconds{donatetime() + 1}, [this] { getAllianceTechList(); });
    dispatchModuleEvent({});
}

std::int64_t AllianceResearchMgr::donatetime() const
{
    if (!research_ || research_->alliancetecplayer().curdonatablenum() >= research_->alliancetecplayer().normaldonatelimit())
        return 0;
    return research_.left(research_->alliancetecplayer().normaldonatetimeinfo().remaining());
}

AllianceTecPB AllianceResearchMgr::getTechListdata(int technology) const
{
    if (research_)
        for (const AllianceTecClassPB& group : research_->alliancetecclasslist())
            for (const AllianceTecPB& entry : group.allianceteclist())
                if (entry.technologyid() == technology)
                    return entry;
    AllianceTecPB unknown;
    unknown.set_technologyid(technology);
    return unknown;
}

void AllianceResearchMgr::DonateAllianceTech(DonateType kind, int technology) const
{
    AllianceTechnologyDonatePB wish;
    wish.set_donatetype(kind);
    wish.set_tecid(technology);
    CmdPB::sendpbtable(CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE, wish);
}

void AllianceResearchMgr::DonateAllianceTechRsp(const AllianceTechnologyDonatePB& reply)
{
    screens().stopWaiting();
    if (ErrHandle::hasWorked(reply.err()))
        dispatchModuleEvent({reply.tecid()});
}

void AllianceResearchMgr::ActivateAllianceTech(ActiveBuffType kind, int technology, int lv) const
{
    AllianceTechnologyPB wish;
    wish.set_activebufftype(kind);
    wish.set_technologyid(technology);
    wish.set_lv(lv);
    CmdPB::sendpbtable(CMD_ALLIANCE_MEMBER_MODULE, CTS_ACTIVE_ALLIANCE_TECHNOLOGY, wish);
}

void AllianceResearchMgr::ActivateAllianceTechRsp(const AllianceTechnologyPB& reply)
{
    screens().stopWaiting();
    if (ErrHandle::hasWorked(reply.err()))
        dispatchModuleEvent({});
}

void AllianceResearchMgr::RemoveAllianceTechCD() const
{
    CmdPB::sendpbtable(CMD_ALLIANCE_MEMBER_MODULE, CTS_ELIMINATE_DONATE_COOL_TIME);
}

void AllianceResearchMgr::RemoveAllianceTechCDRsp(const AllianceTechnologyListPB& reply)
{
    screens().stopWaiting();
    ErrHandle::Handle(reply.err());
}
