#pragma once

#include "app/config/task/TaskLT.h"
#include "tests/host/TestKingdom.h"

#include <map>
#include <set>
#include <string>
#include <string_view>

// Somebody who comes by four times a day and lives by his own orders on a real host: he takes what waits for him, builds what
// the strip names, keeps barracks and institute at work, trains whom his fields feed, and sweeps and gathers what is scarce.
// Nobody sets out while somebody marches on his city.
class Lord {
public:
    explicit Lord(TestKingdom& kingdom);

    void liveADay();

    int castle();
    double store(int resource);
    std::int64_t soldiers();
    std::int64_t wounded();
    int defeats();  // on his own wall

    int today = 0;
    std::map<std::string, double> gains;  // of today, all goods together, by what he did for them
    std::set<int> known;  // kinds of buildings and of soldiers, and technologies
    double hoursOfTraining = 0;  // of today's orders
    int drills = 0;  // orders of today
    bool isShort = false;  // of goods for something that he would have begun
    int attacks = 0;  // on his city, so far

private:
    template <class Act>
    void count(std::string_view source, Request& request, Act&& act);
    void visit(int rounds);
    void awaitEnemies();

    void collect(Request& request);
    void unpack(Request& request);
    void drive(Request& request);  // monsters off his land
    void build(Request& request);
    bool begin(const Request& request, const TaskTarget& target);
    bool canSpare(const Request& request, const PairList& price);
    void feed(Request& request);
    void hurry(Request& request);
    void study(Request& request);
    void train(Request& request);
    void practise(Request& request);
    void gather(Request& request);
    void look(Request& request);  // what is new

    TestKingdom& kingdom_;
    PlayerId id_ = 0;
    engine::Duration born_;
    bool isHungry_ = false;  // more soldiers than his fields feed
    int morning_ = 0;  // the last day of which he has the gifts
};
