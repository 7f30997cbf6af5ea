/*
 * Keeps one item for each technology of the configuration and answers from them what is learned,
 * sealed or under way. Refresh creates the items locked; records of the store house then fill them
 * through AddData and UpdateData, and the time queues change their countdowns through
 * UpdateTimeQueue and RemoveTimeQueue. The two requests to the host change nothing here
 * themselves. The constants at the top enrol the manager with the modules that call it, so they
 * reach it without knowing its class.
 */
#include "app/models/technology/ResearchInstituteMgr.h"

#include "app/component/Screens.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace {

const ItemCenter::Receives<ResearchInstituteMgr> receives{
    {objectCateID::ARMY_TECH, objectCateID::FORTIFICATION_TECH, objectCateID::ECONOMY_TECH, objectCateID::ORCA_TECH, objectCateID::ELF_TECH,
     objectCateID::ACADEMY_TECH, objectCateID::DWARF_TECH, objectCateID::GHOST_TECH}};
// The class has a RemoveTimeQueue, so Owns also enrols a way to remove: cancelled research is
// cleared here once the host has answered.
const TimeQueueMgr::Owns<ResearchInstituteMgr> owns{{QueueType::TechProQue}};
const QueueJobs jobsOfScholars{QueueType::TechProQue, [] { return researchInstituteMgr().jobs(); }};
const BuffMgr::Adds researchShare{AdditionSource::Research, [](int addid, auto) { return researchInstituteMgr().GetPercentage(addid); }};

// True only for an unlocked technology that isn't being researched and whose check ends in NotCond
// or QueueFull; without a city or a known item it is false. The second function accepts an object
// only if the configuration gives it a maximum level above 0.
const TaskCheck studies(
    TaskClass::EVENT_LEVEL,
    [](const TaskTarget& target) {
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        const auto& institute = researchInstituteMgr();
        const TechnologyItem* const item = institute.GetTechnologyByID(target.object);
        if (!city || !item || !item->isUnlocked() || item->isResearching())
            return false;
        const OperateState state = TechnologyLogic::IsCanResearchTechnology(*city, institute, target.object).state;
        return state == OperateState::NotCond || state == OperateState::QueueFull;
    },
    [](int object) { return TechnologyLT::GetTechnologyMaxLevel(object) > 0; });

} // namespace

// Destroys all items and their timers, and starts again with locked ones of level 0. Pointers
// handed out by the getters dangle afterwards, so nobody may keep them across a refresh.
void ResearchInstituteMgr::Refresh()
{
    technologylist_.clear();
    for (const int technology : TechnologyLT::TechnologyIDList())
        technologylist_[technology] = std::make_unique<TechnologyItem>(technology);
}

const TechnologyItem* ResearchInstituteMgr::GetTechnologyByID(int technology) const
{
    const auto found = technologylist_.find(technology);
    return found == technologylist_.end() ? nullptr : found->second.get();
}

// An unknown technology counts as level 0, just like one that has not been learned, so callers
// needn't check for it.
int ResearchInstituteMgr::GetTechnologyLevel(int technology) const
{
    const TechnologyItem* const item = GetTechnologyByID(technology);
    return item ? item->lv() : 0;
}

// The list follows the map and so is ordered by technology id. It is empty for a category without
// technologies.
std::vector<const TechnologyItem*> ResearchInstituteMgr::GetTechnologyListByCate(int cate) const
{
    std::vector<const TechnologyItem*> found;
    for (const auto& [id, item] : technologylist_)
        if (TechnologyLogic::GetTechnologyCate(id) == cate)
            found.push_back(item.get());
    return found;
}

std::vector<const TechnologyItem*> ResearchInstituteMgr::GetSealTechnologyList() const
{
    std::vector<const TechnologyItem*> found;
    for (const auto& [id, item] : technologylist_)
        if (item->isSealed())
            found.push_back(item.get());
    return found;
}

// Adds up what the learned technologies give to one addition. Sealed ones keep their level but
// count for nothing: with shares of 5 and 3, and a sealed technology that would give 4, the total
// is 8.
double ResearchInstituteMgr::GetPercentage(int addid) const
{
    double total = 0;
    for (const auto& [id, item] : technologylist_)
        if (item->lv() > 0 && !item->isSealed())
            total += TechnologyLogic::shareOf(id, item->lv(), addid);
    return total;
}

std::vector<TechnologyView> ResearchInstituteMgr::technologies() const
{
    std::vector<TechnologyView> views;
    for (const auto& [id, item] : technologylist_)
        views.push_back(item->view());
    return views;
}

int ResearchInstituteMgr::highestHeroLevel() const
{
    return heroMgr().GetMaxHeroLV();
}

// Searches instead of using the map's index operator, which would insert a null item for an
// unknown id; the loops of this class dereference each item unchecked. Callers drop the record
// when they get null.
TechnologyItem* ResearchInstituteMgr::itemOf(const StoreRecord& record)
{
    const int technology = record->objectid().objectid();
    const auto found = technologylist_.find(technology);
    if (found != technologylist_.end())
        return found->second.get();
    engine::logWarning("there is no technology {}", technology);
    return nullptr;
}

void ResearchInstituteMgr::AddData(const StoreRecord& record)
{
    TechnologyItem* const item = itemOf(record);
    if (!item)
        return;
    // The item was created with private id 0. ResearchTechnology compares whole ids, so the real
    // one has to be taken from the record first.
    item->SetPrivateID(record->objectid().privateid());
    // This pointer shows the technology part but shares ownership of the whole record, which
    // therefore lives as long as the item holds its countdown.
    item->update({record, record->mutable_technologydata()});
}

void ResearchInstituteMgr::UpdateData(const StoreRecord& record)
{
    TechnologyItem* const item = itemOf(record);
    if (!item)
        return;
    // Must be compared before update overwrites the state. Going from idle to researching plays
    // RESEARCH, leaving research plays TimeOver, and a record that keeps the state is silent.
    const bool isBegun = record->technologydata().state() == TechnologyState::Researching;
    if (item->isResearching() != isBegun)
        screens().playSound(isBegun ? Sound::RESEARCH : Sound::TimeOver);
    item->update({record, record->mutable_technologydata()});
    // Sent after the update, so that listeners who ask the item read its new values.
    dispatchModuleEvent({OperateType::CHANGE, toObjectId(record->objectid())});
}

// Finds the item by the time id it holds now. Items without a countdown carry id 0, so the id
// given must be that of a real queue.
void ResearchInstituteMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    for (const auto& [id, item] : technologylist_)
        if (item->timeInfo()->timeid() == timeInfo->timeid())
            item->SetTimeInfo(timeInfo);
}

void ResearchInstituteMgr::RemoveTimeQueue(std::int64_t timeID)
{
    for (const auto& [id, item] : technologylist_) {
        if (item->timeInfo()->timeid() != timeID)
            continue;
        // An empty countdown takes the old one's place, never null, since timeInfo() is
        // dereferenced without a check. Its remaining time of 0 makes SetTimeInfo announce REMOVE
        // with the old id. Level and state stay until a record of the store house changes them.
        const auto ended = std::make_shared<TimeInfo>();
        ended->set_queuecate(QueueType::TechProQue);
        item->SetTimeInfo(ended);
    }
}

std::vector<QueueJob> ResearchInstituteMgr::jobs() const
{
    std::vector<QueueJob> jobs;
    // A seal has a countdown too, but it is no work of the scholars, so it is left out.
    // TimeQueueMgr::removeQueue searches this list and therefore doesn't find seals either.
    for (const auto& [id, item] : technologylist_)
        if (isRunning(item->timeInfo()) && !item->isSealed())
            jobs.push_back({.timeInfo = item->timeInfo(), .object = item->id(), .level = item->lv(), .state = item->state()});
    return jobs;
}

void ResearchInstituteMgr::ResearchTechnology(ObjectId technology, ProductionMode researchWay)
{
    const TechnologyItem* const item = GetTechnologyByID(technology.ObjectID);
    if (!item || !item->isUnlocked())
        return engine::logWarning("technology {} can't be researched yet", technology.ObjectID);
    // The lookup went by ObjectID alone, so the whole id is compared here: if the item is {101,
    // 7}, a wish for {101, 9} is logged and not sent.
    if (item->id() != technology)
        return engine::logError("technology {} is {}, not {}", technology.ObjectID, item->PrivateID_, technology.PrivateID);
    tutorial::TechnologyPB wish;
    setObjectId(wish.mutable_technologyid(), technology);
    wish.set_researchway(researchWay);
    CmdPB::ask<tutorial::TechnologyPB>(CMD_TECHNOLOGY, CTS_RESEARCH_TECHNOLOGY, wish);  // the new state comes as a record of the store house
}

// Sends both ids as they are given, without the lookup that ResearchTechnology makes first.
void ResearchInstituteMgr::SendSealTechnologyRelieve(ObjectId technology, std::int64_t timeID)
{
    tutorial::TechnologyPB wish;
    setObjectId(wish.mutable_technologyid(), technology);
    wish.mutable_timeinfo()->set_timeid(timeID);
    CmdPB::ask<tutorial::TechnologyPB>(CMD_TECHNOLOGY, CTS_RECOVER_TECHNOLOGY, wish);
}

ResearchInstituteMgr& researchInstituteMgr()
{
    return gModuleMgr.sharedMgr<ResearchInstituteMgr>();
}
