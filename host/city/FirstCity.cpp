/*
 * Furnishes a new player's city from config tables and looks after what it starts with.
 * city::found places the listed buildings, some of them locked, then hands out the goods, passed
 * objects and starting buffs for the chosen kind of city. When a building rises, unlock goes over
 * the locked ones again and opens those whose conditions now hold. For a time after the founding
 * the city record carries a youth period, which also bears on what untouchable reports.
 */
#include "app/config/Table.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/city/GivenGoods.h"
#include "app/logic/player/People.h"
#include "host/buff/Buffs.h"
#include "host/city/Construction.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Production.h"
#include "host/shop/Shops.h"

using namespace std::chrono_literals;

namespace {

constexpr HostTime peaceOfNewcomers = 7 * 24h;  // or until he marches on another lord

struct FirstBuildingRow {
    int City;
    int BuildID;
    int Lv;
    int Tag;
    int Locked;

    static FirstBuildingRow read(const TableRow& row)
    {
        return {.City = row.integer("City"),
                .BuildID = row.integer("BuildID"),
                .Lv = row.integer("Lv"),
                .Tag = row.integer("Tag"),
                .Locked = row.integer("Locked")};
    }
};

struct FirstGoodsRow {
    int City;
    PairList Goods;
    std::vector<int> Passed;

    static FirstGoodsRow read(const TableRow& row)
    {
        return {.City = row.integer("City"), .Goods = row.pairs("Goods"), .Passed = row.integersOrNone("Passed")};
    }
};

const FirstGoodsRow& firstGoods(FirstCity first)
{
    // Read once, at the first call. L_FirstGoods must hold a row for each FirstCity that is asked
    // for, since the result is dereferenced straight away.
    static const Table<FirstGoodsRow> goods{"L_FirstGoods", &FirstGoodsRow::City};
    return *goods.find(static_cast<int>(first));
}

// What the city's level or a plan opens is opened as soon as it is there.
void unlock(Request& request, ObjectId, int)
{
    // This snapshot keeps the old states while the loop writes new ones, so a building opened here
    // still looks locked to the checks after it.
    const HostCity city{request};
    for (const Building& building : city.all()) {
        if (building.state != BlockState::BuildingLock)
            continue;
        // A building without a condition list opens at once, one with a list when the check
        // answers NotCond.
        const PairList* cond = BuildLT::GetBuildCond(building.id.ObjectID, building.lv);
        if (cond && BuildingLogic::checkBuildingCond(city, *cond).state != OperateState::NotCond)
            continue;
        request.db().run("UPDATE building SET state = ? WHERE row = ?", int{BlockState::Normal_State}, building.row);
        // found leaves the power of locked buildings out of its sum, so it is added here, at the
        // moment of opening.
        Goods{request}.change(objectCateID::POWER, BuildLT::GetPower(building.id.ObjectID, building.lv));
        city::tellBuilding(request, building.row);
    }
}
const BuildingRisen opening{unlock};

HostTime endOfYouth(const Request& request)
{
    // A player without a row counts as founded at time zero, so his youth ends just one length of
    // youth after that.
    return GivenGoods::youth + request.db().value<HostTime>("SELECT founded FROM player WHERE id = ?", request.player).value_or(HostTime{});
}

const CityPart youth{[](Request& request, tutorial::CityDataPB& record) {
    if (const HostTime end = endOfYouth(request); request.now < end)
        *record.mutable_youth() = due::info(request.now, end - GivenGoods::youth, end);
}};

} // namespace

void city::found(Request& request, FirstCity first)
{
    static const Table<FirstBuildingRow> buildings{"L_FirstCity"};
    const int wanted = static_cast<int>(first);
    int power = 0;
    for (const FirstBuildingRow& row : buildings.rows()) {
        if (row.City != wanted)
            continue;
        const auto placed = city::place(request, row.BuildID, row.Lv, row.Tag);
        if (row.Locked)
            request.db().run("UPDATE building SET state = ? WHERE row = ?", int{BlockState::BuildingLock}, placed);
        else
            power += BuildLT::GetPower(row.BuildID, row.Lv);
        if (row.BuildID == Build_Cate::Build_Castle && first == FirstCity::Grown)
            shops::markCastleRewards(request, row.Lv);
    }
    const FirstGoodsRow& gifts = firstGoods(first);
    Goods gift{request};
    gift.gain(gifts.Goods);
    gift.change(objectCateID::POWER, power);
    for (const int object : gifts.Passed)
        city::markPassed(request, object);
    if (first == FirstCity::New && !people::isMadeUp(request.player))
        buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, peaceOfNewcomers);
    if (first == FirstCity::Grown)
        buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::VipActiveBuff, 1}}, 24h * 7);
}

PairList city::untouchable(const Request& request)
{
    // The list is empty for made-up players, and for others as soon as mayLeave agrees to their
    // castle level and youth. Otherwise it holds the given amount of each resource.
    if (people::isMadeUp(request.player) || GivenGoods::mayLeave(HostCity{request}.castleLevel(), request.now < endOfYouth(request)))
        return {};
    PairList given;
    for (const int resource : production::resources())
        given.set(resource, production::given(request, resource));
    return given;
}
