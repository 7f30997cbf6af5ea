/*
 * Shows the city's prosperity and its fire, with buttons to restore prosperity for gold, to put
 * out the fire and to reinforce the wall. refresh() draws all that follows from the current data,
 * on load and on each boom event, and ends in showTimes(), which a timer also calls every second
 * for the texts that count down. When the timer finds the fire gone, showTimes() calls refresh()
 * in turn, and fires_ keeps the two from calling each other without end.
 */
#include "app/controllers/troop/CityWallBoomController.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/city/CityPrices.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Buildings.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/city/MoreInfoLogic.h"
#include "app/views/city/CityDefence.h"
#include "app/views/march/PlaceView.h"
#include "app/views/task/PressingNeed.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

const MakerOf<WallProsperityWish, UIViewController> prosperity{[](const WallProsperityWish& wish) {
    return std::make_unique<CityWallBoomController>(wish.wall);
}};
const ListedScreens cityWallBoom{[](ScreenList& list) {
    list.add<CityWallBoomController>("CityWallBoomController", [] {
        return std::make_unique<CityWallBoomController>(ObjectId{Build_Cate::Build_Wall, 1});
    });
}};

// The text is empty while nothing burns. The name opened here has to match the one listed above.
const PressingNeed burningCity{
    0, Build_Cate::Build_Wall, [] { return functionCommon::getCityFireData().fireRemainTime > 0 ? textOf("need_fire") : std::string{}; },
    [] { functionCommon::openListed("CityWallBoomController"); }};

constexpr float cityScale = 3.2f;
// Where it burns, from the middle of the city; the worse the fire, the more of them.
constexpr std::array fires{Vec2{-60, -40}, Vec2{50, 0}, Vec2{4, -70}, Vec2{-96, 10}, Vec2{92, -52}, Vec2{-20, 30}};

} // namespace

// Used by both refresh() and showTimes(), so that the state of the city and the tip below it
// agree. Without a city there are no ruins.
static bool hasRuins()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city && std::ranges::any_of(city->all(), &BuildingItem::isParalysed);
}

CityWallBoomController::CityWallBoomController(ObjectId wall) : wall_(wall)
{
    title = textOf("citywall_prosperity");
    setHorizon("horizon_camp");
    hasMoreInfo = true;
    addChild(loadLayout("city_boom"));
    bindNodes(*this, {{"btn_get_all", btn_get_all}, {"btn_out_fire", btn_out_fire}, {"btn_recovery", btn_recovery}});
    // The price of water is fixed and set once; the repair price depends on the prosperity, so
    // refresh() sets that one.
    functionCommon::setPrice(*btn_out_fire, objectCateID::GOLD, CityPrices::water);
    // The price is read again at the tap, since it may have changed since the button was drawn. A
    // player with too little gold is sent to recharge and no request goes out.
    btn_get_all->onTap([] {
        if (playerMgr().GetGoodsCount(objectCateID::GOLD) < functionCommon::getBoomImgAndPer().repairPrice)
            return ErrHandle::PopGoToRecharge();
        cityMgr().getBoom(0);
    });
    btn_out_fire->onTap([] { cityMgr().getOutFire(); });
    btn_recovery->onTap([] { cityMgr().WallReinfroce(); });
}

void CityWallBoomController::viewDidLoad()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // A city that is not there yet is drawn in the look of the default race.
    const int people = city ? BuildingLogic::GetRace(*city) : Race::Default;
    showPlace(get("panel_city"),
              {.picture = functionCommon::getCityLook({.surFace = people, .cityID = cityMgr().id(), .cityLv = cityMgr().GetBuildCastleLv()})},
              cityScale);
    keep(gViewEvent.addEventListener<event_boom_data_back>([this] { refresh(); }));
    keep(scheduler().every(1s, [this] { showTimes(); }));
    refresh();
}

void CityWallBoomController::btnMoreInfoCallback()
{
    openWindow<MoreInformation>(title, MoreInfoLogic::GetBoomMoreInfo(wall_));
}

void CityWallBoomController::refresh()
{
    const auto boom = functionCommon::getBoomImgAndPer();
    const bool isFull = boom.now >= boom.maximum;
    get<Label>("lab_value").setText(std::to_string(boom.now) + " / " + std::to_string(boom.maximum));
    auto& bar = get<ProgressBar>("loadbar_light");
    applyStyle(bar, boom.bar);
    bar.setPercent(static_cast<float>(boom.percent));
    get<Label>("lab_fields").setText(textOf(boom.penalty > 0 ? "boom_fields_less" : "boom_fields_full"));
    get<Label>("lab_penalty").setText(boom.penalty > 0 ? "-" + std::to_string(boom.penalty) + "%" : "");
    functionCommon::setPrice(*btn_get_all, objectCateID::GOLD, boom.repairPrice, "lab_coin");
    btn_get_all->setEnabled(!isFull);

    const auto fire = functionCommon::getCityFireData();
    const bool burns = fire.fireRemainTime > 0;
    // Being full comes before burning: a city with full prosperity that burns gets the text for
    // full, although lab_fire still reports the fire.
    get<Label>("lab_des").setText(textOf(isFull ? "citywall_full" : burns ? "boom_no_return" : "boom_return"));
    get<Label>("lab_fire")
        .setText(burns ? textOf("boom_burning_lv", {{"lv", fire.fireCount}}) : textOf(hasRuins() ? "boom_ruins" : "boom_nomal_des"));
    btn_out_fire->setVisible(burns);
    // Two flames for each step of the fire, limited by the places in the table: a count of 2 gives
    // 4 flames, a count of 3 or more gives all 6. Without the limit the loop below would read past
    // the table.
    const std::size_t burning = burns ? std::min(fires.size(), static_cast<std::size_t>(fire.fireCount) * 2) : 0;
    // The flames are made anew only when their number changes. fires_ must be up to date before
    // showTimes() runs at the end, because that method takes a value above 0 without fire as a
    // reason to refresh.
    if (burning != fires_) {
        fires_ = burning;
        Node& panel = get("panel_fires");
        panel.removeChildren();
        for (std::size_t i = 0; i < burning; ++i)
            panel.add<Figure>("fire").setPosition({panel.width() / 2 + fires[i].x, panel.height() / 2 + fires[i].y});
    }
    showTimes();
}

void CityWallBoomController::showTimes()
{
    const auto fire = functionCommon::getCityFireData();
    // The fire has gone out since the last full drawing. With fires_ at 4 and no time left,
    // refresh() sets it to 0, removes the flames and calls back here, where the test now fails and
    // the texts are written.
    if (fire.fireRemainTime <= 0 && fires_ > 0)
        return refresh();
    const std::string fireTime = functionCommon::getTimeStringBySeconds(fire.fireRemainTime);
    get<Label>("lab_burning")
        .setText(fire.fireRemainTime > 0 ? textOf("boom_fire_more", {{"point", fire.lossBoomPerMin}, {"time", fireTime}})
                                         : textOf(hasRuins() ? "boom_ruins_tip" : "boom_fire_none"));
    const auto boom = functionCommon::getBoomImgAndPer();
    // While a reinforcement runs, the button shows its remaining time in place of the title and
    // cannot be tapped; at full prosperity it is disabled too.
    const bool rest = fire.reinforceRemainTime > 0;
    btn_recovery->setTitle(rest ? functionCommon::getTimeStringBySeconds(fire.reinforceRemainTime) : textOf("boom_recovery_lab"));
    btn_recovery->setEnabled(!rest && boom.now < boom.maximum);
}
