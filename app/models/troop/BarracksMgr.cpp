/*
 * Holds one TroopItem for each kind in the troop table, with its lock, level and counts by state,
 * and answers from them how many are idle, what they eat and what can be opened or raised. Records
 * of the store house open kinds and set levels, while a city's message replaces the counts;
 * listeners hear of both by TroopEvent. Updates find a kind only if Refresh has entered it, which
 * is why the constructor calls Refresh before it registers for messages. New counts and gained
 * pieces also start the search for the next offer, whose progress lives in offers_ and listIndex_.
 */
#include "app/models/troop/BarracksMgr.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/bag/OwnGoods.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "proto/BuildPB.pb.h"
#include "proto/TroopPB.pb.h"

#include <algorithm>
#include <set>

namespace {

// Nothing below names these constants: they exist for what their constructors are handed. The
// lambdas fetch the manager when they run, so it needn't exist while statics are being built.
const ItemCenter::Receives<BarracksMgr> receives{
    {objectCateID::ARMY, objectCateID::TRAP_ARMY}, &BarracksMgr::AddData, &BarracksMgr::UpdateTroopLevel};
const OwnGoods troopsAtHome({objectCateID::ARMY, objectCateID::TRAP_ARMY}, [](ObjectId troop) {
    return static_cast<double>(barracksMgr().GetIdleTroopCount(troop.ObjectID));
});
const CityItem::Part troopsOfCity{[](const tutorial::CityDataPB& city) { barracksMgr().UpdateData(city); }};
const CityItem::UpKeep rations{[] { return barracksMgr().GetTroopUpKeep(); }};
const DataLoadMgr::FirstData<BarracksMgr> firstData{"BarracksMgr", &BarracksMgr::Init};
const TimeQueueMgr::Owns<BarracksMgr> owns{{QueueType::ArmyProQue, QueueType::TrapProQue, QueueType::CureProQue}};

// The kind is captured by value, as the function is kept long after this call has returned.
std::function<std::vector<QueueJob>()> jobsOf(QueueType kind)
{
    return [kind] { return barracksMgr().jobs(kind); };
}
const QueueJobs training{QueueType::ArmyProQue, jobsOf(QueueType::ArmyProQue)};
const QueueJobs building{QueueType::TrapProQue, jobsOf(QueueType::TrapProQue)};
const QueueJobs healing{QueueType::CureProQue, jobsOf(QueueType::CureProQue)};

// A static inside the function is built on first use. Guests objects in other .cpp files may be
// constructed before this file's own statics, and their push_back still finds a vector.
std::vector<std::function<double()>>& guests()
{
    static std::vector<std::function<double()>> all;
    return all;
}

int cateOf(int troop)
{
    return ItemLibClassify::GetCateIDOID(troop);
}

// Injured soldiers and those being healed don't count as fit, so armies() leaves them out and they
// add nothing to the upkeep.
bool isFit(int state)
{
    return state != TroopState::Troop_Injured && state != TroopState::Troop_Cure;
}

CityItem* currentCity()
{
    return cityMgr().GetCurrentCityItem();
}

} // namespace

// There is no way to sign off: what is registered here is called on each GetTroopUpKeep until the
// program ends, so whatever it captures has to live that long.
BarracksMgr::Guests::Guests(std::function<double()> upKeep)
{
    guests().push_back(std::move(upKeep));
}

// A state without an entry counts as 0, which is why UpdateData can simply clear the map.
std::int64_t TroopItem::count(TroopState state) const
{
    return engine::lookUp(stateCount_, state, 0);
}

int TroopItem::GetTroopPopul() const
{
    return TroopLT::GetTroopPopul(ObjectID_, troopLevel_);
}

BarracksMgr::BarracksMgr(Svrconn& svrconn)
{
    Refresh();
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_TROOP_MODULE, answerOf(CTS_TROOP_PRODUCT_DATA), this, &BarracksMgr::updateOrders},
        {CMD_TROOP_MODULE, answerOf(CTS_REQUEST_CURE_TROOP_LIST), this, &BarracksMgr::updateWounded},
        {CMD_TROOP_MODULE, STC_TROOP_PRODUCT_FINISH, this, &BarracksMgr::finishProduct},
        {CMD_TROOP_MODULE, STC_CURE_TROOP_FINISH, this, &BarracksMgr::finishCure},
        {CMD_TROOP_MODULE, STC_UPDATE_TROOP_CENTER, this, &BarracksMgr::updateTroopCenter},
    });
    // Pieces are what a kind may cost, so gaining some can make an offer affordable. The listener
    // is held in pieces_ because the callback captures this.
    pieces_ = itemCenter().PIECES_GAINED.connect([this](ObjectId, int cate) {
        if (cate == objectCateID::ARMY_PIECE || cate == objectCateID::TROOP_TOTEM_PIECE)
            refreshUnclockAndUpdate();
    });
    // They stand among the goods. Their own news come after this answer.
    callbacks_.push_back(gViewEvent.addEventListener<event_login_troop_joins>([this](const auto& event) {
        // The kind is told as a gain only while it is still locked here; one that is already open
        // would be no news.
        if (!CheckTroopLock(event.troop))
            itemCenter().tellGains({{event.troop, 0}}, SystemCate::QuestSys);
    }));
}

// Back to the state before any answer: each kind locked, at level 1, without counts. Clearing
// initstates_ and setting isinit_ lets the notice of completion go out once more, and emptying
// offers_ lets kinds be offered that had been told before.
void BarracksMgr::Refresh()
{
    trooplist_.clear();
    for (const int troop : TroopLT::TroopIDList())
        trooplist_.emplace(troop, troop);
    queues_.clear();
    isinit_ = true;
    initstates_ = {};
    offers_.clear();
    listIndex_.reset();
}

// Both answers are needed: each sets its own flag in InitCompleteNotice, and the notice waits for
// the second, whichever that is.
void BarracksMgr::Init()
{
    ReqTroopProductInfo();
    ReqTroopCureList();
}

// Part 0 is the orders, part 1 the wounded. isinit_ falls with the first notice, so lists that are
// asked for again later don't send another until Refresh.
void BarracksMgr::InitCompleteNotice(std::size_t part)
{
    initstates_[part] = true;
    if (isinit_ && initstates_[0] && initstates_[1]) {
        isinit_ = false;
        gViewEvent.dispatchEvent(event_initnotice{"BarracksMgr"});
    }
}

// The pointer leads into trooplist_ and is void after the next Refresh, which clears the map.
const TroopItem* BarracksMgr::GetTroopItem(int troop) const
{
    return engine::lookUp(trooplist_, troop);
}

std::vector<const TroopItem*> BarracksMgr::GetTroopsList(int cate) const
{
    std::vector<const TroopItem*> items;
    for (const auto& [troop, item] : trooplist_)
        if (cateOf(troop) == cate)
            items.push_back(&item);
    return items;
}

bool BarracksMgr::CheckTroopLock(int troop) const
{
    const TroopItem* const item = GetTroopItem(troop);
    return item && item->UnLock_;
}

// Gives 1 for a locked or unknown kind as well. Where locked has to differ from level 1,
// troopLevel() gives 0 instead.
int BarracksMgr::getTroopLv(int troop) const
{
    const TroopItem* const item = GetTroopItem(troop);
    return item ? item->troopLevel_ : 1;
}

// The lock is checked first because it also rules out an unknown kind, for which GetTroopItem has
// nothing to dereference.
std::int64_t BarracksMgr::GetIdleTroopCount(int troop) const
{
    return CheckTroopLock(troop) ? GetTroopItem(troop)->count(TroopState::Troop_Idle) : 0;
}

std::int64_t BarracksMgr::GetIdleTroopTotalCount(int cate) const
{
    std::int64_t sum = 0;
    for (const TroopItem* item : GetTroopsList(cate))
        sum += GetIdleTroopCount(item->ObjectID_);
    return sum;
}

// Counts places, not heads: 10 idle ones that take 2 places each and 5 that take 3 make 10 * 2 + 5
// * 3 = 35.
std::int64_t BarracksMgr::GetIdleTroopPopulCount(int cate) const
{
    std::int64_t sum = 0;
    for (const TroopItem* item : GetTroopsList(cate))
        sum += GetIdleTroopCount(item->ObjectID_) * item->GetTroopPopul();
    return sum;
}

// One entry per army, in the city's order, even if nobody in it is fit; then the entry is empty. A
// kind that stands in several groups of an army is added up.
std::vector<Soldiers> BarracksMgr::armies() const
{
    std::vector<Soldiers> armies;
    if (const CityItem* const city = currentCity())
        for (const auto& army : city->GetArmyList()) {
            Soldiers& soldiers = armies.emplace_back();
            for (const auto& group : army.troopdata())
                if (isFit(group.state()))
                    for (const auto& troop : group.troopdata())
                        soldiers[troop.troopid()] += troop.count();
        }
    return armies;
}

// Those at home eat whether idle or protected, then come the fit ones outside and the guests. The
// reduction is applied once, to the whole sum, so guests profit from it too.
double BarracksMgr::GetTroopUpKeep() const
{
    double food =
        BarracksLogic::upKeepOf(*this, troopsIn(TroopState::Troop_Idle)) + BarracksLogic::upKeepOf(*this, troopsIn(TroopState::Troop_Protect));
    for (const Soldiers& army : armies())
        food += BarracksLogic::upKeepOf(*this, army);
    for (const auto& guest : guests())
        food += guest();
    return BarracksLogic::reducedUpKeep(food, GetReduceUpKeepPercentage());
}

double BarracksMgr::GetReduceUpKeepPercentage() const
{
    const CityItem* const city = currentCity();
    return city ? city->additionPercentage(PropertyAdditionID::ReduceUpKeep) : 0;
}

// Kinds with a count of 0 are left out, so an empty result means that nobody is in that state.
Soldiers BarracksMgr::troopsIn(TroopState state) const
{
    Soldiers soldiers;
    for (const auto& [troop, item] : trooplist_)
        if (const std::int64_t count = item.count(state); count > 0)
            soldiers[troop] = count;
    return soldiers;
}

// The map is sorted by time id, so with several orders of a kind this is the one with the lowest
// id, not necessarily the one that ends first. Without any, an empty order is returned.
TroopOrder BarracksMgr::order(QueueType kind) const
{
    const auto queues = queues_.find(kind);
    if (queues == queues_.end() || queues->second.empty())
        return {};
    const QueueRecord& record = queues->second.begin()->second;
    return {record.troop, record.timeInfo->remaining()};
}

TroopItem* BarracksMgr::itemOf(const StoreRecord& record)
{
    const int troop = record->objectid().objectid();
    const auto found = trooplist_.find(troop);
    if (found != trooplist_.end())
        return &found->second;
    engine::logWarning("there is no troop {}", troop);
    return nullptr;
}

// A level of 0, which is also what protobuf reads from an unset field, is raised to 1, the lowest
// an open kind can have here.
void BarracksMgr::AddData(const StoreRecord& record)
{
    if (TroopItem* const item = itemOf(record)) {
        item->UnLock_ = true;
        item->troopLevel_ = std::max(1, record->troopdata().lv());
        dispatchModuleEvent({OperateType::CHANGE, item->ObjectID_});
    }
}

// Differs from AddData in the event's last field: listeners can tell a raised level from a kind
// that has just come.
void BarracksMgr::UpdateTroopLevel(const StoreRecord& record)
{
    if (TroopItem* const item = itemOf(record)) {
        item->UnLock_ = true;
        item->troopLevel_ = std::max(1, record->troopdata().lv());
        dispatchModuleEvent({OperateType::CHANGE, item->ObjectID_, true});
    }
}

// The city takes the push before UpdateData runs, because the search for offers and the armies'
// upkeep read the city. The output is refreshed last, when the new counts are in place. A push for
// an unknown city is dropped.
void BarracksMgr::updateTroopCenter(const tutorial::CityDataPB& push)
{
    if (CityItem* const city = cityMgr().GetCityItemByCityID(toObjectId(push.cityid()))) {
        city->setTroops(push);
        UpdateData(push);
        city->refreshOutput();
    }
}

void BarracksMgr::UpdateData(const tutorial::CityDataPB& city)
{
    // The message names what is there, not what is gone. Without clearing, a kind that no longer
    // appears in it would keep its old count.
    for (auto& [troop, item] : trooplist_)
        item.stateCount_.clear();
    for (const auto& group : city.troopdata())
        for (const auto& entry : group.troopdata()) {
            const auto found = trooplist_.find(entry.troopid());
            if (found == trooplist_.end())
                continue;
            found->second.UnLock_ = true;
            found->second.troopLevel_ = std::max(1, entry.lv());
            found->second.stateCount_[static_cast<TroopState>(group.state())] = entry.count();
        }
    // Told in a second pass, so that a listener who asks about another kind already finds its new
    // count.
    for (const auto& [troop, item] : trooplist_)
        dispatchModuleEvent({OperateType::CHANGE, troop});
    refreshUnclockAndUpdate();
    gViewEvent.dispatchEvent(event_march_troop_change{});
}

// Traps are looked up in the city's list of traps, soldiers in the rows of its barracks. Without a
// current city nothing is on offer.
bool BarracksMgr::isOnOffer(int troop) const
{
    const CityItem* const city = currentCity();
    if (!city)
        return false;
    if (cateOf(troop) == objectCateID::TRAP_ARMY)
        return std::ranges::count(BarracksLogic::GetTrapTroopList(*city, *this), troop) > 0;
    const auto rows = BuildingLogic::GetBarrackDataByOid(*city, BarracksLogic::GetTroopsListWithRace(), Build_Cate::Build_Barrack, [this](int kind) {
        return CheckTroopLock(kind);
    });
    return std::ranges::any_of(rows, [troop](const TroopTypeRow* row) { return row->ID == troop; });
}

void BarracksMgr::findOffers()
{
    // Offers not yet told are dropped and tested again, as the goods may have been spent since.
    // Told ones stay, and the search below skips their kinds until Refresh.
    std::erase_if(offers_, [](const TroopOffer& offer) { return !offer.state; });
    for (const auto& [troop, item] : trooplist_) {
        if (std::ranges::find(offers_, troop, &TroopOffer::troopid) != offers_.end())
            continue;
        // An open kind at level 3 is tested for level 4, a locked one for level 1. Beyond the top
        // level there is no condition, and the kind is passed over.
        const int next = item.UnLock_ ? item.troopLevel_ + 1 : 1;
        const PairList* const cond = next <= TroopLT::GetTroopTopLevel(troop).value_or(0) ? TroopLT::GetUnlockCond(troop, next) : nullptr;
        if (!cond || cond->empty())
            continue;
        const Pair& price = cond->front();
        // A locked kind is offered only if its price is in army pieces; an open one may cost
        // anything. Just the first pair of the condition is looked at.
        const bool isGathered = item.UnLock_ || cateOf(price.key) == objectCateID::ARMY_PIECE;
        if (isGathered && static_cast<double>(playerMgr().GetGoodsCount({price.key, 0})) >= price.value && isOnOffer(troop))
            offers_.push_back({troop, cateOf(troop), !item.UnLock_});
    }
    // true sorts before false, so kinds to be opened come ahead of those to be raised. Being
    // stable, the sort keeps the order within each group.
    std::ranges::stable_sort(offers_, std::greater{}, &TroopOffer::isUnlock);
}

// Several kinds may ask for the same banners: what was taken for one is no longer there for the next.
void BarracksMgr::refreshUnclockAndUpdate(LastNews last)
{
    // listIndex_ is a position in offers_ as it was left last time. The mark has to be set before
    // findOffers erases and sorts, or it would hit another offer.
    if (last == LastNews::Told && listIndex_ && *listIndex_ < offers_.size())
        offers_[*listIndex_].state = true;
    listIndex_.reset();
    findOffers();
    const auto next = std::ranges::find(offers_, false, &TroopOffer::state);
    // An event without a kind goes out too, so that listeners learn that there is nothing left to
    // offer.
    if (next == offers_.end())
        return gViewEvent.dispatchEvent(event_open_troop_unlock_and_update{});
    listIndex_ = next - offers_.begin();
    gViewEvent.dispatchEvent(event_open_troop_unlock_and_update{next->troopid, next->cateid, next->isUnlock});
}

BarracksMgr& barracksMgr()
{
    return gModuleMgr.sharedMgr<BarracksMgr>();
}
