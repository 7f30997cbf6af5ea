/*
 * Shows the running queues as a list of rows that can be folded, unfolded and slid aside. queues_
 * is the source: refreshData() fetches it, rebuildRows() makes a row for each entry,
 * refreshButtons() derives titles and visibility from it, and the height is set after that. A
 * removed queue or a tap on the change button goes through moveHeight(), which can animate;
 * refreshView() sets the height at once. isCloset and isShow are independent of each other and
 * survive a refresh.
 */
#include "app/views/main/AllTimeQueueView.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/views/LoadingBar/TimeLBMainWidget.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "proto/ArmyPB.pb.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t mostRows = 15;
constexpr std::size_t closeMaxRowNum = 2;
constexpr float roomForBars = 466;  // above and below the unfolded list; what is longer than the rest scrolls
// Despite the names, actionTime is the length of the unfolding and unfoldTime that of sliding the
// list aside or back.
constexpr auto actionTime = 100ms;
constexpr auto unfoldTime = 500ms;

} // namespace

AllTimeQueueView::AllTimeQueueView() : rowSize_(TimeLBMainWidget::getSelfSize())
{
    setName("time_queues");
    addChild(loadLayout("all_time_queue"));
    bindNodes(*this, {{"panel_list", panel_list}, {"panel_buttons", panel_buttons}, {"btn_change", btn_change}, {"btn_hide", btn_hide}});
    setSize({rowSize_.width, rowSize_.height * closeMaxRowNum});
    btn_change->onTap([this] { btnChangeCallback(); });
    btn_hide->onTap([this] { btnHideAndShowCallback(); });

    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent& event) {
        if (event.queueType == QueueType::NoDefineQue)
            return;
        if (event.type != OperateType::REMOVE)
            return refreshView();
        // The panel keeps its old height until moveHeight() reads it as the start, so the list can
        // shrink visibly. Rows are rebuilt before the buttons, since refreshButtons() also hides
        // the rows beyond the second.
        refreshData();
        rebuildRows();
        refreshButtons();
        moveHeight();
    }));
    keep(gViewEvent.addEventListener<event_free>([this] { refreshView(); }));
    keep(screen().resized().connect([this] { refreshView(); }));
    refreshView();
}

void AllTimeQueueView::refreshData()
{
    queues_ = QueueLogic::GetAllTimeQueue();
    if (queues_.size() > mostRows)
        queues_.resize(mostRows);
}

void AllTimeQueueView::refreshView()
{
    refreshData();
    rebuildRows();
    refreshButtons();
    unfolding_.stop();
    showHeight(rowSize_.height * static_cast<float>(isCloset ? std::min(queues_.size(), closeMaxRowNum) : queues_.size()));
}

void AllTimeQueueView::rebuildRows()
{
    panel_list->content().removeChildren();
    rows_.clear();
    for (const Queue& queue : queues_) {
        auto made = std::make_unique<TimeLBMainWidget>(queue, [this](Button&, const Queue& chosen) { btnSpeedUpCallback(chosen); });
        // rows_ still lacks this row, so its size is the number of rows above: the third row gets
        // top = 2 * height.
        made->setPlacement({.left = 0, .top = rowSize_.height * static_cast<float>(rows_.size())});
        made->setName("row_" + std::to_string(rows_.size() + 1));
        rows_.emplace_back(panel_list->content().addChild(std::move(made)));
    }
}

void AllTimeQueueView::refreshButtons()
{
    const std::size_t count = queues_.size();
    setVisible(count > 0);
    btn_change->setVisible(count > closeMaxRowNum && isShow);
    // Put aside, one queue is enough for the button to stay, or the list could not be brought
    // back; in view it appears from two on.
    btn_hide->setVisible(isShow ? count >= closeMaxRowNum : count > 0);
    // The count is unsigned, so with fewer than two queues the subtraction would wrap; five queues
    // give 3.
    btn_change->setTitle(isCloset ? textOf("more", {{"count", count > closeMaxRowNum ? count - closeMaxRowNum : 0}}) : textOf("close"));
    btn_change->get<Image>("img_change").setRotation(isCloset ? 90.0f : -90.0f);
    btn_hide->get<Image>("img_hide").setPicture(isShow ? "button_hide" : "button_show");
    for (std::size_t i = closeMaxRowNum; i < rows_.size(); ++i)
        rows_[i]->setVisible(!isCloset);
}

void AllTimeQueueView::showHeight(float whole)
{
    // On a screen 1136 high, 670 remain for the list; a longer one keeps its whole height as inner
    // size and scrolls.
    const float height = std::min(whole, screen().size().height - roomForBars);
    panel_list->setHeight(height);
    panel_list->setInnerSize({rowSize_.width, whole});
    panel_list->setScrollable(whole > height);
    placeButtons();
}

// Below the list, or where it will be.
void AllTimeQueueView::placeButtons()
{
    panel_buttons->setPlacement({.left = 0, .top = isShow ? panel_list->height() + 2 : 0});
}

// Folding is done at once, unfolding is seen.
void AllTimeQueueView::moveHeight()
{
    unfolding_.stop();
    const float from = panel_list->height();
    const float whole = rowSize_.height * static_cast<float>(queues_.size());
    // A folded list with two or more queues needs no animation. All else moves from the present
    // height to the whole: a folded list that drops to one row shrinks too, and showHeight() caps
    // each step.
    if (isCloset && queues_.size() >= closeMaxRowNum)
        return showHeight(rowSize_.height * closeMaxRowNum);
    unfolding_ = animate(actionTime, [this, from, whole](float part) { showHeight(from + (whole - from) * part); });
}

void AllTimeQueueView::btnChangeCallback()
{
    isCloset = !isCloset;
    refreshButtons();
    moveHeight();
}

void AllTimeQueueView::btnHideAndShowCallback()
{
    isShow = !isShow;
    panel_list->stopActions();
    // One row's width plus 20 beyond the left edge; the list slides there, while placeButtons()
    // moves the buttons at once.
    const float out = -rowSize_.width - 20;
    const float from = isShow ? out : 0;
    const float to = isShow ? 0 : out;
    panel_list->animate(unfoldTime, [this, from, to](float part) { panel_list->setPlacement({.left = from + (to - from) * part, .top = 0}); });
    refreshButtons();
    placeButtons();
}

void AllTimeQueueView::btnSpeedUpCallback(const Queue& queue)
{
    functionCommon::openFor(SpeedUpWish{
        .timeInfo = queue.timeInfo,
        .cateid = queue.queueType == QueueType::MarchQue ? objectCateID::EXPEDITION_ITEM : objectCateID::SEEP_UP_ITEM,
        .title = QueueLogic::speedTitle(queue.queueType),
        .owner = ObjectId{queue.ObjectID, queue.PrivateID},
        .armyID = queue.march ? queue.march->armyinfo().armyid() : 0,
    });
}
