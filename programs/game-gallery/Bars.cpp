/*
 * Shows the game's loading bars with fixed fillings, then bars that count down, and last two
 * columns of jobs under way. The countdowns all take their times from one helper that makes a new
 * TimeInfo per call, so no two bars share one. The jobs wrap such a countdown in a Queue together
 * with its kind and its lines of text.
 */
#include "app/views/LoadingBar/TimeLBMainWidget.h"
#include "app/views/widget/TitleNewLayer.h"
#include "programs/game-gallery/GamePage.h"

// Makes the time data of one bar. The kind matters only where the caller names one; the plain
// countdowns take the default.
static TimeInfoPtr countdown(int remaining, int interval, QueueType kind = QueueType::TechProQue)
{
    auto timeInfo = std::make_shared<TimeInfo>();
    timeInfo->set_timeid(1);
    timeInfo->set_queuecate(kind);
    timeInfo->set_remaining(remaining);
    timeInfo->set_interval(interval);
    return timeInfo;
}

static const Page bars("bars", [](Node& area) {
    beGame();
    Node& rows = column(area);
    rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = "Plain", .left = "left", .right = "right"});
    rows.add<LoadingBarBase>(LoadingBarBase::Param{.text = "0 / 40"});
    rows.add<LoadingBarBase>(LoadingBarBase::Param{}).refreshView(36, "36%");
    rows.add<LoadingBarBase>(LoadingBarBase::Param{.lbType = LoadingBarBase::LBType::round_edge}).refreshView(70, "70%");
    rows.add<LoadingBarCommon>().refreshView(55, "18,600 / 30,000");
    rows.add<LoadingBarVip>().refreshView(100, "VIP 7");

    auto& help = rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = "Countdowns"});
    help.setBtn(true);
    rows.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = countdown(252, 1000)});
    rows.add<TimeLoadingBarWithTip>(
        TimeLoadingBarBase::Param{.timeInfo = countdown(5810, 9000), .size = {500, 36}}, std::vector<std::string>{"Training", "120 spearmen"});
    rows.add<TimeLoadingBarWithSpeed>(TimeLoadingBarBase::Param{.timeInfo = countdown(90061, 100000)});
    rows.add<TimeLBSpeedUpAndCancelView>(TimeLoadingBarBase::Param{.timeInfo = countdown(3600, 3600)});

    rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = "What is under way"});
    Node& line = row(rows, 24);
    for (int side = 0; side < 2; ++side) {
        auto& jobs = line.add<Arrange>(Arrange::Kind::Column);
        jobs.setGap(4);
        // Adds one job to the column of this side. The countdown normally has the same kind as the
        // queue, but a cate other than 0 replaces it there and leaves the queue's own kind alone:
        // the last call makes a MarchQue whose countdown carries 14.
        const auto add = [&](QueueType kind, int remaining, std::vector<std::string> tips, int cate = 0) {
            Queue queue{.timeInfo = countdown(remaining, 9000, cate ? QueueType(cate) : kind)};
            // Zero stands here for "no end known". The field is cleared and not left at 0, because
            // a countdown with 0 remaining would be one that has run out.
            if (remaining == 0)
                queue.timeInfo->clear_remaining();  // it lasts until somebody ends it
            queue.queueType = kind;
            queue.Desc = std::move(tips);
            // The queue is given away here, so whatever it should carry has to be set before this
            // line.
            jobs.add<TimeLBMainWidget>(std::move(queue), TimeLBMainWidget::SpeedUp{});
        };
        if (side == 0) {
            add(QueueType::BuildingProQue, 252, {"Building", "Barracks, level 6"});
            add(QueueType::BuildingProQue, 7252, {"Building", "Barracks, level 6"});
            add(QueueType::TechProQue, 5810, {"Researching", "Hardened arrows, level 12"});
        } else {
            add(QueueType::MarchQue, 102, {"Marching", "Kingdom 12 (214, 187)"});
            add(QueueType::ParalysisProQue, 3000, {"Out of order", "Academy, level 3"});
            add(QueueType::MarchQue, 0, {"Defending an ally"}, 14);
        }
    }
});
