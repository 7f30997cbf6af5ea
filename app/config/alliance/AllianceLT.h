#pragma once

#include <chrono>
#include <optional>
#include <utility>
#include <vector>

#include "app/config/Table.h"

struct AllianceTechnologyRow {
    int Index;
    int Lv;
    std::optional<int> UpgradeCond;  // experience to the next level; nothing at the top
    PairList AddBuffProp;

    static AllianceTechnologyRow read(const TableRow& row);
};

// Researches that open together.
struct AllianceTechnologyClassRow {
    PairList ClassUnlockCond;  // another class, counted from 1, and how many levels of it; nothing for the first
    std::vector<int> TecIndexSet;

    static AllianceTechnologyClassRow read(const TableRow& row);
};

// The timed bonuses that members buy for a research; 0 for one that has none.
struct AllianceTechnologyAddBuffRow {
    int TechnologyID;
    int NormalBuff, SuperBuff;
    PairList NormalBuffCond, SuperBuffCond;  // a price first, then loyalty

    static AllianceTechnologyAddBuffRow read(const TableRow& row);
};

struct AllianceTechnologyDonateRow {
    int Index;
    PairList NormalDonateConsume;
    int CoinDonateConsume;  // gold, times the number of the donation
    PairList NormalReward;
    int NormalAcquireExp;

    static AllianceTechnologyDonateRow read(const TableRow& row);
};

// A chest on the bar of the alliance's activeness or logins; the server's states come in the same order.
struct AllianceChest {
    int Point;
    PairList Reward;
};

struct AllianceActivenessTaskRow {
    int TaskID;
    // As the parts of a task's target, with more classes: 14 building raised, 15 technology learnt, 36 soldiers sent to a
    // member, 37 goods sent, 38 member helped, 39 item used (the second is 1, the third its category), 40 item bought.
    std::vector<int> ReachedCond;
    int points;
    int MaxCount;

    static AllianceActivenessTaskRow read(const TableRow& row);
};

struct AllianceActiveScore {
    int MaxCount = 0;
    int points = 0;
    int highest = 0;
};

// Member limits, shops, research, gifts and welfare of alliances.
class AllianceLT {
public:
    static int HeadCount(int technologyLv);  // the member limit
    static int HelpMax(int castleLv);        // how many friends may help with one piece of work

    static const std::vector<int>& AllianceShopIDList(int tab);
    static const std::vector<int>& AllianceFundShopIDList(int tab);
    static const PairList* GetShopCond(int good);
    static const ResultList* GetShopResult(int good);
    static std::optional<int> GetShopLimit(int good);  // how many of it one may have in all; nothing for most goods

    static std::optional<int> GetEXP(int giftLv);
    static int GetGiftCount(int giftLv);
    static int GetMaxGiftLevel();

    static const Table<AllianceTechnologyRow>& AllianceTechnology();
    static const std::deque<AllianceTechnologyClassRow>& AllianceTechnologyClass();
    static const Table<AllianceTechnologyAddBuffRow>& AllianceTechnologyAddBuff();
    static const Table<AllianceTechnologyDonateRow>& AllianceTechnologyDonate();

    static const std::pair<std::vector<AllianceChest>, int>& GetActiveReward();  // with the length of the bar
    static const std::pair<std::vector<AllianceChest>, int>& GetLoginReward();
    static const std::deque<AllianceActivenessTaskRow>& ActivenessTasks();
    static AllianceActiveScore GetActiveScore(int task, int done);

    static std::chrono::seconds ResourceHelpTime();
};
