/*
 * Builds four pages of the engine's own widgets from layouts written as JSON, and adds in code
 * what the layout leaves open: a tap counter, coloured runs of text, a slider that drives a label
 * and a bar. Code and layout meet through names: what the layout calls "counter" or "slider" is
 * fetched with get under the same name and its widget type, so the two have to change together.
 * The last page also turns the reading direction of the whole program round and puts it back when
 * it is left.
 */
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/DropDown.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"
#include "engine/widget/Slider.h"
#include "programs/gallery/Page.h"

#include <fmt/format.h>

using namespace engine;

static const Page buttons("buttons", [](Node& area) {
    Node& layout = area.addChild(parseLayout(R"({"children": [
        {"style": "panel.ground"},
        {"kind": "column", "left": 24, "right": 24, "top": 24, "gap": 14, "stretch": true, "children": [
            {"style": "button.call", "text": "Call"},
            {"style": "button.green", "text": "Green"},
            {"style": "button.gold", "text": "Gold"},
            {"style": "button.slate", "text": "Slate"},
            {"style": "button.red", "text": "Red"},
            {"style": "button.green", "text": "Disabled", "enabled": false},
            {"name": "counter", "style": "button.slate", "text": "Tap me"},
            {"kind": "row", "gap": 12, "children": [
                {"style": "button.green.small", "text": "Small", "width": 120},
                {"style": "button.gold.small", "text": "Too long for it", "width": 120},
                {"style": "button.back"}, {"style": "button.close"}, {"style": "button.plus"}]}]}
    ]})"));
    auto& counter = layout.get<Button>("counter");
    // The count lives inside the handler, which is why the lambda is mutable. It is raised before
    // it is formatted, so the first tap shows 1. The button is captured by reference, as the
    // handler is the button's own.
    counter.onTap([&counter, taps = 0]() mutable { counter.setTitle(fmt::format("{} taps", ++taps)); });
});

static const Page texts("texts", [](Node& area) {
    // The labels go from plain styles to the harder cases: wrapping, cutting at one line,
    // shrinking before the cut, and scripts that run from right to left. The label that mixes
    // Chinese, Arabic, Latin and figures has both directions in one line.
    area.addChild(parseLayout(R"({"children": [
        {"style": "panel.ground"},
        {"kind": "column", "left": 24, "right": 24, "top": 24, "gap": 12, "stretch": true, "children": [
            {"style": "label.title", "text": "Title, the quick brown fox"},
            {"style": "label.heading", "text": "Heading with figures 0123456789"},
            {"style": "label", "text": "A text that is longer than one line wraps at the width it is given, and what stands below it makes room."},
            {"style": "label", "text": "A text that is longer than one line may also be cut, and then says so", "lines": 1},
            {"style": "label", "text": "Or its letters shrink a little before that happens to them", "lines": 1, "shrinks": true},
            {"style": "label.outlined", "text": "Outlined, in the middle"},
            {"style": "label", "text": "Underlined", "underline": true},
            {"style": "label", "text": "Struck through", "strike": true, "align": "end"},
            {"style": "label", "size": 40, "color": "#F7E3AE", "color_bottom": "#A87733", "text": "From light to dark"},
            {"style": "label", "text": "مستوى القلعة 12، القوة 842.6k للاعب Arthur"},
            {"style": "label", "text": "قوات السلطان تتقدم نحو البوابة الشرقية بينما يستعد الحراس للدفاع عنها حتى الفجر"},
            {"style": "label", "text": "城堡等级 12，玩家 Arthur 的战斗力为 842.6k。文字在给定的宽度处换行，下面的内容会让出位置。"},
            {"style": "label", "text": "城堡 القلعة Castle 12 / 25"},
            {"name": "runs", "style": "label", "size": 28}]}
    ]})"));
    // A label in the layout has one text, so this one is left empty there and gets its two runs
    // here, each with its own colour.
    area.get<Label>("runs").setText({{"842.6k", Color::hex(0x7FE08A)}, {" / 310,000", Color::hex(0xB8C2B8)}});
});

static const Page forms("forms", [](Node& area) {
    Node& layout = area.addChild(parseLayout(R"({"children": [
        {"style": "panel.ground"},
        {"kind": "column", "left": 40, "right": 40, "top": 40, "gap": 28, "stretch": true, "children": [
            {"style": "edit", "placeholder": "Your name", "max_length": 12},
            {"style": "edit.number", "placeholder": "Digits only"},
            {"style": "edit.secret", "text": "secret"},
            {"style": "edit.lines", "text": "Several lines.\nThe second one."},
            {"style": "check", "text": "Remember me", "checked": true},
            {"name": "slider", "style": "slider", "range": [0, 48000]},
            {"name": "value", "style": "label", "align": "middle"},
            {"name": "bar", "style": "bar.green"},
            {"style": "bar.blue", "percent": 60, "text": "02:14:09"},
            {"name": "menu", "style": "drop_down", "entries": ["Everybody", "My alliance", "Nobody"]}]}
    ]})"));
    auto& slider = layout.get<Slider>("slider");
    // Writes the slider's value into the label and the bar. The bar wants a percentage: the range
    // ends at 48000, so dividing by 480 gives 0 to 100, and 20000 becomes about 41.7. A new range
    // in the layout needs a new divisor here and a new text behind the "of".
    const auto show = [&layout](double value) {
        layout.get<Label>("value").setText(fmt::format("{:.0f} of 48,000", value));
        layout.get<ProgressBar>("bar").setPercent(float(value / 480));
    };
    // Connected before the first value is set, so that this value already goes through show; the
    // other way round, label and bar would have nothing to show until somebody moves the slider.
    // The slider keeps the connection, which ties it to the widget that sends the changes.
    slider.keep(slider.changed().connect(show));
    slider.setValue(20000);
});

static const Page mirrored("mirrored", [](Node& area) {
    // The present direction is read while this lambda is made, before the next line changes it.
    // With the two lines swapped, leaving the page would "restore" right to left, and the other
    // pages would come out mirrored.
    area.whenExited([before = engine::isRightToLeft()] { setRightToLeft(before); });
    // This is a setting of the whole program and not of the area, and it is made before the layout
    // is parsed so that the widgets are built under it.
    setRightToLeft(true);
    area.addChild(parseLayout(R"({"children": [
        {"style": "panel.ground"},
        {"kind": "column", "left": 24, "right": 24, "top": 24, "gap": 14, "stretch": true, "children": [
            {"style": "panel.row", "children": [
                {"style": "button.back", "left": 0, "middle": "y", "scale": 0.7},
                {"style": "label", "text": "مستوى القلعة", "left": 70, "middle": "y"},
                {"style": "label.enough", "text": "12 / 12", "right": 20, "middle": "y"}]},
            {"style": "bar.green", "percent": 30, "text": "30%"},
            {"kind": "row", "gap": 12, "children": [
                {"style": "button.green", "text": "1", "width": 120}, {"style": "button.gold", "text": "2", "width": 120},
                {"style": "button.red", "text": "3", "width": 120}]}]}
    ]})"));
});
