#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Slider.h"

#include <cstdint>
#include <functional>

// Rounding of a slider's place to a whole number.
enum class CountRule : std::uint8_t {
    Down,         // 2.9 is 2
    DownOfTenth,  // 2.9 is 2, but 2.95 is 3
    HalfDown,     // 2.5 is 2, 2.6 is 3
    HalfUp,       // 2.5 is 3
};

// A count to choose: a slider, a button for one less and one more, and a field to write the number in. Where there is no
// room for that beside them, it may stand elsewhere: useField.
//
//     {"name": "count", "kind": "count", "left": 16, "right": 16, "top": 300, "rule": "half_up"}      "field": false without it
//
//     count->setMost(atHome);
//     count->setLimit([this] { return room(); });  // what the other rows leave for this one; asked at every change
//     keep(count->changed().connect([this](std::int64_t chosen) { refresh(); }));
class CountChooser final : public Node {
public:
    CountChooser();

    void setRule(CountRule rule) { rule_ = rule; }
    void setMost(std::int64_t most);    // how many there are
    void setLimit(std::function<std::int64_t()> limit) { limit_ = std::move(limit); }
    void setCount(std::int64_t count);  // tells nobody
    void setPercent(double percent);    // as if the slider had been moved there
    void useField(EditBox& field);      // in place of its own
    std::int64_t count() const { return count_; }
    std::int64_t most() const { return most_; }

    Signal<std::int64_t>& changed() { return changed_; }  // once for each new count

    std::string_view kind() const override { return "count"; }
    std::string shownText() const override;
    void apply(const Attributes& attributes) override;

private:
    std::int64_t countAt(double percent) const;
    void choose(std::int64_t count);
    void show();
    std::optional<std::int64_t> takeText();  // the number that stands in the field

    CountRule rule_ = CountRule::Down;
    std::int64_t most_ = 0;
    std::int64_t count_ = 0;
    std::function<std::int64_t()> limit_;
    Signal<std::int64_t> changed_;
    Slider* slider = nullptr;
    Button* btn_down = nullptr;
    Button* btn_up = nullptr;
    EditBox* edit_count = nullptr;
};
