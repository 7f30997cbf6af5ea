#include "app/views/main/PowerChangeParticleNew.h"

#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/NumberTexts.h"
#include "engine/effect/Timeline.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Label.h"

using namespace std::chrono_literals;

namespace {

const ListedScreens powerChange{[](ScreenList& list) {
    list.add<PowerChangeParticle>("PowerChangeParticle", [] { return std::make_unique<PowerChangeParticle>(2000); });
}};

constexpr auto countingTime = 100ms;
constexpr float belowTop = 56;  // where one's power stands anyway; on screens over the title bar
constexpr auto lookFirst = 700ms;  // what has grown is looked at first

Node& addPanel(Node& owner, std::string_view layout)
{
    owner.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& panel = owner.addChild(loadLayout(layout));
    panel.setPlacement({.top = belowTop, .middleX = true});
    panel.setAnchor({0.5f, 0.5f});
    return panel;
}

} // namespace

PowerChangeParticleNew::PowerChangeParticleNew(double before, double now)
{
    Node& panel = addPanel(*this, "zhanli_shengji01");
    Label& power = panel.get<Label>("lab_power");
    const auto show = [&power](std::int64_t value) { power.setText(functionCommon::convertkDecimalStyle(value)); };
    show(static_cast<std::int64_t>(before));
    counting_.start(static_cast<std::int64_t>(before), static_cast<std::int64_t>(now), countingTime, show);
    panel.get<Label>("lab_gain").setText(functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(now - before)));

    panel.setScale(0);
    panel.run(sequence(delay(lookFirst), call([&panel] { playEffect(panel, "Zhanli_Shengji01"); }), eased(ease::backOut, scaleTo(250ms, 1)),
                       delay(1500ms), fadeOut(300ms), call([this] { remove(); })));
}

PowerChangeParticle::PowerChangeParticle(double gain)
{
    Node& panel = addPanel(*this, "power_change");
    panel.get<Label>("lab_addpower").setText(functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(gain)));

    panel.setScale(Vec2{1, 0});
    std::vector<ActionPtr> steps;
    steps.push_back(scaleTo(200ms, Vec2{1, 1}));
    steps.push_back(call([&panel] { playEffect(panel, "zhanlitisheng_KIV2"); }));
    steps.push_back(delay(2s));
    steps.push_back(scaleTo(200ms, Vec2{1, 0}));
    for (int trail = 0; trail < 4; ++trail) {
        steps.push_back(call([this, trail] { startTrail(trail); }));
        steps.push_back(delay(200ms));
    }
    steps.push_back(delay(3800ms));
    steps.push_back(call([this] { remove(); }));
    panel.run(sequence(std::move(steps)));
}

void PowerChangeParticle::startTrail(int number)
{
    const bool isScreenOpen = gNavigationController && gNavigationController->GetLayerLength() > 0;
    const bool isWorldMap = gNavigationController && gNavigationController->mainLayer && gNavigationController->mainLayer->isWorldMap();
    if (isScreenOpen || isWorldMap)
        return;
    static constexpr Vec2 starts[] = {{260, 320}, {280, 310}, {260, 320}, {240, 310}};
    Effect& trail = add<Effect>("Trail");
    const float side = engine::isRightToLeft() ? -1 : 1;  // to where the power stands in the header
    trail.setPosition({width() / 2 + side * (starts[number].x - width() / 4), height() - starts[number].y});
    trail.loop();
    std::vector<ActionPtr> curves;
    for (int i = 0; i < 8; ++i) {
        const Vec2 from = trail.position() + Vec2{-18 * side * static_cast<float>(i), 35.0f * static_cast<float>(i)};
        curves.push_back(bezierTo(300ms, from + Vec2{0, 15}, from + Vec2{-18 * side, 21}, from + Vec2{-18 * side, 35}));
    }
    trail.run(eased(ease::bounceOut, sequence(std::move(curves))));
}
