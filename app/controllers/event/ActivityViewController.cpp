/*
 * Gathers the running events into one list of banners, each with its texts, a way to open its
 * screen and, where it has them, a countdown, progress and a badge. Every helper asks its manager
 * whether there is something to show and appends to the shared vector; refreshViewdata() calls
 * them in turn and hands the whole vector to the list. Countdowns are passed as functions, so they
 * can be read again later, while the other texts stay as they were when the banner was made. News
 * from the managers leads to a new vector instead of changes to single banners.
 */
#include "app/controllers/event/ActivityViewController.h"

#include "app/component/events/TrialsEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/event/ActivityLuckyTurnTable.h"
#include "app/controllers/event/ContestController.h"
#include "app/controllers/event/DiamondController.h"
#include "app/controllers/event/NewPlayerActivityViewController.h"
#include "app/controllers/event/RamadanActivityController.h"
#include "app/controllers/trials/TrialsGetVitalityWin.h"
#include "app/controllers/world/CrossServerViewController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/event/TurnTableMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/models/vip/MvipMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/util/Windows.h"
#include "app/views/shop/GoodsWindow.h"
#include "app/views/task/ToDo.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"

#include <algorithm>
#include <vector>

namespace {

const ListedScreens activityScreen{[](ScreenList& list) { list.add<ActivityViewController>("ActivityViewController"); }};

// Empty once the time is up. Several callers rely on this to tell a wait that is over from one
// still running.
std::string timeText(std::int64_t seconds)
{
    return seconds > 0 ? functionCommon::getTimeStringBySeconds(seconds) : std::string{};
}

// Up to the next step; at the top up to the last one.
Banner::Progress progressOf(const tutorial::ActivityEventPB& event)
{
    // The loop stops at the first step above the points, so the steps have to be in rising order.
    // With steps at 100, 300 and 600, 100 points give 100 of 300, and 700 points give 700 of 600.
    // Without steps the goal is 0.
    std::int64_t next = 0;
    for (const auto& step : event.claimprizegroup()) {
        next = step.prizeid();
        if (event.activation() < next)
            break;
    }
    return {event.activation(), next};
}

// Positions count from 1, and the id joins kind and position: position 3 of a kind numbered 2
// becomes 203. This keeps ids apart as long as a kind has fewer than 100 positions. The war for
// the throne is left out here because addWarForThrone() makes its banner. contest() is
// dereferenced, so it has to hold an event for every position with time left.
void addContests(std::vector<Banner>& banners, int soloType)
{
    const bool isOfAlliance = soloType == soloType::Solo_Alliance;
    for (int position = 1; position <= activityMgr().getSoloNum(soloType); ++position)
        if (activityMgr().GetLastTime(soloType, position) > 0 && !(isOfAlliance && activityMgr().GetIsThroneActivity(position)))
            banners.push_back(
                {.id = soloType * 100 + position,
                 .picture = isOfAlliance ? "banner_alliance" : "banner_contest",
                 .title = textOf(isOfAlliance ? "activity_title_alliance" : "activity_title_personal"),
                 .about = isOfAlliance ? textOf("activity_point_alliance_desc") : ContestController::asks(*activityMgr().contest(soloType, position)),
                 .time = [=] { return timeText(activityMgr().GetLastTime(soloType, position)); },
                 .progress = progressOf(*activityMgr().contest(soloType, position)),
                 .open = [=] { gNavigationController->pushNew<ContestController>(soloType, position); }});
}

// It stands among the alliance's events.
void addWarForThrone(std::vector<Banner>& banners)
{
    // Goes through the same positions as addContests() but takes just those skipped there, so no
    // position gets two banners although both build ids alike.
    constexpr int type = soloType::Solo_Alliance;
    for (int position = 1; position <= activityMgr().getSoloNum(type); ++position)
        if (activityMgr().GetLastTime(type, position) > 0 && activityMgr().GetIsThroneActivity(position))
            banners.push_back(
                {.id = type * 100 + position,
                 .picture = "banner_throne",
                 .title = textOf("activity_throne_title"),
                 .about = textOf(activityMgr().untilBegin(type, position) > 0 ? "activity_throne_soon" : "notice_throne_text"),
                 .time =
                     [=] {
                         // Before the beginning this counts down to it, and afterwards to the end.
                         // The empty text of timeText() is what switches from one to the other.
                         // The line about the war is chosen when the banner is made, so it changes
                         // with the next redraw.
                         const std::string coming = timeText(activityMgr().untilBegin(type, position));
                         return coming.empty() ? timeText(activityMgr().GetLastTime(type, position)) : textOf("activity_begin_time") + " " + coming;
                     },
                 .open = [] { functionCommon::openListed("ThroneAttackController"); }});
}

// Where players say what they think of the game. Without such a page there is nothing to ask for.
void addCommentStars(std::vector<Banner>& banners)
{
    const std::string page = Launcher::setting("storePage");
    if (page.empty() || !activityMgr().GetCommentStarStatus())
        return;
    // The page is copied into the callback, which runs long after this function has returned. The
    // number it is given isn't needed.
    const auto comment = [page](int) {
        activityMgr().RequestCommentStarReward();
        nativeServices().openURL(page);
    };
    banners.push_back({.id = soloType::Comment_Star,
                       .picture = "banner_savings",
                       .title = textOf("activity_comment_star_title"),
                       .about = textOf("activity_comment_star_desc"),
                       .open = [comment] {
                           openWindow<GoodsWindow>(
                               {.title = textOf("activity_comment_star_title"),
                                .about = textOf("activity_comment_star_desc"),
                                .sections = {{.goods = activityMgr().GetCommentStarReward()}},
                                .act = textOf("activity_comment_star_btn_desc"),
                                .tap = comment,
                                .done = textOf("activity_comment_star_click_btn_desc")});
                       }});
}

// The same remaining time decides here whether there is a banner and on the wheel's own screen
// whether its buttons work.
void addDraw(std::vector<Banner>& banners)
{
    if (turnTableMgr().getTableRemainTime() <= 0)
        return;
    banners.push_back({.id = soloType::Lucky_TurnTable,
                       .picture = "banner_draw",
                       .title = textOf("lucky_turntable"),
                       .about = textOf("notice_draw_text"),
                       .time = [] { return timeText(turnTableMgr().getTableRemainTime()); },
                       .open = [] { gNavigationController->pushNew<ActivityLuckyTurnTable>(); }});
}

void addMonthlyVip(std::vector<Banner>& banners)
{
    if (!mvipMgr().HaveMvipActivity())
        return;
    const auto& levels = mvipMgr().levels();
    // The first level that asks for more than the player has, provided that levels are in rising
    // order. With levels at 100 and 250, 120 points show 120 of 250, and 300 points show 300 of
    // 250, since past the top the last level remains the goal. Without levels there is no
    // progress, which also keeps back() from being called on an empty list.
    const auto next = std::ranges::find_if(levels, [](const MvipLevel& level) { return level.exp > mvipMgr().exp(); });
    banners.push_back(
        {.id = soloType::Mvip,
         .picture = "banner_vip",
         .title = textOf("Mvip_title_activity"),
         .about = textOf("mvip_lv", {{"lv", mvipMgr().GetMvipLv()}}),
         .time = [] { return timeText(mvipMgr().left()); },
         .progress =
             levels.empty() ? std::nullopt : std::optional{Banner::Progress{mvipMgr().exp(), next == levels.end() ? levels.back().exp : next->exp}},
         .open = [] { functionCommon::openListed("MVIPController"); }});
}

// One in which the own kingdom attacks, one in which it is attacked.
void addWarsOfKingdoms(std::vector<Banner>& banners)
{
    // Both sides share this lambda, and isAttack picks id, picture, text and the side that is
    // opened. The war and its server are copied into the callbacks, because the reference is gone
    // when they run.
    const auto add = [&banners](const CrossServerMgr::War& war, bool isAttack) {
        banners.push_back(
            {.id = isAttack ? soloType::Cross_Server_Attack : soloType::Cross_Server_Def,
             .picture = isAttack ? "banner_war" : "banner_siege",
             .title = textOf("cross_server_activity"),
             .about = textOf(isAttack ? "cross_server_we_attack" : "cross_server_we_defend", {{"name", serverMgr().nameOfKingdom(war->svrid())}}),
             .time =
                 [war] {
                     const std::string left = timeText(war->timeinfo().remaining());
                     // The condition reads as (begun or no time left): then the plain time is
                     // shown, which may be empty. Only a war still to come gets the words about
                     // its beginning in front.
                     return war->begin() || left.empty() ? left : textOf("activity_begin_time") + " " + left;
                 },
             .open = [server = war->svrid(), isAttack] { gNavigationController->pushNew<CrossServerViewController>(server, isAttack); }});
    };
    for (const CrossServerMgr::War& war : crossServerMgr().getCrossServerAttackList())
        add(war, true);
    for (const CrossServerMgr::War& war : crossServerMgr().getCrossServerDefList())
        add(war, false);
}

// Progress is capped at the 30 days of the event, so a value of 34 still shows as 30 of 30.
void addFirstDays(std::vector<Banner>& banners)
{
    constexpr std::int64_t days = 30;
    if (!activityMgr().hasFirstDays())
        return;
    banners.push_back(
        {.id = soloType::Newplayer_Event,
         .picture = "banner_days",
         .title = textOf("newevent_title"),
         .about = textOf("newevent_tip_1"),
         .time = [] { return timeText(activityMgr().getEventEndTime(NewActivityType::NewEvent_Pow)); },
         .progress = Banner::Progress{std::min<std::int64_t>(days, activityMgr().getEventListValueByType(NewActivityType::NewEvent_Login)), days},
         .badge = activityMgr().GetNewEventGetRewardNum(),
         .open = [] { gNavigationController->pushNew<NewPlayerActivityViewController>(); }});
}

// Counts the entries whose state is a reward not yet taken. The banner of the meals, its countdown
// and the to-do entry all use it.
int mealsThatWait()
{
    return int(std::ranges::count(trialsMgr().getPVEVitalityList().state(), RewardState::RewardState_Uncliamed, &tutorial::KeyValuePB::value));
}

// Three meals a day, each at its hours.
void addMeals(std::vector<Banner>& banners)
{
    constexpr std::int64_t day = 86'400;
    // Seconds until the next meal, or 0 while one is being served and a reward still waits. It
    // looks up the clock and the rewards on each call, so the countdown stays right between
    // redraws.
    const auto next = [] {
        const std::int64_t now = activityMgr().serverTime() % day;
        std::int64_t wait = day;
        // A meal whose hour has passed counts for tomorrow. At second 50,000 one that begins at
        // 43,200 is (43,200 - 50,000 + 86,400) % 86,400 = 79,600 away, and one at 64,800 is 14,800
        // away, so 14,800 is the answer. The second at which a meal ends no longer belongs to it.
        for (const FreeVitalityWindow& meal : WorldMapLT::L_FreePVEHeroVitalityReward())
            if (meal.beginSecond <= now && now < meal.endSecond && mealsThatWait() > 0)
                return std::int64_t{0};
            else
                wait = std::min(wait, (meal.beginSecond - now + day) % day);
        return wait;
    };
    // Unlike the other banners this one has no condition, as there is a next meal to wait for on
    // every day.
    banners.push_back(
        {.id = soloType::PVE_vitality_free,
         .picture = "banner_meal",
         .title = textOf("sumptuous_dinner"),
         .about = textOf("sumptuous_dinner_about"),
         .time =
             [next] {
                 const std::string wait = timeText(next());
                 return wait.empty() ? textOf("activity_state_active") : textOf("next_dinner_time") + " " + wait;
             },
         .badge = mealsThatWait(),
         .open = [] { functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsGetVitalityWin>()); }});
}

// Appears only while time is left; the number in its text is the one that also goes into the to-do
// entry.
void addLanterns(std::vector<Banner>& banners)
{
    if (activityMgr().GetRanadantime() <= 0)
        return;
    banners.push_back({.id = soloType::Ramadan,
                       .picture = "banner_lanterns",
                       .title = textOf("ramadan_act"),
                       .about = textOf("ramadan_num", {{"time", activityMgr().GetRanadanNum()}}),
                       .time = [] { return timeText(activityMgr().GetRanadantime()); },
                       .open = [] { gNavigationController->pushNew<RamadanActivityController>(); }});
}

void addDiamonds(std::vector<Banner>& banners)
{
    // Contests start at their kind times 100 plus 1, so from kind 1 on none of them can take this
    // number.
    constexpr int id = 100;  // below those of contests, above all kinds
    if (activityMgr().getRemainingTimeInfo() <= 0)
        return;
    banners.push_back({.id = id,
                       .picture = "banner_diamonds",
                       .title = textOf("diamond_own_title"),
                       .about = textOf("notice_diamonds_text"),
                       .time = [] { return timeText(activityMgr().getRemainingTimeInfo()); },
                       .open = [] { gNavigationController->pushNew<DiamondController>(playerMgr().GetPlayerid()); }});
}

// Adds up new rewards, lanterns and waiting meals, so the entry can show a number without this
// screen being open. The managers are first asked when the function is called, not when this
// object is set up.
const ToDo toDo{todoCate::activity, "todo_activity_title", "icon_fair",
                [] { return ToDo::State{activityMgr().GetNewEventGetRewardNum() + activityMgr().GetRanadanNum() + mealsThatWait()}; },
                [] { gNavigationController->pushNew<ActivityViewController>(); }};

}

ActivityViewController::ActivityViewController()
{
    title = textOf("activity_view_title");
    setHorizon("place_market");
    addChild(loadLayout("activities"));
    bindNodes(*this, {{"list", list}});
}

void ActivityViewController::viewDidLoad()
{
    // These four managers redraw the screen by themselves. The meals come from trialsMgr(), which
    // isn't among them, so the two events below stand in for it.
    redrawOn(activityMgr());
    redrawOn(turnTableMgr());
    redrawOn(mvipMgr());
    redrawOn(crossServerMgr());
    keep(gViewEvent.addEventListener<event_req_free_pve_vitality>([this](const event_req_free_pve_vitality&) { redrawLater(); }));
    keep(gViewEvent.addEventListener<event_get_free_pve_vitality>([this](const event_get_free_pve_vitality&) { redrawLater(); }));
    // The requests follow the listeners, so that an answer finds the screen ready to redraw. Only
    // the activities are asked for again each minute; the others are requested once, when the
    // screen loads.
    activityMgr().ask();
    keep(scheduler().every(std::chrono::minutes{1}, [] { activityMgr().ask(); }));  // others collect points, too
    activityMgr().getNewPlayerData();
    turnTableMgr().ReqTurntableList();
    mvipMgr().ask();
    crossServerMgr().RequestCrossServerList();
    trialsMgr().ReqGetPveVitalityData();
    // Draws at once with what the managers already know, without waiting for the answers.
    refreshViewdata();
}

void ActivityViewController::refreshViewdata()
{
    // Built anew each time, so an event that has ended disappears simply because its helper adds
    // nothing. A new kind of event needs a helper and a call here, and its id must differ from
    // those of the others.
    std::vector<Banner> banners;
    addContests(banners, soloType::Solo_Player);
    addContests(banners, soloType::Solo_Alliance);
    addWarForThrone(banners);
    addCommentStars(banners);
    addDraw(banners);
    addMonthlyVip(banners);
    addFirstDays(banners);
    addMeals(banners);
    addLanterns(banners);
    addDiamonds(banners);
    addWarsOfKingdoms(banners);
    list->show<ActivityTypeCell>(std::move(banners));
}
