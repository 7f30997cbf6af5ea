/*
 * Shows the soldiers whom others have sent to this embassy, as rows and as figures before the
 * house, with the room they take. viewDidLoad subscribes and sends its requests, and each answer
 * leads to a redraw from embassyMgr's list. refreshViewdata makes one PlayerLine for each guest,
 * adds up their populCount and compares it with the room. Looking at an army or sending it back is
 * done from the buttons of the rows.
 */
#include "app/controllers/march/EmbassyController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/march/ArmyWindow.h"
#include "app/views/player/PlayerRow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>
#include <map>

namespace {

const BuildingScreen embassies{Build_Cate::Build_Embassy, building<EmbassyController>, {"icon_function_embassy", "buiding_function_embassy"}};
const ListedScreens embassyScreen{[](ScreenList& list) {
    list.add<EmbassyController>("EmbassyController", [] { return std::make_unique<EmbassyController>(ObjectId{Build_Cate::Build_Embassy, 1}); });
}};

constexpr float heightOfGuest = 80;

PlayerLine lineOf(const EmbassyMgr::Reinforcement& guest)
{
    PlayerLine line{.player = guest.playerID, .about = textOf("title_troop_not_arrived"), .hasNumber = false};
    // Soldiers still on their way have no numbers to read and can be neither looked at nor sent
    // back, so their row keeps the first text and gets no buttons.
    if (guest.isArrived) {
        line.about = textOf("embassy_armycount", {{"count", functionCommon::convertkDecimalStyle(guest.count)},
                                                  {"populCount", functionCommon::convertkDecimalStyle(guest.populCount)}});
        // The troops are copied into the tap, which therefore shows the army as it was when the
        // row was made.
        line.acts = {{.title = textOf("btn_tittle_look"), .tap = [troops = guest.troopDataList] { showTroopTable(troops); }},
                     {.title = textOf("btn_tittle_back"), .tap = [player = guest.playerID] { armyMgr().ReqEmbassySendbackArmy(player); }}};
    }
    return line;
}

// One soldier of each kind that has come, round the fire before the house.
std::vector<BuildingPlace::Person> peopleOf(const EmbassyMgr::Reinforcements& guests)
{
    // The places lie in pairs mirrored about the fire at 320, such as 226 and 414. Those to its
    // right look left, so everybody faces it.
    constexpr std::array<Vec2, 6> places{{{226, 916}, {414, 916}, {168, 882}, {472, 882}, {262, 866}, {378, 866}}};
    constexpr float fire = 320;
    std::map<int, std::int64_t> counts;
    for (const auto& guest : guests)
        for (const auto& troop : guest.troopDataList)
            if (guest.isArrived)
                counts[troop.troopid()] += troop.count();
    std::vector<std::pair<std::int64_t, int>> kinds;
    // The negated count makes a plain ascending sort put the largest kind first: 300 of kind 1 and
    // 500 of kind 2 become (-500, 2), (-300, 1). Equal counts fall back to the lower kind.
    for (const auto& [troop, count] : counts)
        kinds.emplace_back(-count, troop);
    std::ranges::sort(kinds);
    std::vector<BuildingPlace::Person> people;
    // With more kinds than places, the smallest ones are not drawn.
    for (std::size_t i = 0; i < std::min(kinds.size(), places.size()); ++i)
        people.push_back({.figure = std::to_string(kinds[i].second), .foot = places[i], .looksLeft = places[i].x > fire});
    return people;
}

}

EmbassyController::EmbassyController(ObjectId embassy) : BuildingBaseController(embassy)
{
    title = DescriptionLT::GetName(embassy.ObjectID);
    hasMoreInfo = true;
    bindNodes(addChild(loadLayout("embassy")), {{"place", place}, {"list", list}});
    place->show(embassy);
}

void EmbassyController::viewDidLoad()
{
    auto& mgr = embassyMgr();
    redrawOn(mgr);
    mgr.RequestEmbassyList();
    redrawOn(otherMgr());
    warMgr().AllianceSupportList();  // the alliance's research adds places
    refreshViewdata();
}

void EmbassyController::refreshViewdata()
{
    const auto guests = embassyMgr().GetEmbassyData();
    std::int64_t taken = 0;
    std::vector<PlayerLine> lines;
    for (const auto& guest : guests) {
        taken += guest.populCount;
        PlayerLine& line = lines.emplace_back(lineOf(guest));
        // The size is read after the row was added, so the numbers begin at 1.
        line.place = static_cast<int>(lines.size());
        line.post = otherMgr().GetPlayerData(guest.playerID).player->alliancepost();
    }
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // The room comes from two sources, the building's own figures and the city record, and the
    // larger counts: 5000 and 5500 give 5500. Either may be unknown and then counts as 0.
    const CityRecordPtr known = otherMgr().GetCityData(playerMgr().GetPlayerid(), city ? city->id() : ObjectId{});
    const std::int64_t places =
        std::max<std::int64_t>(city ? BuildingLogic::GetMarchSize(*city, building_.ObjectID) : 0, known ? known->embassymarchsize() : 0);
    get<Label>("lab_num").setText(functionCommon::convertkDecimalStyle(taken) + " / " + functionCommon::convertkDecimalStyle(places));
    // Without any room known the bar stays empty instead of dividing by zero, and an overfull
    // embassy stops at 100.
    get<ProgressBar>("bar_room").setPercent(places > 0 ? std::min(100.0f, 100 * static_cast<float>(taken) / static_cast<float>(places)) : 0);
    get("lab_none").setVisible(lines.empty());
    place->showPeople(peopleOf(guests));
    // The number of rows has to be taken before the next line moves them away.
    place->shareRoom(*list, float(lines.size()) * heightOfGuest);
    list->show<PlayerRow>(std::move(lines));
}
