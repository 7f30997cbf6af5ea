/*
 * Follows soldiers through a city: trained, dismissed, wounded, healed, hidden and sent away, with
 * the queues and prices that belong to it. Orders go through orders::give and return an error
 * code, while losses are inflicted directly with troops::fall, as no battle is fought here. Time
 * passes when a test calls turn, which is when queued orders are finished. The last test mixes all
 * of this at random and checks after each step that the books agree with the soldiers who are
 * there.
 */
#include "TestCity.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/HospitalLogic.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Orders.h"
#include "host/troop/Troops.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/TroopPB.pb.h"

#include <random>

using namespace std::chrono_literals;

namespace {

constexpr int spearman = 80000;
constexpr int archer = 80001;
constexpr int spikes = 86000;

// A city with a million of each resource, so that prices don't stand in the way, and with its
// kinds of troops opened before the test begins.
struct Barracks : TestCity {
    Barracks()
    {
        for (const int resource :
             {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER, objectCateID::GOLD})
            give(resource, 1e6);
        host->perform(player.id, troops::open);
    }

    using TestCity::give;
    // Without the using line above, this give would hide the one of TestCity that hands out goods.
    template <class Pb>
    int give(int group, int action, const Pb& wish)
    {
        return ask([&](Request& request) { return orders::give(request, group, action, wish); });
    }
    // Training, dismissal and healing use different messages with the same fields, so the message
    // type is a parameter. One entry carries the kind as key and the number as value.
    template <class Pb>
    int order(int action, int troop, std::int64_t count, int mode = ProductionMode::PM_Resources)
    {
        Pb wish;
        auto* entry = wish.add_troop();
        entry->set_key(troop);
        entry->set_value(count);
        wish.set_productionmode(mode);
        return give(CMD_TROOP_MODULE, action, wish);
    }
    int train(int troop, std::int64_t count, int mode = ProductionMode::PM_Resources)
    {
        return order<tutorial::TroopProductPB>(CTS_REQUEST_TROOP_PRODUCT, troop, count, mode);
    }
    int dismiss(int troop, std::int64_t count) { return order<tutorial::TroopProductPB>(CTS_DISMISS_TROOP, troop, count); }
    int heal(int troop, std::int64_t count, int mode = ProductionMode::PM_Resources)
    {
        return order<tutorial::CureTroopPB>(CTS_CURE_TROOP, troop, count, mode);
    }
    // Calls off what runs in the queue of this kind. If nothing runs, the order is sent all the
    // same with the id 0, which lets the random test try that case too.
    int cancel(QueueType kind)
    {
        const auto running = ask([&](Request& request) { return due::findKind(request, kind); });
        tutorial::TimeInfoPB wish;
        wish.set_timeid(running ? running->timeID : 0);
        return give(CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL, wish);
    }
    std::int64_t count(int troop, troops::Place place = troops::home)
    {
        return ask([&](Request& request) { return troops::count(request, troop, place); });
    }
    // Lets soldiers at home fall, a fifth of them dead: of 500, 100 die and 400 are wounded, if
    // there are beds for them.
    void strike(int troop, std::int64_t number)
    {
        host->perform(player.id, [&](Request& request) { troops::fall(request, {{troop, number}}, troops::home, 0.2); });
    }
};

} // namespace

TEST_CASE("soldiers are trained one order at a time, or at once for gold")
{
    Barracks city;
    const auto before = city.count(spearman);
    CHECK(city.train(spearman, 0) == ErrDefine::Err_TroopEmpty);
    CHECK(city.train(spearman, 1'000'000) == ErrDefine::Err_Troop_OverSize);
    CHECK(city.train(84001, 10) == ErrDefine::Err_Building_Lock);
    REQUIRE(city.train(spearman, 100) == 0);
    CHECK(city.train(archer, 10) == ErrDefine::Err_Troop_Queue_Is_Full);
    CHECK(city.train(spikes, 10) == 0);  // the wall has an order of its own
    // An order paid with gold doesn't need the queue, so it passes while 100 spearmen are still in
    // training, and its ten are there at once.
    CHECK(city.train(spearman, 10, ProductionMode::PM_Instant) == 0);
    CHECK(city.count(spearman) == before + 10);
    city.turn(1h);
    // The 100 from the queue have joined the ten that were bought.
    CHECK(city.count(spearman) == before + 110);
    CHECK(city.count(spikes) == 10);

    // Runs in the city as the lines above left it: the hour has emptied the queue, so the archers
    // can be ordered.
    SUBCASE("whoever calls an order off gets half of its price back")
    {
        const auto wood = [&] { return city.owned(objectCateID::WOOD); };
        // The price of a single archer of the first level, in wood, times the eleven that are
        // ordered.
        const double price = TroopLT::GetRecruitCond(archer, 1)->value(objectCateID::WOOD) * 11;
        const double rich = wood();
        const auto archers = city.count(archer);
        REQUIRE(city.train(archer, 11) == 0);
        CHECK(wood() == doctest::Approx(rich - price).epsilon(0.001));
        REQUIRE(city.cancel(QueueType::ArmyProQue) == 0);
        // Half of the price has come back, so half is still missing from what he had before the
        // order.
        CHECK(wood() == doctest::Approx(rich - price / 2).epsilon(0.001));
        CHECK(city.count(archer) == archers);
    }
}

TEST_CASE("the wounded lie in the hospital until they are healed")
{
    Barracks city;
    city.give(spearman, 1000);
    const auto before = city.count(spearman);
    city.strike(spearman, 500);
    CHECK(city.count(spearman) == before - 500);
    // A fifth of the 500 died, so 400 lie here, and an order for 401 must fail.
    CHECK(city.count(spearman, troops::wounded) == 400);
    CHECK(city.heal(spearman, 401) == ErrDefine::Err_NoEnough_Troop);
    REQUIRE(city.heal(spearman, 300) == 0);
    // 300 are being healed and 100 still lie in bed. A second order has to wait, but gold heals 50
    // of them at once, which puts 450 below the old number at home.
    CHECK(city.heal(spearman, 50) == ErrDefine::Err_Troop_Queue_Is_Full);
    CHECK(city.heal(spearman, 50, ProductionMode::PM_Instant) == 0);
    CHECK(city.count(spearman) == before - 450);
    REQUIRE(city.cancel(QueueType::CureProQue) == 0);
    // The 300 go back to bed beside the 50 who are left.
    CHECK(city.count(spearman, troops::wounded) == 350);
    REQUIRE(city.heal(spearman, 350) == 0);
    city.turn(10h);
    // All wounded are home again; what is missing are the 100 dead.
    CHECK(city.count(spearman) == before - 100);

    SUBCASE("whoever finds no bed dies")
    {
        const int beds = city.ask([](Request& request) { return HospitalLogic::GetHospitalInfo(HostCity{request}, HostTroops{request}).MarchSize; });
        city.give(spearman, beds * 3);
        // Four fifths of twice the beds would be wounded, 1.6 for each bed. The hospital was empty
        // before, so it is filled exactly and the rest die.
        city.strike(spearman, beds * 2);
        CHECK(city.count(spearman, troops::wounded) == beds);

        // The wounded of an army die after its battle's report was written: their lord reads of them once more.
        city.host->perform(city.player.id, [](Request& request) {
            // With a share of 0 nobody dies in the field: all 70 are wounded in army 7. They come
            // home to a full hospital, and the letter counts them as dead.
            troops::move(request, {{spearman, 70}}, troops::home, troops::away(7));
            troops::fall(request, {{spearman, 70}}, troops::away(7), 0);
            troops::comeHome(request, 7);
        });
        const std::string written = city.ask([](Request& request) {
            return request.db()
                .value<std::string>("SELECT letter FROM mail WHERE player = ? AND kind = ?", request.player, int{MessageType::MAIL_TROOP_DEATH})
                .value();
        });
        tutorial::Mail letter;
        REQUIRE(letter.ParseFromString(written));
        CHECK(letter.deathtroop().troop(0).value() == 70);

        city.host->perform(city.player.id,
                           [](Request& request) { buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::Protection, 1}}, 24h); });
        // Of these 100, 20 die and 80 are wounded. They are taken in above the number of beds as
        // long as the protection lasts.
        city.strike(spearman, 100);
        CHECK_MESSAGE(city.count(spearman, troops::wounded) == beds + 80, "surgeons need no bed");
    }
}

TEST_CASE("a young city without a hospital loses only the dead")
{
    TestCity city{FirstCity::New};
    const auto fate = city.ask([](Request& request) { return troops::fall(request, {{spearman, 90}}, troops::home, 1.0 / 3); });
    // A third of 90 is 30. The other 60 are not lost, though there is no hospital to take them:
    // 170 of 200 soldiers remain.
    CHECK(fate.dead.at(spearman) == 30);
    CHECK(city.owned(spearman) == 200 - 30);
}

TEST_CASE("kinds that ask for a building open with it, all others take their pieces")
{
    Barracks city;
    const auto level = [&](int troop) { return city.ask([&](Request& request) { return troops::level(request, troop); }); };
    const auto raise = [&](int troop) {
        tutorial::TroopPB wish;
        wish.mutable_troopid()->set_objectid(troop);
        return city.give(CMD_TROOP_MODULE, CTS_UPGRADE_TROOP, wish);
    };
    CHECK(level(archer) == 1);  // its barracks stands
    constexpr int gathered = 80004;
    CHECK(level(gathered) == 0);
    CHECK(raise(gathered) == ErrDefine::Err_Not_Enough);
    // The first entry of the condition names the kind and number of pieces. Exactly that many are
    // given, so that none may be left afterwards.
    const auto& pieces = TroopLT::GetUnlockCond(gathered, 1)->front();
    city.give(pieces.key, pieces.value);
    CHECK(raise(gathered) == 0);
    CHECK(level(gathered) == 1);
    CHECK(city.owned(pieces.key) == 0);
}

TEST_CASE("random orders for a simulated month lose and double no soldier")
{
    Barracks city;
    city.give(objectCateID::GOLD, 1e7);
    const std::vector<int> kinds{spearman, archer, 80002, 80003, spikes, 81000};
    std::mt19937 random{5};
    // Counts the orders that were accepted. If nearly all were refused, the books would agree
    // without having been tested, so the end asks for more than 500.
    int granted = 0;
    for (int i = 0; i < 3000; ++i) {
        const int troop = kinds[random() % kinds.size()];
        // From 0 to 399, so empty orders are tried as well.
        const std::int64_t count = random() % 400;
        const int mode = random() % 3 ? ProductionMode::PM_Resources : ProductionMode::PM_Instant;
        switch (random() % 9) {
        case 0:
        case 1: granted += city.train(troop, count, mode) == 0; break;
        case 2: granted += city.heal(troop, count, mode) == 0; break;
        case 3: granted += city.dismiss(troop, count / 20) == 0; break;
        case 4: granted += city.cancel(random() % 2 ? QueueType::ArmyProQue : QueueType::CureProQue) == 0; break;
        // Capped at those who are at home, since troops::fall is told of soldiers and isn't an
        // order that may be refused.
        case 5: city.strike(troop, std::min(count, city.count(troop))); break;
        case 6: {
            tutorial::BunkerDataPB wish;
            wish.set_timeindex(2);
            auto* entry = wish.add_trooplist();
            entry->set_key(troop);
            entry->set_value(count);
            granted += city.give(CMD_CITY_MODULE, CTS_REQUEST_PROTECT_TROOP, wish) == 0;
            break;
        }
        case 7:
            city.host->perform(city.player.id, [&](Request& request) {
                // Whoever leaves falls at once in army 7, two fifths of them dead. Several groups
                // may gather there before the default case brings the army home.
                const Soldiers leaving{{troop, std::min(count, troops::count(request, troop))}};
                troops::move(request, leaving, troops::home, troops::away(7));
                troops::fall(request, leaving, troops::away(7), 0.4);
            });
            break;
        default: city.host->perform(city.player.id, [](Request& request) { troops::comeHome(request, 7); }); break;
        }
        // 0 to 29 minutes, 14.5 on average, make about 30 days of 3000 steps.
        city.turn(std::chrono::minutes{random() % 30});
        city.host->perform(city.player.id, [&](Request& request) {
            for (const int kind : kinds) {
                const auto book = troops::book(request, kind);
                std::int64_t everywhere = 0;
                // The list has to name all places where a soldier can be. One that is left out
                // would look like a loss.
                for (const troops::Place place :
                     {troops::home, troops::wounded, troops::healing, troops::hidden, troops::away(7), troops::away(7, TroopState::Troop_Injured)})
                    everywhere += troops::count(request, kind, place);
                // For each kind, whoever was raised and neither dismissed nor killed must be in
                // one of these places. A sum that is too small shows a lost soldier, one that is
                // too large a doubled one.
                REQUIRE(book.raised - book.dismissed - book.dead == everywhere);
            }
        });
    }
    CHECK(granted > 500);
}
