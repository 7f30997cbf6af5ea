#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "proto/MiracleEventPB.pb.h"

// A contest of lords or of alliances: the points so far, what brings more, and what they are good for.
class ContestController final : public SimpleControllerBase {
public:
    ContestController(int soloType, int position);

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    void showTime();
    void showPoints();
    void showTasks();
    void showSteps();
    void showRanks();
    void openRanking(int kind, const std::string& heading);
    const tutorial::ActivityEventPB* event();
    std::int64_t left() const;
    bool isOfAlliance() const;
    int ranking() const;

    int soloType_;
    int position_;
    std::int64_t activity_ = 0;
    tutorial::ActivityEventPB monthly_;
};
