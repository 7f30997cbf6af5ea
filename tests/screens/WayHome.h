#pragma once

#include "tests/game/TestScreen.h"

#include "app/util/Windows.h"

#include <functional>
#include <set>
#include <string>

// Parts of another screen, which takes them away again: a battle its end, the film its fight, the city what stands over a
// building. A gain in power goes by itself.
inline bool isPart(const std::string& screen)
{
    static const std::set<std::string> parts{
        "ArenaResultWindow",
        "BattleLayerMoviePVP",
        "BattleModuleResultLayer",
        "GuideMovie",
        "HeroBattleLayer",
        "TrialBattleResultLayer",
        "TrialsLoseWindow",
        "TrialsWinWindow",
        "BuildingTitleLayer",
        "UpgradeTitleLayer",
        "UpgradeTitleLayer_build",
        "UpgradeTitleLayer_rebuild",
        "UpgradeTitleLayer_research",
        "PowerChangeParticle"};
    return parts.contains(screen);
}

// Any listed screen or window.
inline engine::NodeRef<> openPage(TestScreen& game, const std::string& name)
{
    engine::NodeRef<> shown;
    if (screenList().isScreen(name)) {
        functionCommon::openListed(name);
        if (engine::Node* const top = gNavigationController->topViewController())
            shown = engine::NodeRef<>(*top);
    } else {
        shown = functionCommon::addWidgetToCurWindow(screenList().make(name));
    }
    game.wait(std::chrono::seconds{1});
    return shown;
}

// The first that a finger would meet and that fits.
inline Node* findControl(const Node& below, const std::function<bool(const Node&)>& fits)
{
    for (const auto& child : below.children()) {
        if (!child->isVisible())
            continue;
        if (child->isTouchable() && fits(*child)) {
            const auto met = engine::input().touchableAt(child->worldBox().middle());
            if (!met.empty() && met.front() == child.get())
                return child.get();
        }
        if (Node* const found = findControl(*child, fits))
            return found;
    }
    return nullptr;
}

inline bool isHome(TestScreen& game)
{
    return game.reachable("btn_items") && gNavigationController->GetLayerLength() == 0;
}

// With the back key. Where it does nothing, the player is asked to choose.
inline bool goHome(TestScreen& game)
{
    const auto back = [&] {
        engine::input().back();
        game.wait(std::chrono::milliseconds{app::currentScene() == "MainScene" ? 200 : 2000});  // some battles have to be watched
    };
    for (int i = 0; i < 30 && !isHome(game); ++i) {
        if (app::currentScene() != "MainScene" && game.reachable("btn_quit"))  // of a battle that pauses
            game.tap("btn_quit");
        back();
    }
    std::set<const Node*> tried;
    while (!isHome(game)) {
        Node* const choice = findControl(engine::screen().root(), [&](const Node& control) { return tried.insert(&control).second; });
        if (!choice)
            break;
        choice->tap();
        game.wait(std::chrono::milliseconds{500});
        back();
    }
    if (!isHome(game)) {
        game.wait(std::chrono::seconds{3});  // what was chosen last is still being shown
        back();
    }
    return isHome(game);
}
