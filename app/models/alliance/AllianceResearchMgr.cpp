/*
 * Keeps the last answer about the alliance's technologies and asks again when the next donation
 * should be ready. Each accepted answer goes through researchCame(), which sets the timer anew and
 * tells the listeners; when the timer fires it asks again, and so the circle closes. A change of
 * alliance empties the store and stops the timer before anything new is asked. Donations and
 * activations are sent separately and end in an event.
 */
#include "app/models/alliance/AllianceResearchMgr.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ModuleMgr.h"

using namespace tutorial;

namespace {

const ModuleMgr::StartsWithGame<AllianceResearchMgr> starts;

}

AllianceResearchMgr::AllianceResearchMgr(Svrconn& svrconn) : research_{svrconn, CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_TECHNOLOGY}
{
    came_ = research_.came().connect([this](bool isRefused) {
        if (!isRefused)
            researchCame();
    });
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this](const event_own_alliance& own) {
        // The former alliance's list must go even when aid is 0, where nothing new is asked.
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
    // With all donations ready no new timer is set below, so the one from the former answer has to
    // be dropped here.
    waiting_ = {};
    // The extra second puts the question behind the due moment: with 30 seconds left it is asked
    // after 31.
    if (donatetime() > 0)
        waiting_ = engine::scheduler().after(std::chrono::seconds{donatetime() + 1}, [this] { getAllianceTechList(); });
    dispatchModuleEvent({});
}

std::int64_t AllianceResearchMgr::donatetime() const
{
    // Zero covers two cases, no answer yet and a full stock of donations; in both researchCame()
    // has nothing to wait for.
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
    // A technology that isn't listed yields a record with only its id set, so callers needn't test
    // for null.
    AllianceTecPB unknown;
    unknown.set_technologyid(technology);
    return unknown;
}

void AllianceResearchMgr::DonateAllianceTech(DonateType kind, int technology)
{
    AllianceTechnologyDonatePB wish;
    wish.set_donatetype(kind);
    wish.set_tecid(technology);
    CmdPB::ask<AllianceTechnologyDonatePB>(CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE, wish, [this](const AllianceTechnologyDonatePB& reply) {
        dispatchModuleEvent({reply.tecid()});
    });
}

void AllianceResearchMgr::ActivateAllianceTech(ActiveBuffType kind, int technology, int lv)
{
    AllianceTechnologyPB wish;
    wish.set_activebufftype(kind);
    wish.set_technologyid(technology);
    wish.set_lv(lv);
    CmdPB::ask<AllianceTechnologyPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_ACTIVE_ALLIANCE_TECHNOLOGY, wish, [this] { dispatchModuleEvent({}); });
}

void AllianceResearchMgr::RemoveAllianceTechCD()
{
    CmdPB::ask<AllianceTechnologyListPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_ELIMINATE_DONATE_COOL_TIME);
}

AllianceResearchMgr& allianceResearchMgr()
{
    return gModuleMgr.sharedMgr<AllianceResearchMgr>();
}
