/*
 * Turns the jobs that the managers offer through QueueJobs into Queue records with texts and flags
 * for the player, and decides which of them may end at once or be helped by the alliance. A
 * request runs from GetTimeQueue, which calls the kind's collector and drops what is not under
 * way, through toQueue, which copies the job's data, to describe, which writes the texts.
 * GetAllTimeQueue and, for kinds other than building, CheckQueue rest on that same path. Nothing
 * is kept between calls, but a record shares the job's time info with its owner, so a write to it
 * is seen there too.
 */
#include "app/models/queue/QueueLogic.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/WholeDefineTask.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/vip/OwnVip.h"
#include "proto/ArmyPB.pb.h"

#include <algorithm>
#include <map>

namespace {

std::string levelAndName(int level, int object)
{
    return textOf("lab_queue_upgrade_desc", {{"level", level}, {"name", DescriptionLT::GetName(object)}});
}

std::string pointText(const tutorial::MapPointPB& point)
{
    return textOf("lab_queue_battle_desc", {{"k", point.kingdom()}, {"x", point.x()}, {"y", point.y()}});
}

// Demolishing, paralysis and rebuilding name the building at its present level, while all other
// work names the level it leads to: a level 4 building being upgraded reads as 5.
void describeBuilding(Queue& queue, const QueueJob& job)
{
    const std::string name = levelAndName(job.level, job.object.ObjectID);
    switch (job.state) {
    case BlockState::Demolishing: queue.Desc = {textOf("lab_queue_demolishing"), name}; break;
    case BlockState::Paralysis: queue.Desc = {textOf("lab_queue_paralysis"), name}; break;
    case BlockState::Rebuilding: queue.Desc = {textOf("lab_queue_Rebuilding"), name}; break;
    default: queue.Desc = {textOf("lab_queue_create"), levelAndName(job.level + 1, job.object.ObjectID)}; break;
    }
    queue.isFree = QueueLogic::CheckQueueIsFree(*job.timeInfo);
    // Free and help exclude each other, so the alliance is not asked for something the player can
    // finish at once.
    queue.isHelp = !queue.isFree && QueueLogic::CheckQueueIsHelp(*job.timeInfo);
}

// The name comes from the last of the parts but the number is the sum of them all, so toQueue must
// have added up the count before. Parts of 100 and 50 read as 150 of the second.
void describeTroops(Queue& queue, const QueueJob& job, const std::string& title)
{
    queue.Desc = {textOf(title), job.parts.empty() ? "" : DescriptionLT::GetCount(job.parts.back().objectid, queue.count)};
}

void describeMarch(Queue& queue, const QueueJob& job)
{
    if (job.march) {
        // Who speeds a march up knows it by this kind.
        job.timeInfo->set_queuecate(QueueType::MarchQue);
        // Taken from the march itself, because the time info has just had its own kind overwritten
        // with MarchQue.
        queue.cate = job.march->cate();
        queue.Desc = {textOf("lab_queue_battle"), pointText(job.march->target())};
        return;
    }
    queue.cate = BattleQueue_Cate::BattleQueue_HelpDefense;
    queue.Desc = {textOf("des_help_defense")};
    // The place is added only if the ally's city is known; otherwise the text stays at its title.
    if (const auto city = otherMgr().getCityPoint(job.targetPlayerID))
        queue.Desc.push_back(pointText(city->point));
}

// Chosen by the kind that was asked for, not by the kind in the time info. A kind without a case
// keeps an empty Desc, so readers must not count on a first line being there.
void describe(Queue& queue, const QueueJob& job, QueueType kind)
{
    switch (kind) {
    case QueueType::BuildingProQue: return describeBuilding(queue, job);
    case QueueType::ArmyProQue: return describeTroops(queue, job, "lab_queue_troop");
    case QueueType::TrapProQue: return describeTroops(queue, job, "lab_queue_build_trap");
    case QueueType::MarchQue: return describeMarch(queue, job);
    case QueueType::TechProQue:
        queue.Desc = {textOf("lab_queue_research"), functionCommon::KillSign(levelAndName(job.level + 1, job.object.ObjectID))};
        queue.isHelp = QueueLogic::CheckQueueIsHelp(*job.timeInfo);
        return;
    case QueueType::CureProQue:
        queue.Desc = {textOf("lab_queue_cure"), textOf("lab_queue_cure_desc", {{"count", grouped(std::to_string(queue.count))}})};
        queue.isHelp = QueueLogic::CheckQueueIsHelp(*job.timeInfo);
        return;
    case QueueType::EquipMergeProQue:
        // A material with count 3 is entered three times. Counts must not be negative, since the
        // cast would make a huge number of them.
        for (const Gain& material : job.parts)
            queue.materialList.insert(queue.materialList.end(), static_cast<std::size_t>(material.count), material.objectid);
        queue.Desc = {textOf("lab_queue_craft"), DescriptionLT::GetName(job.reelID)};
        return;
    case QueueType::OnlineQuestProQue: queue.Desc = {textOf("lab_queue_quest"), textOf("lab_queue_quest_online")}; return;
    case QueueType::DailyQuestProQue: queue.Desc = {textOf("lab_queue_quest"), textOf("lab_queue_quest_daily")}; return;
    case QueueType::AllianceQuestProQue: queue.Desc = {textOf("lab_queue_quest"), textOf("lab_queue_quest_alliance")}; return;
    case QueueType::MoonBayProQue: queue.Desc = {textOf("pray_title_pray")}; return;
    case QueueType::SlowProQue: queue.Desc = {textOf("lab_queue_slow"), levelAndName(job.level, job.object.ObjectID)}; return;
    case QueueType::EquipLvUpgradeProQue:
    case QueueType::EquipLayerUpgradeProQue:
        // Both equipment upgrades share this branch, and the time info tells which one is really
        // running, whichever of the two was asked for.
        queue.Desc = {textOf(job.timeInfo->queuecate() == QueueType::EquipLayerUpgradeProQue ? "equip_info_upLayer" : "equip_upgrade_lv")};
        if (job.object)
            queue.Desc.push_back(DescriptionLT::GetName(job.object.ObjectID));
        return;
    default: return;
    }
}

// Troops need no countdown to be away: they may camp in the field, or defend an ally until they are called back.
bool isUnderWay(const QueueJob& job, QueueType kind)
{
    if (kind != QueueType::MarchQue)
        return isRunning(job.timeInfo);
    // A job without a march is a defence and counts as under way. A march counts unless its
    // category is BattleQueue_Err; its time info is not looked at here, yet toQueue needs one.
    return !job.march || job.march->cate() != BattleQueue_Cate::BattleQueue_Err;
}

Queue toQueue(const QueueJob& job, QueueType kind)
{
    Queue queue{.timeInfo = job.timeInfo,
                .ObjectID = job.object.ObjectID,
                .PrivateID = job.object.PrivateID,
                .reelID = job.reelID,
                .march = job.march,
                .troops = job.parts,
                .targetPlayerID = job.targetPlayerID};
    // Added up before describe is called, which puts the sum into its texts.
    for (const Gain& part : job.parts)
        queue.count += part.count;
    // A paralysed building's countdown is of another kind than building work.
    queue.queueType = kind == QueueType::BuildingProQue ? static_cast<QueueType>(job.timeInfo->queuecate()) : kind;
    // Kept as a number of seconds so that GetAllTimeQueue can compare the starts.
    queue.beginTimestamp = functionCommon::convertToSecondByTimeStr(job.timeInfo->begintime());
    describe(queue, job, kind);
    return queue;
}

} // namespace

std::vector<Queue> QueueLogic::GetTimeQueue(QueueType kind)
{
    std::vector<Queue> queues;
    const auto collect = QueueJobs::all().find(kind);
    if (collect == QueueJobs::all().end())
        return queues;
    // A list of our own: giving a job another time info below does not change the owner's job.
    std::vector<QueueJob> jobs = collect->second();
    for (QueueJob& job : jobs) {
        if (!isUnderWay(job, kind))
            continue;
        // A defence gets a fresh time info in place of whatever the job held, because toQueue and
        // describe read through the pointer without a check. Its category is a BattleQueue_Cate,
        // not a QueueType.
        if (kind == QueueType::MarchQue && !job.march) {
            job.timeInfo = std::make_shared<TimeInfo>();
            job.timeInfo->set_queuecate(BattleQueue_Cate::BattleQueue_HelpDefense);
        }
        queues.push_back(toQueue(job, kind));
    }
    return queues;
}

// Gives the first match, or nothing if no running job has this time ID. The record is moved out of
// the temporary list, so the caller owns it, though its time info is still the shared one.
std::optional<Queue> QueueLogic::GetTimeQueue(QueueType kind, std::int64_t timeID)
{
    // Of these there is never more than one, whatever time it is asked for by.
    const bool isSingle = kind == QueueType::MoonBayProQue || kind == QueueType::EquipLvUpgradeProQue || kind == QueueType::EquipLayerUpgradeProQue;
    for (Queue& queue : GetTimeQueue(kind))
        if (isSingle || queue.timeInfo->timeid() == timeID)
            return std::move(queue);
    return std::nullopt;
}

std::vector<Queue> QueueLogic::GetAllTimeQueue()
{
    std::vector<Queue> all;
    for (const auto& [kind, collect] : QueueJobs::all()) {
        if (kind == QueueType::OnlineQuestProQue)
            continue;
        for (Queue& queue : GetTimeQueue(static_cast<QueueType>(kind)))
            all.push_back(std::move(queue));
    }
    // A smaller number comes first: 0 for free, 1 for help, 2 for the rest.
    const auto group = [](const Queue& queue) { return queue.isFree ? 0 : queue.isHelp ? 1 : 2; };
    // Within a group the later start wins, and equal starts keep the order in which they were
    // collected. A free job begun at 100 comes before helpable ones begun at 300 and 200, in that
    // order.
    std::stable_sort(all.begin(), all.end(), [&](const Queue& a, const Queue& b) {
        return group(a) != group(b) ? group(a) < group(b) : a.beginTimestamp > b.beginTimestamp;
    });
    return all;
}

// Repairs hold no builder, and a second one may be hired: so the city's own rule is asked.
bool QueueLogic::CheckQueue(QueueType kind)
{
    if (kind != QueueType::BuildingProQue)
        return GetTimeQueue(kind).empty();
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a current city the answer is false, as if the builders were busy.
    return city && BuildingLogic::checkQueue(*city).state == OperateState::NotCond;
}

// Never below 0, so a missing or negative right leaves only work with no time remaining free.
std::int64_t QueueLogic::freeBuildingTime()
{
    return std::max<std::int64_t>(ownVip::rights().GetBuildingSpeedUpTime().count(), 0);
}

bool QueueLogic::CheckQueueIsFree(const TimeInfo& timeInfo)
{
    return timeInfo.queuecate() == QueueType::BuildingProQue && CheckQueueIsFreeByTime(timeInfo.remaining());
}

// The limit itself is included: with 300 seconds allowed, 300 left is free and 301 is not.
bool QueueLogic::CheckQueueIsFreeByTime(std::int64_t seconds)
{
    return seconds <= freeBuildingTime();
}

// Turns false as soon as the request list holds this time ID, so help is offered once for each
// countdown. A player without an alliance has no ID above 0 and is not offered it.
bool QueueLogic::CheckQueueIsHelp(const TimeInfo& timeInfo)
{
    return IsAllianceHelpCate(timeInfo) && ownAlliance::id() > 0 && !allianceExtMgr().TimeInfoInRequestHelpList(timeInfo.timeid());
}

bool QueueLogic::IsAllianceHelpCate(const TimeInfo& timeInfo)
{
    const int kind = timeInfo.queuecate();
    return kind == QueueType::BuildingProQue || kind == QueueType::TechProQue || kind == QueueType::CureProQue;
}

// The table holds text keys, which are looked up at each call. A kind that is not in it, such as
// SlowProQue, gives an empty title.
std::string QueueLogic::speedTitle(QueueType kind)
{
    static const std::map<QueueType, const char*> titles{
        {QueueType::BuildingProQue, "speedup_build"},
        {QueueType::ArmyProQue, "speedup_product_troop"},
        {QueueType::TechProQue, "speedup_research"},
        {QueueType::TrapProQue, "speedup_build_trap"},
        {QueueType::EquipMergeProQue, "speedup_merge"},
        {QueueType::MarchQue, "speedup_march"},
        {QueueType::CureProQue, "speedup_cure"},
        {QueueType::DailyQuestProQue, "speedup_daily_task"},
        {QueueType::AllianceQuestProQue, "speedup_alliance_task"},
        {QueueType::MoonBayProQue, "speedup_pray"},
        {QueueType::EquipLvUpgradeProQue, "speedup_craft_2"},
        {QueueType::EquipLayerUpgradeProQue, "speedup_craft_1"},
    };
    const auto found = titles.find(kind);
    return found == titles.end() ? "" : textOf(found->second);
}
