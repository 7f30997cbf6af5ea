/*
 * Keeps one count between 0 and most_ in step with a slider, two buttons and a text field. Their
 * input ends in choose(), which clamps and redraws through setCount() and reports a real change;
 * setCount() alone reports none. The limit is asked for by the plus button, the slider and the
 * field, so setMost() and setCount() don't heed it.
 */
#include "app/views/widget/CountChooser.h"

#include "app/util/Keys.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace {

const bool isCountKnown = (addKind<CountChooser>("count"), true);

constexpr double tiny = 1e-6;  // what a count loses on its way through a percentage and back

} // namespace

CountChooser::CountChooser()
{
    setAnchor({0.5f, 0.5f});
    setSize({560, 56});
    Node& layout = addChild(loadLayout("count_chooser"));
    bindNodes(layout, {{"slider", slider}, {"btn_down", btn_down}, {"btn_up", btn_up}, {"edit_count", edit_count}});
    functionCommon::onTapOrHold(*btn_down, [this] { choose(count_ - 1); });
    // The limit may have sunk below the count: with count 5 and limit 3 this gives min(6, 5), so
    // that pressing plus doesn't lower the count.
    functionCommon::onTapOrHold(*btn_up, [this] { choose(std::min(count_ + 1, std::max(count_, limit_ ? limit_() : most_))); });
    keep(slider->moved().connect([this](double percent) { setPercent(percent); }));
    keep(slider->released().connect([this](double) { show(); }));
    useField(*edit_count);
    show();
}

void CountChooser::useField(EditBox& field)
{
    if (edit_count != &field)
        std::exchange(edit_count, &field)->setVisible(false);
    // Editing begins with plain digits, which takeText() can read back.
    keep(edit_count->began().connect([this] { edit_count->setText(std::to_string(count_)); }));
    keep(edit_count->changed().connect([this] {  // whoever presses return has seen the price
        // show() leaves the text alone during editing, so a number above what was granted is
        // replaced here: 80 with a most of 50 turns into 50.
        if (const auto written = takeText(); written && *written > count_)
            edit_count->setText(std::to_string(count_));
    }));
    keep(edit_count->ended().connect([this] { takeText(); }));
}

void CountChooser::setMost(std::int64_t most)
{
    most_ = std::max<std::int64_t>(most, 0);
    // A count above the new most shrinks and is reported: 8 becomes 5 when the most is 5.
    choose(count_);
}

void CountChooser::setCount(std::int64_t count)
{
    count_ = std::clamp<std::int64_t>(count, 0, most_);
    show();
}

void CountChooser::setPercent(double percent)
{
    const std::int64_t wish = countAt(percent);
    const std::int64_t room = limit_ ? std::max<std::int64_t>(limit_(), 0) : most_;
    // With a most of 200, 50 percent wishes for 100; a limit of 60 grants 60, and the slider stays
    // at 30, where show() put it.
    choose(std::min(wish, room));
    if (wish <= room)
        slider->setValue(percent);  // rests below the finger, and finds its place when that is lifted
}

std::int64_t CountChooser::countAt(double percent) const
{
    const double exact = double(most_) * percent / 100;
    switch (rule_) {
    // A count of 1 out of 3 may come back from its percentage a hair below 1, which a bare floor
    // would make 0.
    case CountRule::Down: return std::int64_t(std::floor(exact + tiny));
    // 2.95 gives 29.5 + 0.5, so 30 tenths and 3; 2.94 gives 29 tenths and 2.
    case CountRule::DownOfTenth: return std::int64_t(std::floor(std::floor(exact * 10 + 0.5 + tiny) / 10 + tiny));
    case CountRule::HalfDown: return std::int64_t(std::ceil(exact - 0.5 - tiny));
    case CountRule::HalfUp: return std::int64_t(std::floor(exact + 0.5 + tiny));
    }
    return 0;
}

void CountChooser::choose(std::int64_t count)
{
    const std::int64_t before = count_;
    setCount(count);
    if (count_ != before)
        changed_.dispatch(count_);
}

std::optional<std::int64_t> CountChooser::takeText()
{
    const std::string& text = edit_count->text();
    std::int64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Empty text, 12a, a negative number or one too large for 64 bits is refused, and the count
    // stays.
    const bool isNumber = error == std::errc{} && end == text.data() + text.size() && number >= 0;
    if (isNumber)
        choose(std::min(number, limit_ ? std::max<std::int64_t>(limit_(), 0) : most_));
    show();
    // The number as written, not as cut to the limit, so that the caller can compare it with the
    // count.
    return isNumber ? std::optional{number} : std::nullopt;
}

void CountChooser::show()
{
    slider->setEnabled(most_ > 0);
    slider->setValue(most_ > 0 ? double(count_) / double(most_) * 100 : 0);
    btn_down->setEnabled(count_ > 0);
    btn_up->setEnabled(count_ < most_);
    if (!edit_count->isEditing())
        edit_count->setText(functionCommon::convertkDecimalStyle(count_));
}

std::string CountChooser::shownText() const
{
    return std::to_string(count_) + " of " + std::to_string(most_);
}

void CountChooser::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    attributes.read(
        "rule", rule_,
        {{"down", CountRule::Down}, {"down_of_tenth", CountRule::DownOfTenth}, {"half_down", CountRule::HalfDown}, {"half_up", CountRule::HalfUp}});
    if (bool hasField = true; attributes.read("field", hasField))
        edit_count->setVisible(hasField);
}
