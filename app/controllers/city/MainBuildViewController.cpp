/*
 * The castle's screen, a bar of three tabs above one page. A tap builds the page of that tab anew
 * and puts it in place of the old one, so no page keeps its state while another is shown. The
 * number of waiting gifts stands on the third tab and follows the shop's events; the same count
 * serves the notice registered for the castle.
 */
#include "app/controllers/city/MainBuildViewController.h"

#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/city/CityMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/city/MainDetailLayer.h"
#include "app/views/city/MainOverviewLayer.h"
#include "app/views/city/scene/BuildingsLayer.h"

namespace {

const BuildingScreen opener{Build_Cate::Build_Castle, building<MainBuildViewController>, {"icon_function_maincity", "overview"}};
const ListedScreens mainBuild{[](ScreenList& list) {
    list.add<MainBuildViewController>("MainBuildViewController", [] {
        return std::make_unique<MainBuildViewController>(ObjectId{Build_Cate::Build_Castle, 1});
    });
}};

// These tags count from 0, as the callback gets them. selectBtn() and setNotice() count from 1,
// hence the + 1 at both.
enum Tab { Details, Overview, Gifts };

int giftsThatWait()
{
    // Asks for each level reached: a castle of level 5 asks for 1 to 5.
    const int castle = cityMgr().GetBuildCastleLv();
    int count = 0;
    for (int level = 1; level <= castle; ++level)
        count += shopMgr().hasCastleReward(level);
    return count;
}

// Those of the first levels lie there while a newcomer is busy with other things.
const BuildingWaits gifts{Build_Cate::Build_Castle, [] { return cityMgr().GetBuildCastleLv() >= CastleLevel::opensWorldMap && giftsThatWait() > 0; }};

} // namespace

MainBuildViewController::MainBuildViewController(ObjectId castle) : BuildingBaseController(castle), tabs_(add<TabBarThreeBtnLayer>())
{
    tabs_.setName("castle_tabs");
    tabs_.setTitle({textOf("details"), textOf("overview"), textOf("main_gift")}, [this](int tag) { tabBarCallBack(tag); });
    // Opens the first page the same way as a tap does, so the bar and the page agree from the
    // start.
    tabBarCallBack(Details);
    const auto showNumber = [this] { tabs_.setNotice(Gifts + 1, giftsThatWait()); };
    // The listener holds its own copy of showNumber, because the local one ends with the
    // constructor.
    keep(shopMgr().addModuleEventListener([showNumber](const ShopEvent&) { showNumber(); }));
    showNumber();
}

void MainBuildViewController::tabBarCallBack(int tag)
{
    NodePtr<> layer;
    if (tag == Details)
        layer = std::make_unique<MainDetailLayer>(building_);
    else if (tag == Overview)
        layer = std::make_unique<MainOverviewLayer>();
    else
        layer = MakerOf<CastleGiftsWish>::make({building_});
    tabs_.selectBtn(tag + 1);
    addCurLayer(std::move(layer));
}

void MainBuildViewController::addCurLayer(NodePtr<> layer)
{
    // There is no page yet on the first call, which comes from the constructor.
    if (page_)
        page_->remove();
    // The top edge leaves the tab bar free.
    layer->setPlacement({.left = 0, .right = 0, .top = TabBar::below, .bottom = 0});
    page_ = addChild(std::move(layer));
}
