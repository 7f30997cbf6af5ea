/*
 * Shows the player's rank, defending team and remaining fights along with the opponents to
 * challenge, and leads to the hero selection, log, ranking and shop. What it draws is read from
 * arenaMgr and heroMgr; taps send requests or open windows, and arena events lead to refresh,
 * except a Record, which opens a replay. A one-second timer runs refreshRest, which also switches
 * the layout between resting and ready. Opponent cells are measured from the row's height, so the
 * row has to be placed before refreshOpponents runs.
 */
#include "app/controllers/arena/ArenaViewController.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/arena/ArenaBattleLog.h"
#include "app/controllers/arena/ArenaMoreInfo.h"
#include "app/controllers/arena/ArenaSelectHeroController.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/battle/HeroReplayLayer.h"
#include "app/controllers/trials/Trials.h"
#include "app/core/FigureHeight.h"
#include "app/logic/general/TextRules.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/GameTip/GameTipController.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/shop/TrialsTopWindow.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const ListedScreens arenaScreen{[](ScreenList& list) { list.add<ArenaViewController>("ArenaViewController"); }};

// Rank and victories come from the list entry, the rest from the opponent's team; without team
// data no tip opens.
void showTip(const tutorial::ArenaRankEntry& entry, Vec2 point)
{
    const auto* const team = arenaMgr().getOtherPlayerDataEx(entry.playerid());
    if (!team)
        return;
    ArenaOpponent opponent{
        .playerName = team->playername(),
        .icon = int(team->icon()),
        .playerRank = entry.playerrank(),
        .victoryNum = entry.victorynum(),
        .allianceName = team->alliancename(),
        .formationPower = team->formationpower()};
    for (const auto& hero : team->herodata())
        opponent.heroData.push_back(
            {.heroID = toObjectId(hero.heroid()), .pveLv = hero.pvelv(), .pveLayer = hero.pvelayer(), .pveStar = hero.pvestar()});
    GameTipController::show(point, opponent);
}

// One court behind all three.
void placeCourt(Node& court, float height, std::size_t card)
{
    // The picture keeps its shape of 640 to 300, is at least 300 high and is centred across all
    // 616 of the cards. Each card shifts it back by its own offset, so that the parts line up as
    // one: at a height of 300 it is 640 wide, and its left edge lies at -12, -220 and -428 in
    // cards 0, 1 and 2.
    constexpr float cards = 616, eachCard = 208;
    const float high = std::max(300.0f, height), wide = high * 640 / 300;
    court.setSize({wide, high});
    court.setPlacement({.left = (cards - wide) / 2 - eachCard * float(card), .bottom = 0});
}

// Who can't be challenged yet needs no button; he gets its room.
void hideChallenge(Node& card, float button)
{
    card.get("btn_challenge").setVisible(false);
    for (const char* const name : {"panel_land", "panel_player", "row_power"}) {
        // Works on a copy of the placement, which these panels must have, and changes only its
        // bottom; the other values stay as they were.
        Placement lower = *card.get(name).placement();
        lower.bottom -= button;
        card.get(name).setPlacement(lower);
    }
}

void showHero(Node& panel, const std::string& name)
{
    Node& ground = panel.add<Node>();
    ground.setPlacement({.bottom = 12, .middleX = true});
    // The tightest of three limits wins. A figure 90 wide with its head at 50, in a panel 216
    // high, could grow to 2 by width and 4 by height, so it gets 2; 3.2 caps small ones. The max
    // with 1 avoids dividing by zero.
    const float scale = std::min({3.2f, 180 / std::max(1.f, widthOf(name)), (panel.height() - 16) / std::max(1.f, headOf(name))});
    auto& figure = ground.add<Figure>(name);
    figure.setScale(scale);
    figure.setPosition({-middleOf(name) * scale, 0});
}

}

ArenaViewController::ArenaViewController()
{
    title = textOf("arena_title");
    setHorizon("horizon_camp");
    hasMoreInfo = true;
    addChild(loadLayout("arena_main_layer"));
    bindNodes(*this, {{"row_team", row_team},
                      {"row_opponents", row_opponents},
                      {"panel_rest", panel_rest},
                      {"lab_rank", lab_rank},
                      {"lab_power", lab_power},
                      {"lab_left", lab_left},
                      {"lab_rest", lab_rest},
                      {"btn_buy", btn_buy},
                      {"btn_others", btn_others}});
    btn_buy->onTap([this] { buyFight(); });
    btn_others->onTap([this] { askForOthers(); });
    // Without an opponent the selection is for the team that defends the own place.
    get<Button>("btn_change").onTap([] { gNavigationController->pushNew<ArenaSelectHeroController>(); });
    get<Button>("btn_cool_down").onTap([] {
        WaitingView::startWaiting();
        arenaMgr().ReqArenaCollCleanMgr();
    });
    get<Button>("btn_log").onTap([] {
        arenaMgr().ReqArenaBattleListMgr();
        functionCommon::addWidgetToCurWindowEx(std::make_unique<ArenaBattleLog>());
    });
    get<Button>("btn_ranking").onTap([] { functionCommon::openListed("RankDetailLayer"); });
    get<Button>("btn_shop").onTap([] { functionCommon::openListed("ArenaShopController"); });
}

void ArenaViewController::viewDidLoad()
{
    keep(arenaMgr().addModuleEventListener([this](const ArenaEvent& event) {
        if (event.kind != ArenaEvent::Record)
            return refresh();
        // Straight from a fight its team's screen has done its work.
        if (!arenaMgr().getIsPlayRecord() && navigationController->topViewController() != this)
            navigationController->popViewControllerAnimated();
        // The pop goes first, so that it acts on the stack as it was before the replay.
        enterHeroReplay();
    }));
    keep(scheduler().every(1s, [this] { refreshRest(); }));
    // A new size changes the panel first; the cells have to follow, as their court was measured
    // from the old height.
    keep(screen().resized().connect([this] {
        fitOpponents();
        refreshOpponents();
    }));
    fitOpponents();
    arenaMgr().ReqArenaBaseDataMgr();
    arenaMgr().ReqArenaChallengeListMgr();
    arenaMgr().ReqArenaRewardList();
    refresh();
}

void ArenaViewController::onEnter()
{
    SimpleControllerBase::onEnter();
    // Nothing here listens to the heroes, so their power and state are read again when the screen
    // is entered.
    refresh();
}

void ArenaViewController::btnMoreInfoCallback()
{
    functionCommon::addWidgetToCurWindowEx(std::make_unique<ArenaMoreInfo>());
}

void ArenaViewController::refresh()
{
    lab_rank->setText(functionCommon::convertkDecimalStyle(arenaMgr().getCurrentRank()));
    lab_left->setText(textOf(
        "arena_left", {{"count", std::to_string(arenaMgr().getArenaVitality()) + " / " + std::to_string(ArenaMgr::rules().FreeChallengeCount)}}));
    btn_buy->setVisible(arenaMgr().getArenaVitality() <= 0);
    refreshTeam();
    refreshOpponents();
    refreshRest();
}

// Shows the formation that defends, or the strongest team if none of its heroes is found. The row
// is rebuilt from scratch, and the power is summed over the heroes shown, including those greyed
// out as captured or dead.
void ArenaViewController::refreshTeam()
{
    row_team->removeChildren();
    const auto& heroes = heroMgr();
    const auto find = [&](const std::vector<ObjectId>& ids) {
        HeroMgr::Heroes found;
        for (const ObjectId id : ids)
            if (const HeroItem* const hero = heroes.GetHeroItemByID(id))
                found.push_back(hero);
        return found;
    };
    HeroMgr::Heroes team = find(arenaMgr().formation(arenaTroopType::DefArmy));
    if (team.empty())
        team = find(heroes.strongestTeam());
    std::int64_t power = 0;
    for (const HeroItem* const hero : team) {
        const auto& base = hero->data().baseproperty();
        power += hero->power(HeroLine::Trials);
        auto& cell = row_team->add<PveEquipCell>(
            PveEquipCell::Cell{.objectID = hero->id(), .layer = base.pvelayer(), .lv = base.pvelv(), .pveStar = base.pvestar()}, 86.f);
        cell.showStarPanel();
        const bool isGone = hero->state() == HeroState::BeCaptured || hero->state() == HeroState::Dead;
        cell.icon->setGrey(isGone);
        cell.img_error_state->setVisible(isGone);
    }
    lab_power->setText(functionCommon::convertkDecimalStyle(power));
}

// On a tall display they stand in the middle of their room, not in cards like towers.
void ArenaViewController::fitOpponents()
{
    // Room beyond the tallest size is split evenly above and below. At a screen height of 1424,
    // 200 are spare, so top becomes 456 and bottom 228, with 740 between them; at 1136 nothing is
    // spare and the panel gets the 652 that remain.
    constexpr float above = 356, below = 128, tallest = 740;
    const float spare = std::max(0.f, screen().size().height - above - below - tallest) / 2;
    get("panel_opponents").setPlacement({.left = 0, .right = 0, .top = above + spare, .bottom = below + spare});
}

void ArenaViewController::refreshOpponents()
{
    row_opponents->removeChildren();
    for (const auto* const entry : arenaMgr().opponents()) {
        const auto* const team = arenaMgr().getOtherPlayerDataEx(entry->playerid());
        // An opponent without team data gets no cell, and as the court's index is taken from the
        // children, the next one moves up without a gap.
        if (!team)
            continue;
        Node& cell = row_opponents->add<Node>();
        cell.setName("opponent_" + std::to_string(entry->playerrank()));
        cell.setPlacement({.grow = 1});
        Node& layout = cell.addChild(loadLayout("arena_player_model"));
        layout.get<Label>("lab_player_name").setText(team->playername());
        layout.get<Label>("lab_player_ranking").setText(functionCommon::convertkDecimalStyle(entry->playerrank()));
        layout.get<Label>("lab_combat_effect").setText(functionCommon::convertkDecimalStyle(team->formationpower()));
        Node& panel_player = layout.get("panel_player");
        constexpr float edges = 16, button = 80;
        const bool isResting = arenaMgr().restLeft() > 0;
        // The cell is already among the children, hence the minus 1. With a row 396 high the court
        // gets 300 with the button and 380 without it.
        placeCourt(layout.get("img_land"), row_opponents->height() - edges - (isResting ? 0 : button), row_opponents->children().size() - 1);
        if (isResting)
            hideChallenge(layout, button);
        // Takes a copy of the entry, since the arena's list may have changed by the time of the
        // tap.
        panel_player.onTap([&panel_player, entry = *entry] { showTip(entry, panel_player.worldBox().middle()); });
        // The hero with the most power stands for the team; a team without heroes gives end and no
        // figure.
        const auto best = std::ranges::max_element(team->herodata(), {}, &tutorial::ArenaHeroData::pvepower);
        if (best != team->herodata().end())
            showHero(panel_player, std::to_string(best->heroid().objectid()));
        layout.get("btn_challenge").onTap([this, opponent = ArenaSelectHeroController::Opponent{entry->playerid(), entry->playerrank()}] {
            // Checked at the tap, not when the cell is built, so the current number of fights
            // decides.
            if (arenaMgr().getArenaVitality() <= 0)
                return buyFight();
            gNavigationController->pushNew<ArenaSelectHeroController>(opponent);
        });
    }
}

void ArenaViewController::refreshRest()
{
    const std::int64_t heralds = arenaMgr().getChangeCoolTime();
    btn_others->setTitle(heralds > 0 ? functionCommon::getTimeStringBySeconds(heralds) : textOf("arena_others"));
    const std::int64_t left = arenaMgr().restLeft();
    const bool isResting = left > 0;
    // This runs every second, so the rebuild happens only when resting begins or ends. The row
    // must be placed first, because refreshOpponents measures it: while resting its bottom rises
    // from 78 to 146, and the button's from 16 to 84. refreshOpponents doesn't call back here, so
    // there is no loop.
    if (panel_rest->isVisible() != isResting) {
        panel_rest->setVisible(isResting);
        constexpr float restHeight = 68;
        btn_others->setPlacement({.bottom = isResting ? 16 + restHeight : 16, .middleX = true});
        row_opponents->setPlacement({.left = 12, .right = 12, .top = 56, .bottom = isResting ? 78 + restHeight : 78});
        refreshOpponents();
    }
    if (!isResting)
        return;
    lab_rest->setText(textOf("arena_challenge_cool_tip", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
    functionCommon::setPrice(get("btn_cool_down"), objectCateID::GOLD, ArenaMgr::rules().ClearCoolTimeCost);
}

void ArenaViewController::askForOthers()
{
    // While the wait runs, the button carries the time as its title and a tap only explains,
    // without a request.
    if (arenaMgr().getChangeCoolTime() > 0) {
        openWindow<SimpleTipWindow>({.title = textOf("tip_default_title"), .content = textOf("arena_change_cool_tip")});
        return;
    }
    arenaMgr().ReqArenaChallengeListMgr(ArenaMgr::Opponents::Others);
    refreshRest();
}

void ArenaViewController::buyFight()
{
    const int made = arenaMgr().getHaveBuyCount();
    if (!mayBuyMore(made, ArenaMgr::rules().BuyChallengeLimitCount - 1))  // he never reaches the limit itself
        return refuseMore("tip_buy_vitality_activated_vip");
    // made counts the purchases so far, so after 2 the text is given 3. Opening the window sends
    // nothing; the request lies in its callback.
    openWindow<TrialsTopWindow>({.titleDes = textOf("arena_buy_vitality"),
                                 .text = textOf("arena_buy_vitality_tip", {{"number", 1}, {"times", made + 1}}),
                                 .money = ArenaMgr::rules().BuyChallengeCountNeedMoney,
                                 .callBack = [] { arenaMgr().ReqArenaCountMgr(); }});
}
