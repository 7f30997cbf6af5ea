#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"

// Rewards that time brings by itself: the gift for who stays a little, the daily quests, those of the alliance, and the chests.
class TimeRewardController final : public SimpleControllerBase {
public:
    enum Tab { Online, Daily, Alliance, Chests };
    explicit TimeRewardController(int tab = Online);

private:
    void viewDidLoad() override;
    void btnTabCheck(int tab);
    void refreshBadges();

    TabBar& tabs_;
    NodeRef<> page_;
    int tab_;
};
