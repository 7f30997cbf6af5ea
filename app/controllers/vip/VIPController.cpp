/*
 * Shows the player's VIP: the time left, progress to the next level, the points for logging in,
 * and the rights by level. The constructor and the base class's strip both go through choose,
 * which ends in this class's refreshViewdata. That one compares the own level with known_, moves
 * the choice on if the player has just reached it, and otherwise lets the base class draw. A timer
 * redraws the time alone, once a second.
 */
#include "app/controllers/vip/VIPController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/PropGetController.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/vip/OwnVip.h"
#include "app/util/NumberTexts.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;
using functionCommon::convertkDecimalStyle;

namespace {

constexpr int topLevel = VIPLT::topLevel;

// A wish carries the level to show; the plain name below leaves it at 0, which means the next one.
const MakerOf<VipWish, UIViewController> vipWished{[](const VipWish& wish) { return std::make_unique<VIPController>(wish.level); }};
const ListedScreens vip{[](ScreenList& list) { list.add<VIPController>("VIPController"); }};

void openShop(int shop, std::string_view name)
{
    gNavigationController->pushNew<PropGetController>(PropGetController::Param{.managerid = shop, .title = textOf(name), .isCanUse = true});
}

std::int64_t points()
{
    return playerMgr().GetGoodsCount(objectCateID::VIP_EXP);
}

// Days past the end of the calendar give the last day's points: with a calendar of 7 days, day 9
// counts as day 7.
int pointsOfDay(int day)
{
    constexpr int calendar = DailyLoginCate::DailyLogin_VIP;
    return int(VIPLT::GetVIPReward(std::min(day, VIPLT::GetVIPLoginMaxDay(calendar)), calendar).value(objectCateID::VIP_EXP));
}

// Better ones are of better cloth.
std::string_view bannerOf(int level)
{
    return level >= 12 ? "vip_banner_purple" : level >= 8 ? "vip_banner_gold" : level >= 4 ? "vip_banner_red" : "vip_banner_blue";
}

} // namespace

VIPController::VIPController(int level) : LevelRightsController("vip_head", topLevel)
{
    title = textOf("vip_title");
    setHorizon("place_market");
    get("about").addChild(loadLayout("vip_about"));
    get<Button>("btn_left").setTitle(textOf("vip_btn_addexp"));
    get<Button>("btn_right").setTitle(textOf("vip_btn_openvip"));
    get("btn_left").onTap([] { openShop(objectCateID::VIP_GET_EXP_SHOP_ITEM, "vip_btn_addexp"); });
    get("btn_right").onTap([] { openShop(objectCateID::VIP_ACTIVITY_SHOP_ITEM, "vip_btn_openvip"); });
    // Must be set before choose, which runs refreshViewdata. With known_ still 0, own level 5 and
    // a wish for level 3, the screen would take 3 as just reached and jump to 6.
    known_ = ownLevel();
    // At the top level this asks for one too many, and choose cuts it back.
    choose(level > 0 ? level : known_ + 1);
}

// Who has reached the level that he looked at wants to see the next one.
void VIPController::refreshViewdata()
{
    // The new level is stored before choose calls this method again. On that second pass before
    // equals known_, so the condition fails and the recursion ends. Example: known 4, chosen 5,
    // own level now 6: the choice moves to 7.
    const int before = std::exchange(known_, ownLevel());
    if (before < chosen() && chosen() <= known_ && known_ < topLevel)
        return choose(known_ + 1);
    LevelRightsController::refreshViewdata();
}

void VIPController::viewDidLoad()
{
    auto& player = playerMgr();
    for (const int object : {objectCateID::VIP_EXP, objectCateID::VIP_LV})
        keep(player.addObjectIDEventListener(object, 0, [this] { redrawLater(); }));
    redrawOn(buffMgr());
    // Only the time is redrawn, so the strip and the table aren't rebuilt each second. The
    // callback uses this, hence the handle is kept in a member.
    tick_ = scheduler().every(1s, [this] { showTime(); });
}

int VIPController::ownLevel() const
{
    return ownVip::level();
}

void VIPController::showTime()
{
    // No active time means that the VIP is resting: the label says so and the caption for the
    // remaining time is hidden.
    const TimeInfoPtr time = ownVip::GetActiveTime();
    auto& label = get<Label>("lab_time");
    label.setText(time ? functionCommon::getTimeStringBySeconds(time->remaining()) : textOf("vip_resting"));
    applyStyle(label, time ? "label.power" : "label.missing");
    get("lab_remaining").setVisible(time != nullptr);
}

void VIPController::showHead()
{
    showTime();
    const int level = ownLevel();
    const std::int64_t now = points();
    // A level without an entry gives 0, which counts as the top below, so that the bar is full and
    // nothing is divided by 0.
    const std::int64_t needed = VIPLT::GetEXP(level).value_or(0);
    // Points start again at each level, so the total adds what the passed levels took. At level 2
    // with 50 points, after levels that took 100 and 200, it is 350.
    std::int64_t total = now;
    for (int passed = 0; passed < std::min(level, topLevel); ++passed)
        total += VIPLT::GetEXP(passed).value_or(0);
    get<Image>("img_banner").setPicture(bannerOf(level));
    get<Label>("lab_level").setText(std::to_string(level));
    get("panel_next").setVisible(level < topLevel);
    get<Label>("lab_from").setText(textOf("vip_level", {{"lv", level}}));
    get<Label>("lab_to").setText(std::to_string(level + 1));
    auto& bar = get<ProgressBar>("bar_points");
    const bool isTop = level >= topLevel || needed <= 0;
    bar.setPercent(isTop ? 100 : 100 * float(now) / float(needed));
    bar.setText(isTop ? textOf("recharge_max") : convertkDecimalStyle(now) + " / " + convertkDecimalStyle(needed));

    constexpr int calendar = DailyLoginCate::DailyLogin_VIP;
    // At least day 1, even without a login streak. The inner max keeps the upper bound from
    // falling below 1 when the calendar is empty, as clamp needs ordered bounds.
    const int days = std::clamp(playerMgr().GetSerialLoginDays(), 1, std::max(1, VIPLT::GetVIPLoginMaxDay(calendar)));
    get<Label>("lab_today").setText("+" + convertkDecimalStyle(pointsOfDay(days)));
    get<Label>("lab_tomorrow").setText("+" + convertkDecimalStyle(pointsOfDay(days + 1)));
    get<Label>("lab_days").setText(std::to_string(days));
    get<Label>("lab_total").setText(convertkDecimalStyle(total));
}

std::vector<LevelRightsController::Right> VIPController::rightsOf(int level) const
{
    std::vector<Right> rights;
    // Counts of 0 are left out rather than listed; showRights then puts "-" where the other level
    // has the right.
    const auto addCount = [&](int right, std::string name) {
        if (const int count = VIPLT::GetVIPCount(right, level); count > 0)
            rights.push_back({right, std::move(name), double(count), std::to_string(count)});
    };
    // Unlike the counts below, the free building time is listed even when it is 0.
    const int free = VIPLT::GetVIPCount(Vip_cate::BuildingSpeedUp, level);
    rights.push_back({Vip_cate::BuildingSpeedUp, DescriptionLT::GetName(Vip_cate::BuildingSpeedUp), double(free),
                      functionCommon::getTimeStringBySeconds(std::int64_t{free})});
    for (const int count : {Vip_cate::DailyQuestsCount, Vip_cate::AllianceQuestCount})
        addCount(count, DescriptionLT::GetName(count));
    // A right that is simply given has the value 1, so it turns green only against a level that
    // lacks it.
    for (const int right : {Vip_cate::DailyQuestAutoComplete, Vip_cate::AllianceQuestAutoComplete})
        if (VIPLT::GetVIPCount(right, level) > 0)
            rights.push_back({right, DescriptionLT::GetName(right), 1, textOf("vip_right_given")});
    // Levels without benefits or without a gift give a null pointer and add no rows.
    if (const PairList* const benefits = VIPLT::GetBenefits(level))
        for (const Pair& benefit : *benefits)
            rights.push_back({benefit.key, DescriptionLT::GetName(benefit.key), benefit.value, "+" + functionCommon::convertPercent(benefit.value)});
    if (const PairList* const gift = VIPLT::GetReward(level))  // once, with the level
        for (const Pair& goods : *gift)
            rights.push_back({goods.key, DescriptionLT::GetName(goods.key), goods.value, "× " + convertkDecimalStyle(std::int64_t(goods.value))});
    // These rights have no key of their own in a table. showRights pairs rights by id, so a new
    // one needs a number that no other right in the list uses.
    enum OtherRight { SkillPoints = 1, Tries, Meals, Fights };
    const auto addOther = [&](OtherRight right, std::string_view name, double value) {
        if (value > 0)
            rights.push_back({right, textOf(name), value, convertkDecimalStyle(std::int64_t(value))});
    };
    // The row shows the whole limit, not just the increase: 5 more on a basic 20 reads 25. Without
    // this check, a level that adds nothing would list the basic limit as a right of its own.
    if (const double more = HeroLT::GetPveHeroAddPoint().value(level); more > 0)
        addOther(SkillPoints, "vip_right_skill_points", more + HeroLT::GetPveHeroLimitPoint());
    addOther(Tries, "vip_right_tries", WorldMapLT::GetPVEExploreBuyMax().value(level));
    addOther(Meals, "vip_right_meals", WorldMapLT::GetPVEVitalityBuyMax().value(level));
    addOther(Fights, "vip_right_fights", VIPLT::GetArenaBaseDataByVip(level, true).BuyChallengeLimitCount);
    return rights;
}
