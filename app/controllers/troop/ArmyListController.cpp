/*
 * Gathers armies from three sources into one list: those on the world map, soldiers hidden in the
 * bunker and soldiers who stay with friends. The last two have no march of their own, so standIn
 * makes one with just the fields that are known, and the same cells can show them all. refresh
 * builds the list anew each time, whichever manager had news.
 */
#include "app/controllers/troop/ArmyListController.h"

#include "app/component/gViewEvent.h"
#include "app/component/events/WorldEvents.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/city/BunkerMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/troop/ArmyListCell.h"
#include "engine/layout/Layout.h"
#include "proto/BuildPB.pb.h"

namespace {

const ListedScreens armyList{[](ScreenList& list) { list.add<ArmyListController>("ArmyListController"); }};

// Soldiers of whom the map says nothing, as if they were an army.
std::shared_ptr<tutorial::BattleQueuePB> standIn(int cate, std::int64_t player)
{
    auto march = std::make_shared<tutorial::BattleQueuePB>();
    march->set_cate(cate);
    march->mutable_armyinfo()->set_playerid(player);
    setObjectId(march->mutable_armyinfo()->mutable_cityid(), cityMgr().id());
    return march;
}

std::string homeOf(const ArmyOnMap& army)
{
    const auto& owner = army.march->armyinfo();
    // Of an army that gathers the map tells no city, but a lord has only one.
    const ObjectId home = owner.has_cityid() ? toObjectId(owner.cityid()) : cityMgr().id();
    // Without data of the city the name stays empty until otherMgr has news and the list is drawn
    // again.
    const auto city = otherMgr().GetCityData(owner.playerid(), home);
    return city ? firstNames::chosenFor(owner.playerid(), city->cityname()) : "";
}

std::optional<ListedArmy> whoHides()
{
    const auto& stay = bunkerMgr().getProtectTroopMsg();
    const auto& barracks = barracksMgr();
    ListedArmy line;
    for (const auto& [troop, hidden] : barracks.troopsIn(TroopState::Troop_Protect)) {
        auto& row = line.troops.emplace_back();
        row.set_troopid(troop);
        row.set_lv(barracks.getTroopLv(troop));
        row.set_count(hidden);
        // Heads are added up, whatever the kind: 200 of one and 50 of another make 250.
        line.army.peopleCount += hidden;
    }
    // Soldiers and time come from different managers and may not arrive together. Until both are
    // there, the bunker gets no line.
    if (line.troops.empty() || !stay || !stay->has_timeinfo())
        return std::nullopt;
    line.army.march = standIn(BattleQueue_Cate::BattleQueue_Protect, playerMgr().GetPlayerid());
    // The time lies inside the message, so the message is handed over along with it.
    line.army.timeInfo = {stay, stay->mutable_timeinfo()};
    // homeOf reads the march, which therefore has to be set before.
    line.cityName = homeOf(line.army);
    return line;
}

ListedArmy withFriend(const EmbassyMgr::Reinforcement& guests)
{
    const auto march = standIn(BattleQueue_Cate::BattleQueue_HelpDefense, guests.targetPlayerID);
    const auto city = otherMgr().getCityPoint(guests.targetPlayerID);
    // The target is set only if the friend's city is known; otherwise the line has neither place
    // nor name. No time is known for such a stay, so timeInfo is left empty.
    if (city)
        *march->mutable_target() = city->point;
    return {.army = {.march = march, .timeInfo = {}, .peopleCount = guests.populCount},
            .cityName = city ? firstNames::chosenFor(guests.targetPlayerID, city->name) : "",
            .troops = guests.troopDataList};
}

}

ArmyListController::ArmyListController()
{
    title = textOf("title_army_list");
    setHorizon("horizon_camp");
    addChild(loadLayout("army_list"));
    bindNodes(*this, {{"list", list}});
}

// News of the map come tile by tile, so the list waits until all are there.
void ArmyListController::viewDidLoad()
{
    keep(gViewEvent.addEventListener<event_worldmap_data>([this] { redrawLater(); }));
    redrawOn(armyMgr());
    redrawOn(barracksMgr());
    redrawOn(embassyMgr());
    redrawOn(otherMgr());  // names of cities come late
    refresh();
}

// The order is fixed: marches, then the bunker, then friends. The tip appears only if none of them
// brings a line.
void ArmyListController::refresh()
{
    std::vector<ListedArmy> armies;
    for (const ArmyOnMap& army : worldMapMgr().GetArmyList())
        armies.push_back({.army = army, .cityName = homeOf(army)});
    if (const auto inBunker = whoHides())
        armies.push_back(*inBunker);
    for (const auto& guests : embassyMgr().GetHelpdefenseData())
        armies.push_back(withFriend(guests));
    get("lab_tip").setVisible(armies.empty());
    list->show<ArmyListCell>(std::move(armies));
}
