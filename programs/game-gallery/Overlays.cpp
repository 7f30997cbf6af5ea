#include "app/views/login/LoginAnimation.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/overlay/LoadingIndicatorLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "programs/game-gallery/GamePage.h"

using namespace std::chrono_literals;

// They belong to the running scene, so they wait until the page is one.
static Page overlay(std::string name, std::function<void()> show)
{
    return {std::move(name), [show = std::move(show)](Node& area) {
                area.addChild(loadLayout("login_layer"));
                area.whenEntered(show);
            }};
}

static const Page storm(
    "storm",
    [](Node& area) {
        area.addChild(parseLayout(R"({"children": [{"style": "panel.ground"}]})"));
        area.add<LoginAnimation>();
    },
    3.2);
static const Page loading = overlay("loading", [] { LoadingIndicatorLayer::start({.text = "Loading", .loadPercent = 37}); });
static const Page waiting = overlay("waiting", [] { WaitingView::startWaiting(nullptr, 3s); });
// They stay closed until the next page.
static const Page clouds = overlay("clouds", [] { CloudLayer::show(); });
