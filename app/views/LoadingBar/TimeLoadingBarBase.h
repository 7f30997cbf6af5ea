#pragma once

#include "app/models/time/TimeInfo.h"
#include "app/views/LoadingBar/LoadingBarBase.h"
#include "engine/widget/Button.h"

#include <optional>

// Shows one countdown: it fills as the time passes. It counts nothing itself but reads the shared record, so that all
// bars of one countdown agree. One that is made with time left ticks by itself; after another record startTimer() does it.
class TimeLoadingBarBase : public LoadingBarBase {
public:
    struct Param {
        TimeInfoPtr timeInfo{};
        std::optional<std::string> text{};  // in place of the remaining time
        Size size{};
        LBType lbType = LBType::rectangle;
    };
    TimeLoadingBarBase();
    explicit TimeLoadingBarBase(const Param& param);

    void refreshView(const TimeInfoPtr& timeInfo = {});  // of another countdown, if one is given
    void setTimeInfo(TimeInfoPtr timeInfo) { timeInfo_ = std::move(timeInfo); }  // shown from the next tick on
    const TimeInfoPtr& timeInfo() const { return timeInfo_; }
    void addLBFinishEventListener(std::function<void()> listener) { finished_ = std::move(listener); }

protected:
    TimeLoadingBarBase(const Param& param, std::string_view layout);
    void timeQueueUpdate() override;

private:
    TimeInfoPtr timeInfo_;
    std::optional<std::string> text_;
    std::function<void()> finished_;
};

// With a button that speeds it up: by the items for it, unless somebody listens.
class TimeLoadingBarWithSpeed : public TimeLoadingBarBase {
public:
    explicit TimeLoadingBarWithSpeed(const Param& param) : TimeLoadingBarWithSpeed(param, "loadingbar_speed") {}

    void addSpeedUpEventListener(std::function<void()> listener) { speedUp_ = std::move(listener); }

    Button* btn_speed_up = nullptr;

protected:
    TimeLoadingBarWithSpeed(const Param& param, std::string_view layout);

private:
    void btnSpeedUpCallback();

    std::function<void()> speedUp_;
};

// With a second one that gives it up, after a question.
class TimeLBSpeedUpAndCancelView final : public TimeLoadingBarWithSpeed {
public:
    explicit TimeLBSpeedUpAndCancelView(const Param& param);

    void addCancelEventListener(std::function<void()> listener) { cancel_ = std::move(listener); }
    void setCancelTip(std::string tip) { cancelTip_ = std::move(tip); }  // the question

    Button* btn_cancel = nullptr;

private:
    void btnCancelCallback();

    std::function<void()> cancel_;
    std::string cancelTip_;
};

// With texts about what is going on. They take turns after runTipAction().
class TimeLoadingBarWithTip : public TimeLoadingBarBase {
public:
    TimeLoadingBarWithTip(const Param& param, std::vector<std::string> tips) : TimeLoadingBarWithTip(param, std::move(tips), "loadingbar_tip") {}

    void setTipText(const std::string& text);
    void runTipAction() { tips_.run(); }

protected:
    TimeLoadingBarWithTip(const Param& param, std::vector<std::string> tips, std::string_view layout);

private:
    Label* lab_tip = nullptr;
    TipCycle tips_;
};
