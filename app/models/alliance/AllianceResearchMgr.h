#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/models/base/Exchange.h"
#include "proto/AllianceTechnologyPB.pb.h"

#include <cstdint>

struct AllianceResearchEvent {
    int given = 0;  // the technology that the player has just given to; 0 for other news
};

// The alliance's research, in classes that open one after the other, and what the player can give for it.
class AllianceResearchMgr final : public ModuleEvent<AllianceResearchEvent> {
public:
    explicit AllianceResearchMgr(Svrconn& svrconn);
    void Refresh();

    void getAllianceTechList() { research_.ask(); }
    const tutorial::AllianceTechnologyClassListPB* getAllianceTechListdata() const { return research_ ? &*research_ : nullptr; }
    tutorial::AllianceTecPB getTechListdata(int technology) const;
    std::int64_t donatetime() const;  // seconds until the next gift of goods is there; 0 when all are
    void DonateAllianceTech(DonateType kind, int technology);
    void ActivateAllianceTech(ActiveBuffType kind, int technology, int lv);
    void RemoveAllianceTechCD();

private:
    void researchCame();

    Exchange<tutorial::AllianceTechnologyClassListPB> research_;
    engine::Listener waiting_;  // for the next gift of goods
    engine::Listener came_;
    engine::Listener moving_;  // to another alliance
};

AllianceResearchMgr& allianceResearchMgr();
