#include "Armies.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/objectCateID.h"
#include "app/logic/march/MarchLogic.h"
#include "engine/base/Scheduler.h"
#include "host/city/Construction.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Production.h"
#include "host/login/Accounts.h"
#include "host/player/People.h"
#include "host/rank/Rankings.h"
#include "host/throne/Throne.h"
#include "host/troop/Troops.h"
#include "host/world/World.h"

#include <fmt/format.h>

#include <algorithm>

using namespace objectCateID;

// What friends, rivals and a throne add to one's own work, and accounts that somebody makes up.
namespace {

// Two cities as the host makes them: of a lord whom nobody plays, beside a player with castle 20; and a young one that has grown for some days.
struct Neighbours {
    std::vector<RoundBattle::Troops> garrison;
    Basket stores, open;  // in all, and without what his storehouse hides
    Basket harvest;       // of the new city, in a day

    Neighbours()
    {
        constexpr int castle = 20;
        constexpr double power = 500'000;
        const engine::Scheduler time{engine::Clock::Kind::Virtual};
        Host host{":memory:", time};
        host.firstCity = FirstCity::New;
        PlayerId player = 0, madeUp = 0;
        host.perform(0, [&](Request& request) { player = accounts::addRole(request, "anna", 1); });
        host.firstCity = FirstCity::Grown;
        host.perform(0, [&](Request& request) { madeUp = accounts::addRole(request, "made up", 1); });
        for (auto row = host.db().query("SELECT resource, perHour FROM resource WHERE player = ?", madeUp); row.step();)
            harvest[row.get<int>(0)] = 24 * std::max(0.0, row.get<double>(1));
        host.perform(player, [&](Request& request) {
            world::cityOf(request);
            request.db().run("UPDATE building SET lv = ? WHERE player = ? AND kind = ?", castle, player, int{Build_Cate::Build_Castle});
            Goods{request}.change(POWER, power);
        });
        host.perform(player, [&](Request& request) {
            const std::vector<PlayerId> lords = people::lordsOf(1);
            const PlayerId best = *std::ranges::max_element(lords, {}, [](PlayerId lord) { return people::castleOf(lord, castle); });
            people::meet(request, best);
            const Request lord = request.about(best);
            for (const auto& [troop, count] : troops::in(lord, troops::home))
                garrison.push_back({.troop = troop, .lv = 1, .count = count});
            const PairList& hidden = BuildLT::GetResourceAmount(Build_Cate::Build_Storehouse, HostCity{lord}.castleLevel());
            for (const int resource : production::resources()) {
                stores[resource] = production::amount(lord, resource);
                open[resource] = std::max(0.0, stores[resource] - hidden.value(resource));
            }
        });
    }
};
const Neighbours& neighbours()
{
    static const Neighbours all;
    return all;
}

// With friends who play one reaches all steps and is first each day. Among lords whom nobody plays it is the first step, and a
// place in the middle.
const Exchanges contestsOfAlliances{[](std::vector<Exchange>& all) {
    std::map<int, std::vector<PairList>> steps;
    readTable("L_AllianceActivationReward", [&steps](const TableRow& row) { steps[row.integer("ActivityID")].push_back(row.pairs("Prize")); });
    for (std::size_t i = 0; i < steps.begin()->second.size(); ++i) {
        Exchange reached{.what = fmt::format("step {} of an alliance's contest", i + 1), .perDay = 1, .usual = i == 0 ? 1.0 : 0.0};
        for (const auto& [contest, prizes] : steps)
            add(reached.gives, prizes.at(i), 1.0 / double(steps.size()));
        all.push_back(std::move(reached));
    }
    const auto& brackets = rankings::bracketsOf(RankingListType::RL_ALLIANCE_EVENT);
    for (const rankings::Bracket& bracket : brackets) {
        Exchange ranked{.what = fmt::format("an alliance's rank {} in a contest", bracket.last),
                        .perDay = bracket.first == 1 ? 1 : once,
                        .usual = &bracket == &brackets.back() ? 1.0 : 0.0};
        add(ranked.gives, bracket.reward);
        if (ranked.perDay != once || ranked.usual > 0)
            all.push_back(std::move(ranked));
    }
}};

const Exchanges afterDefeats{[](std::vector<Exchange>& all) {
    readTable("L_LostReward", [&all](const TableRow& row) {
        Exchange comfort{.what = fmt::format("comfort after defeat {}", row.integer("Limit") + 1), .perDay = 1};
        add(comfort.gives, row.pairs("Reward"));
        all.push_back(std::move(comfort));
    });
}};

const Exchanges fromOthers{[](std::vector<Exchange>& all) {
    constexpr double way = 0.5, oneOrder = 1.0 / 60;  // hours
    // What a lord has lost is back after a week.
    const double visitsADay = double(people::lordsOf(1).size()) / 7;
    if (const auto won = victoryOver(neighbours().garrison)) {
        Exchange plunder{.what = "plundering a lord whom nobody plays", .takes = won->losses, .perDay = visitsADay};
        plunder.takes[time_goods::ArmyHour] += way;
        plunder.takes[time_goods::WatchedHour] += way / MarchLogic::mostArmies;
        double open = 0;
        for (const auto& [resource, count] : neighbours().open)
            open += count;
        for (const auto& [resource, count] : neighbours().open)
            plunder.gives[resource] += count * std::min(1.0, won->load / std::max(1.0, open));
        all.push_back(std::move(plunder));
    }
    Exchange tax{.what = "a king's tax", .perDay = throne::taxesOfADay, .isApart = true};
    for (const auto& [resource, count] : neighbours().stores)
        tax.gives[resource] = count * throne::taxShare;
    all.push_back(std::move(tax));

    // As many as one address may found at once. What they were given stays with them, and a cart takes a toll.
    constexpr int accounts = 50;
    Exchange carts{.what = "the harvest of accounts that somebody makes up",
                   .takes = {{time_goods::WatchedHour, accounts * oneOrder}},
                   .perDay = 1,
                   .isApart = true};
    for (const auto& [resource, count] : neighbours().harvest)
        carts.gives[resource] = accounts * count * (1 - BuildLT::GetTax(Build_Cate::Build_Market, 1));
    all.push_back(std::move(carts));
}};

}
