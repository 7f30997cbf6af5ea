#pragma once

#include "app/component/Screens.h"
#include "app/constant/WholeDefineCity.h"
#include "app/models/time/QueueJobs.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// A job, told to the player. The time info is the owner's own record, which counts down.
struct Queue {
    TimeInfoPtr timeInfo;
    int ObjectID = 0;
    int PrivateID = 0;
    std::vector<std::string> Desc{};  // what is done, and to what
    bool isFree = false;              // so short that it may end at once for nothing
    bool isHelp = false;              // the alliance may still be asked for help
    std::int64_t count = 0;
    int reelID = 0;
    std::vector<int> materialList{};  // each as often as it is needed
    std::shared_ptr<tutorial::BattleQueuePB> march{};
    std::vector<Gain> troops{};
    int cate = 0;  // BattleQueue_Cate of a march
    std::int64_t targetPlayerID = 0;
    QueueType queueType = QueueType::NoDefineQue;
    std::int64_t beginTimestamp = 0;

    bool needPush = false;
    std::string pushDesc{};
};

// Everything that takes time, across all managers. It keeps nothing: each call looks at the owners' present jobs.
namespace QueueLogic {

std::vector<Queue> GetTimeQueue(QueueType kind);  // only what is running
std::optional<Queue> GetTimeQueue(QueueType kind, std::int64_t timeID);
std::vector<Queue> GetAllTimeQueue();  // free ones first, then those the alliance may help with, each latest first
bool CheckQueue(QueueType kind);       // true when nothing of the kind is running

// clang-format off
inline std::vector<Queue> GetBuildingTimeQueue() { return GetTimeQueue(QueueType::BuildingProQue); }
inline std::vector<Queue> GetTechnologyTimeQueue() { return GetTimeQueue(QueueType::TechProQue); }
inline std::vector<Queue> GetCreateTroopTimeQueue() { return GetTimeQueue(QueueType::ArmyProQue); }
inline std::vector<Queue> GetCreateTrapTroopTimeQueue() { return GetTimeQueue(QueueType::TrapProQue); }
inline std::vector<Queue> GetCureTroopTimeQueue() { return GetTimeQueue(QueueType::CureProQue); }
inline std::vector<Queue> GetMergeEquipTimeQueue() { return GetTimeQueue(QueueType::EquipMergeProQue); }
inline std::vector<Queue> GetBattleTimeQueue() { return GetTimeQueue(QueueType::MarchQue); }
inline std::vector<Queue> GetSlowQueue() { return GetTimeQueue(QueueType::SlowProQue); }
// clang-format on

std::int64_t freeBuildingTime();  // seconds; whatever is shorter ends at once for nothing
bool CheckQueueIsFree(const TimeInfo& timeInfo);
bool CheckQueueIsFreeByTime(std::int64_t seconds);
bool CheckQueueIsHelp(const TimeInfo& timeInfo);
bool IsAllianceHelpCate(const TimeInfo& timeInfo);

std::string speedTitle(QueueType kind);  // of the screen that speeds it up; empty for a kind without one

// Notifications for the time when the game is not open.
void getPushData();  // schedules them all
void setPushData();  // takes them all back

}
