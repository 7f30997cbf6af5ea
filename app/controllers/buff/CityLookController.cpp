/*
 * Shows the looks for a city as tiles and offers the chosen one for a short or a long time. The
 * constructor groups the shop's offers by look; after that looks_ keeps its size and order, so an
 * index into it stays valid. choose() stores the index in chosen_, from which showCity() draws the
 * picture and refresh() the marks, the bonus and both buttons. showTime() runs each second on its
 * own, so the countdown moves without a redraw of the rest.
 */
#include "app/controllers/buff/CityLookController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/buff/BuffItemController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/bag/ItemActions.h"
#include "app/views/march/PlaceView.h"
#include "app/views/widget/ChoiceTile.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const ListedScreens cityLook{[](ScreenList& list) { list.add<CityLookController>("CityLookController"); }};

constexpr int cityOnMap = 30000;
constexpr float cityScale = 2.2f;

int itemOf(const ShopRow& offer)
{
    return offer.Result.front().key;
}

// An addition that the item doesn't give counts as 0. The item itself must have a list of results.
double givenBy(int item, int addition)
{
    const ResultList& results = *ObjectLT::GetResult(item);
    const auto found = std::ranges::find(results, addition, &Result::key);
    return found == results.end() ? 0 : found->value;
}

// Whole days, rounded down: 604,800 seconds give 7, 90,000 give 1, and an item without a time
// gives 0.
int daysOf(const ShopRow& offer)
{
    constexpr int day = 86'400;
    return ObjectLT::GetNeedTime(itemOf(offer)).value_or(0) / day;
}

}

CityLookController::CityLookController()
{
    title = textOf("buff_name_" + std::to_string(PropertyAdditionID::CityAppearance));
    addChild(loadLayout("city_look"));
    for (const ShopRow* const offer : *ShopLT::GetBuffShopItemList(PropertyAdditionID::CityAppearance)) {
        const int number = static_cast<int>(givenBy(itemOf(*offer), PropertyAdditionID::CityAppearance));
        // Several offers can give the same look for different times. The first one makes the tile,
        // the later ones join it.
        auto look = std::ranges::find(looks_, number, &Look::number);
        if (look == looks_.end()) {
            auto& tile = get("looks").add<ChoiceTile>(BuildLT::GetModelID(cityOnMap, number), DescriptionLT::GetName(number));
            tile.setName("look_" + std::to_string(number));
            // The size before the insertion is the index that this look is about to get: with two
            // looks present, the third tile chooses 2. A pointer to the look wouldn't do, since
            // looks_ may move its elements while it grows.
            tile.onTap([this, index = looks_.size()] { choose(index); });
            // The insertion can invalidate the old iterator, so the new one is taken over for the
            // line that adds the offer.
            look = looks_.insert(looks_.end(), {number, {}, &tile});
        }
        look->offers.push_back(offer);
    }
    // showOffer() gets the first offer for the short button and the last for the long one, which
    // relies on this order. A look with a single offer shows it on both.
    for (Look& look : looks_)
        std::ranges::sort(look.offers, {}, [](const ShopRow* offer) { return daysOf(*offer); });
}

void CityLookController::viewDidLoad()
{
    redrawOn(buffMgr());
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    // The height of the tiles depends on the screen's, and showCity() sets it.
    keep(screen().resized().connect([this] { showCity(); }));
    keep(scheduler().every(1s, [this] { showTime(); }));
    // A look counts as worn when its shortest offer's item has a bonus time. If none has, the
    // first look is chosen.
    const auto worn = std::ranges::find_if(looks_, [](const Look& look) { return timeOfBonus(itemOf(*look.offers.front())) != nullptr; });
    choose(worn == looks_.end() ? 0 : std::size_t(worn - looks_.begin()));
}

void CityLookController::choose(std::size_t index)
{
    // Stored first, as both calls below read it.
    chosen_ = index;
    showCity();
    refresh();
}

void CityLookController::showCity()
{
    constexpr float lowDisplay = 1050;
    for (const Look& look : looks_)
        look.tile->setHeight(screen().size().height < lowDisplay ? 108 : 130);
    showPlace(get("panel_land"), {});
    Node& city = get("panel_city");
    // This runs at each choice and each resize; without it the new city would stand on top of the
    // old one.
    city.removeChildren();
    standOn(city, {.picture = BuildLT::GetModelID(cityOnMap, looks_[chosen_].number)}, cityScale);
}

void CityLookController::refresh()
{
    const Look& chosen = looks_[chosen_];
    for (const Look& look : looks_) {
        // Comparing addresses works because both references lead into looks_. The frame of the
        // chosen look and the check mark of the worn one are independent.
        look.tile->setChosen(&look == &chosen);
        look.tile->setMark(timeOfBonus(itemOf(*look.offers.front())) ? "sign_check_green" : "");
    }
    const int item = itemOf(*chosen.offers.front());
    get<Label>("lab_name").setText(DescriptionLT::GetName(chosen.number));
    get<Label>("lab_bonus")
        .setText(DescriptionLT::GetName(PropertyAdditionID::MarchSpeed) + " +" +
                 functionCommon::convertPercent(givenBy(item, PropertyAdditionID::MarchSpeed)));
    showTime();
    showOffer(get<Button>("btn_short"), *chosen.offers.front());
    showOffer(get<Button>("btn_long"), *chosen.offers.back());
}

void CityLookController::showTime()
{
    // Asked anew each time, since the bonus may have ended or begun since the last second. The
    // remaining time is read only while it runs.
    const TimeInfoPtr time = timeOfBonus(itemOf(*looks_[chosen_].offers.front()));
    get("img_time").setVisible(::isRunning(time));
    get("lab_time").setVisible(::isRunning(time));
    if (::isRunning(time))
        get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(time->remaining()));
}

// What one has already is used first, and costs nothing.
void CityLookController::showOffer(Button& button, const ShopRow& offer)
{
    // The stock decides everything on the button: style, title, price and action. With at least
    // one item in the bag the price shown is 0, whatever the row says.
    const int item = itemOf(offer);
    const std::int64_t owned = playerMgr().GetGoodsCount(item);
    const Pair& price = offer.Cond.front();
    applyStyle(button, owned > 0 ? "button.green" : "button.gold");
    const std::string days = textOf("lab_day_name", {{"day", daysOf(offer)}});
    button.setTitle(owned > 0 ? valueText(textOf("items_lab_use"), days + " (" + functionCommon::convertkDecimalStyle(owned) + ")")
                              : valueText(textOf("items_lab_buy_and_use"), days));
    functionCommon::setPrice(button, price.key, owned > 0 ? 0 : std::int64_t(price.value));
    if (owned > 0) {
        functionCommon::setUsed(button, item);
        button.onTap([item] { useFromBag({item, 0}); });
    } else {
        // The reference leads to the shop's own row, to which looks_ merely points, so it doesn't
        // end with this call.
        button.onTap([&offer] { buyAndUse(offer); });
    }
}
