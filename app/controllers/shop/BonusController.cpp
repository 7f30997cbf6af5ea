/*
 * Shows the gifts for a run of daily visits and asks the server for the one that is due. What is
 * drawn comes from the login record that playerMgr holds: the listener in viewDidLoad redraws
 * after new data, and refreshViewdata fills the header, the button and, through showDay, one tile
 * per day. Fetching closes the screen, and onCleanup hands on to whatever has to follow.
 */
#include "app/controllers/shop/BonusController.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/LoginBonus.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/city/OfflineResources.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/task/ToDoMgr.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

// The greeting opens it by this name.
const MakerOf<LoginBonusWish, UIViewController> bonusWished{[](const LoginBonusWish&) { return std::make_unique<BonusController>(); }};
const ListedScreens bonus{[](ScreenList& list) {
    // Opened from the list it counts as the greeting, so closing it lets the to-do manager go on.
    // The wish above and the goblin's banner leave the flag false.
    list.add<BonusController>("BonusController", [] { return std::make_unique<BonusController>(true); });
}};

const tutorial::DailyLoginInfoPB& record()
{
    return playerMgr().GetDailyLoginData(DailyLoginCate::DailyLogin_Bonus);
}

}

BonusController::BonusController(bool isGreeting) : isGreeting_(isGreeting)
{
    title = textOf("bonus_title");
    Node& layout = addChild(loadLayout("bonus"));
    bindNodes(layout, {{"lab_day", lab_day}, {"lab_left", lab_left}, {"btn_get", btn_get}});
    btn_get->onTap([this] { fetch(); });
    gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{false});
}

void BonusController::viewDidLoad()
{
    // Listen before asking, then draw at once with what is already known; the answer redraws
    // later.
    keep(gViewEvent.addEventListener<event_dailylogindata_success>([this] { redrawLater(); }));
    playerMgr().RequestDailyLoginData();
    refreshViewdata();
}

void BonusController::refreshViewdata()
{
    // Before today's gift is fetched the current day is one ahead of the count: 3 days fetched
    // gives day 4, and still day 4 once it is checked and the count is 4. The cap keeps it from
    // passing the last tile.
    const int today = std::min(record().checked() ? record().days() : record().days() + 1, LoginBonus::days);
    lab_day->setText(textOf("bonus_days_" + std::to_string(std::max(today, 1))));
    const bool isKnown = barracksMgr().CheckTroopLock(LoginBonus::troop);
    lab_left->setText(textOf(isKnown ? "txt_login_reward_days3_1" : "txt_login_reward_days3", {{"days", LoginBonus::days - today}}));
    lab_left->setVisible(today < LoginBonus::days);
    for (int day = 1; day <= LoginBonus::days; ++day)
        showDay(day);
    btn_get->setEnabled(!record().checked() && record().dailyrewardlist_size() > 0);
    btn_get->setTitle(textOf(record().checked() ? "txt_receive_1" : "txt_receive"));
}

void BonusController::showDay(int day)
{
    Node& tile = get("day_" + std::to_string(day));
    // With 3 days fetched and today's still open, tiles 1 to 3 are dimmed and ticked and tile 4 is
    // marked as today's.
    const bool isFetched = day <= record().days();
    const bool isToday = day == record().days() + 1 && !record().checked();
    tile.get<Label>("lab_name").setText(textOf("bonus_days_" + std::to_string(day)));
    tile.get("img_done").setVisible(isFetched);
    tile.get("img_today").setVisible(isToday);
    tile.get("content").setOpacity(isFetched ? 0.4f : 1);
    std::vector<Gain> gains;
    if (day <= record().dailyrewardlist_size())
        gains = gainsOf(record().dailyrewardlist(day - 1).rewardlist());
    // Gold has a panel of its own, so its entry is taken out of the gains before the reward line
    // shows the rest. The iterator is used up before erase makes it invalid.
    const auto gold = std::ranges::find(gains, objectCateID::GOLD, &Gain::objectid);
    tile.get("panel_gold").setVisible(gold != gains.end());
    if (gold != gains.end()) {
        tile.get<Label>("lab_gold").setText(functionCommon::convertkDecimalStyle(gold->count));
        gains.erase(gold);
    }
    tile.get<RewardLine>("rewards").show(gains);
}

void BonusController::fetch()
{
    // The screen closes without waiting for the answer.
    playerMgr().RequestGetDailyLoginReward(DailyLoginCate::DailyLogin_Bonus);
    gNavigationController->popViewControllerAnimated();
}

void BonusController::onCleanup()
{
    // Takes back what the constructor dispatched with false, so the two must stay a pair.
    gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{true});
    if (isGreeting_)
        toDoMgr().goOnAfterGreeting();
    if (functionCommon::getNoOnlineResstate())
        gViewEvent.dispatchEvent(event_show_no_online_res{});
    SimpleControllerBase::onCleanup();
}
