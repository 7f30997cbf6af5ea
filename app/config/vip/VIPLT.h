#pragma once

#include <map>
#include <optional>

#include "app/config/TableRow.h"

struct VIPLevelRow {
    int Lv;
    int Exp;  // points from this level to the next; 0 at the top
    PairList Reward;
    PairList Benefits;

    static VIPLevelRow read(const TableRow& row);
};

struct ArenaBaseDataRow {
    int VIPLv;
    int FreeChallengeCount;
    int BuyChallengeCountNeedMoney;
    int BuyChallengeLimitCount;
    int ClearCoolTimeCost;
    std::chrono::seconds CoolDownTime;

    static ArenaBaseDataRow read(const TableRow& row);
};

// A level of the monthly VIP. The host decides about these, so whoever asks hands over what it has sent.
struct MvipLevel {
    int lv;
    int exp;
    PairList reward;
    PairList benefit;  // additions
    PairList cond;     // the price of the level's gift
};

// VIP levels with what they need and grant, the login calendars, and the limits of the arena.
class VIPLT {
public:
    static constexpr int topLevel = 15;

    static std::optional<int> GetEXP(int lv);
    static const PairList* GetReward(int lv);
    static const PairList* GetBenefits(int lv);

    // A privilege (WholeDefine's Vip_cate) at a level; -1 where there is none, which every caller reads as "not granted".
    static int GetVIPCount(int cate, int lv);
    static const std::map<int, std::vector<int>>& VIPData();  // by level from 0

    static const PairList& GetVIPReward(int day, int cate);
    static int GetVIPLoginMaxDay(int cate);

    static const ArenaBaseDataRow& GetArenaBaseDataByVip(int lv, bool active);

    // Level 0 is shown the first level.
    static PairList GetMvipReward(const std::vector<MvipLevel>& levels, int lv);
    static PairList GetMvipBenefits(const std::vector<MvipLevel>& levels, int lv);
    static PairList GetCostGold(const std::vector<MvipLevel>& levels, int lv);
    static int GetMvipExp(const std::vector<MvipLevel>& levels, int lv);  // above the top level, that of the top
};
