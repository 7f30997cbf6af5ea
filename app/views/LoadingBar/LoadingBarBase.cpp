/*
 * Fills a bar with a percentage and a text, and can call a listener at a fixed pace so that its
 * owner refreshes it. The shared constructor loads the layout and binds the nodes that the setters
 * use, so it has to finish before any of them is called. TipCycle is a separate helper that
 * rotates texts on a label it does not own; LoadingBarWithTip joins the two.
 */
#include "app/views/LoadingBar/LoadingBarBase.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr auto tipTime = 4s;
constexpr auto tipFade = 400ms;

} // namespace

LoadingBarBase::LoadingBarBase() : LoadingBarBase(Param{}) {}

LoadingBarBase::LoadingBarBase(const Param& param)
    : LoadingBarBase(param, param.lbType == LBType::rectangle ? "loadingbar_common" : "laodingbar_common_2")
{}

LoadingBarBase::LoadingBarBase(const Param& param, std::string_view layoutName)
{
    setAnchor({0.5f, 0.5f});
    Node& layout = addChild(loadLayout(layoutName));
    // A default size means the layout's own, read before the layout is stretched to the bar.
    setSize(param.size == Size{} ? layout.size() : param.size);
    layout.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bindNodes(layout, {{"progressbar", progressbar}, {"lab_countdown", lab_countdown}});
    light_ = &progressbar->addChild(loadLayout("progress_light"));
    progressbar->setEdge(light_);
    refreshView(0, param.text);
}

void LoadingBarBase::setLBPercent(double percent)
{
    // -30 shows as 30, and 250 as 100.
    progressbar->setPercent(static_cast<float>(std::min(std::abs(percent), 100.0)));
}

void LoadingBarBase::setLBText(const std::string& text)
{
    lab_countdown->setText(text);
}

void LoadingBarBase::refreshView(double percent, const std::string& text)
{
    setLBPercent(percent);
    setLBText(text);
}

void LoadingBarBase::setLBTexture(std::string_view fill, std::string_view trough)
{
    progressbar->setPictures(trough, fill);
}

void LoadingBarBase::removeLightEffect()
{
    if (Node* const light = std::exchange(light_, nullptr))
        light->remove();
}

void LoadingBarBase::setScheduleTime(std::chrono::duration<double> time)
{
    // A running timer restarts with the new interval; otherwise the value waits for startTimer().
    scheduleTime_ = time;
    if (timer_)
        startTimer();
}

void LoadingBarBase::startTimer()
{
    timer_ = scheduler().every(std::chrono::duration_cast<Duration>(scheduleTime_), [this] { timeQueueUpdate(); });
}

void LoadingBarBase::timeQueueUpdate()
{
    if (updated_)
        updated_(progressbar->percent());
}

void LoadingBarCommon::setLBScaleX(float scale)
{
    if (scale <= 0)
        return;
    // The first width is kept, so scales don't multiply: 0.5 and then 2 on a width of 100 give 50
    // and then 200.
    if (firstWidth_ == 0)
        firstWidth_ = width();
    setWidth(firstWidth_ * scale);
}

void TipCycle::show(Label& label, std::vector<std::string> tips)
{
    label_ = &label;
    tips_ = std::move(tips);
    label.setText(tips_.empty() ? std::string() : tips_.front());
}

void TipCycle::run()
{
    // show() must have run before, as label_ is used unchecked here.
    next_ = 0;
    label_->stopActions();
    // A text that stays may as well stand still.
    if (tips_.size() < 2)
        return;
    // Both fades count towards the four seconds: 0.4 in, 3.2 still, 0.4 out.
    label_->run(forever(sequence(call([this] { showNext(); }), fadeIn(tipFade), delay(tipTime - 2 * tipFade), fadeOut(tipFade))));
}

void TipCycle::showNext()
{
    label_->setText(tips_[next_]);
    next_ = (next_ + 1) % tips_.size();
}

LoadingBarWithTip::LoadingBarWithTip(const Param& param, std::vector<std::string> tips) : LoadingBarBase(param, "loadingbar_tip")
{
    bindNodes(*this, {{"lab_tip", lab_tip}});
    tips_.show(*lab_tip, std::move(tips));
}

// While the tips take turns, the next one replaces this text.
void LoadingBarWithTip::setTipText(const std::string& text)
{
    lab_tip->setText(text);
}
