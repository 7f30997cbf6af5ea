/*
 * Carries out orders to create, upgrade, rebuild and demolish buildings, and handles damage and
 * its mending. An order is checked and, where it has a price, paid; then it is done at once or
 * begun as a due whose number is kept in the building's row. When the due ends, workDone tells
 * from the row's state which work it was. Both ways meet in rise, changeKind and remove, which
 * write the database, push the change and settle rewards or power. Paralysis shares the job field
 * with this work, while slowness has a field of its own.
 */
#include "host/city/Construction.h"

#include "app/config/Certain.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/city/Demolition.h"
#include "host/chat/Voices.h"
#include "app/logic/city/FixedPlaces.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/vip/Vip.h"

#include <algorithm>
#include <cmath>

namespace {

using tutorial::BuildingDataPB;

BuildingDataPB answerTo(const BuildingDataPB& wish)
{
    BuildingDataPB answer;
    *answer.mutable_buildingid() = wish.buildingid();
    return answer;
}

// Job and target become 0 when they aren't given, so going to Normal_State also wipes the finished
// work. Whoever starts work has to pass its job, and rebuilding its target as well.
void setState(const Request& request, std::int64_t row, int state, std::int64_t job = 0, int target = 0)
{
    request.db().run("UPDATE building SET state = ?, job = ?, target = ? WHERE row = ?", state, job, target, row);
}

// The pushes of one change: a castle comes first, since its level-up window looks at the first entry.
class BuildingPush {
public:
    explicit BuildingPush(Request& request) : request_(request) { setObjectId(push_.mutable_cityid(), cityID); }

    void add(const BuildingDataPB& entry, const char* operation)
    {
        *push_.add_buildinglist() = entry;
        push_.mutable_buildinglist()->rbegin()->set_operation(operation);
    }
    // Describes the building as it stands in the database, so the change has to be written before
    // this is called.
    void add(std::int64_t row, const char* operation)
    {
        const HostCity city{request_};
        add(city.message(*city.findRow(row)), operation);
    }
    void send() { request_.push(CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, push_); }

private:
    Request& request_;
    tutorial::CityDataPB push_;
};

// Lifts a building by one level and ends its work. The reward is looked up with the old level
// while listeners hear the new one: from 4 to 5, the reward is asked for with 4 and the listeners
// get 5. A building created at once comes here with level 0 and the operation ADD.
void rise(Request& request, std::int64_t row, const char* operation = "CHANGE")
{
    const HostCity city{request};
    const Building before = *city.findRow(row);
    const int lv = before.lv + 1;
    setState(request, row, BlockState::Normal_State);
    request.db().run("UPDATE building SET lv = ? WHERE row = ?", lv, row);
    BuildingPush push{request};
    push.add(row, operation);
    push.send();
    Goods{request}.gain(BuildingLogic::GetBuildingUpgradeReward(before.id.ObjectID, before.lv));
    for (const BuildingRisen* listener : BuildingRisen::all())
        listener->tell(request, before.id, lv);
}

// Whoever gives a building to another people holds what the way back takes: nobody is stuck with it.
void keepWayBack(Request& request, const Building& building)
{
    const int kind = building.id.ObjectID;
    // Asks for the way from the target back to the present kind, so the arguments stand the other
    // way round than in rebuild. Only leaving a plain kind brings this gift.
    const PairList* const back = kind == plainKind(kind) ? BuildLT::GetReconstructionCond(kind, building.target, building.lv) : nullptr;
    if (!back)
        return;
    Goods goods{request};
    // Tops up what is missing and no more: if the way back takes 3 and the player owns 1, he gets
    // 2; if he owns 5, he gets none.
    for (const Pair& pair : *back)
        if (const double missing = pair.value - goods.ownedCount(pair.key); specialID::PropsID.contains(pair.key) && missing > 0)
            goods.change(pair.key, missing);
}

// Needs building.target, which comes from the row or is set by rebuild. One push holds both the
// old building as REMOVE, described from a copy without its job, and the new one as ADD, read from
// the updated row.
void changeKind(Request& request, const Building& building)
{
    if (building.id == BuildingLogic::GetClastInfo(HostCity{request}).id)
        voices::speak(request, {voices::Occasion::Castle});
    keepWayBack(request, building);
    // A villa starts at level 1 in its new kind, all others keep their level. For a villa of level
    // 7 the power below is therefore that of the target at 1 less that of the villa at 7.
    const int lv = building.id.ObjectID == Build_Cate::Build_Villa ? 1 : building.lv;
    BuildingPush push{request};
    Building old = building;
    old.job.reset();
    push.add(HostCity{request}.message(old), "REMOVE");
    request.db().run("UPDATE building SET kind = ?, lv = ? WHERE row = ?", building.target, lv, building.row);
    setState(request, building.row, BlockState::Normal_State);
    push.add(building.row, "ADD");
    push.send();
    Goods{request}.change(objectCateID::POWER, BuildLT::GetPower(building.target, lv) - BuildLT::GetPower(building.id.ObjectID, building.lv));
    for (const BuildingRisen* listener : BuildingRisen::all())
        listener->tell(request, {building.target, building.id.PrivateID}, lv);
}

// Takes the building's power off again, but refunds nothing; that is left to the caller.
void remove(Request& request, const Building& building)
{
    Building gone = building;
    gone.job.reset();
    gone.slow.reset();
    BuildingPush push{request};
    push.add(HostCity{request}.message(gone), "REMOVE");
    push.send();
    request.db().run("DELETE FROM building WHERE row = ?", building.row);
    Goods{request}.change(objectCateID::POWER, -BuildLT::GetPower(building.id.ObjectID, building.lv));
}

// The row may be gone when the due ends, and then nothing happens. States without a case of their
// own count as an upgrade, so a new sort of work needs a case here or the building would gain a
// level.
void workDone(Request& request, const Due& due)
{
    const HostCity city{request};
    const Building* building = city.findRow(due.subject);
    if (!building)
        return;
    switch (building->state) {
    case BlockState::Rebuilding: return changeKind(request, *building);
    case BlockState::Demolishing: return remove(request, *building);
    default: return rise(request, building->row);
    }
}

void workChanged(Request& request, const Due& due)
{
    city::tellBuilding(request, due.subject);
}

// Only construction gives something back: half of each payment for the next level, rounded down,
// so 25 returns as 12. A building of level 0 was still being put up, so it is removed instead of
// going back to Normal_State.
void workCancelled(Request& request, const Due& due)
{
    const HostCity city{request};
    const Building building = *city.findRow(due.subject);
    if (building.state == BlockState::UnderConstruction) {
        Goods goods{request};
        for (const Pair& pair : BuildingLogic::GetPayments(building.id.ObjectID, building.lv + 1))
            goods.change(pair.key, std::floor(pair.value / 2));
    }
    if (building.lv == 0)
        return remove(request, building);
    setState(request, building.row, BlockState::Normal_State);
    city::tellBuilding(request, building.row);
}

const DueKind work{QueueType::BuildingProQue, workDone, workChanged, workCancelled};

// What one order costs and how long it takes, once it is clear that it may be given at all.
struct Order {
    BuildingDataPB answer;
    // The mode as the client sent it. A number that payFor doesn't know is treated as ordinary
    // work in the queue.
    int mode;
};

// True when the work is done at once.
bool payFor(Request& request, const Order& order, const BuildingLogic::UpgradeCheck& check, const PairList& price)
{
    using enum ProductionMode;
    // Gold gets past lacking resources and a full queue, but not past PrepositionLack.
    // PM_FreeInstant gets past none of them; it saves only the time, and only if the whole work
    // fits into the free time.
    const bool withGold = order.mode == PM_Instant || order.mode == PM_Replace;
    if (check.state == OperateState::PrepositionLack)
        request.refuse(order.answer, ErrDefine::Err_Building_Lock);
    if (check.state == OperateState::ResourceLack && !withGold)
        request.refuse(order.answer, ErrDefine::Err_Resource);
    if (check.state == OperateState::QueueFull && !withGold)
        request.refuse(order.answer, ErrDefine::Err_Building_Queue_Is_Full);
    if (order.mode == PM_FreeInstant && check.RealTime > vip::freeBuildingTime(request))
        request.refuse(order.answer, ErrDefine::Err_Building_State);

    Goods goods{request};
    // InstantCraft may hold no price, and then gold can't finish the work. This is the last
    // refusal, so the goods below are taken only for orders that go through: if 500 are needed and
    // 300 are there, the 300 go.
    if (withGold && (!check.InstantCraft || !goods.pay(objectCateID::GOLD, static_cast<double>(*check.InstantCraft))))
        request.refuse(order.answer, ErrDefine::Err_Gold);
    // The gold has bought what is missing, so what is there is taken.
    for (const Pair& pair : price)
        goods.change(pair.key, -std::min(pair.value, goods.ownedCount(pair.key)));
    return withGold || order.mode == PM_FreeInstant || check.RealTime.count() == 0;
}

// The result points into city, so the caller has to keep that object as long as he uses the
// building. isFree is asked last because the two states before it have errors of their own.
const Building& checkedBuilding(Request& request, const HostCity& city, const Order& order)
{
    const Building* building = city.find(toObjectId(order.answer.buildingid()));
    if (!building)
        request.refuse(order.answer, ErrDefine::Err_Not_Found_Building);
    if (building->state == BlockState::BuildingLock)
        request.refuse(order.answer, ErrDefine::Err_Building_Lock);
    if (building->state == BlockState::Paralysis)
        request.refuse(order.answer, ErrDefine::Err_Building_Paralysis);
    if (!building->isFree())
        request.refuse(order.answer, ErrDefine::Err_Building_State);
    return *building;
}

void upgrade(Request& request, const BuildingDataPB& wish)
{
    const Order order{answerTo(wish), wish.productionmode()};
    const HostCity city{request};
    const Building& building = checkedBuilding(request, city, order);
    if (building.lv >= BuildLT::GetBuildingMaxLevel(building.id.ObjectID))
        request.refuse(order.answer, ErrDefine::Err_Building_State);

    const auto check = BuildingLogic::IsCanUpgradeBuilding(city, building.id);
    if (payFor(request, order, check, BuildingLogic::GetPayments(building.id.ObjectID, building.lv + 1))) {
        rise(request, building.row);
    } else {
        // The row keeps the number of the due and the due keeps the row as its subject, so each
        // can be found from the other.
        const auto job = due::begin(request, QueueType::BuildingProQue, check.RealTime, building.row);
        setState(request, building.row, BlockState::UnderConstruction, job);
        city::tellBuilding(request, building.row);
    }
    request.reply(order.answer);
}

bool isOpenPlace(const HostCity& city, int kind, int tag)
{
    // The kind decides the range of tags: 1001 to 1027 if GetOnlyOne gives at most 1, else 2001 to
    // 2018. Tag 2005 is refused for the first sort even when it is empty.
    const bool inner = BuildLT::GetOnlyOne(kind) <= 1;
    const bool known = inner ? (1001 <= tag && tag <= 1027) : (2001 <= tag && tag <= 2018);
    if (!known || CityPlaces::isFixed(tag) || city.onTag(tag))
        return false;
    // A tag can be listed under several monsters, and each of them has to be beaten before the
    // place opens.
    for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
        if (std::find(row.UnlockTagList.begin(), row.UnlockTagList.end(), tag) != row.UnlockTagList.end() && !city.isMonsterBeaten(monster))
            return false;
    return true;
}

// Those come by rebuilding alone, or a city could have a castle of each people.
bool isOfAnotherPeople(int kind)
{
    return kind >= Build_Cate::Build_Castle_Orc && kind < Build_Cate::Build_Farm;
}

void create(Request& request, const BuildingDataPB& wish)
{
    const Order order{answerTo(wish), wish.productionmode()};
    const HostCity city{request};
    const int kind = wish.buildingid().objectid();
    const int tag = wish.mapblock().posinfo().x();
    if (BuildLT::GetBuildingMaxLevel(kind) == 0 || isOfAnotherPeople(kind))
        request.refuse(order.answer, ErrDefine::Err_Not_Found_Building);
    if (!BuildingLogic::checkOnlyOne(city, kind))
        request.refuse(order.answer, ErrDefine::Err_Building_OnlyOne);
    if (!isOpenPlace(city, kind, tag))
        request.refuse(order.answer, ErrDefine::Err_Building_Tag_Engaged);
    if (BuildingLogic::IsMaxCount(city, kind))
        request.refuse(order.answer, ErrDefine::Err_Building_MaxCount);

    const auto check = BuildingLogic::IsCanUpgradeBuilding(city, {kind, 0});
    const bool atOnce = payFor(request, order, check, BuildingLogic::GetPayments(kind, 1));
    // Placed after payment and at level 0. Done at once, it rises to 1; otherwise it stays at 0
    // until the due ends, and by that 0 workCancelled knows to remove it.
    const auto row = city::place(request, kind, 0, tag);
    if (atOnce) {
        rise(request, row, "ADD");
    } else {
        setState(request, row, BlockState::UnderConstruction, due::begin(request, QueueType::BuildingProQue, check.RealTime, row));
        BuildingPush push{request};
        push.add(row, "ADD");
        push.send();
    }
    request.reply(order.answer);
}

void rebuild(Request& request, const BuildingDataPB& wish)
{
    const Order order{answerTo(wish), wish.productionmode()};
    const HostCity city{request};
    const Building& building = checkedBuilding(request, city, order);
    const int target = wish.rebuildtargetid();
    const PairList* cond = BuildLT::GetReconstructionCond(target, building.id.ObjectID, building.lv);
    if (!cond || building.lv == 0)
        request.refuse(order.answer, ErrDefine::Err_Building_State);

    const auto check = BuildingLogic::IsCanUpgradeBuilding(city, {target, 0}, building.id);
    // Only entries found in PropsID are charged; the others in the condition aren't taken here.
    PairList cards;
    for (const Pair& pair : *cond)
        if (specialID::PropsID.contains(pair.key))
            cards.set(pair.key, pair.value);
    const bool atOnce = payFor(request, order, check, cards);
    if (atOnce) {
        // No work was begun, so the row holds no target; a copy carries it to changeKind.
        Building changed = building;
        changed.target = target;
        changeKind(request, changed);
    } else {
        const auto job = due::begin(request, QueueType::BuildingProQue, check.RealTime, building.row);
        setState(request, building.row, BlockState::Rebuilding, job, target);
        city::tellBuilding(request, building.row);
    }
    request.reply(order.answer);
}

void demolish(Request& request, const BuildingDataPB& wish)
{
    const Order order{answerTo(wish), wish.productionmode()};
    const HostCity city{request};
    const Building& building = checkedBuilding(request, city, order);
    if (!BuildingLogic::mayBeDemolished(building.id.ObjectID))
        request.refuse(order.answer, ErrDefine::Err_Building_State);

    // Tearing down at once costs one DemolishProp and asks for no free queue. The slow way costs
    // nothing but time and a place in the queue.
    if (order.mode == ProductionMode::PM_Instant) {
        if (!Goods{request}.pay(GoodsID::DemolishProp, 1))
            request.refuse(order.answer, ErrDefine::Err_Not_Enough);
        remove(request, building);
    } else {
        if (BuildingLogic::checkQueue(city).state != OperateState::NotCond)
            request.refuse(order.answer, ErrDefine::Err_Building_Queue_Is_Full);
        const std::chrono::seconds time{BuildLT::GetDeconstructTime(building.id.ObjectID, building.lv)};
        const auto job = due::begin(request, QueueType::BuildingProQue, BuildingLogic::GetRealTime(city, time), building.row);
        setState(request, building.row, BlockState::Demolishing, job);
        city::tellBuilding(request, building.row);
    }
    request.reply(order.answer);
}

// Serves upgrade, rebuilding and demolition alike, since they share one kind of due. The kind is
// checked because a paralysis stands in job too. What counts is the time left: with 5 minutes
// free, an hour's work can be ended once 5 minutes remain.
void finishForFree(Request& request, const BuildingDataPB& wish)
{
    const BuildingDataPB answer = answerTo(wish);
    const HostCity city{request};
    const Building* building = city.find(toObjectId(wish.buildingid()));
    if (!building || !building->job || building->job->kind != QueueType::BuildingProQue)
        request.refuse(answer, ErrDefine::Err_Not_Found_TimeID);
    if (building->job->end - request.now > vip::freeBuildingTime(request))
        request.refuse(answer, ErrDefine::Err_Building_State);
    due::finish(request, *building->job);
    request.reply(answer);
}

// Paralysis lives in state and job, slowness in three other columns, so the end of slowness leaves
// running work alone.
void mend(Request& request, const Due& due)
{
    if (due.kind == QueueType::ParalysisProQue)
        setState(request, due.subject, BlockState::Normal_State);
    else
        request.db().run("UPDATE building SET beforeState = 0, deBuff = 0, slow = 0 WHERE row = ?", due.subject);
    city::tellBuilding(request, due.subject);
}
const DueKind paralysis{QueueType::ParalysisProQue, mend};
const DueKind slowness{QueueType::SlowProQue, mend};

// Ends damage early for its price, or for nothing if the tables give none. job can also hold
// ordinary work, so the kind has to match before the due is finished.
void payMending(Request& request, const BuildingDataPB& wish, bool isParalysis)
{
    const BuildingDataPB answer = answerTo(wish);
    const HostCity city{request};
    const Building* building = city.find(toObjectId(wish.buildingid()));
    if (!building)
        request.refuse(answer, ErrDefine::Err_Not_Found_Building);
    const auto& damage = isParalysis ? building->job : building->slow;
    if (!damage || damage->kind != (isParalysis ? QueueType::ParalysisProQue : QueueType::SlowProQue))
        request.refuse(answer, ErrDefine::Err_Not_Found_TimeID);
    const PairList* price = (isParalysis ? BuildLT::GetParalysiscount : BuildLT::GetSlowcount)(building->id.ObjectID, building->lv);
    if (price && !Goods{request}.pay(*price))
        request.refuse(answer, ErrDefine::Err_Resource);
    due::finish(request, *damage);
    request.reply(answer);
}

// Luck chooses among the whole buildings whose mending has a price.
ObjectId chooseWhole(const HostCity& city, const PairList* (*price)(int kind, int lv))
{
    // Three candidates give an index from 0 to 2. The empty list has to be caught first, or the
    // range would run from 0 to -1.
    std::vector<ObjectId> whole;
    for (const Building& building : city.all())
        if (const PairList* cost = price(building.id.ObjectID, building.lv);
            building.lv > 0 && building.isFree() && !building.slow && cost && !cost->empty())
            whole.push_back(building.id);
    return whole.empty() ? ObjectId{} : whole[static_cast<std::size_t>(chance::between(0, static_cast<int>(whole.size()) - 1))];
}

void endParalysis(Request& request, const BuildingDataPB& wish)
{
    payMending(request, wish, true);
}

void endSlow(Request& request, const BuildingDataPB& wish)
{
    payMending(request, wish, false);
}

void buildingData(Request& request, const BuildingDataPB& wish)
{
    request.reply(answerTo(wish));
}

const Feature construction{
    "",
    {{{CMD_CITY_MODULE, CTS_UPGRADE_BUILDING}, handle(upgrade)},
     {{CMD_CITY_MODULE, CTS_CREATE_BUILDING}, handle(create)},
     {{CMD_CITY_MODULE, CTS_REBUILDING}, handle(rebuild)},
     {{CMD_CITY_MODULE, CTS_DEMOLISH_BUILDING}, handle(demolish)},
     {{CMD_CITY_MODULE, CTS_BUING_SPEED_UP_BY_VIP}, handle(finishForFree)},
     {{CMD_CITY_MODULE, CTS_END_PARALYSIS}, handle(endParalysis)},
     {{CMD_CITY_MODULE, CTS_END_SLOW}, handle(endSlow)},
     {{CMD_CITY_MODULE, CTS_BUILDING_DATA}, handle(buildingData)}}};

} // namespace

namespace city {

// Kinds 2101 and 2201 both belong to family 2001: if that family holds the numbers 1 and 2, the
// next building of either kind gets 3. The SQL repeats the formula, so both have to change
// together. An aggregate SELECT without GROUP BY yields one line even when nothing matches, and
// ifnull then makes the first number 1.
std::int64_t place(const Request& request, int kind, int lv, int tag)
{
    // Kinds that can turn into each other share their numbering, so that a building keeps its number when it does.
    const int family = kind / 1000 * 1000 + kind % 100;
    return request.db()
        .value<std::int64_t>("INSERT INTO building (player, kind, private, lv, tag) "
                             "SELECT ?, ?, ifnull(max(private), 0) + 1, ?, ? FROM building "
                             "WHERE player = ? AND kind / 1000 * 1000 + kind % 100 = ? RETURNING row",
                             request.player, kind, lv, tag, request.player, family)
        .value();
}

// Writes over state and job, so the building should have no work running; ruinOne picks only free
// ones.
void ruin(Request& request, ObjectId building, HostTime length)
{
    const std::int64_t row = certain(HostCity{request}.find(building)).row;
    setState(request, row, BlockState::Paralysis, due::begin(request, QueueType::ParalysisProQue, length, row));
    tellBuilding(request, row);
}

// Leaves state and job as they are. The share goes to deBuff and the number of the due to slow,
// until mend sets them back to 0.
void slow(Request& request, ObjectId building, double share, HostTime length)
{
    const std::int64_t row = certain(HostCity{request}.find(building)).row;
    request.db().run("UPDATE building SET beforeState = ?, deBuff = ?, slow = ? WHERE row = ?", int{BlockState::Slow}, share,
                     due::begin(request, QueueType::SlowProQue, length, row), row);
    tellBuilding(request, row);
}

int ruinOne(Request& request, HostTime length)
{
    const ObjectId chosen = chooseWhole(HostCity{request}, BuildLT::GetParalysiscount);
    if (chosen)
        ruin(request, chosen, length);
    return chosen.ObjectID;
}

int slowOne(Request& request, double share, HostTime length)
{
    const ObjectId chosen = chooseWhole(HostCity{request}, BuildLT::GetSlowcount);
    if (chosen)
        slow(request, chosen, share, length);
    return chosen.ObjectID;
}

}
