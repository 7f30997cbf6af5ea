/*
 * Events from the game become windows here, each wrapped in a maker that goes into one queue and
 * runs only when its turn comes. A handler first checks and raises a flag, then queues; when the
 * window closes, its close event lowers the flag and looks for the next thing to tell, which
 * chains heroes to troops and gained items. The greeting is a path of its own: it waits for two
 * notices, then goes through prosperity, exile, daily bonus, offline output and castle reward in
 * that order, and stops early where one of them takes precedence. Since makers run late, some look
 * at the state again before they build anything.
 */
#include "app/views/main/MainPopups.h"

#include "app/component/Guide.h"
#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/events/ChatEvents.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/HeroEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/OfflineResources.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/Buildings.h"
#include "app/views/task/ToDoMgr.h"
#include "engine/Preferences.h"

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

namespace {

// Serves both as the pause after a closed window and as the interval at which a celebration looks
// whether lessons are over.
constexpr auto betweenWindows = 100ms;
// Whole-number division by this turns seconds into a day number: 86399 gives 0, 86400 gives 1.
constexpr std::int64_t secondsOfDay = 24 * 60 * 60;

// A castle may get ready while its lord is in a fight: the main screen that he comes back to is another one.
struct KnownCastle {
    // Lives outside the class, so it outlasts one main screen and can be compared by the next.
    std::int64_t player = 0;
    int level = 0;
} known;

} // namespace

// After a battle the prosperity warning counts as told already, so it comes again only once
// prosperity has been above zero in between.
MainPopups::MainPopups(bool isBattleReturn) : miancitylv_(cityMgr().GetBuildCastleLv()), isBattleReturn_(isBattleReturn), isBoomTold_(isBattleReturn)
{
    listen();
    // The exchange stores the present castle in any case, while the comparison needs the same
    // player and a lower level before. Level 4 before a battle and 5 after it celebrates 5; a
    // change of player celebrates nothing.
    const KnownCastle now{playerMgr().GetPlayerid(), miancitylv_};
    const KnownCastle before = std::exchange(known, now);
    if (isBattleReturn_ && before.player == now.player && before.level < now.level)
        celebrateCastle(now.level);
}

// The handlers capture this, so their handles are kept as a member. The queue is declared before
// them and is therefore destroyed after them, which matters to the starters that hold a reference
// to it.
void MainPopups::listen()
{
    const auto add = [this](Listener listener) { listeners_.push_back(std::move(listener)); };
    add(gViewEvent.addEventListener<event_boom_data_back>([this] { ShowBoomZero(); }));
    add(gViewEvent.addEventListener<event_city_exiled>([this] { tellOfExile(); }));
    add(gViewEvent.addEventListener<event_pop_hero_up_back>([this] { popHeroUp(); }));
    add(gViewEvent.addEventListener<event_close_hero_up_back>([this] { closeHeroUp(); }));
    add(gViewEvent.addEventListener<event_open_troop_unlock_and_update>([this](const auto& event) { openTroopUnlockUpdate(event); }));
    add(gViewEvent.addEventListener<event_close_troop_unlock_and_update>([this] { closeTroopUnlockUpdate(); }));
    add(gViewEvent.addEventListener<event_item_notify_show>([this](const auto& event) { showItemNotify(event); }));
    add(gViewEvent.addEventListener<event_item_notify_show_close>([this] { showItemClose(); }));
    add(gViewEvent.addEventListener<event_mian_city_up>([this](const auto& event) { MainCityUp(*event.msg); }));
    add(gViewEvent.addEventListener<event_push_alliance>([this](const auto& event) { JoinallianceCallback(event.rankingList); }));
    add(gViewEvent.addEventListener<event_show_no_online_res>([this] { openNoOnlineRes(); }));
    // Whoever no longer exists loses his chat entry; an ID of 0 names nobody and is passed over.
    add(gViewEvent.addEventListener<event_search_playerinfo_success>([](const auto& event) {
        if (event.err == ErrDefine::Err_Not_Found_Player && event.playerID)
            chatMgr().deleteChatListFromUserDefault(event.playerID, true);
    }));
    // Windows defined elsewhere enter through the same queue, so they take their turn with those
    // of this class.
    for (const auto& start : popupStarters())
        add(start(queue_));
}

template <class Wish>
void MainPopups::popUp(const Wish& wish, int order)
{
    // The wish is copied into the maker, because the caller's object is usually gone by the time
    // the window is built. It shows the values of the moment of queueing.
    queue_.add([wish] { return MakerOf<Wish>::make(wish); }, order);
}

void MainPopups::listenForGreeting()
{
    // Without these two listeners neither flag of the greeting is raised, so a return from battle
    // goes ungreeted.
    if (isBattleReturn_)
        return;
    listeners_.push_back(gViewEvent.addEventListener<event_dailylogindata_success>([this] { DailyLogincallBack(); }));
    listeners_.push_back(mainNews().changed.connect([this](int part) {
        if (part == MainPart::CastleReward)
            MainCityUpcallBack();
    }));
}

void MainPopups::DailyLogincallBack()
{
    hasDailyLogin_ = true;
    greetWhenReady();
}

void MainPopups::MainCityUpcallBack()
{
    hasCastleReward_ = true;
    greetWhenReady();
}

void MainPopups::greetWhenReady()
{
    // The notices may come in either order, and one that comes twice counts once. Both flags fall
    // together, so another greeting needs both notices anew.
    if (!hasDailyLogin_ || !hasCastleReward_)
        return;
    hasDailyLogin_ = hasCastleReward_ = false;
    PopwindowController();
}

void MainPopups::PopwindowController()
{
    // The guide is asked first, so during a lesson the prosperity check is not even made from
    // here. At zero prosperity the greeting ends, whether the warning is new or was told before.
    if (!guide().letsWindowsPopUp() || ShowBoomZero() != Boom::Fine)
        return;
    tellOfExile();
    if (popDailyLogin())
        return;  // its screen tells of the city's output when it closes
    openNoOnlineRes();
    // The barracks get their turn here only if no castle window was queued.
    if (!addMainCityUpWindow())
        barracksMgr().refreshUnclockAndUpdate();
}

// Without prosperity nothing else matters. The player hears of it when he comes and each time it falls to nothing; the page
// to which the warning leads names the price.
MainPopups::Boom MainPopups::ShowBoomZero()
{
    // Any prosperity arms the warning again and closes one that is still open.
    if (playerMgr().GetGoodsCount(objectCateID::CITY_BOOM) > 0) {
        isBoomTold_ = false;
        if (boomWarning_)
            boomWarning_->closeWindow();
        return Boom::Fine;
    }
    // Zero is reported even when nothing new is queued, since the greeting must stop in both
    // cases.
    if (std::exchange(isBoomTold_, true))
        return Boom::Zero;
    queue_.add(
        [this]() -> NodePtr<> {
            // Prosperity may have recovered while this waited; that lowered the flag, and a null
            // window means that nothing is shown.
            if (!isBoomTold_)
                return nullptr;
            auto warning = std::make_unique<SimpleTipWindow>(TipWindow{
                .title = textOf("tip_default_title"),
                .content = textOf("cityWall_destroy"),
                .btnTitle = textOf("cityWall_prosperity_btn"),
                .callback = [] { functionCommon::openListed("CityWallBoomController"); }});
            // The reference is taken before ownership passes to the caller, so that recovery can
            // close the window later.
            boomWarning_ = *warning;
            return warning;
        },
        SceneOrder::Order_Window);
    return Boom::Zero;
}

void MainPopups::tellOfExile()
{
    // Both the event and the greeting come here; the player's state decides whether there is
    // anything to tell.
    auto& player = playerMgr();
    if (!player.GetExileState())
        return;
    player.SetExileState();
    queue_.add(
        []() -> NodePtr<> {
            return std::make_unique<SimpleTipWindow>(TipWindow{.title = textOf("tip_default_title"), .content = textOf("exile_tip")});
        },
        SceneOrder::Order_Error);
}

// It opens by itself once a day. Who leaves it then finds it among what there is to do.
bool MainPopups::popDailyLogin()
{
    constexpr std::string_view screen = "BonusController";
    auto& player = playerMgr();
    if (player.GetDailyLoginData(DailyLoginCate::DailyLogin_Bonus).checked() || !isFirstPop_)
        return false;
    // The key holds the player, so two accounts on one device each get their own daily opening.
    const std::string key = "bonus_shown_" + player.keptAs();
    const std::int64_t today = presentTime() / secondsOfDay;
    if (preferences().integer(key) == today)
        return false;
    // The day is noted when the screen is queued, not when it is seen: if the queue is cleared
    // first, it doesn't open by itself again that day.
    preferences().set(key, today);
    // The castle's reward gives up its turn as well, so this main screen greets with one of the
    // two at most.
    isFirstPop_ = isfirstUp_ = false;
    // The listed screen opens itself, so the maker returns null and leaves the queue no window to
    // place.
    queue_.add([screen]() -> NodePtr<> {
        functionCommon::openListed(screen);
        return nullptr;
    });
    return true;
}

bool MainPopups::addMainCityUpWindow()
{
    // The exchange stands first in the condition, so the single chance is spent even at level 1 or
    // without a reward.
    const int level = cityMgr().GetBuildCastleLv();
    // A castle that nobody has raised yet is no cause to celebrate: its gift lies in the castle.
    if (!std::exchange(isfirstUp_, false) || level <= 1 || !shopMgr().hasCastleReward(level))
        return false;
    toDoMgr().tipTag = false;  // until the window has closed
    popUp(CastleUpWish{.level = level, .isGreeting = true});
    return true;
}

// Heroes who have grown are celebrated one by one; then come troops, and what was gained meanwhile. Whoever gives a hero books
// sees at once what comes of it.
void MainPopups::popHeroUp()
{
    // The flag is up from queueing until the window has closed, so further events in that time add
    // no second window.
    if (std::exchange(isPopHeroUp_, true))
        return;
    const auto make = [this] {
        NodePtr<> window = MakerOf<HeroUpWish>::make({});
        isHeroShown_ = window != nullptr;
        // Without a window there will be no close event, so the round has to be ended here;
        // otherwise the flag would stay up and block every later hero.
        if (!window)
            endHeroUps();
        return window;
    };
    // The first hero in line decides for the whole window: if his growth was wished for, it may
    // open over a page, else it waits for the bare main screen.
    const HeroGrowth* const first = heroMgr().GetFristHeroUpInfo();
    if (first && first->isWished)
        queue_.addOverScreens(make, SceneOrder::Order_Popup);
    else
        queue_.add(make);
}

// Other steps of growth are celebrated by windows of the same kind, also while a hero waits for his.
void MainPopups::closeHeroUp()
{
    // Only a close that follows a hero's own window goes further.
    if (!std::exchange(isHeroShown_, false))
        return;
    if (!heroMgr().GetFristHeroUpInfo())
        return endHeroUps();
    // This has to fall before the event is sent, because popHeroUp returns at once while it is up.
    isPopHeroUp_ = false;
    later_ = scheduler().after(betweenWindows, [] { gViewEvent.dispatchEvent(event_pop_hero_up_back{}); });
}

void MainPopups::endHeroUps()
{
    // Lowered before the gains are sent on, since showItemNotify puts them off as long as a hero
    // waits in the city.
    isPopHeroUp_ = false;
    barracksMgr().refreshUnclockAndUpdate();
    if (const auto& gains = itemCenter().GetShowItemData(); !gains.empty())
        gViewEvent.dispatchEvent(event_item_notify_show{gains});
}

void MainPopups::openTroopUnlockUpdate(const event_open_troop_unlock_and_update& event)
{
    // Level 0 means that there are no barracks, and then there is no troop news either. The level
    // also chooses the picture of the barracks below.
    const int barracks = ownCity().GetBuildingLevel(functionCommon::getBuildingType(Build_Cate::Build_Barrack)).lv;
    if (!event.troopid || isTroopShown_ || barracks == 0)
        return;
    // Raised at queueing, so troop news that arrives before this window has closed is not queued
    // beside it.
    isTroopShown_ = true;
    const std::string icon = DescriptionLT::GetIcon(event.troopid);
    const std::string name = DescriptionLT::GetName(event.troopid);
    // An unlock shows the barracks with the troop as its one line; an improvement shows the troop
    // itself with two lines for what has grown.
    if (event.isUnlock) {
        popUp(TroopNewsWish{.isUnlock = true,
                            .troop = event.troopid,
                            .icon = BuildLT::GetModelID(Build_Cate::Build_Barrack, barracks),
                            .name = {},
                            .state = textOf("troop_can_unlock"),
                            .lines = {{icon, name}}});
        return;
    }
    popUp(TroopNewsWish{.isUnlock = false,
                        .troop = event.troopid,
                        .icon = icon,
                        .name = name,
                        .state = {},
                        .lines = {{"hero_property", textOf("heroup_property_up"), 1.55f}, {"hero_skill", textOf("troop_skill_update"), 1.55f}}});
}

void MainPopups::closeTroopUnlockUpdate()
{
    // If a troop window was up, the barracks learn after a pause that their last news was told;
    // any other close just has them look again.
    if (std::exchange(isTroopShown_, false))
        later_ = scheduler().after(betweenWindows, [] { barracksMgr().refreshUnclockAndUpdate(BarracksMgr::LastNews::Told); });
    else
        barracksMgr().refreshUnclockAndUpdate();
}

void MainPopups::showItemNotify(const event_item_notify_show& event)
{
    // In the city a hero who waits for his celebration comes first; on a page that may take hours.
    const bool isOnPage = gNavigationController && gNavigationController->GetLayerLength() > 0;
    if (isHeroShown_ || (isPopHeroUp_ && !isOnPage)) {
        // Held back in the item centre, which endHeroUps asks once the heroes are through.
        if (event.type == 1)
            itemCenter().UpdateShowItemData(event.info);
        return;
    }
    if (event.info.empty())
        return;
    // An open window takes the new gains in place, so no second one is queued.
    if (showItemlayer_ && showItemlayer_->isAlive()) {
        showItemlayer_->UpdateData(event.info);
        return;
    }
    // An empty list means that no window is waiting. Only the first gain queues one; later gains
    // join the list until the maker runs.
    if (gains_.empty())
        queue_.addOverScreens(
            [this]() -> NodePtr<> {
                // The exchange empties the list as the window takes it, so the next gain can queue
                // a window again.
                auto window = MakerOf<event_item_notify_show, GainedItemsView>::make({std::exchange(gains_, {})});
                if (window)
                    showItemlayer_ = *window;
                return window;
            },
            SceneOrder::Order_Window);
    // Equal items are summed: 5 of one kind waiting and 3 more of it become a single entry of 8.
    for (const Gain& gain : event.info) {
        const auto same = std::ranges::find(gains_, gain.objectid, &Gain::objectid);
        if (same == gains_.end())
            gains_.push_back(gain);
        else
            same->count += gain.count;
    }
}

void MainPopups::showItemClose()
{
    // Forgotten first, so that later gains ask for a window of their own.
    showItemlayer_ = {};
    itemCenter().ClearShowItemData();
    guide().doNextStepGuide();  // a lesson may have shown it
}

void MainPopups::openNoOnlineRes()
{
    if (!functionCommon::getNoOnlineResstate())
        return;
    // Lowered before queueing, so the event and the greeting together bring one window, not two.
    functionCommon::setNoOnlineResstate(false);
    popUp(OfflineGainsWish{}, SceneOrder::Order_Window);
}

void MainPopups::MainCityUp(const tutorial::BuildingDataPB& castle)
{
    const int level = castle.mapblock().lv();
    // Kept up to date here too, so that a rise already celebrated is not taken for a new one after
    // the next battle.
    known.level = level;
    // A repeated message with the same level passes without a window; going from 6 to 7 celebrates
    // 7.
    if (std::exchange(miancitylv_, level) != level)
        celebrateCastle(level);
}

// Lessons are heard to their end, also the first ones, in which every castle rises.
void MainPopups::celebrateCastle(int level)
{
    // The guide is asked at each tick, so the window is queued at the first tick after the lessons
    // allow it.
    celebration_ = scheduler().every(betweenWindows, [this, level] {
        if (!guide().letsWindowsPopUp())
            return;
        popUp(CastleUpWish{.level = level, .isGreeting = false});
        // Comes last, because it ends the timer that is running this very lambda.
        celebration_.end();
    });
}

void MainPopups::JoinallianceCallback(const std::vector<std::int64_t>& alliances)
{
    // With no entries, size() - 1 would wrap round to a huge index.
    if (alliances.empty())
        return;
    // Static, so it is seeded once and goes on from call to call.
    static std::mt19937 random{std::random_device{}()};
    // Both bounds are inclusive: three alliances give an index from 0 to 2.
    const std::size_t chosen = std::uniform_int_distribution<std::size_t>{0, alliances.size() - 1}(random);
    popUp(AllianceWish{alliances[chosen]});
}
