#pragma once

#include "app/controllers/base/MainView.h"
#include "engine/base/Scheduler.h"
#include "engine/using.h"
#include "engine/widget/Button.h"

class ItemIcon;
struct PressingNeed;
struct TaskRow;

// The strip above the bottom bar names what to do next, or what can't wait, and its tap leads there. The chest beside it holds
// what a finished task has earned.
class EmpireRecommendTaskCell final : public RecommendedTaskView {
public:
    EmpireRecommendTaskCell();

    void setFingerPointVisible() override;

private:
    void thinkSoon();
    bool isReached() const;
    bool isPaid() const;
    void taskUpdate();
    void setLayerData();
    void endLead();
    void showNext(const TaskRow* task);
    void lookForNeeds();
    void btnTaskCallBack();
    void btnFinishCheck();
    void onComplete(int task);
    void refreshPoint();
    void pointAtItself();
    void onCleanup() override;

    Button* img_bk = nullptr;
    ItemIcon* img_task = nullptr;
    Label* lab_desc = nullptr;
    Node* img_go = nullptr;
    Node* img_wait = nullptr;
    Node* img_done = nullptr;  // in place of the arrow: only the reward waits
    Button* img_box = nullptr;
    Label* lab_get = nullptr;
    int task_ = 0;
    bool questGuide_ = false;  // whoever counts hears of each tap
    const PressingNeed* need_ = nullptr;  // goes before the task
    Listener thinking_;
    Listener fingerCheck_;
    Listener needCheck_;
    Duration lastTap_{-2};
    int ledTo_ = 0;  // the task whose way the hand shows
    Duration newSince_{};  // the task that is named
};
