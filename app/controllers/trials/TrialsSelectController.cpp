/*
 * Builds a screen of three cells, troop trials, hero trials and arena, each a painted land with
 * small figures before it, and leads a tap on to the screen behind the cell. The constructor
 * paints and wires the cells, viewDidLoad listens and asks the managers for their data, and
 * refresh writes stamina, next zone and rank on the cells as the events come in. Whether the arena
 * is open is decided in whyNoArena alone, which the guide, the request for rivals, the cell's text
 * and the tap share, so they can't disagree.
 */
#include "app/controllers/trials/TrialsSelectController.h"

#include "app/component/Guide.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/trials/Trials.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/login/ExtraResTipWindow.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <vector>

namespace {

// Other code opens this screen by the string, as openListed does in TrialsTasks.cpp, so a new name
// here has to be changed there too.
const ListedScreens trialsSelect{[](ScreenList& list) { list.add<TrialsSelectController>("TrialsSelectController"); }};

// Nothing when the player may enter the arena. Guests of another kingdom have theirs at home.
std::string whyNoArena()
{
    // The castle is tested before the kingdom, so a guest whose castle is too low reads about the
    // castle first.
    if (cityMgr().GetBuildCastleLv() < CastleLevel::opensArena)
        return textOf("arena_condition_tip");
    const bool isAtHome = playerMgr().GetKingdom() == serverMgr().GetCurrentServerID();
    return isAtHome ? std::string{} : textOf("arena_condition_tip2");
}

const GuideCheck firstDuel{newGuideID::op_Arena, [] { return whyNoArena().empty(); }};

// The next zone of the hero trials; or, between two chapters, what the coming one waits for.
std::string nextHeroZone()
{
    // Zone 0 means that there is nothing to name, and the cell's line stays empty.
    const auto [zone, isWon] = trialsMgr().GetPVERoundIndex(PVEZoneType::PVENormalZone);
    if (!zone)
        return {};
    // A zone that is won and still the current one closes its chapter, so the text turns to the
    // chapter after it. With chapter 3 finished, chapter 4 is looked up; if its list is empty
    // there is no such chapter, and nothing is written.
    if (isWon) {
        const int chapter = TrialsLogic::changeZoneIdToChapterID(zone).value_or(0) + 1;
        return WorldMapLT::GetNormalChapterList(chapter).empty() ? std::string{} : whatOpens(chapter);
    }
    return textOf("trials_next_zone", {{"chapter", TrialsLogic::changeZoneIdToChapter(zone)},
                                       {"zone", TrialsLogic::changeZoneIdToLvel(zone)},
                                       {"name", DescriptionLT::GetName(zone)}});
}

struct Extra {
    std::string figure;
    Vec2 foot;  // from the middle of the lower edge
    float scale = 1.7f;
};

// Small people before the land where they fight; whoever stands on the right is the enemy.
// On a tall display the scenes grow with their cells.
void fitScene(Node& cell)
{
    constexpr Size painted{640, 300};
    constexpr float besideCells = 162;
    // Three cells share the height that is left beside 162 units. At a height of 1062 each gets
    // 300, which is scale 1; at 1362 each gets 400, so the scale is 1.33 and the picture becomes
    // about 853 by 400. Lower displays stay at 1, as the picture never shrinks.
    const float scale = std::max(1.0f, (screen().size().height - besideCells) / 3 / painted.height);
    cell.get("img_bk").setSize({painted.width * scale, painted.height * scale});
    // On a low one the people shrink, or the riders lose their heads.
    constexpr float tallestRider = 324;
    Node& people = cell.get("panel_figures");
    people.setSize(cell.size());
    // A cell 300 high shows its people at 300 / 324, about 0.93; from 324 upwards they keep their
    // full size.
    people.setScale(std::min(1.0f, cell.height() / tallestRider));
    people.setPlacement({.bottom = 0, .middleX = true});
}

void fill(Node& cell, std::string_view title, std::string_view land, const std::vector<Extra>& people)
{
    cell.get<Label>("lab_time_title").setText(textOf(title));
    cell.get<Image>("img_bk").setPicture(land);
    Node& stage = cell.get("panel_figures");
    // The sign of foot.x decides the side: above 0 the figure takes its "_red" variant and looks
    // left, otherwise it looks right in its plain one.
    for (const Extra& extra : people) {
        auto& figure = stage.add<Figure>(extra.figure + (extra.foot.x > 0 ? "_red" : ""));
        figure.setScale(extra.scale);
        figure.lookLeft(extra.foot.x > 0);
        figure.setPosition(Vec2{308, 0} + extra.foot);
        // The further back somebody stands, the lower his order, so those in front cover him: a
        // foot at 150 gets -150 and is drawn behind one at 92.
        figure.setOrder(-int(extra.foot.y));
    }
}

// Two armies that mirror each other, twelve people a side in three ranks of four. The first rank
// has a figure of its own, the two behind it share another.
std::vector<Extra> crowd()
{
    std::vector<Extra> people;
    constexpr int files = 4;
    for (int i = 0; i < 3 * files; ++i) {
        // The division is done in whole numbers before the cast, so it yields the rank. For i = 5
        // that is file 1, rank 1: one soldier at (-210, 128) and his opposite at (210, 128).
        const float across = float(i % files), back = float(i / files);
        people.push_back({i < files ? "80000" : "80001", {-262 + 52 * across, 88 + 40 * back}, 1.5f});
        people.push_back({i < files ? "81000" : "81001", {262 - 52 * across, 88 + 40 * back}, 1.5f});
    }
    return people;
}

void explain(const std::string& text)
{
    openWindow<SimpleTipWindow>({.title = textOf("tip_default_title"), .content = text});
}

}

TrialsSelectController::TrialsSelectController()
{
    speaker = WhoSpeaks::officer;
    title = textOf("trials_select_title");
    addChild(loadLayout("trials_select"));
    // Up to here the cells bear their layout names. They are renamed at the end of this
    // constructor, and viewDidLoad and refresh look for the new names only, so the filling and the
    // wiring have to come before that.
    fill(get("cell_troops"), "trials_select_cell_trials", "trials_troops", crowd());
    fill(get("cell_heroes"), "trials_select_cell_trialsPVE", "trials_heroes",
         {{"10004", {-182, 150}, 2},
          {"10002", {-230, 88}, 2},
          {"10000", {-112, 92}, 2.4f},
          {"188005", {108, 92}, 2.6f},
          {"180001", {236, 144}, 2},
          {"180300", {218, 88}, 2}});
    fill(get("cell_arena"), "arena_title", "trials_arena", {{"10010", {-92, 88}, 2.6f}, {"10004", {120, 92}, 2.7f}});
    get("cell_troops").onTap([this] { enterTrials(); });
    get("cell_heroes").onTap([this] { enterTrialsPVE(); });
    get("cell_arena").onTap([this] { enterArena(); });
    get("cell_troops").setName("btn_troop_trials");
    get("cell_heroes").setName("btn_hero_trials");
    get("cell_arena").setName("btn_arena");
}

void TrialsSelectController::viewDidLoad()
{
    auto& arena = arenaMgr();
    // The listeners are in place before the requests below go out, so no answer can slip by
    // unheard.
    keep(gViewEvent.addEventListener<event_refresh_chapter_list>([this] { refresh(); }));
    keep(arena.addModuleEventListener([this](const ArenaEvent&) { refresh(); }));
    troopTrialsMgr().getChapterList();
    trialsMgr().ReqPVEZoneData();
    const auto fit = [this] {
        for (const char* const cell : {"btn_troop_trials", "btn_hero_trials", "btn_arena"})
            fitScene(get(cell));
    };
    // Fitted once for the present display and again after each change of its size.
    fit();
    keep(screen().resized().connect(fit));
    if (whyNoArena().empty())
        arena.ReqArenaChallengeListMgr();
    // Shows at once what the managers already know; the answers to the requests bring it up to
    // date later.
    refresh();
}

void TrialsSelectController::refresh()
{
    const auto& player = playerMgr();
    const auto showStamina = [&](Node& cell, std::string_view picture, int object) {
        cell.get<Image>("img_virality").setPicture(picture);
        cell.get<Label>("lab_virality_value").setText(std::to_string(player.GetGoodsCount(object)));
    };
    showStamina(get("btn_troop_trials"), "icon_virality", objectCateID::Vitality);
    showStamina(get("btn_hero_trials"), "icon_virality_PVE", objectCateID::PVE_HERO_VITALITY);
    get("btn_arena/panel_virality").setVisible(false);

    get<Label>("btn_hero_trials/lab_next").setText(nextHeroZone());
    // As with the heroes, 0 stands for no zone and leaves the line empty.
    const int troops = troopTrialsMgr().nextZone();
    get<Label>("btn_troop_trials/lab_next")
        .setText(troops ? textOf("trials_next_zone", {{"chapter", TrialsLogic::changePVPZoneIdToChapter(troops)},
                                                      {"zone", TrialsLogic::changePVPZoneIdToLvel(troops)},
                                                      {"name", DescriptionLT::GetName(troops)}})
                        : "");
    const int rank = arenaMgr().getCurrentRank();
    // The reason for a closed arena goes before the rank, and a rank of 0 is not shown at all.
    const std::string why = whyNoArena();
    get<Label>("btn_arena/lab_next")
        .setText(!why.empty() ? why
                 : rank       ? textOf("trials_rank", {{"rank", functionCommon::convertkDecimalStyle(rank)}})
                              : "");
}

void TrialsSelectController::enterTrials()
{
    functionCommon::openListed("TrialsController");
}

void TrialsSelectController::enterTrialsPVE()
{
    // Without chapters there is nothing to show behind this cell, so the tap only asks for them
    // again and the player stays here. The answer doesn't open the screen by itself; it takes
    // another tap.
    if (trialsMgr().GetPVEZoneData().chapterlist().empty())
        return trialsMgr().ReqPVEZoneData();
    functionCommon::openListed("TrialsPVEController");
}

void TrialsSelectController::enterArena()
{
    // A closed arena is explained before anything else is asked of the player. The window for
    // extra resources then goes before the arena itself, which isn't opened by the same tap.
    if (const std::string why = whyNoArena(); !why.empty())
        return explain(why);
    if (ExtraResTipWindow::isNeeded())
        return ExtraResTipWindow::open();
    functionCommon::openListed("ArenaViewController");
}
