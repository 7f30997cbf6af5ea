/*
 * Offers the city as a scene of its own, registered under the name "MainScene". The layer is both
 * the city's host and the parent given to the navigation controller, so the city's requests for
 * screens arrive here and are passed on.
 */
#include "app/util/Scenes.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/views/city/MainCityLayer.h"

namespace {

// The main screen with nothing but the city, until its bars are there.
class CityOnlyLayer final : public Node, public CityHost {
public:
    CityOnlyLayer()
    {
        setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        Node& place = add<Node>();
        place.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 152});
        place.add<MainCityLayer>(*this);
        UINavigationController::start();
        gNavigationController->refreshParent(*this);
        gNavigationController->refreshView();
    }

    void initNavigationController(std::string_view screen) override { functionCommon::openListed(screen); }
    void initNavigationController(std::unique_ptr<UIViewController> screen) override
    {
        // Back to the root first, so a new screen replaces those that are open instead of lying on
        // them.
        gNavigationController->popToRootViewControllerAnimated();
        gNavigationController->pushViewController(std::move(screen));
    }
};

const app::SceneLayer city{"MainScene", [] { return std::make_unique<CityOnlyLayer>(); }};

}
