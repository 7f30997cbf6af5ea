/*
 * Keeps one city as the server last told it and works out what changes between messages.
 * UpdateData takes a whole record and gives the buildings and the prison pointers into it;
 * UpdateBuildinds, SetResources and SetPrisonData bring later changes. Stocks aren't counted up
 * every second: each holds an amount, a rate and the moment they were set, so refreshOutput has to
 * run after anything that alters the rate. The rules in BuildingLogic read this object as a
 * CityView.
 */
#include "app/models/city/CityItem.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/StateDefine.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/city/GivenGoods.h"
#include "app/logic/city/ResourceGrowth.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMonsterMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/LookUp.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <array>

namespace {

using namespace Build_Cate;

// The kinds that ofKind treats as one. A kind missing here would be found only when asked for by
// its own number.
constexpr std::array barracks{Build_Barrack, Build_Orca_Barrack, Build_Fairy_Barrack, Build_Academy_Barrack, Build_Dwarf_Barrack, Build_UD_Barrack};

bool isBarracks(int kind)
{
    return std::ranges::find(barracks, kind) != barracks.end();
}

std::shared_ptr<tutorial::BuildingDataPB> entryOf(const std::shared_ptr<tutorial::CityDataPB>& record, int index)
{
    // Leads to one entry but owns the whole record, so the record lives as long as any building
    // keeps its entry.
    return {record, record->mutable_buildinglist(index)};
}

}

double CityItem::Stock::now() const
{
    // Worked out afresh from the last base at each call; nothing is written back.
    const std::chrono::duration<double> time = engine::scheduler().now() - since;
    return grownAmount(amount, perHour, capacity, time.count());
}

void CityItem::UpdateData(const std::shared_ptr<tutorial::CityDataPB>& record)
{
    // The buildings have to be in place before SetResources, because that ends in refreshOutput,
    // which derives rates and capacities from this city. mapBlock_ is a copy, so tick counts down
    // there and leaves the record alone.
    record_ = record;
    mapBlock_ = record->mapblock();
    positions_ = record->cityposition();
    for (const auto& post : positions_.positionlist()) {
        std::vector<ObjectId>& heroes = heroPosts_[post.position()];
        // The list may still hold heroes from an earlier record or from SetHeroPosition, who would
        // otherwise stand in it twice.
        heroes.clear();
        for (const auto& hero : post.heroid())
            heroes.push_back(toObjectId(hero));
    }
    SetPrisonData({record, record->mutable_prisondata()});
    SetBuildingList(record);
    SetResources(record->cityresource());
}

void CityItem::setTroops(const tutorial::CityDataPB& push)
{
    *record_->mutable_troopdata() = push.troopdata();
    *record_->mutable_armylist() = push.armylist();
}

void CityItem::SetBuildingList(const std::shared_ptr<tutorial::CityDataPB>& record)
{
    // Destroys the old items, so pointers got earlier from GetBuilding, onTag or all must not be
    // used after this.
    buildings_.clear();
    for (int i = 0; i < record->buildinglist_size(); ++i)
        addBuilding(entryOf(record, i));
}

// Its countdown is announced at once, and then it must be found here.
void CityItem::addBuilding(const std::shared_ptr<tutorial::BuildingDataPB>& record)
{
    const ObjectId id = toObjectId(record->buildingid());
    // A reference into a std::map stays valid when other entries come or go. An id that is already
    // known gets a new item, and pointers to the old one end.
    auto& building = buildings_[id];
    building = std::make_unique<BuildingItem>(id);
    building->update(record);
}

void CityItem::UpdateBuildinds(const std::shared_ptr<tutorial::CityDataPB>& push)
{
    // An added building replaces one with the same id; removing or changing an unknown one does
    // nothing. The output is refreshed once, after the last entry.
    for (int i = 0; i < push->buildinglist_size(); ++i) {
        const auto entry = entryOf(push, i);
        const ObjectId id = toObjectId(entry->buildingid());
        const auto known = buildings_.find(id);
        switch (toOperateType(entry->operation())) {
        case OperateType::ADD: addBuilding(entry); break;
        case OperateType::REMOVE:
            if (known != buildings_.end()) {
                // Must come before the erase, which destroys the item.
                known->second->end();
                buildings_.erase(known);
            }
            break;
        default:
            if (known != buildings_.end())
                known->second->update(entry);
        }
    }
    refreshOutput();
}

void CityItem::UpdateBuildQueue(const TimeInfoPtr& timeInfo)
{
    // The building is found by the id of its countdown, since the message names none. The
    // countdown of the slowed state isn't compared.
    for (const auto& [id, building] : buildings_)
        if (building->timeInfo()->timeid() == timeInfo->timeid())
            building->SetTimeInfo(timeInfo);
}

void CityItem::SetResources(const tutorial::CityResourcePB& resources)
{
    // Both lists may be partial: a resource that isn't named keeps its old value.
    for (const auto& pair : resources.givenlist())
        given_[static_cast<int>(pair.key())] = pair.value();
    for (const auto& pair : resources.resourcelist()) {
        Stock& stock = stocks_[static_cast<int>(pair.key())];
        stock.amount = static_cast<double>(pair.value());
        // Amount and moment belong together. With a new amount and the old moment, now() would add
        // the growth since then a second time.
        stock.since = engine::scheduler().now();
    }
    refreshOutput();
    // A loop of its own, so that a listener to the first resource already finds the others up to
    // date.
    for (const auto& pair : resources.resourcelist())
        playerMgr().dispatchIDEvent({static_cast<int>(pair.key()), 0});
}

std::int64_t CityItem::keptGoods(int resource) const
{
    // Goods count as kept only while GivenGoods forbids them to leave. With 500 given, the answer
    // is 500 until then and 0 afterwards; a resource never given yields 0.
    const auto given = given_.find(resource);
    const bool mayLeave = GivenGoods::mayLeave(GetCityLevel(), record_->youth().remaining() > 0);
    return mayLeave || given == given_.end() ? 0 : given->second;
}

void CityItem::refreshOutput()
{
    for (auto& [resource, stock] : stocks_) {
        const auto info = BuildingLogic::GetResourceInfo(*this, resource);
        // Only food is eaten, and the rate may fall below zero: an output of 1000 with an upkeep
        // of 1200 gives -200 an hour.
        const double eaten = resource == objectCateID::FOOD ? troopUpKeep() : 0;
        const double perHour = static_cast<double>(info.TotalOutPut) - eaten;
        const auto capacity = static_cast<double>(info.TotalCapacity);
        // Before a new rate applies, the amount reached under the old one becomes the new base.
        // stock.now() still reads the old fields here, as the new Stock is built before it is
        // assigned. Changing perHour alone would apply the new rate to time already past.
        if (perHour != stock.perHour || capacity != stock.capacity)
            stock = {stock.now(), perHour, capacity, engine::scheduler().now()};
    }
}

void CityItem::tick()
{
    // Both countdowns stop at 0: from 1 they go to 0 and stay there. Stocks need no step here,
    // only an event for those that grow or shrink, so that views ask for the amount again.
    mapBlock_.set_fireremaintime(std::max<std::int64_t>(0, mapBlock_.fireremaintime() - 1));
    mapBlock_.set_reinforceremaintime(std::max<std::int64_t>(0, mapBlock_.reinforceremaintime() - 1));
    for (const auto& [resource, stock] : stocks_)
        if (stock.perHour != 0)
            playerMgr().dispatchIDEvent({resource, 0});
}

double CityItem::resourceAmount(int resource) const
{
    const Stock* const stock = engine::lookUp(stocks_, resource);
    return stock ? stock->now() : 0;
}

std::vector<const BuildingItem*> CityItem::all() const
{
    std::vector<const BuildingItem*> found;
    for (const auto& [id, building] : buildings_)
        found.push_back(building.get());
    return found;
}

const BuildingItem* CityItem::GetBuilding(ObjectId building) const
{
    const auto found = buildings_.find(building);
    return found == buildings_.end() ? nullptr : found->second.get();
}

const BuildingItem* CityItem::onTag(int tag) const
{
    const auto found = std::ranges::find_if(buildings_, [&](const auto& entry) { return entry.second->tag() == tag; });
    return found == buildings_.end() ? nullptr : found->second.get();
}

// The ObjectID of a building is its kind. Asking for any barracks finds those of all peoples,
// while GetBuildingLevel and GetBuildingNum compare the kind exactly.
std::vector<const BuildingItem*> CityItem::ofKind(int kind) const
{
    std::vector<const BuildingItem*> found;
    for (const auto& [id, building] : buildings_)
        if (id.ObjectID == kind || (isBarracks(kind) && isBarracks(id.ObjectID)))
            found.push_back(building.get());
    return found;
}

bool CityItem::IsBuildingExist(int kind) const
{
    return BuildingLogic::GetOpenLevel(*this, kind) > 0;
}

BuildingView CityItem::GetBuildingLevel(int kind) const
{
    BuildingView highest;
    // The first match is taken even at level 0, and later ones only if they are higher. Of levels
    // 3, 5 and 5 the first 5 wins.
    for (const auto& [id, building] : buildings_)
        if (id.ObjectID == kind && (!highest.id || building->lv() > highest.lv))
            highest = building->view();
    return highest;
}

int CityItem::GetBuildingNum(int kind) const
{
    return static_cast<int>(std::ranges::count_if(buildings_, [&](const auto& entry) { return entry.first.ObjectID == kind; }));
}

const BuildingItem* CityItem::GetBuildingLessThanLv(int kind, int lv) const
{
    const BuildingItem* highest = nullptr;
    // Level 0 doesn't count, and the limit itself is excluded: of levels 4, 7 and 10 a limit of 10
    // finds 7. Without a match the result is null.
    for (const BuildingItem* const building : ofKind(kind))
        if (building->lv() > 0 && building->lv() < lv && (!highest || building->lv() > highest->lv()))
            highest = building;
    return highest;
}

CityItem::ToOpen CityItem::GetBuildingLevelWithoutRebuilding(int kind, bool alsoParalysed) const
{
    ToOpen toOpen;
    // The first building that isn't being rebuilt ends the search, even after a rebuilding one was
    // seen. A rebuilding one is only the fallback, the last of them if there are several. When
    // paralysed ones are unwanted and nothing else stands, level 0 comes back.
    for (const BuildingItem* building : ofKind(kind)) {
        if (building->blockState() == BlockState::Rebuilding)
            toOpen = {building->lv(), building->id(), true};
        else if (alsoParalysed || !building->isParalysed())
            return {building->lv(), building->id(), false};
    }
    return toOpen;
}

template <class Counts>
int CityItem::marchSize(int kind, Counts counts) const
{
    int sum = 0;
    for (const BuildingItem* building : ofKind(kind))
        if (building->lv() > 0 && counts(*building))
            sum += BuildLT::GetMarchSize(kind, building->lv());
    return sum;
}

int CityItem::GetMarchSize(int kind) const
{
    return marchSize(kind, [](const BuildingItem& building) { return !building.isParalysed(); });
}

int CityItem::GetMarchSizeWithoutParalysis(int kind) const
{
    return marchSize(kind, [](const BuildingItem&) { return true; });
}

int CityItem::GetMarchSizeSingle(ObjectId id) const
{
    const BuildingItem* const building = GetBuilding(id);
    return building ? BuildLT::GetMarchSize(id.ObjectID, building->lv()) : 0;
}

double CityItem::GetPercentage(int addid) const
{
    double sum = 0;
    // A building without a row of benefits at its level adds nothing.
    for (const auto& [id, building] : buildings_)
        if (const PairList* benefits = BuildLT::GetBenefits(id.ObjectID, building->lv()))
            sum += benefits->value(addid);
    return sum;
}

double CityItem::GetPercentageNew(int addid) const
{
    double sum = 0;
    for (const auto& [id, building] : buildings_)
        sum += BuildingLogic::GetBenefit(building->view(), addid);
    return sum;
}

std::vector<tutorial::ArmyTroopPB> CityItem::idleTroops() const
{
    std::vector<tutorial::ArmyTroopPB> idle;
    for (const auto& group : record_->troopdata())
        if (group.state() == TroopState::Troop_Idle)
            idle.insert(idle.end(), group.troopdata().begin(), group.troopdata().end());
    return idle;
}

int CityItem::GetHieronSate() const
{
    // Without an altar the state is the normal one; with several, the first in the order of ids
    // decides.
    const auto altars = ofKind(Build_Altar);
    return altars.empty() ? BlockState::Normal_State : altars.front()->blockState();
}

std::vector<ObjectId> CityItem::GetHeroListByPosition(int post) const
{
    return engine::lookUp(heroPosts_, post, {});
}

std::vector<ObjectId> CityItem::GetHeroList() const
{
    std::vector<ObjectId> heroes;
    for (const auto& [post, onPost] : heroPosts_)
        heroes.insert(heroes.end(), onPost.begin(), onPost.end());
    return heroes;
}

void CityItem::SetHeroPosition(ObjectId hero, int post)
{
    // He leaves his old post first, so a hero never holds two, and setting the same post again
    // doesn't double him.
    for (auto& [other, heroes] : heroPosts_)
        std::erase(heroes, hero);
    heroPosts_[post].push_back(hero);
}

void CityItem::SetPrisonData(const std::shared_ptr<tutorial::PrisonDataPB>& prison)
{
    // The old timers go before the record they count in is replaced.
    prisonTimers_.clear();
    prison_ = prison;
    const auto count = [&](TimeInfo* timeInfo) {
        // Held by pointer, so a timer keeps its address when the vector grows.
        prisonTimers_.push_back(std::make_unique<TimerItem>());
        prisonTimers_.back()->start(TimeInfoPtr{prison_, timeInfo});
    };
    // One countdown for the prison and two for each prisoner: three prisoners make seven timers.
    // The mutable calls create a time that the record lacks.
    count(prison_->mutable_timeinfo());
    for (auto& prisoner : *prison_->mutable_prisondata()) {
        count(prisoner.mutable_executedtime());
        count(prisoner.mutable_releasetime());
    }
    gViewEvent.dispatchEvent(enven_refresh_execute_time{});
}

const std::vector<BuildingView>& CityItem::buildings() const
{
    // In their places, since whoever goes through them may ask for something that does the same.
    views_.resize(buildings_.size());
    // The result is a reference to views_, which the next call fills again, so whoever needs a
    // lasting picture has to copy it. While the number of buildings stays the same, resize moves
    // nothing and an outer loop keeps valid iterators.
    std::ranges::transform(buildings_, views_.begin(), [](const auto& entry) { return entry.second->view(); });
    return views_;
}

double CityItem::storedIn(ObjectId building, int resource) const
{
    const BuildingItem* const found = GetBuilding(building);
    return found ? found->GetResource(resource) : 0;
}

double CityItem::ownedCount(ObjectId object) const
{
    return static_cast<double>(playerMgr().GetGoodsCount(object));
}

double CityItem::additionPercentage(int addid) const
{
    // The heroes on the Aediles post are passed along, so a change through SetHeroPosition counts
    // from the next call.
    return buffMgr().GetAdditionPercentage(addid, GetHeroListByPosition(City_Position::Aediles));
}

bool CityItem::hasBuff(int addid) const
{
    return buffMgr().GetBuff(addid) != nullptr;
}

double CityItem::troopUpKeep() const
{
    double sum = 0;
    // The registered functions get no city, so the sum isn't narrowed to this one. With none
    // registered it is 0.
    for (const UpKeep* eaters : UpKeep::all())
        sum += eaters->perHour();
    return sum;
}

bool CityItem::isZonePassed(int zone) const
{
    return std::ranges::any_of(WonZones::all(), [zone](const WonZones* zones) { return zones->isWon(zone); });
}

bool CityItem::isMonsterBeaten(int monster) const
{
    return cityMonsterMgr().isWinByMonsterID(monster);
}
