/*
 * Shows the player's dead heroes and offers to bring a chosen one back at once for an item, while
 * a bar counts down the revival that comes with time. cells() supplies the list; showFate() and
 * showTimes() fill in the details of the hero in chosen_. The main button leads through an item
 * window to the request, and the success event closes the page and shows the revival.
 */
#include "app/controllers/troop/CemeteryController.h"

#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ShopGoods.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/hero/HeroFates.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/hero/HeroFateShow.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/widget/Image.h"

namespace {

const BuildingScreen cemeteries{Build_Cate::Build_HeroCemetery, building<CemeteryController>, noDoor};
const ListedScreens cemeteryScreen{[](ScreenList& list) {
    list.add<CemeteryController>("CemeteryController", [] {
        return std::make_unique<CemeteryController>(ObjectId{Build_Cate::Build_HeroCemetery, 1});
    });
}};

} // namespace

CemeteryController::CemeteryController(ObjectId cemetery) : HeroFatePage(cemetery, "cemetery")
{
    // What the fallen have no use for is hidden, and the fixed texts and pictures are set once
    // here, so that showFate() has to set only what depends on the hero.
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
    get<Image>("img_price").setPicture(std::to_string(GoodsID::ReviveHero));
    get<Image>("img_hero").setGrey(true);
    btn_main->onTap([this] { revive(); });
    // Neither lambda uses this, because popToMain() leaves the page and the popup comes only after
    // the fate has been shown. The name is therefore copied beforehand, from the config if the
    // hero is not found.
    keep(gViewEvent.addEventListener<event_relive_hero_success>([](const auto& event) {
        const HeroItem* const hero = heroMgr().GetHeroItemByID(event.hero);
        const std::string name = hero ? hero->name() : DescriptionLT::GetName(event.hero.ObjectID);
        functionCommon::popToMain();
        showFateOf(event.hero.ObjectID, HeroFate::Revival,
                   [name] { ErrHandle::PopupTip({.title = textOf("notice"), .content = textOf("hero_aleady_revive", {{"name", name}})}); });
    }));
}

void CemeteryController::viewDidLoad()
{
    HeroFatePage::viewDidLoad();
    // The price label shows how many revival items the player owns, so a change in the bag must
    // redraw the page.
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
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
    // With no hero chosen the labels keep what they showed before.
    if (!hero || !city)
        return;
    // A fraction, so 0.25 is shown as 25%. At 0 the tip names the altar that is needed and the
    // button below stays disabled.
    const double share = HeroFates::keptShare(*city);
    const int lv = hero->lv(HeroLine::Leader);
    const auto kept = HeroFates::calledBack({.lv = lv, .exp = hero->exp(HeroLine::Leader)}, share);
    showHero(hero->name(), lv);
    get<Label>("lab_second").setText(textOf("cemetery_keep_exp_per", {{"percent", functionCommon::numberText(share * 100) + "%"}}));
    get<Label>("lab_second_value").setText(textOf("cemetery_relive_lv", {{"lv", kept.lv}}));
    get<Label>("lab_tip").setText(share > 0 ? textOf("cemetery_wait_tip", {{"lv", lv}})
                                            : textOf("cemetery_needs_altar", {{"name", DescriptionLT::GetName(Build_Cate::Build_HeroExpAltar)}}));
    // The cost is one item; with three owned the label reads "3 / 1".
    const std::int64_t owned = playerMgr().GetGoodsCount(GoodsID::ReviveHero);
    get<Label>("lab_price").setText(functionCommon::convertkDecimalStyle(owned) + " / 1");
    btn_main->setEnabled(share > 0);
}

void CemeteryController::showTimes()
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(chosen_);
    // A missing hero and a hero without a running revival both end up as null here, and the bar is
    // left alone.
    if (const TimeInfoPtr time = hero ? hero->revival() : nullptr)
        showBar("loading_bar", time->remaining(), time->interval());
}

void CemeteryController::revive()
{
    // The hero is copied at the tap, so the request goes to that one even if chosen_ changes while
    // the window is open.
    const auto call = [this, hero = chosen_] {
        WaitingView::startWaiting(btn_main);
        heroMgr().ReqReviveHero(hero);
    };
    openWindow<PropWindow>({.item = GoodsID::ReviveHero, .use = call});
}
