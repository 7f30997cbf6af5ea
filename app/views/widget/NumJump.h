#pragma once

#include "app/views/widget/NumberRun.h"
#include "engine/widget/Label.h"

#include <cstdint>

// A number that doesn't jump when it changes: it counts to the new value.
class CountingLabel : public Label {
public:
    enum class Digits { Plain, Grouped };  // 1000000 or 1,000,000

    void refresh(std::int64_t number);
    std::int64_t number() const { return shown_; }
    void setNumber(std::int64_t number);  // at once
    // How long a run takes, here and in all labels of the class that are made later.
    void setChangeTime(NumberRun::Seconds time);

    void apply(const Attributes& attributes) override;

protected:
    // The pace that all labels of a class share. Small changes always run at the class's own time.
    struct Pace {
        NumberRun::Seconds large = NumberRun::usualTime;
        NumberRun::Seconds small = NumberRun::usualTime;
    };
    CountingLabel(std::int64_t number, Digits digits, Pace& pace);
    void onCleanup() override { run_.stop(); }

private:
    void show(std::int64_t number);

    Pace& pace_;
    NumberRun::Seconds time_;
    NumberRun run_;
    std::int64_t shown_ = 0;
    Digits digits_;
};

// Power and gold, in the letters of titles. In a layout: "kind": "number".
class NumJump final : public CountingLabel {
public:
    explicit NumJump(std::int64_t number = 0, Digits digits = Digits::Grouped);

private:
    static Pace pace_;
};

// The same in plain letters: values that rise after a success.
class NumJumpUpgrade final : public CountingLabel {
public:
    explicit NumJumpUpgrade(std::int64_t number = 0, Digits digits = Digits::Plain);

private:
    static Pace pace_;
};

// Digits on wheels that roll to their places once.
class NumScrollView final : public Node {
public:
    void refreshView(std::int64_t number);
};
