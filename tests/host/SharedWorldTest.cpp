/*
 * Plays players who try to gain more than the rules allow: by plundering or emptying new accounts,
 * by splitting orders, by sending single soldiers again and again, or by orders that no screen
 * offers. Most steps give orders directly inside a host request and then compare what is owned
 * with a bound worked out beforehand. Time passes only where a test lets it, so marches and carts
 * arrive during those calls. Several tests also require that enough orders succeeded, since a host
 * that refused everything would keep every bound.
 */
#include "TestCity.h"
#include "TestKingdom.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "host/city/Prison.h"
#include "host/core/Production.h"
#include "proto/ChatDataPB.pb.h"
#include "proto/MergeEquipPB.pb.h"
#include "proto/RoulettePB.pb.h"
#include "proto/ShopPB.pb.h"
#include "proto/TroopPB.pb.h"
#include "proto/StoreHouse.pb.h"

#include <map>
#include <random>

using namespace std::chrono_literals;

// A world is shared with strangers, and some of them know every trick.

TEST_CASE("a new account is worth nothing to any other")
{
    TestKingdom kingdom{1};
    const PlayerId robber = kingdom.players.front();
    // This has to be set before the role is added, since the test is about a city founded under
    // this setting.
    kingdom.host->firstCity = FirstCity::New;
    const PlayerId newcomer = kingdom.ask(0, [](Request& request) { return accounts::addRole(request, "made up", 1); });
    // Adds up gold and every resource of one player, so that a loss in any of them shows in a
    // single number unless another has grown as much.
    const auto goods = [&](PlayerId player) {
        return kingdom.ask(player, [](Request& request) {
            double sum = Goods{request}.ownedCount(objectCateID::GOLD);
            for (const int resource : production::resources())
                sum += production::amount(request, resource);
            return sum;
        });
    };
    const double before = goods(newcomer);
    // The newcomer must own plenty, or a robber who takes nothing would prove nothing.
    REQUIRE(before > 400'000);
    kingdom.on(newcomer, [](Request& request) { orders::give(request, CMD_BUFF_MODULE, CTS_DEL_FREEWAR, tutorial::SingleDataPB{}); });
    kingdom.on(newcomer, [](Request& request) {
        // With no soldiers left at home, the goods cannot owe their safety to a defence that won.
        for (const auto& [troop, count] : troops::in(request, troops::home))
            Goods{request}.change(troop, -static_cast<double>(count));
    });
    REQUIRE(kingdom.march(robber, kingdom.city(newcomer), 2500) == 0);
    kingdom.pass(20min, 10s);
    REQUIRE(kingdom.armies(robber).empty());
    // One letter of this kind has to have reached the robber, so that a march which led to nothing
    // is not mistaken for a raid that found nothing.
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM mail WHERE kind = 11 AND player = " + std::to_string(robber)) == 1);
    // The goods may have grown while time passed, so only a loss counts as a failure.
    CHECK(goods(newcomer) >= before);

    // Both join the same alliance, so that the refusals below cannot come from their being
    // strangers.
    for (const PlayerId player : {robber, newcomer})
        kingdom.host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, 1, 2509)", player);
    kingdom.on(newcomer, [&](Request& request) {
        city::place(request, Build_Cate::Build_Market, 1, 900);
        tutorial::ArmyPB cart;
        *cart.mutable_targetpos() = world::cityOf(request.about(robber)).point();
        cart.add_resource()->set_key(objectCateID::WOOD);
        cart.mutable_resource(0)->set_value(1000);
        // He owns wood from the start, yet cannot send 1000 of it. After exactly 1000 more have
        // come in through production, the same cart is accepted.
        CHECK(orders::give(request, CMD_ARMY_MODULE, CTS_REQUSET_ARMY_BUSINESS, cart) == ErrDefine::Err_First_Goods);
        production::add(request, objectCateID::WOOD, 1000);  // what he has earned is his to give
        CHECK(orders::give(request, CMD_ARMY_MODULE, CTS_REQUSET_ARMY_BUSINESS, cart) == 0);

        tutorial::RedPackSendPB bag;
        bag.mutable_data()->set_totlemoney(200);
        bag.mutable_data()->set_totlecount(5);
        bag.mutable_data()->set_type(ChatType::UNION_CHAT);
        CHECK(orders::give(request, CMD_ROULETTE_MODULE, CTS_SEND_RED_PACK, bag) != 0);

        // The same request continues in the robber's name, because the prison has to stand in his
        // city and not in the newcomer's.
        Request captor = request.as(robber);
        city::place(captor, Build_Cate::Build_Prison, 10, 901);
        CHECK_FALSE(prison::capture(captor, newcomer, heroes::all(request).front().id));
    });
}

// Four poor cities are given, earn, spend, lose and send wood at random. The test keeps its own
// account in owned and compares it with what the cities still hold: the difference is what has
// left them, and it may never exceed what they earned.
TEST_CASE("whatever young cities are given, no more than they earn ever leaves them")
{
    TestKingdom kingdom{2};
    const PlayerId robber = kingdom.players[0], collector = kingdom.players[1];
    kingdom.host->firstCity = FirstCity::New;
    std::vector<PlayerId> mules;
    for (int i = 0; i < 4; ++i)
        kingdom.on(0, [&](Request& request) { mules.push_back(accounts::addRole(request, "mule" + std::to_string(i), 1)); });
    std::vector<PlayerId> friends = mules;
    friends.push_back(collector);
    for (const PlayerId player : friends)
        kingdom.host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, 1, 2509)", player);
    for (const PlayerId mule : mules)
        kingdom.on(mule, [](Request& request) {
            // Without other buildings no harvest adds wood that the account in owned knows nothing
            // of.
            request.db().run("DELETE FROM building WHERE player = ? AND kind != ?", request.player, int{Build_Cate::Build_Castle});  // no harvest
            city::place(request, Build_Cate::Build_Market, 30, 900);
            for (const auto& [troop, count] : troops::in(request, troops::home))
                Goods{request}.change(troop, -static_cast<double>(count));
            orders::give(request, CMD_BUFF_MODULE, CTS_DEL_FREEWAR, tutorial::SingleDataPB{});
        });
    constexpr int wood = objectCateID::WOOD;
    // Wood loaded on a cart still belongs to the mules, so it is counted with the stores. What one
    // mule sends another therefore never counts as gone, while a delivery to the collector does.
    const auto there = [&] {
        double sum = 0;
        for (const PlayerId mule : mules)
            kingdom.on(mule, [&](Request& request) {
                sum += production::amount(request, wood);
                for (const Army& army : marches::armiesOf(request))
                    sum += army.load.contains(wood) ? static_cast<double>(army.load.at(wood)) : 0;
            });
        return sum;
    };
    // The fixed seed gives the same sequence of numbers in each run, so a failure can be repeated.
    std::mt19937 random{9};
    double owned = there(), earned = 0;
    int carts = 0;
    for (int i = 0; i < 400; ++i) {
        const PlayerId mule = mules[random() % mules.size()];
        const auto count = static_cast<double>(random() % 30'000);
        const auto order = random() % 6;
        kingdom.on(mule, [&](Request& request) {
            if (order == 0) {
                // A gift raises owned but not earned. A gift of 20,000 leaves the difference as it
                // was, and none of it may leave later except by being spent.
                Goods{request}.change(wood, count);
                owned += count;
            } else if (order == 1) {
                production::add(request, wood, count / 10);
                owned += count / 10;
                earned += count / 10;
            } else if (order == 2 && Goods{request}.pay(wood, count)) {
                owned -= count;
            } else if (order > 3) {
                tutorial::ArmyPB cart;
                *cart.mutable_targetpos() = world::cityOf(request.about(friends[random() % friends.size()])).point();
                cart.add_resource()->set_key(wood);
                // The cast drops the fraction: a count of 12,345 sends 1234 wood. The cart may be
                // refused, and only accepted ones are counted.
                cart.mutable_resource(0)->set_value(static_cast<std::int64_t>(count / 10));
                carts += orders::give(request, CMD_ARMY_MODULE, CTS_REQUSET_ARMY_BUSINESS, cart) == 0;
            }
        });
        if (order == 3)
            kingdom.march(robber, kingdom.city(mule), 2500);
        kingdom.pass(std::chrono::minutes{random() % 20});
        // If 1200 was earned and 300 has reached the collector, the difference is 300 and the
        // limit 1201. The extra 1 leaves room for rounding.
        REQUIRE(owned - there() <= earned + 1);
    }
    CHECK(carts > 20);
    // More than a third of the earnings must really have left, which shows that honest trade is
    // not stifled by the limit.
    CHECK(owned - there() > earned / 3);
}

// Each kind of order is given sixty times for one piece and once for sixty, each time in a fresh
// city with the same goods. Rounding a price or a time in the buyer's favour on each small order
// would leave more of something in the first city.
TEST_CASE("many small orders never bring more than a large one")
{
    constexpr int many = 60;
    // This wood is the good that the order for using things consumes; objectCateID::WOOD is the
    // resource, and both are counted below.
    constexpr int speedUp = 46000, wood = 91001;
    struct Order {
        const char* name;
        int (*give)(Request& request, std::int64_t count);
    };
    // Being static, this can be used by the lambdas in the table without a capture, and only
    // lambdas without captures turn into the plain function pointer that Order holds.
    static constexpr auto buy = [](Request& request, std::int64_t count, bool isUsed, int good) {
        tutorial::ShopPB wish;
        wish.set_shopid(good);
        wish.set_count(count);
        wish.set_use(isUsed);
        return orders::give(request, CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish);
    };
    static constexpr auto train = [](Request& request, std::int64_t count) {
        tutorial::TroopProductPB wish;
        wish.set_productionmode(ProductionMode::PM_Instant);
        wish.add_troop()->set_key(spearman);
        wish.mutable_troop(0)->set_value(count);
        return orders::give(request, CMD_TROOP_MODULE, CTS_REQUEST_TROOP_PRODUCT, wish);
    };
    const Order orders[]{
        {"buying", [](Request& request, std::int64_t count) { return buy(request, count, false, 120059); }},
        {"buying and using", [](Request& request, std::int64_t count) { return buy(request, count, true, 120039); }},
        {"using",
         [](Request& request, std::int64_t count) {
             tutorial::UsePB wish;
             wish.set_useid(wood);
             wish.set_count(count);
             return orders::give(request, CMD_STORE_HOUSE, CTS_REQUEST_USE_OBJECT, wish);
         }},
        {"training at once", train},
        {"training at once, with nothing in store",
         [](Request& request, std::int64_t count) {
             // The stores are emptied inside the order, so each of the sixty small ones starts
             // from nothing, just as the large one does.
             for (const int resource : production::resources())
                 production::add(request, resource, -production::amount(request, resource));
             return train(request, count);
         }},
        {"healing at once",
         [](Request& request, std::int64_t count) {
             tutorial::CureTroopPB wish;
             wish.set_productionmode(ProductionMode::PM_Instant);
             wish.add_troop()->set_key(spearman);
             wish.mutable_troop(0)->set_value(count);
             return orders::give(request, CMD_TROOP_MODULE, CTS_CURE_TROOP, wish);
         }},
    };
    for (const Order& order : orders) {
        CAPTURE(order.name);
        const auto ownedAfter = [&](int times, std::int64_t count) {
            TestCity city;
            return city.ask([&](Request& request) {
                Goods goods{request};
                goods.change(objectCateID::GOLD, 100'000);
                goods.change(wood, many);
                goods.change(spearman, many);
                // These soldiers are the patients for the healing order; the other orders get them
                // too, so that all start alike.
                troops::move(request, {{spearman, many}}, troops::home, troops::wounded);
                // Every order has to succeed, or the two cities would be compared after unequal
                // amounts of work.
                for (int i = 0; i < times; ++i)
                    REQUIRE(order.give(request, count) == 0);
                std::map<int, double> owned;
                for (const int object : {objectCateID::GOLD, speedUp, wood, spearman, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE,
                                         objectCateID::ORE, objectCateID::SILVER})
                    owned[object] = goods.ownedCount(object);
                return owned;
            });
        };
        const auto small = ownedAfter(many, 1), large = ownedAfter(1, many);
        // Both maps are filled from the same list of objects, so at finds each key.
        for (const auto& each : small)
            CHECK_MESSAGE(each.second <= large.at(each.first), "of ", each.first);
    }
}

// A single soldier is sent to the same field as soon as the last one is back. Whatever he brings
// in two hours of such trips may be one piece at most, so short visits cannot each be rounded up
// to a find.
TEST_CASE("one soldier who comes again and again finds no more on a field than an army that stays")
{
    TestKingdom kingdom{1};
    const PlayerId player = kingdom.players.front();
    const Tile field = kingdom.nearest(player, MapBlockCate::Block_Resources, 30306)->tile;
    const auto materials = [&] {
        // The sum over no rows is null in SQL, and coalesce turns it into 0 for a player without
        // such items.
        return number(kingdom.host->db(),
                      "SELECT coalesce(sum(count), 0) FROM item WHERE object BETWEEN 70000 AND 70999 AND player = " + std::to_string(player));
    };
    const auto before = materials();
    int marches = 0;
    for (int i = 0; i < 720; ++i) {  // two hours
        // A new march starts only when no army is out, and only accepted ones are counted.
        if (kingdom.armies(player).empty())
            marches += kingdom.march(player, field, 1) == 0;
        kingdom.pass(10s, 10s);
    }
    CHECK(marches > 50);
    CHECK(materials() <= before + 1);
}

TEST_CASE("a changed client is refused what no screen offers")
{
    TestCity city;
    city.host->perform(city.player.id, [](Request& request) {
        constexpr int seal = 58513, heroForSeals = 134108, trialHero = 10013;
        Goods{request}.change(seal, 1000);
        const auto buy = [&](std::int64_t count) {
            tutorial::ShopPB wish;
            wish.set_shopid(heroForSeals);
            wish.set_count(count);
            return orders::give(request, CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish);
        };
        // He has seals enough to try, and the same purchase for one succeeds next, so the count is
        // what is refused.
        CHECK(buy(100) != 0);  // whom one may have once
        CHECK(buy(1) == 0);
        CHECK(heroes::has(request, trialHero));
        CHECK(buy(1) != 0);

        tutorial::ArmyPB army;
        army.set_zoneid(300000);
        Hero leader = heroes::all(request).front();
        // Both rows name the same leader, which makes him stand in two places at once.
        for (const int troop : {spearman, 80001}) {
            auto& row = *army.add_trooplist();
            row.set_troopid(troop);
            row.set_count(100);
            setObjectId(row.mutable_heroid(), leader.id);
        }
        const auto fight = [&] { return orders::give(request, CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONE_BATTLE, army); };
        CHECK(fight() == ErrDefine::Err_HeroIsNotIdle);  // in two places
        // With one row left, only the state of the leader decides between refusal and battle.
        army.mutable_trooplist()->RemoveLast();
        leader.base().set_state(HeroState::Dead);
        // leader is a copy, so a new state reaches the host only through this update.
        heroes::update(request, leader);
        CHECK(fight() == ErrDefine::Err_HeroIsNotIdle);
        leader.base().set_state(HeroState::Idle);
        heroes::update(request, leader);
        CHECK(fight() == 0);

        const auto forge = [&] { return orders::give(request, CMD_EQUIP_CARD, CTS_MERGE_EQUIP, tutorial::MergeEquipPB{}); };
        // The empty order may fail for another reason while the smithy stands; only after the
        // building is deleted must the missing building be the answer.
        CHECK(forge() != ErrDefine::Err_Not_Found_Building);
        request.db().run("DELETE FROM building WHERE player = ? AND kind = ?", request.player, int{Build_Cate::Build_Smithy});
        CHECK(forge() == ErrDefine::Err_Not_Found_Building);
    });
}
