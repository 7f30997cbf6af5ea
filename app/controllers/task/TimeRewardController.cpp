/*
 * A screen of four tabs, three with a page here and one that leads to a screen of its own. The
 * first view and each tap go through btnTabCheck, which may also turn the alliance tab away. After
 * construction tab_ changes only when a page is about to be shown, and the listener for a lost
 * alliance relies on that.
 */
#include "app/controllers/task/TimeRewardController.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/chest/ChestsMgr.h"
#include "app/models/task/TaskMgr.h"
#include "app/views/task/OnlineRewardWin.h"
#include "app/views/task/TaskListLayer.h"

namespace {

constexpr float belowRewardTabs = 186;
constexpr std::string_view chests = "ChestsViewController";
// Indexed by Tab. The constructor walks from Online to Chests to name the buttons, so both orders
// must agree.
constexpr const char* rewardTitles[]{"online_lab_reward", "lab_queue_quest_daily", "lab_queue_quest_alliance", "box_title"};

const ListedScreens timeReward{[](ScreenList& list) {
    list.add<TimeRewardController>("TimeRewardController");
    list.add<TimeRewardController>("DaliyTaskController", [] { return std::make_unique<TimeRewardController>(TimeRewardController::Daily); });
}};

} // namespace

TimeRewardController::TimeRewardController(int tab) : tabs_(add<TabBarFourBtnNewLayer>()), tab_(tab)
{
    title = textOf(rewardTitles[tab]);
    std::vector<std::string> names;
    for (int i = Online; i <= Chests; ++i)
        names.push_back(textOf(rewardTitles[i]));
    tabs_.setTitle(names, [this](int chosen) { btnTabCheck(chosen); });
}

void TimeRewardController::viewDidLoad()
{
    keep(taskMgr().addModuleEventListener([this] { refreshBadges(); }));
    keep(chestsMgr().addModuleEventListener([this] { refreshBadges(); }));
    // Whoever loses the alliance while its quests are open is taken back a screen; on the other
    // tabs the screen stays.
    keep(gViewEvent.addEventListener<event_beremove_alliance>([this] {
        if (tab_ == Alliance)
            gNavigationController->popViewControllerAnimated();
    }));
    refreshBadges();
    // The copy is needed because btnTabCheck(Online) overwrites tab_; read afterwards, it would
    // open Online twice and never the chests.
    const int first = tab_;
    if (first == Chests)  // a screen of its own: this one is seen when the player comes back
        btnTabCheck(Online);
    btnTabCheck(first);
}

void TimeRewardController::btnTabCheck(int tab)
{
    // Returns before tab_ and page_ are touched, so the page seen until now is still there on the
    // way back.
    if (tab == Chests)
        return functionCommon::openListed(chests);
    if (tab == Alliance && !ownAlliance::id()) {
        // The pop has to come first, or it would take the newly opened screen away as well.
        functionCommon::popToMain();
        return functionCommon::openListed("AllianceCreateController");
    }
    tab_ = tab;
    setHorizon(tab == Online ? "" : "horizon");
    tabs_.selectBtn(tab + 1);
    if (gNavigationController)
        gNavigationController->SetTopTitle(textOf(rewardTitles[tab]));
    if (page_)
        page_->remove();
    NodePtr<> page;
    // Chests has returned above, so the other branch has only Daily and Alliance to tell apart.
    if (tab == Online)
        page = std::make_unique<OnlineRewardWin>();
    else
        page = std::make_unique<TaskListLayer>(tab == Daily ? objectCateID::DAILY_TASK : objectCateID::ALLIANCE_TASK);
    page->setPlacement({.left = 0, .right = 0, .top = belowRewardTabs, .bottom = 0});
    page_ = addChild(std::move(page));
}

void TimeRewardController::refreshBadges()
{
    tabs_.setNotice(Online + 1, taskMgr().finishedCount(objectCateID::ONLINE_TASK));
    tabs_.setNotice(Daily + 1, taskMgr().finishedCount(objectCateID::DAILY_TASK));
    // Without an alliance the badge shows 0, whatever the manager counts.
    tabs_.setNotice(Alliance + 1, ownAlliance::id() ? taskMgr().finishedCount(objectCateID::ALLIANCE_TASK) : 0);
    tabs_.setNotice(Chests + 1, chestsMgr().getDropChestListnum());
}
