/*
 * Here the player picks soldiers and leaders and sends them to a fight, a rally, a friend or a
 * caller's stage. A MarchParam first passes the maker below, which checks target and peace; the
 * constructor then builds the head that suits the kind of march, and viewDidLoad subscribes and
 * fills the first tab. lines_ is the state all share: readTroops renews it from the soldiers at
 * home, fillList redraws the rows, and refresh redoes sums, warnings and buttons. btnMarchCallback
 * turns it into a request, and the answer's event closes the screen.
 */
#include "app/controllers/march/MarchController.h"

#include "app/component/Guide.h"
#include "app/component/Screens.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineSound.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/city/BuildDamageController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/march/MarchLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/NearbyMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/TimeTexts.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/march/WarViews.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/troop/Ranks.h"
#include "app/views/world/TileWindow.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr float heightOfTroop = 132;
constexpr int savedToMarch = 1;  // the kind of a line-up; others stand on the wall

const ListedScreens marchScreen{[](ScreenList& list) {
    list.add<MarchController>("MarchController", [] { return std::make_unique<MarchController>(MarchParam{.point = Tile{1, 176, 72}.point()}); });
    list.add<MarchController>("MarchConfigController", [] {
        return std::make_unique<MarchController>(MarchParam{.point = Tile{1, 176, 72}.point()});
    });
    list.add<MarchController>("SupportController", [] {
        return std::make_unique<MarchController>(MarchParam{
            .mType = BattleQueue_Cate::BattleQueue_Help,
            .point = Tile{1, 176, 72}.point(),
            .maxCount = 13000,
            .playerID = playerMgr().GetPlayerid()});
    });
}};

bool hasOwnPeace()
{
    return buffMgr().GetBuff(PropertyAdditionID::WarFreeBuff) != nullptr;
}

bool canAnybodyMarch()
{
    // It takes both a free army slot and idle soldiers.
    const auto armies = functionCommon::getTroopArmyMax();
    return armies.out < armies.max && !BattleLogic::GetCutCityIdleTroop().empty();
}

const MakerOf<MarchParam, UIViewController> marches{[](const MarchParam& param) -> std::unique_ptr<UIViewController> {
    // A city monster has no tile to check, so it skips CheckCanBattle and gets a fresh param with
    // just what such a fight needs.
    if (param.monsterid != 0)
        return std::make_unique<MarchController>(
            MarchParam{.mType = BattleQueue_Cate::BattleQueue_CityMonster, .monsterid = param.monsterid, .btnTitle = textOf("btn_title_attack")});
    const BattleLogic::Verdict verdict = BattleLogic::CheckCanBattle(param.point, param.mType, param.defblockCate);
    if (verdict.allowed)
        return std::make_unique<MarchController>(param);
    // Only a peace banner of his own that stands in the way comes down.
    if (!BattleLogic::CheckMyProtection(param.point, param.mType, param.defblockCate) || !hasOwnPeace() || !BattleLogic::CheckAlliance(param.point) ||
        BattleLogic::CheckOtherProtection(param.point) || !BattleLogic::CheckMoveTime(param.point))
        ErrHandle::PopupTip({.content = verdict.reason});
    else if (!canAnybodyMarch())
        return std::make_unique<MarchController>(param);  // it says what is missing, and the banner stays
    else
        ErrHandle::SureTip({.content = textOf("tip_my_deleteprotection"), .lBtnCallback = [param] {
                                // The screen is pushed directly, so the checks above are not run a
                                // second time for the same march.
                                buffMgr().DeleteProtect();
                                gNavigationController->pushNew<MarchController>(param);
                            }});
    // Null tells that no screen opens now: a tip or the question was shown instead.
    return nullptr;
}};

void showOf(Label& label, double now, double most)
{
    label.setText(functionCommon::convertkDecimalStyle(std::int64_t(now)) + " / " + functionCommon::convertkDecimalStyle(std::int64_t(most)));
    // Exactly full is still fine; one more is marked.
    applyStyle(label, now > most ? "label.missing" : "label");
}

// None for the first tab, 0: there the player chooses freely.
std::vector<tutorial::CityArmyConfigRowPB> savedLineUp(int tab)
{
    std::vector<tutorial::CityArmyConfigRowPB> rows;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a current city there are no line-ups either, and the tab starts empty.
    if (tab > 0 && city)
        for (const auto& saved : city->armyConfigs().outconfig())
            if (saved.index() == tab)
                rows.insert(rows.end(), saved.config().begin(), saved.config().end());
    return rows;
}

// What they can carry, of the good that lies there.
double loadOf(const ArmyMgr::Troops& troops, const BlockPtr& target)
{
    double load = 0;
    for (const auto& row : troops)
        load += BattleLogic::GetArmyLoadLimit(toObjectId(row.heroid()), row);
    // The limit is turned into units of the good: a load of 12000 at a weight of 4 is 3000. An
    // unknown target leaves the load as it is.
    if (target && target->GetBlockCate() == MapBlockCate::Block_Resources)
        load /= MarchLogic::weightOf(static_cast<int>(target->GetLastResource().key()));
    return load;
}

} // namespace

void MarchController::March(const MarchParam& param)
{
    functionCommon::openFor(param);
}

void MarchController::MarchMonster(int monster)
{
    functionCommon::openFor(MarchParam{.monsterid = monster});
}

MarchController::MarchController(MarchParam param) : param_(std::move(param))
{
    title = textOf("march");
    speaker = WhoSpeaks::officer;
    Node& layout = addChild(loadLayout("battle_prepare_page"));
    bindNodes(layout, {{"list", list}, {"btn_all", btn_all}, {"btn_march", btn_march}, {"lab_time", lab_time}});
    btn_all->onTap([this] { btnAllCallback(); });
    btn_march->onTap([this] { btnMarchCallback(); });
    layout.get<Button>("btn_to_barrack").onTap([] { functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Barrack); });
    marchTitle_ = param_.btnTitle.empty() ? textOf("march") : param_.btnTitle;
    // Both kinds of help show the friend in place of the field. showFriend has to run here,
    // because the test of friend_ further down decides whether a field is made.
    if (helpsFriends()) {
        const bool isRally = param_.declareID != 0;
        title = textOf(isRally ? "alliance_battle_rally" : "alliance_reinfoce");
        marchTitle_ = textOf(isRally ? "alliance_join" : "btn_title_save");
        showFriend();
        // Reinforcements end here, without tabs: tab_ stays 0, so btn_all picks soldiers and does
        // not save them. A rally goes on and gets the tabs.
        if (!mayHaveLeaders())
            return;
    }
    if (!needsWay()) {
        lab_time->parent()->setVisible(false);  // they are there at once
        layout.get("lab_march").setPlacement({.left = 8, .right = 8, .middleY = true});
    }
    // The caller's own scene takes the place of both field and tabs.
    if (param_.stage) {
        setName("troop_lineup");
        btn_march->setName("btn_attack");
        stage_ = &addChild(param_.stage());
        return;
    }
    if (!friend_) {
        field_ = &add<MarchField>();
        // The tile's data is copied in full, so target() still has it while the map itself does
        // not know the tile.
        for (const NearbyMgr::Found& found : nearbyMgr().getMonsterList())
            if (Tile{found.block->point()} == Tile{param_.point})
                found_ = std::make_shared<BlockData>(std::make_shared<tutorial::BlockDataPB>(*found.block));
        if (!needsWay())
            field_->faceCityMonster(param_.monsterid);
    }
    hasTabs_ = true;
    auto& tabs = add<TabBarFourBtnForMarch>();
    // Tags count from 0 and the bar's buttons from 1, hence the tag + 1; tag 0 is the free choice
    // and tags 1 to 3 the saved line-ups.
    tabs.setTitle({textOf("troop_march_army_1"), textOf("troop_march_army_2", {{"num", 1}}), textOf("troop_march_army_2", {{"num", 2}}),
                   textOf("troop_march_army_2", {{"num", 3}})},
                  [this, &tabs](int tag) {
                      tabs.selectBtn(tag + 1);
                      showTab(tag);
                  });
    tabs.selectBtn(1);
}

void MarchController::viewDidLoad()
{
    // Soldiers may come home or leave while the screen is open. readTroops keeps the choices as
    // far as they still hold.
    keep(gViewEvent.addEventListener<event_march_troop_change>([this] {
        readTroops();
        fillList();
    }));
    keep(gViewEvent.addEventListener<enent_send_army_config_back>([this](const enent_send_army_config_back& answer) {
        // An answer may arrive after the player has gone to another tab, so one for another index,
        // another kind or with an error changes nothing here.
        if (answer.data->err() != ErrDefine::Err_None || answer.data->type() != savedToMarch || answer.data->index() != tab_)
            return;
        // Saving an empty army clears the line-up, and then the hint must not say that one is
        // saved.
        isSaved_ = answer.data->trooplist_size() > 0;
        fillList();
    }));
    if (param_.declareID != 0)  // nobody can join a rally that is over
        keep(warMgr().addModuleEventListener([this] {
            if (!warMgr().find(param_.declareID) && gNavigationController->topViewController() == this)
                gNavigationController->popViewControllerAnimated();
        }));
    // It stays until the host has taken the order, or the choice would be lost with a refusal.
    const auto sent = [tells = param_.playerID != 0] {
        functionCommon::popToMain();
        if (tells)
            ErrHandle::PopupTip({.title = textOf("alliance_reinfoce"), .content = textOf("alliance_reinfoce_success")});
    };
    keep(gViewEvent.addEventListener<event_send_army_back>(sent));
    // A city monster's fight is answered by an event of its own, so the same ending listens there
    // too.
    if (param_.mType == BattleQueue_Cate::BattleQueue_CityMonster)
        keep(gViewEvent.addEventListener<event_battle_monster_back>(sent));
    // This fills lines_, so it has to come before the test for soldiers and before btnAllCallback.
    showTab(0);
    if (lines_.empty())
        guide().lead({"battle_prepare_page/btn_to_barrack"});
    // These marches start with the best army already chosen. tab_ is 0 here, so the call picks and
    // does not save.
    if (helpsFriends() || !needsWay())
        btnAllCallback();
    // The slowness wears off with time, so the banner and its countdown are looked at each second.
    keep(engine::scheduler().every(1s, [this] { showSlowCastle(); }));
    // Events of other tiles are ignored; a change at the target can alter its foes or its goods,
    // and with them the load and the buttons.
    keep(worldMapMgr().addModuleEventListener([this](const WorldMapEvent& event) {
        if (needsWay() && Tile{event.point} == Tile{param_.point})
            refresh();
    }));
    if (friend_ || field_)
        redrawOn(otherMgr());
    keep(engine::screen().resized().connect([this] {
        layOutList();
        refresh();
    }));
}

void MarchController::refreshViewdata()
{
    if (friend_)
        showFriend();
    showFoes();
}

void MarchController::showTab(int tag)
{
    tab_ = tag;
    isSaved_ = false;
    get("lab_hint").setVisible(false);
    // Emptied first, or readTroops would carry the choices of the tab just left into this one.
    lines_.clear();
    readTroops();
    for (const auto& row : savedLineUp(tab_)) {
        // A saved kind with nobody at home still gets a row. The row is looked up after the
        // insertion, since push_back may move the rows in memory.
        if (!lineOf(row.id()))
            lines_.push_back({.troop = row.id()});
        MarchTroop& line = *lineOf(row.id());
        line.wanted = row.count();
        // If 500 are saved and 300 are at home, 300 are chosen and wanted keeps 500, which
        // readTroops needs to fill up later.
        line.count = std::min(row.count(), line.atHome);
        const ObjectId hero = toObjectId(row.object());
        // A saved leader who is busy is left out, and his row begins without one.
        if (std::ranges::count(BattleLogic::GetCurCityIdleHeroList(), hero) > 0)
            line.hero = hero;
    }
    // The rows added for missing kinds stand at the end until they are sorted in.
    sortLines();
    btn_all->setTitle(textOf(tab_ == 0 ? "all_queue" : "troop_march_army_4"));
    fillList();
}

void MarchController::readTroops()
{
    const std::vector<MarchTroop> before = std::exchange(lines_, {});
    const std::vector<ObjectId> idle = BattleLogic::GetCurCityIdleHeroList();
    // Kinds of a line-up that are no longer at home keep an empty row with the wanted number;
    // other kinds that are gone lose theirs.
    for (const MarchTroop& line : before)
        if (line.wanted > 0 && std::ranges::count(BattleLogic::GetCutCityIdleTroop(), line.troop, &BattleLogic::IdleTroop::troopID) == 0)
            lines_.push_back({.troop = line.troop, .wanted = line.wanted});
    for (const BattleLogic::IdleTroop& troop : BattleLogic::GetCutCityIdleTroop()) {
        MarchTroop line{.troop = troop.troopID, .lv = troop.lv, .atHome = troop.count, .popul = troop.popul};
        if (const auto old = std::ranges::find(before, troop.troopID, &MarchTroop::troop); old != before.end()) {
            // With 500 wanted and all 300 at home chosen, a rise to 450 at home raises the choice
            // to 450. If the player had gone down to 200, count differs from atHome and his 200
            // stay.
            const bool isShort = old->wanted > old->atHome && old->count == old->atHome;  // a line-up waits for them
            line.count = std::min(isShort ? old->wanted : old->count, line.atHome);
            // A leader who has meanwhile gone elsewhere leaves the row.
            line.hero = std::ranges::count(idle, old->hero) > 0 ? old->hero : ObjectId{};
            line.wanted = old->wanted;
        }
        lines_.push_back(line);
    }
    sortLines();
}

// The best soldiers first, whether they are at home or not: nobody changes places when he comes or goes.
void MarchController::sortLines()
{
    std::ranges::sort(lines_, std::greater{}, &MarchTroop::troop);
}

void MarchController::fillList()
{
    std::vector<MarchTroopCell::Entry> entries;
    for (const MarchTroop& line : lines_)
        entries.push_back({line, this, mayHaveLeaders()});
    get("panel_none").setVisible(lines_.empty());
    setHorizon(lines_.empty() ? "idle_guard" : "");  // the field is scene enough
    // An empty list has two reasons: armies that are out, or no soldiers at all.
    get<Label>("lab_none").setText(textOf(functionCommon::getTroopArmyMax().out > 0 ? "march_all_out" : "no_troop_tip"));
    // The hint stays until the tab is left, or the rows would move up under a finger that has just chosen the first men.
    const bool isNew = get("lab_hint").isVisible() ||
                       (tab_ > 0 && std::ranges::none_of(lines_, [](const MarchTroop& line) { return line.wanted > 0 || line.count > 0; }));
    get<Label>("lab_hint").setText(textOf(isSaved_ ? "troop_march_saved" : "troop_march_army_9"));
    get("lab_hint").setVisible(isNew && !lines_.empty());
    // The layout reads whether the hint is visible, so it follows the lines that settle that.
    layOutList();
    list->show<MarchTroopCell>(std::move(entries));
    refresh();
}

double MarchController::peopleLimit() const
{
    // The limit depends on the leaders now chosen and so moves with them. A room set by the caller
    // can lower it but not raise it: 20000 with a maxCount of 13000 gives 13000.
    const double own = BattleLogic::GetCurCityBattlePeopleLimit(leaders());
    return param_.maxCount > 0 ? std::min(own, static_cast<double>(param_.maxCount)) : own;
}

double MarchController::people() const
{
    double sum = 0;
    // Soldiers are weighed by popul, so 100 men of popul 3 take 300 of the limit.
    for (const MarchTroop& line : lines_)
        sum += static_cast<double>(line.count) * line.popul;
    return sum;
}

std::int64_t MarchController::roomFor(int troop) const
{
    const MarchTroop* const line = lineOf(troop);
    if (!line)
        return 0;
    // The row's own men are taken out first, as the answer is the most this row may hold in all.
    // With a limit of 10000, 6000 taken by others and a popul of 3, that is 1333. If the others
    // already exceed the limit, it is 0.
    const double others = people() - static_cast<double>(line->count) * line->popul;
    return static_cast<std::int64_t>(std::max(0.0, std::floor((peopleLimit() - others) / line->popul)));
}

std::vector<ObjectId> MarchController::leaders() const
{
    std::vector<ObjectId> heroes;
    // A leader whose row has no men does not march and must not raise the limit or change the
    // travel time.
    for (const MarchTroop& line : lines_)
        if (line.hero && line.count > 0)
            heroes.push_back(line.hero);
    return heroes;
}

ArmyMgr::Troops MarchController::army() const
{
    ArmyMgr::Troops troops;
    for (const MarchTroop& line : lines_) {
        // Rows with nobody chosen are not sent; a row without a leader leaves heroid unset.
        if (line.count <= 0)
            continue;
        auto& row = troops.emplace_back();
        row.set_troopid(line.troop);
        row.set_lv(line.lv);
        row.set_count(line.count);
        if (line.hero)
            setObjectId(row.mutable_heroid(), line.hero);
    }
    return troops;
}

bool MarchController::needsWay() const
{
    // These two fights happen on the spot, so travel time, army slots and the map's tile play no
    // part in them.
    return param_.mType != BattleQueue_Cate::BattleQueue_PVE && param_.mType != BattleQueue_Cate::BattleQueue_CityMonster;
}

bool MarchController::helpsFriends() const
{
    return param_.mType == BattleQueue_Cate::BattleQueue_Help || param_.mType == BattleQueue_Cate::BattleQueue_AllianceHelp;
}

// Whoever joins a rally fights; whoever reinforces a friend sends men only.
bool MarchController::mayHaveLeaders() const
{
    return param_.mType != BattleQueue_Cate::BattleQueue_Help;
}

// The field has what the rows leave free.
float MarchController::roomForField(float above) const
{
    constexpr float lowDisplay = 1050, highDisplay = 1300, foot = 214;
    const float display = engine::screen().size().height;
    const bool isCrowded = display < lowDisplay || (slow_ && slow_->isVisible()) || get("lab_hint").isVisible();
    const float least = isCrowded ? 190 : display > highDisplay ? 330 : 250;
    const float rows = heightOfTroop * static_cast<float>(lines_.size());
    // On a display 1280 high that is not crowded, with 194 above and three rows, 1280 - 194 - 396
    // - 214 leaves 476. With six rows 80 would be left, so the least, 250, holds and the list
    // scrolls.
    return lines_.empty() ? least : std::max(display - above - rows - foot, least);
}

// Below whatever stands above the soldiers.
void MarchController::layOutList()
{
    constexpr float tabs = 78, oneFriend = 216, banner = 78, hint = 70, belowScene = 8, aboveWords = 30;
    const bool isSlow = slow_ && slow_->isVisible(), hasHint = get("lab_hint").isVisible();
    float top = 108;
    // top is the running edge: each part is set 4 above it and then pushes it down by its height.
    // With tabs and a friend it goes from 108 to 186 and then to 402, where the list begins.
    const auto put = [&top](Node& part, float height, float beside = 0) {
        part.setPlacement({.left = beside, .right = beside, .top = top - 4});
        top += height;
    };
    if (hasTabs_)
        top += tabs;
    if (stage_) {
        constexpr float least = 340, most = 860;  // its land ends there
        // top must already include the tabs here, as the stage's height is what remains below it.
        stage_->setHeight(std::clamp(roomForField(top), least, most));
        top += stage_->height();
    }
    if (friend_)
        put(*friend_.get(), oneFriend);
    if (field_) {
        // Banner and hint are placed further down but take their share now, or the field would
        // spread into the room of the rows.
        field_->spread(roomForField(top + belowScene + (isSlow ? banner : 0) + (hasHint ? hint : 0)));
        put(*field_, field_->height() + belowScene);
    }
    if (isSlow)
        put(*slow_.get(), banner, 8);
    if (hasHint) {
        get("lab_hint").setPlacement({.left = 20, .right = 20, .top = top});
        top += hint;
    }
    get("panel_none").setPlacement({.top = top - belowScene + aboveWords, .middleX = true});
    list->setPlacement({.left = 8, .right = 8, .top = top, .bottom = 214});
    if (friend_)
        get<BuildingPlace>("place").beginBelow(top, heightOfTroop, lines_.size());
}

// Whoever is chosen stands ready: on the field, or below the list of those who go to a friend.
void MarchController::showMen()
{
    if (field_)
        return field_->showArmy(armyOf(lines_));
    if (!friend_)
        return;
    constexpr float left = 60, right = 580, foot = 900, scale = 1.9f;
    constexpr int most = 12;
    std::vector<Company> companies;
    // Each company's size is measured against the whole limit, so the figures show how full the
    // army is and not just its mix.
    for (const MarchTroop& line : lines_)
        if (line.count > 0)
            companies.push_back({line.troop, companyOf(line.count * line.popul, static_cast<std::int64_t>(peopleLimit()), most)});
    // An empty choice clears the place, so men who were taken back do not stay standing there.
    get<BuildingPlace>("place").showPeople(companies.empty() ? std::vector<BuildingPlace::Person>{} : inRanks(companies, left, right, foot, scale));
}

BlockPtr MarchController::target() const
{
    // The map's present tile goes before the copy from the nearby list, which may be older.
    const BlockPtr known = needsWay() ? worldMapMgr().GetPointData(param_.point) : nullptr;
    return known ? known : found_;
}

// Another army was quicker while the player chose: his men would camp there, and wait to be called back.
bool MarchController::areFoesGone() const
{
    // hadFoes_ is set by showFoes, and there only when a field exists, so testing it first also
    // keeps a screen without a field from reading a null one.
    return hadFoes_ && field_->foes() == 0;
}

// Whoever sends fewer men than wait for them reads it before they leave.
void MarchController::showFoes()
{
    if (!field_)
        return;
    // The field has to face the present tile before its foes are counted, or the warning would
    // speak of an earlier state.
    if (needsWay())
        field_->face(param_.point, target(), param_.foes);
    const std::int64_t waiting = field_->foes();
    // Once seen, foes stay remembered; a tile that was empty from the start therefore does not
    // count as one whose foes are gone.
    hadFoes_ |= waiting > 0;
    std::int64_t sent = 0;
    for (const MarchTroop& line : lines_)
        sent += line.count;
    // If 800 wait and 500 are chosen, the player is told of the 800. With nobody chosen there is
    // no such warning yet, and foes that are gone go before both.
    field_->warn(areFoesGone()                ? textOf("march_foes_gone")
                 : sent > 0 && sent < waiting ? textOf("march_too_few", {{"n", functionCommon::convertkDecimalStyle(waiting)}})
                                              : "");
}

// A castle that was struck by enemies loads its carts slowly.
BuildingView MarchController::slowCastle() const
{
    const BlockPtr target = needsWay() ? worldMapMgr().GetPointData(param_.point) : nullptr;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city || !target || target->GetBlockCate() != MapBlockCate::Block_Resources)
        return {};
    const BuildingView castle = BuildingLogic::GetClastInfo(*city);
    // An empty view stands for a castle that is not slow; callers test its lv.
    return castle.beforeBlockState == BlockState::Slow ? castle : BuildingView{};
}

void MarchController::showSlowCastle()
{
    const BuildingView castle = slowCastle();
    const bool isSlow = castle.lv > 0;
    // The banner is made when first needed and afterwards just shown or hidden.
    if (isSlow && !slow_) {
        Node& banner = addChild(loadLayout("march_slow"));
        banner.get<Button>("btn_mend").onTap([id = castle.id] { gNavigationController->pushNew<BuildSlowLayer>(id); });
        slow_ = NodeRef<>(banner);
        layOutList();
    }
    if (!slow_)
        return;
    if (slow_->isVisible() != isSlow) {
        // Visibility is set before refresh, which calls this method again: the second call finds
        // both sides equal and does not come back here.
        slow_->setVisible(isSlow);
        layOutList();
        refresh();  // they carry more again, or less
    }
    if (!isSlow)
        return;
    // Written anew at each call, since the remaining time goes down every second.
    slow_->get<Label>("lab_slow").setText(textOf("attack_by_fairy", {{"percent", functionCommon::convertPercent(castle.deBuff)}}));
    slow_->get<Label>("lab_slow_time").setText(textOf("attack_end_time", {{"time", functionCommon::getTimeStringBySeconds(castle.slowRemaining)}}));
}

// Above the soldiers: who waits for them, and how much room he has.
void MarchController::showFriend()
{
    // The head is built once; later calls fill the same nodes with newer data.
    if (!friend_)
        friend_ = NodeRef<>(addChild(loadLayout("support_head")));
    const auto& wars = warMgr();
    const auto* const rally = param_.declareID != 0 ? wars.find(param_.declareID) : nullptr;
    // In a rally the host is its attacker, taken from the live rally; otherwise, or once the rally
    // is gone, it is the player named in param_.
    const std::int64_t lord = rally ? rally->data->atkdata().playerid() : param_.playerID;
    const auto city = otherMgr().getCityPoint(lord);
    tutorial::DeclareBattleSidePB home;
    home.set_playerid(lord);
    *home.mutable_point() = param_.point;
    setObjectId(home.mutable_city(), {30000, 1});
    showPlace(friend_->get("panel_place"), lookOfSide(home, MapBlockCate::Block_City));
    showPlayer(friend_->get<ItemIcon>("icon"), friend_->get<Label>("lab_name"), lord);
    const std::string name = city ? functionCommon::KillSign(firstNames::chosenFor(lord, city->name)) : "";
    // A city whose name is unknown or empty is shown by its position.
    friend_->get<Label>("lab_city").setText(name.empty() ? positionText(param_.point) : name);

    const BlockPtr block = worldMapMgr().GetPointData(param_.point);
    const auto threatens = [](const MarchPtr& march) {
        return march->cate() == BattleQueue_Cate::BattleQueue_Battle || march->cate() == BattleQueue_Cate::BattleQueue_AllianceBattle;
    };
    // Of the marches towards the tile, just battles and alliance battles count as a threat;
    // friends who bring help do not. In a rally the sign stays hidden.
    const bool isMarchedOn = block && std::ranges::any_of(block->GetArriveArmyList(), threatens);
    friend_->get("lab_attacked").setVisible(!rally && (isMarchedOn || wars.isTarget(lord)));
    friend_->get<Label>("lab_room_title").setText(textOf(rally ? "rally_room" : "embassy_room"));
}

void MarchController::refresh()
{
    const ArmyMgr::Troops troops = army();
    const BlockPtr target = needsWay() ? worldMapMgr().GetPointData(param_.point) : nullptr;
    double load = loadOf(troops, target);
    const auto armies = functionCommon::getTroopArmyMax();
    // The banner is settled first, as it changes the layout, and showFoes runs before the button
    // is set, because areFoesGone depends on what it records.
    showSlowCastle();
    showFoes();
    showMen();
    const BuildingView slow = slowCastle();
    get<Label>("lab_load_full").setText(functionCommon::convertkDecimalStyle(std::int64_t(load)));
    get("lab_load_full").setVisible(slow.lv > 0);
    // The full load was written before this cut, so both can stand side by side: 10000 with a
    // deBuff of 0.25 reads 10000 and 7500.
    load *= 1 - slow.deBuff;
    auto& carried = get<Label>("lab_load");
    carried.setText(functionCommon::convertkDecimalStyle(std::int64_t(load)));
    carried.setPlacement({.left = slow.lv > 0 ? 70.0f : 4.0f, .right = 4, .bottom = 9});
    applyStyle(carried, slow.lv > 0 ? "label.missing" : "label");
    showOf(get<Label>("lab_people"), people(), peopleLimit());
    showOf(get<Label>("lab_kinds"), double(troops.size()), MarchLogic::mostKinds);
    // A fight on the spot takes no army slot, so it shows 0 of 1 and does not count the armies
    // that are out.
    if (needsWay())
        showOf(get<Label>("lab_armies"), armies.out, armies.max);
    else
        showOf(get<Label>("lab_armies"), 0, 1);
    const auto heroes = leaders();
    const double way = needsWay() ? BattleLogic::GetMoveTime(heroes, param_.point, param_.mType) : 1;
    lab_time->setText(functionCommon::getTimeStringBySeconds(std::int64_t(way)));
    // Marked when the army would arrive after moveTime; btnMarchCallback turns such a march down.
    // A moveTime of 0 sets no limit.
    applyStyle(*lab_time, param_.moveTime > 0 && way > param_.moveTime ? "label.missing" : "label");
    // Measured after the cut: an army that could not bring home one unit of the good is not let
    // go. It concerns resource tiles alone.
    const bool isTooWeak = target && target->GetBlockCate() == MapBlockCate::Block_Resources && !troops.empty() && load < 1;
    const bool isAnyMissing = std::ranges::any_of(lines_, &MarchTroop::isMissing);
    btn_march->setEnabled(!troops.empty() && people() <= peopleLimit() && !isTooWeak && !isAnyMissing && !areFoesGone());
    get<Label>("lab_march").setText(isTooWeak || (troops.empty() && tab_ == 0) ? textOf("army_not_enough_tip") : marchTitle_);
    btn_all->setEnabled(!lines_.empty() && !(isAnyMissing && troops.empty()));  // an empty line-up would forget who is away
    if (stage_)
        stage_->show(lines_);
    if (friend_)
        showRoom(friend_->get<ProgressBar>("bar_room"), std::int64_t(people()), param_.maxCount);
}

void MarchController::btnAllCallback()
{
    // On a saved tab the same button stores the line-up; isSaved_ waits for the answer's event.
    if (tab_ > 0) {
        WaitingView::startWaiting(btn_all);
        return cityMgr().sendArmyConfig(tab_, savedToMarch, chosen());
    }
    // The best soldiers follow the best leaders.
    const std::vector<ObjectId> idle = mayHaveLeaders() ? BattleLogic::GetCurCityIdleHeroList() : std::vector<ObjectId>{};
    // Everything chosen before is dropped first, or kinds outside the best army would keep their
    // men and their leaders.
    for (MarchTroop& line : lines_) {
        line.count = 0;
        line.hero = {};
    }
    // No more leaders than an army may have kinds, taken from the front of the idle list.
    const auto best = std::span{idle}.first(std::min(idle.size(), std::size_t(MarchLogic::mostKinds)));
    // The limit is worked out for the leaders about to be assigned; peopleLimit() would still go
    // by the rows, which have just been emptied.
    double room = BattleLogic::GetCurCityBattlePeopleLimit(best);
    if (param_.maxCount > 0)
        room = std::min(room, static_cast<double>(param_.maxCount));
    std::size_t next = 0;
    // Leaders are handed out in the order of the kinds: with three kinds and two leaders, the
    // third kind goes without. A kind that has no row here is skipped and uses up no leader.
    for (const auto& [troop, count] : BarracksLogic::GetMaxArmy(barracksMgr(), std::int64_t(room)))
        if (MarchTroop* const line = lineOf(troop)) {
            line->count = count;
            line->hero = next < best.size() ? best[next++] : ObjectId{};
        }
    fillList();
}

// The rows of the last free choice.
static void rememberMarch(const ArmyMgr::Troops& troops)
{
    engine::Preferences& memory = engine::preferences();
    memory.together([&, player = playerMgr().keptAs()] {
        // All mostKinds rows are written, the unused ones with zeros, so a smaller army leaves
        // nothing of a larger one before it.
        for (std::size_t i = 0; i < MarchLogic::mostKinds; ++i) {
            const tutorial::ArmyTroopPB row = i < troops.size() ? troops[i] : tutorial::ArmyTroopPB{};
            const std::string number = std::to_string(i + 1);
            memory.set(player + "MarchHistoryTroop" + number, row.troopid());
            memory.set(player + "MarchHistoryTroopCount" + number, row.count());
            memory.set(player + "MarchHistoryHeroObjectID" + number, row.heroid().objectid());
            memory.set(player + "MarchHistoryHeroPrivateID" + number, row.heroid().privateid());
        }
    });
}

void MarchController::btnMarchCallback()
{
    const ArmyMgr::Troops troops = army();
    const auto armies = functionCommon::getTroopArmyMax();
    // Nothing in refresh disables the button for too many kinds, too few slots or too long a way,
    // so these three are told here, before any sound or request.
    if (troops.size() > MarchLogic::mostKinds)
        return ErrHandle::PopupTip({.content = textOf("march_race_limit", {{"num", MarchLogic::mostKinds}})});
    if (needsWay() && armies.out >= armies.max)
        return ErrHandle::PopupTip({.content = textOf("troop_march_army_5")});
    if (param_.moveTime > 0 && BattleLogic::GetMoveTime(leaders(), param_.point, param_.mType) > param_.moveTime)
        return ErrHandle::PopupTip({.content = textOf("tip_over_limit_distance")});
    functionCommon::playSoundDeffect(Sound::EXPEDITION);
    if (param_.launch) {
        // launch is copied out first, because leaving the screen may end this object and param_
        // with it; troops is a local copy for the same reason.
        const auto launch = param_.launch;
        gNavigationController->popViewControllerAnimated();
        return launch(troops);
    }
    // A saved line-up is kept elsewhere and does not replace the remembered free choice.
    if (tab_ == 0)
        rememberMarch(troops);
    auto& mgr = armyMgr();
    // The screen stays open and the button waits until the events from viewDidLoad arrive.
    WaitingView::startWaiting(btn_march);
    switch (param_.mType) {
    case BattleQueue_Cate::BattleQueue_CityMonster: return mgr.ReqBattleCityMonster(troops, param_.monsterid);
    case BattleQueue_Cate::BattleQueue_AllianceBattle: return mgr.ReqAllianceDecBattle(troops, param_.point, param_.time);
    default: return mgr.ReqToBattle(troops, param_.point, param_.mType, {.playerID = param_.playerID, .declareID = param_.declareID});
    }
}
