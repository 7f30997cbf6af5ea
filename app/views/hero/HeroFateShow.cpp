/*
 * Plays a hero's fate as a layer over the whole screen: a dimming sheet, a band showing the place,
 * an effect and the hero's figure. The constructor builds all of it and then starts a timer; the
 * timer and gViewEvent get the same ending, which removes the layer and calls the caller's
 * function. Execution has its own effect, sound and actions, while Release and Revival differ just
 * in the place. showFateOf puts such a layer over the current window.
 */
#include "app/views/hero/HeroFateShow.h"

#include "app/battleModule/BattleSounds.h"
#include "app/component/gViewEvent.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/ScreenList.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/widget/Place.h"
#include "engine/effect/Effect.h"
#include "engine/node/Action.h"
#include "engine/widget/ClipNode.h"
#include "engine/widget/ColorLayer.h"

#include <string>

using namespace std::chrono_literals;

namespace {

const ListedScreens fates{[](ScreenList& list) {
    list.add<HeroFateShow>("HeroFateShow", [] { return std::make_unique<HeroFateShow>(HeroFate::Execution, 10000, [] {}); });
    list.add<HeroFateShow>("HeroReleaseShow", [] { return std::make_unique<HeroFateShow>(HeroFate::Release, 10000, [] {}); });
}};

constexpr float figureScale = 2.2f;
constexpr float heightOfYard = 430;
constexpr Color brass = Color::hex(0xB98A3E);

// A band across the screen, in which one sees where it happens.
Node& showYard(Node& show, std::string_view place)
{
    constexpr float line = 2;
    auto& band = show.add<ClipNode>();
    band.setHeight(heightOfYard);
    band.setPlacement({.left = 0, .right = 0, .middleY = true});
    auto& yard = band.add<Place>();
    yard.setGround(place);
    yard.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    for (const float side : {-1, 1}) {
        auto& edge = show.add<ColorLayer>(brass);
        edge.setHeight(line);
        edge.setPlacement({.left = 0, .right = 0, .top = side * (heightOfYard + line) / 2, .middleY = true});
    }
    return band;
}

}

HeroFateShow::HeroFateShow(HeroFate fate, int hero, std::function<void()> then)
{
    setName("hero_fate_show");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setTouchable(true);
    auto& ground = add<Image>("white");
    ground.setTint(Color::hex(0x000000, 150));
    ground.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& yard = showYard(*this, "place_" + std::to_string(fate == HeroFate::Revival ? Build_Cate::Build_HeroCemetery : Build_Cate::Build_Prison));
    // The positions of effect and figure count from the centre of the band, whatever the width of
    // the screen.
    Node& middle = yard.add<Node>();
    middle.setPlacement({.middleX = true, .middleY = true});

    const bool isExecution = fate == HeroFate::Execution;
    auto& effect = middle.add<Effect>(isExecution ? "jianyu_X" : "yingxiongzhaomu");
    effect.setScale(isExecution ? 1.6f : 1.3f);
    effect.setOpacity(isExecution ? 1 : 0.5f);
    // The blow of an execution is drawn in front of the figure, the glow of the other fates behind
    // it.
    effect.setOrder(isExecution ? 1 : -1);
    if (isExecution)
        effect.play();
    else
        effect.loop();
    Figure* const figure = functionCommon::showHero3D(middle, {.ObjectID = hero, .pos = {0, -70}, .scale = figureScale});
    const auto end = [this, then = std::move(then)] {
        remove();
        then();
    };
    keep(gViewEvent.addBackSecondEventView(end));
    if (isExecution) {
        functionCommon::playSoundDeffect(cryOf(hero));
        // A hero without a figure gives null here. Effect, sound and timer go on without him, so
        // the ending still comes.
        if (figure)
            figure->playOnce("attacked", [figure] { figure->playOnce("death"); });
        run(sequence(delay(2500ms), call(end)));
        return;
    }
    // He stands for 2 s, then shrinks from 2.2 to 0.1 while moving to the centre for another 2 s.
    // That fills the 4 s of the timer below; change them together.
    if (figure)
        figure->run(sequence(delay(2s), together(scaleTo(2s, 0.1f), moveTo(2s, {}))));
    run(sequence(delay(4s), call(end)));
}

void showFateOf(int hero, HeroFate fate, std::function<void()> then)
{
    functionCommon::addWidgetToCurWindow(std::make_unique<HeroFateShow>(fate, hero, std::move(then)), SceneOrder::Order_Popup);
}
