#pragma once

#include "app/component/events/ArmyEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/controllers/base/Wishes.h"
#include "app/controllers/base/PopupQueue.h"
#include "app/views/WindowView/SimpleTipWindow.h"

#include <vector>

namespace tutorial {
class BuildingDataPB;
}

// The windows that open by themselves on the main screen: what greets the player after a login, and what tells of events
// while he plays. None disturbs the first lessons of the tutorial; those come a single time, and what they hold back is
// not made up for.
class MainPopups {
public:
    explicit MainPopups(bool isBattleReturn);  // then nobody is greeted again

    void listenForGreeting();  // once the daily login is being asked for

    PopupQueue& queue() { return queue_; }
    int castleLevel() const { return miancitylv_; }

private:
    enum class Boom { Fine, Zero };

    void listen();
    template <class Wish>
    void popUp(const Wish& wish, int order = SceneOrder::Order_Popup);

    void DailyLogincallBack();
    void MainCityUpcallBack();
    void greetWhenReady();
    void PopwindowController();
    Boom ShowBoomZero();
    void tellOfExile();
    bool popDailyLogin();
    bool addMainCityUpWindow();

    void popHeroUp();
    void closeHeroUp();
    void endHeroUps();
    void openTroopUnlockUpdate(const event_open_troop_unlock_and_update& event);
    void closeTroopUnlockUpdate();
    void showItemNotify(const event_item_notify_show& event);
    void showItemClose();
    void openNoOnlineRes();
    void MainCityUp(const tutorial::BuildingDataPB& castle);
    void celebrateCastle(int level);
    void JoinallianceCallback(const std::vector<std::int64_t>& alliances);

    PopupQueue queue_;
    int miancitylv_;
    bool isBattleReturn_;
    bool hasDailyLogin_ = false;  // the two notices that the greeting waits for
    bool hasCastleReward_ = false;
    bool isFirstPop_ = true;  // the daily bonus, and the castle's reward, come once each
    bool isfirstUp_ = true;
    bool isPopHeroUp_ = false;  // a hero's window is open, or waits
    bool isHeroShown_ = false;
    bool isTroopShown_ = false;
    bool isBoomTold_;
    NodeRef<SimpleTipWindow> boomWarning_;
    std::vector<Gain> gains_;  // wait for their window
    NodeRef<GainedItemsView> showItemlayer_;
    Listener later_;
    Listener celebration_;
    std::vector<Listener> listeners_;
};
