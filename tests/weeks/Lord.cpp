/*
 * Plays one player through whole days against the host, giving the orders a client would give, so
 * that a test can follow how he grows. liveADay moves the kingdom's clock to each visit, and a
 * visit repeats rounds of collecting, fighting, building, studying and training before it ends
 * with trials, speed-ups and a look around. The decisions come from the game's own config and
 * logic, and refused orders are mostly just passed over. Some results, such as gains and drills,
 * are cleared every morning, while attacks and known go on growing. The rounds also talk to each
 * other: train notes that food is short, and the next build acts on it.
 */
#include "Lord.h"

#include "app/config/city/BuildLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/LoginBonus.h"
#include "app/constant/WholeDefineTask.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/logic/troop/HospitalLogic.h"
#include "host/bag/Items.h"
#include "host/core/Production.h"
#include "host/march/Raids.h"
#include "host/march/Rallies.h"
#include "host/task/Deeds.h"
#include "host/technology/HostResearch.h"
#include "host/vip/Vip.h"
#include "proto/BuildPB.pb.h"
#include "proto/DailyPB.pb.h"
#include "proto/GameTask.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/MiracleEventPB.pb.h"
#include "proto/QuestPB.pb.h"
#include "proto/ShopPB.pb.h"
#include "proto/SingleDataPB.pb.h"
#include "proto/TechnologyPB.pb.h"
#include "proto/TroopPB.pb.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <utility>

using namespace std::chrono_literals;

namespace {

// The hours must rise, because liveADay waits for whatever is still missing until each of them.
constexpr std::array visits{0h, 4h, 9h, 13h};  // since the hour at which he began

// One unit of each resource weighs the same, so this measures growth and not worth.
double allGoods(const Request& request)
{
    const auto resources = production::resources();
    return std::accumulate(resources.begin(), resources.end(), 0.0, [&](double sum, int each) { return sum + production::amount(request, each); });
}

// Goes by the bare amount, not by what is needed; among equals the first in the list wins.
int scarcest(const Request& request)
{
    return *std::ranges::min_element(production::resources(), {}, [&](int each) { return production::amount(request, each); });
}

// The query must have one place, for the player, and a number in its first column. All rows are
// read before the caller goes on, so he may give orders that change the same table.
std::vector<int> column(const Request& request, std::string_view sql)
{
    std::vector<int> found;
    for (auto row = request.db().query(sql, request.player); row.step();)
        found.push_back(row.get<int>(0));
    return found;
}

// The strongest kinds, as far as there is room for them.
void fill(const Request& request, tutorial::ArmyPB& wish, std::int64_t people)
{
    // Power is stored negative so that plain sorting puts the strongest first. Each kind counts
    // with no more men than there is room for: 5000 men in an army of 1000 weigh as 1000.
    std::vector<std::pair<double, int>> kinds;
    for (const auto& [troop, count] : troops::in(request, troops::home))
        if (!DefenceLogic::isTrap(troop) && count > 0)
            kinds.emplace_back(-double(std::min(count, people)) * TroopLT::GetPower(troop, troops::level(request, troop)).value_or(1), troop);
    std::ranges::sort(kinds);
    for (const auto& each : kinds) {
        // The room shrinks with every row. With room for 1000 and stacks of 700 and 600, the rows
        // get 700 and 300, and the next kind finds no room and ends the loop.
        const std::int64_t count = std::min(people, troops::count(request, each.second));
        if (count == 0 || wish.trooplist_size() == MarchLogic::mostKinds)
            return;
        auto& row = *wish.add_trooplist();
        row.set_troopid(each.second);
        row.set_count(count);
        people -= count;
    }
}

std::int64_t largestArmy(const Request& request)
{
    return BuildingLogic::GetMarchSize(HostCity{request}, Build_Cate::Build_Castle);
}

// Works out the battle beforehand, so that callers can leave out a fight they would lose. An army
// without troops never wins, not even against nobody.
bool beats(Request& request, const tutorial::ArmyPB& army, const ResultList& enemies)
{
    std::vector<RoundBattle::Troops> own = troops::chosen(request, army), guards;
    for (const auto& [troop, lv, count] : enemies)
        guards.push_back({troop, int(lv), std::llround(count)});
    return !own.empty() && RoundBattle::fight(own, guards, {.losesHeart = 0.5}).attackersWin;
}

// Where a new building may stand; 0 for nowhere.
int freePlace(const HostCity& city, int kind)
{
    std::set<int> taken{1014, 1024, 1027};  // castle, temple and wall
    // Places that an unbeaten monster still holds count as taken, so driving monsters off gives
    // room to build.
    for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
        if (!city.isMonsterBeaten(monster))
            taken.insert(row.UnlockTagList.begin(), row.UnlockTagList.end());
    // Kinds below Build_Farm stand inside on tags 1001 to 1027, the others outside on 2001 to
    // 2018. The order of the kinds' numbers matters here, and the lowest free tag is taken.
    const bool isInside = kind < Build_Cate::Build_Farm;
    for (int tag = isInside ? 1001 : 2001; tag <= (isInside ? 1027 : 2018); ++tag)
        if (!taken.contains(tag) && !city.onTag(tag))
            return tag;
    return 0;
}

bool mayBegin(const HostCity& city, ObjectId building)
{
    // NotCond is the answer that lets an order go ahead, here and in the queue checks further
    // down.
    return BuildingLogic::IsCanUpgradeBuilding(city, building).state == OperateState::NotCond;
}

}

Lord::Lord(TestKingdom& kingdom) : kingdom_(kingdom), born_(kingdom.time.now())
{
    // Set before the role is added, so that it already holds when the account is made. Player 0
    // asks, as there is no id yet.
    kingdom.host->firstCity = FirstCity::New;
    id_ = kingdom.ask(0, [](Request& request) { return accounts::addRole(request, "lord", 1); });
}

int Lord::castle()
{
    return kingdom_.ask(id_, [](Request& request) { return HostCity{request}.castleLevel(); });
}

double Lord::store(int resource)
{
    return kingdom_.ask(id_, [&](Request& request) { return production::amount(request, resource); });
}

std::int64_t Lord::soldiers()
{
    return kingdom_.ask(id_, [](Request& request) { return troops::countAll(request); });
}

std::int64_t Lord::wounded()
{
    return kingdom_.ask(id_, [](Request& request) {
        std::int64_t sum = 0;
        // Those who wait for a cure and those being healed both count.
        for (const troops::Place place : {troops::wounded, troops::healing})
            for (const auto& each : troops::in(request, place))
                sum += each.second;
        return sum;
    });
}

int Lord::defeats()
{
    return kingdom_.ask(id_, [](Request& request) {
        // The number of the deed travels in the field for goods.
        return int(request.known<Progress>()->of({.targetClass = TaskClass::FINISH_COUNT, .goods = static_cast<int>(CountedDeed::cityLost)}));
    });
}

// What an act brings; what it takes is told by nothing.
template <class Act>
void Lord::count(std::string_view source, Request& request, Act&& act)
{
    const double before = allGoods(request);
    act();
    // Just the net change is seen: from 1000 to 1400 adds 400, while from 1000 to 900 adds
    // nothing.
    gains[std::string{source}] += std::max(0.0, allGoods(request) - before);
}

void Lord::liveADay()
{
    // Counted up first, so the first day is 1 and its visits begin at hour 0 after his birth.
    ++today;
    gains.clear();
    hoursOfTraining = 0;
    isShort = false;
    drills = 0;
    for (const auto hour : visits) {
        // Earlier visits and waiting have used up time already, so the pause is what is left. On
        // day 2 the visit at 4h lies 28 hours after birth; if 25 have passed, he waits 3.
        const auto pause = (today - 1) * 24h + hour - (kingdom_.time.now() - born_);
        const double before = kingdom_.ask(id_, allGoods);
        // Upkeep is by the hour and is read before the pause. It is added back to the change in
        // goods to find what the fields brought: 600 an hour over 90 minutes is 900, so a growth
        // of 2000 means 2900.
        const double eaten = kingdom_.ask(id_, [](Request& request) { return HostCity{request}.troopUpKeep(); }) * double(pause / 1min) / 60;
        kingdom_.pass(pause, 1h);
        gains["fields"] += kingdom_.ask(id_, allGoods) - before + eaten;
        // The very first visit is a long one of 40 rounds; every later one has 6.
        visit(today == 1 && hour == visits.front() ? 40 : 6);
    }
    // Armies leave after the last rally is over, so his men are at home while enemies are on their
    // way.
    awaitEnemies();
    for (int army = 0; army < 3; ++army)  // they are back in the morning
        kingdom_.on(id_, [&](Request& request) { gather(request); });
}

void Lord::visit(int rounds)
{
    for (int round = 0; round < rounds; ++round) {
        kingdom_.on(id_, [&](Request& request) {
            // Prizes and packs come before the other steps, so that their goods can be spent in
            // the same round.
            count("gifts", request, [&] { collect(request), unpack(request); });
            drive(request);
            build(request);
            study(request);
            train(request);
        });
        kingdom_.pass(2min, 2min);
        // Raids are called once in each visit, after its second round.
        if (round == 1)
            attacks += kingdom_.ask(id_, raids::call);
    }
    kingdom_.on(id_, [&](Request& request) {
        practise(request);
        hurry(request);
        look(request);
    });
}

void Lord::awaitEnemies()
{
    // Goes on until no rally is aimed at his city, so a day may end later than its last visit.
    while (kingdom_.ask(id_, [](Request& request) { return !rallies::against(request, world::cityOf(request)).empty(); }))
        kingdom_.pass(1min);
}

void Lord::collect(Request& request)
{
    orders::give(request, CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST, tutorial::GroupTaskPB{});
    // State 1 marks a finished task whose prize waits; state 0, used in build and study, an open
    // one.
    for (const int task : column(request, "SELECT task FROM task WHERE player = ? AND state = 1")) {
        tutorial::TaskPB wish;
        wish.set_taskid(task);
        orders::give(request, CMD_GAME_TASK, CTS_TASK_CLAIM_PRIZE, wish);
    }
    orders::give(request, CMD_GAME_MAIL, CTS_MAIL_GETITEM_ALL_MAIL, tutorial::MailList{});
    tutorial::ShopPB castleGift;
    // The gifts are numbered by castle level from 125000 for level 1, so level 5 asks for 125004.
    castleGift.set_shopid(125000 + HostCity{request}.castleLevel() - 1);
    castleGift.set_count(1);
    orders::give(request, CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, castleGift);
    // Stores today and compares the old value, so what follows happens on the first call of each
    // day and not again.
    if (std::exchange(morning_, today) == today)
        return;
    tutorial::DailyLoginInfoPB sign;
    sign.set_id(DailyLoginCate::DailyLogin_Bonus);
    orders::give(request, CMD_GAME_INIT, CTS_DAILY_LOGIN_CHECK_IN, sign);
    orders::give(request, CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_DATA, tutorial::NewPlayerEventListPB{});  // he came by
    // All 64 stages are tried every morning, whatever the answers are.
    for (int stage = 6000; stage <= 6063; ++stage) {
        tutorial::NewPlayerEventListPB gift;
        gift.set_id(stage);
        orders::give(request, CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_REWARD, gift);
    }
}

void Lord::unpack(Request& request)
{
    constexpr int crown = 42013;  // of the second foreman
    const HostCity city{request};
    const PairList wanted = BuildingLogic::GetPayments(Build_Cate::Build_Castle, city.castleLevel() + 1);
    for (const int item : column(request, "SELECT object FROM item WHERE player = ? AND count > 0")) {
        const int cate = ItemLibClassify::GetCateIDOID(item);
        // Relies on the pack categories being numbered in one run from food to silver.
        if (cate >= objectCateID::FOOD_PACKAGE && cate <= objectCateID::SLIVER_PACKAGE) {
            const int resource = ObjectLT::GetResult(item)->front().key;
            // For silver the mark is half the ore that the next castle level costs, not the
            // castle's own price in silver.
            const double enough = resource == objectCateID::SILVER ? wanted.value(objectCateID::ORE) / 2 : wanted.value(resource);
            // Packs are opened singly, and bag and store are read anew each time. With 900 of 1000
            // in store and packs of 300, one is opened and the rest stay shut.
            while (Goods{request}.ownedCount(item) > 0 && production::amount(request, resource) < enough)
                items::use(request, item, 1);
        } else if (item == crown)
            items::use(request, item, 1);
    }
}

void Lord::drive(Request& request)
{
    const HostCity city{request};
    for (const auto& [monster, row] : BuildLT::GetCityMonsterData()) {
        if (city.isMonsterBeaten(monster))
            continue;
        tutorial::ArmyPB army;
        fill(request, army, largestArmy(request));
        // Monsters are taken in the table's order and none is skipped: if the first unbeaten one
        // is too strong, he waits for a later round. At most one is fought in a round.
        if (!beats(request, army, *BuildLT::GetCityMonsterList(monster)))
            return;
        army.set_monsterid(monster);
        orders::give(request, CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, army);
        return;
    }
}

// Whoever saves for the castle leaves most of his goods alone, unless there are more than it takes.
bool Lord::canSpare(const Request& request, const PairList& price)
{
    constexpr double pocketMoney = 0.1;
    const HostCity city{request};
    // Saving makes sense just while goods are all that the castle lacks. If something else holds
    // it up, or it can be paid already, anything may be spent.
    if (BuildingLogic::IsCanUpgradeBuilding(city, BuildingLogic::GetClastInfo(city).id).state != OperateState::ResourceLack)
        return true;
    const PairList saved = BuildingLogic::GetPayments(Build_Cate::Build_Castle, city.castleLevel() + 1);
    // With 1000 owned and 600 saved for the castle, up to 400 may go. With 500 owned nothing is
    // left over, and the tenth applies: 50.
    const bool can = std::ranges::all_of(price, [&](const Pair& each) {
        const double owned = Goods{request}.ownedCount(each.key);
        return each.value <= std::max(pocketMoney * owned, owned - saved.value(each.key));
    });
    // Once set, this stays for the rest of the day.
    isShort = isShort || !can;
    return can;
}

// Begins what a task asks for, if that can be begun now.
bool Lord::begin(const Request& request, const TaskTarget& target)
{
    const HostCity city{request};
    const Building* lower = nullptr;
    if (target.targetClass == TaskClass::EVENT_LEVEL)
        for (const Building& each : city.all()) {
            if (each.id.ObjectID != target.object)
                continue;
            // A building already on its way to the wanted level settles the matter: for level 5,
            // one at 4 with a job needs no second order.
            if (each.job && each.lv + 1 >= target.targetNum)
                return false;
            // Of those below the goal the highest is raised, as it is closest: with levels 2 and 3
            // and a goal of 5, the 3. Level 0 is not standing yet and is passed over.
            if (each.lv > 0 && each.lv < target.targetNum && (!lower || each.lv > lower->lv))
                lower = &each;
        }
    tutorial::BuildingDataPB wish;
    if (lower) {
        // Raising is held against the savings for the castle, whereas a new building below needs a
        // place and the host's leave but no such check.
        if (!lower->isFree() || !mayBegin(city, lower->id) || !canSpare(request, BuildingLogic::GetPayments(target.object, lower->lv + 1)))
            return false;
        setObjectId(wish.mutable_buildingid(), lower->id);
        return orders::give(request, CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, wish) == 0;
    }
    // Reached when nothing can be raised, and at once for targets that do not ask for a level,
    // such as the one from feed.
    const int place = freePlace(city, target.object);
    if (place == 0 || !BuildingLogic::checkOnlyOne(city, target.object) || !mayBegin(city, {target.object, 0}))
        return false;
    wish.mutable_buildingid()->set_objectid(target.object);
    // The x of the position carries the tag of the place.
    wish.mutable_mapblock()->mutable_posinfo()->set_x(place);
    return orders::give(request, CMD_CITY_MODULE, CTS_CREATE_BUILDING, wish) == 0;
}

void Lord::build(Request& request)
{
    const HostCity city{request};
    // Jobs whose remaining time is within the free limit are finished first, which can free the
    // queue for what follows.
    for (const Building& each : city.all())
        if (each.job && each.job->kind == QueueType::BuildingProQue && each.job->end - request.now <= vip::freeBuildingTime(request)) {
            tutorial::BuildingDataPB wish;
            setObjectId(wish.mutable_buildingid(), each.id);
            orders::give(request, CMD_CITY_MODULE, CTS_BUING_SPEED_UP_BY_VIP, wish);
        }
    // The strip names villas first while there is less than a night's silver.
    const auto open = column(request, "SELECT task FROM task WHERE player = ? AND state = 0");
    const auto silver = BuildingLogic::GetResourceInfo(city, objectCateID::SILVER);
    std::vector<const TaskTarget*> advised;
    // Keeps the order of the index, in which tasks are advised, and looks at the first target of
    // each.
    for (const TaskIndexRow& entry : TaskLT::TaskIndex())
        if (entry.Cate == EmpireTaskType::BuildTask && std::ranges::find(open, entry.TaskID) != open.end())
            advised.push_back(&TaskLT::GetTaskByTaskID(entry.TaskID)->Target.front());
    // With an output of 500 an hour, the line is 4000 silver. The stable partition moves the
    // villas forward and leaves the order otherwise as it was.
    if (silver.TotalOwn < 8 * silver.TotalOutPut)
        std::stable_partition(advised.begin(), advised.end(), [](const TaskTarget* target) { return target->object == Build_Cate::Build_Villa; });
    // Makes a new HostCity on every call, since each order given may have filled the queue.
    const auto isIdle = [&] { return BuildingLogic::checkQueue(HostCity{request}).state == OperateState::NotCond; };
    // The wish for food is cleared even when the queue is busy; train will set it again if it
    // still holds. Food goes before the advised tasks.
    if (std::exchange(isHungry_, false) && isIdle())
        feed(request);
    // All the work is in the condition: each pass begins the first target that can be begun, until
    // the queue is full or nothing can.
    while (isIdle() && std::ranges::any_of(advised, [&](const TaskTarget* target) { return begin(request, *target); })) {
    }
}

// Another farm, or the lowest one raised.
void Lord::feed(Request& request)
{
    const HostCity city{request};
    const Building* lowest = nullptr;
    for (const Building& each : city.all())
        if (each.id.ObjectID == Build_Cate::Build_Farm && (!lowest || each.lv < lowest->lv))
            lowest = &each;
    // This class is not about levels, so begin goes straight to a new building.
    TaskTarget target{.targetClass = TaskClass::BUILDING_COUNT, .goods = 0, .object = Build_Cate::Build_Farm, .targetNum = 0};
    // When no new farm can be begun, the lowest is raised, unless it is busy. That order skips
    // canSpare, so hunger comes before saving.
    if (begin(request, target) || !lowest || !lowest->isFree())
        return;
    tutorial::BuildingDataPB wish;
    setObjectId(wish.mutable_buildingid(), lowest->id);
    orders::give(request, CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, wish);
}

// With speed-ups, while they are plenty.
void Lord::hurry(Request& request)
{
    // Sorted with the longest first, so that long jobs use up the big items before the small ones.
    std::map<int, int, std::greater<>> bag;  // by seconds
    double sum = 0;
    for (const auto& [item, seconds] : ObjectLT::speedUpTimes())
        if (const double owned = Goods{request}.ownedCount(item); owned > 0) {
            bag[seconds] = item;
            sum += owned * seconds;
        }
    const HostCity city{request};
    for (const Building& each : city.all()) {
        if (!each.job || each.job->kind != QueueType::BuildingProQue)
            continue;
        double left = std::chrono::duration<double>{each.job->end - request.now}.count();
        // A job may cost a fiftieth of all the time in the bag: with 200000 seconds owned, jobs up
        // to 4000 seconds are hurried.
        if (left > sum / 50)
            continue;
        for (const auto& [seconds, item] : bag) {
            // Rounded down so that no item is wasted. For 4000 seconds with items of 3600 and 300,
            // one of each is used and 100 seconds remain.
            const auto count = std::min<std::int64_t>(std::int64_t(Goods{request}.ownedCount(item)), std::int64_t(left / seconds));
            if (count == 0)
                continue;
            tutorial::SpeedUpPB wish;
            wish.mutable_timeinfo()->set_timeid(each.job->timeID);
            wish.mutable_speeditem()->set_objectid(item);
            wish.set_count(count);
            if (orders::give(request, CMD_TIMEUPDATE_MODULE, CTS_TIME_SPEED_UP, wish) == 0)
                left -= double(count * seconds);
        }
    }
}

// What the strip names, then whatever is cheapest.
void Lord::study(Request& request)
{
    const HostCity city{request};
    const HostResearch research{request};
    if (TechnologyLogic::checkQueue(research).state != OperateState::NotCond)
        return;
    // True means that the order was accepted, so both loops below can stop at the first success.
    const auto study = [&](int technology) {
        tutorial::TechnologyPB wish;
        wish.mutable_technologyid()->set_objectid(technology);
        return TechnologyLogic::IsCanResearchTechnology(city, research, technology).state == OperateState::NotCond &&
               orders::give(request, CMD_TECHNOLOGY, CTS_RESEARCH_TECHNOLOGY, wish) == 0;
    };
    const auto open = column(request, "SELECT task FROM task WHERE player = ? AND state = 0");
    // What a task names is begun without regard to the savings; just the cheap ones further down
    // must pass canSpare.
    for (const TaskIndexRow& entry : TaskLT::TaskIndex())
        if (entry.Cate == EmpireTaskType::Technology && std::ranges::find(open, entry.TaskID) != open.end() &&
            study(TaskLT::GetTaskByTaskID(entry.TaskID)->Target.front().object))
            return;
    std::vector<std::pair<double, int>> others;
    // A technology at its highest level has no next price, and the null pointer leaves it out.
    // Asking canSpare for all the rest can mark the day as short even if one of them is begun.
    for (const Technology& each : research.all())
        if (const PairList* const cost = each.lv == TechnologyLT::GetTechnologyMaxLevel(each.id)
                                             ? nullptr
                                             : TechnologyLT::GetResearchCond(TechnologyLogic::GetTechnologyCate(each.id), each.id, each.lv + 1);
            cost && canSpare(request, *cost))
            others.emplace_back(cost->value(objectCateID::SILVER), each.id);
    std::ranges::sort(others);
    for (const auto& each : others)
        if (study(each.second))
            return;
}

// The best kinds in turn, and as many as the fields feed.
void Lord::train(Request& request)
{
    const HostCity city{request};
    const HostTroops army{request};
    tutorial::CureTroopPB cure;
    // All who can be cured go into one order, which is left out when there is nobody, and this
    // does not wait for the training queue.
    for (const auto& [troop, count] : HospitalLogic::GetAllTroopCureInfo(city, army).CureList) {
        auto& row = *cure.add_troop();
        row.set_key(troop);
        row.set_value(count);
    }
    if (cure.troop_size() > 0)
        orders::give(request, CMD_TROOP_MODULE, CTS_CURE_TROOP, cure);
    for (const int troop : TroopLT::TroopIDList())
        if (troops::isGathered(troop) && !DefenceLogic::isTrap(troop) && army.troopLevel(troop) == 0) {
            tutorial::TroopPB wish;
            wish.mutable_troopid()->set_objectid(troop);
            orders::give(request, CMD_TROOP_MODULE, CTS_UPGRADE_TROOP, wish);
        }
    if (due::findKind(request, QueueType::ArmyProQue))
        return;
    // Food by the hour that is not eaten yet; it may fall below zero.
    const double spare = double(BuildingLogic::GetResourceInfo(city, objectCateID::FOOD).TotalOutPut) - city.troopUpKeep();
    int best = 0;
    std::map<int, int> bestOfArm;
    for (const int troop : TroopLT::TroopIDList()) {
        if (DefenceLogic::isTrap(troop) || army.troopLevel(troop) == 0 || TroopLT::L_Specialbranch().contains(troop))
            continue;
        // The best of each arm: an army has room for few kinds.
        const auto [entry, isFirst] = bestOfArm.try_emplace(TroopLT::GetTroopType(troop), troop);
        // The thousands of the id give the rank within an arm: 83 replaces 82, while of two kinds
        // with equal thousands the first in the list stays.
        if (!isFirst && troop / 1000 > entry->second / 1000)
            entry->second = troop;
    }
    // The kind he has fewest of is trained next, which keeps the arms level over time.
    for (const auto& each : bestOfArm)
        if (best == 0 || troops::count(request, each.second) < troops::count(request, best))
            best = each.second;
    if (best == 0)
        return;
    // With 300 food to spare and an upkeep of 2, that feeds 150 more. If food is already short
    // this is negative, and then no order is given.
    const std::int64_t fed = std::int64_t(spare / *TroopLT::GetUpKeep(best, army.troopLevel(best)));
    // Less than one batch of the barracks can be fed, so the next build is to see to a farm.
    isHungry_ = fed < BuildingLogic::GetMarchSize(city, Build_Cate::Build_Barrack);
    tutorial::TroopProductPB wish;
    auto& row = *wish.add_troop();
    row.set_key(best);
    row.set_value(std::min(fed, BarracksLogic::GetCanProductMaxSize(city, army, best)));
    // Reads the count from the row each time, so the price follows when the loop below halves it.
    const auto price = [&] {
        PairList sum;
        for (const Pair& each : *TroopLT::GetRecruitCond(best, army.troopLevel(best)))
            sum.add(each.key, each.value * double(row.value()));
        return sum;
    };
    // Halves until the price can be spared: 400, 200, 100 and so on, down to 0, which means no
    // training.
    while (row.value() > 0 && !canSpare(request, price()))
        row.set_value(row.value() / 2);
    // Short also when goods alone kept the batch below what food and barracks would allow.
    isShort = isShort || row.value() < std::min(fed, BarracksLogic::GetCanProductMaxSizeWithoutRes(city, army, best));
    // Asked before the order, while the queue is still free.
    const auto time = BarracksLogic::IsCanProductTroop(city, army, best, row.value()).RecruitTime;
    if (row.value() > 0 && orders::give(request, CMD_TROOP_MODULE, CTS_REQUEST_TROOP_PRODUCT, wish) == 0) {
        hoursOfTraining += double(time) / 3600;
        ++drills;
    }
}

// New zones as long as he wins, then the best one for what is scarce.
void Lord::practise(Request& request)
{
    tutorial::ArmyPB wish;
    fill(request, wish, largestArmy(request));
    if (wish.trooplist().empty())
        return;
    // The maximum over no rows is still one row, so front is there; it reads as 0 before his first
    // win.
    const auto won = [&] { return column(request, "SELECT max(zone) FROM troop_zone WHERE player = ?").front(); };
    count("new trials", request, [&] {
        // Goes on while the order is accepted and the highest zone rises. After 300004 he tries
        // 300005, and a lost battle ends the loop, as it leaves the number as it was.
        for (int last = won();; last = won()) {
            wish.set_zoneid(last == 0 ? 300000 : last + 1);
            if (orders::give(request, CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONE_BATTLE, wish) != 0 || won() == last)
                break;
            tutorial::SingleDataPB chest;
            chest.set_value(wish.zoneid());
            orders::give(request, CMD_GAME_ZONEBATTLE, CTS_CLAIM_CHAPTER_REWARD, chest);
        }
    });
    wish.set_issweep(true);
    std::map<int, int> best;  // zone for each good
    // Walks down from the highest zone won, so the first zone entered for a good is its highest. A
    // zone whose first good already has one is skipped before the battle is worked out.
    for (int zone = won(); zone >= 300000 && best.size() < production::resources().size(); --zone) {
        const ZoneChapterRow& row = *WorldMapLT::GetChapterInfoByZoneID(zone);
        if (!best.contains(row.BaseReward.front().key) && beats(request, wish, row.TroopList))
            for (const Result& reward : row.BaseReward)
                best.try_emplace(reward.key, zone);
    }
    count("sweeps", request, [&] {
        do
            wish.set_zoneid(best[scarcest(request)]);
        while (orders::give(request, CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONE_BATTLE, wish) == 0);
    });
}

void Lord::gather(Request& request)
{
    constexpr int range = 12;
    const Tile home = world::cityOf(request);
    const int scarce = scarcest(request);
    std::optional<Ground> best;
    // The category is checked first, as the lookup of resources below needs a block that has them.
    // Among free tiles with the scarce good the highest block number wins, however far it lies
    // within the range.
    for (const auto& block : world::blocks(request, Area::around(home, range)))
        if (block.cate() == MapBlockCate::Block_Resources && !block.has_gatherdata() &&
            WorldMapLT::GetTotalResource(block.blockid())->front().key == scarce && (!best || block.blockid() > best->block))
            best = Ground{.tile = Tile{block.point()}, .block = block.blockid()};
    if (!best)
        return;
    tutorial::ArmyPB wish;
    *wish.mutable_targetpos() = best->tile.point();
    wish.set_cate(BattleQueue_Cate::BattleQueue_Battle);
    // Takes from those still at home, so a second or third army is made of what the earlier ones
    // left.
    fill(request, wish, largestArmy(request));
    orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish);
}

// Adds the ids of all buildings, troops and technologies above level 0 to one shared set. Nothing
// is taken out here, so what he once had stays known.
void Lord::look(Request& request)
{
    const HostCity city{request};
    for (const Building& each : city.all())
        if (each.lv > 0)
            known.insert(each.id.ObjectID);
    for (const int troop : TroopLT::TroopIDList())
        if (troops::level(request, troop) > 0)
            known.insert(troop);
    const HostResearch research{request};
    for (const Technology& each : research.all())
        if (each.lv > 0)
            known.insert(each.id);
}
