#pragma once

#include <chrono>

// VIP rights of a player's level, on both sides. All but the short free building time needs an active VIP.
class VipLogic {
public:
    VipLogic(int level, bool isActive) : level_(level), isActive_(isActive) {}

    std::chrono::seconds GetBuildingSpeedUpTime() const;  // work that has no more than this left is finished for nothing
    double GetVipAddition(int addid) const;
    int count(int right) const;  // of a Vip_cate, such as daily quests; 0 without it

private:
    int level_;
    bool isActive_;
};
