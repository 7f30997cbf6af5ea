/*
 * Shows the chapters of the troop trials as a map with places to tap, along with the windows and
 * results that belong to them. The chapter list comes from troopTrialsMgr(): refresh() reads it to
 * settle which chapter to look at, showChapter() prepares the map, and addPlaces() fills it zone
 * by zone. A tap goes through enterZone(), which refuses, offers a choice for a zone won before,
 * or goes straight to the lineup. Results arrive as an event of the same manager and end in
 * showTrialResult(). Paging counts chapters from 1 by their place in the list, which is a
 * different number from their chapterid().
 */
#include "app/controllers/trials/TrialsController.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/battleModule/troop/BaseLegion.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/battle/TroopBattleResult.h"
#include "app/controllers/mail/MailDetailController.h"
#include "app/controllers/trials/TrialStage.h"
#include "app/controllers/trials/Trials.h"
#include "app/controllers/trials/TrialsChapterController.h"
#include "app/controllers/trials/TrialsChapterSelectLayer.h"
#include "app/core/Landscape.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/battle/WatchBattle.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace std::chrono_literals;

namespace {

// Gives the listed TrialsRewardWindow something to show, since its constructor needs a chest. In
// each reward the key is the object and the value its count.
tutorial::ChapterRewardPB exampleChest()
{
    tutorial::ChapterRewardPB chest;
    chest.set_zoneid(300006);
    // The first pair is spelled out because it fixes the element type; the bare braces after it
    // are then read as the same pair.
    for (const auto& [object, count] : {std::pair{342, 30}, {346, 20}, {341, 2000}}) {
        auto& reward = *chest.add_rewardlist();
        reward.set_key(object);
        reward.set_value(count);
    }
    return chest;
}

// The two windows need arguments to be built, so each is listed with a factory that supplies fixed
// ones.
const ListedScreens trialsScreen{[](ScreenList& list) {
    list.add<TrialsController>("TrialsController");
    list.add<MonsterSpecialLayer>("MonsterSpecialLayer", [] { return std::make_unique<MonsterSpecialLayer>(300004); });
    list.add<TrialsRewardWindow>("TrialsRewardWindow", [] { return std::make_unique<TrialsRewardWindow>(310000, exampleChest()); });
}};

// On the same road as the heroes' trials, but with fewer stops.
constexpr std::array points{1, 3, 6, 9, 12, 15, 18};

// Takes the number in the list, from 1, not a chapterid(). With four chapters, 4 gives the entry
// at index 3, while 0 and 5 give null. The pointer leads into the manager's own list, so callers
// fetch it anew and don't keep it.
const tutorial::ChapterPB* chapterAt(int number)
{
    const auto& chapters = troopTrialsMgr().getChapterListdata().chapterlist();
    return number >= 1 && number <= chapters.size() ? &chapters[number - 1] : nullptr;
}

// Some of those who wait in a zone, standing in its way.
void addGuards(Node& ground, int zone, Vec2 place)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    constexpr std::array around{Vec2{0, 4}, Vec2{-36, 26}, Vec2{36, 26}};
    // Two or three guards stand here: one troop in the row gives two figures of the same kind,
    // since the index wraps round, and five troops give three figures. A zone without a row gets
    // none, as row is tested before its list is read.
    for (std::size_t i = 0; row && i < std::min(around.size(), std::max<std::size_t>(2, row->TroopList.size())); ++i) {
        const auto vo = CreatureVO::get("creature");
        vo->camp = CreatureVODefine::CAMP_DEFFENCE;
        auto& guard = CreatureFactory::add<Figure>(ground, "Node3D", vo, &ground, std::to_string(row->TroopList[i % row->TroopList.size()].key));
        guard.setScale(1.35f);
        guard.lookLeft(place.x > 320);
        guard.setPosition(place + around[i]);
        // The higher up a guard stands, the lower his order: -2 for the one in front, -24 for the
        // two behind him.
        guard.setOrder(2 - int(around[i].y));
        // They stand about the place itself, which is what should be tapped.
        guard.setTouchable(false);
    }
}

// A chest lies at a chapter's end, and whoever earns it is led on to the next one: so it waits on every map.
struct EarnedChest {
    int chapter = 0;
    const tutorial::ChapterRewardPB* chest = nullptr;
};
// Takes the first chest in list order that is unclaimed and whose zone has been won. The chapter
// is its chapterid(), as getBattleReward() is later given it, and the chest points into the
// manager's list, so the result is for use at once. Without such a chest the pointer is null.
EarnedChest earnedChest()
{
    for (const auto& chapter : troopTrialsMgr().getChapterListdata().chapterlist())
        for (const auto& chest : chapter.specialrewardlist())
            if (!chest.isclaim() && troopTrialsMgr().CheckZoneIsCrossPVP(chest.zoneid()))
                return {chapter.chapterid(), &chest};
    return {};
}

}

// The number is kept in wanted_ until the first refresh(), because how far the player has come is
// worked out there.
TrialsController::TrialsController(int chapterNumber) : wanted_(chapterNumber)
{
    speaker = WhoSpeaks::officer;
    hasMoreInfo = true;
    addChild(loadLayout("troop_chapter_layer"));
    // Fills the node pointers, which have no value before this, so it must come ahead of each use
    // of them below.
    bindNodes(*this, {{"panel_center", panel_center},
                      {"btn_chest", btn_chest},
                      {"lab_live", lab_live},
                      {"img_arraw_left", img_arraw_left},
                      {"img_arraw_right", img_arraw_right},
                      {"btn_next_zone", btn_next_zone}});
    // Steps without looking at the ends, since showChapter() clamps: with 3 as the highest, a step
    // from 3 to 4 ends at 3 again.
    const auto turn = [this](int step) {
        chapter_ += step;
        showChapter();
    };
    img_arraw_left->onTap([turn] { turn(-1); });
    img_arraw_right->onTap([turn] { turn(1); });
    get<Button>("btn_map").onTap([this] {
        if (const tutorial::ChapterPB* const chapter = chapterAt(chapter_))
            navigationController->pushNew<TrialsChapterController>(chapter->chapterid(), chapter_);
    });
    get<Button>("img_plus").onTap([] { openBuyWindow({BuyPortion::TroopStamina}); });
    btn_chest->onTap([this] { openChest(); });
    // The jump has no offset, so the chest lands where it started: a hop 12 high every 1620 ms,
    // pause included.
    btn_chest->run(forever(sequence(delay(1200ms), jumpBy(420ms, Vec2{}, 12))));  // once it has its place
}

void TrialsController::viewDidLoad()
{
    // A result is shown even if this page isn't running. New chapters are passed over in that
    // case, as onEnter() refreshes anyway.
    keep(troopTrialsMgr().addModuleEventListener([this](const TroopTrialsEvent& event) {
        if (event.kind == TroopTrialsEvent::Result)
            showTrialResult();
        else if (event.kind == TroopTrialsEvent::Chapters && isRunning())
            refresh();
    }));
    keep(gViewEvent.addEventListener<event_refresh_chapter_list>([this] { refreshVitality(); }));
    // Asked for after the listener is in place, so that the answer finds it. A list that is
    // already there isn't asked for again.
    if (troopTrialsMgr().getChapterListdata().chapterlist().empty())
        troopTrialsMgr().getChapterList();
}

void TrialsController::onEnter()
{
    SimpleControllerBase::onEnter();
    refresh();
}

void TrialsController::btnMoreInfoCallback()
{
    openWindow<SimpleTipWindow>({.title = textOf("more_info"), .content = textOf("troop_trials_info")});
}

// Whoever has opened a chapter is led there, else he sees what he looked at last.
void TrialsController::refresh()
{
    const auto& chapters = troopTrialsMgr().getChapterListdata().chapterlist();
    const auto next = std::ranges::find_if(chapters, [](const auto& chapter) { return !chapter.cross(); });
    // The number of the first chapter not yet won. With two of five won it is 2 + 1 = 3; with all
    // five won the search ends past the list and 6 is cut to 5; an empty list gives 1.
    const int highest = std::min(int(next - chapters.begin()) + 1, std::max(1, chapters.size()));
    // The page moves only if the highest chapter has changed, so another refresh leaves the player
    // at the chapter he paged to.
    if (std::exchange(highest_, highest) != highest)
        chapter_ = highest;
    // Comes after the jump to the highest so that it can overrule it. The exchange sets wanted_ to
    // 0, so a wish counts once, and it can't lead beyond what has been reached.
    if (wanted_ > 0)
        chapter_ = std::min(std::exchange(wanted_, 0), highest);
    showChapter();
    refreshVitality();
}

void TrialsController::refreshVitality()
{
    showStamina(*lab_live, objectCateID::Vitality, WholeDefine::MAX_Vitality);
}

void TrialsController::showChapter()
{
    // The upper bound is at least 1 because highest_ is 0 before the first refresh(), and
    // std::clamp needs bounds in the right order.
    chapter_ = std::clamp(chapter_, 1, std::max(1, highest_));
    img_arraw_left->setVisible(chapter_ > 1);
    img_arraw_right->setVisible(chapter_ < highest_);
    // Null as long as the list is empty. The title then takes the name of firstChapter and the map
    // stays without places.
    const tutorial::ChapterPB* const chapter = chapterAt(chapter_);
    constexpr int firstChapter = 310000;
    title = textOf("title_trials_chapter",
                   {{"chapterNum", chapter_}, {"chapterName", DescriptionLT::GetName(chapter ? chapter->chapterid() : firstChapter)}});
    // The heading is shared by the pages, so a page that isn't on top must leave it alone.
    if (navigationController && navigationController->topViewController() == this)
        navigationController->SetTopTitle(title);
    // A new map is built for another chapter only; otherwise the old one is kept and refilled. On
    // the first run the exchange is skipped, which is why shown_ is set again below.
    if (!map_ || std::exchange(shown_, chapter_) != chapter_) {
        panel_center->removeChildren();
        // The panel owns the map. removeChildren() has just dropped the old one, so map_ must be
        // set before anything uses it.
        map_ = &panel_center->addChild(std::make_unique<TrialsChapterSelectLayer>(TrialsLogic::getPVPMapIndexByChapter(chapter_)));
        shown_ = chapter_;
    }
    // Without this, a refresh of the same chapter would add its places a second time.
    map_->clear();
    // Hidden until addPlaces() meets an open zone that isn't won; its visibility also serves there
    // as the sign that one was found.
    btn_next_zone->setVisible(false);
    btn_chest->setVisible(earnedChest().chest != nullptr);
    if (chapter)
        addPlaces(*chapter);
}

void TrialsController::addPlaces(const tutorial::ChapterPB& chapter)
{
    // Runs along the road to where the player stands. With zones 1 to 3 won and zone 4 open it
    // goes 1, 3, 6 and ends at 9.
    int current = points.front();
    // Zones beyond the seven points have no place on the road and are left out.
    for (int i = 0; i < std::min(chapter.zonelist_size(), int(points.size())); ++i) {
        const auto& zone = chapter.zonelist(i);
        const int point = points[std::size_t(i)], id = zone.zoneid();
        TrialsChapterSelectLayer::Place place{.order = point, .zone = id, .number = std::to_string(i + 1)};
        // Won is asked first, so a zone that is both won and open counts as won.
        place.state = zone.cross()  ? TrialsChapterSelectLayer::Place::Won
                      : zone.open() ? TrialsChapterSelectLayer::Place::Next
                                    : TrialsChapterSelectLayer::Place::Closed;
        // With several rewards, or without a row, good stays 0 and the place shows no single one.
        if (const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(id); row && row->BaseReward.size() == 1)
            place.good = row->BaseReward.front().key;
        // The id is copied, since the tap comes long after this loop and its zone reference are
        // gone.
        place.tapped = [this, id] { enterZone(id); };
        map_->addPlace(place);
        if (zone.cross())
            current = point;
        if (zone.cross() || !zone.open())
            continue;
        current = point;
        map_->markNext(point);
        addGuards(map_->ground(), id, chapterPoint(point) + Vec2{0, 26});
        btn_next_zone->setVisible(true);
        btn_next_zone->setTitle(textOf("trials_next_zone", {{"chapter", chapter_}, {"zone", i + 1}, {"name", DescriptionLT::GetName(id)}}));
        btn_next_zone->onTap([this, id] { enterZone(id); });
    }
    map_->showNext(current, btn_next_zone->isVisible());
}

void refuseZone()
{
    openWindow<SimpleTipWindow>({.title = textOf("tip_default_title"), .content = textOf("tip_cross_normal_2")});
}

void TrialsController::enterZone(int zone)
{
    // Asks the manager at the tap instead of trusting the state drawn on the map, which closed
    // places share: they can be tapped too and are refused here.
    if (!troopTrialsMgr().isZoneOpen(zone))
        return refuseZone();
    if (troopTrialsMgr().CheckZoneIsCrossPVP(zone))
        functionCommon::addWidgetToCurWindowEx(std::make_unique<MonsterSpecialLayer>(zone));
    else
        openTrialLineup(zone, TrialKind::Fight);
}

// A fight is watched, a sweep only told.
void showTrialResult()
{
    if (!troopTrialsMgr().takeResultNews())
        return;
    // A reference to the manager's data; whatever the buttons need later is copied out of it
    // below.
    const tutorial::MailBattleResultPB& result = troopTrialsMgr().getBattleResultData();
    if (!troopTrialsMgr().isSweep())
        return watchBattle(result, true);
    // A bare node over the whole screen serves as the window, so removing it takes the result page
    // along.
    Node& window = functionCommon::addWidgetToCurWindow(std::make_unique<Node>());
    window.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    const auto close = [&window] { window.remove(); };
    auto& page = window.add<TroopBattleResult>(result, close, close);
    const auto again = [&window, zone = int(result.definfo().id()), isWon = result.win()] {
        window.remove();
        if (isWon)
            sweepAgain(zone);
        else
            askToSweepAgain(zone);
    };
    page.addButton("btn_again", textOf("lab_shaodan"), again, TroopBattleResult::Way::Aside);
    // Capturing result copies the whole message, so the report still tells of this battle if the
    // manager has a newer one by then.
    page.addLook("btn_get", textOf("mail_look"), [&page, result] { showTrialReport(result, &page); });
    for (const auto* const name : {"btn_out", "btn_again"})
        page.get(name).setWidth(208);  // three in a row
}

void TrialsController::openChest()
{
    // Looked up again at the tap, because the chest that made the button visible may have been
    // claimed since.
    if (const EarnedChest earned = earnedChest(); earned.chest)
        functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsRewardWindow>(earned.chapter, *earned.chest));
}

MonsterSpecialLayer::MonsterSpecialLayer(int zone) : WindowBase(DescriptionLT::GetName(zone))
{
    setName("troop_zone_info");
    Node& layout = addToWindow(loadLayout("troop_zone_info"));
    fitTo(layout.height());
    // A zone without a row still gets its title and buttons, but no land, rewards, cost or guards.
    if (const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone)) {
        layout.get<Image>("img_land").setPicture(battleLand(TrialsLogic::getPVPMapIndexByChapter(TrialsLogic::changePVPZoneIdToChapter(zone))));
        layout.get<RewardLine>("rewards").show(gainsOf(row->BaseReward));
        layout.get<Label>("lab_cost").setText(std::to_string(int(row->EnterCond.value(objectCateID::Vitality))));
        constexpr float middle = 256, apart = 166;
        // Spreads the troops evenly about the middle: one stands at 256, two at 173 and 339, three
        // at 90, 256 and 422.
        float x = middle - apart / 2 * float(row->TroopList.size() - 1);
        for (const auto& [troop, lv, count] : row->TroopList) {
            constexpr int figures = 6;
            auto& block = layout.get("panel_guards").add<BaseLegion>(troop, std::llround(count), false, figures);
            // Subtracting the block's own middle puts its centre at x, however wide the troop is.
            block.setPosition({x - block.middle().x, 60});
            block.exercise();
            x += apart;
        }
    }
    // Both buttons share this way and differ just in the kind of trial they hand on.
    const auto go = [this, zone](TrialKind kind) {
        closeWindow();
        openTrialLineup(zone, kind);
    };
    // A sweep is offered for zones already won; the window itself can also be opened for others.
    layout.get("btn_sweep").setVisible(troopTrialsMgr().CheckZoneIsCrossPVP(zone));
    layout.get<Button>("btn_sweep").onTap([go] { go(TrialKind::Sweep); });
    layout.get<Button>("btn_attack").onTap([go] { go(TrialKind::Fight); });
}

TrialsRewardWindow::TrialsRewardWindow(int chapter, const tutorial::ChapterRewardPB& chest) : WindowBase(textOf("troop_chest"))
{
    Node& layout = addToWindow(loadLayout("troop_chest"));
    fitTo(layout.height());
    layout.get<RewardLine>("rewards").show(gainsOf(chest.rewardlist()));
    // The zone id is copied because the chest is a reference that the window doesn't keep. The
    // chapter must be a chapterid(), as earnedChest() gives it.
    layout.get<Button>("btn_get").onTap([this, chapter, zone = chest.zoneid()] {
        troopTrialsMgr().getBattleReward(chapter, zone);
        closeWindow();
    });
}
