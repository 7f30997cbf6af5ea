#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Svrconn.h"
#include "proto/AllianceShopPB.pb.h"

#include <cstdint>
#include <vector>

struct AllianceShopEvent {
    bool isBought;  // else its stock or its marks have changed
};

// The alliance's shop. Numbers of the catalogue stock it from the fund, all others are bought for the player.
class AllianceShopMgr final : public ModuleEvent<AllianceShopEvent> {
public:
    explicit AllianceShopMgr(Svrconn& svrconn);
    void Refresh() { shop_.Clear(); }

    void RequestAllianceShop() const;
    const auto& AllianceShopItemList() const { return shop_.shopitemlist(); }  // how many there are of each good
    std::int64_t GetShopItemCount(int good) const;
    std::vector<std::int64_t> GetfavesMarkInfo(int good) const;  // the members who want it
    void MarkFeavesShopItem(int good) const { mark(good, CTS_MARK_FEAVES_SHOP_ITEM); }
    void CancleMarkFeavesShopItem(int good) const { mark(good, CTS_CANCEL_FEAVES_SHOP_ITEM_MARKER); }
    void GetAllianceShopItem(int good, std::int64_t count) const;

private:
    void mark(int good, int action) const;
    void RequestAllianceShopRsp(const tutorial::AllianceShopPB& reply);
    void GetAllianceShopItemRsp(const tutorial::AllianceShopPB& reply);

    tutorial::AllianceShopPB shop_;
    engine::Listener moving_;  // to another alliance
    CommandCallbacks callbacks_;
};
