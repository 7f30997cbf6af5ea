/*
 * Draws one queue as a row with a countdown, an icon and a button, and keeps the button in step
 * with the queue. The constructor and the later ticks both go through updateState(), which brings
 * isFree and isHelp up to date, lets nextState() pick a state and has dress() draw it if it
 * differs from the last one. A tap acts on the state that was drawn, not on a fresh look at the
 * queue. A row that turns free later isn't redrawn but sends event_free.
 */
#include "app/views/LoadingBar/TimeLBMainWidget.h"

#include "app/component/Guide.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/util/NodeEffects.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <string_view>

namespace {

// An empty result means that the type has no picture, and showIcon() then leaves img_icon as the
// layout made it. queueCate matters for MarchQue alone.
std::string_view pictureOf(int queueType, int queueCate)
{
    switch (queueType) {
    case QueueType::BuildingProQue:
    case QueueType::ParalysisProQue:
    case QueueType::SlowProQue: return "icon_building_condition";
    case QueueType::ArmyProQue: return "icon_expedition";
    case QueueType::TechProQue: return "icon_academy";
    case QueueType::TrapProQue: return "icon_city_defense";
    case QueueType::EquipMergeProQue: return "icon_blacksmith";
    case QueueType::CureProQue: return "icon_hospital";
    case QueueType::DailyQuestProQue: return "icon_daily_task";
    case QueueType::AllianceQuestProQue: return "icon_alliance";
    case QueueType::MoonBayProQue: return "21006_1";
    case QueueType::MarchQue: return queueCate == BattleQueue_Cate::BattleQueue_HelpDefense ? "icon_boost" : "icon_back";
    default: return {};
    }
}

// Green is what is built, blue whatever marches, trains or is learnt.
bool isBuilding(int queueType)
{
    return queueType == QueueType::BuildingProQue || queueType == QueueType::ParalysisProQue || queueType == QueueType::SlowProQue;
}

} // namespace

// The base is initialised before the members, so it reads timeInfo and Desc while queue is still
// whole. The body must use queue_, because queue has been moved from by then.
TimeLBMainWidget::TimeLBMainWidget(Queue queue, SpeedUp speedUpCallback)
    : TimeLoadingBarWithTip({.timeInfo = queue.timeInfo}, queue.Desc, "loadingbar_time_queue"),
      queue_(std::move(queue)),
      speedUp_(std::move(speedUpCallback))
{
    bindNodes(*this, {{"btn_state", btn_state}});
    btn_state->onTap([this] { btnStateCallback(); });
    setTouchable(true);
    setLBTexture(isBuilding(queue_.queueType) ? "bar_green" : "bar_blue");
    showIcon();
    // state_ is still empty here, so the check for a row that turns free is passed over and the
    // button gets its look even if the queue is free from the start. btnStateCallback() relies on
    // this when it reads *state_.
    updateState();
    runTipAction();
}

Size TimeLBMainWidget::getSelfSize()
{
    return loadLayout("loadingbar_time_queue")->size();
}

int TimeLBMainWidget::queueCate() const
{
    return queue_.timeInfo ? queue_.timeInfo->queuecate() : 0;
}

void TimeLBMainWidget::showIcon()
{
    if (const std::string_view picture = pictureOf(queue_.queueType, queueCate()); !picture.empty())
        get<Image>("img_icon").setPicture(picture);
}

void TimeLBMainWidget::timeQueueUpdate()
{
    // The last tick may remove the row.
    const NodeRef<> self(*this);
    TimeLoadingBarWithTip::timeQueueUpdate();
    if (self && isAlive())
        updateState();
}

void TimeLBMainWidget::updateState()
{
    // Only building queues have isFree worked out anew; others keep the value they came with.
    if (queueCate() == QueueType::BuildingProQue)
        queue_.isFree = QueueLogic::CheckQueueIsFree(*queue_.timeInfo);
    // Rows that are free stand first, so whoever holds the rows makes them anew.
    if (state_ && state_ != State::Free && queue_.isFree) {
        // state_ keeps its old value, so the event goes out again at each tick while the queue is
        // free and the row still stands. Nothing may touch the row after this, since a listener
        // may have removed it.
        gViewEvent.dispatchEvent(event_free{});
        return;
    }
    queue_.isHelp = queue_.timeInfo && QueueLogic::CheckQueueIsHelp(*queue_.timeInfo);
    if (const State next = nextState(); next != state_)
        dress(next);
}

// The first match wins. A ParalysisProQue queue with isHelp set gets Help, and GoTo only once
// isHelp is false.
TimeLBMainWidget::State TimeLBMainWidget::nextState() const
{
    if (queue_.isFree)
        return State::Free;
    if (queue_.isHelp)
        return State::Help;
    if (queue_.queueType == QueueType::ParalysisProQue || queue_.queueType == QueueType::SlowProQue)
        return State::GoTo;
    if (queueCate() == BattleQueue_Cate::BattleQueue_HelpDefense)
        return State::Back;
    return State::SpeedUp;
}

void TimeLBMainWidget::dress(State state)
{
    struct Dress {
        std::string_view button;
        std::string_view sign;   // or else
        std::string_view title;
    };
    // Indexed by State, so the rows must keep the order of the enum: State::Help is 2 and takes
    // the third row.
    static constexpr Dress dresses[] = {
        {"button_gold_small", "sign_speed_up", {}},
        {"button_green_small", {}, "btn_title_free"},
        {"button_slate_small", "sign_account_multiple", {}},
        {"button_slate_small", "sign_chevron_right", {}},
        {"button_slate_small", "sign_home", {}},
    };
    state_ = state;
    const Dress& dress = dresses[static_cast<int>(state)];
    functionCommon::setButtonLook(*btn_state, std::string{dress.button});
    btn_state->setTitle(dress.title.empty() ? std::string() : textOf(dress.title));
    Image& sign = btn_state->get<Image>("img_state");
    sign.setVisible(!dress.sign.empty());
    if (!dress.sign.empty())
        sign.setPicture(dress.sign);
}

void TimeLBMainWidget::btnStateCallback()
{
    const ObjectId building{queue_.ObjectID, queue_.PrivateID};
    switch (*state_) {
    case State::SpeedUp:
        if (speedUp_)
            speedUp_(*btn_state, queue_);
        return;
    case State::Free:
        WaitingView::startWaiting_widget(btn_state);
        cityMgr().SpeedUpUpgradeByVip(building);
        return;
    case State::Help:
        WaitingView::startWaiting_widget(btn_state);
        // Help is only reached with isHelp set, which needs a timeInfo, so it is read here without
        // a check.
        allianceExtMgr().GetAllianceRequestHelp(queue_.timeInfo->timeid(), queue_.queueType);
        return;
    case State::GoTo: functionCommon::openDamagedBuilding(building); return;
    case State::Back:
        if (queue_.targetPlayerID)
            armyMgr().ReqEmbassyCallbackArmy(queue_.targetPlayerID);
        return;
    }
}
