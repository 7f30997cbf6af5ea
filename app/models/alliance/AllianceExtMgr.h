#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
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
    void GetAllianceRequestHelp(std::int64_t timeID, QueueType kind) const;
    void GetAllianceHelpList() { help_.ask(); }
    std::vector<tutorial::AllianceHelpDataPB> AllianceHelpList() const;
    void GetAllianceAcceptHelp(std::int64_t player, std::int64_t timeID) const;
    void AcceptAllAllianceHelp() const;

    struct Gift {
        int index;
        int object;
        std::int64_t count;
        std::int64_t left;  // seconds
    };
    void ReqAllianceGiftList() { gifts_.ask(); }
    std::vector<Gift> GetAllianceGiftList() const;
    void ReqGetAllianceGift(int index) const;
    int giftLevel() const { return gifts_ ? gifts_->lv() : 0; }
    std::int64_t giftExp() const { return gifts_ ? gifts_->exp() : 0; }

    // Loyalty and medals are the player's own, the fund is the alliance's.
    std::int64_t CountOf(ObjectId currency) const;
    void AddData(const std::shared_ptr<tutorial::StoreHouseItemPB>&) {}  // the new total comes by itself
    void UpdateData(const std::shared_ptr<tutorial::StoreHouseItemPB>&) {}

private:
    void changeAlliance();
    void tellOwnHelp();
    void AddAllianceLoyaltyRsp(const tutorial::LoyaltyDataPB& reply);
    void AddAllianceFundRsp(const tutorial::FundDataPB&) {}
    void ReqGetAllianceGiftRsp(const tutorial::AllianceGiftPB& reply) { ErrHandle::Handle(reply.err()); }
    void GetAllianceRequestHelpRsp(const tutorial::AllianceRequestHelpPB& reply) { ErrHandle::Handle(reply.err()); }

    Exchange<tutorial::AllianceHelpListPB> help_, ownHelp_;
    Exchange<tutorial::AllianceGiftListPB> gifts_;
    std::map<int, std::int64_t> purses_;
    engine::Listener expiring_;  // for the next gift's end
    engine::Listener looking_;   // for friends who need a hand
    std::vector<engine::Listener> listeners_;
    CommandCallbacks callbacks_;
};
