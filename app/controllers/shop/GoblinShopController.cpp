/*
 * Lists what the goblin offers as banners and opens the screen behind each. The rows come from
 * goblinTabs in their own order; isListed drops those with nothing to show at the moment, and
 * bannerOf turns the others into a picture, texts, a badge, a countdown and an action. The
 * controller holds no offers itself: it asks shopMgr and rouletteMgr for fresh data and builds the
 * whole list again whenever they or the daily login record change. The same checks also decide
 * whether the building on the map shows that something waits.
 */
#include "app/controllers/shop/GoblinShopController.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/shop/BonusController.h"
#include "app/controllers/shop/GoblinShops.h"
#include "app/controllers/shop/RouletteController.h"
#include "app/controllers/shop/WheelController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/RouletteMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/city/scene/BuildingsLayer.h"
#include "app/views/shop/BannerRow.h"
#include "app/views/widget/Place.h"
#include "engine/Preferences.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

// Both the badge on the daily banner and the sign on the building rest on this, so they agree.
bool hasDailyGift()
{
    return !playerMgr().GetDailyLoginData(DailyLoginCate::DailyLogin_Bonus).checked();
}

bool isRevengeShop(int cate)
{
    return std::ranges::count(ShopMgr::getRevengeShopidList(), cate) > 0;
}

// The last second counts as closed already: with 2 seconds left the shop is open, with 1 it is
// not.
bool isOpenShop(int cate)
{
    return shopMgr().GetShopOpen(cate) && shopMgr().GetShopOpenLastTime(cate) > 1;
}

const BuildingScreen opener{Build_Cate::Build_GoblinShop, building<GoblinShopController>, noDoor};
const ListedScreens goblinShop{[](ScreenList& list) {
    list.add<GoblinShopController>("GoblinShopController", [] {
        return std::make_unique<GoblinShopController>(ObjectId{Build_Cate::Build_GoblinShop, 1});
    });
}};
// One reason is enough: the roulette's sign, a daily gift not yet fetched, or an open revenge shop
// that still has a limit number other than zero.
const BuildingWaits goblinWaits(Build_Cate::Build_GoblinShop, [] {
    return rouletteMgr().checkGoblinSign() || hasDailyGift() ||
           std::ranges::any_of(ShopMgr::getRevengeShopidList(), [](int shop) { return isOpenShop(shop) && shopMgr().GetShopItemLimitnum(shop); });
});

// An empty text stands for no countdown, so a time that has run out never shows as zero or less.
std::string timeText(std::int64_t seconds)
{
    return seconds > 0 ? functionCommon::getTimeStringBySeconds(seconds) : std::string{};
}

// Whether a lost battle may bring the goblin to the player's table by himself.
Banner::Reminder reminderOf(int cate)
{
    const std::string key =
        cate == objectCateID::PVPLOST_SHOP_ITEM ? "pvplost"
        : cate == objectCateID::HERO_DEATH_SHOP_ITEM
            ? "hero_death"
            : "troop_death";
    // A reminder never touched reads as 1 and is therefore on. The setter keeps its own copy of
    // the key, because it is called long after this function has returned.
    return {.isOn = engine::preferences().integer(key, 1) != 0, .set = [key](bool isOn) { engine::preferences().set(key, int{isOn}); }};
}

// Fills the savings banner from the list of plans. Whoever holds one reads the days that remain,
// the largest number in the list: 5 and 12 give 12. Whoever holds none gets the general text and
// the countdown of the sale. The badge counts the plans whose gold is waiting to be claimed.
void addSavings(Banner& banner)
{
    std::int64_t days = 0;
    bool isHeld = false;
    for (const auto& plan : shopMgr().GetGrowPlanList()) {
        isHeld = isHeld || ShopMgr::isHeld(plan);
        days = std::max<std::int64_t>(days, plan.num());
        banner.badge += plan.status() == GrowthPlan::NotClaim;
    }
    banner.about = isHeld ? textOf("lab_plane_remaining_day", {{"time", days}}) : textOf("lab_plane");
    if (!isHeld)
        banner.time = [] { return timeText(shopMgr().GetPlanListendTime()); };
    banner.open = [] { gNavigationController->pushNew<GrowthPlanController>(); };
}

// Tells whether a row gets a banner now. The market needs at least one branch, savings need a
// running sale or a plan that is held, and the wheel needs time left. Among the rest only the
// revenge shops vanish while closed; the exchange shop stays in the list and says that it is
// closed.
bool isListed(int cate)
{
    switch (cate) {
    case objectCateID::RAMADAN_SHOP_ITEM: return shopMgr().GetWorldShopInfo() && shopMgr().GetWorldShopInfo()->shoplist_size() > 0;
    case objectCateID::GROW_PLAN_ITEM: return shopMgr().GetPlanListendTime() > 1 || std::ranges::any_of(shopMgr().GetGrowPlanList(), ShopMgr::isHeld);
    case goblin::wheel: return rouletteMgr().getWheelRemainingTime() > 0;
    default: return !isRevengeShop(cate) || isOpenShop(cate);
    }
}

// Builds the banner for one row. Texts, badges and isOpen are fixed here until the next redraw,
// whereas time is a function that reads the managers anew on each call, so a countdown can run
// without a new list.
Banner bannerOf(const GoblinConfigRow& row)
{
    Banner banner{.id = row.cate, .title = textOf(row.title)};
    switch (row.cate) {
    case objectCateID::RAMADAN_SHOP_ITEM:
        banner.picture = "banner_market";
        banner.about = textOf("market_about");
        banner.open = [] { gNavigationController->pushNew<RamadanShopController>(); };
        break;
    case objectCateID::GROW_PLAN_ITEM:
        banner.picture = "banner_savings";
        addSavings(banner);
        break;
    case objectCateID::GOBLIN_SHOP_ITEM:
        banner.picture = "banner_exchange";
        banner.isOpen = isOpenShop(row.cate);
        banner.about = banner.isOpen ? DescriptionLT::GetDes(Build_Cate::Build_GoblinShop) : textOf(row.close);
        // Checks again whether the shop is open, since it may close while the banner is on
        // display; the countdown is then empty.
        banner.time = [] {
            return timeText(isOpenShop(objectCateID::GOBLIN_SHOP_ITEM) ? shopMgr().GetShopOpenLastTime(objectCateID::GOBLIN_SHOP_ITEM) : 0);
        };
        banner.open = [] { gNavigationController->pushNew<ExchangeShopController>(objectCateID::GOBLIN_SHOP_ITEM); };
        break;
    case goblin::wheel:
        banner.picture = "banner_wheel";
        banner.about = textOf("goblin_shop_wheel_des");
        banner.time = [] { return timeText(rouletteMgr().getWheelRemainingTime()); };
        banner.open = [] { gNavigationController->pushNew<WheelController>(); };
        break;
    case goblin::daily:
        banner.picture = "banner_sign_in";
        banner.about = textOf("txt_login_reward_name");
        banner.badge = hasDailyGift();
        banner.open = [] { gNavigationController->pushNew<BonusController>(); };
        break;
    case goblin::bet:
        banner.picture = "banner_roulette";
        banner.about = textOf("roulette_gold_dec");
        banner.badge = rouletteMgr().checkGoblinSign();
        banner.open = [] { gNavigationController->pushNew<RouletteController>(); };
        break;
    // Rows with no case of their own are treated as revenge shops. A category that is neither the
    // lost battle nor the fallen hero gets the picture and the reminder of the lost troops.
    default:
        banner.picture = row.cate == objectCateID::PVPLOST_SHOP_ITEM ? "banner_defeat"
                         : row.cate == objectCateID::HERO_DEATH_SHOP_ITEM
                             ? "banner_grief"
                             : "banner_losses";
        // The category is copied into the functions, so they don't depend on the row once the
        // banner is built.
        banner.time = [shop = row.cate] { return timeText(shopMgr().GetShopOpenLastTime(shop)); };
        banner.reminder = reminderOf(row.cate);
        banner.open = [shop = row.cate] { gNavigationController->pushNew<RevengeShopController>(shop); };
    }
    return banner;
}

}

GoblinShopController::GoblinShopController(ObjectId building) : BuildingBaseController(building)
{
    Node& layout = addChild(loadLayout("goblin_shop"));
    bindNodes(layout, {{"list", list}, {"place", place}});
    layout.get<Label>("lab_desc").setText(DescriptionLT::GetTip(building.ObjectID) + "\n" + DescriptionLT::GetDes(building.ObjectID));
}

void GoblinShopController::viewDidLoad()
{
    // The listeners are in place before the requests go out, so their answers lead to a redraw.
    // Until then the list is drawn from what the managers already hold.
    redrawOn(shopMgr());
    redrawOn(rouletteMgr());
    keep(gViewEvent.addEventListener<event_dailylogindata_success>([this] { redrawLater(); }));
    // The wheel list is asked for again when a new day begins; its answer comes back through
    // rouletteMgr and redraws the screen.
    keep(gViewEvent.addEventListener<event_new_day>([] { rouletteMgr().ReqGetWheelList(); }));
    shopMgr().getGrowPlanData();
    shopMgr().getWorldShopData();
    shopMgr().ReqShopInfo(objectCateID::GOBLIN_SHOP_ITEM);  // he may have come meanwhile
    rouletteMgr().ReqGetWheelList();
    refreshViewdata();
}

void GoblinShopController::refreshViewdata()
{
    std::vector<Banner> banners;
    for (const GoblinConfigRow& row : goblinTabs())
        if (isListed(row.cate))
            banners.push_back(bannerOf(row));
    constexpr float heightOfBanner = 158, edges = 6;
    // The list asks for the height of its banners: 3 of them need 6 + 3 * 158 = 480. This has to
    // come before show, which moves the banners away and would leave nothing to count.
    place->shareRoom(*list, edges + heightOfBanner * float(banners.size()), heightOfBanner);
    list->show<BannerRow>(std::move(banners));
}
