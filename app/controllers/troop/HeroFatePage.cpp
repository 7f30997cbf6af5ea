#include "app/controllers/troop/HeroFatePage.h"

#include "app/component/events/CityEvents.h"
#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/hero/HeroFates.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/PrisonMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"
#include "proto/PrisonPB.pb.h"

#include <algorithm>
#include <fmt/core.h>

using namespace std::chrono_literals;

namespace {

const BuildingScreen prisons{Build_Cate::Build_Prison, building<PrisonViewController>};
const BuildingScreen cemeteries{Build_Cate::Build_HeroCemetery, building<CemeteryController>};
const ListedScreens listed{[](ScreenList& list) {
    list.add<PrisonViewController>("PrisonViewController", [] { return std::make_unique<PrisonViewController>(ObjectId{Build_Cate::Build_Prison, 1}); });
    list.add<CemeteryController>("CemeteryController", [] { return std::make_unique<CemeteryController>(ObjectId{Build_Cate::Build_HeroCemetery, 1}); });
}};

constexpr int castleThatExecutes = 15;
constexpr int callOfTheAltar = 102015;
constexpr int highestBuilding = 30;

CityMgr& cityMgr()
{
    return gModuleMgr.sharedMgr<CityMgr>();
}

PrisonMgr& prison()
{
    return gModuleMgr.sharedMgr<PrisonMgr>();
}

HeroMgr& heroMgr()
{
    return gModuleMgr.sharedMgr<HeroMgr>();
}

class FateCell final : public engine::Row {
public:
    FateCell() : Row("hero_fate_cell"), cell_(get("panel_icon").add<PveEquipCell>(84.0f))
    {
        cell_.setPlacement({.middleX = true, .middleY = true});
        onTap([this] {
            if (entry_.hero)
                entry_.page->choose(entry_);
        });
    }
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
        get<Label>("lab_lv").setText(textOf("prison_lv", {{"lv", cell.hero ? cell.lv : cell.opensAt}}));
    }

private:
    HeroFatePage::Cell entry_;
    PveEquipCell& cell_;
};
using PrisonCellLayer = FateCell;
using CemeteryCellLayer = FateCell;

} // namespace

HeroFatePage::HeroFatePage(ObjectId building, std::string_view backdrop) : BuildingBaseController(building)
{
    hasMoreInfo = true;
    addChild(loadLayout("hero_fate"));
    get<Image>("img_backdrop").setPicture(backdrop);
    bindNodes(*this, {{"list_heroes", list}, {"btn_main", btn_main}, {"btn_release", btn_release}, {"btn_kill", btn_kill}});
    get<Button>("btn_equip").onTap([this] { gNavigationController->pushNew<HeroPage>(HeroLine::Leader, chosen_, ownerOfChosen()); });
}

void HeroFatePage::viewDidLoad()
{
    redrawOn(heroMgr());
    keep(scheduler().every(1s, [this] {
        if (chosen_)
            showTimes();
    }));
    refresh();
}

void HeroFatePage::choose(const Cell& cell)
{
    chosen_ = cell.hero;
    prisoner_ = cell.prisoner;
    refresh();
}

void HeroFatePage::refresh()
{
    std::vector<Cell> all = cells();
    const auto isChosen = [this](const Cell& cell) { return cell.hero && cell.hero == chosen_ && cell.prisoner == prisoner_; };
    if (std::ranges::none_of(all, isChosen)) {
        const Cell first = all.empty() ? Cell{} : all.front();
        chosen_ = first.hero;
        prisoner_ = first.prisoner;
    }
    for (Cell& cell : all) {
        cell.isChosen = isChosen(cell);
        cell.page = this;
    }
    get("panel_fate").setVisible(static_cast<bool>(chosen_));
    get("panel_signs").setVisible(static_cast<bool>(chosen_));
    get("img_hero").setVisible(static_cast<bool>(chosen_));
    get("lab_none").setVisible(!chosen_);
    get<Label>("lab_none").setText(nobody());
    if (chosen_) {
        showFate();
        showTimes();
    }
    list->show<FateCell>(std::move(all));
}

void HeroFatePage::showHero(std::string name, int lv, std::string more)
{
    auto& picture = get<Image>("img_hero");
    picture.setPicture(fmt::format("portrait_{}", chosen_.ObjectID));
    const Size whole = picture.frame()->size;
    const Node& scene = get("scene");
    const float scale = std::min((scene.width() - 60) / whole.width, (scene.height() + 120) / whole.height);
    picture.setSize({whole.width * scale, whole.height * scale});
    get<Label>("lab_obj_position").setText(std::move(name));
    get<Label>("lab_obj_lv").setText(textOf("prison_lv", {{"lv", lv}}) + (more.empty() ? "" : "   " + more));
}

void HeroFatePage::showBar(std::string_view name, std::int64_t remaining, std::int64_t whole)
{
    auto& bar = get<ProgressBar>(name);
    bar.setPercent(whole > 0 ? 100 * static_cast<float>(whole - remaining) / static_cast<float>(whole) : 100);
    bar.setText(functionCommon::getTimeStringBySeconds(remaining));
}

// --- the prison

PrisonViewController::PrisonViewController(ObjectId prison) : HeroFatePage(prison, "cellar")
{
    title = textOf("prison_title");
    get<Label>("lab_time").setText(textOf("prison_release"));
    get<Label>("lab_second").setText(textOf("prison_scaffold"));
    get<Image>("img_first").setPicture("sign_key");
    get<Image>("img_second").setPicture("sign_gavel");
    get<Label>("lab_main").setText(textOf("btn_extortion"));
    get<Image>("img_price").setPicture("gold");
    btn_release->setTitle(textOf("prison_btn_release"));
    btn_kill->setTitle(textOf("prison_btn_kill"));
    btn_main->onTap([this] {
        if (const auto* const held = prisoner()) {
            prison().HeroExtortion(held->index());
            heroMgr().forgetOthers(held->playerid());  // the price stands in his details
            refresh();
        }
    });
    get<Button>("btn_name").onTap([this] {
        if (const auto* const held = prisoner())
            functionCommon::addWidgetToCurWindow(std::make_unique<HeroRenameController>(HeroRenameController::Param{.prisoner = held->index(), .name = heroName()}));
    });
    get<Button>("btn_mail").onTap([this] {
        if (const auto* const held = prisoner())
            gNavigationController->pushNew<MailSendController>(held->playerid());
    });
    btn_release->onTap([this] { release(); });
    btn_kill->onTap([this] { execute(); });
    keep(gViewEvent.addEventListener<event_refresh_prison_data>([this] {
        const auto [index, text] = std::exchange(farewell_, {});
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        if (!text.empty() && city && std::ranges::count(city->GetPrisonData().prisondata(), index, &tutorial::PrisonerPB::index) == 0)
            ErrHandle::PopupTip({.title = textOf("notice"), .content = text});
        redrawLater();
    }));
}

std::int64_t PrisonViewController::ownerOfChosen() const
{
    const auto* const held = prisoner();
    return held ? held->playerid() : 0;
}

const tutorial::PrisonerPB* PrisonViewController::prisoner() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (city)
        for (const auto& held : city->GetPrisonData().prisondata())
            if (held.index() == prisoner_)
                return &held;
    return nullptr;
}

std::vector<HeroFatePage::Cell> PrisonViewController::cells() const
{
    std::vector<Cell> cells;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return cells;
    for (const auto& held : city->GetPrisonData().prisondata())
        cells.push_back({.hero = toObjectId(held.heroid()), .prisoner = held.index(), .lv = held.herolv()});
    const int lv = city->GetBuildingLevel(Build_Cate::Build_Prison).lv;
    const int places = BuildLT::GetCapturedCount(Build_Cate::Build_Prison, lv);
    for (int next = lv + 1; next <= highestBuilding; ++next)
        if (BuildLT::GetCapturedCount(Build_Cate::Build_Prison, next) > places) {
            cells.push_back({.opensAt = next});
            break;
        }
    return cells;
}

std::string PrisonViewController::nobody() const
{
    return textOf("prison_none");
}

std::string PrisonViewController::heroName() const
{
    const auto* const held = prisoner();
    const HeroItem* const hero = held ? heroMgr().otherHero(held->playerid(), chosen_) : nullptr;
    return hero ? hero->name() : DescriptionLT::GetName(chosen_.ObjectID);
}

std::string PrisonViewController::ownerName() const
{
    const auto* const held = prisoner();
    if (!held)
        return {};
    const auto owner = gModuleMgr.sharedMgr<OtherMgr>().GetPlayerDataEx(held->playerid());
    return owner ? owner->playername() : std::to_string(held->playerid());
}

void PrisonViewController::showFate()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    const HeroItem* const hero = heroMgr().otherHero(held->playerid(), chosen_);
    const bool isAsked = hero && hero->data().baseproperty().blackmailmoney() > 0;
    showHero(heroName(), held->herolv(), textOf("prison_belong", {{"name", ownerName()}}));
    get<Label>("lab_tip").setText(textOf("prison_ransom_tip", {{"name", ownerName()}}));
    get<Label>("lab_price").setText(functionCommon::convertkDecimalStyle(HeroFates::ransom(held->herolv())));
    btn_main->setEnabled(!isAsked);
}

void PrisonViewController::showTimes()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    showBar("loading_bar", held->releasetime().remaining(), held->releasetime().interval());
    const bool isGreat = cityMgr().GetBuildCastleLv() >= castleThatExecutes;
    const std::int64_t wait = held->executedtime().remaining();
    if (isGreat)
        showBar("bar_second", wait, held->executedtime().interval());
    get("bar_second").setVisible(isGreat);
    get("lab_second_value").setVisible(!isGreat);
    get<Label>("lab_second_value").setText(textOf("prison_needs_castle", {{"lv", castleThatExecutes}}));
    btn_kill->setEnabled(isGreat && wait <= 1);
}

// Nothing is told before the host has agreed.
void PrisonViewController::execute()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    ErrHandle::SureTip({.title = textOf("notice"),
                        .content = textOf("prison_kill_ask", {{"name", heroName()}}),
                        .lBtnCallback = [this, index = held->index(), name = heroName(), kind = chosen_.ObjectID] {
                            farewell_ = {index, textOf("hero_aleady_killed", {{"name", name}})};
                            ::screens().playSound(fmt::format("model_die_{}", kind));
                            prison().ExecuteHero(index);
                        }});
}

void PrisonViewController::release()
{
    const auto* const held = prisoner();
    if (!held)
        return;
    ErrHandle::SureTip({.title = textOf("notice"),
                        .content = textOf("prison_release_personer"),
                        .lBtnCallback = [this, index = held->index(), name = heroName()] {
                            farewell_ = {index, textOf("hero_aleady_release", {{"name", name}})};
                            prison().ReleaseHero(index);
                        }});
}

// --- the cemetery

CemeteryController::CemeteryController(ObjectId cemetery) : HeroFatePage(cemetery, "backdrop_graves")
{
    title = DescriptionLT::GetName(cemetery.ObjectID);
    get("img_bars").setVisible(false);
    get("panel_choice").setVisible(false);
    get("btn_name").setVisible(false);
    get("btn_mail").setVisible(false);
    get<Label>("lab_time").setText(textOf("lab_relive_time"));
    get<Image>("img_first").setPicture("sign_timer_sand");
    get<Image>("img_second").setPicture("sign_fire");
    get("bar_second").setVisible(false);
    get<Label>("lab_main").setText(textOf("cemetery_btn_relive"));
    get<Image>("img_price").setPicture(std::to_string(callOfTheAltar));
    get<Image>("img_hero").setGrey(true);
    btn_main->onTap([this] { revive(); });
    keep(gViewEvent.addEventListener<event_relive_hero_success>([] { functionCommon::popToMain(); }));
}

void CemeteryController::viewDidLoad()
{
    HeroFatePage::viewDidLoad();
    keep(gModuleMgr.sharedMgr<ItemCenter>().NOTICED.connect([this](ObjectId) { redrawLater(); }));
}

std::vector<HeroFatePage::Cell> CemeteryController::cells() const
{
    std::vector<Cell> cells;
    for (const HeroItem* hero : heroMgr().GetHeroListByState(HeroState::Dead))
        cells.push_back({.hero = hero->id(), .lv = hero->lv(HeroLine::Leader)});
    return cells;
}

std::string CemeteryController::nobody() const
{
    return textOf("cemetery_none");
}

void CemeteryController::showFate()
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(chosen_);
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!hero || !city)
        return;
    const int altar = city->GetBuildingLevel(Build_Cate::Build_HeroExpAltar).lv;
    const double share = BuildLT::GetInheritExp(Build_Cate::Build_HeroExpAltar, altar);
    const int lv = hero->lv(HeroLine::Leader);
    const auto kept = HeroFates::calledBack({.lv = lv, .exp = hero->exp(HeroLine::Leader)}, share);
    showHero(hero->name(), lv);
    get<Label>("lab_second").setText(textOf("cemetery_keep_exp_per", {{"percent", functionCommon::numberText(share * 100) + "%"}}));
    get<Label>("lab_second_value").setText(textOf("cemetery_relive_lv", {{"lv", kept.lv}}));
    get<Label>("lab_tip").setText(textOf("cemetery_wait_tip", {{"lv", lv}}));
    const std::int64_t owned = gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(callOfTheAltar);
    get<Label>("lab_price").setText("1 / " + std::to_string(owned));
    btn_main->setEnabled(share > 0);
}

void CemeteryController::showTimes()
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(chosen_);
    if (const TimeInfoPtr time = hero ? hero->revival() : nullptr)
        showBar("loading_bar", time->remaining(), time->interval());
}

void CemeteryController::revive()
{
    functionCommon::addWidgetToCurWindow(std::make_unique<PropWindow>(PropWindow::Param{.item = callOfTheAltar, .use = [this, hero = chosen_] {
                                                                                           WaitingView::startWaiting(btn_main);
                                                                                           heroMgr().ReqReviveHero(hero);
                                                                                       }}));
}
