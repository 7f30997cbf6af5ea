/*
 * Adds to the list of exchanges what comes with the days: calendars, gifts for staying, the gold
 * mine, contests and the arena. Each Exchanges object holds a function that exchanges() calls to
 * append its entries. In an entry perDay is how often it can be had at best, and usual how often
 * an ordinary lord has it.
 */
#include "Exchanges.h"

#include "app/config/city/BuildLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/rank/Rankings.h"

#include <fmt/format.h>

#include <algorithm>

using namespace objectCateID;

// What a day has for everybody, and for the best.
namespace {

const Exchanges comingBy{[](std::vector<Exchange>& all) {
    for (const int calendar : {DailyLoginCate::DailyLogin_VIP, DailyLoginCate::DailyLogin_Bonus}) {
        Exchange signedIn{.what = fmt::format("a day of calendar {}", calendar), .perDay = 1, .usual = 1};
        const int days = VIPLT::GetVIPLoginMaxDay(calendar);
        // An average day of the calendar: with 30 days each reward counts for a thirtieth. A
        // calendar without days adds nothing and divides by nothing.
        for (int day = 1; day <= days; ++day)
            add(signedIn.gives, VIPLT::GetVIPReward(day, calendar), 1.0 / days);
        all.push_back(std::move(signedIn));
    }
    // An ordinary lord plays for an hour and a half.
    constexpr double usualHours = 1.5;
    double hours = 0;
    for (const QuestRow& row : TaskLT::Quests()) {
        if (ItemLibClassify::GetCateIDOID(row.Index) != ONLINE_TASK)
            continue;
        const double wait = std::chrono::duration<double, std::ratio<3600>>{row.NeedTime}.count();
        // Adds up the waits in the order of the table, so the order decides what is usual: after
        // waits of 0.5, 0.5 and 1 hour the sums are 0.5, 1 and 2, and the third gift is beyond an
        // ordinary evening.
        hours += wait;
        Exchange gift{.what = fmt::format("gift {} for staying", row.Index),
                      .takes = {{time_goods::PlayedHour, wait}},
                      .perDay = 1,
                      .usual = hours <= usualHours ? 1.0 : 0.0};
        add(gift.gives, row.Result);
        all.push_back(std::move(gift));
    }
    // The hours that the gifts above take come from here, which limits how many of them fit into
    // one day.
    all.push_back({.what = "a day in the game", .gives = {{time_goods::PlayedHour, 24}}, .perDay = 1});
}};

const Exchanges mine{[](std::vector<Exchange>& all) {
    constexpr int level = 11;  // at castle 20
    const double hours = double(BuildLT::GetProductTime(Build_Cate::Build_Gold, level)) / 3600;
    Exchange day{.what = "the gold mine", .perDay = 1, .usual = 1};
    // The time is in seconds: a yield that takes 28800 of them, or 8 hours, comes 3 times a day.
    add(day.gives, *BuildLT::GetProductReward(Build_Cate::Build_Gold, level), 24 / hours);
    all.push_back(std::move(day));
}};

// Against lords whom nobody plays one can be among the first ten each day, and the very first once a week.
const Exchanges contests{[](std::vector<Exchange>& all) {
    std::map<int, PairList> steps;
    readTable("L_ActivationReward", [&steps](const TableRow& row) { steps[row.integer("ActivityID")].add(row.pairs("Prize")); });
    Exchange reached{.what = "the steps of a contest", .perDay = 1, .usual = 1};
    // The prizes of all steps are summed for each contest first, then averaged, as one contest a
    // day is reckoned with.
    for (const auto& [contest, prizes] : steps)
        add(reached.gives, prizes, 1.0 / static_cast<double>(steps.size()));
    all.push_back(std::move(reached));
    for (const rankings::Bracket& bracket : rankings::bracketsOf(RankingListType::RL_SOLO_EVENT)) {
        constexpr int usualRank = 50, bestRank = 10;
        // First on one day of seven and among the ten on the other six, so both together make up
        // one contest a day. Of the other brackets only the one that ends at rank 50 is kept, for
        // the ordinary lord.
        const double perDay = bracket.last == 1 ? 1.0 / 7 : bracket.last == bestRank ? 6.0 / 7 : once;
        Exchange ranked{.what = fmt::format("rank {} in a contest", bracket.last), .perDay = perDay, .usual = bracket.last == usualRank ? 1.0 : 0.0};
        add(ranked.gives, bracket.reward);
        if (perDay != once || ranked.usual > 0)
            all.push_back(std::move(ranked));
    }
    readTable("L_ArenaRankReward", [&all](const TableRow& row) {
        const int best = row.integer("Min"), last = row.integer("Max");
        constexpr int usualRank = 100;
        // The bracket that contains rank 100: one from 51 to 100 counts, one from 101 on doesn't.
        // The bracket that begins at rank 1 is kept for the best.
        const bool isUsual = best <= usualRank && usualRank <= last;
        if (best != 1 && !isUsual)
            return;
        Exchange night{.what = fmt::format("a night at rank {} of the arena", best), .perDay = best == 1 ? 1.0 : once, .usual = isUsual ? 1.0 : 0.0};
        add(night.gives, row.pairs("Reward"));
        all.push_back(std::move(night));
    });
}};

}
