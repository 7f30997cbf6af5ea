/*
 * Draws a page with one hero large and the rest as cells in a list, while a derived class supplies
 * the cells, the texts and the times. A tap on a cell goes through choose(), which stores the
 * selection and calls refresh(); that asks cells() again, repairs the selection and lays out the
 * page. showFate() and showTimes() run only while a hero is chosen, and showTimes() alone runs
 * again each second. showHero() and showBar() are the helpers with which the derived class fills
 * the shared layout.
 */
#include "app/controllers/troop/HeroFatePage.h"

#include "app/config/Text.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/logic/general/TextRules.h"
#include "app/models/hero/HeroMgr.h"
#include "app/views/hero/HeroFigures.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <fmt/core.h>

using namespace std::chrono_literals;

namespace {

class FateCell final : public engine::Row {
public:
    FateCell() : Row("hero_fate_cell"), cell_(get("panel_icon").add<PveEquipCell>(84.0f))
    {
        cell_.setPlacement({.middleX = true, .middleY = true});
        // A locked place has no hero, so a tap on it does nothing.
        onTap([this] {
            if (entry_.hero)
                entry_.page->choose(entry_);
        });
    }
    // A prisoner's number comes first because hero ids may repeat. A locked place uses its level
    // negated: one that opens at level 12 gets row -12, apart from positive ids.
    static int rowId(const HeroFatePage::Cell& cell) { return cell.prisoner ? cell.prisoner : cell.hero ? cell.hero.ObjectID : -cell.opensAt; }
    void setData(const HeroFatePage::Cell& cell)
    {
        entry_ = cell;
        if (cell.hero) {
            cell_.refreshData({.objectID = cell.hero, .isPvp = true});
            cell_.setLvPanelVisible(false);
        } else {
            cell_.SetEmptyCell();
        }
        get("img_lock").setVisible(!cell.hero);
        get("img_chosen").setVisible(cell.isChosen);
        // The same label shows the hero's level, or for a locked place the building level that
        // opens it.
        get<Label>("lab_lv").setText(textOf("prison_lv", {{"lv", cell.hero ? cell.lv : cell.opensAt}}));
    }

private:
    HeroFatePage::Cell entry_;
    PveEquipCell& cell_;
};

} // namespace

HeroFatePage::HeroFatePage(ObjectId building, std::string_view backdrop) : BuildingBaseController(building)
{
    hasMoreInfo = true;
    addChild(loadLayout("hero_fate"));
    get<Image>("img_backdrop").setPicture(backdrop);
    bindNodes(*this, {{"list_heroes", list}, {"btn_main", btn_main}, {"btn_release", btn_release}, {"btn_kill", btn_kill}});
    get<Button>("btn_equip").onTap([this] {
        gNavigationController->pushNew<HeroPage>(HeroLine::Leader, chosen_, ownerOfChosen(), HeroPage::Equipment, true);
    });
}

void HeroFatePage::viewDidLoad()
{
    redrawOn(heroMgr());
    // Just the times are redrawn each second; the list and the layout wait for a full refresh().
    keep(scheduler().every(1s, [this] {
        if (chosen_)
            showTimes();
    }));
    refresh();
}

void HeroFatePage::choose(const Cell& cell)
{
    // Both halves of the identity are stored before refresh(), which compares cells by hero and
    // prisoner number together.
    chosen_ = cell.hero;
    prisoner_ = cell.prisoner;
    refresh();
}

void HeroFatePage::refresh()
{
    std::vector<Cell> all = cells();
    const auto isChosen = [this](const Cell& cell) { return cell.hero && cell.hero == chosen_ && cell.prisoner == prisoner_; };
    // If the chosen hero has gone, the first cell takes his place. When that is a locked place or
    // there are no cells, chosen_ becomes empty and the page shows nobody() instead.
    if (std::ranges::none_of(all, isChosen)) {
        const Cell first = all.empty() ? Cell{} : all.front();
        chosen_ = first.hero;
        prisoner_ = first.prisoner;
    }
    for (Cell& cell : all) {
        // The lambda reads the members through this, so it already follows a selection that was
        // just replaced.
        cell.isChosen = isChosen(cell);
        cell.page = this;
    }
    get("panel_fate").setVisible(static_cast<bool>(chosen_));
    get("panel_signs").setVisible(static_cast<bool>(chosen_));
    get("img_hero").setVisible(static_cast<bool>(chosen_));
    get("lab_none").setVisible(!chosen_);
    get("panel_cells").setVisible(!all.empty());
    constexpr float heightOfCells = 122;
    const float foot = chosen_ ? 420 : all.empty() ? 0 : heightOfCells;  // an empty place has nothing to tell below it
    get("scene").setPlacement({.left = 0, .right = 0, .top = 100, .bottom = foot});
    get("shade").setPlacement({.left = 0, .right = 0, .bottom = foot - 2});
    get("lab_none").setPlacement({.left = 60, .right = 60, .bottom = foot + 18});
    get<Label>("lab_none").setText(nobody());
    if (chosen_) {
        showFate();
        showTimes();
    } else
        functionCommon::letMove(get<Image>("img_hero"), 0);
    // The cells are moved away here, so whatever needs all.empty() has to come before.
    list->show<FateCell>(std::move(all));
}

void HeroFatePage::showHero(std::string name, int lv, std::string more)
{
    auto& picture = get<Image>("img_hero");
    picture.setPicture(fmt::format("portrait_{}", chosen_.ObjectID));
    const Size whole = picture.frame()->size;
    const Node& scene = get("scene");
    constexpr float usualHeight = 616;  // on taller displays he may be wider than the scene
    // At a scene height of 616 or less the growth is 1, at 770 it is 1.25, and from about 801 it
    // stays at 1.3.
    const float growth = std::clamp(scene.height() / usualHeight, 1.0f, 1.3f);
    // The tighter of the two limits wins, which keeps the proportions. In a scene of 660 by 616 a
    // picture of 600 by 800 gets min(1, 0.92), so it is drawn at 552 by 736.
    const float scale = std::min((scene.width() - 60) * growth / whole.width, (scene.height() + 120) / whole.height);
    picture.setSize({whole.width * scale, whole.height * scale});
    constexpr float aboveName = 268;
    functionCommon::letMove(picture, chosen_.ObjectID, aboveName, moves());
    get<Label>("lab_obj_position").setText(std::move(name));
    get<Label>("lab_obj_lv").setText(textOf("prison_lv", {{"lv", lv}}) + (more.empty() ? "" : "   " + more));
}

void HeroFatePage::showBar(std::string_view name, std::int64_t remaining, std::int64_t whole)
{
    auto& bar = get<ProgressBar>(name);
    // The bar fills as time passes: 30 seconds left of 120 give 75. A whole of zero counts as
    // finished and avoids a division by zero.
    bar.setPercent(whole > 0 ? 100 * static_cast<float>(whole - remaining) / static_cast<float>(whole) : 100);
    bar.setText(functionCommon::getTimeStringBySeconds(remaining));
}
