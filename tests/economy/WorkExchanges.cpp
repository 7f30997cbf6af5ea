/*
 * Lists what work brings: joining gems, forging and melting, jobs, and gifts among friends.
 * Forging walks through each recipe with each mixture of material colours and hands it to
 * `forgeAndMelt`, which follows the odds to what comes back. Jobs are averaged by `averageJob` and
 * spread by `listJobs` over several exchanges that meet in time goods: some give `DailyJob`,
 * `AllianceJob` or `JobHour`, others use them up. Such a good links supply and use, so a change to
 * one side shifts what the other is worth.
 */
#include "Exchanges.h"

#include "app/config/alliance/AllianceLT.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/task/Quests.h"

#include <fmt/format.h>

#include <algorithm>

using namespace objectCateID;

// What hands make: in the smithy, for the day's jobs, for friends.
namespace {

const Exchanges joining{[](std::vector<Exchange>& all) {
    readTable("L_MergeGem", [&all](const TableRow& row) {
        Exchange joined{.what = fmt::format("joining {}", row.integer("Index")), .gives = {{row.integer("Index"), 1}}};
        add(joined.takes, row.pairs("Cond"));
        all.push_back(std::move(joined));
    });
}};

// `kinds` and `colours` run parallel: the material at `i` is of `kinds[i]` in the colour
// `colours[i]`, from 0 for white to 4 for orange. Both must have the same length.
void forgeAndMelt(std::vector<Exchange>& all, const MergeEquipRow& recipe, const std::vector<const ReplaceMaterialRow*>& kinds,
                  const std::vector<int>& colours)
{
    EquipGemLogic::Materials materials;
    for (std::size_t i = 0; i < kinds.size(); ++i) {
        const int choice[]{kinds[i]->White, kinds[i]->Green, kinds[i]->Blue, kinds[i]->Purple, kinds[i]->Orange};
        materials.push_back(choice[colours[i]]);
    }
    Exchange melted{.what = fmt::format("forging {} and melting it", recipe.Index)};
    // Counted one by one, since the same material may lie in several places of a recipe.
    for (const int material : materials)
        melted.takes[material] += 1;
    // The hero's level is asked for but not spent, so it stays out of the price.
    for (const Pair& pair : EquipGemLogic::others(recipe.Index))
        if (pair.key != HERO_LV)
            melted.takes[pair.key] += pair.value;
    const std::map<int, double> odds = EquipGemLogic::odds(materials);
    double sum = 0;
    for (const auto& [colour, chance] : odds)
        sum += chance;
    for (const auto& [colour, chance] : odds) {
        // Rates are read for purple at most. A piece above it uses the row of purple, and the
        // difference between `colour` and `known` lifts what it yields by as many colours.
        const int known = std::min<int>(colour, Colors::PURPLE);
        const PairList& rates = *EquipGemLT::GetBreakRate(known);
        double whole = 0;
        for (const Pair& rate : rates)
            whole += rate.value;
        for (const Pair& rate : rates)
            for (const ReplaceMaterialRow* const kind : kinds) {
                const int choice[]{kind->White, kind->Green, kind->Blue, kind->Purple, kind->Orange};
                // The chance of the piece's colour times the share of the rate: 0.5 * 0.2 adds 0.1
                // of that material. Both are brought to a sum of 1, so each material laid in gives
                // back one on average, and only its colour is open. With white as index 0, the
                // shifted colour must stay within the five of `choice`.
                melted.gives[choice[rate.key + colour - known - Colors::WHITE]] += chance / sum * rate.value / whole;
            }
    }
    all.push_back(std::move(melted));
}

// Every recipe with every mixture of colours.
const Exchanges forging{[](std::vector<Exchange>& all) {
    constexpr int best = 4;
    for (const MergeEquipRow& recipe : EquipGemLT::MergeEquip()) {
        std::vector<const ReplaceMaterialRow*> kinds;
        // A kind is entered as often as the recipe asks for it, so that each piece can have a
        // colour of its own. What has no row of replacements is no such material and is left out.
        for (const Pair& pair : recipe.Cond)
            if (const ReplaceMaterialRow* const kind = EquipGemLT::GetReplaceMaterial(pair.key))
                kinds.insert(kinds.end(), static_cast<std::size_t>(pair.value), kind);
        std::vector<int> colours(kinds.size(), 0);
        // A recipe without such materials has no mixture and is passed over. The first mixture is
        // all white, the last all orange.
        while (!colours.empty()) {
            forgeAndMelt(all, recipe, kinds, colours);
            // The next mixture: colours never fall from one material to the next.
            auto next = std::find_if(colours.rbegin(), colours.rend(), [](int colour) { return colour < best; });
            if (next == colours.rend())
                break;
            // The last material below orange rises by one colour, and all after it start again
            // from that same colour: 0, 2, 4, 4 becomes 0, 3, 3, 3. So each mixture comes once,
            // whatever the order of its materials; four materials make 70 of them instead of 625.
            std::fill(colours.begin() + (colours.rend() - next - 1), colours.end(), *next + 1);
        }
    }
}};

struct Job {
    Basket gives;
    double hours = 0;
};

// The job that one gets on average in a category: its time and its reward, weighted by the shares
// of the colours.
Job averageJob(int cate)
{
    const auto colourOf = [](const QuestRow& row) { return ItemLibClassify::GetRangeOID(row.Index)->color; };
    std::vector<const QuestRow*> rows;
    std::map<Colors, int> counts;
    for (const QuestRow& row : TaskLT::Quests())
        if (ItemLibClassify::GetCateIDOID(row.Index) == cate) {
            rows.push_back(&row);
            // All rows have to be counted before the second loop, which divides by these numbers.
            ++counts[colourOf(row)];
        }
    const std::map<Colors, double>& shares = quests::shares(cate);
    double sum = 0;
    for (const auto& [colour, share] : shares)
        sum += share;
    Job average;
    for (const QuestRow* const row : rows) {
        // The share of a colour is split evenly among its jobs: 30 of 100 over 6 jobs is 0.05 for
        // each. A colour that has jobs but no share makes `at` throw.
        const double share = shares.at(colourOf(*row)) / counts[colourOf(*row)] / sum;
        average.hours += share * std::chrono::duration<double, std::ratio<3600>>{row->NeedTime}.count();
        add(average.gives, row->Result, share);
    }
    return average;
}

// From some VIP level on they are done by a tap. An ordinary lord taps where he may, and begins the others when he thinks of it.
void listJobs(std::vector<Exchange>& all, const std::string& name, int cate, int good, int moreByVip, int atOnceByVip)
{
    constexpr int usualVip = 7, usualJobs = 10;
    const Job job = averageJob(cate);
    int vip = 0;
    // Finds the lowest VIP level that may finish jobs at once. Some level has to grant it, as
    // nothing else ends the loop.
    while (VIPLT::GetVIPCount(atOnceByVip, vip) <= 0)
        ++vip;
    const QuestRefreshRow& dealing = *TaskLT::GetQuestRefresh(cate);
    const double inList = dealing.BaseCount + VIPLT::GetVIPCount(moreByVip, vip);
    // New lists come at a fixed interval: 10 jobs every 6 hours are 40 a day.
    const double dealt = inList * (std::chrono::days{1} / std::chrono::duration<double>{dealing.NeedTime});
    // The same job in two forms: worked through it costs its hours, and from `vip` on only the job
    // itself. `usual` is set for just one of them, depending on whether `usualVip` reaches that
    // level.
    all.push_back(
        {.what = name, .takes = {{time_goods::JobHour, job.hours}, {good, 1}}, .gives = job.gives, .usual = double(vip <= usualVip ? 0 : usualJobs)});
    all.push_back({.what = name + ", done at once", .takes = {{good, 1}}, .gives = job.gives, .vip = vip, .usual = vip <= usualVip ? dealt : 0});
    // The supply for both forms above: each uses up one `good`, so together they can't go beyond
    // what is dealt in a day and what a bought list adds.
    all.push_back({.what = name + ": all that are dealt", .gives = {{good, dealt}}, .perDay = 1});
    Exchange oneMoreList{.what = name + ": one more list, for who does them at once", .gives = {{good, inList}}, .perDay = 1, .vip = vip};
    add(oneMoreList.takes, dealing.Cond);
    all.push_back(std::move(oneMoreList));
    // Skips `good` and gives the rewards of a whole list directly, for the list's price and the
    // hours of all its jobs. There is no `perDay`, so the hours are what bounds it.
    Exchange moreLists{.what = name + ": more lists, for who works through them", .takes = {{time_goods::JobHour, dealing.BaseCount * job.hours}}};
    add(moreLists.takes, dealing.Cond);
    for (const auto& [thing, count] : job.gives)
        moreLists.gives[thing] = count * dealing.BaseCount;
    all.push_back(std::move(moreLists));
}

const Exchanges jobs{[](std::vector<Exchange>& all) {
    listJobs(all, "a daily job", DAILY_TASK, time_goods::DailyJob, Vip_cate::DailyQuestsCount, Vip_cate::DailyQuestAutoComplete);
    listJobs(all, "a job for the alliance", ALLIANCE_TASK, time_goods::AllianceJob, Vip_cate::AllianceQuestCount,
             Vip_cate::AllianceQuestAutoComplete);
    // Two kinds side by side make 2 * 24 hours, and both draw on the same `JobHour`.
    all.push_back({.what = "a day of jobs, of each kind one at a time", .gives = {{time_goods::JobHour, 48}}, .perDay = 1});
}};

const Exchanges forFriends{[](std::vector<Exchange>& all) {
    constexpr double giftsADay = 96;  // one comes back each quarter of an hour
    const AllianceTechnologyDonateRow& gift = AllianceLT::AllianceTechnologyDonate().rows().front();
    Exchange given{
        .what = "a gift to the alliance's research", .gives = {{time_goods::ResearchPoint, gift.NormalAcquireExp}}, .perDay = giftsADay, .usual = 20};
    add(given.takes, gift.NormalDonateConsume);
    add(given.gives, gift.NormalReward);
    // Must be added as a copy before the changes below, which turn `given` into the gift that is
    // paid for with gold: no limit by the day, and nothing an ordinary lord does.
    all.push_back(given);
    constexpr int waiting = 15;
    given.what += ", without waiting for it";
    given.takes[GOLD] += waiting;
    given.perDay = asOneLikes;
    given.usual = 0;
    all.push_back(given);
    all.push_back({.what = "thirty hands for friends", .gives = {{LOYAL_POINT, 300}}, .perDay = 1, .usual = 1});

    // The last chest asks for nearly everything: an ordinary lord gets there every other day.
    const auto& chests = AllianceLT::GetActiveReward().first;
    // The loop has to go by reference, because the last chest is known by its address; a copy
    // would never match and would count as opened every day.
    for (const AllianceChest& chest : chests) {
        Exchange opened{
            .what = fmt::format("the alliance's chest for {} points", chest.Point), .perDay = 1, .usual = &chest == &chests.back() ? 0.5 : 1.0};
        add(opened.gives, chest.Reward);
        all.push_back(std::move(opened));
    }
    // As many levels are learnt where one lord gives all day and nobody else plays.
    constexpr int presentForLevel = 46200;
    all.push_back({.what = "presents for what the alliance has learnt", .gives = {{presentForLevel, 1}}, .perDay = 2, .usual = 1.5});
    constexpr double threeCarts = 64'800;
    // One delivery for each `ResourceHelpTime`: if that were 4 hours, 6 a day, of which an
    // ordinary lord gets 4.
    all.push_back({.what = "goods that friends bring",
                   .gives = {{WOOD, threeCarts}},
                   .perDay = std::chrono::days{1} / std::chrono::duration<double>{AllianceLT::ResourceHelpTime()},
                   .usual = 4});

    // Few alliances have more than five members whom somebody plays.
    Exchange came{.what = "five members have come by", .perDay = 1, .usual = 1};
    // Counts the first step of the login reward only, so the table needs at least one row.
    add(came.gives, AllianceLT::GetLoginReward().first.front().Reward);
    all.push_back(std::move(came));
}};

}
