#pragma once

#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/widget/NumberRun.h"

#include <cstdint>

// The bars of achievements.
class LoadingNewBarBase final : public LoadingBarBase {
public:
    LoadingNewBarBase() : LoadingBarBase({}, "time_loading") { removeLightEffect(); }
};
class TimeNewLoadingBarBase final : public TimeLoadingBarBase {
public:
    explicit TimeNewLoadingBarBase(const Param& param) : TimeLoadingBarBase(param, "time_loading") { removeLightEffect(); }
};

// How much of a field has been carried off. The amount counts up to each new value.
class LoadingBarGather final : public LoadingBarBase {
public:
    explicit LoadingBarGather(const Param& param) : LoadingBarBase(param) { removeLightEffect(); }

    void addNewLabel(std::int64_t most);  // "Carried 1,234 / 50,000", from now on
    void startJumpCurLab(std::int64_t amount);

    std::int64_t oldCurNum = 0;  // where the next run begins

protected:
    void onCleanup() override;

private:
    void showAmount();

    std::int64_t most_ = 0;
    NumberRun run_;
};
