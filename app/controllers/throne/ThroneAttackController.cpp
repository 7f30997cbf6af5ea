/*
 * Shows the throne and its four barracks as a small map, with the marches between them, the armies
 * at the chosen site and the ranking of alliances by honour. Manager events, scout reports and
 * taps lead to refreshViewdata, which redraws the parts from the current blocks, while a timer of
 * one second touches only the countdown texts. site_ is the chosen site, and moving_ holds an army
 * that waits for its target; choose and callHome use up moving_. drawLand must run before the
 * first refresh, since the others draw into the nodes it makes.
 */
#include "app/controllers/throne/ThroneAttackController.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ThroneWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/march/MarchController.h"
#include "app/controllers/throne/ThroneTitleController.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/rank/RankingMgr.h"
#include "app/models/throne/ThroneMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/march/ArmyWindow.h"
#include "app/views/march/DispatchLayer.h"
#include "app/views/march/MapArmyAnimationLayer.h"
#include "app/views/march/PlaceView.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/world/AllianceDeclareWindow.h"
#include "app/views/world/DetectCostWindow.h"
#include "app/views/world/TileWindow.h"
#include "engine/effect/Figure.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const MakerOf<ThroneSiteWish, UIViewController> sites{[](const ThroneSiteWish& wish) { return std::make_unique<ThroneAttackController>(wish.site); }};
const ListedScreens throneAttack{[](ScreenList& list) {
    // Four listed names lead to this one screen, each opened at the throne.
    for (const char* name : {"ThroneAttackController", "ThroneInfoLayer", "ThroneHomeInfoController", "ThroneInvestigateController"})
        list.add<ThroneAttackController>(name, [] { return std::make_unique<ThroneAttackController>(Thorne::Throne); });
}};

// Shares of the scene, measured from its lower left.
struct Spot {
    int site;
    float x, y;
};
// This table decides which sites are drawn and where. site_ must be one of them, because showSites
// looks the chosen place up without a fallback.
constexpr std::array spots{Spot{Thorne::Throne, 0.5f, 0.46f}, Spot{Thorne::NorthBarrack, 0.5f, 0.77f}, Spot{Thorne::SouthBarrack, 0.5f, 0.17f},
                           Spot{Thorne::EastBarrack, 0.83f, 0.46f}, Spot{Thorne::WestBarrack, 0.17f, 0.46f}};

constexpr std::string_view enemyStyle = "label.enemy";

// Somebody who stands at a site, or an alliance with its honour.
class ThroneRow final : public engine::Row {
public:
    struct Entry {
        std::int64_t id;
        std::string icon;
        std::string name;
        std::string about{};
        std::string sign{};
        std::string number{};
        struct Act {
            std::string title;
            std::function<void()> tap;
        };
        std::vector<Act> acts{};
        bool isOwn = false;
    };
    // The icon's own tip is closed once, when the row is made, as no entry asks for one.
    ThroneRow() : Row("throne_row") { get<ItemIcon>("icon").closeTip(); }
    static std::int64_t rowId(const Entry& entry) { return entry.id; }
    void setData(const Entry& entry)
    {
        get<ItemIcon>("icon").setIconName(entry.icon);
        get<Label>("lab_name").setText(entry.name);
        applyStyle(get<Label>("lab_name"), entry.isOwn ? "label.own" : "label");
        get<Label>("lab_about").setText(entry.about);
        get("lab_about").setVisible(!entry.about.empty());
        get<Image>("img_number").setPicture(entry.sign.empty() ? "sign_account_multiple" : entry.sign);
        get<Label>("lab_number").setText(entry.number);
        get("img_number").setVisible(!entry.number.empty());
        Node& acts = get("acts");
        // A row can be filled more than once, so the buttons of the entry before have to go or
        // they would pile up.
        acts.removeChildren();
        for (std::size_t i = 0; i < entry.acts.size(); ++i) {
            Button& button = acts.add<Button>();
            applyStyle(button, "button.slate.small");
            // Names count from one: the first act becomes btn_act_1, the second btn_act_2.
            button.setName("btn_act_" + std::to_string(i + 1));
            button.setSize({118, 54});
            button.setTitle(entry.acts[i].title);
            button.onTap(entry.acts[i].tap);
        }
    }
};

// Adds nothing while there is no ranking yet; the listener on the ranking manager draws the rows
// again when it changes.
void addHonours(std::vector<ThroneRow::Entry>& rows)
{
    if (const auto ranking = rankingMgr().GetRankList(RankingListType::PL_THRONE_WAR_HONOR))
        for (const auto& place : ranking->rankinglist())
            rows.push_back({.id = place.id(),
                            .icon = std::to_string(std::max(2047, place.allheraldrytop())),
                            .name = nameWithTag(place.alliancetag(), place.alliancename()),
                            .about = textOf("throne_rank", {{"rank", place.ranking()}}),
                            .sign = "sign_crown",
                            .number = functionCommon::convertkDecimalStyle(std::int64_t(place.score())),
                            .isOwn = place.id() == ownAlliance::id()});
}

std::int64_t soldiersIn(const std::vector<tutorial::ArmyTroopPB>& troops)
{
    std::int64_t sum = 0;
    for (const auto& row : troops)
        sum += row.count();
    return sum;
}

// The first army tells for the whole report: player id 0 marks guards. An empty report is not one
// of guards.
bool isOfGuards(const event_throne_investigate& found)
{
    return !found.TroopListData.empty() && found.TroopListData.front().playerID == 0;
}

bool isInAlliance()
{
    return ownAlliance::id() > 0;
}

// Nobody fights for the throne alone.
void refuseLoner()
{
    ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("tip_no_alliance_join")});
}

}

ThroneAttackController::ThroneAttackController(int site) : site_(site)
{
    title = textOf("throne_troop_attack");
    setHorizon("idle_gate");
    hasMoreInfo = true;
    addChild(loadLayout("throne_attack"));
    // The nodes are found in the layout just added, so binding cannot come earlier.
    bindNodes(*this, {{"panel_scene", panel_scene}, {"panel_marches", marches_}, {"list", list}});
}

void ThroneAttackController::viewDidLoad()
{
    auto& map = worldMapMgr();
    // Map events come for many points. A redraw is worth it only for a throne site, a throne
    // guardian or the own city, and a point without a block is passed over.
    keep(map.addModuleEventListener([this](const WorldMapEvent& event) {
        const BlockPtr block = worldMapMgr().GetPointData(event.point);
        if (block && (block->isThroneSite() || block->GetBlockCate() == MapBlockCate::Block_Throne_NPC || worldMapMgr().checkCurCity(event.point)))
            redrawLater();
    }));
    redrawOn(otherMgr());
    redrawOn(rankingMgr());
    redrawOn(armyMgr());
    keep(gViewEvent.addEventListener<event_throne_investigate>([this](const event_throne_investigate& found) {
        if (!found.needRemove)
            found_[found.site] = {found, holderOf(found.site)};
        redrawLater();
    }));
    askForNews();
    settle();
    // drawLand makes the places, the glow and the guardians, and choose then draws into them, so
    // these two cannot change places.
    drawLand();
    choose(site_);
    timer_ = engine::scheduler().every(1s, [this] { showTime(); });
    // The flag lives inside the timer and remembers the tick before. Ticks of war, war, peace,
    // peace ask three times: twice during the war and once more at its end, so the last result
    // still arrives.
    news_ = engine::scheduler().every(10s, [this, wasWar = false]() mutable {
        const bool isNow = isWar();
        if (std::exchange(wasWar, isNow) || isNow)  // and once after its end
            askForNews();
    });
}

// Honour grows by itself, so nobody tells of it.
void ThroneAttackController::askForNews()
{
    worldMapMgr().ReqThroneSites();
    rankingMgr().ReqRankingList(RankingListType::PL_THRONE_WAR_HONOR);
}

void ThroneAttackController::onCleanup()
{
    // Both timers call into this controller, so they end before the base cleans up.
    timer_.end();
    news_.end();
    SimpleControllerBase::onCleanup();
}

void ThroneAttackController::btnMoreInfoCallback()
{
    std::string text = textOf("throne_lab_detail") + "\n\n" + textOf("lab_guardian_content");
    // Outside the war the text on its end goes in front, and the general rules follow it.
    if (!isWar())
        text = textOf("throne_lab_end_detail") + "\n\n" + text;
    openWindow<WindowWithALabel>(textOf("throne_title_info"), text);
}

// Null means either that the site has no known position or that the map has no block there.
// Callers have to test for it.
BlockPtr ThroneAttackController::blockOf(int site) const
{
    const auto& map = worldMapMgr();
    const auto point = map.getThronePos(site);
    return point ? map.GetPointData(*point) : nullptr;
}

// The throne's own block speaks for the whole war, whichever site is chosen. While that block is
// missing the answer is no.
bool ThroneAttackController::isWar() const
{
    const BlockPtr throne = blockOf(Thorne::Throne);
    return throne && throne->data().thronedata().status() == ThroneState::ThroneState_ActivityStart;
}

// Only marches still under way count, and only those whose target is this very tile; one that
// leaves the site does not make it fought over.
bool ThroneAttackController::isMarchedOn(int site) const
{
    const auto& map = worldMapMgr();
    const auto place = map.getThronePos(site);
    return place && std::ranges::any_of(map.GetCityBattleQueue(), [&](const MarchPtr& march) {
               return ::isRunning(timeOf(march)) && Tile{march->target()} == Tile{*place};
           });
}

// 0 stands both for a site nobody holds and for one whose block is missing.
std::int64_t ThroneAttackController::holderOf(int site) const
{
    const BlockPtr block = blockOf(site);
    return block ? block->data().thronedata().occupant() : 0;
}

bool ThroneAttackController::isOurs(int site) const
{
    // The test against 0 matters for a player without an alliance: if the own id is 0 too, an
    // empty site would otherwise count as ours.
    return holderOf(site) != 0 && holderOf(site) == ownAlliance::id();
}

// What scouts have told holds until somebody else holds the place.
const event_throne_investigate* ThroneAttackController::garrison() const
{
    const auto found = found_.find(site_);
    return isWar() && found != found_.end() && found->second.holder == holderOf(site_) ? &found->second.garrison : nullptr;
}

// Turns a map point into a place on the scene. A throne site gets its spot from the table, and any
// other point is sent to one of four corners.
Vec2 ThroneAttackController::placeOf(const tutorial::MapPointPB& point) const
{
    const auto at = [this](float x, float y) { return Vec2{panel_scene->width() * x, panel_scene->height() * y}; };
    for (const Spot& spot : spots)
        if (const auto place = worldMapMgr().getThronePos(spot.site); place && Tile{*place} == Tile{point})
            return at(spot.x, spot.y);
    // The corner on whose side the own city lies.
    const auto home = worldMapMgr().GetCurrentCityPoint();
    const ThroneSite& throne = L_Throne().front();
    const bool isRight = home && home->y() - home->x() > 0;
    const bool isBelow = home && home->x() + home->y() > throne.x + throne.y;
    // With home at (10, 40) and the throne at (20, 20), 40 - 10 is above 0 and 50 is above 40, so
    // the place is right and below: 0.85 and 0.16. Without a home both tests fail, which gives the
    // upper left.
    return at(isRight ? 0.85f : 0.15f, isBelow ? 0.16f : 0.8f);
}

void ThroneAttackController::drawLand()
{
    panel_scene->add<Image>("throne_court").setPosition({panel_scene->width() * 0.5f, panel_scene->height() * 0.5f});
    glow_ = &panel_scene->add<Image>("glow_gold");
    glow_->setSize({230, 200});
    glow_->setOrder(95);  // below the guardians
    const auto home = worldMapMgr().GetCurrentCityPoint();
    // home_ stays null when the own city or its block is not known, and showSites then leaves it
    // out.
    if (const BlockPtr city = home ? worldMapMgr().GetPointData(*home) : nullptr)
        home_ = &addPlace("site_home", placeLook(*city).picture, placeOf(*home), [this] { callHome(); });
    for (const GuardianRow& row : L_Guardian())
        addGuardian(row);
    // The site is copied into the tap, since the loop's spot belongs to the loop.
    for (const Spot& spot : spots)
        sites_[spot.site] = &addPlace("site_" + std::to_string(spot.site), spot.site == Thorne::Throne ? "30000_3" : "map_barracks",
                                      {panel_scene->width() * spot.x, panel_scene->height() * spot.y}, [this, site = spot.site] { choose(site); });
}

// Each stands beside the barracks that he guards.
void ThroneAttackController::addGuardian(const GuardianRow& row)
{
    const auto isNearer = [&row](const ThroneSite& one, const ThroneSite& other) {
        return distance({0, one.x, one.y}, {0, row.x, row.y}) < distance({0, other.x, other.y}, {0, row.x, row.y});
    };
    // The first entry is the throne itself and is skipped, so a guardian is matched with barracks
    // alone. On equal distance the earlier one wins. Its BlockID must stand in spots, as the next
    // line uses the match without a test.
    const int site = std::min_element(L_Throne().begin() + 1, L_Throne().end(), isNearer)->BlockID;
    const Spot& spot = *std::ranges::find(spots, site, &Spot::site);
    // At the right edge, with x at 0.83, he stands 84 to the left of the spot; at the other
    // barracks he stands 84 to the right.
    const float beside = spot.x > 0.7f ? -84 : 84;
    const Tile tile{playerMgr().GetKingdom(), row.x, row.y};
    Figure& guardian = panel_scene->add<Figure>(guardianFigure);
    guardian.setPosition({panel_scene->width() * spot.x + beside, panel_scene->height() * spot.y - 30});
    guardian.setScale(1.1f);
    guardian.setOrder(100);
    guardian.setName("guardian_" + std::to_string(row.BlockID));
    // The point is copied, so the tap does not depend on the row or the tile of this call.
    guardian.onTap([point = tile.point()] { showTileWindow(point); });
    guardians_.emplace_back(&guardian, tile);
}

// Builds one tappable place with its picture, banner, sign of battle and arrow. The animations
// start here once and run on forever, so showSites only has to show or hide the nodes.
engine::Node& ThroneAttackController::addPlace(const std::string& name, std::string_view picture, Vec2 at, std::function<void()> tap)
{
    Button& place = panel_scene->add<Button>();
    Node& layout = place.addChild(loadLayout("throne_site"));
    place.setSize(layout.size());
    place.setName(name);
    place.setPosition(at);
    // Lower places get a higher order and cover those behind them: at 0.17 of the height it is
    // about 283, at 0.77 about 223. On the scene's heights it stays at 200 or more, above the
    // guardians at 100.
    place.setOrder(300 - int(100 * at.y / panel_scene->height()));
    layout.get<Image>("img_site").setPicture(picture);
    layout.get("img_banner").run(forever(sequence(eased(ease::inOut, rotateTo(900ms, 5)), eased(ease::inOut, rotateTo(900ms, -5)))));
    layout.get("img_fought").run(forever(sequence(fadeTo(700ms, 1), fadeTo(700ms, 0.45f))));
    Image& arrow = layout.get("panel_arrow").add<Image>("sign_arrow_down_bold");
    arrow.setSize({48, 48});
    arrow.run(forever(sequence(eased(ease::in, moveBy(300ms, {0, -16})), eased(ease::out, moveBy(300ms, {0, 16})))));
    place.onTap(std::move(tap));
    return place;
}

// Fires burn around the throne for as long as it is fought for.
void ThroneAttackController::lightFires()
{
    // The fires already match the state when both are true or both are false, so repeated
    // refreshes do not light them again or restart them.
    if (isWar() == (fires_ != nullptr))
        return;
    // The pointer is emptied as the node goes, which lets the next war light new fires. The single
    // fires share one parent and leave with it.
    if (fires_)
        return std::exchange(fires_, nullptr)->remove();
    fires_ = &panel_scene->add<Node>();
    fires_->setOrder(90);
    for (const Vec2 brazier : {Vec2{0.36f, 0.57f}, Vec2{0.64f, 0.57f}, Vec2{0.36f, 0.3f}, Vec2{0.64f, 0.3f}}) {
        Effect& fire = fires_->add<Effect>("fire").loop();
        fire.setAnchor({0.5f, 0.2f});
        fire.setScale(0.6f);
        fire.setPosition({panel_scene->width() * brazier.x, panel_scene->height() * brazier.y});
    }
}

// Draws the whole screen from the current state, so callers change site_ or moving_ first and then
// call this.
void ThroneAttackController::refreshViewdata()
{
    lightFires();
    showSites();
    showGuardians();
    showMarches();
    showChosen();
    showRows();
    showButtons();
    showTime();
}

void ThroneAttackController::showSites()
{
    auto& others = otherMgr();
    for (const auto& [site, place] : sites_) {
        const BlockPtr block = blockOf(site);
        // A missing block is read as an empty one, which shows the site without holder or armies.
        const auto state = block ? block->data().thronedata() : tutorial::ThroneBlockPB{};
        // A site that is held but whose player record is not there yet looks like one without a
        // lord; a change in the other players' manager draws it again.
        const PlayerRecordPtr lord = state.occupant() != 0 ? others.GetPlayerData(state.occupantkingid()).player : nullptr;
        auto& holder = place->get<Label>("lab_holder");
        holder.setText(lord ? lord->alliancetay() : textOf(isWar() ? "throne_state_des3" : "throne_closed"));
        applyStyle(holder, !lord ? "label.small" : isOurs(site) ? "label.own" : enemyStyle);
        place->get("img_banner").setVisible(lord != nullptr);
        place->get<Image>("img_banner").setPicture(isOurs(site) ? "pennant_blue" : "pennant_red");
        place->get("img_fought").setVisible(isWar() && isMarchedOn(site));
        // The own mark appears as soon as one of the armies at the site belongs to the player,
        // while the number beside it counts the armies of all owners.
        const auto own = std::ranges::count(state.thronearmydata(), ownID(), &tutorial::ArmyOwnerPB::playerid);
        place->get("img_own").setVisible(own > 0);
        place->get<Label>("lab_armies").setText(state.thronearmydata().empty() ? "" : std::to_string(state.thronearmydata_size()));
        place->get("lab_armies").setVisible(!state.thronearmydata().empty());
        // Arrows point at the possible targets while an army waits to move, so the site it stands
        // at gets none.
        place->get("panel_arrow").setVisible(moving_ && site != site_);
    }
    glow_->setPosition(sites_.at(site_)->position());
    if (!home_)
        return;
    const auto armies = functionCommon::getTroopArmyMax();
    home_->get<Label>("lab_holder").setText(textOf("throne_at_home"));
    // Armies left at home are the maximum less those out: 5 and 3 give 2. Should more be out than
    // the maximum allows, 0 is shown.
    home_->get<Label>("lab_armies").setText(std::to_string(std::max(0, armies.max - armies.out)));
    home_->get("img_own").setVisible(false);
    home_->get("panel_arrow").setVisible(moving_.has_value());
}

// Who was beaten rests as a stone.
void ThroneAttackController::showGuardians()
{
    for (const auto& [figure, tile] : guardians_) {
        const BlockPtr block = worldMapMgr().GetPointData(tile);
        // A guardian whose block is not known is drawn grey as well, just like a beaten one.
        figure->setGrey(!block || placeLook(*block).isStone);
    }
}

void ThroneAttackController::showMarches()
{
    constexpr float belowWar = 60;  // the war's own countdown stands above
    // The marches are built anew at each refresh, so the old ones have to go first or they would
    // show twice.
    marches_->removeChildren();
    for (const MarchPtr& march : worldMapMgr().GetCityBattleQueue()) {
        const auto isSite = [](const tutorial::MapPointPB& point) {
            return std::ranges::any_of(spots, [&](const Spot& spot) {
                const auto place = worldMapMgr().getThronePos(spot.site);
                return place && Tile{*place} == Tile{point};
            });
        };
        // One end at a throne site is enough. The other end may lie anywhere on the map, and
        // placeOf then puts it into a corner.
        if (::isRunning(timeOf(march)) && (isSite(march->out()) || isSite(march->target())))
            marches_->add<MapArmyAnimationLayer>(march, placeOf(march->out()), placeOf(march->target()), *marches_)
                .showOnPlan(marches_->height() - belowWar);
    }
}

void ThroneAttackController::showChosen()
{
    const BlockPtr block = blockOf(site_);
    const auto state = block ? block->data().thronedata() : tutorial::ThroneBlockPB{};
    const auto point = worldMapMgr().getThronePos(site_);
    get<Label>("lab_site").setText(DescriptionLT::GetName(site_) + (point ? "  " + positionText(*point) : std::string{}));
    auto& holder = get<Label>("lab_holder");
    const PlayerRecordPtr king = state.occupantkingid() != 0 ? otherMgr().GetPlayerData(state.occupantkingid()).player : nullptr;
    // During the war the holder's name is shown, afterwards the same record is named as king of
    // the realm. Without a record the label stays empty.
    holder.setText(!king ? "" : isWar() ? ownerName(*king) : textOf("throne_kingdom_str", {{"name", king->playername()}}));
    applyStyle(holder, isOurs(site_) || !isWar() ? "label.own" : enemyStyle);
}

void ThroneAttackController::showRows()
{
    std::vector<ThroneRow::Entry> rows;
    auto& others = otherMgr();
    const BlockPtr block = blockOf(site_);
    // Own armies are listed only during the war; otherwise the loop below runs over an empty list.
    const bool isFought = block && isWar();
    for (const ArmyOnMap& army : isFought ? block->GetThroneData() : std::vector<ArmyOnMap>{}) {
        const std::int64_t id = army.march->armyinfo().armyid();
        // The army is copied into the tap, since the list it comes from is gone by then. The
        // refresh brings out the arrows, and the next tap on a place decides where the army goes.
        const auto askWhereTo = [this, army] {
            moving_ = army;
            refreshViewdata();
        };
        rows.push_back({.id = id,
                        .icon = "sign_flag_variant",
                        .name = textOf("throne_own_army"),
                        .number = functionCommon::convertkDecimalStyle(army.peopleCount),
                        .acts = {{textOf("throne_move"), askWhereTo}, {textOf("btn_tittle_back"), [this, id] { sendHome(id); }}},
                        .isOwn = true});
    }
    const event_throne_investigate* const found = garrison();
    // An empty report still says something, so it gets a row of its own. No report at all adds
    // none.
    if (found && found->TroopListData.empty())
        rows.push_back({.id = -2, .icon = "sign_eye", .name = textOf("throne_intvestigate_tip")});
    for (const auto& army : found ? found->TroopListData : std::vector<event_throne_investigate::Army>{}) {
        // Own armies have their rows from the block above and would otherwise appear twice.
        if (army.playerID == ownID())
            continue;
        const auto lord = others.GetPlayerData(army.playerID);
        // Rows from a report take negative ids: guards get -1, and a player 5 gets -1005. Player
        // ids above 0 thus stay clear of both -1 and the -2 of the empty report.
        rows.push_back({.id = army.playerID == 0 ? -1 : -1000 - army.playerID,
                        .icon = army.playerID == 0 ? "sign_shield" : std::string{PlayerLT::GetIcon(lord.player->icon())},
                        .name = army.playerID == 0 ? textOf("throne_guards") : ownerName(*lord.player),
                        .number = functionCommon::convertkDecimalStyle(soldiersIn(army.troopList)),
                        .acts = {{textOf("btn_tittle_look"), [troops = army.troopList] { showTroopTable(troops); }}}});
    }
    addHonours(rows);
    get("lab_none").setVisible(rows.empty());
    // The rows are moved into the list, so the test for emptiness has to come before.
    list->show<ThroneRow>(std::move(rows));
}

// Guards stay where they are until somebody takes the site: nobody pays twice for seeing them.
bool ThroneAttackController::knowsGuards() const
{
    const event_throne_investigate* const found = garrison();
    return found && isOfGuards(*found);
}

// The sum covers the armies in the last valid report. It is 0 for an own site and for one not
// scouted, so 0 does not prove that the site is empty.
std::int64_t ThroneAttackController::foes() const
{
    std::int64_t sum = 0;
    if (const event_throne_investigate* const found = garrison(); found && !isOurs(site_))
        for (const auto& army : found->TroopListData)
            sum += soldiersIn(army.troopList);
    return sum;
}

void ThroneAttackController::showButtons()
{
    Node& buttons = get("buttons");
    // The set of buttons depends on the war and the holder, so they are made afresh each time.
    buttons.removeChildren();
    const auto add = [&](std::string_view name, std::string_view style, const std::string& text, std::function<void()> tap) {
        Button& button = buttons.add<Button>();
        applyStyle(button, style);
        button.setName(std::string{name});
        button.setTitle(text);
        button.titleLabel().setShrinks(true);
        button.setPlacement({.grow = 1});
        button.onTap(std::move(tap));
        return &button;
    };
    const auto point = worldMapMgr().getThronePos(site_);
    // Outside the war there is nothing to fight for: the titles are offered if a king is known,
    // and the rules in either case.
    if (!isWar()) {
        const BlockPtr throne = blockOf(Thorne::Throne);
        const std::int64_t king = throne ? throne->data().thronedata().occupantkingid() : 0;
        if (king != 0)
            add("btn_kingthrone", "button.green", textOf("throne_titles"), [king] { gNavigationController->pushNew<ThroneTitleController>(king); });
        add("btn_inform", "button.slate", textOf("btn_title_info"), [this] { btnMoreInfoCallback(); });
        return;
    }
    if (!point)
        return;
    // Scouting and rallying make sense only against others, so an own site offers neither.
    if (!isOurs(site_)) {
        add("btn_investigate", "button.slate", textOf("btn_title_detect"), [this, at = *point] {
            // The button is disabled while a valid report of guards is there.
            askForScout(at, site_);
        })->setEnabled(!knowsGuards());
        add("btn_declare", "button.slate", textOf("btn_title_declare"), [at = *point] {
            if (!isInAlliance())
                return refuseLoner();
            callRally(at);
        });
    }
    // One button serves both ends: at an own site it sends support, elsewhere it attacks. Either
    // way the alliance is tested at the tap, not when the button is made.
    add("btn_attack", isOurs(site_) ? "button.green" : "button.red", textOf(isOurs(site_) ? "btn_title_support" : "btn_title_attack"),
        [this, at = *point] {
            if (!isInAlliance())
                return refuseLoner();
            // foes is counted at the tap, so a report that came after the button was drawn is
            // still taken in.
            MarchController::March({.point = at, .foes = foes()});
        });
}

// Rewrites only the texts that run with the clock, so the timer can call it each second without
// building the rows and buttons again.
void ThroneAttackController::showTime()
{
    const BlockPtr block = blockOf(site_);
    if (!block)
        return;
    const auto& state = block->data().thronedata();
    const auto timeText = [](const tutorial::TimeInfoPB& time) { return functionCommon::getTimeStringBySeconds(time.remaining()); };
    // An army waiting for its target goes before the countdown, so the question stays readable
    // until a place is chosen.
    get<Label>("lab_war").setText(moving_   ? textOf("throne_battle_tip_target_pos")
                                  : isWar() ? textOf("throne_activity_occupy", {{"time", timeText(state.wartimeinfo())}})
                                            : textOf("throne_activity_orver", {{"time", timeText(state.wartimeinfo())}}));
    const int step = site_ == Thorne::Throne ? 5 : 3;
    std::string honour;
    // Honour is shown only while the war runs and somebody holds the site; in other cases an empty
    // text clears what stood there.
    if (isWar() && state.occupant() != 0)
        honour = textOf("throne_honor_numb", {{"number", functionCommon::convertkDecimalStyle(state.occupanthonor())}}) + "   " +
                 textOf("throne_honor_time", {{"number", step}, {"time", timeText(state.addhonortimeinfo())}});
    get<Label>("lab_honour").setText(honour);
}

// Uses site_ as the place the army leaves, so it has to be called while that site is still the
// chosen one.
void ThroneAttackController::sendHome(std::int64_t army)
{
    if (const auto point = worldMapMgr().getThronePos(site_))
        leavePlace(*point, [army] { armyMgr().ReqCallBackArmy(army); });
}

void ThroneAttackController::sendOn(std::int64_t army, int site)
{
    // The old site is copied into the action because choose changes site_ right after this call,
    // and an action that runs later would otherwise start from the target.
    if (const auto point = worldMapMgr().getThronePos(site_))
        leavePlace(*point, [from = site_, army, site] { throneMgr().reqMoveToOtherThrone(from, army, site); });
}

// The army that was about to move comes home instead.
void ThroneAttackController::callHome()
{
    // Taking the army out of moving_ ends the choice in the same step. A tap on the own city
    // without a waiting army does nothing.
    const auto army = std::exchange(moving_, std::nullopt);
    if (!army)
        return;
    sendHome(army->march->armyinfo().armyid());
    refreshViewdata();
}

void ThroneAttackController::choose(int site)
{
    // Any tap on a site ends the waiting. The same site as before merely calls the move off, while
    // another one sends the army there.
    const auto army = std::exchange(moving_, std::nullopt);
    if (army && site != site_)
        sendOn(army->march->armyinfo().armyid(), site);
    // This must follow sendOn, which still reads the old site_ as the starting point.
    site_ = site;
    // Details of the armies are asked for only at a site the own alliance holds, and only during
    // the war.
    if (isWar() && isOurs(site))
        throneMgr().ReqThroneArmyInfo(site);
    refreshViewdata();
}
