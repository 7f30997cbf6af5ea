/*
 * Asks how long a rally shall gather, then passes time, target and troop limit on as a MarchParam.
 * choose() keeps the time in seconds and colours the buttons by it; setUp() reads it when the
 * player confirms. Other code opens the window through callRally().
 */
#include "app/views/world/AllianceDeclareWindow.h"

#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/world/Tile.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/util/Windows.h"
#include "app/views/march/MarchParam.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

namespace {

// Lets the screen list make this window by name. Nobody passes a target there, so a fixed tile
// stands in for one.
const ListedScreens allianceDeclare{[](ScreenList& list) {
    list.add<AllianceDeclareWindow>("AllianceDeclareWindow", [] { return std::make_unique<AllianceDeclareWindow>(Tile{1, 175, 80}.point()); });
}};

}

AllianceDeclareWindow::AllianceDeclareWindow(const tutorial::MapPointPB& target) : WindowBase(textOf("alliance_declare")), target_(target)
{
    setSpeaker(WhoSpeaks::knight);
    Node& layout = addToWindow(loadLayout("rally_time"));
    // The layout needs a button for each of these, from "btn_check_5" to "btn_check_60". times_ is
    // keyed by seconds, so 5 minutes are found under 300.
    for (const std::int64_t minutes : {5, 10, 15, 30, 45, 60}) {
        const std::int64_t seconds = minutes * 60;
        auto& button = layout.get<Button>("btn_check_" + std::to_string(minutes));
        button.setTitle(textOf("alliance_declare_time", {{"time", minutes}}));
        button.onTap([this, seconds] { choose(seconds); });
        times_[seconds] = &button;
    }
    layout.get<Button>("btn_cancel").onTap([this] { closeWindow(); });
    auto& sure = layout.get<Button>("btn_sure");
    sure.setTitle(textOf("btn_title_setup"));
    sure.onTap([this] { setUp(); });
    // The map is ordered by its keys, so this is the shortest time, 300 seconds. Thus a time is
    // chosen before the player can confirm.
    choose(times_.begin()->first);
    settle();
    fitTo(layout.height());
}

void AllianceDeclareWindow::choose(std::int64_t seconds)
{
    time_ = seconds;
    for (const auto& [time, button] : times_)
        applyStyle(*button, time == time_ ? "button.green" : "button.slate");
}

void AllianceDeclareWindow::setUp()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a city the level is 0, which ends in the message about the war hall below.
    const int level = city ? BuildingLogic::GetOpenLevel(*city, Build_Cate::Build_WarHalls) : 0;
    const MarchParam param{.mType = BattleQueue_Cate::BattleQueue_AllianceBattle,
                           .point = target_,
                           .time = time_,
                           .maxCount = BuildLT::GetCapacity(Build_Cate::Build_WarHalls, level)};
    // All that is needed from the window has been copied into locals by now; nothing after this
    // reads a member.
    closeWindow();
    if (level == 0)
        ErrHandle::Handle(ErrDefine::Err_No_War_Hall);
    else
        functionCommon::openFor(param);
}

void callRally(const tutorial::MapPointPB& target)
{
    openWindow<AllianceDeclareWindow>(target);
}
