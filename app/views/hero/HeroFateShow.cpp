#include "app/views/hero/HeroFateShow.h"

#include "app/battleModule/BattleSounds.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/ScreenList.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroFigures.h"
#include "engine/effect/Timeline.h"
#include "engine/node/Action.h"

using namespace std::chrono_literals;

namespace {

const ListedScreens fates{[](ScreenList& list) {
    list.add<HeroFateShow>("HeroFateShow", [] { return std::make_unique<HeroFateShow>(HeroFate::Execution, 10000, [] {}); });
    list.add<HeroFateShow>("HeroReleaseShow", [] { return std::make_unique<HeroFateShow>(HeroFate::Release, 10000, [] {}); });
}};

constexpr float figureScale = 4.5f;

}

HeroFateShow::HeroFateShow(HeroFate fate, int hero, std::function<void()> then)
{
    setName("hero_fate_show");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setTouchable(true);
    auto& ground = add<Image>("white");
    ground.setTint(Color::hex(0x000000, 150));
    ground.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& middle = add<Node>();
    middle.setPlacement({.middleX = true, .middleY = true});

    const bool isExecution = fate == HeroFate::Execution;
    auto& effect = middle.add<Effect>(isExecution ? "jianyu_X" : "yingxiongzhaomu");
    effect.setScale(2);
    effect.setOrder(isExecution ? 1 : -1);
    isExecution ? effect.play() : effect.loop();
    Figure* const figure = functionCommon::showHero3D(middle, {.ObjectID = hero, .pos = {0, -110}, .scale = figureScale});
    const auto end = [this, then = std::move(then)] {
        remove();
        then();
    };
    keep(gViewEvent.addBackSecondEventView(end));
    if (isExecution) {
        functionCommon::playSoundDeffect(cryOf(hero));
        if (figure)
            figure->play("attacked", false, [figure] { figure->play("death", false); });
        run(sequence(delay(2500ms), call(end)));
        return;
    }
    if (figure)
        figure->run(sequence(delay(2s), together(scaleTo(2s, 0.1f), moveTo(2s, {}))));
    run(sequence(delay(4s), call(end)));
}

void showFateOf(int hero, HeroFate fate, std::function<void()> then)
{
    functionCommon::addWidgetToCurWindow(std::make_unique<HeroFateShow>(fate, hero, std::move(then)), SceneOrder::Order_Popup);
}
