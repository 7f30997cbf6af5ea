#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/models/base/Exchange.h"
#include "app/models/time/TimerItem.h"
#include "proto/AllianceHelp.pb.h"
#include "proto/AllianceLogic.pb.h"
#include "proto/StoreHouse.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

struct AllianceExtEvent {
    enum Kind {
        Help,     // who needs a hand
        OwnHelp,  // for what the player has asked
        Gifts,
        Purses,   // loyalty, medals
    } kind;
};

// How members help each other, what they are given together, and the currencies of the alliance.
class AllianceExtMgr final : public ModuleEvent<AllianceExtEvent> {
public:
    explicit AllianceExtMgr(Svrconn& svrconn);
    void Refresh();

    // Help with buildings, research and healing. Each countdown asks once.
    void GetAllianceRequestHelpList() { ownHelp_.ask(); }
    bool TimeInfoInRequestHelpList(std::int64_t timeID) const;
    void GetAllianceRequestHelp(std::int64_t timeID, QueueType kind);
    void GetAllianceHelpList() { help_.ask(); }
    std::vector<tutorial::AllianceHelpDataPB> AllianceHelpList() const;
    void GetAllianceAcceptHelp(std::int64_t player, std::int64_t timeID);
    void AcceptAllAllianceHelp();

    struct Gift {
        int index;
        int object;
        std::int64_t count;
        std::int64_t left;  // seconds
    };
    void ReqAllianceGiftList() { gifts_.ask(); }
    std::vector<Gift> GetAllianceGiftList() const;
    void ReqGetAllianceGift(int index);
    int giftLevel() const { return gifts_ ? gifts_->lv() : 0; }
    std::int64_t giftExp() const { return gifts_ ? gifts_->exp() : 0; }

    // Loyalty and medals are the player's own, the fund is the alliance's.
    std::int64_t CountOf(ObjectId currency) const;
    void UseAllianceLoyalty();  // asks for the total
    void AddData(const std::shared_ptr<tutorial::StoreHouseItemPB>&) {}  // the new total comes by itself
    void UpdateData(const std::shared_ptr<tutorial::StoreHouseItemPB>&) {}

private:
    void changeAlliance();
    void tellOwnHelp();
    void help(const tutorial::AllianceHelpListPB& chosen);
    void takePurse(const tutorial::LoyaltyDataPB& push);

    Exchange<tutorial::AllianceHelpListPB> help_, ownHelp_;
    Exchange<tutorial::AllianceGiftListPB> gifts_;
    std::map<int, std::int64_t> purses_;
    engine::Listener expiring_;  // for the next gift's end
    engine::Listener looking_;   // for friends who need a hand
    std::vector<engine::Listener> listeners_;
    engine::Listener loyalty_;
};

AllianceExtMgr& allianceExtMgr();
