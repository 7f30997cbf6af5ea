#include "app/controllers/shop/OffersController.h"

#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

using namespace std::chrono_literals;

OffersController::OffersController(std::string heading, const std::string& about, std::string_view picture) : CommonController(picture)
{
    title = std::move(heading);
    setHorizon("place_market");
    setDescription(about);
    addChild(loadLayout("offers"));
    bindNodes(*this, {{"list", list}, {"lab_empty", lab_empty}, {"lab_countdown", lab_countdown}});
}

void OffersController::viewDidLoad()
{
    keep(scheduler().every(1s, [this] { showTime(); }));
    for (const int currency : {objectCateID::GOLD, objectCateID::HAPPY_COIN, objectCateID::CHIP_COIN})
        keep(playerMgr().addObjectIDEventListener(currency, 0, [this] { redrawLater(); }));
    refreshViewdata();
}

void OffersController::refreshViewdata()
{
    std::vector<Offer> shown = offers();
    lab_empty->setText(shown.empty() ? whyEmpty() : std::string{});
    lab_empty->setVisible(!lab_empty->text().empty());
    list->show<OfferCell>(std::move(shown));
    showTime();
}

void OffersController::showTime()
{
    const std::int64_t left = timeLeft();
    lab_countdown->setVisible(left > 0);
    if (left > 0)
        lab_countdown->setText(textOf("remaining_time", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
}

void OffersController::beginListAt(float top)
{
    list->setPlacement({.left = 0, .right = 0, .top = top, .bottom = 0});
}
