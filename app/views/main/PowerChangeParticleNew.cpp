/*
 * Builds two short celebrations from layouts and lets each run on one sequence of actions that
 * ends by removing the node. Both put their panel into a room of fixed size, so scaling doesn't
 * shift it. Where the player is matters to both: the first moves its panel when the city is
 * covered or uncovered, the second starts its trails only over the open city.
 */
#include "app/views/main/PowerChangeParticleNew.h"

#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/NumberTexts.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Label.h"

using namespace std::chrono_literals;

namespace {

// Opened by name, there is no caller to pass a gain, so it shows a fixed 2000.
const ListedScreens powerChange{[](ScreenList& list) {
    list.add<PowerChangeParticle>("PowerChangeParticle", [] { return std::make_unique<PowerChangeParticle>(2000); });
}};

constexpr auto countingTime = 100ms;
constexpr auto lookFirst = 700ms;  // what has grown is looked at first

// It grows from its middle, so what is placed is the room that it will take.
Node& addPanel(Node& owner, std::string_view layout, const Placement& place)
{
    // The owner fills its parent, so the room's margins count from the edges of the screen.
    owner.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& room = owner.add<Node>();
    // The frame handler of PowerChangeParticleNew finds the room by this name.
    room.setName("room");
    Node& panel = room.addChild(loadLayout(layout));
    room.setSize(panel.size());
    room.setPlacement(place);
    panel.setAnchor({0.5f, 0.5f});
    panel.setPlacement({.middleX = true, .middleY = true});
    return panel;
}

bool isInCity()
{
    // During the change of scenes there may be no controller or main layer; that counts as not in
    // the city.
    return gNavigationController && gNavigationController->GetLayerLength() == 0 && gNavigationController->mainLayer &&
           !gNavigationController->mainLayer->isWorldMap();
}

// In the city it lies over one's power, which stands there anyway; elsewhere over the ornament below a page's name.
Placement placeOfPower(bool isInCity)
{
    return isInCity ? Placement{.left = 100, .top = 59} : Placement{.top = 66, .middleX = true};
}

} // namespace

PowerChangeParticleNew::PowerChangeParticleNew(double before, double now)
{
    Node& panel = addPanel(*this, "zhanli_shengji01", placeOfPower(isInCity()));
    // Pages open and close while it stands.
    keep(scheduler().eachFrame([this, wasInCity = isInCity()](Duration) mutable {
        // The exchange remembers the last answer, so the room is placed anew only in the frame in
        // which it changes.
        if (const bool isNow = isInCity(); std::exchange(wasInCity, isNow) != isNow)
            get("room").setPlacement(placeOfPower(isNow));
    }));
    Label& power = panel.get<Label>("lab_power");
    const auto show = [&power](std::int64_t value) { power.setText(functionCommon::convertkDecimalStyle(value)); };
    show(static_cast<std::int64_t>(before));
    // Counts in whole numbers, since the formatter is given integers.
    counting_.start(static_cast<std::int64_t>(before), static_cast<std::int64_t>(now), countingTime, show);
    panel.get<Label>("lab_gain").setText(functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(now - before)));

    panel.setScale(0);
    // All steps together take 700 + 250 + 1500 + 300 = 2750 ms, then the node removes itself.
    panel.run(sequence(delay(lookFirst), call([&panel] { playEffect(panel, "Zhanli_Shengji01"); }), eased(ease::backOut, scaleTo(250ms, 1)),
                       delay(1500ms), fadeOut(300ms), call([this] { remove(); })));
}

PowerChangeParticle::PowerChangeParticle(double gain)
{
    Node& panel = addPanel(*this, "power_change", {.top = 16, .middleX = true});
    panel.get<Label>("lab_addpower").setText(functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(gain)));

    // Only the height starts at zero, so the panel unfolds and later folds up again at full width.
    panel.setScale(Vec2{1, 0});
    std::vector<ActionPtr> steps;
    steps.push_back(scaleTo(200ms, Vec2{1, 1}));
    steps.push_back(call([&panel] { playEffect(panel, "zhanlitisheng_KIV2"); }));
    steps.push_back(delay(2s));
    steps.push_back(scaleTo(200ms, Vec2{1, 0}));
    // The panel is folded after 2400 ms, and the trails start then, 200 ms apart: at 2400, 2600,
    // 2800 and 3000 ms.
    for (int trail = 0; trail < 4; ++trail) {
        steps.push_back(call([this, trail] { startTrail(trail); }));
        steps.push_back(delay(200ms));
    }
    // The trails are children of this node and would vanish with it, so it stays until 7000 ms in
    // all.
    steps.push_back(delay(3800ms));
    steps.push_back(call([this] { remove(); }));
    panel.run(sequence(std::move(steps)));
}

void PowerChangeParticle::startTrail(int number)
{
    // Asked for each trail anew, as a page may have opened since the last one.
    if (!isInCity())
        return;
    static constexpr Vec2 starts[] = {{260, 320}, {280, 310}, {260, 320}, {240, 310}};
    Effect& trail = add<Effect>("Trail");
    const float side = engine::isRightToLeft() ? -1 : 1;  // to where the power stands in the header
    // Mirrored about the middle for right-to-left: at a width of 640 a start of 260 lies at 420,
    // or at 220 when mirrored.
    trail.setPosition({width() / 2 + side * (starts[number].x - width() / 4), height() - starts[number].y});
    trail.loop();
    std::vector<ActionPtr> curves;
    for (int i = 0; i < 8; ++i) {
        // Each curve begins where the one before ended, so eight of them join into one path that
        // goes 144 sideways and 280 up.
        const Vec2 from = trail.position() + Vec2{-18 * side * static_cast<float>(i), 35.0f * static_cast<float>(i)};
        curves.push_back(bezierTo(300ms, from + Vec2{0, 15}, from + Vec2{-18 * side, 21}, from + Vec2{-18 * side, 35}));
    }
    trail.run(eased(ease::bounceOut, sequence(std::move(curves))));
}
