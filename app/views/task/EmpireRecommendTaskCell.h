#pragma once

#include "app/views/main/MainLayer.h"
#include "engine/widget/Button.h"

// The strip above the bottom bar: what to do next. A tap leads to the place where it is done.
class EmpireRecommendTaskCell final : public RecommendedTaskView {
public:
    EmpireRecommendTaskCell();

    void setFingerPointVisible() override;

private:
    void taskUpdate();
    void btnTaskCallBack();
    void onComplete(int task);
    void refreshPoint();
    void showFinger(bool isShown);
    void onCleanup() override { fingerCheck_.end(); }

    Button* img_bk = nullptr;
    Node* img_task = nullptr;
    Label* lab_desc = nullptr;
    int task_ = 0;
    NodeRef<> finger_;
    Listener fingerCheck_;
    Duration lastTap_{-2};
};
