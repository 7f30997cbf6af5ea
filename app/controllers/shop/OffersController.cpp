/*
 * Draws a screen of offers for a shop that derives from it. refreshViewdata asks the shop for its
 * offers and, if there are none, for the reason; it then fills the list, fits its height and shows
 * the time left. A shop registers its own listeners first and then calls viewDidLoad here, which
 * does the first drawing.
 */
#include "app/controllers/shop/OffersController.h"

#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

using namespace std::chrono_literals;

namespace {

constexpr float atFoot = 12;  // below the last offer

}

OffersController::OffersController(std::string heading, const std::string& about, std::string_view picture) : picture_(picture)
{
    title = std::move(heading);
    addChild(loadLayout("offers"));
    bindNodes(*this, {{"place", place}, {"list", list}, {"lab_empty", lab_empty}, {"lab_countdown", lab_countdown}});
    place->setGround(picture_);
    get<Label>("lab_desc").setText(about);
}

void OffersController::viewDidLoad()
{
    // Each second only the countdown is renewed; the offers are drawn again only when the display
    // or one of the three currencies changes.
    keep(scheduler().every(1s, [this] { showTime(); }));
    keep(screen().resized().connect([this] { redrawLater(); }));
    for (const int currency : {objectCateID::GOLD, objectCateID::HAPPY_COIN, objectCateID::CHIP_COIN})
        keep(playerMgr().addObjectIDEventListener(currency, 0, [this] { redrawLater(); }));
    refreshViewdata();
}

void OffersController::refreshViewdata()
{
    std::vector<Offer> shown = offers();
    lab_empty->setText(shown.empty() ? whyEmpty() : std::string{});
    // No reason means no label, so a shop that is still waiting for data keeps its usual picture.
    lab_empty->setVisible(!lab_empty->text().empty());
    place->setGround(lab_empty->isVisible() ? "place_goblin_idle" : picture_);  // when the seller is out, so is everybody
    list->show<OfferCell>(std::move(shown));
    shareRoom();
    showTime();
}

// Offers are as high as what they tell: only rows that are seen say how much they need.
void OffersController::shareRoom()
{
    const float all = screen().size().height;
    if (list->count() == 0)
        return place->shareRoom(*list, 0);
    // The list gets the full height first and the layout is settled, so that rows exist and have
    // their true sizes. If they fit without scrolling, the list shrinks to them: a height of 800
    // with the last row's lower edge at 300 needs 800 - 300 + 12 = 512. If they don't fit, it
    // keeps the full height.
    place->shareRoom(*list, all);
    settle();
    const auto rows = list->rows();
    if (!rows.empty() && list->largestOffset().y <= 0)
        place->shareRoom(*list, list->height() - rows.back()->box().y + atFoot);
}

void OffersController::showTime()
{
    const std::int64_t left = timeLeft();
    lab_countdown->setVisible(left > 0);
    if (left > 0)
        lab_countdown->setText(textOf("remaining_time", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
}

void OffersController::beginAt(float top)
{
    get("page").setPlacement({.left = 0, .right = 0, .top = top, .bottom = 0});
}
