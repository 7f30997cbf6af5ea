/*
 * Lets the player put together a team of heroes, shown both as figures on a stage and as marked
 * rows in a list. The team lives in chosen_; choose() and toggle() change it and end in refresh(),
 * which sorts it, redraws stage and list and then calls chosenChanged(). A tap on a figure or on a
 * row goes through the same toggle(). The tabs narrow the list alone and leave the team as it is.
 * The screen starts from firstChoice() and hands over to confirm() once every chosen hero is free.
 */
#include "app/controllers/trials/HeroSelection.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/core/Actor3d.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/Preferences.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// Lies outside the positions 0 to 2 that the other tabs stand for, so it can serve as a tab's tag
// and as the sign for no filter.
constexpr int allPlaces = 3;

// Where they stand, from the middle of the stage's lower edge; the first in front.
constexpr Vec2 places[TrialsLogic::mostHeroes]{{0, 70}, {-132, 178}, {132, 178}, {-232, 282}, {232, 282}};

bool isFree(const HeroItem& hero)
{
    return hero.state() != HeroState::BeCaptured && hero.state() != HeroState::Dead;
}

struct Entry {
    const HeroItem* hero;
    bool isChosen;
    bool isNew;
    std::function<void()> tapped;
};

class HeroRow final : public Row {
public:
    HeroRow() : Row("select_hero_cell")
    {
        onTap([this] { entry_.tapped(); });
    }

    void setData(const Entry& entry)
    {
        entry_ = entry;
        const auto& base = entry.hero->data().baseproperty();
        // The cell is made with the first entry and kept; later entries only refill it, otherwise
        // cells would pile up in the panel.
        if (!cell_)
            cell_ = &get("panel_hero").add<PveEquipCell>(104.f);
        cell_->refreshData({.objectID = entry.hero->id(), .layer = base.pvelayer(), .lv = base.pvelv(), .pveStar = base.pvestar()});
        cell_->showStarPanel();
        cell_->setPlacement({.left = 0, .top = 0});
        // Grey is only a look. The row still takes taps, so toggle() can say why he cannot go, or
        // send him away if he is in the team.
        cell_->icon->setGrey(!isFree(*entry.hero));
        cell_->img_error_state->setVisible(!isFree(*entry.hero));
        get("img_ground").setVisible(entry.isChosen);
        get("img_chosen").setVisible(entry.isChosen);
        get("img_new").setVisible(entry.isNew);
    }
    static int rowId(const Entry& entry) { return entry.hero->id().ObjectID; }

private:
    Entry entry_;
    PveEquipCell* cell_ = nullptr;
};

}

// The kind of the newest hero is remembered in the preferences, so his mark outlasts this screen;
// 0 means there is none.
HeroSelection::HeroSelection(const std::string& confirmText) : place_(allPlaces), newHero_(int(engine::preferences().integer(newHeroKey)))
{
    speaker = WhoSpeaks::officer;
    setName("trials_select_hero");
    title = textOf("title_select_hero");
    addChild(loadLayout("trials_select_hero"));
    bindNodes(*this, {{"panel_stage", panel_stage}, {"lab_power", lab_power}, {"lab_none", lab_none}, {"list", list}, {"btn_attack", btn_attack}});
    btn_attack->setTitle(confirmText);
    btn_attack->onTap([this] {
        // Checked at the tap because a hero may be captured or die after he was chosen, and he
        // stays in the team then.
        if (!areAllFree())
            return ErrHandle::PopupTip({.content = textOf("tip_some_hero_no_idle")});
        confirm();
    });
    // The tags stand in the order of the titles below: the first tab is allPlaces, the others are
    // the positions 0, 1 and 2.
    tabs_ = &add<TabBar>(TabBarKind{.tags = {allPlaces, 0, 1, 2}, .drawsSelection = true});
    tabs_->setPlacement({.left = 0, .right = 0, .bottom = 390});
    tabs_->setTitle(
        {textOf("queue_all"), textOf("hero_posType_define_0"), textOf("hero_posType_define_1"), textOf("hero_posType_define_2")}, [this](int place) {
            place_ = place;
            refreshList();
        });
}

void HeroSelection::viewDidLoad()
{
    // Redraws the list but leaves chosen_ alone, so a change in a hero's state does not break up
    // the team.
    keep(heroMgr().addModuleEventListener([this](const HeroEvent&) { refreshList(); }));
    // The places on the stage are reckoned from the panel's size, so they have to be laid out
    // anew.
    keep(engine::screen().resized().connect([this] { refreshStage(); }));
    std::vector<ObjectId> team = firstChoice();
    // Whoever has just joined takes a place that is free. He stays out as soon as he has been sent away once.
    const HeroItem* const joined = newHero_ ? heroMgr().ofKind(newHero_) : nullptr;
    // A team of four grows to five, while a full team stays as it is. An empty one stays empty
    // too: he joins others but does not start a team.
    if (joined && isFree(*joined) && !team.empty() && team.size() < TrialsLogic::mostHeroes && std::ranges::count(team, joined->id()) == 0)
        team.push_back(joined->id());
    choose(std::move(team));
    // Asked again after choose() has filled the list. Both use the same filter and order, so the
    // index found here is his row.
    const auto heroes = shownHeroes();
    if (const auto joining = std::ranges::find(heroes, joined); joined && joining != heroes.end())
        list->scrollToRow(std::size_t(joining - heroes.begin()));
}

void HeroSelection::choose(std::vector<ObjectId> chosen)
{
    // Ids without a hero are dropped first, because the stage looks up each hero it draws for his
    // power.
    std::erase_if(chosen, [](ObjectId id) { return !heroMgr().GetHeroItemByID(id); });
    chosen_ = std::move(chosen);
    refresh();
}

void HeroSelection::toggle(ObjectId id)
{
    // Any tap on the new hero ends his being new, whether it adds him or sends him away, and this
    // is saved at once.
    if (id.ObjectID == newHero_) {
        newHero_ = 0;
        engine::preferences().set(newHeroKey, 0);
    }
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    // Sending away comes before the test for being free, so a captured or dead hero can still
    // leave the team. An id without a hero only leads to a redraw.
    if (std::erase(chosen_, id) > 0 || !hero)
        return refresh();
    if (!isFree(*hero))
        return ErrHandle::PopupTip({.content = textOf(hero->state() == HeroState::Dead ? "tip_error_hero_dead" : "tip_error_hero_captured")});
    if (chosen_.size() >= TrialsLogic::mostHeroes) {
        openWindow<SimpleTipWindow>({.title = textOf("tip_default_title"), .content = textOf("zone_hero_limit_tip")});
        return;
    }
    chosen_.push_back(id);
    // Has to be set before refresh(), since the stage reads it there to show his arrival and then
    // clears it.
    justAdded_ = id;
    refresh();
}

// True for an empty team as well; refresh() covers that case by disabling the button.
bool HeroSelection::areAllFree() const
{
    return std::ranges::all_of(chosen_, [](ObjectId id) {
        const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
        return hero && isFree(*hero);
    });
}

void HeroSelection::setWaiting(bool isWaiting)
{
    // The end of waiting does not enable the button by itself: an empty team keeps it disabled.
    btn_attack->setEnabled(!isWaiting && !chosen_.empty());
    list->setTouchable(!isWaiting);
}

void HeroSelection::refresh()
{
    // Sorts downwards by hate type, then by id: (2, 11), (1, 30), (2, 15) become (2, 15), (2, 11),
    // (1, 30). The order decides the place on the stage, so the first one stands in front.
    std::ranges::stable_sort(chosen_, std::greater{}, [](ObjectId id) { return std::pair{HeroLT::GetPveHeroHateType(id.ObjectID), id.ObjectID}; });
    btn_attack->setEnabled(!chosen_.empty());
    refreshStage();
    refreshList();
    chosenChanged();
}

void HeroSelection::refreshStage()
{
    panel_stage->removeChildren();
    constexpr float usualHeight = 590;
    // Only a low stage squeezes the rows together: a height of 295 gives a depth of 0.5, and the
    // place at 282 moves to 141. From 590 on the depth stays 1.
    const float middle = panel_stage->width() / 2, depth = std::min(1.f, panel_stage->height() / usualHeight);
    // A height of 790 is 200 above the usual and lifts all by 70, the land along with the heroes,
    // so they keep to its bare places.
    const float lift = std::max(0.f, panel_stage->height() - usualHeight) * 0.35f;  // on a tall display they stand amid their land
    constexpr float landLeft = -540, landBelow = -502;  // there its five places are bare
    get("img_land").setPlacement({.left = landLeft, .bottom = landBelow + lift});
    std::int64_t power = 0;
    // Runs over all places and not just the team, so that free ones show a fainter circle.
    for (std::size_t i = 0; i < TrialsLogic::mostHeroes; ++i) {
        const Vec2 foot{middle + places[i].x, places[i].y * depth + lift};
        const bool isTaken = i < chosen_.size();
        auto& circle = panel_stage->add<Image>("rune_circle");
        circle.setSize({136, 56});
        circle.setPosition(foot);
        circle.setTint(Color::hex(0x5FE0A8, isTaken ? 200 : 90));
        if (!isTaken)
            continue;
        power += heroMgr().GetHeroItemByID(chosen_[i])->power(HeroLine::Trials);
        Figure& figure = addHero(chosen_[i], foot);
        // Those on the right turn left, towards the middle.
        figure.lookLeft(places[i].x > 0);
        if (chosen_[i] == justAdded_)
            showArrival(figure, foot);
    }
    // Cleared after one showing, otherwise each later redraw, such as after a resize, would play
    // the arrival again.
    justAdded_ = {};
    lab_power->setText(functionCommon::convertkDecimalStyle(power));
}

Figure& HeroSelection::addHero(ObjectId id, Vec2 foot)
{
    auto& hero = CreatureFactory::add<Actor3d>(*panel_stage, "Actor3DBase", {}, nullptr, std::to_string(id.ObjectID));
    hero.setScale(2.1f);
    hero.setPosition(foot);
    // A foot at 70 gives 930 and one at 282 gives 718; both stay below the 2000 of the arrival
    // effect.
    hero.setOrder(1000 - int(foot.y));  // the nearer ones in front
    Figure& figure = hero.getSprite3d();
    figure.setName("stage_" + std::to_string(id.ObjectID));
    figure.onTap([this, id] { toggle(id); });
    return figure;
}

void HeroSelection::showArrival(Figure& figure, Vec2 foot)
{
    figure.setOpacity(0);
    figure.run(fadeIn(400ms));
    // The effect gets a node of its own beside the figure, so it does not fade in with him, and
    // that node is removed when the effect ends.
    Node& spot = panel_stage->add<Node>();
    spot.setPosition(foot + Vec2{0, 60});
    spot.setOrder(2000);  // before all heroes
    playEffect(spot, "power_up", {}, [&spot] { spot.remove(); });
}

std::vector<const HeroItem*> HeroSelection::shownHeroes() const
{
    auto shown = heroMgr().GetSelfHeroItemListByType(HeroLine::Trials);
    std::erase_if(shown, [this](const HeroItem* hero) { return place_ != allPlaces && HeroLT::GetPveHeroPosType(hero->id().ObjectID) != place_; });
    std::ranges::stable_sort(shown, [](const HeroItem* a, const HeroItem* b) {
        const auto rank = [](const HeroItem* hero) {
            const auto& base = hero->data().baseproperty();
            // Level, layer and star are negated so that higher values come first, while the id
            // stays positive: of two equal heroes the lower id leads. Level 20 becomes -20 and
            // stands before -10.
            return std::tuple{-base.pvelv(), -base.pvelayer(), -base.pvestar(), hero->id().ObjectID};
        };
        return rank(a) < rank(b);
    });
    return shown;
}

void HeroSelection::refreshList()
{
    std::vector<Entry> entries;
    for (const HeroItem* const hero : shownHeroes()) {
        const ObjectId id = hero->id();
        // The function keeps the id and not the pointer, so toggle() looks the hero up afresh at
        // the tap.
        entries.push_back({hero, std::ranges::find(chosen_, id) != chosen_.end(), id.ObjectID == newHero_, [this, id] { toggle(id); }});
    }
    lab_none->setVisible(entries.empty());
    list->show<HeroRow>(std::move(entries));
}
