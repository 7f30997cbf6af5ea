#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/ListView.h"
#include "proto/GameTask.pb.h"

#include <functional>

class ItemIcon;

// The picture of its first target; the frame tells which of its chain it is. 0: an empty frame.
void showAchievement(ItemIcon& icon, int achievement);

// One achievement; folded out it also tells what it takes and brings.
class AchievementCell final : public Row {
public:
    struct Data {
        tutorial::TaskPB achievement;
        bool isOpen;
        std::function<void()> tapped;
    };

    AchievementCell();

    static int rowId(const Data& data) { return data.achievement.taskid(); }
    void setData(const Data& data);

private:
    void showProgress(const tutorial::TaskPB& achievement);
    void showMore(const tutorial::TaskPB& achievement);
};

// The same by itself, folded out.
class AchievementDetailWin final : public WindowBase {
public:
    explicit AchievementDetailWin(int achievement);
};
