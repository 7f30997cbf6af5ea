/*
 * Shows a running job of one queue type and follows it with a timer of one second. Each tick picks
 * the job anew, so the display moves on by itself when another job becomes the next to end. Once
 * no time is left the timer stops and an event asks for removal.
 */
#include "app/views/city/ProductScheduleLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/logic/general/TextRules.h"
#include "app/models/queue/QueueLogic.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <string_view>

using namespace std::chrono_literals;

namespace {

std::string_view pictureOf(int queueCate)
{
    switch (queueCate) {
    case QueueType::ArmyProQue: return "icon_swords";
    case QueueType::TechProQue: return "icon_troops_tech";
    case QueueType::TrapProQue: return "icon_city_defense";
    case QueueType::EquipMergeProQue: return "icon_blacksmith";
    case QueueType::CureProQue: return "icon_hospitall";
    default: return {};
    }
}

}

ProductScheduleLayer::ProductScheduleLayer(QueueType queueType)
{
    Node& layout = addChild(loadLayout("product_schedule_layer"));
    bindNodes(layout, {{"img_icon", img_icon}, {"lab_time", lab_time}, {"loadingbar_build", loadingbar_build}});
    refreshData(queueType);
    handleRefreshTime_ = scheduler().every(1s, [this] { tick(); });
}

void ProductScheduleLayer::refreshData(QueueType queueType)
{
    queueType_ = queueType;
    pickJob();
    // Without a job curetime_ is 0, so the next tick reports the end.
    if (!job_)
        return;
    if (const auto picture = pictureOf(job_->queuecate()); !picture.empty())
        img_icon->setPicture(picture);
    showProgress();
}

// Of several jobs the one that ends first.
void ProductScheduleLayer::pickJob()
{
    job_ = nullptr;
    for (const Queue& queue : QueueLogic::GetTimeQueue(queueType_))
        if (!job_ || queue.timeInfo->remaining() < job_->remaining())
            job_ = queue.timeInfo;
    curetime_ = job_ ? job_->remaining() : 0;
}

void ProductScheduleLayer::showProgress()
{
    lab_time->setText(functionCommon::getTimeStringBySeconds(curetime_));
    // With 50 of 200 seconds left the bar stands at 100 - 25 = 75.
    const auto whole = job_->interval();
    loadingbar_build->setPercent(whole > 0 ? 100 - 100 * float(curetime_) / float(whole) : 0);
}

void ProductScheduleLayer::tick()
{
    // Tests the time found by the previous tick, so 0 seconds are reported one tick later. The
    // timer ends before the event, whose handler may remove this layer; nothing here is touched
    // after it.
    if (curetime_ == 0) {
        handleRefreshTime_.end();
        gViewEvent.dispatchEvent(event_remove_product_layer{queueType_});
        return;
    }
    pickJob();
    if (curetime_ > 0)
        showProgress();
}
