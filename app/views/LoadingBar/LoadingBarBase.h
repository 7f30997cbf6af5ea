#pragma once

#include "engine/base/Signal.h"
#include "engine/using.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <chrono>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// A bar with a text on it. It is as large as its layout unless it is given a size or a placement. Whoever shows something
// that changes by itself starts the bar's timer and refreshes the bar from its listener.
class LoadingBarBase : public Node {
public:
    enum class LBType { rectangle, round_edge };  // what is built, and what marches or is learnt
    struct Param {
        std::string text{};
        Size size{};
        LBType lbType = LBType::rectangle;
    };
    LoadingBarBase();
    explicit LoadingBarBase(const Param& param);

    void setLBPercent(double percent);  // a negative one counts as its magnitude
    void setLBText(const std::string& text);
    void refreshView(double percent, const std::string& text);
    void setLBSize(Size size) { setSize(size); }
    void setLBTexture(std::string_view fill, std::string_view trough = "trough");
    void removeLightEffect();  // that glitters where the fill ends

    void addLBUpdateEventListener(std::function<void(double percent)> listener) { updated_ = std::move(listener); }
    void setScheduleTime(std::chrono::duration<double> time);  // between two calls; a second at first
    void startTimer();
    void stopTimer() { timer_.end(); }

    ProgressBar* progressbar = nullptr;
    Label* lab_countdown = nullptr;

protected:
    LoadingBarBase(const Param& param, std::string_view layout);

    virtual void timeQueueUpdate();
    void onCleanup() override { stopTimer(); }

private:
    Node* light_ = nullptr;
    std::function<void(double)> updated_;
    std::chrono::duration<double> scheduleTime_{1};
    Listener timer_;
};

// With a layout of the caller's choice.
class LoadingBarCommon final : public LoadingBarBase {
public:
    explicit LoadingBarCommon(std::string_view layout = "loadingbar_hero_exp") : LoadingBarBase({}, layout) {}
    void setLBScaleX(float scale);  // of the width that it was made with

private:
    float firstWidth_ = 0;
};

class LoadingBarVip final : public LoadingBarBase {
public:
    LoadingBarVip() : LoadingBarBase({}, "loadingbar_vip") { removeLightEffect(); }
};

// Texts that take turns on one label.
class TipCycle {
public:
    void show(Label& label, std::vector<std::string> tips);  // the first one
    void run();  // from now on each for four seconds

private:
    void showNext();

    Label* label_ = nullptr;
    std::vector<std::string> tips_;
    std::size_t next_ = 0;
};

class LoadingBarWithTip final : public LoadingBarBase {
public:
    LoadingBarWithTip(const Param& param, std::vector<std::string> tips);

    void setTipText(const std::string& text);
    void runTipAction() { tips_.run(); }

private:
    Label* lab_tip = nullptr;
    TipCycle tips_;
};
