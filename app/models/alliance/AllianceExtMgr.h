#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Exchange.h"
#include "app/models/time/TimerItem.h"
#include "proto/AllianceHelp.pb.h"
#include "proto/AllianceLogic.pb.h"
#include "proto/AllianceMessageBoardPB.pb.h"
#include "proto/AllianceShopPB.pb.h"
#include "proto/AllianceTechnologyPB.pb.h"
#include "proto/StoreHouse.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

struct AllianceExtEvent {
    enum Kind {
        Help,      // who needs a hand
        OwnHelp,   // for what the player has asked
        Gifts,
        Purses,    // loyalty, medals
        Shop,      // stock and marks
        Bought,    // something from it, or for it
        Research,
        Given,     // to the research: its host has answered
        Board,
        Posted,
    } kind;
    std::int64_t id = 0;  // the research, or the alliance whose board it is
};

// What the members of an alliance do for each other, as the host said last. The host sends most lists anew by itself.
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

    // The shop. Numbers of the catalogue stock it from the fund, all others are bought for the player.
    void RequestAllianceShop() const;
    const auto& AllianceShopItemList() const { return shop_.shopitemlist(); }  // how many there are of each good
    std::int64_t GetShopItemCount(int good) const;
    std::vector<std::int64_t> GetfavesMarkInfo(int good) const;  // the members who want it
    void MarkFeavesShopItem(int good) const { mark(good, CTS_MARK_FEAVES_SHOP_ITEM); }
    void CancleMarkFeavesShopItem(int good) const { mark(good, CTS_CANCEL_FEAVES_SHOP_ITEM_MARKER); }
    void GetAllianceShopItem(int good, std::int64_t count) const;

    // Research, in classes that open one after the other.
    void getAllianceTechList() { research_.ask(); }
    const tutorial::AllianceTechnologyClassListPB* getAllianceTechListdata() const { return research_ ? &*research_ : nullptr; }
    tutorial::AllianceTecPB getTechListdata(int technology) const;
    std::int64_t donatetime() const;  // seconds until the next gift of goods is there; 0 when all are
    void DonateAllianceTech(DonateType kind, int technology) const;
    void ActivateAllianceTech(ActiveBuffType kind, int technology, int lv) const;
    void RemoveAllianceTechCD() const;

    // The boards of this alliance and others, as far as they were read; the newest post first.
    void LoadAllianceMessageBoard(std::int64_t aid, bool further = false);
    const std::vector<tutorial::BoardMessagePB>& AllianceMessageList(std::int64_t aid) const;
    void LeaveAllianceMessage(std::int64_t aid, const std::string& content) const;
    void DelAllianceMessage(std::int64_t message) const;

private:
    void changeAlliance(std::int64_t aid);
    void mark(int good, int action) const;
    void researchCame();
    void tellOwnHelp();
    void AddAllianceLoyaltyRsp(const tutorial::LoyaltyDataPB& reply);
    void AddAllianceFundRsp(const tutorial::FundDataPB&) {}
    void answered(int error) const;
    void ReqGetAllianceGiftRsp(const tutorial::AllianceGiftPB& reply) { answered(reply.err()); }
    void GetAllianceRequestHelpRsp(const tutorial::AllianceRequestHelpPB& reply) { answered(reply.err()); }
    void RequestAllianceShopRsp(const tutorial::AllianceShopPB& reply);
    void GetAllianceShopItemRsp(const tutorial::AllianceShopPB& reply);
    void DonateAllianceTechRsp(const tutorial::AllianceTechnologyDonatePB& reply);
    void ActivateAllianceTechRsp(const tutorial::AllianceTechnologyPB& reply);
    void RemoveAllianceTechCDRsp(const tutorial::AllianceTechnologyListPB& reply) { answered(reply.err()); }
    void LoadAllianceMessageBoardRsp(const tutorial::AllianceMessageBoardPB& reply);
    static void forgetRemoved(std::vector<tutorial::BoardMessagePB>& posts, const tutorial::AllianceMessageBoardPB& page);
    void LeaveAllianceMessageRsp(const tutorial::AllianceMessageBoardPB& reply);
    void DelAllianceMessageRsp(const tutorial::AllianceMessageBoardPB& reply);

    Exchange<tutorial::AllianceHelpListPB> help_, ownHelp_;
    Exchange<tutorial::AllianceGiftListPB> gifts_;
    Exchange<tutorial::AllianceTechnologyClassListPB> research_;
    std::map<int, std::int64_t> purses_;
    tutorial::AllianceShopPB shop_;
    std::map<std::int64_t, std::vector<tutorial::BoardMessagePB>> boards_;
    engine::Listener waiting_;  // for the next gift of goods
    engine::Listener expiring_;  // for the next gift's end
    engine::Listener looking_;   // for friends who need a hand
    std::vector<engine::Listener> listeners_;
    CommandCallbacks callbacks_;
};
using AllianceExtLogic = AllianceExtMgr;
