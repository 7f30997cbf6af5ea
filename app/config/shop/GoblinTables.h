#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "app/config/Table.h"

// A tab of the goblin shop's screen.
struct GoblinConfigRow {
    int cate;  // a shop's category, or one of WholeDefine's goblin kinds
    std::string icon;
    std::string title;
    std::string close;  // said instead while the offer is closed; may be empty
    double scale;

    static GoblinConfigRow read(const TableRow& row);
};

const std::deque<GoblinConfigRow>& goblinTabs();

// Lucky coins that the coin screen shows even when the player has none.
const std::vector<int>& luckyCoins();

struct RedPackLimit {
    int Limit;     // the most gold in one packet
    int MinCount;  // the fewest recipients
    int MaxCount;  // the most recipients, and also the least gold
    int VipLimit;  // the VIP level from which players may give their own gold
    int Mult;      // how many times the fair share somebody may get
    std::chrono::seconds Time;  // what nobody has taken by then goes home

    static RedPackLimit read(const TableRow& row);
};

class RedBagLT {
public:
    static const RedPackLimit& getRedPacklimit();
};

// One way to pray. The host's messages tell its price alone.
struct PrayRow {
    int ActivityID;
    PairList Cond;
    std::chrono::seconds Time;
    int Exp;
    ResultList Gift;  // one of these for each friend who takes his share

    static PrayRow read(const TableRow& row);
};

const Table<PrayRow>& prayers();
