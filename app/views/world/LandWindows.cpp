/*
 * Covers empty land, camps, and the items that move the player's city. On empty land the player
 * can march or move the city there: moveHere checks the tile and the armies, then offers the
 * portal item that carries out the move. The random portal makes the same check of the armies when
 * it is used from elsewhere. A camp shows its lord and offers recall to its owner, and data,
 * scouting or attack to others.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/bag/ItemUse.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/march/MarchParam.h"
#include "app/views/world/DetectCostWindow.h"
#include "app/views/world/TileWindows.h"

namespace {

// Brings the city there, with the item that would be lost first.
std::unique_ptr<PropWindow> TransmitWindow(const tutorial::MapPointPB& point)
{
    // The limited portal is taken only if at least one is left; a missing entry or a count of 0
    // leads to SENIOR_PORTIAL. With 2 limited and 5 ordinary ones, the limited one is offered.
    const auto limited = itemMgr().GetItem({SpecialItem::TIME_SENIOR_PORTIAL, 0});
    return std::make_unique<PropWindow>(PropWindow::Param{
        .item = limited && limited->count > 0 ? SpecialItem::TIME_SENIOR_PORTIAL : SpecialItem::SENIOR_PORTIAL,
        .use = [point] { worldMapMgr().ReqMoveCity(point); },
        .title = textOf("transmit_tip") + "  " + positionText(point)});
}

// Until they are home the city stays: asked before anything is bought for its way.
bool areArmiesOut()
{
    return functionCommon::getTroopArmyMax().out > 0;
}

// The armies are checked before the question is shown; the request goes out only from the left
// button's callback.
const ItemUse anywhere(SpecialItem::RANDOM_PORTIAL, {}, [] {
    if (areArmiesOut())
        return ErrHandle::Handle(ErrDefine::Err_Armies_Out);
    openWindow<SimpleWindow>({.title = DescriptionLT::GetName(SpecialItem::RANDOM_PORTIAL),
                              .content = DescriptionLT::GetDes(SpecialItem::RANDOM_PORTIAL),
                              .lBtnCallback = [] { worldMapMgr().ReqRandomMoveCity(); }});
});
const ListedScreens landWindows{[](ScreenList& list) {
    list.add<PropWindow>("TransmitWindow", [] { return TransmitWindow(Tile{1, 170, 80}.point()); });
}};

}

ClearingInfoLayer::ClearingInfoLayer(const tutorial::MapPointPB& point) : TileWindow(point, "land_info")
{
    setWindowTitle(textOf("worldmap_idle_block"));
    offerBookmark(textOf("worldmap_idle_block"));
}

void ClearingInfoLayer::refresh()
{
    // Neither act sets stays, so the window closes after the tap, even when moveHere ends with an
    // error.
    showActs({{"btn_deliver", textOf("btn_title_deliver"), [this] { moveHere(); }},
              {"btn_occupied", textOf("btn_title_occupied"), [this] { functionCommon::openFor(MarchParam{.point = point()}); }, "button.green"}});
}

void ClearingInfoLayer::moveHere()
{
    // Asked from the map again at the tap rather than taken from block(). A tile the map doesn't
    // know counts as not idle, and this error comes before the one about the armies.
    const BlockPtr land = worldMapMgr().GetPointData(point());
    if (!land || !land->isIdle())
        return ErrHandle::Handle(ErrDefine::Err_Block_Not_Idle);
    if (areArmiesOut())
        return ErrHandle::Handle(ErrDefine::Err_Armies_Out);
    functionCommon::addWidgetToCurWindow(TransmitWindow(point()));
}

CampsLayer::CampsLayer(const tutorial::MapPointPB& point) : TileWindow(point, "city_info")
{
    setWindowTitle(textOf("camps_title"));
    content().get("plate_level").setVisible(false);
}

void CampsLayer::refresh()
{
    showLord();
    // Set again after showLord, so that the camp's title stands last whatever showLord has put
    // there.
    setWindowTitle(textOf("camps_title"));
    const std::int64_t lord = block().ownerID();
    // The owner gets the recall as his single button and leaves here, so he is never offered to
    // scout or attack his own camp.
    if (lord == playerMgr().GetPlayerid()) {
        const std::int64_t army = block().data().armyinfo().armyid();
        return showActs({{"btn_attack", textOf("btn_title_dispatch_callback"), [army] { armyMgr().ReqCallBackArmy(army); }}});
    }
    // The scout's window opens over this one, which therefore stays; the other acts close it.
    std::vector<Act> acts{{"btn_data", textOf("btn_title_data"), [lord] { functionCommon::openFor(PlayerInfoWish{lord}); }},
                          {.name = "btn_detect", .title = textOf("btn_title_detect"), .tap = [this] { askForScout(point()); }, .stays = true}};
    const PlayerRecordPtr player = block().GetBlongPlayer();
    if (!isFriend(player.get()))
        acts.push_back({"btn_attack", textOf("btn_title_attack"), [this] { functionCommon::openFor(MarchParam{.point = point()}); }, "button.red"});
    showActs(acts);
}
