/*
 * Carries out what the game asks of Screens by passing it to windows, toasts, overlays, scenes,
 * textures and sounds. Most methods only hand the call on. What lasts between calls is the toast
 * control and bell_, the wait for a sound that has to be heard in the main scene.
 */
#include "app/scenes/GameScreens.h"

#include "app/constant/DrawingOrder.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/resmgr/ResLoadMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/login/SelectRoleWindow.h"
#include "app/views/login/SimpleServerTipWindow.h"
#include "app/views/main/PhoneServices.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/overlay/LoadingIndicatorLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/base/Scheduler.h"

#include <chrono>
#include <vector>

namespace {

// The handle that showTip gives its caller. The window may be gone before the handle is, so it
// holds a NodeRef and tests it each time; closing a window that is gone does nothing.
class ShownNode final : public Screens::ShownTip {
public:
    explicit ShownNode(Node& node) : node_(node) {}
    bool isShown() const override { return node_ && node_->isAlive(); }
    void close() override
    {
        if (isShown())
            node_->remove();
    }

private:
    NodeRef<> node_;
};

// closesItself is asked first: a tip that sets both it and `asks` becomes a SimpleServerTipWindow,
// which gets the content alone and no callbacks.
NodePtr<> makeWindow(const TipWindow& tip)
{
    if (tip.closesItself)
        return std::make_unique<SimpleServerTipWindow>(tip.content);
    if (!tip.asks)
        return std::make_unique<SimpleTipWindow>(tip);
    // The left button gets the tip's callback, the right one its refusal.
    return std::make_unique<SimpleWindow>(
        SimpleWindow::Param{.title = tip.title, .content = tip.content, .lBtnCallback = tip.callback, .rBtnCallback = tip.refused});
}

} // namespace

std::shared_ptr<Screens::ShownTip> GameScreens::showTip(const TipWindow& tip)
{
    return std::make_shared<ShownNode>(functionCommon::addWidgetToCurWindow(makeWindow(tip), tip.order));
}

void GameScreens::showToast(const Toast& toast)
{
    if (toast.type == InfoType::Achievement)
        functionCommon::sendWappierInAppAction("ACHIEVEMENT");
    toasts_.setPopInfo(toast);
}

void GameScreens::startLoading(const std::string& text, std::optional<int> percent)
{
    LoadingIndicatorLayer::start({.text = text, .loadPercent = percent});
}

void GameScreens::stopLoading()
{
    LoadingIndicatorLayer::stop();
}

void GameScreens::startWaiting()
{
    WaitingView::startWaiting();
}

void GameScreens::showClouds()
{
    CloudLayer::show();
}

void GameScreens::hideClouds()
{
    CloudLayer::hide();
}

void GameScreens::enterScene(const std::string& name)
{
    app::enterScene(name);
}

void GameScreens::popToRootViewController()
{
    // There may be no controller yet, or no longer; then there is nothing to pop.
    if (gNavigationController)
        gNavigationController->popToRootViewControllerAnimated();
}

// Windows stand before all screens, and some of them lead here: they would hide it.
void GameScreens::openRecharge()
{
    // The windows are collected first and closed afterwards, since closing may change the very
    // children that are being walked. Those that can't be closed stay.
    std::vector<NodeRef<WindowBase>> windows;
    for (const NodePtr<>& child : functionCommon::currentWindowLayer().children())
        if (auto* const window = dynamic_cast<WindowBase*>(child.get()); window && window->canClose())
            windows.emplace_back(*window);
    // Closing one window may take another along, so each reference is tested again.
    for (const NodeRef<WindowBase>& window : windows)
        if (window)
            window->closeWindow();
    functionCommon::openListed("FirstPayLayer");
}

void GameScreens::chooseRole(const NCLogin::LoginPB& reply, std::function<void(const NCLogin::LoginRolePB&)> chosen)
{
    stopLoading();
    functionCommon::addWidgetToCurWindow(std::make_unique<SelectRoleWindow>(reply, std::move(chosen)), SceneOrder::Order_Waiting);
}

// All groups go into one call, because a second setTexture would take the place of the first.
// Language has no pictures of its own, so progress counts three: icons, city-ground and city.
void GameScreens::loadStartTextures(std::function<void()> done, Progress progress)
{
    resLoadMgr().setTexture({TextureGroup::language, TextureGroup::main, TextureGroup::general}, std::move(done), std::move(progress));
}

// Drops whatever load is under way, also one that loadStartTextures didn't begin.
void GameScreens::stopLoadingTextures()
{
    resLoadMgr().Refresh();
}

void GameScreens::playSound(std::string_view key)
{
    // Everything but TimeOver plays at once, and so does TimeOver in the main scene.
    if (key != Sound::TimeOver || app::currentScene() == "MainScene")
        return functionCommon::playSoundDeffect(key);
    // The bell waits for whoever is in a battle: it may ring for the quest to win it.
    bell_ = engine::scheduler().every(std::chrono::seconds{1}, [this] {
        // Looked at once a second, so the bell rings up to about a second after the return.
        if (app::currentScene() != "MainScene")
            return;
        functionCommon::playSoundDeffect(Sound::TimeOver);
        // Without this it would ring again every second.
        bell_.end();
    });
}
