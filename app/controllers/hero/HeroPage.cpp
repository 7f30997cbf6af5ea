/*
 * Shows one hero at a time, the player's own or somebody else's, on one of two lines, with tabs of
 * entries and a strip of portraits for turning to others. The state is mainly line_, id_, owner_
 * and tab_: whatever changes one of them then calls refreshViewdata, which draws everything from
 * the managers' present data. An owner of 0 means the player himself, and only then are there tabs
 * for skills and growth, a state, experience and a guiding hand. The constructor only builds the
 * page; viewDidLoad draws it for the first time.
 */
#include "app/controllers/hero/HeroPage.h"

#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/controllers/bag/PropGetController.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/controllers/hero/HeroEntryCell.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/PrisonMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/main/PowerChangeParticleNew.h"
#include "app/views/widget/ObjectLook.h"
#include "engine/Preferences.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

#include <fmt/format.h>

using functionCommon::convertkDecimalStyle;

namespace {

// The key under which switchLine stores the line and lastHeroLine finds it again.
constexpr std::string_view lastLine = "HeroControllerType";
constexpr float sideInStrip = 84;

template <HeroLine line>
std::unique_ptr<HeroPage> onLine()
{
    return std::make_unique<HeroPage>(line);
}

// Somebody else's page needs somebody else: the example shows the player's own heroes as others see them.
template <HeroLine line>
std::unique_ptr<HeroPage> asOthersSee()
{
    return std::make_unique<HeroPage>(line, ObjectId{}, playerMgr().GetPlayerid());
}

// Several names open the same page on another line or tab. They give an empty id, and hero() then
// falls back to the first of the list.
const ListedScreens heroPage{[](ScreenList& list) {
    list.add<HeroPage>("HeroViewController", onLine<HeroLine::Leader>);
    list.add<HeroPage>("HeroViewPVEController", onLine<HeroLine::Trials>);
    list.add<HeroPage>("PveHeroSkillController", [] { return std::make_unique<HeroPage>(HeroLine::Trials, ObjectId{}, 0, HeroPage::Skills); });
    list.add<HeroPage>("PveHeroIntensiveController", [] { return std::make_unique<HeroPage>(HeroLine::Trials, ObjectId{}, 0, HeroPage::Growth); });
    list.add<HeroPage>("PveHeroAttributesController", [] { return std::make_unique<HeroPage>(HeroLine::Trials, ObjectId{}, 0, HeroPage::Bonuses); });
    list.add<HeroPage>("PubHeroInfoLayer", [] { return std::make_unique<HeroPage>(HeroLine::Leader, ObjectId{}, 0, HeroPage::Skills); });
    list.add<HeroPage>("HeroIntensiveLayer", [] { return std::make_unique<HeroPage>(HeroLine::Trials, ObjectId{}, 0, HeroPage::Growth); });
    list.add<HeroPage>("PVPHeroAttributesLayer", [] { return std::make_unique<HeroPage>(HeroLine::Leader, ObjectId{}, 0, HeroPage::Bonuses); });
    list.add<HeroPage>("OtherHeroController", asOthersSee<HeroLine::Leader>);
    list.add<HeroPage>("OtherHeroPVEController", asOthersSee<HeroLine::Trials>);
}};

const MakerOf<LeaderWish, UIViewController> leaderPage{[](const LeaderWish& wish) {
    return std::make_unique<HeroPage>(HeroLine::Leader, wish.hero);
}};

// What a portrait in the strip needs to draw itself and to answer a tap.
struct Portrait {
    PveEquipCell::Cell cell;
    bool isChosen;
    std::function<void()> choose;
};

class PortraitCell final : public Node {
public:
    PortraitCell()
    {
        // The 20 below the picture are for the mark under the chosen hero.
        setSize({sideInStrip, sideInStrip + 20});
        cell_ = &add<PveEquipCell>(sideInStrip);
        cell_->setPlacement({.top = 0, .middleX = true});
        mark_ = &add<Image>("sign_menu_up");
        mark_->setPlacement({.bottom = 0, .middleX = true});
        // Calls whatever setData stored last. Until then choose_ is an empty function rather than
        // none, since calling an empty std::function would throw.
        onTap([this] { choose_(); });
    }
    static std::string rowId(const Portrait& portrait) { return std::to_string(portrait.cell.objectID.ObjectID); }
    void setData(const Portrait& portrait)
    {
        cell_->refreshData(portrait.cell);
        cell_->showStarPanel();
        mark_->setVisible(portrait.isChosen);
        choose_ = portrait.choose;
    }

private:
    std::function<void()> choose_ = [] {};
    PveEquipCell* cell_ = nullptr;
    Image* mark_ = nullptr;
};

// Where a hero's points are spent differs by line: leaders do it under Growth, fighters of the
// trials under Skills.
int tabOfPoints(HeroLine line)
{
    return line == HeroLine::Leader ? HeroPage::Growth : HeroPage::Skills;
}

void showRank(Node& row, const tutorial::HeroPropertyPB& base)
{
    row.get<Image>("img_rank").setPicture(lookOf(heroTexts::quality(base.pvelayer())).picture);
    row.get<Label>("lab_rank").setText(heroTexts::layer(base.pvelayer()));
    // The layout has five star pictures, counted from 1. With three stars, pictures 1 to 3 are
    // full, 4 and 5 empty.
    for (int star = 1; star <= 5; ++star)
        row.get<Image>(fmt::format("img_star_{}", star)).setPicture(star <= base.pvestar() ? "sign_star" : "sign_star_empty");
}

// Experience of 250 out of 1000 fills a quarter of the bar. At the limit the bar is full whatever
// the numbers are, and so it is if no needed amount is known, which also keeps the division from a
// zero.
void showProgress(ProgressBar& bar, const HeroItem& item, HeroLine line)
{
    const auto needed = item.neededExp(line);
    const bool isAtTop = isAtLimit(item, line);
    bar.setPercent(needed && *needed > 0 && !isAtTop ? 100 * float(item.exp(line)) / float(*needed) : 100);
    // The castle's limit is told apart from the real top, since the player can still raise the
    // castle.
    bar.setText(isAtTop && isHeldByCastle(item, line) ? textOf("hero_castle_limit")
                : needed && !isAtTop
                    ? functionCommon::convertNumberToK(double(item.exp(line))) + " / " + functionCommon::convertNumberToK(double(*needed))
                    : textOf("hero_top_level"));
}

} // namespace

// Anything other than the stored "pvp", including nothing stored yet, means the trials.
HeroLine lastHeroLine()
{
    return preferences().text(lastLine, "pve") == "pvp" ? HeroLine::Leader : HeroLine::Trials;
}

std::unique_ptr<HeroPage> GetHeroControllerType(ObjectId hero)
{
    return std::make_unique<HeroPage>(lastHeroLine(), hero);
}

// Doesn't need the hero to exist yet: somebody else's heroes may arrive after the page is open.
HeroPage::HeroPage(HeroLine line, ObjectId hero, std::int64_t owner, int tab, bool isAlone)
    : line_(line), id_(hero), owner_(owner), tab_(tab), isAlone_(isAlone)
{
    hasMoreInfo = true;
    isShowOption = owner_ == 0;
    ownButton = {"sign_pencil", [this] { rename(); }};
    addChild(loadLayout("hero_page"));
    bindNodes(*this, {{"list", list}, {"list_heroes", list_heroes}});
    // Others' pages have two tabs instead of four. showTabs has to give its titles in the same
    // order as these tags.
    tabs_ = &get("tabs_place")
                 .add<TabBar>(TabBarKind{
                     .tags = owner_ == 0 ? std::vector<int>{Equipment, Skills, Growth, Bonuses} : std::vector<int>{Equipment, Bonuses},
                     .drawsSelection = true,
                     .keepsListener = true});
    tabs_->setPlacement({.left = 0, .right = 0, .top = 0});
    bindButtons();
}

void HeroPage::bindButtons()
{
    get<Button>("btn_pvp").onTap([this] { switchLine(HeroLine::Leader); });
    get<Button>("btn_pve").onTap([this] { switchLine(HeroLine::Trials); });
    get<Button>("btn_pre").onTap([this] { turn(-1); });
    get<Button>("btn_nex").onTap([this] { turn(1); });
    get<Button>("btn_boost").onTap([this] { showExperience(); });
    // Whether he may be appointed is asked at the tap, as his state can change while the page is
    // open. showFacts asks the same to choose the button's look.
    get<Button>("btn_pos").onTap([this] {
        if (mayAppoint())
            openWindow<PosSelectLayer>(id_);
        else
            btnMoreInfoCallback();  // which tells what stands there
    });
    // This panel lies over the portrait and takes its touches, so it handles swipes itself and
    // passes plain taps on to the picture.
    Node& role = get("panel_role");
    const auto remember = [this](const Touch& touch) {
        touchedAt_ = touch.point.x;
        return true;
    };
    role.onTouch({.began = remember, .ended = [this](const Touch& touch) { swipe(touch.point.x - touchedAt_); }});
    role.onTap([this] { get("img_hero").tap(); });  // he lies below
}

// Connects the page to everything that can change it, then draws it. Captors and others' heroes
// come from otherMgr, so its news counts as well.
void HeroPage::viewDidLoad()
{
    redrawOn(heroMgr());
    redrawOn(equipCardMgr());
    redrawOn(otherMgr());
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    // The portrait, the land and the glow are measured from the scene, so a new size needs a new
    // drawing.
    keep(screen().resized().connect([this] { redrawLater(); }));
    // Each second only the parts that tell a time are drawn again: a dead hero's return, and the
    // skills while one of them counts down on the open tab.
    clock_ = scheduler().every(std::chrono::seconds{1}, [this] {
        const HeroItem* const item = hero();
        if (item && item->state() == HeroState::Dead)
            showCaptor(*item);
        if (item && tab_ == Skills && heroEntries::countsDown(*item, line_))
            showTabs(*item);
    });
    // Has to come before speak: the refresh in it replaces an empty or unknown id_ by that of the
    // hero shown, and the voice is chosen by id_.
    switchLine(line_);
    speak();
    whenExited([this] { functionCommon::stopSoundDeffectEx(voice_); });
}

// Gives a reference to a list that a manager holds. As long as others' heroes haven't arrived, it
// is an empty list that lives as long as the program, so callers needn't ask for null.
const HeroMgr::Heroes& HeroPage::all() const
{
    static const HeroMgr::Heroes none;
    if (owner_ == 0)
        return heroMgr().GetSelfHeroItemListByType(line_);
    const auto* const others = heroMgr().otherHeroes(owner_);
    return others ? *others : none;
}

// Looks for id_ and otherwise takes the first of the list, for instance when the page was opened
// without an id. A page for one hero alone gives null instead of somebody else, and so does an
// empty list.
const HeroItem* HeroPage::hero() const
{
    const auto& heroes = all();
    const auto found = std::ranges::find(heroes, id_, &HeroItem::id);
    return found != heroes.end() ? *found : heroes.empty() || isAlone_ ? nullptr : heroes.front();
}

// The list is sorted anew whenever somebody rises: the hero is found again by his number.
void HeroPage::refreshViewdata()
{
    // May be the fallback rather than the hero asked for, or null.
    const HeroItem* const item = hero();
    for (const char* const part : {"pnl_info", "btn_pos", "panel_change", "scene", "tabs_place"})
        get(part).setVisible(item != nullptr);
    get("lab_none").setVisible(!item);
    if (!item) {
        get<Label>("lab_none").setText(owner_ == 0 ? textOf("hero_nobody") : std::string{});  // others' heroes are on their way
        return;
    }
    // From here on id_ names the hero who is really shown, which the strip, the arrows and the
    // voice rely on.
    id_ = item->id();
    isShowOption = owner_ == 0 && item->state() != HeroState::BeCaptured;  // then his captor names him
    title = item->name();
    // The title bar belongs to the page on top. A page lying under another is still redrawn, but
    // must not write its title there.
    const bool isOnTop = gNavigationController && gNavigationController->topViewController() == this;
    if (isOnTop) {
        gNavigationController->SetTopTitle(title);
        gNavigationController->setOptionVisible(isShowOption);
    }
    showFacts(*item);
    showCaptor(*item);
    showTabs(*item);
    showOthers();
    // A hand may point only on the player's own page, and only while it is the one he sees.
    if (owner_ != 0 || !isOnTop)
        return;
    // The piece goes first. pointAtSkill asks again whether a hand already leads, so the two don't
    // compete.
    if (line_ == HeroLine::Trials)
        pointAtPiece(*item);
    pointAtSkill(*item);
}

// How often a hand has pointed there after the lesson; nothing once he has grown up, or while another hand leads.
std::optional<std::int64_t> HeroPage::pointed(const std::string& key, int lesson) const
{
    constexpr int castleOfGrownUps = 7;
    // No value means that no hand may point now, which callers keep apart from a count. At castle
    // level 6 it still may, from 7 on no more.
    if (!guide().GuideIsFinish(lesson) || guide().isLeading() || cityMgr().GetBuildCastleLv() >= castleOfGrownUps)
        return std::nullopt;
    return preferences().integer(key);
}

// Skills of the trials twice, points of leaders once.
void HeroPage::pointAtSkill(const HeroItem& item) const
{
    const std::string player = playerMgr().keptAs();
    if (line_ == HeroLine::Leader) {
        const std::string key = "skillpointsign" + player;
        const auto times = pointed(key, guideID::op_AddSkill);
        // Only from the first tab, and only if there are points to spend. Any count above 0 ends
        // it, so the 3 stored below makes it a single time.
        if (tab_ != Equipment || !times || *times > 0 || item.data().skilllist().skillpoint() <= 0)
            return;
        preferences().set(key, 3);
        return guide().lead({"tabs_place/btn_3"});
    }
    const std::string key = "pveskillupgradesign" + player;
    const auto times = pointed(key, guideID::op_UpgradePVEHeroSkill);
    if (!times || *times >= 2)
        return;
    // Takes the first skill that can be raised now. The prefix passes over entries on this tab
    // that aren't skills.
    for (const HeroEntry& entry : heroEntries::of(item, line_, Skills))
        if (entry.isReady && entry.id.starts_with("skill_")) {
            // Counted before the hand sets out: a count of 0 becomes 1, then 2, and at 2 the test
            // above stops it. If no skill is ready, nothing is counted.
            preferences().set(key, *times + 1);
            return guide().lead({"tabs_place/btn_2", entry.id, "act_1"});
        }
}

// Whoever has learnt to put a piece on is shown the way to two more.
void HeroPage::pointAtPiece(const HeroItem& item) const
{
    const std::string key = "pvewearequipsign" + playerMgr().keptAs();
    const auto times = pointed(key, guideID::op_WearPVEEquipment);
    if (!times || *times >= 2)
        return;
    // Both are asked for: an entry that is missing but not ready offers nothing to do, and one
    // that is ready but not missing is no lesson in putting a piece on.
    for (const HeroEntry& entry : heroEntries::of(item, line_, Equipment))
        if (entry.isMissing && entry.isReady) {
            preferences().set(key, *times + 1);
            return guide().lead({"tabs_place/btn_1", entry.id, "act_1"});
        }
}

// Fills everything above the tabs. What only the player may know of his own heroes, such as
// experience and state, is hidden or left blank for others.
void HeroPage::showFacts(const HeroItem& item)
{
    showPortrait(item);
    speaker = "portrait_" + std::to_string(item.GetObjectID());
    const bool isLeader = line_ == HeroLine::Leader;
    get<Label>("lab_tip").setText(isLeader ? DescriptionLT::GetTip(item.GetObjectID()) : std::string{});
    get("row_rank").setVisible(!isLeader);
    showRank(get("row_rank"), item.data().baseproperty());
    get<Label>("lab_level").setText(textOf("hero_lv_short", {{"lv", item.lv(line_)}}));
    const bool isOwn = owner_ == 0;
    if (isOwn)
        showProgress(get<ProgressBar>("loading_exp"), item, line_);
    get("loading_exp").setVisible(isOwn);  // how far others are is their secret
    get("btn_boost").setVisible(isOwn);
    get<Label>("lab_state").setText(isOwn ? heroTexts::state(item.state()) : std::string{});
    get<Image>("img_pos").setPicture(isLeader ? "sign_crown" : heroTexts::natureSign(item.GetObjectID()));
    get<Label>("lab_pos").setText(isLeader ? heroTexts::post(item.post()) : heroTexts::nature(item.GetObjectID()));
    // The look tells whether a tap appoints him or just explains; bindButtons makes the same
    // distinction.
    if (mayAppoint())
        functionCommon::setButtonLook(get<Button>("btn_pos"), "button_slate");
    else
        get<Button>("btn_pos").setPictures("glass");

    auto& power = get<Label>("lab_power");
    power.setText(convertkDecimalStyle(item.power(line_)));
    // A leader's counts for his lord, whose own power rises before everybody's eyes.
    if (isOwn && !isLeader && power_ > 0 && item.power(line_) > power_)
        functionCommon::addWidgetToCurWindow(
            std::make_unique<PowerChangeParticleNew>(double(power_), double(item.power(line_))), SceneOrder::Order_PowerChange);
    // Stored only after the comparison above. If 1200 was shown and he now has 1350, the rise is
    // played; turnTo and switchLine set it to 0, so another hero's higher number isn't taken for a
    // rise.
    power_ = item.power(line_);
    functionCommon::setButtonLook(get<Button>("btn_pvp"), line_ == HeroLine::Leader ? "button_green_small" : "button_slate_small");
    functionCommon::setButtonLook(get<Button>("btn_pve"), line_ == HeroLine::Trials ? "button_green_small" : "button_slate_small");
}

// As large as the scene allows, on tall displays a little wider than it. His feet stand behind the panel below, the glow
// behind his breast.
void HeroPage::showPortrait(const HeroItem& item)
{
    constexpr float atSides = 24, overSides = 40;
    constexpr float behindPanel = 34;
    constexpr float usualHeight = 564;
    const Size scene = get("scene").size();
    // A scene 846 high gives 1.5. Lower ones than 564 never shrink him below 1, and beyond 1.6 he
    // grows no more.
    const float growth = std::clamp(scene.height / usualHeight, 1.0f, 1.6f);
    constexpr Size usualLand{760, 665};
    // The land widens with its height to keep its proportions: at a height of 798 the factor is
    // 1.2 and the size 912 by 798. Smaller scenes keep it at 760 by 665.
    const float widening = std::max(1.0f, scene.height / usualLand.height);
    auto& land = get<Image>("img_land");  // where his people live
    land.setPicture("hero_cell_race_bkg_" + std::to_string(HeroLT::GetHeroRace(item.GetObjectID())));
    land.setSize({usualLand.width * widening, usualLand.height * widening});
    auto& picture = get<Image>("img_hero");
    // The width is the smaller of two bounds. For a scene 400 wide and a growth of 1.5, 376
    // becomes 564, but 440 is the most allowed; with a growth of 1 it stays 376, within the sides.
    functionCommon::showPortrait(
        picture, item.GetObjectID(), {std::min((scene.width - atSides) * growth, scene.width + overSides), scene.height - behindPanel});
    Node& glow = get("panel_glow");
    glow.setScale(growth);
    // Uses the picture's height, so it has to come after the portrait is set. The middle of the
    // glow lies at 58 percent of that height, but no higher than half the scene times the growth.
    // At heights of 400 and 564 without growth these are 266 and 282, so 266 is taken, and half
    // the glow's height is subtracted to get its bottom edge.
    glow.setPlacement({.bottom = std::min(behindPanel + picture.height() * 0.58f, scene.height / 2 * growth) - glow.height() / 2, .middleX = true});
    picture.setGrey(owner_ == 0 && item.state() == HeroState::Dead);
    constexpr float aboveFacts = 130, aboveCaptor = 230;
    const bool isHome = owner_ != 0 || HeroLogic::mayGrow(item.data());
    functionCommon::letMove(picture, item.GetObjectID(), isHome ? aboveFacts : aboveCaptor);
}

// Who holds him, where, and for how much; or who killed him, and when he comes back.
void HeroPage::showCaptor(const HeroItem& item)
{
    // Runs at every refresh and each second for a dead hero, so it sets all its texts anew,
    // including those that have to become empty.
    const auto& base = item.data().baseproperty();
    const bool isCaptured = item.state() == HeroState::BeCaptured;
    const bool isDead = item.state() == HeroState::Dead;
    Node& panel = get("panel_state");
    panel.setVisible(owner_ == 0 && (isCaptured || isDead));
    if (!panel.isVisible())
        return;
    auto& who = get<Label>("lab_captured");
    auto& where = get<Label>("lab_coordinate");
    get("btn_lesuo").setVisible(isCaptured && base.blackmailmoney() > 0);
    auto& back = get<Label>("lab_back");
    back.setText(isDead && item.revival() ? textOf("hero_back_in", {{"time", functionCommon::getTimeStringBySeconds(item.revival()->remaining())}})
                                          : std::string{});
    // Beside a captor's or killer's line the time moves to the right; without one it has the row
    // to itself and stands in the middle.
    back.setPlacement(base.has_capturedplayerid() ? Placement{.right = 12, .top = 48} : Placement{.top = 48, .middleX = true});
    where.setText(std::string{});
    // Without another player to name, his state alone is told, and there is no place to go to.
    if (!base.has_capturedplayerid()) {
        who.setText(heroTexts::state(item.state()));
        return;
    }
    auto& others = otherMgr();
    const auto captor = others.GetPlayerData(base.capturedplayerid());
    who.setText(textOf(isDead ? "kill_by" : "captured_by", {{"name", captor.player->playername()}}));
    // The city may not be known; then the text stays empty and the tap below does nothing.
    const auto city = others.getCityPoint(base.capturedplayerid());
    where.setText(city ? textOf("lab_queue_battle_desc", {{"k", city->point.kingdom()}, {"x", city->point.x()}, {"y", city->point.y()}})
                       : std::string{});
    where.onTap([city, place = where.text()] {
        if (city)
            ErrHandle::SureTip({.content = textOf("market_jumpto_content") + "\n" + place,
                                .lBtnCallback = [point = city->point] { gNavigationController->gotoWorldMapPos(point); }});
    });
    // Bound anew with each drawing, so the sum asked for and the sum paid are the same. The values
    // are copied, as the answer may come after the hero's data has changed.
    get<Button>("btn_lesuo").onTap([captorID = base.capturedplayerid(), money = base.blackmailmoney(), id = item.id()] {
        ErrHandle::SureTip({.content = textOf("extortion_tip", {{"money", convertkDecimalStyle(money)}}),
                            .lBtnCallback = [=] { prisonMgr().extortionPayment(captorID, money, id); }});
    });
}

void HeroPage::showTabs(const HeroItem& item)
{
    const bool isLeader = line_ == HeroLine::Leader;
    // The tabs that everybody sees. For the player's own hero two more go between them, which
    // gives the order Equipment, Skills, Growth, Bonuses of the tags.
    std::vector<std::string> titles{textOf("hero_btn_title_1"), textOf("hero_btn_title_3")};
    if (owner_ == 0)
        titles.insert(titles.begin() + 1, {textOf("hero_btn_title_2"), textOf(isLeader ? "hero_btn_title_4" : "troop_intensive")});
    tabs_->setTitle(titles, [this](int tab) {
        tab_ = tab;
        refreshViewdata();
    });
    // Counts what can be done on each tab, open or not. Bonuses gets no count, and others' pages
    // lack two of these tabs.
    if (owner_ == 0)
        for (const int tab : {Equipment, Skills, Growth})
            tabs_->setNotice(tab + 1, heroEntries::ready(heroEntries::of(item, line_, tab)));
    // Its emptiness has to be asked before the list takes the entries over below.
    std::vector<HeroEntry> entries = heroEntries::of(item, line_, tab_);
    get("lab_none").setVisible(entries.empty());
    // The same label that says there is no hero also explains an empty tab. A civilian is told
    // something else than one whose post brings nothing.
    get<Label>("lab_none").setText(textOf(item.post() == City_Position::Civilian ? "hero_no_bonuses" : "hero_post_no_bonuses"));
    const bool isOfTrialSkills = tab_ == Skills && !isLeader;
    // Growth and the skills of the trials need the full width; other tabs stand in two columns.
    list->setColumns(tab_ == Growth || isOfTrialSkills ? 1 : 2);
    if (isOfTrialSkills)
        list->show<HeroSkillCell>(std::move(entries));
    else
        list->show<HeroEntryCell>(std::move(entries));
}

void HeroPage::showOthers()
{
    // The strip is built from all() in its order, so portraits and arrows agree about who comes
    // next. Each portrait keeps an id rather than a pointer, because the list may be sorted anew
    // before the tap.
    std::vector<Portrait> portraits;
    for (const HeroItem* const item : all())
        if (!isAlone_ || item->id() == id_)
            portraits.push_back(
                {.cell = {.objectID = item->id(),
                          .layer = line_ == HeroLine::Trials ? item->data().baseproperty().pvelayer() : int{Colors::PURPLE},
                          .lv = item->lv(line_),
                          .pveStar = item->data().baseproperty().pvestar(),
                          .isPvp = line_ == HeroLine::Leader,
                          .lock = false,
                          .tanhao = owner_ == 0 && heroEntries::canGrow(*item, line_)},
                 .isChosen = item->id() == id_,
                 .choose = [this, id = item->id()] { turnTo(id); }});
    list_heroes->show<PortraitCell>(std::move(portraits));
    // Arrows make sense only if there is somebody to turn to.
    const bool hasOthers = !isAlone_ && all().size() > 1;
    get("btn_pre").setVisible(hasOthers);
    get("btn_nex").setVisible(hasOthers);
    showInStrip();
}

// Every turn to another hero, by arrow, swipe or portrait, ends here. Choosing the one already
// shown does nothing, so his voice doesn't start over.
void HeroPage::turnTo(ObjectId id)
{
    if (id == id_)
        return;
    // Has to be set first, since both the voice and the refresh go by it.
    id_ = id;
    power_ = 0;
    speak();
    refreshViewdata();
    Node& picture = get("img_hero");
    picture.setOpacity(0);
    picture.run(fadeIn(std::chrono::milliseconds{250}));
}

// Also after he has risen, and so stands before others.
void HeroPage::showInStrip()
{
    constexpr std::chrono::milliseconds toSeeIt{200};
    const auto& heroes = all();
    // A position counted from 0; an id that isn't found gives the size of the list.
    const auto place = std::ranges::find(heroes, id_, &HeroItem::id) - heroes.begin();
    const auto before = std::exchange(placeInStrip_, place);
    // Scrolls only if his place has changed, so that a mere redraw doesn't undo the player's own
    // scrolling. Two portraits before him stay in view: place 5 scrolls to row 3, places 0 to 2 to
    // row 0. The first time, with a negative former place, it jumps without motion.
    if (!isAlone_ && before != place)
        list_heroes->scrollToRow(static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, place - 2)), before < 0 ? Seconds{} : toSeeIt);
}

// Whoever spoke before him falls silent.
void HeroPage::speak()
{
    functionCommon::stopAllDeffect();
    // The sound is kept so that it can be stopped when the page is left.
    if (hero())
        voice_ = functionCommon::playSoundDeffectEx(fmt::format("{}{}", SoundFile::Hero_Voice, id_.ObjectID));
}

void HeroPage::turn(int by)
{
    const auto& heroes = all();
    if (heroes.empty() || isAlone_)
        return;
    const auto count = static_cast<int>(heroes.size());
    const auto at = static_cast<int>(std::ranges::find(heroes, id_, &HeroItem::id) - heroes.begin());
    // Goes round at both ends. With five heroes, one step back from 0 gives (0 - 1 + 5) % 5 = 4,
    // and one step on from 4 gives 0. Adding the count keeps the remainder from being negative.
    turnTo(heroes[static_cast<std::size_t>((at + by + count) % count)]->id());
}

void HeroPage::swipe(float by)
{
    // Shorter moves count as no swipe. One of -80 brings the next hero and one of 80 the former;
    // from right to left it is the other way round, and 50 itself is still too short.
    constexpr float least = 50;
    if (by < -least)
        turn(engine::isRightToLeft() ? -1 : 1);
    else if (by > least)
        turn(engine::isRightToLeft() ? 1 : -1);
}

// Also the way to draw the page for the first time, with the line it already has.
void HeroPage::switchLine(HeroLine line)
{
    line_ = line;
    power_ = 0;
    // A look at somebody else's heroes doesn't change where the player's own page opens next time.
    if (owner_ == 0)
        preferences().set(lastLine, line == HeroLine::Leader ? "pvp" : "pve");
    // Done quietly because the full refresh follows in any case; otherwise the page could be drawn
    // twice.
    tabs_->switchTab(tab_, TabBar::Quietly);
    refreshViewdata();
}

// Turns an open page to the place where points are spent. Somebody else's page refuses, as it has
// no such tab, and openLearning then opens a new one.
bool HeroPage::showLearning(ObjectId hero, HeroLine line)
{
    if (owner_ != 0)
        return false;
    // The hero and the tab are set before switchLine, which draws with both.
    id_ = hero;
    tab_ = tabOfPoints(line);
    switchLine(line);
    return true;
}

void openLearning(ObjectId hero, HeroLine line)
{
    UINavigationController& pages = *gNavigationController;
    // The page of books is closed first, so that a hero's page under it can be used again instead
    // of another one being laid on top.
    if (dynamic_cast<const PropGetController*>(pages.topViewController()))  // the books
        pages.popViewControllerAnimated();
    auto* const page = dynamic_cast<HeroPage*>(pages.topViewController());
    if (!page || !page->showLearning(hero, line))
        pages.pushNew<HeroPage>(line, hero, 0, tabOfPoints(line));
}

// The hero is looked up at the tap; without one no window opens.
void HeroPage::rename()
{
    if (const HeroItem* const item = hero())
        openWindow<HeroRenameController>({.hero = item->id(), .name = item->name()});
}

void HeroPage::btnMoreInfoCallback()
{
    openWindow<PveHeroMoreInfoLayer>(line_, id_.ObjectID);
}

void HeroPage::showExperience()
{
    const HeroItem* const item = hero();
    if (!item)
        return;
    // A hero who may not grow gets an explanation instead of the window, so the button can stay
    // visible in every state.
    if (!HeroLogic::mayGrow(item->data()))
        return ErrHandle::PopupTip({.content = textOf("hero_add_exp_err")});
    openExperience(item->id(), line_);
}
