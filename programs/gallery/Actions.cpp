/*
 * Two gallery pages, one for actions on nodes and one for clips, colour layers and a radial
 * progress bar. Each is a static Page whose constructor enters it into the list of pages, while
 * its function runs later, when the page is shown. The actions repeat forever, so they are built
 * to end where they began.
 */
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/ClipNode.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"
#include "programs/gallery/Page.h"

using namespace engine;
using namespace std::chrono_literals;

static const Page actions("actions", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    float top = 20;
    // Adds one lane, a label on the left and a badge that repeats the action. Labels are placed
    // from the top edge but positions count upwards, hence 1000 - top: the first lane has top 20
    // and its badge at y 950, the second top 82 and y 888.
    const auto lane = [&](const char* name, ActionPtr action) {
        auto& label = area.add<Label>(name, 20.f);
        label.setPlacement({.left = 20, .top = top + 20});
        auto& thing = area.add<Image>("badge");
        thing.setPosition({260, 1000 - top - 30});
        thing.run(forever(std::move(action)));
        top += 62;
    };
    // There and back by the same 300, so that repeating it doesn't carry the badge away.
    const auto there = [](Easing easing) {
        return sequence(eased(easing, moveBy(1s, {300, 0})), delay(300ms), eased(easing, moveBy(1s, {-300, 0})), delay(300ms));
    };
    lane("move", there(nullptr));
    lane("ease out", there(ease::out));
    lane("exponential", there(ease::exponentialOut));
    lane("back", there(ease::backOut));
    lane("bounce", there(ease::bounceOut));
    lane("elastic", there(ease::elasticOut));
    // The move of no duration puts the badge back at its start; without it each round would begin
    // 300 further right.
    lane("jump", sequence(jumpBy(1200ms, {300, 0}, 30, 4), moveBy(0s, {-300, 0})));
    // The points are in the area, not relative to the badge. The curve ends at x 560, and 300 back
    // is 260, the x at which each lane starts.
    lane("Bezier", sequence(bezierTo(2s, {360, 900}, {460, 100}, {560, 500}), moveBy(0s, {-300, 0})));
    lane("rotate", rotateBy(2s, 360));
    lane("scale", sequence(scaleTo(400ms, {1.8f, 0.8f}), scaleTo(400ms, 1)));
    lane("fade", sequence(fadeOut(700ms), fadeIn(700ms)));
    lane("tint", sequence(tintTo(700ms, Color::hex(0x4DBE5C)), tintTo(700ms, Color{})));
    lane("blink", blink(2s, 4));
});

static const Page shapes("clips and colours", [](Node& area) {
    area.add<ColorLayer>(Color::hex(0x25393E)).setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    auto& shade = area.add<ColorLayer>();
    shade.setColors(Color::hex(0x2F6A5E), Color::hex(0x2F6A5E, 0));
    shade.setPlacement({.left = 0, .right = 0, .top = 0});
    shade.setHeight(200);
    float y = 820;
    for (Clip::Shape shape : {Clip::Shape::Rectangle, Clip::Shape::Circle, Clip::Shape::Picture}) {
        auto& clip = area.add<ClipNode>(shape);
        if (shape == Clip::Shape::Picture)
            clip.setPicture("badge");
        clip.setSize({200, 200});
        clip.placeAt({220, y - 100});
        auto& picture = clip.add<Image>("vellum");
        // Wider than the clip, 300 against 200, so its ends are cut off as it turns about the
        // clip's middle.
        picture.setSize({300, 120});
        picture.setPosition({100, 100});
        picture.run(forever(rotateBy(6s, 360)));
        y -= 280;
    }
    auto& dial = area.add<ProgressBar>("", "fx_ring");
    dial.setRadial(true);
    dial.setSize({160, 160});
    dial.setPosition({520, 820});
    // The dial runs the action that refers to it, so the reference needs no other owner. The part
    // goes from 0 to 1 and the bar wants percent.
    dial.run(forever(eachPart(1s, [&dial](float part) { dial.setPercent(part * 100); })));
});
