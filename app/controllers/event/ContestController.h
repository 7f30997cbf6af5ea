#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "proto/MiracleEventPB.pb.h"

// A contest of lords or of alliances: the points so far and the next prize. What brings more, and what they are good for,
// lies behind tabs.
class ContestController final : public SimpleControllerBase {
public:
    ContestController(int soloType, int position);

    static std::string asks(const tutorial::ActivityEventPB& contest);  // of lords, in a line

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    void showTime();
    void showTab(int tab);
    void showPoints();
    void showNextPrize(std::int64_t points);
    void showTasks();
    void showSteps();
    void showRanks();
    void openRanking(int kind, const std::string& heading);
    const tutorial::ActivityEventPB* event();
    std::int64_t left() const;
    bool isOfAlliance() const;
    int ranking() const;

    class TabBar* tabs_;
    int soloType_;
    int position_;
    std::int64_t activity_ = 0;
    tutorial::ActivityEventPB monthly_;
};
