#include "app/controllers/base/UINavigationController.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/DrawingOrder.h"
#include "app/controllers/base/TopLayer.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "engine/node/Pace.h"
#include "engine/node/Screen.h"

#include <stdexcept>

namespace {

constexpr int screenOrder = 2;
constexpr int barOrder = 99;

// The stack while no main screen shows it.
NodePtr<> resting;

}

void UINavigationController::start()
{
    if (gNavigationController)
        return;
    auto stack = std::make_unique<UINavigationController>();
    gNavigationController = stack.get();
    resting = std::move(stack);
}

void UINavigationController::end()
{
    if (!gNavigationController)
        return;
    gNavigationController->popToRootViewControllerAnimated();
    gNavigationController->detachFromScene();
    resting.reset();
    gNavigationController = nullptr;
}

UINavigationController::UINavigationController()
{
    setName("navigation");
    setSize(screen().size());
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setTouchable(true);
    buildBar();
}

void UINavigationController::buildBar()
{
    if (navigationBar)
        navigationBar->remove();
    navigationBar = &addChild(std::make_unique<TopLayer>(*this), barOrder);
    barLanguage_ = locale();
}

UINavigationController::~UINavigationController()
{
    if (gNavigationController == this)
        gNavigationController = nullptr;
}

void UINavigationController::push(NodePtr<UIViewController> screen, bool isRoot, std::string key)
{
    if (!screen)
        throw std::invalid_argument("viewController must not be nil");
    if (isRoot)
        popToRootViewControllerAnimated();
    functionCommon::cleanWindow();
    gViewEvent.dispatchEvent(event_close_reconstructionlayer{});  // else the back key closes it first, unseen

    UIViewController& pushed = *screen;
    engine::wakeUp();
    pushed.parentViewController = topViewController();
    pushed.navigationController = this;
    if (!entries_.empty())
        cover(entries_.back());
    if (key.empty())
        key = "keys" + std::to_string(entries_.size());
    entries_.push_back({&pushed, std::move(screen), std::move(key)});
    showTopInBar();

    try {
        pushed.viewDidLoad();
        if (topViewController() == &pushed)
            showTopInBar();
    } catch (...) {
        // A screen that can't be built leaves the player on the one where he was.
        if (std::erase_if(entries_, [&](const Entry& entry) { return entry.screen == &pushed; })) {
            uncoverTop(screenOrder);
        }
        refreshView();
        throw;
    }
    // Meanwhile it may have closed itself or opened the next one.
    if (topViewController() == &pushed)
        uncoverTop(screenOrder);
    refreshView();
    functionCommon::playSoundDeffect(Sound::OPEN_PAGE);
}

void UINavigationController::cover(Entry& entry)
{
    if (!entry.covered)
        entry.covered = NodePtr<UIViewController>(static_cast<UIViewController*>(entry.screen->detach().release()));
}

void UINavigationController::uncoverTop(int order)
{
    if (entries_.empty() || !entries_.back().covered)
        return;
    addChild(std::move(entries_.back().covered), order);
    showTopInBar();
}

void UINavigationController::popViewControllerAnimated()
{
    if (entries_.empty()) {
        if (mainLayer && mainLayer->isWorldMap())
            mainLayer->EnterMainHome();
        return;
    }
    if (topViewController()->stepBack())
        return;
    if (topViewController()->isConfirmExit) {
        topViewController()->popConfirmExitWin([this] { popViewControllerAnimated(); });
        return;
    }
    functionCommon::playSoundDeffect(Sound::CLOSE_PAGE);
    const Entry leaving = std::move(entries_.back());
    entries_.pop_back();
    uncoverTop(0);
    leaving.screen->remove();
    if (UIViewController* const top = topViewController())
        top->refreshViewdata();
    refreshView();
    if (leaving.afterwards)
        leaving.afterwards();
}

void UINavigationController::whenNobodyWrites(std::function<void()> then)
{
    if (topViewController() && topViewController()->isWriting())
        entries_.back().afterwards = std::move(then);
    else
        then();
}

void UINavigationController::popToRootViewControllerAnimated()
{
    if (entries_.empty())
        return;
    functionCommon::cleanWindow();
    cover(entries_.back());
    for (Entry& leaving : std::exchange(entries_, {}))
        leaving.covered.reset();
    refreshView();
}

bool UINavigationController::getLayerIsOpend(std::string_view key) const
{
    return std::ranges::any_of(entries_, [&](const Entry& entry) { return entry.key == key; });
}

void UINavigationController::refreshParent(Node& host)
{
    host_ = NodeRef<>(host);
    // The stack outlives a change of language; its screens don't.
    if (barLanguage_ != locale())
        buildBar();
}

void UINavigationController::refreshView()
{
    if (mainLayer)
        mainLayer->setCovered(!entries_.empty(), !entries_.empty() && topViewController()->showsLand);
    if (entries_.empty())
        detachFromScene();
    else if (!isAttached() && host_) {
        host_->addChild(std::move(resting));
        showTopInBar();  // a new main screen's layers know nothing of the screen that comes back
    }
}

void UINavigationController::detachFromScene()
{
    if (isAttached())
        resting = detach();
}

void UINavigationController::showTopInBar()
{
    const UIViewController* const top = topViewController();
    navigationBar->showButtonsFor(top);
    navigationBar->setTitle(top ? top->title : "");
    if (host_ && (host_->order() == MainLayerOrder::Main_Navigation || host_->order() == MainLayerOrder::Main_NavigationRaised))
        host_->setOrder(top && top->isChangeZOrder ? MainLayerOrder::Main_NavigationRaised : MainLayerOrder::Main_Navigation);
}

void UINavigationController::SetTopTitle(const std::string& title)
{
    if (UIViewController* const top = topViewController())
        top->title = title;
    navigationBar->setTitle(title);
}

void UINavigationController::addButton(const std::string& picture, std::function<void()> call)
{
    UIViewController* const top = topViewController();
    if (!top)
        return;
    top->ownButton.picture = picture;
    if (call)
        top->ownButton.tap = std::move(call);
    setOptionVisible(true);
}

void UINavigationController::setOptionVisible(bool visible)
{
    UIViewController* const top = topViewController();
    if (!top)
        return;
    top->isShowOption = visible;
    navigationBar->showButtonsFor(top);
}

void UINavigationController::gotoWorldMapPos(const tutorial::MapPointPB& tile)
{
    if (mainLayer)
        mainLayer->gotoWorldMapPos(tile);
}

void UINavigationController::gotoArmyPos(std::int64_t queueID)
{
    if (mainLayer)
        mainLayer->gotoArmyPos(queueID);
}

void UINavigationController::onExit()
{
    gViewEvent.dispatchEvent(event_navigation_controller_pop_to_root{});
}

void functionCommon::popToMain()
{
    if (gNavigationController)
        gNavigationController->popToRootViewControllerAnimated();
}

void functionCommon::whenNobodyWrites(std::function<void()> then)
{
    if (gNavigationController)
        gNavigationController->whenNobodyWrites(std::move(then));
}

bool functionCommon::getLayerIsOpend(std::string_view key)
{
    return gNavigationController && gNavigationController->getLayerIsOpend(key);
}
