/*
 * Turns the answer to a sweep into a list of rows: one for each run, one for the extra rewards if
 * there are some, and above them the sum if there was more than one run. Closing it puts the
 * window of the same zone back.
 */
#include "app/controllers/trials/TrialsSweepRewardInfoWindow.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/trials/TrialsZoneInfoWindow.h"
#include "app/util/Windows.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <map>

namespace {

// A made-up answer, so that the screen list can open the window without a real sweep. Its four
// runs give 320000 and 320300 in turn, and 100025 comes as the extra.
tutorial::CalimRewardPB exampleSweep()
{
    tutorial::CalimRewardPB sweep;
    sweep.set_zoneid(340002);
    const auto add = [](auto& list, int object) {
        // Add() returns an entry that the list itself owns, so it is filled in place and never
        // freed here.
        auto& find = *list.Add();
        find.set_key(object);
        find.set_value(1);
    };
    for (int run = 0; run < 4; ++run)
        add(*sweep.add_rewardindexlist()->mutable_reward(), 320000 + run % 2 * 300);
    add(*sweep.mutable_rewardlist(), 100025);
    return sweep;
}

struct Run {
    std::string title;
    std::vector<Gain> gains;
};

class RunRow final : public Row {
public:
    RunRow() : Row("sweep_run") {}
    // Sets each part on each call, the hint for an empty run included, so nothing of an earlier
    // run is left in the row.
    void setData(const Run& run)
    {
        get<Label>("lab_title").setText(run.title);
        get<RewardLine>("rewards").show(run.gains);
        get("lab_nothing").setVisible(run.gains.empty());
    }
};

const ListedScreens trialsSweep{[](ScreenList& list) {
    list.add<TrialsSweepRewardInfoWindow>("TrialsSweepRewardInfoWindow", [] {
        return std::make_unique<TrialsSweepRewardInfoWindow>(exampleSweep());
    });
}};

} // namespace

TrialsSweepRewardInfoWindow::TrialsSweepRewardInfoWindow(const tutorial::CalimRewardPB& sweep)
    : WindowBase(textOf("title_trials_sweep")), zone_(sweep.zoneid())
{
    setName("trials_sweep_reward_info");
    Node& layout = addToWindow(loadLayout("trials_sweep_reward_info"));
    fitTo(layout.height());
    // Being a map, it merges equal objects and sorts them by ID. For the example above the sum
    // reads 100025 once, 320000 twice, 320300 twice.
    std::map<int, std::int64_t> sum;
    std::vector<Run> runs;
    const auto add = [&](const std::string& title, const auto& rewards) {
        const auto gains = gainsOf(rewards);
        for (const Gain& gain : gains)
            sum[gain.objectid] += gain.count;
        runs.push_back({title, gains});
    };
    int number = 0;
    for (const auto& run : sweep.rewardindexlist())
        add(textOf("des_reward_index", {{"times", ++number}}), run.reward());
    if (!sweep.rewardlist().empty())
        add(textOf("des_reward_extra"), sweep.rewardlist());
    // number counts the runs only, so a single run with extras gets no sum, though extras do go
    // into the sum when there is one.
    if (number > 1) {
        Run all{textOf("trials_sum"), {}};
        for (const auto& [object, count] : sum)
            all.gains.push_back({object, count});
        runs.insert(runs.begin(), all);
    }
    layout.get<ListView>("list").show<RunRow>(runs);
}

void TrialsSweepRewardInfoWindow::closeWindow()
{
    functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsZoneInfoWindow>(zone_));
    WindowBase::closeWindow();
}
