#include "app/controllers/troop/ArmyListController.h"

#include "app/component/gViewEvent.h"
#include "app/component/events/WorldEvents.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/troop/ArmyListCell.h"
#include "engine/layout/Layout.h"
#include "proto/BuildPB.pb.h"

namespace {

const ListedScreens screens{[](ScreenList& list) { list.add<ArmyListController>("ArmyListController"); }};

// Those in the bunker, as if they were an army.
std::optional<ArmyOnMap> whoHides()
{
    const auto& stay = gModuleMgr.sharedMgr<CityMgr>().getProtectTroopMsg();
    std::int64_t count = 0;
    for (const auto& [troop, hidden] : gModuleMgr.sharedMgr<BarracksMgr>().troopsIn(TroopState::Troop_Protect))
        count += hidden;
    if (count == 0 || !stay || !stay->has_timeinfo())
        return std::nullopt;
    const auto march = std::make_shared<tutorial::BattleQueuePB>();
    march->set_cate(BattleQueue_Cate::BattleQueue_Protect);
    return ArmyOnMap{.march = march, .timeInfo = {stay, stay->mutable_timeinfo()}, .peopleCount = count};
}

}

ArmyListController::ArmyListController()
{
    title = textOf("title_army_list");
    addChild(loadLayout("army_list"));
    bindNodes(*this, {{"list", list}});
}

// News of the map come tile by tile, so the list waits until all are there.
void ArmyListController::viewDidLoad()
{
    keep(gViewEvent.addEventListener<event_worldmap_data>([this] { redrawLater(); }));
    redrawOn(gModuleMgr.sharedMgr<ArmyMgr>());
    redrawOn(gModuleMgr.sharedMgr<BarracksMgr>());
    refresh();
}

void ArmyListController::refresh()
{
    auto armies = gModuleMgr.sharedMgr<WorldMapMgr>().GetArmyList();
    if (const auto inBunker = whoHides())
        armies.push_back(*inBunker);
    get("lab_tip").setVisible(armies.empty());
    list->show<ArmyListCell>(std::move(armies));
}
