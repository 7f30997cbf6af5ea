/*
 * Shows the page of one player, his own or somebody else's, and adds the acts that belong to it.
 * The page draws at once from the records already known, asks for fresh ones, and draws again when
 * an event for this player arrives. A refresh goes through head, stats, acts and facts, each of
 * which reads the record anew. The acts are static entries in a shared list, so the page learns
 * what it may offer only from their state functions. isOwn() decides what is private: the icon
 * choice, the badges and the parts of the power.
 */
#include "app/controllers/player/PlayerInfoController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/WholeDefineCity.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/controllers/player/GainViewController.h"
#include "app/models/task/AchievementMgr.h"
#include "app/views/alliance/AllianceListCell.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/player/LordPortrait.h"
#include "app/views/player/FactSheet.h"
#include "app/views/player/PlayerActs.h"
#include "app/views/player/SetIconWindow.h"
#include "app/views/task/AchievementSetIconWindow.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/player/PlayerRow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ScrollView.h"

using functionCommon::convertkDecimalStyle;
using functionCommon::convertNumberToK;

namespace {

const MakerOf<PlayerInfoWish, UIViewController> infos{[](const PlayerInfoWish& wish) { return std::make_unique<PlayerInfoController>(wish.player); }};
// Opened from the list, the page shows the player himself.
const ListedScreens playerInfo{[](ScreenList& list) {
    list.add<PlayerInfoController>("PlayerInfoController", [] { return std::make_unique<PlayerInfoController>(playerMgr().GetPlayerid()); });
}};

PlayerRecordPtr recordOf(std::int64_t player)
{
    return otherMgr().GetPlayerData(player).player;
}

// Where his people live, unless his city wears a look that was bought.
std::string landOf(std::int64_t player)
{
    const CityRecordPtr city = otherMgr().GetCityData(player, cityMgr().id());  // the first city of everybody
    // Looks up to Face_UD have a picture of their own here; a higher one, or a city that isn't
    // known, falls back to Face_Default.
    const int look = city ? city->surface() : CityModtype::Face_Default;
    return "hero_cell_race_bkg_" + std::to_string(look <= CityModtype::Face_UD ? look : CityModtype::Face_Default);
}

void goThere(std::int64_t player)
{
    if (const auto city = otherMgr().getCityPoint(player))
        gNavigationController->gotoWorldMapPos(city->point);  // screens stay open before a locked gate
}

PlayerAct::State withCity(std::int64_t player)
{
    // Without a known city there is nowhere to go, so the act is hidden. Otherwise
    // PlayerAct::others() decides.
    return otherMgr().getCityPoint(player) ? PlayerAct::others(player) : PlayerAct::State::Hidden;
}

void showHeroes(std::int64_t player)
{
    // The player's own heroes open in their usual screen, somebody else's in a HeroPage made for
    // that player.
    const bool isOwn = PlayerAct::own(player) == PlayerAct::State::On;
    gNavigationController->pushViewController(isOwn ? GetHeroControllerType() : std::make_unique<HeroPage>(HeroLine::Leader, ObjectId{}, player));
}

void showAchievements(std::int64_t player)
{
    if (PlayerAct::own(player) == PlayerAct::State::On)
        functionCommon::openListed("AchievementViewController");
    else
        openWindow<AchievementSetIconWindow>(player);
}

PlayerAct::State always(std::int64_t)
{
    return PlayerAct::State::On;
}

// Kept off the page, since there it would only open the same page once more.
const PlayerAct look{
    PlayerActOrder::Look,
    {.name = "btn_info",
     .title = "chat_info_msg",
     .state = always,
     .act = [](std::int64_t player) { gNavigationController->pushNew<PlayerInfoController>(player); },
     .onPage = false}};
const PlayerAct heroes{
    PlayerActOrder::Heroes,
    {.name = "btn_heroes", .title = "player_info_btn_hero", .picture = "icon_helmet_crested", .state = always, .act = showHeroes, .inWindow = false}};
const PlayerAct bonuses{
    PlayerActOrder::Bonuses,
    {.name = "btn_boost",
     .title = "boost",
     .picture = "icon_potion_red_medium",
     .state = PlayerAct::own,
     .act = [](std::int64_t) { gNavigationController->pushNew<GainViewController>(); },
     .inWindow = false}};
const PlayerAct letter{
    PlayerActOrder::Mail,
    {.name = "btn_mail", .title = "chat_info_send_mail", .picture = "icon_letter", .state = PlayerAct::others, .act = [](std::int64_t player) {
         gNavigationController->pushNew<MailSendController>(player);
     }}};
// count takes no player: it knows only the own achievements. showActs() therefore asks for it only
// on the own page.
const PlayerAct achievements{
    PlayerActOrder::Achievements,
    {.name = "btn_achievements",
     .title = "achieventment_title",
     .picture = "icon_trophy",
     .state = always,
     .act = showAchievements,
     .inWindow = false,
     .count = [] { return achievementMgr().getAchievementCanGetNum(); }}};
const PlayerAct onMap{PlayerActOrder::GoThere,
                      {.name = "btn_goto", .title = "btn_title_goto", .picture = "icon_boots_elven", .state = withCity, .act = goThere}};

} // namespace

PlayerInfoController::PlayerInfoController(std::int64_t player) : player_(player)
{
    title = textOf(isOwn() ? "player_info_title" : "btn_title_data");
    addChild(loadLayout("player_info"));
    if (isOwn())
        get("btn_icon").onTap([] { openWindow<SetIconWindow>(); });
    // What a number means is told as long as a finger rests on it.
    Node& tip = get("panel_tip");
    const auto hide = [&tip](const Touch&) { tip.setVisible(false); };
    // Each name serves twice: "kill" finds the node stat_kill and the text player_info_tip_kill,
    // so layout and texts must use the same words. The handlers copy stat because the loop's
    // string is gone when a finger comes down. One tip panel serves all four, and a cancelled
    // touch hides it just like an ended one.
    for (const std::string stat : {"power", "kill", "loyalty", "rose"}) {
        const auto tell = [this, &tip, stat](const Touch&) {
            get<Label>("lab_tip").setText(textOf("player_info_tip_" + stat));
            tip.setVisible(true);
            return true;
        };
        get("stat_" + stat).onTouch({.began = tell, .moved = {}, .ended = hide, .cancelled = hide});
    }
}

bool PlayerInfoController::isOwn() const
{
    return player_ == playerMgr().GetPlayerid();
}

void PlayerInfoController::viewDidLoad()
{
    auto& others = otherMgr();
    // Events for other players are left out, or the page would redraw for people it doesn't show.
    keep(others.addModuleEventListener([this](const PlayerEvent& event) {
        if (event.PlayerID == player_)
            redrawLater();
    }));
    // Achievements matter only to the badge on the own page, so the list is asked for only there,
    // after the listener is in place.
    if (isOwn()) {
        redrawOn(achievementMgr());
        redrawOn(commentMgr());
        achievementMgr().getAchievementList();
    }
    redrawOn(activityMgr());  // some of what can be done with him belongs to an event
    // The request follows the listeners, so its answer leads to a redraw. The call below doesn't
    // wait for it and shows what is known so far.
    others.reqPlayerByID(player_);
    refreshViewdata();
}

void PlayerInfoController::refreshViewdata()
{
    showHead();
    showStats();
    showActs();
    showFacts();
}

void PlayerInfoController::showHead()
{
    const PlayerRecordPtr record = recordOf(player_);
    const tutorial::NotityPlayerPB& lord = *record;
    const auto city = otherMgr().getCityPoint(player_);
    // Membership needs a name as well: a record that says inalliance() but has no alliance name
    // yet is shown as alone, not with an empty label.
    const bool isMember = lord.inalliance() && !lord.alliancename().empty();
    get<Image>("img_land").setPicture(landOf(player_));
    get<Image>("img_lord").setPicture(portraitOf(lord.icon()));
    get<Label>("lab_name").setText(lord.playername());
    get<Label>("lab_id").setText(textOf(isOwn() ? "player_ID" : "player_info_number", {{"ID", lord.playerid()}}) +
                                 (city ? "  " + firstNames::chosenFor(player_, city->name) : ""));
    // Level 0 would ask for a picture v0, so 1 is the least. Whether the picture is seen depends
    // on vipbuff() alone.
    get<Image>("img_vip").setPicture("v" + std::to_string(std::max(lord.viplv(), 1)));
    get("img_vip").setVisible(lord.vipbuff() == 1);
    // A title of 0 means none: icon and label are hidden, and no name or picture is looked up for
    // it.
    const int title = lord.thronetitleid();  // from the king
    get("img_title").setVisible(title != 0);
    get("lab_title").setVisible(title != 0);
    get<Label>("lab_title").setText(title != 0 ? DescriptionLT::GetName(title) : std::string{});
    if (title != 0)
        get<Image>("img_title").setPicture(DescriptionLT::GetIcon(title));
    get("panel_alliance").setVisible(isMember);
    get("lab_alone").setVisible(!isMember);
    // The pictures and the name inside the alliance panel are left as they were, which doesn't
    // show because the panel is hidden above.
    if (!isMember)
        return;
    get<Image>("img_badge").setPicture(AllianceLogic::badgePicture(lord.allheraldrytop()));
    get<Image>("img_post").setPicture(pictureOfPost(lord.alliancepost()));
    get<Label>("lab_alliance").setText(nameWithTag(lord.alliancetay(), lord.alliancename()));
}

void PlayerInfoController::showStats()
{
    const PlayerRecordPtr record = recordOf(player_);
    const tutorial::NotityPlayerPB& lord = *record;
    get<Label>("lab_power").setText(convertNumberToK(double(lord.power())));
    get<Label>("lab_kill").setText(convertNumberToK(double(lord.kills())));
    // Outside an alliance this is 0, whatever number the record still carries.
    get<Label>("lab_loyalty").setText(lord.inalliance() ? convertNumberToK(double(lord.allianceloyalty())) : "0");
    get<Label>("lab_rose").setText(std::to_string(lord.diamondsum()));
}

void PlayerInfoController::showActs()
{
    Node& panel = get("acts");
    // The tiles are built anew on each refresh, because any act's state may have changed. The
    // layout count further down relies on the panel holding nothing but these tiles.
    panel.removeChildren();
    for (const PlayerAct::Param& act : PlayerAct::all()) {
        const PlayerAct::State state = act.state(player_);
        if (!act.onPage || state == PlayerAct::State::Hidden)
            continue;
        // The cast isn't checked, so the root of player_info_act has to be a Button.
        auto& button = static_cast<Button&>(panel.addChild(loadLayout("player_info_act")));
        button.setName(std::string{act.name});
        button.get<Label>("lab_title").setText(textOf(act.title));
        button.get<Image>("img_icon").setPicture(act.picture);
        // An act that is Off keeps its place, dimmed and without effect; only Hidden ones are left
        // out.
        button.get("img_icon").setOpacity(state == PlayerAct::State::On ? 1 : 0.45f);
        button.setEnabled(state == PlayerAct::State::On);
        // The act and the player's id are copied, so the handler needs neither the loop's
        // reference nor this page.
        button.onTap([act, player = player_] { act.act(player); });
        if (isOwn() && act.count)
            BadgeLayer::show(button, act.count());
    }
    // Rows of the same length: a single tile would look forgotten below the others.
    constexpr int mostInRow = 6;
    constexpr float gap = 8;
    // Rows are rounded up first, then the tiles are spread over them. Seven tiles need (7 + 5) / 6
    // = 2 rows and so (7 + 1) / 2 = 4 columns: they stand as 4 and 3 instead of 6 and 1. With no
    // tiles at all, rows would be 0 and the division for the columns would fail, hence the least
    // of 1.
    const int acts = std::max(1, static_cast<int>(panel.children().size())), rows = (acts + mostInRow - 1) / mostInRow;
    const int columns = (acts + rows - 1) / rows;
    static_cast<engine::Arrange&>(panel).setColumns(columns);
    // The tiles of a full row and the gaps between them fill the design width less 24. If that
    // width were 640, four columns would give (640 - 24 + 8) / 4 - 8 = 148, and 4 * 148 + 3 * 8 is
    // 616 again. The gap is added first because a row has one gap fewer than it has tiles.
    for (const auto& tile : panel.children())
        tile->setWidth((engine::Screen::designSize.width - 24 + gap) / static_cast<float>(columns) - gap);
}

// What the parts of somebody's power are is his own affair.
void PlayerInfoController::showFacts()
{
    const PlayerRecordPtr record = recordOf(player_);
    const tutorial::NotityPlayerPB& lord = *record;
    // The question marks stay for other players, and also for the player himself while there is no
    // current city to count from.
    std::string ofHeroes = "???", buildings = "???", troops = "???";
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (isOwn() && city) {
        const auto& barracks = barracksMgr();
        ofHeroes = convertkDecimalStyle(heroMgr().getHeroPvpPower());
        buildings = convertkDecimalStyle(BuildingLogic::GetBuildPower(*city));
        // This is a copy, so the helpers added below don't end up in the barracks' own armies.
        std::vector<Soldiers> armies = barracks.armies();
        for (const auto& helpers : embassyMgr().GetHelpdefenseData()) {
            // Each entry from embassyMgr() becomes an army of its own, to be counted along with
            // those from the barracks. Counts are summed, so a troopid that comes twice with 100
            // and 50 gives 150.
            Soldiers& away = armies.emplace_back();
            for (const auto& troop : helpers.troopDataList)
                away[troop.troopid()] += troop.count();
        }
        troops = convertkDecimalStyle(std::int64_t(BarracksLogic::getTroopPower(barracks, armies)));
    }
    Node& facts = get("facts");
    facts.removeChildren();
    // The total comes from the player's record and the parts from the managers for hero, building
    // and troop data. Nothing here makes the parts add up to the total.
    facts.addChild(factSheet(textOf("player_info_power"), {{textOf("player_info_power_all"), convertkDecimalStyle(lord.power())},
                                                           {textOf("player_info_power_hero"), ofHeroes},
                                                           {textOf("player_info_power_build"), buildings},
                                                           {textOf("player_info_power_troop"), troops}}));
    // These numbers come from the record alone, so they are shown for everybody.
    facts.addChild(factSheet(
        textOf("player_info_battle_data"),
        {{textOf("player_info_battle_win"), convertkDecimalStyle(lord.battlewin())},
         {textOf("player_info_battle_lost"), convertkDecimalStyle(lord.battlelost())},
         {textOf("player_info_attack_win"), convertkDecimalStyle(lord.attackwin())},
         {textOf("player_info_attack_lost"), convertkDecimalStyle(lord.attacklost())},
         {textOf("player_info_defense_win"), convertkDecimalStyle(lord.defensewin())},
         {textOf("player_info_defense_lost"), convertkDecimalStyle(lord.defenselost())},
         {textOf("player_info_battle_ratio"), functionCommon::numberText(functionCommon::round(lord.battleratio(), 2))},
         {textOf("player_info_troops_skilled"), convertkDecimalStyle(lord.troopskilled())},
         {textOf("player_info_troops_lost"), convertkDecimalStyle(lord.troopslost())},
         {textOf("player_info_city_destroy"), convertkDecimalStyle(lord.citydestroy())},
         {textOf("player_info_city_lost"), convertkDecimalStyle(lord.citylost())},
         {textOf("player_info_kill_monster"), convertkDecimalStyle(lord.killmonster())}}));
}
