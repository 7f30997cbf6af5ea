/*
 * Shows numbers in motion: CountingLabel rewrites its text at each step of a NumberRun, and
 * NumScrollView slides columns of digits. A refresh starts from the number on show, so a change
 * during a run goes on from there, while setNumber ends the run and jumps.
 */
#include "app/views/widget/NumJump.h"

#include "app/util/NumberTexts.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/ClipNode.h"

#include <cstdlib>

using namespace std::chrono_literals;

namespace {

const bool isNumberKnown = (addKind<NumJump>("number"), true);

constexpr std::int64_t smallChange = 50;
constexpr std::int64_t tooLongToRead = 100'000'000;  // whole; its place is a small one, too

} // namespace

CountingLabel::Pace NumJump::pace_;
CountingLabel::Pace NumJumpUpgrade::pace_;

CountingLabel::CountingLabel(std::int64_t number, Digits digits, Pace& pace) : pace_(pace), time_(pace.large), digits_(digits)
{
    setNumber(number);
}

void CountingLabel::setNumber(std::int64_t number)
{
    // A step that still waits would otherwise overwrite the number a moment later.
    run_.stop();
    show(number);
}

void CountingLabel::show(std::int64_t number)
{
    shown_ = number;
    // The limit ignores the sign: 99,999,999 and -99,999,999 go to convertkDecimalStyle,
    // 100,000,000 goes to convertNumberWithUnit.
    setText(digits_ == Digits::Plain           ? std::to_string(number)
            : std::abs(number) < tooLongToRead ? functionCommon::convertkDecimalStyle(number)
                                               : functionCommon::convertNumberWithUnit(double(number)));
}

void CountingLabel::refresh(std::int64_t number)
{
    if (number == shown_) {
        // The target is already on show, so a run towards another value has to end here.
        run_.stop();
        return;
    }
    // From 100 to 150 is a small change, from 100 to 151 is not.
    if (std::abs(number - shown_) <= smallChange)
        time_ = pace_.small;
    run_.start(shown_, number, time_, [this](std::int64_t value) { show(value); });
}

void CountingLabel::setChangeTime(NumberRun::Seconds time)
{
    pace_ = {time, time};
    time_ = time;
}

void CountingLabel::apply(const Attributes& attributes)
{
    Label::apply(attributes);
    // Read before the value, because setNumber writes the text in these digits.
    if (bool grouped = true; attributes.read("grouped", grouped))
        digits_ = grouped ? Digits::Grouped : Digits::Plain;
    if (int number = 0; attributes.read("value", number))
        setNumber(number);
}

NumJump::NumJump(std::int64_t number, Digits digits) : CountingLabel(number, digits, pace_)
{
    applyStyle(*this, "label.power");
}

NumJumpUpgrade::NumJumpUpgrade(std::int64_t number, Digits digits) : CountingLabel(number, digits, pace_)
{
    setFontSize(24);
}

void NumScrollView::refreshView(std::int64_t number)
{
    removeChildren();
    ClipNode& window = add<ClipNode>();
    Size digit;
    float x = 0;
    for (const char letter : std::to_string(number)) {
        Node& wheel = window.add<Node>();
        for (int value = 0; value < 10; ++value) {
            Label& label = wheel.add<Label>(std::to_string(value));
            applyStyle(label, "label.power");
            // Keeps the greatest width so far, so the next wheel stands clear of the widest digit.
            digit = {std::max(digit.width, label.width()), label.height()};
            label.placeAt({0, float(value) * digit.height});
        }
        wheel.setPosition({x, 0});
        // Digit 7 stands seven heights up, so its wheel moves down by seven: with a height of 30,
        // to -210. A 0 stays where it is.
        wheel.run(moveTo(5s, {x, -float(letter - '0') * digit.height}));
        x += digit.width;
    }
    // The window is one digit high, which lets the clip hide the rest of each wheel.
    window.setSize({x, digit.height});
    setSize(window.size());
}
