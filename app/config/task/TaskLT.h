#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "app/config/Table.h"

// Deeds that a target of class FINISH_COUNT counts.
enum class CountedDeed : int {
    heroRecruited = 101,
    equipmentCrafted = 102,
    heroTrialWon = 103,
    playerDefeated = 104,
    mapMonsterDefeated = 105,
    troopTrialWon = 106,
    gemsCombined = 107,
    chestOpened = 108,
    allyHelped = 109,
    // Between players.
    attackWon = 110,
    attackLost = 111,
    defenceWon = 112,
    defenceLost = 113,
    cityTaken = 114,
    cityLost = 115,
};

// One thing that a task asks for, written "3=0=20000=5": its TaskClass, what is counted (a resource or a CountedDeed), the
// object that it is about, and how many or which level. The object is, by class:
// - KILL_MONSTER: a monster that holds the city's land, or 0 for any monster of the map.
// - EVENT_LEVEL, BUILDING_COUNT: a building or a technology. EVENT_UNLOCK: a zone of the trials that is won.
// - CURE_ARMY, PRODUCE_ARMY, PRODUCE_TRAP, KILL_ARMY: one troop, its type (270 to 275), its colour (210 to 215), or 0 for any.
// - ITEM_USED: the item's category.
struct TaskTarget {
    int targetClass;
    int goods;
    int object;
    std::int64_t targetNum;
    std::int64_t targetFinishNum = 0;
    int targetID = 1;
};

struct TaskRow {
    int TaskID;
    int Type;  // EmpireTaskKinds
    int PTID;  // the task before it; 0 for the first of a chain
    std::vector<TaskTarget> Target;
    PairList Prize;
    std::optional<int> BuildID;  // where its button leads
    int Lv;

    static TaskRow read(const TableRow& row);
};

// A place in the order in which tasks are recommended.
struct TaskIndexRow {
    int Index;
    int TaskID;
    std::string BuildID;  // an object id; for battle tasks the name of a picture
    int Lv;
    int Cate;  // EmpireTaskType

    int build() const { return std::stoi(BuildID); }

    static TaskIndexRow read(const TableRow& row);
};

struct QuestRow {
    int Index;
    std::chrono::seconds NeedTime;
    PairList Result;

    static QuestRow read(const TableRow& row);
};

struct QuestRefreshRow {
    int Index;
    PairList Cond;
    std::chrono::seconds NeedTime;
    int BaseCount;

    static QuestRefreshRow read(const TableRow& row);
};

struct AchievementRow {
    int achievementID;
    int PTID;  // the one before it; 1 for the first of a chain
    std::vector<TaskTarget> Target;
    std::vector<Pair> Prize;
    int Point;
    int Other;  // AchievementType
    std::vector<int> Jump;  // what each target is called after

    static AchievementRow read(const TableRow& row);
};

struct AchievementSpecialRow {
    int SpecailID;
    int BuffID;
    int AchievementID;
    PairList Cond;

    static AchievementSpecialRow read(const TableRow& row);
};

// Where the button of a limited challenge or a notice leads; the world map is marked by goto_world in both places.
struct GotoRow {
    int Index;
    int TaskID;
    int BuildID;
    int Lv;

    static GotoRow read(const TableRow& row);
};

struct NewEventRow {
    int ID;
    int Type;
    std::vector<int> Stage;
    int Value;
    PairList Reward;

    bool isReached(std::int64_t value) const;

    static NewEventRow read(const TableRow& row);
};

// How far the player is in one kind of new-player event.
struct NewEventProgress {
    std::int64_t value = 1;
    std::vector<bool> receive;  // by threshold: claimed
    std::int64_t endTime = 0;   // seconds left
};

// Main tasks, quests, achievements, challenges and new-player events.
class TaskLT {
public:
    static const std::deque<TaskRow>& Task();
    static const TaskRow* GetTaskByTaskID(int task);
    static std::optional<int> GetTaskType(int task);
    static const PairList* GetTaskReward(int task);

    // Recommended in this order, first to last.
    static const std::deque<TaskIndexRow>& TaskIndex();
    static const std::deque<TaskIndexRow>& BattleTask();
    static const TaskIndexRow* GetTaskIndexByTaskID(int task);

    // Daily, alliance and online quests. Their ids tell them apart.
    static const std::deque<QuestRow>& Quests();
    static std::optional<std::chrono::seconds> GetQuestNeedTime(int quest);
    static const PairList* GetQuestReward(int quest);
    static const QuestRefreshRow* GetQuestRefresh(int cate);
    static const PairList* GetRefreshCond(int cate);

    static std::optional<int> GetSoloEventReward(int task);

    static const std::deque<AchievementRow>& Achievement();
    static const AchievementRow* GetAchievement(int achievement);
    static std::vector<Pair> GetAchievementPriceByID(int achievement);
    static std::optional<std::vector<TaskTarget>> GetAchievementTarget(int achievement);
    static std::vector<int> GetAchievementTargetID(int achievement);
    static int GetAchievementPoints(int achievement);
    static int GetAchievementOthers(int achievement);
    static int GetAchievementTotalPoints();
    static int GetAchievementTypePoints(int type);
    static std::optional<int> GetAchievementIdByMarchIconId(int look);
    static const std::deque<AchievementSpecialRow>& AchievementSpecial();
    static int GetAchievementSpecialBuffid(int power);

    static const GotoRow* GetLimitedChallengeIndexByTaskID(int task);
    static const GotoRow* GetNoticeIndexByTaskID(int tag);

    static std::vector<const NewEventRow*> NewEvent(int type);  // by rising ID
    static std::vector<int> GetNewEventPointValue(int type);
    static const PairList* GetNewEventReward(int type, int id);
    static int GetNewEventStage(int) { return 1; }  // no event has more than one
    static int GetNewEventGetRewardNum(const std::function<NewEventProgress(int type)>& progressOf);
};
