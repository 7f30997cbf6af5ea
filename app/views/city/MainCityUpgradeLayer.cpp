/*
 * Builds two windows for a castle that has reached a new level, both driven by a CastleUpWish with
 * the level and the isGreeting flag. One extends BaseUpgradeLayer and supplies the banner, the
 * property rows and a shelf of rewards; the other sets up its whole layout in its constructor and
 * pages through the rewards in a list. Each sends event_limit_challenge_stop_chat with false when
 * constructed and with true from onCleanup by way of goOn, so the two ends must stay paired.
 * Taking the reward runs fetchReward first and then leave, which removes the window.
 */
#include "app/views/city/MainCityUpgradeLayer.h"

#include "app/component/Guide.h"
#include "app/component/events/HeroEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/city/CityMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/Buildings.h"
#include "app/views/city/BuildingFacts.h"
#include "app/views/task/ToDoMgr.h"
#include "app/views/widget/RewardCells.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Image.h"
#include "launcher/Launcher.h"

#include <algorithm>

using namespace std::chrono_literals;
using namespace Build_Cate;

namespace {

const MakerOf<CastleUpWish> maker{[](const CastleUpWish& wish) { return std::make_unique<MainCityUpgradeLayer>(wish); }};
const ListedScreens mainCityUpgrade{[](ScreenList& list) {
    list.add<MainCityUpgradeLayer>("MainCityUpgradeLayer", [] {
        // With isGreeting false, goOn skips joinAlliance when this window is cleaned up, but still
        // sends its two events.
        return std::make_unique<MainCityUpgradeLayer>(CastleUpWish{.level = 15, .isGreeting = false});
    });
    list.add<MainCityUpLayer>("MainCityUpLayer", [] { return std::make_unique<MainCityUpLayer>(CastleUpWish{.level = 15, .isGreeting = false}); });
}};

// Without the shop, or when it was fetched before, there is nothing left but to go on.
void fetchReward(int level)
{
    // A level without a gift gives null, so the pointer is tested before its Index is read.
    const ShopRow* const reward = BuildingFacts::giftOf(level);
    if (reward && shopMgr().hasCastleReward(level))
        shopMgr().BuyInShop(objectCateID::CITY_LV_REWARD_SHOP_ITEM, reward->Index, 1);
}

void leave(Node& window)
{
    window.remove();
    toDoMgr().tipTag = true;
}

// The last step of both windows, run from their onCleanup. joinAlliance is called only for a
// greeting wish while the player's alliance id is 0; the two events go out in either case.
void goOn(const CastleUpWish& wish)
{
    if (wish.isGreeting && ownAlliance::id() == 0)
        allianceBaseMgr().joinAlliance();
    gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{true});
    gViewEvent.dispatchEvent(event_pop_hero_up_back{});
}

} // namespace

MainCityUpgradeLayer::MainCityUpgradeLayer(const CastleUpWish& wish)
    : BaseUpgradeLayer({.layerType = UpgradeType::Upgraded, .showLv = wish.level}), wish_(wish)
{
    gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{false});
    // By now wish_ is set and virtual calls reach this class's own steps; neither would hold
    // inside the base constructor.
    start();
}

// The castle as it looks now, before the city.
void MainCityUpgradeLayer::initLayer()
{
    BaseUpgradeLayer::initLayer();
    constexpr float lowDisplay = 1050, veil = 0.55f;
    // A screen 1000 high gets a banner of 240, one of 1050 or more gets 330.
    const float height = screen().size().height < lowDisplay ? 240 : 330;
    get("veil").setOpacity(veil);
    Node& banner = get("panel_banner");
    banner.setHeight(height);
    auto& castle = banner.add<Image>(BuildLT::GetModelID(functionCommon::getBuildingType(Build_Castle), wish_.level) + "_large");
    // Shrinks a tall picture to the banner but never enlarges a low one: at height 240, a picture
    // 480 high is scaled by 0.5 and one 200 high stays at 1.
    castle.setScale(std::min(height / castle.height(), 1.0f));
    castle.setPosition({banner.width() / 2, height / 2});
    castle.setOpacity(0);
    castle.run(fadeIn(300ms));
}

std::vector<BaseUpgradeLayer::Row> MainCityUpgradeLayer::refreshProperList()
{
    const int castle = functionCommon::getBuildingType(Build_Castle);
    const int lv = wish_.level;
    // Compares the level before with the one reached, so level 15 shows the values of 14 beside
    // those of 15. Unlocks have no numbers and fill in only the key.
    std::vector<Row> rows{
        {.key = textOf("text_moreinfo_castle_armycount"),
         .value1 = BuildLT::GetMarchSize(castle, lv - 1),
         .value2 = BuildLT::GetMarchSize(castle, lv)},
        {.key = textOf("text_pve_lv_max"), .value1 = HeroLT::GetPveHeroMaxLevelByBuildLv(lv - 1), .value2 = HeroLT::GetPveHeroMaxLevelByBuildLv(lv)}};
    for (const auto& unlock : BuildingFacts::unlocksAt(castle, lv))
        rows.push_back({.key = unlock.text});
    return rows;
}

void MainCityUpgradeLayer::showNextAfterPropertyInfo()
{
    Node& layout = panel_more->addChild(loadLayout("maincity_upgrade_layer"));
    // Wired before the early return below, so the button also closes the window at a level without
    // a gift.
    layout.get("img_bottom_get").onTap([this] { btnGetCallback(); });
    const ShopRow* const reward = BuildingFacts::giftOf(wish_.level);
    layout.get("Panel_2").setVisible(reward != nullptr);
    if (!reward)
        return;
    constexpr auto betweenRewards = 170ms;
    constexpr std::size_t mostColumns = 4;
    auto& shelf = layout.get<Arrange>("Panel_3");
    // Two gifts get two columns; six get four and need a second row.
    shelf.setColumns(int(std::min(reward->Result.size(), mostColumns)));  // few stand in the middle
    auto shownAfter = 0ms;
    for (const Result& gift : reward->Result) {
        Node& icon = shelf.add<PubGoodsItem>(gift.key, std::int64_t(gift.value));
        icon.setOpacity(0);
        // Icons start at 0, 170, 340 ms and so on. Each fade takes 200 ms, so the next one begins
        // 30 ms before the last is done.
        icon.run(sequence(delay(shownAfter), fadeIn(200ms)));
        shownAfter += betweenRewards;
    }
}

void MainCityUpgradeLayer::btnGetCallback()
{
    fetchReward(wish_.level);
    leave(*this);
}

void MainCityUpgradeLayer::onCleanup()
{
    goOn(wish_);
}

MainCityUpLayer::MainCityUpLayer(const CastleUpWish& wish) : wish_(wish)
{
    gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{false});
    Node& layout = addChild(loadLayout("main_city_up"));
    bindNodes(layout, {{"list", list}, {"btn_previous", btn_previous}, {"btn_next", btn_next}});
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a current city the default race picks the description text.
    const int people = city ? BuildingLogic::GetRace(*city) : Race::Default;
    layout.get<Image>("img_head").setPicture(BuildLT::GetModelID(functionCommon::getBuildingType(Build_Castle), wish.level) + "_large");
    layout.get<Label>("lab_level").setText("LV" + std::to_string(wish.level));
    layout.get<Label>("lab_des").setText(textOf("lab_main_city_up_des_" + std::to_string(people)));

    std::vector<MainCityUpCell::Data> gifts;
    if (const ShopRow* const reward = BuildingFacts::giftOf(wish.level))
        for (const Result& gift : reward->Result)
            gifts.push_back({.key = gift.key, .value = std::int64_t(gift.value)});
    // The list must be filled before scrollTo(0), which reads its count to decide whether the next
    // button shows. Without a gift it's filled with no rows.
    list->show<MainCityUpCell>(std::move(gifts));
    btn_previous->onTap([this] { scrollTo(shown_ - 1); });
    btn_next->onTap([this] { scrollTo(shown_ + 1); });
    scrollTo(0);

    // Closing here leaves the reward unfetched; only btn_get asks for it before leaving.
    layout.get("close_view").onTap([this] { btnCloseCheck(); });
    layout.get("btn_get").onTap([this] {
        fetchReward(wish_.level);
        btnCloseCheck();
    });
    lightFireworks();
}

// Hiding the buttons at both ends is what keeps the row in range, as the tap handlers pass shown_
// - 1 and shown_ + 1 unchecked. With three rewards, row 2 hides the next button because 3 < 3
// fails. Adding 1 to shown_, rather than taking 1 from the count, also keeps an empty list from
// wrapping round, and both buttons stay hidden then.
void MainCityUpLayer::scrollTo(std::size_t reward)
{
    shown_ = reward;
    list->scrollToRow(reward, 200ms);
    btn_previous->setVisible(shown_ > 0);
    btn_next->setVisible(shown_ + 1 < list->count());
}

void MainCityUpLayer::lightFireworks()
{
    constexpr auto betweenBursts = 500ms;
    auto wait = 0ms;
    for (const Vec2 place : {Vec2{0, 400}, Vec2{-200, 330}, Vec2{200, 330}}) {  // above the window, and behind it
        // The bursts start at 0, 500 and 1000 ms: middle, left, right. The place is captured by
        // value because the loop is over before the delayed calls run.
        run(sequence(delay(wait), call([this, place] {
                         playEffect(get("close_view"), "burst").setPlacement({.left = place.x, .bottom = place.y, .middleX = true, .middleY = true});
                     })));
        wait += betweenBursts;
    }
}

void MainCityUpLayer::btnCloseCheck()
{
    leave(*this);
}

void MainCityUpLayer::onCleanup()
{
    goOn(wish_);
}
