/*
 * Registers to-do entries for builders, research, achievements, the login bonus and daily quests,
 * as constants whose constructors put them on the list. Each has a function that reports a number,
 * some with the time that is running, and another that takes the player there. Looks are repeated,
 * so they ask the managers anew and keep nothing between calls. Building and research choose
 * alike: first what the tasks ask for, then whatever can begin now, to which the guide leads by a
 * way from TaskWay.
 */
#include "app/component/Guide.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/AchievementMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/views/task/TaskPanel.h"
#include "app/views/task/TaskWay.h"
#include "app/views/task/ToDo.h"

#include <algorithm>

// What waits in the city, at the institute and among the tasks.
namespace {

TimeInfoPtr firstOf(QueueType kind)
{
    // An idle queue gives a null time, which the entry passes on as nothing running.
    const auto queues = QueueLogic::GetTimeQueue(kind);
    return queues.empty() ? nullptr : queues.front().timeInfo;
}

bool isBuilderIdle()
{
    return QueueLogic::CheckQueue(QueueType::BuildingProQue);
}

bool hasSecondBuilder()
{
    return buffMgr().GetBuff(PropertyAdditionID::ExConstructQue) != nullptr;
}

bool isInstituteOpen(const CityItem& city)
{
    // Level 0 means that no institute stands yet, and a locked plot counts as closed even if it
    // has a level.
    const auto institute = BuildingLogic::GetBuildingPrivateID(city, BuildingLogic::GetBuildtoRebuild(city, Build_Cate::Build_Institute));
    return institute.lv > 0 && institute.blockState != BlockState::BuildingLock;
}

// For the scholars. What is missing for them is told there.
bool hasQuestions()
{
    const auto known = researchInstituteMgr().technologies();
    // Costs and other conditions aren't looked at here, so the entry can be ready while study()
    // finds nothing to begin and opens the institute instead.
    return std::ranges::any_of(known, [](const TechnologyView& technology) {
        return technology.isUnlocked && technology.lv < TechnologyLT::GetTechnologyMaxLevel(technology.id);
    });
}

// The next level of the castle, or of the lowest building that can grow now. Where none can, the castle's page tells why.
std::optional<TaskTarget> nextLevel()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return {};
    // The target names the level to reach, not the present one: a building at 4 gives targetNum 5.
    const auto levelOf = [](const BuildingItem& building) {
        return TaskTarget{.targetClass = TaskClass::EVENT_LEVEL, .object = building.GetObjectID(), .targetNum = building.lv() + 1};
    };
    const auto isCastle = [](const BuildingItem* building) { return plainKind(building->GetObjectID()) == Build_Cate::Build_Castle; };
    std::vector<const BuildingItem*> buildings = city->all();
    // The castle sorts as 0 and so comes first, the others follow by level. Castle 9, wall 5 and
    // farm 3 become castle, farm, wall, and the search below takes the first of them that can
    // begin. The sort is stable, so buildings of equal level keep the city's order and the choice
    // doesn't jump between calls.
    std::ranges::stable_sort(buildings, {}, [&](const BuildingItem* building) { return isCastle(building) ? 0 : building->lv(); });
    // The fallback below relies on the castle being in front, so a list that doesn't start with
    // one gives no target.
    if (buildings.empty() || !isCastle(buildings.front()))
        return {};
    const auto growing = std::ranges::find_if(buildings, [&](const BuildingItem* building) { return TaskLogic::canBegin(levelOf(*building)); });
    return levelOf(growing == buildings.end() ? *buildings.front() : **growing);
}

// Whatever can be built next.
void build()
{
    // Done first, because both branches lead from the main view. If the tasks ask for no building
    // and nextLevel() finds none, the player just ends up there.
    functionCommon::popToMain();
    if (const TaskRow* const task = TaskLogic::GetTodoBuildTask())
        goToTask(task->TaskID);
    else if (const auto target = nextLevel())
        guide().lead(TaskWay::to(*target));
}

const ToDo building(
    todoCate::build, "todo_build_title", "attack_hammer", [] { return ToDo::State{isBuilderIdle() ? 1 : 0, firstOf(QueueType::BuildingProQue)}; },
    build);

bool canHireSecondBuilder()
{
    // Both parts are needed: the item in the bag stops counting once the buff is there.
    return !hasSecondBuilder() && playerMgr().GetGoodsCount(GoodsID::SecondBuildQueue) > 0;
}

// Nobody is asked for ever to hire one, but whoever has one in his bag hears of it.
const GuideCheck foreman{guideID::op_SecondForeman, canHireSecondBuilder};
// Two entries in one: until the second builder is hired it tells of the item in the bag, and
// afterwards it tells of free builders and a tap goes to build().
const ToDo secondBuilder(
    todoCate::buildadditional, "todo_buildadditional_title", "head_humans_peasant",
    [] {
        if (!hasSecondBuilder())
            return ToDo::State{int{canHireSecondBuilder()}, {}};
        // No running job means that both are free and gives 2. One running job with room left
        // gives 1, and a full queue gives 0.
        const bool areBothIdle = QueueLogic::GetTimeQueue(QueueType::BuildingProQue).empty();
        return ToDo::State{!isBuilderIdle() ? 0 : areBothIdle ? 2 : 1, {}};
    },
    [] {
        if (hasSecondBuilder())
            return build();
        functionCommon::openFor(AdditionWish{PropertyAdditionID::ExConstructQue});
    });

// To the question that the tasks ask next, or else to any that can be studied now.
void study()
{
    functionCommon::popToMain();
    if (const TaskRow* const task = TaskLogic::nextTask(EmpireTaskType::Technology))
        return goToTask(task->TaskID);
    // The first technology that is unlocked, below its top level and able to begin wins, in the
    // order the institute lists them. canBegin is asked last, after the plain comparisons.
    for (const TechnologyView& technology : researchInstituteMgr().technologies())
        if (const TaskTarget next{.targetClass = TaskClass::EVENT_LEVEL, .object = technology.id, .targetNum = technology.lv + 1};
            technology.isUnlocked && technology.lv < TechnologyLT::GetTechnologyMaxLevel(technology.id) && TaskLogic::canBegin(next))
            return guide().lead(TaskWay::to(next));
    functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Institute);
}

const ToDo research(
    todoCate::tech, "todo_tech_title", "good_open_book",
    [] {
        // The city is tested first because isInstituteOpen takes a reference. The running research
        // is reported even when nothing may begin, so the list can show why.
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        const bool mayBegin = city && isInstituteOpen(*city) && QueueLogic::CheckQueue(QueueType::TechProQue) && hasQuestions();
        return ToDo::State{int{mayBegin}, firstOf(QueueType::TechProQue)};
    },
    study);

const ToDo achievements(
    todoCate::achieventment, "achieventment_title", "icon_trophy", [] { return ToDo::State{achievementMgr().getAchievementCanGetNum(), {}}; },
    [] { functionCommon::openListed("AchievementViewController"); });

const ToDo sevenDays(
    todoCate::reward, "todo_reward_title", "good_coin_purse",
    [] { return ToDo::State{int{playerMgr().CheckCanCheckIn(DailyLoginCate::DailyLogin_Bonus)}, {}}; },
    [] { functionCommon::openFor(LoginBonusWish{}); });

const ToDo quests(
    todoCate::quests, "lab_queue_quest_daily", "icon_scroll_red",
    [] {
        const TaskMgr& tasks = taskMgr();
        // Finished quests go before new ones: with 3 finished the number is 3, whether or not
        // another runs. With none finished it is 1 if no quest runs and the list has some, and
        // otherwise 0.
        const TimeInfoPtr running = tasks.running(objectCateID::DAILY_TASK);
        const int waiting = tasks.finishedCount(objectCateID::DAILY_TASK);
        const bool mayBegin = !isRunning(running) && !tasks.quests(objectCateID::DAILY_TASK).questlist().empty();
        return ToDo::State{waiting ? waiting : int{mayBegin}, running};
    },
    [] { functionCommon::openListed("DaliyTaskController"); });

} // namespace
