/*
 * Sells growth plans during their season and pays them back in daily shares of gold. A player
 * holds one plan at a time, kept as a row with the shares left and the day of the last fetch.
 * Buying writes that row and fetching counts it down; both answer with the same full list of plans
 * that the plain query gives. Whether a plan can be bought, fetched or neither is worked out anew
 * from the row, the season and the day.
 */
#include "app/config/Certain.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/config/Table.h"
#include "app/constant/BuildCate.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/event/Calendar.h"
#include "host/player/Players.h"
#include "proto/GrowPlanPB.pb.h"

#include <optional>

// Gold that is put aside today and comes back with more, one share on each day of visit. Whoever stays away fetches the
// rest later.
namespace {

using tutorial::GrowPlanData;
using tutorial::GrowPlanListPB;

struct PlanRow {
    int ShopID;
    int Type;  // its days
    int Castle;
    int Price;
    int Daily;

    static PlanRow read(const TableRow& row)
    {
        return {row.integer("ShopID"), row.integer("Type"), row.integer("Castle"), row.integer("Price"), row.integer("Daily")};
    }
};

const Table<PlanRow>& plans()
{
    static const Table<PlanRow> table{"L_GrowPlan", &PlanRow::ShopID};
    return table;
}

// One row of growth_plan. `lastDay` is a day number as players::dayOf counts them, not a time.
struct Held {
    int plan;
    int left;  // shares
    std::int64_t lastDay;
};

// The last share keeps it in sight until the day ends.
std::optional<Held> heldBy(const Request& request)
{
    auto row = request.db().query("SELECT plan, left, lastDay FROM growth_plan WHERE player = ?", request.player);
    if (!row.step())
        return std::nullopt;
    const Held held{.plan = row.get<int>(0), .left = row.get<int>(1), .lastDay = row.get<std::int64_t>(2)};
    // With no shares left and lastDay today, the plan still counts as held and blocks a new one;
    // tomorrow the same row counts as nothing.
    return held.left > 0 || held.lastDay == players::dayOf(request.now) ? std::optional(held) : std::nullopt;
}

void keep(const Request& request, const Held& held)
{
    // Replaces the player's former row, so a finished plan needs no deleting before the next one
    // is bought.
    request.db().run("INSERT OR REPLACE INTO growth_plan (player, plan, left, lastDay) VALUES (?, ?, ?, ?)", request.player, held.plan, held.left,
                     held.lastDay);
}

void add(google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& list, int key, int value)
{
    auto& pair = *list.Add();
    pair.set_key(key);
    pair.set_value(value);
}

GrowPlanListPB planRecord(const Request& request)
{
    const auto held = heldBy(request);
    const auto sale = calendar::current(Season::GrowthPlan, request.now);
    // A due of no length, made just to have the present time in the text form that the client
    // gets.
    const std::string now = due::info(request.now, request.now, request.now).begintime();
    GrowPlanListPB answer;
    answer.set_isend(!sale);
    if (sale)
        answer.set_endtime(sale->info(request.now).endtime());
    // The end of the sale must be set before this loop, since each plan copies it from the answer.
    // Without a sale it keeps its default.
    for (const PlanRow& row : plans().rows()) {
        const bool isHeld = held && held->plan == row.ShopID;
        auto& plan = *answer.add_growplanlist();
        plan.set_shopid(row.ShopID);
        plan.set_type(row.Type);
        plan.set_num(isHeld ? held->left : 0);
        plan.set_endtime(answer.endtime());
        plan.set_lasttime(now);
        if (row.Type != 7 && row.Type != 14)  // those two have no condition on the wire
            add(*plan.mutable_cond(), Build_Cate::Build_Castle, row.Castle);
        add(*plan.mutable_cond(), objectCateID::GOLD, row.Price);
        add(*plan.mutable_result(), objectCateID::GOLD, row.Daily);
        // A held plan shows whether today's share is gone. The others can be bought only while
        // there is a sale and no plan is held.
        if (isHeld)
            plan.set_status(held->lastDay == players::dayOf(request.now) ? GrowthPlan::Claimed : GrowthPlan::NotClaim);
        else
            plan.set_status(sale && !held ? GrowthPlan::Can_Buy : GrowthPlan::CanNot_Buy);
    }
    return answer;
}

void buyPlan(Request& request, const GrowPlanData& wish)
{
    // The lines below use `row` without another test, so they rely on `refuse` not coming back.
    const PlanRow* const row = plans().find(wish.shopid());
    if (!row || !calendar::current(Season::GrowthPlan, request.now))
        request.refuse(ErrDefine::Err_Shop_Close);
    if (heldBy(request))
        request.refuse(ErrDefine::Err_Shop_Limit);
    if (HostCity{request}.castleLevel() < row->Castle)
        request.refuse(ErrDefine::Err_Building_Lock);
    // Gold is taken last, when no other reason to refuse is left.
    if (!Goods{request}.layOutGold(row->Price))
        request.refuse(ErrDefine::Err_Gold);
    // Yesterday as the last day lets the first share be fetched on the day of purchase. A plan of
    // Type 7 with a Daily of 100 starts with 7 shares and brings 700 in all.
    keep(request, {row->ShopID, row->Type, players::dayOf(request.now) - 1});
    request.reply(planRecord(request));
}

void fetch(Request& request, const GrowPlanData& wish)
{
    auto held = heldBy(request);
    const std::int64_t today = players::dayOf(request.now);
    // The season is not asked here, so shares can be fetched after the sale. Past this test at
    // least one share is left, because heldBy shows a plan without shares only on its last day.
    if (!held || held->plan != wish.shopid() || held->lastDay == today)
        request.refuse(ErrDefine::Err_CanNot_Receive);
    --held->left;
    held->lastDay = today;
    keep(request, *held);
    // The row of a held plan must stay in the table for as long as players may hold it, as its
    // daily gold is read at each fetch.
    Goods{request}.change(objectCateID::GOLD, certain(plans().find(held->plan)).Daily);
    request.reply(planRecord(request));
}

const Feature growthPlans{R"(
    CREATE TABLE IF NOT EXISTS growth_plan (
        player INTEGER PRIMARY KEY,
        plan INTEGER NOT NULL,
        left INTEGER NOT NULL,
        lastDay INTEGER NOT NULL);
)",
                          {{{CMD_SHOP_MODULE, CTS_GET_GROWPLAN_DATA}, handle(planRecord)},
                           {{CMD_SHOP_MODULE, CTS_REQUEST_ADD_PLAN}, handle<GrowPlanListPB>(buyPlan)},
                           {{CMD_SHOP_MODULE, CTS_GET_GROWPLAN_REWARD}, handle<GrowPlanListPB>(fetch)}}};

}
