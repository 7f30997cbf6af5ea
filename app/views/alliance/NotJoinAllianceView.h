#pragma once

#include "app/views/WindowView/WindowBase.h"

#include "proto/RankingListPB.pb.h"

// The advantages of an alliance, for a player without one.
class NotJoinAllianceView final : public WindowBase {
public:
    NotJoinAllianceView();
    static void addToCurWindow();
};

// One alliance that has room, and what joining brings.
class AllianceRecommendationWindow final : public WindowBase {
public:
    explicit AllianceRecommendationWindow(const tutorial::RankingDataPB& offer);
};
