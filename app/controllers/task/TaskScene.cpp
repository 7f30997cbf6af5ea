/*
 * Chooses the picture for a task panel from the first target in the task's row and from whether
 * the task is finished. Fights get a field with figures, raids and gathering a yard, and levels or
 * counts a house or a technology. showScene alone makes the choice; the helpers collect the names
 * of figures or set up the panel's BuildingPlace.
 */
#include "app/controllers/task/TaskScene.h"

#include "app/battleModule/troop/BaseLegion.h"
#include "app/config/city/BuildLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineTask.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/util/Buildings.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/task/TaskPanel.h"
#include "app/views/troop/Ranks.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

constexpr int spearman = 80000, poacher = 80001;
constexpr int robbersOfTheFields = 31000;

// The captain, who comes with the last wave, and the one before it.
std::vector<std::string> enemiesOfTrial(int zone)
{
    std::vector<std::string> figures;
    // Only the first monster of wave 3 is taken, but all of wave 2. The order matters, as
    // showField hands the front figure to groupOf separately; with wave 3 empty, the first of wave
    // 2 gets that place.
    if (const auto last = WorldMapLT::GetPVEZoneMonster(zone, 3); !last.empty())
        figures.push_back(std::to_string(last.front().monsterID));
    for (const auto& monster : WorldMapLT::GetPVEZoneMonster(zone, 2))
        figures.push_back(std::to_string(monster.monsterID));
    return figures;
}

std::vector<std::string> enemiesOf(const TaskTarget& target)
{
    if (specialID::PVEZoneID.contains(target.object))
        return enemiesOfTrial(target.object);
    std::vector<std::string> figures;
    const ZoneChapterRow* const zone = specialID::PVPZoneID.contains(target.object) ? WorldMapLT::GetChapterInfoByZoneID(target.object) : nullptr;
    // A zone with a chapter row brings its own troops and has leader 0. Otherwise the target
    // itself is the leader, and a target of 0 becomes the robbers, 31000.
    const int leader = zone ? 0 : target.object ? target.object : robbersOfTheFields;
    const ResultList* const troops = zone ? &zone->TroopList : BuildLT::GetCityMonsterList(leader);
    // Without a troop list the loop runs over an empty one. The temporary that this expression
    // makes lives until the loop ends.
    for (const Result& troop : troops ? *troops : ResultList{})
        figures.push_back(BaseLegion::figureOf(troop.key, false, leader));
    // A lone figure gets a poacher beside it only where there is a leader; for a zone, with leader
    // 0, it stays the only one.
    if (figures.size() == 1 && leader != 0)  // nobody robs with six twins
        figures.push_back(BaseLegion::figureOf(poacher, false, leader));
    return figures;
}

void showField(BuildingPlace& place, const std::vector<std::string>& figures, bool areEnemies)
{
    place.setGround("place_wild");
    // front() needs at least one figure, so an empty list sets the ground and adds nobody.
    if (!figures.empty())
        place.showPeople(groupOf(figures.front(), figures, footInMeadow, areEnemies));
}

void showYard(BuildingPlace& place, const std::string& ground, const std::vector<std::string>& figures = {})
{
    constexpr float below = 1070;  // or the words would lie on those who stand there
    place.setGround(ground);
    place.setLower(below);
    if (!figures.empty())
        place.showPeople(groupOf(figures.front(), figures, footInYard));
}

void showHouse(BuildingPlace& place, int kind, int level, int next = 0)
{
    // No house is drawn below level 1. For an open goal of level 1 the caller passes 1 - 1 = 0,
    // which is raised to 1 here, with 1 as the next level too.
    place.show(functionCommon::getBuildingType(kind), std::max(level, 1), next);
}

int levelNow(int kind)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a current city level 1 is assumed; a level of 0 in the city is raised later by
    // showHouse.
    return city ? city->GetBuildingLevel(functionCommon::getBuildingType(kind)).lv : 1;
}

} // namespace

void showScene(TaskPanel& panel, const tutorial::TaskPB& task)
{
    auto& place = panel.get<BuildingPlace>("place");
    const TaskRow* const row = TaskLT::GetTaskByTaskID(task.taskid());
    if (!row || row->Target.empty())
        return place.setGround("place_talk");
    const TaskTarget& target = row->Target.front();
    const bool isFinished = task.status() == EmpireTaskStates::FinishQuest;
    const std::vector<std::string> ownMen{std::to_string(spearman)};
    switch (target.targetClass) {
    case TaskClass::KILL_MONSTER:
    // The figures and the flag for enemies have to switch together: a finished fight shows the
    // player's own spearman, not marked as an enemy.
    case TaskClass::EVENT_UNLOCK: return showField(place, isFinished ? ownMen : enemiesOf(target), !isFinished);
    case TaskClass::GRAB_RES:
    case TaskClass::KILL_ARMY: return showYard(place, "place_drill", ownMen);
    case TaskClass::PICK_RES: return showYard(place, "place_" + std::to_string(BuildingLogic::GetProducer(target.goods)));
    case TaskClass::EVENT_LEVEL:
        // This class covers technologies and buildings alike. An object with a positive highest
        // technology level is shown at the institute, and the others are taken for buildings.
        if (TechnologyLT::GetTechnologyMaxLevel(target.object) > 0)
            return place.showObject(Build_Cate::Build_Institute, target.object);
        // For a goal of level 5 an open task shows the house at 4 with 5 as the next, and a
        // finished one shows it at 5 with no next level.
        return isFinished ? showHouse(place, target.object, int(target.targetNum))
                          : showHouse(place, target.object, int(target.targetNum) - 1, int(target.targetNum));
    case TaskClass::BUILDING_COUNT: return showHouse(place, target.object, levelNow(target.object));
    default: {
        // A row without a building, or with one that has no levels in the table, falls back to the
        // castle.
        const int house = BuildLT::GetBuildingMaxLevel(row->BuildID.value_or(0)) > 0 ? *row->BuildID : Build_Cate::Build_Castle;
        return showHouse(place, house, levelNow(house));
    }
    }
}
