/*
 * Shows the chapters of the heroes' trials, normal and elite, as a map with places to tap. kind_
 * and chapter_ say what is on view; refresh(), showKind() and showNeighbour() change them and hand
 * over to showChapter(), which prepares the map and lets addPlaces() fill it from the zone table
 * and from what trialsMgr() knows of each zone. The news of a zone just won steers the walker and
 * the first view, and is used up when the chapter has been drawn. Stamina runs beside this on a
 * timer of one second.
 */
#include "app/controllers/trials/TrialsPVEController.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/events/TrialsEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/controllers/hero/HeroLists.h"
#include "app/controllers/trials/TrialsChapterSelectLayer.h"
#include "app/controllers/trials/Trials.h"
#include "app/controllers/trials/TrialsZoneInfoWindow.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/logic/general/TextRules.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "engine/Preferences.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Button.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const ListedScreens trialsPVE{[](ScreenList& list) { list.add<TrialsPVEController>("TrialsPVEController"); }};

// Elite zones stand on every third point: the first at 3, the second at 6, the sixth at 18.
constexpr int placesPerEliteZone = 3;

// Normal and elite chapters share one range of ids, split at firstEliteChapter. An empty list is
// how the callers tell that there is no such chapter.
std::vector<const PVEZoneRow*> zonesOf(int chapter)
{
    return chapter < TrialsLogic::firstEliteChapter ? WorldMapLT::GetNormalChapterList(chapter) : WorldMapLT::GetEliteChapterList(chapter);
}

// Gives 0 if no boss is among the monsters, which a Place takes as a plain stone.
int captainOf(int zone)
{
    for (const auto& monster : WorldMapLT::GetPVEZoneMonsterIII(zone))
        if (monster.monsterType == PVERoleType::PVEHERO_ZONEBOSS)
            return monster.monsterID;
    return 0;
}

void tell(const std::string& text)
{
    openWindow<SimpleTipWindow>({.title = textOf("tip_default_title"), .content = text});
}

// Whoever watches how far players get hears of each chapter once.
void reportChapterEnds()
{
    // Chapter ends lie 18 zones apart: 340017, 340035 and so on to 340161 for the ninth.
    constexpr int first = 340017, zones = 18, chapters = 9;
    for (int zone = first; zone < first + zones * chapters; zone += zones) {
        // keptAs() is part of the key, so the marks of different players stay apart.
        const std::string key = "handle" + std::to_string(zone) + playerMgr().keptAs();
        if (engine::preferences().text(key, "no") != "no" || !trialsMgr().CheckZoneIsCross(zone))
            continue;
        dataAnalysisMgr().EndChapter(zone);
        // One chapter is reported per call; a second one waits for the next refresh().
        return engine::preferences().set(key, "yes");
    }
}

} // namespace

TrialsPVEController::TrialsPVEController() : TrialsPVEController(Param{}) {}

TrialsPVEController::TrialsPVEController(Param param) : param_(param)
{
    speaker = WhoSpeaks::officer;
    addChild(loadLayout("PVE_chapter_layer"));
    bindNodes(*this,
              {{"panel_center", panel_center},
               {"img_live_banner", img_live_banner},
               {"lab_live", lab_live},
               {"lab_time", lab_time},
               {"lab_stars", lab_stars},
               {"img_normal", img_normal},
               {"img_elite", img_elite},
               {"img_arraw_left", img_arraw_left},
               {"img_arraw_right", img_arraw_right},
               {"btn_next_zone", btn_next_zone},
               {"btn_heroes", btn_heroes},
               {"img_ready", img_ready}});
    // A chapter that was asked for also settles the kind, so the two can't disagree.
    if (param_.chapterID)
        kind_ = TrialsLogic::GetPVEChapterType(*param_.chapterID);
    // May come out as 0, for which refresh() puts in the first chapter of the kind.
    chapter_ = param_.chapterID.value_or(trialsMgr().GetPVEChapterIndex(kind_));

    img_normal->onTap([this] { showKind(PVEZoneType::PVENormalZone); });
    img_elite->onTap([this] { showKind(PVEZoneType::EliteZone); });
    img_arraw_left->onTap([this] { showNeighbour(-1); });
    img_arraw_right->onTap([this] { showNeighbour(1); });
    img_live_banner->onTap(openVitalityWindow);
    get<Button>("img_plus").onTap(openVitalityWindow);
    btn_heroes->onTap([] { gNavigationController->pushNew<HeroNewListView>(HeroLine::Trials); });
    img_ready->run(forever(sequence(delay(3s), jumpBy(420ms, Vec2{}, 8))));  // once it has its place
}

void TrialsPVEController::viewDidLoad()
{
    // Events are passed over while the page isn't running, since onEnter() refreshes it on return.
    keep(trialsMgr().addModuleEventListener([this](const TrialsEvent& event) {
        if (event.kind == TrialsEvent::Zones && isRunning())
            refresh();
    }));
    keep(heroMgr().addModuleEventListener([this](const HeroEvent&) {
        if (isRunning())
            updateHeroState();
    }));
    keep(gViewEvent.addEventListener<event_refresh_chapter_list>([this] { refreshVitality(); }));
    keep(gViewEvent.addEventListener<event_pve_vitality_timer_refresh>([this] { refreshVitality(); }));
    // Keeps the countdown moving between the events.
    keep(scheduler().every(std::chrono::seconds{1}, [this] { refreshVitality(); }));
    trialsMgr().ReqGetPveVitalityTimeData();
}

void TrialsPVEController::onEnter()
{
    SimpleControllerBase::onEnter();
    refresh();
}

void TrialsPVEController::refresh()
{
    // Back from a battle that opened a chapter, the player is led there first.
    if (trialsMgr().GetIsNewChapterOpen() && trialsMgr().GetIsNewZoneCross())
        chapter_ = trialsMgr().GetPVEChapterIndex(kind_);
    // 0 means that no chapter is known yet.
    if (!chapter_)
        chapter_ = kind_ == PVEZoneType::EliteZone ? TrialsLogic::firstEliteChapter : TrialsLogic::firstChapter;
    // Has to follow the check for a new chapter above, because drawing ends by resetting the news
    // of a won zone that the check reads.
    showChapter();
    refreshVitality();
    updateHeroState();
    reportChapterEnds();
}

// Some hero can take a step before the next fight.
void TrialsPVEController::updateHeroState()
{
    img_ready->setVisible(heroEntries::canAnyGrow(HeroLine::Trials));
}

void TrialsPVEController::refreshVitality()
{
    const auto count = playerMgr().GetGoodsCount(objectCateID::PVE_HERO_VITALITY);
    // A castle level of 0 is looked up as level 1.
    const int most = WorldMapLT::GetPVEVitalityMaxNum(std::max(1, cityMgr().GetBuildCastleLv()));
    showStamina(*lab_live, objectCateID::PVE_HERO_VITALITY, most);
    const auto& growth = trialsMgr().GetVitalityTimer();
    // The countdown shows while there is room and time left: at 95 of 100 with 40 seconds to go it
    // does, at 100 of 100 it doesn't. If the time has run out with room left, new data is asked
    // for below.
    const bool grows = count < most && growth && growth->remaining() > 0;
    lab_time->setVisible(grows);
    if (grows)
        lab_time->setText(textOf("trials_growth", {{"time", functionCommon::getTimeStringBySeconds(growth->remaining())}}));
    else if (count < most && growth && growth->remaining() <= 0)
        trialsMgr().ReqGetPveVitalityTimeData();
}

void TrialsPVEController::showKind(PVEZoneType kind)
{
    kind_ = kind;
    // Leads to where the player has come to in that kind, not to the chapter he last looked at.
    chapter_ = trialsMgr().GetPVEChapterIndex(kind);
    showChapter();
}

void TrialsPVEController::showNeighbour(int step)
{
    // A chapter that doesn't exist is ignored. One that is closed leaves the page where it is and
    // tells what opens it; if no reason can be named, the zone data is asked for again. chapter_
    // changes after both checks.
    const int next = chapter_ + step;
    if (zonesOf(next).empty())
        return;
    if (!trialsMgr().CheckChapterIsOpen(next)) {
        const std::string why = whatOpens(next);
        return why.empty() ? trialsMgr().ReqPVEZoneData() : tell(why);
    }
    chapter_ = next;
    showChapter();
}

void TrialsPVEController::showChapter()
{
    const bool isElite = kind_ == PVEZoneType::EliteZone;
    title = textOf("title_trials_chapter",
                   {{"chapterNum", TrialsLogic::changeChapterIDToChapter(chapter_)}, {"chapterName", DescriptionLT::GetName(chapter_)}});
    if (navigationController && navigationController->topViewController() == this)
        navigationController->SetTopTitle(title);
    // The elite trials appear once the first normal chapter has been won.
    img_elite->setVisible(trialsMgr().CheckChapterIsCross(TrialsLogic::firstChapter));
    applyStyle(*img_normal, isElite ? "button.slate.small" : "button.green.small");
    applyStyle(*img_elite, isElite ? "button.green.small" : "button.slate.small");
    img_arraw_left->setVisible(TrialsLogic::changeChapterIDToChapter(chapter_) > 1);
    // Needs this chapter won and another after it, so the last one has no arrow to the right.
    img_arraw_right->setVisible(trialsMgr().CheckChapterIsCross(chapter_) && !zonesOf(chapter_ + 1).empty());

    // The map is rebuilt for another chapter only; otherwise clear() empties it for new places.
    const bool isNewMap = !map_ || shownChapter_ != chapter_;
    if (isNewMap) {
        panel_center->removeChildren();
        map_ = &panel_center->addChild(std::make_unique<TrialsChapterSelectLayer>(TrialsLogic::getPVPMapIndex(chapter_)));
        shownChapter_ = chapter_;
    }
    map_->clear();
    addPlaces();
    // After addPlaces(), which still reads this news for the walker and the victory. Reset here,
    // they are played once and not at each redraw.
    trialsMgr().resetNewZoneCross();
}

void TrialsPVEController::addPlaces()
{
    const bool isElite = kind_ == PVEZoneType::EliteZone;
    const int current = trialsMgr().GetPVERoundIndex(kind_).zone;
    int stars = 0, starsToWin = 0, order = 0, shown = 1;
    // Holds a zone id, or 0 if the zone before has no captain.
    int captains = 0;  // the last zone, if a captain holds it
    btn_next_zone->setVisible(false);
    for (const PVEZoneRow* row : zonesOf(chapter_)) {
        ++order;
        const int zone = row->ZoneID, point = isElite ? placesPerEliteZone * order : order;
        // Null for a zone the manager has no data on, which then counts as closed.
        const auto* const known = trialsMgr().GetPVEZoneIDInfo(zone);
        const bool isOpen = known && known->open(), isWon = known && known->cross();
        TrialsChapterSelectLayer::Place place{.order = point, .zone = zone, .number = std::to_string(order)};
        place.state = isWon    ? TrialsChapterSelectLayer::Place::Won
                      : isOpen ? TrialsChapterSelectLayer::Place::Next
                               : TrialsChapterSelectLayer::Place::Closed;
        // Zones that can be fought again have a captain and up to three stars. Two of them, one
        // won with 2 stars and one still open, make "2 / 6".
        if (row->AgainAttack) {
            place.captain = captainOf(zone);
            starsToWin += 3;
            if (isWon) {
                place.stars = known->starnum();
                stars += known->starnum();
            }
        }
        // Such a zone has nothing more to offer, so its place gets no tap.
        const bool isDone = isWon && !row->AgainAttack;
        if (!isDone)
            place.tapped = [this, zone] { enterZone(zone); };
        map_->addPlace(place);
        // Must run for every zone, ahead of the continue below, so that captainBefore is that of
        // the direct neighbour.
        const int captainBefore = std::exchange(captains, place.captain ? zone : 0);
        if (zone != current)
            continue;
        // Stays at 1 if the current zone isn't in this chapter, and the map then shows its
        // beginning.
        shown = point;
        // The current zone being won means that nothing is left to fight here: no walker and no
        // button.
        if (isWon)
            continue;
        // The first zone has no place before it from which the walker could come.
        const bool hasJustCome = trialsMgr().GetIsNewZoneCross() && order > 1;
        if (hasJustCome && captainBefore)
            map_->showVictory(captainBefore);
        // The place before is one zone back on the road: normal zone 7 is reached from point 6,
        // the third elite zone at point 9 also from 6.
        map_->addWalker(trialsMgr().GetPVEChapterSelectShowHeroID(), point, hasJustCome, isElite ? point - placesPerEliteZone : point - 1);
        btn_next_zone->setVisible(true);
        btn_next_zone->setTitle(textOf(
            "trials_next_zone", {{"chapter", TrialsLogic::changeZoneIdToChapter(zone)}, {"zone", order}, {"name", DescriptionLT::GetName(zone)}}));
        btn_next_zone->onTap([this, zone] { enterZone(zone); });
    }
    lab_stars->setText(std::to_string(stars) + " / " + std::to_string(starsToWin));
    // It counts as news if there is a next fight or a zone was just won, so the last victory of a
    // chapter is shown too.
    map_->showNext(shown, btn_next_zone->isVisible() || trialsMgr().GetIsNewZoneCross());
}

void TrialsPVEController::enterZone(int zone)
{
    if (!trialsMgr().CheckZoneIsOpen(zone))
        return tell(textOf("tip_cross_normal_2"));
    // Clears the windows first, so the zone's own doesn't pile up on them.
    functionCommon::cleanWindow();
    functionCommon::addWidgetToCurWindowEx(std::make_unique<TrialsZoneInfoWindow>(zone));
}
