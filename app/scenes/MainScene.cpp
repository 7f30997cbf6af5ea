#include "app/component/Guide.h"
#include "app/component/Screens.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/views/login/ExitQuestion.h"
#include "engine/node/Input.h"
#include "engine/node/Play.h"
#include "engine/widget/EditBox.h"

namespace {

// The city, the world map, and every screen over them.
class MainScene final : public Node {
public:
    MainScene()
    {
        screens().stopLoading();
        setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        functionCommon::addTouchEffect(*this);
        addChild(app::makeSceneLayer("MainScene"));
        functionCommon::playMusicOfView();
        global.gameStatus = gameStatusEnum::Home;
        keep(input().rightClicks().connect(closeByMouse));
        keep(input().onBack([this] {
            goBack();
            return true;
        }));
    }

private:
    // Only what has a button for it: neither a lesson nor the map ends by a stray click.
    static void closeByMouse(Vec2 point)
    {
        if (const auto met = input().touchableAt(point); !met.empty() && dynamic_cast<const EditBox*>(met.front()))
            return;  // he wants to paste, as elsewhere
        const engine::Play play{screen()};
        for (const std::string_view name : {"btn_top_close", "btn_return"})
            if (Node* const button = play.reachable(name))
                return input().tapByKey(*button);
        gViewEvent.dispatchEvent(event_close_reconstructionlayer{});
    }

    // The newest window first, then the newest screen. Only from the city itself it leads out.
    void goBack()
    {
        const auto& player = playerMgr();
        if (player.getBackKeyTag())
            return;
        if (gViewEvent.dispatchSecondLastEvent())
            return;
        const bool isInCity =
            (!gNavigationController || gNavigationController->GetLayerLength() == 0) && player.getMainCityViewType() != MainCityViewType::kViewMap;
        if (!gViewEvent.dispatchLastEvent() && isInCity && !guide().skipLesson())
            askToExit();
    }
};

const app::SceneKind mainScene{"MainScene", [] { return std::make_unique<MainScene>(); }};

const app::SceneKind movieScene("MovieScene", [] {
    screens().stopLoading();
    auto layer = app::makeSceneLayer("MovieScene");
    global.gameStatus = gameStatusEnum::Home;
    return layer;
});

} // namespace
