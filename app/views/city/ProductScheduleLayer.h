#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/models/time/TimeInfo.h"
#include "engine/using.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <cstdint>

// The progress of a building's job, over its roof: a picture of the job, the time left, a bar. It says when the job is over;
// whoever shows it takes it away.
class ProductScheduleLayer final : public Node {
public:
    explicit ProductScheduleLayer(QueueType queueType);

    void refreshData(QueueType queueType);

private:
    void tick();
    void pickJob();
    void showProgress();

    QueueType queueType_;
    TimeInfoPtr job_;
    std::int64_t curetime_ = 0;  // seconds left
    Listener handleRefreshTime_;

    Image* img_icon = nullptr;
    Label* lab_time = nullptr;
    ProgressBar* loadingbar_build = nullptr;
};
