/*
 * Builds the lists in which heroes are looked at, sent on adventures, asked for their skills or
 * chosen to lead troops. Each list reads the heroes anew in refreshViewdata, turns them into
 * HeroCard values and hands these to showHeroes; nothing is patched in place. What a card's button
 * does travels with it as a function that holds ids, not pointers to heroes. The screens ask for a
 * redraw when heroMgr reports a change, and the filters call the same refresh.
 */
#include "app/controllers/hero/HeroLists.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/controllers/hero/HeroEntries.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/controllers/hero/PubRecruitRewardLayer.h"
#include "app/logic/hero/HeroMagic.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/HeroPieces.h"
#include "app/util/NodeEffects.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "engine/Preferences.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

#include <algorithm>

using namespace hero_property_type;
using namespace pos_type;

namespace {

// The filter's value for no filter at all. It is compared before a hero's post is, so it must not
// equal a real post.
constexpr int everyPost = 10001;

// Several names open the same screen. The one for a march is made with nobody leading, nobody
// taken and troop 0.
const ListedScreens heroLists{[](ScreenList& list) {
    for (const char* const name : {"HeroNewListView", "HeroListView", "PubWholeHeroView"})
        list.add<HeroNewListView>(name);
    list.add<HeroSkillListLayer>("HeroSkillListLayer");
    list.add<HeroNewListView>("HeroNewListView pve", [] { return std::make_unique<HeroNewListView>(HeroLine::Trials); });
    list.add<HeroNewListView>("HeroNewListView pvp", [] { return std::make_unique<HeroNewListView>(HeroLine::Leader); });
    list.add<HeroSelectMarchLayer>("HeroSelectMarchLayer", [] {
        return std::make_unique<HeroSelectMarchLayer>(std::nullopt, std::vector<ObjectId>{}, 0);
    });
}};

} // namespace

// A skill without listed posts can be called from everywhere; otherwise the hero's present post
// has to be among them.
bool isOnItsPost(const HeroItem& hero, const tutorial::HeroSkillDataPB& skill)
{
    const auto& posts = HeroLT::GetSkillDataPosCond(skill.skillid());
    return posts.empty() || std::ranges::count(posts, hero.post()) > 0;
}

// Decides in a fixed order what the button says and whether it can be pressed: a working skill
// first, then missing magic, then the hero's absence, the rest after a call and the wrong post. A
// hero at home on the right post, whose skill has rested but whose magic is short, gets a button
// that can be pressed and leads to buying magic.
HeroCard::Task::Second liveSkillCall(const HeroItem& hero, const tutorial::HeroSkillDataPB& skill)
{
    const bool isBusy = isRunning(hero.liveSkillTime());
    const bool fits = isOnItsPost(hero, skill);
    if (skill.alive())
        return {textOf("hero_skill_works"), false, [] {}};
    const bool isThere = hero.state() != HeroState::Dead && hero.state() != HeroState::BeCaptured;
    // What he owns is asked for the server's time, so the answer holds for this moment only and
    // has to be worked out again at each refresh.
    const bool hasMagic = HeroMagic::owned(hero.data().baseproperty(), activityMgr().serverTime()) >= HeroMagic::costOf(skill);
    // Magic is offered only if nothing else stands in the way; whoever buys it while the skill
    // still rests could not use it yet.
    if (isThere && !isBusy && fits && !hasMagic)
        return {textOf("hero_buy_mp_title"), true, [id = hero.id()] { growthPages::buyMagic(id); }};
    // Rest goes before the post: if both are against him, the button tells of the rest. A dead or
    // captured hero shows his state instead of either.
    const char* const title = isBusy ? "hero_btn_skill_cooling" : fits ? "marchview_button_buy" : "hero_skill_not_pos";
    return {isThere ? textOf(title) : heroTexts::state(hero.state()), isThere && !isBusy && fits, [id = hero.id()] {
                WaitingView::startWaiting();
                heroMgr().ReqAliveSkill(id);
            }};
}

// Looks the hero up again by his id, since time may have passed between drawing the button and the
// tap. The recall waits for the player's answer; a new adventure is requested at once if there is
// room.
void exploreOrReturn(ObjectId id)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    if (hero && hero->state() == HeroState::Expore)
        return ErrHandle::SureTip({.content = textOf("pub_hero_inexpore"), .lBtnCallback = [id] {
                                       WaitingView::startWaiting();
                                       heroMgr().cancelAdventure(id);
                                   }});
    // Counts only those in the list who are out right now. If two may be out at once and two are,
    // the tip appears and no request is sent.
    const HeroMgr::Heroes all = heroMgr().GetExporeHeroList();
    if (std::ranges::count(all, HeroState::Expore, &HeroItem::state) >= heroMgr().adventuresAtOnce())
        return ErrHandle::PopupTip({.content = textOf("pub_adventure_full")});
    WaitingView::startWaiting();
    heroMgr().ReqExploreHero(id);
}

// The line is stored before switchLine is called with the same one, so that first call finds no
// change and leaves the new filters as they are. It still sets the looks and fills the list, which
// is why it comes last.
NewHeroListView::NewHeroListView(HeroLine line) : line_(line)
{
    addChild(loadLayout("hero_list"));
    bindNodes(*this, {{"list", list}});
    get<Button>("btn_leader").onTap([this] { switchLine(HeroLine::Leader); });
    get<Button>("btn_line_trials").onTap([this] { switchLine(HeroLine::Trials); });
    // Puts a filter into its place in the layout and returns a pointer to it. The node it was
    // added to keeps it; the pointer is for reading the choice later.
    const auto addFilter = [this](const char* place, std::vector<BarrackTroopsSelectButton::Option> options, int all, const char* everything) {
        auto& filter = get(place).add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{
            .selectButton = std::move(options),
            .defaultSelectValue = all,
            .callback = [this] { refreshViewdata(); },
            .everything = textOf(everything)});
        filter.setPlacement({.left = 0, .right = 0, .middleY = true});
        return &filter;
    };
    places_ = addFilter(
        "filter_place",
        {{textOf("queue_all"), PosType_All},
         {textOf("hero_posType_define_0"), PosType_Front},
         {textOf("hero_posType_define_1"), PosType_Middle},
         {textOf("hero_posType_define_2"), PosType_Back}},
        PosType_All, "filter_all_rows");
    natures_ =
        addFilter("filter_nature",
                  {{textOf("queue_all"), T_all}, {textOf("hero_type_0"), T_armor}, {textOf("hero_type_1"), T_fire}, {textOf("hero_type_2"), T_tech}},
                  T_all, "filter_all_natures");
    switchLine(line);
}

// Also called for the line that is already shown, to draw it. Filters fall back to everything only
// on a real change, so a second tap on the same button keeps the choice.
void NewHeroListView::switchLine(HeroLine line)
{
    if (std::exchange(line_, line) != line) {
        places_->resetSelectTypeByTag(PosType_All);
        natures_->resetSelectTypeByTag(T_all);
    }
    const bool isLeader = line == HeroLine::Leader;
    setName(isLeader ? "leaders" : "fighters");  // whoever is led to one of them isn't led to the other
    functionCommon::setButtonLook(get<Button>("btn_leader"), isLeader ? "button_green" : "button_slate");
    functionCommon::setButtonLook(get<Button>("btn_line_trials"), isLeader ? "button_slate" : "button_green");
    get("filters").setVisible(!isLeader);
    // Leaders have no filters, so their list starts higher, at 84 instead of 146, where the hidden
    // row would have been.
    Placement where = *list->placement();
    where.top = isLeader ? 84 : 146;
    list->setPlacement(where);
    refreshViewdata();
}

// Both filters have to agree, and for leaders neither counts. A kind without a row in the table
// passes only while both filters stand on everything: with the front row chosen, it drops out.
bool NewHeroListView::isShown(int kind) const
{
    if (line_ == HeroLine::Leader)
        return true;
    const auto* const row = HeroLT::GetPveHeroPropertyBase(kind);
    // Either pointer is still null until the constructor has added its filter; until then it
    // counts as everything.
    const int place = places_ ? places_->getSelectType() : int{PosType_All};
    const int nature = natures_ ? natures_->getSelectType() : int{T_all};
    return (place == PosType_All || (row && row->PosType == place)) && (nature == T_all || (row && row->PropType == nature));
}

void NewHeroListView::refreshViewdata()
{
    BadgeLayer::show(get("btn_leader"), heroEntries::learners() + heroEntries::newcomers(HeroLine::Leader));
    BadgeLayer::show(get("btn_line_trials"), heroEntries::newcomers(HeroLine::Trials));
    std::vector<HeroCard> cards;
    for (const HeroItem* const hero : heroMgr().GetSelfHeroItemListByType(line_))
        if (isShown(hero->GetObjectID()))
            cards.push_back({.hero = hero, .line = line_});
    // Kinds whom the player doesn't have yet are split by whether their pieces suffice, so that
    // those who could come now stand before the rest.
    std::vector<HeroCard> ready, others;
    for (const auto& [kind, unused] : HeroLT::GetHeroList())
        if (!heroMgr().ofKind(kind) && isShown(kind))
            (piecesOf(kind, line_).isEnough() ? ready : others).push_back({.kind = kind, .line = line_});
    // The heading is a card without a hero. Three own heroes, one ready and two others make seven
    // cards, the heading being the fourth. If there are own heroes but nobody is left to meet, it
    // is left out; if there is nobody at all, it stands alone with another text.
    const bool isNobody = cards.empty() && ready.empty() && others.empty();
    if (isNobody || !ready.empty() || !others.empty())
        cards.push_back({.line = line_, .heading = textOf(isNobody ? "pve_pub_no_hero_tip" : "pub_hero_notget")});
    // Has to follow the heading, and the tests above have to come before it, as both lists are
    // emptied here.
    std::ranges::move(ready, std::back_inserter(cards));
    std::ranges::move(others, std::back_inserter(cards));
    showHeroes(*list, std::move(cards));
}

HeroNewListView::HeroNewListView(std::optional<HeroLine> line)
{
    title = textOf("player_info_btn_hero");
    isShowOption = true;
    ownButton = {"sign_flash", [] { gNavigationController->pushNew<HeroSkillListLayer>(); }};
    // Without a line given, the page opens on the one that HeroPage stored last.
    heroes_ = &add<NewHeroListView>(line.value_or(lastHeroLine()));
    heroes_->setPlacement({.left = 0, .right = 0, .top = belowTitleBar, .bottom = 0});
}

void HeroNewListView::refreshViewdata()
{
    showNewHeroes(textOf("pub_synthesis_success"));
    heroes_->refreshViewdata();
}

// Doesn't fill the list itself, as the inner list was filled when it was made. Equipment and items
// ask for a redraw too, not only heroes.
void HeroNewListView::viewDidLoad()
{
    redrawOn(heroMgr());
    redrawOn(equipCardMgr());
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
}

HeroSkillListLayer::HeroSkillListLayer()
{
    title = textOf("hero_active_skills");
    setHorizon("place_drill");
    addChild(loadLayout("hero_select"));
    bindNodes(*this, {{"list", list}});
    // The key carries the player's own part and differs from that of the march's filter, so the
    // two choices don't mix.
    posts_ = &get("filter_post")
                  .add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{
                      .selectButton = {{heroTexts::post(City_Position::Commander), City_Position::Commander},
                                       {heroTexts::post(City_Position::Aediles), City_Position::Aediles},
                                       {heroTexts::post(City_Position::Vindicator), City_Position::Vindicator},
                                       {textOf("queue_all"), everyPost}},
                      .defaultSelectValue = everyPost,
                      .buttonSaveDataKey = playerMgr().keptAs() + "HeroPositionType",
                      .callback = [this] { refreshViewdata(); }});
    posts_->setPlacement({.left = 0, .right = 0, .middleY = true});
}

void HeroSkillListLayer::viewDidLoad()
{
    redrawOn(heroMgr());
    refreshViewdata();
}

// A leader with a live skill gets a card to call or stop it, one whose first skill still has a
// condition gets a locked card, and one with neither gets none.
void HeroSkillListLayer::refreshViewdata()
{
    std::vector<HeroCard> cards;
    const int post = posts_->getSelectType();
    for (const HeroItem* const hero : heroMgr().GetSelfHeroItemListByType(HeroLine::Leader)) {
        if (post != everyPost && hero->post() != post)
            continue;
        if (const auto* const skill = hero->liveSkill()) {
            auto call = liveSkillCall(*hero, *skill);
            // liveSkillCall gives a working skill a button that can't be pressed. This list
            // replaces it with one that stops the skill.
            if (skill->alive())
                call = {textOf("btn_title_cancel"), true, [id = hero->id()] { growthPages::stopLiveSkill(id); }};
            cards.push_back(
                {.hero = hero,
                 .line = HeroLine::Leader,
                 .task = HeroCard::Task{
                     .text = textOf("prison_lv", {{"lv", skill->lv()}}) + "   " + heroTexts::rolled(*skill) + "\n" + heroTexts::call(*skill) + "   " +
                             textOf("hero_mp_consume", {{"cur", HeroMagic::costOf(*skill)}}),
                     .time = hero->liveSkillTime(),
                     .title = call.title,
                     .isEnabled = call.isEnabled,
                     .run = call.run,
                     .hasPost = true,
                     .isQuiet = skill->alive()}});
        } else if (const auto cond = HeroLT::GetHeroAliveUnlockCond(hero->GetObjectID(), 1)) {
            // The level he needs stands in the text, and the button can't be pressed, so its empty
            // function is just a filler.
            const std::string reason = textOf("hero_unlock_skill", {{"lv", cond->value}});
            HeroCard::Task locked{.text = reason, .title = textOf("marchview_button_buy"), .isEnabled = false, .run = [] {}, .hasPost = true};
            cards.push_back({.hero = hero, .line = HeroLine::Leader, .task = std::move(locked)});
        }
    }
    get("lab_none").setVisible(cards.empty());
    showHeroes(*list, std::move(cards));
}

HeroSelectMarchLayer::HeroSelectMarchLayer(std::optional<ObjectId> current, std::vector<ObjectId> taken, int troopId)
    : current_(current), taken_(std::move(taken)), troopId_(troopId)
{
    title = textOf("player_info_btn_hero");
    addChild(loadLayout("hero_select"));
    bindNodes(*this, {{"list", list}});
    const std::string key = playerMgr().keptAs() + "MarchHeroPositionType";
    // Aediles can be listed though they can't be chosen; cardOf gives them a disabled button that
    // says why.
    posts_ = &get("filter_post")
                  .add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{
                      .selectButton = {{heroTexts::post(City_Position::Commander), City_Position::Commander},
                                       {heroTexts::post(City_Position::Aediles), City_Position::Aediles},
                                       {textOf("queue_all"), everyPost}},
                      .defaultSelectValue = everyPost,
                      .buttonSaveDataKey = key,
                      .callback = [this] { refreshViewdata(); }});
    posts_->setPlacement({.left = 0, .right = 0, .middleY = true});
}

void HeroSelectMarchLayer::viewDidLoad()
{
    redrawOn(heroMgr());
    refreshViewdata();
}

// Starts from the idle heroes, so whoever is busy never appears, not even the current one.
void HeroSelectMarchLayer::refreshViewdata()
{
    const int post = posts_->getSelectType();
    HeroMgr::Heroes free = heroMgr().GetHeroListByState(HeroState::Idle);
    // The current leader stays even if he is among the taken: with 7 current and 7 and 9 taken,
    // only 9 goes. The filter of posts applies to him as well.
    std::erase_if(free, [&](const HeroItem* hero) {
        return (post != everyPost && hero->post() != post) || (hero->id() != current_ && std::ranges::count(taken_, hero->id()) > 0);
    });
    // Pairs compare their first part first, so the current leader heads the list whatever his
    // level, and the others follow from high to low. With levels 30, 12 and 20, the second one
    // current, the order is 12, 30, 20. Equals keep their former order.
    std::ranges::stable_sort(free, std::ranges::greater{}, [&](const HeroItem* hero) {
        return std::pair{hero->id() == current_, hero->lv(HeroLine::Leader)};
    });
    std::vector<HeroCard> cards;
    for (const HeroItem* const hero : free)
        cards.push_back(cardOf(*hero));
    get("lab_none").setVisible(cards.empty());
    showHeroes(*list, std::move(cards));
}

// The main button chooses the hero or leaves him out, and a second one calls his skill, if he has
// one. Only a commander can press the main one.
HeroCard HeroSelectMarchLayer::cardOf(const HeroItem& hero) const
{
    const bool isCommander = hero.post() == City_Position::Commander;
    const bool isCurrent = hero.id() == current_ && isCommander;  // whoever has lost his post meanwhile can have it back
    HeroCard::Task task{
        .title = textOf(!isCommander ? "hero_only_commanders"
                        : isCurrent  ? "hero_leave_out"
                                     : "hero_choose"),
        .isEnabled = isCommander,
        .run =
            [troopId = troopId_, chosen = isCurrent ? ObjectId{} : hero.id()] {
                // The answer goes out before the page closes. It holds copies of the troop and the
                // hero, and an empty id if the current leader is to be left out.
                gViewEvent.dispatchEvent(event_march_army_select_hero{troopId, chosen});
                gNavigationController->popViewControllerAnimated();
            },
        .hasPost = !isCurrent,
        .isQuiet = isCurrent};
    if (const auto* const skill = hero.liveSkill()) {
        task.text = heroTexts::rolled(*skill) + "\n" + heroTexts::call(*skill);
        task.time = hero.liveSkillTime();
        task.second = liveSkillCall(hero, *skill);
    } else if (const auto cond = HeroLT::GetHeroAliveUnlockCond(hero.GetObjectID(), 1)) {
        task.text = valueText(textOf("hero_active_skill"), textOf("hero_unlock_skill", {{"lv", cond->value}}));
    }
    return {.hero = &hero, .line = HeroLine::Leader, .task = std::move(task)};
}
