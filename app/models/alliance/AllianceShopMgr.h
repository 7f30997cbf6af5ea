#pragma once

#include "app/component/ModuleEvent.h"
#include "engine/base/Signal.h"
#include "proto/AllianceShopPB.pb.h"

#include <cstdint>
#include <vector>

struct AllianceShopEvent {
    bool isBought;  // else its stock or its marks have changed
};

// The alliance's shop. Numbers of the catalogue stock it from the fund, all others are bought for the player.
class AllianceShopMgr final : public ModuleEvent<AllianceShopEvent> {
public:
    AllianceShopMgr();
    void Refresh() { shop_.Clear(); }

    void RequestAllianceShop();
    const auto& AllianceShopItemList() const { return shop_.shopitemlist(); }  // how many there are of each good
    std::int64_t GetShopItemCount(int good) const;
    std::vector<std::int64_t> GetfavesMarkInfo(int good) const;  // the members who want it
    void MarkFeavesShopItem(int good);
    void CancleMarkFeavesShopItem(int good);
    void GetAllianceShopItem(int good, std::int64_t count);

private:
    void ask(int question, int good = 0);  // the whole shop is the answer

    tutorial::AllianceShopPB shop_;
    engine::Listener moving_;  // to another alliance
};

AllianceShopMgr& allianceShopMgr();
