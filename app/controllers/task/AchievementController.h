#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ScrollView.h"

// All achievements at a glance: points, seven kinds, what hangs on the wall, and the latest.
class AchievementController final : public Node {
public:
    AchievementController();

private:
    void refresh();
};

// The achievements of one kind. One at most is folded out.
class AchievementDetailController final : public SimpleControllerBase {
public:
    explicit AchievementDetailController(int type);

private:
    void viewDidLoad() override;
    void refresh();

    const int type_;
    int open_ = 0;
};
