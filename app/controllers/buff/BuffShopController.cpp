/*
 * Shows a row for each kind of bonus and fills the list again whenever the running bonuses change.
 * A guide check beside it watches the time of peace.
 */
#include "app/controllers/buff/BuffShopController.h"

#include "app/component/Guide.h"
#include "app/config/Text.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/views/buff/BuffShopCell.h"
#include "engine/layout/Layout.h"

namespace {

const ListedScreens buffShop{[](ScreenList& list) { list.add<BuffShopController>("BuffShopController"); }};

// Who has never been attacked should know a day before that he may be.
const GuideCheck endOfPeace(newGuideID::op_EndOfPeace, [] {
    // Without a running peace the check fails. With 80,000 seconds left it holds, with exactly
    // 86,400 not yet.
    constexpr std::int64_t aDay = 24 * 60 * 60;
    const Buff peace = BuffShopCell::runningOf(PropertyAdditionID::WarFreeBuff);
    return peace && peace->timeinfo().remaining() < aDay;
});

}

BuffShopController::BuffShopController()
{
    title = textOf("buff_shop_title");
    setHorizon("place_market");
    addChild(loadLayout("buff_shop"));
    bindNodes(*this, {{"list", list}});
}

void BuffShopController::viewDidLoad()
{
    redrawOn(buffMgr());
    refresh();
}

void BuffShopController::refresh()
{
    // A copy, because the throne's title joins it at the top while it runs, and buffKinds() must
    // stay as it is.
    std::vector<BuffKind> shown(buffKinds().begin(), buffKinds().end());
    if (BuffShopCell::runningOf(PropertyAdditionID::ThroneWarTitleBuff))
        shown.insert(shown.begin(), {PropertyAdditionID::ThroneWarTitleBuff, 0});
    list->show<BuffShopCell>(std::move(shown));
}
