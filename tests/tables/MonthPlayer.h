/*
 * Simulates one player's city in steps of one minute, with costs, times, output and rewards read
 * from the tables. Each step ends due jobs, adds what the buildings produce, hands out rewards if
 * a day begins and, if the player is online, lets him shorten jobs, start new ones and send out
 * troops. Building goes for the castle first and for the economy when the castle cannot move.
 * Nothing is random, so the same habits and tables give the same month.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <vector>

#include "app/config/city/BuildLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"

// Somebody who wants a high castle and knows no tricks, played against the tables alone.
namespace month {

using namespace Build_Cate;

inline constexpr int minute = 60, hour = 3600, day = 86400;
// 86400 / 1500 makes 57.6 seconds for one gold, so 10 gold buy 576 seconds.
inline constexpr double secondsForGold = day / 1500.0;  // a day's speed-up is the cheapest
inline constexpr int resources[] = {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER};

struct Habits {
    const char* name;
    int vip;
    int builders;
    int goldPerDay;
    std::vector<std::pair<int, int>> sessions;  // from, to, in minutes of the day
};

class Player {
public:
    explicit Player(Habits habits) : habits_(std::move(habits))
    {
        // Only these five ids become keys of owned_, and take() and start() use contains() on it
        // to tell a resource from other ids.
        for (int resource : resources)
            owned_[resource] = 100000;
        for (int kind : {Build_Castle, Build_Wall, Build_Institute, Build_Watchtower})
            levels_[kind] = {1};
        for (int item : {46200, 46200, 46200})  // what a new player finds in the bag
            speedUps_ += ObjectLT::speedUpTimes().at(item);
    }

    void play(int untilDay, const std::function<void(int, const Player&)>& eachDay)
    {
        // A building already produces in the minute it is finished, and morning rewards can be
        // spent at once. Days are counted from 1, and eachDay runs in the last minute of its day.
        for (int now = 0; now < untilDay * day; now += minute) {
            finishJobs(now);
            produce();
            // A morning set from outside replaces takeDailyRewards() entirely, so it must call
            // workOnQuests() itself if that income is wanted.
            if (now % day == 0)
                morning_ ? morning_(now / day + 1, *this) : takeDailyRewards(now / day + 1);
            if (isOnline(now))
                act(now);
            if (now % day == day - minute)
                eachDay(now / day + 1, *this);
        }
    }

    // A morning of the player's month: what it brings, in place of what the tables say of it.
    void onMorning(std::function<void(int today, Player&)> morning) { morning_ = std::move(morning); }

    int castle() const { return highest(Build_Castle); }
    int longestWait() const { return longestWait_; }
    int levels(int kind) const { return highest(kind); }
    int jobsIn(int seconds) const
    {
        return static_cast<int>(std::count_if(finished_.begin(), finished_.end(), [=](int at) { return at <= seconds; }));
    }

    void take(int item, double count)
    {
        // Speed-ups become seconds, gold and resources go to their stores, and other items are
        // opened one level deep for the resources in them; the rest is dropped. count may be a
        // fraction. A content of 1000 at rate 0.5, taken twice, adds 1000.
        if (const auto time = ObjectLT::speedUpTimes().find(item); time != ObjectLT::speedUpTimes().end())
            speedUps_ += static_cast<int>(time->second * count);
        else if (item == objectCateID::GOLD)
            gold_ += count;
        else if (owned_.contains(item))
            owned_[item] += count;
        else if (const ResultList* content = ObjectLT::GetResult(item); content && !content->empty())
            for (const Result& one : *content)
                if (owned_.contains(one.key))
                    owned_[one.key] += one.value * one.rate * count;
    }
    void workOnQuests()
    {
        constexpr int firstWeeks = 14, giftsOfFirstWeeks = 400;  // letters, tasks, chests and the first alliance
        // days_ goes up after the comparison, so the first 14 calls bring the extra 400: the free
        // player gets 460 gold a day, then 60.
        gold_ += habits_.goldPerDay + (days_++ < firstWeeks ? giftsOfFirstWeeks : 0);
        speedUps_ += 40 * minute;
    }
    double gathered() const { return gathered_; }  // since the first day
    double trained() const { return troops_; }

private:
    struct Job {
        int kind;
        // An index into levels_[kind], which stays right when startEconomy() resizes that vector.
        std::size_t number;
        int ends;
        bool isForCastle;  // the castle itself, or what it waits for
    };

    int highest(int kind) const
    {
        const auto found = levels_.find(kind);
        return found == levels_.end() || found->second.empty() ? 0 : *std::max_element(found->second.begin(), found->second.end());
    }

    bool isOnline(int now) const
    {
        const int minuteOfDay = now % day / minute;
        if (now < 90 * minute)
            return true;  // the first evening is a long one
        return std::any_of(habits_.sessions.begin(), habits_.sessions.end(),
                           [=](const auto& session) { return minuteOfDay >= session.first && minuteOfDay < session.second; });
    }

    void takeDailyRewards(int today)
    {
        readTable("L_NewEvent", [&](const TableRow& row) {
            if (row.integer("Type") == 1 && row.integer("Value") == today)
                for (const auto& [item, count] : row.pairs("Reward"))
                    take(item, count);
        });
        workOnQuests();
    }

    void takeGift(int castleLevel)
    {
        // Castle level 10 gives 125009. The player starts at level 1, so the first gift is 125001,
        // for level 2.
        const GoodID gift{125000 + castleLevel - 1};
        for (const Result& one : *ShopLT::GetResult(ShopID{objectCateID::CITY_LV_REWARD_SHOP_ITEM}, gift))
            take(one.key, one.value);
    }

    void produce()
    {
        static constexpr std::pair<int, int> producers[] = {
            {objectCateID::FOOD, Build_Farm},
            {objectCateID::WOOD, Build_Loggingfield},
            {objectCateID::STONE, Build_Quarry},
            {objectCateID::ORE, Build_Ore},
            {objectCateID::SILVER, Build_Villa}};
        for (const auto& [resource, kind] : producers) {
            double capacity = 200000;
            double output = 0;
            for (int lv : levels_[kind]) {
                if (lv == 0)
                    continue;
                capacity += BuildLT::GetCapacity(kind, lv);
                output += BuildLT::GetProductReward(kind, lv)->value(resource);
            }
            // The store is checked before adding, so it may pass the capacity by up to a minute's
            // output. Gifts and marches ignore the capacity; a store above it just stops
            // producing.
            if (owned_[resource] < capacity)
                owned_[resource] += output / 60;
        }
    }

    void finishJobs(int now)
    {
        // The level goes up before castle() is asked, so the gift is that of the new level. The
        // predicate must leave jobs_ alone while erase_if walks it; takeGift() changes only gold,
        // speed-ups and stores.
        std::erase_if(jobs_, [&](const Job& job) {
            if (job.ends > now)
                return false;
            ++levels_[job.kind][job.number];
            finished_.push_back(now);
            if (job.kind == Build_Castle)
                takeGift(castle());
            return true;
        });
    }

    void act(int now)
    {
        const int free = VIPLT::GetVIPCount(104, habits_.vip);
        for (Job& job : jobs_) {
            if (job.ends - now <= free) {
                job.ends = now;
                continue;
            }
            // Nobody spends a day of speed-ups on a hut; they are kept for the castle and what it waits for, and gold too.
            const int missing = job.ends - now - free;
            // With 7200 seconds of speed-ups, a farm built for the economy is shortened if it is
            // missing 1700 seconds, but not if it is missing 1800.
            if (job.isForCastle || missing < speedUps_ / 4) {
                const int saved = std::min(missing, speedUps_);
                speedUps_ -= saved;
                job.ends -= saved;
            }
            if (job.isForCastle) {
                const int bought = std::min(job.ends - now, static_cast<int>(gold_ * secondsForGold));
                gold_ -= bought / secondsForGold;
                job.ends -= bought;
            }
        }
        // Jobs ended just above must free their builders and raise their levels before new ones
        // are chosen.
        finishJobs(now);
        while (static_cast<int>(jobs_.size()) < habits_.builders && startSomething(now)) {
            longestWait_ = std::max(longestWait_, now - lastStart_);
            lastStart_ = now;
        }
        // Holds at minutes 0, 180, 360 and so on of a day, and act() runs only while online. The
        // free player's sessions contain just one of these, 1080.
        if (now % (3 * hour) == 0)
            marchOut();
    }

    // Troops bring home what the city lacks most, and fight the monsters that they can beat.
    void marchOut()
    {
        double training = 0;
        for (int lv : levels_[Build_Barrack])
            training += BuildLT::GetMarchSize(Build_Barrack, lv);
        troops_ += training;
        if (castle() < 5)
            return;
        const double load = std::min(troops_, double(BuildLT::GetMarchSize(Build_Castle, castle()))) * 12;
        for (int march = 0; march < 1 + castle() / 6; ++march) {
            const int field = 30306 + std::min(5, castle() / 4);
            const int scarce = *std::min_element(std::begin(resources), std::end(resources), [this](int a, int b) { return owned_[a] < owned_[b]; });
            const double brought = std::min(load, WorldMapLT::GetTotalResource(field)->front().value);
            owned_[scarce] += brought;
            gathered_ += brought;
        }
        // The smallest of the three limits decides. Castle 12 allows 8, and 25500 troops give
        // log2(256) = 8, so the monster is 30508.
        const int monster = 30500 + std::min({17, castle() * 2 / 3, int(std::log2(troops_ / 100 + 1))});
        // Rewards come as averages: 2 items at chance 0.25 count as 0.5.
        for (const auto& [item, count, chance] : *WorldMapLT::GetRewardData(monster))
            take(item, count * chance);
    }

    bool startSomething(int now) { return startTowards(Build_Castle, now, 0) || startEconomy(now); }

    bool isBusy(int kind, std::size_t number) const
    {
        return std::any_of(jobs_.begin(), jobs_.end(), [=](const Job& job) { return job.kind == kind && job.number == number; });
    }

    // The building itself if all it needs is there, else whatever is missing.
    bool startTowards(int kind, int now, int depth)
    {
        auto& all = levels_[kind];
        if (all.empty())
            all.push_back(0);
        const auto best = static_cast<std::size_t>(std::max_element(all.begin(), all.end()) - all.begin());
        // The depth limit stops buildings that require each other from recursing for ever, and the
        // level check comes before the next level's conditions are asked for.
        if (depth > 5 || isBusy(kind, best) || all[best] >= BuildLT::GetBuildingMaxLevel(kind))
            return false;
        const PairList& cond = *BuildLT::GetBuildCond(kind, all[best] + 1);
        // Only the first building that is too low is followed; if it cannot start, the others are
        // not tried.
        for (const auto& [id, needed] : cond)
            if (specialID::BuildingID.contains(id) && highest(id) < needed)
                return startTowards(id, now, depth + 1);
        return start(kind, best, now, true);
    }

    bool startEconomy(int now)
    {
        // As many of each as the free ground allows, then the lowest first.
        const std::size_t each = 1 + (castle() >= 5) + (castle() >= 8) + (castle() >= 10);
        std::pair<int, std::size_t> lowest{0, 0};
        // The search begins at the castle's level and takes only strictly lower ones, so nothing
        // started here outgrows the castle and the first of equals wins.
        int level = castle();
        for (int kind : {Build_Farm, Build_Loggingfield, Build_Quarry, Build_Ore, Build_Villa, Build_Barrack}) {
            // One place of each kind at first, two from castle 5, three from 8, four from 10. New
            // places start at level 0, and the maximum keeps resize() from dropping one.
            levels_[kind].resize(std::max(each, levels_[kind].size()));
            for (std::size_t number = 0; number < levels_[kind].size(); ++number)
                if (levels_[kind][number] < level && !isBusy(kind, number)) {
                    lowest = {kind, number};
                    level = levels_[kind][number];
                }
        }
        return lowest.first && start(lowest.first, lowest.second, now, false);
    }

    bool start(int kind, std::size_t number, int now, bool isForCastle)
    {
        // A farm for the economy that asks for 1000 wood starts only with 2000 in store but pays
        // 1000; what the castle needs may use up the store.
        const double spare = isForCastle ? 1 : 2;  // what the others must leave
        const int lv = levels_[kind][number] + 1;
        const PairList& cond = *BuildLT::GetBuildCond(kind, lv);
        // All conditions are checked before the first payment, so a refusal costs nothing. An id
        // that is neither a resource nor a building is passed over.
        for (const auto& [id, needed] : cond)
            if (owned_.contains(id) ? owned_[id] < needed * spare : specialID::BuildingID.contains(id) && highest(id) < needed)
                return false;
        for (const auto& [id, needed] : cond)
            if (owned_.contains(id))
                owned_[id] -= needed;
        jobs_.push_back({kind, number, now + BuildLT::GetNeedTime(kind, lv), isForCastle});
        return true;
    }

    Habits habits_;
    std::function<void(int, Player&)> morning_;
    double gathered_ = 0;
    // By kind, one level for each building, 0 for a place not built on yet.
    std::map<int, std::vector<int>> levels_;
    std::map<int, double> owned_;
    std::vector<Job> jobs_;
    std::vector<int> finished_;
    double gold_ = 0;
    int days_ = 0;
    double troops_ = 100;
    int speedUps_ = 0;
    int lastStart_ = 0;
    int longestWait_ = 0;
};

inline const Habits freePlayer{"free", 0, 1, 60, {{450, 470}, {750, 770}, {1080, 1110}, {1290, 1320}}};
inline const Habits payingPlayer{"paying", 8, 2, 3000, {{420, 440}, {600, 610}, {750, 770}, {900, 910}, {1050, 1080}, {1200, 1320}}};

}
