/*
 * Plays the games of chance, which are chests, roulette and the goblin's wheels, and compares what
 * the player gains with the tables they draw from. Luck adds short calls to TestCity that send a
 * wish and hand back the decoded answer. Some cases follow a few steps and check states, prices
 * and refusals. Two others draw many thousand times inside the host, without the client's
 * messages, and compare the sums with averages worked out from the tables.
 */
#include "TestCity.h"

#include "app/config/chest/ChestsLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/objectCateID.h"
#include "app/logic/chest/ChestLogic.h"
#include "host/chest/Chests.h"
#include "host/core/Chance.h"
#include "host/core/Orders.h"
#include "host/event/Calendar.h"
#include "proto/ChestPB.pb.h"
#include "proto/RoulettePB.pb.h"

#include <map>
#include <set>

using namespace std::chrono_literals;

namespace {

struct Luck : TestCity {
    tutorial::ChestDataPB chests() { return player.ask<tutorial::ChestDataPB>(CMD_CHEST_MODULE, CTS_REQUEST_CHEST_DATA, tutorial::ChestDataPB{}); }
    // Returns just the error, 0 for success. For GetDrop, ActiveDrop and AtOnceOpen the number is
    // a place counted from 0; for SelsectFree it is a choice counted from 1.
    int operate(int type, int number = 0)
    {
        tutorial::ChestOperatePB wish;
        wish.set_type(type);
        wish.set_infonum(number);
        return player.ask<tutorial::ChestOperatePB>(CMD_CHEST_MODULE, CTS_CHEST_OPREATE, wish).err();
    }
    // Waits for the answer under action + 1, so it fits only questions whose answer has the number
    // right after their own.
    template <class Answer>
    Answer roulette(int action, int kind = 0)
    {
        tutorial::RoulettePB wish;
        wish.set_rewardtype(kind);
        return player.ask<Answer>(CMD_ROULETTE_MODULE, action, wish, action + 1);
    }
};

}

TEST_CASE("gold opens a chest's place for a while, and for twice as long when paid twice")
{
    Luck luck;
    // Looks for the first place that is still shut. The index counts from 0, while priceOfPlace
    // counts from 1, hence the closed + 1 below.
    int closed = 0;
    while (luck.chests().dropchestlist(closed).isunlock())
        ++closed;
    tutorial::ChestSlotUnlock wish;
    wish.set_index(closed);
    const auto unlock = [&] { return luck.player.ask<tutorial::ChestSlotUnlock>(CMD_CHEST_MODULE, CTS_CHEST_UNLOCK_SLOT, wish).err(); };
    const double gold = luck.owned(objectCateID::GOLD);
    const auto price = static_cast<double>(ChestLogic::priceOfPlace(closed + 1));
    CHECK(unlock() == 0);
    const int once = luck.chests().dropchestlist(closed).slotcountdown();
    CHECK(once > 0);
    // Paying again for an open place isn't refused but adds the same time once more, at the same
    // price. The exact comparison below needs the countdown to lose no second in between.
    CHECK(unlock() == 0);
    CHECK(luck.owned(objectCateID::GOLD) == gold - 2 * price);
    const auto place = luck.chests().dropchestlist(closed);
    CHECK(place.isunlock());
    CHECK(place.slotcountdown() == 2 * once);
    // One second beyond the end, so that the place has surely shut again.
    luck.pass(std::chrono::seconds{place.slotcountdown() + 1});
    CHECK_FALSE(luck.chests().dropchestlist(closed).isunlock());
}

TEST_CASE("chests open one after the other, and at once for gold")
{
    Luck luck;
    auto chests = luck.chests();
    REQUIRE(chests.dropchestlist_size() == 6);
    CHECK(chests.dropchestlist(0).chestid() == 137011);
    CHECK(chests.dropchestlist(1).chestid() == 137012);
    // This chest hasn't been started, so it can't be taken; the next line tries to start a place
    // that holds no chest.
    CHECK(luck.operate(ChestsType::GetDrop, 0) == ErrDefine::Err_CanNot_Receive);
    CHECK(luck.operate(ChestsType::ActiveDrop, 5) == ErrDefine::Err_CanNot_Receive);
    CHECK(luck.operate(ChestsType::ActiveDrop, 0) == 0);
    // The chest in place 0 is opening, and a second can't be started beside it. Opening at once
    // for gold, below, isn't held up by that.
    CHECK(luck.operate(ChestsType::ActiveDrop, 1) == ErrDefine::Err_CanNot_Receive);

    const double gold = luck.owned(objectCateID::GOLD);
    CHECK(luck.operate(ChestsType::AtOnceOpen, 1) == 0);
    const double spent = static_cast<double>(ChestLogic::openNowPrice(137012, 3600));
    CHECK(spent == 30);
    // The chest itself holds 6 to 10 gold, so the price of 30 leaves the player with 20 to 24 less
    // than before.
    CHECK(luck.owned(objectCateID::GOLD) >= gold - spent + 6);  // what lies in it
    CHECK(luck.owned(objectCateID::GOLD) <= gold - spent + 10);

    luck.pass(30min);
    CHECK(luck.operate(ChestsType::GetDrop, 0) == 0);
    // Taking the chest has emptied its place, so a second try finds nothing. An empty place shows
    // the chest id 0.
    CHECK(luck.operate(ChestsType::GetDrop, 0) == ErrDefine::Err_CanNot_Receive);
    chests = luck.chests();
    CHECK(chests.dropchestlist(0).chestid() == 0);
    CHECK(chests.integralchest() == 3);
}

TEST_CASE("a chest that finds no place waits for one, and the next to vanish moves up first")
{
    Luck luck;
    luck.ask([](Request& request) {
        // Taking away the whole VIP level leaves four of the six places open, so that the chests
        // added below run out of room.
        Goods{request}.changePlain({objectCateID::VIP_LV, 0}, -Goods{request}.ownedCount(objectCateID::VIP_LV));
        for (int chest = 137021; chest <= 137024; ++chest)  // with the first two there are six for four places
            chests::add(request, chest);
        // 137021 and 137022 have filled places 2 and 3, and 137023 and 137024 the two waiting
        // places. Nothing is left for this one.
        chests::add(request, 137031);  // lost
        return true;
    });
    auto chests = luck.chests();
    CHECK(chests.dropchestlist(3).chestid() == 137022);
    CHECK_FALSE(chests.dropchestlist(4).isunlock());
    CHECK(chests.tempchestlist(0).chestid() == 137023);
    CHECK(chests.tempchestlist(1).chestid() == 137024);
    // Opening the chest in place 0 frees that place, and the first in the waiting list moves into
    // it. The other one is then thrown away by its waiting place 1.
    CHECK(luck.operate(ChestsType::AtOnceOpen, 0) == 0);
    chests = luck.chests();
    CHECK(chests.dropchestlist(0).chestid() == 137023);
    CHECK(luck.operate(ChestsType::AbandomTempChest, 1) == 0);
    CHECK(luck.chests().tempchestlist(1).chestid() == 0);
}

TEST_CASE("the free chest holds what was chosen, after its time")
{
    Luck luck;
    // Nothing has been chosen yet, so there is nothing to take. After the choice the same call is
    // refused again, this time because the waiting time isn't over.
    CHECK(luck.operate(ChestsType::Free) == ErrDefine::Err_CanNot_Receive);
    CHECK(luck.operate(ChestsType::SelsectFree, 10) == ErrDefine::Err_CanNot_Receive);
    CHECK(luck.operate(ChestsType::SelsectFree, 2) == 0);
    // A choice once made can't be changed for another.
    CHECK(luck.operate(ChestsType::SelsectFree, 3) == ErrDefine::Err_CanNot_Receive);
    CHECK(luck.operate(ChestsType::Free) == ErrDefine::Err_CanNot_Receive);
    // Choices count from 1 and the table from 0, so choice 2 is entry 1.
    const int gift = ChestsLT::Boxfreereward()[1].key;
    const double before = luck.owned(gift);
    luck.pass(8h);
    CHECK(luck.operate(ChestsType::Free) == 0);
    CHECK(luck.owned(gift) == before + 1);
    // Taking the gift clears the choice, so the next free chest needs a new one.
    CHECK(luck.chests().freechestselected() == 0);
}

TEST_CASE("what the roulette has drawn waits to be taken, once")
{
    Luck luck;
    // Brings the chips to exactly 500, whatever the city started with. Ten spins cost 400, which
    // leaves the 100 checked below.
    luck.give(objectCateID::CHIP_COIN, 500 - luck.owned(objectCateID::CHIP_COIN));
    const auto spun = luck.roulette<tutorial::RoulettePB>(CTS_BEGIN_RAND_ROULETTE, SpinKind::RouletteTen);
    CHECK(spun.rewardflag());
    CHECK(spun.rewardlist_size() == 10);
    CHECK(luck.owned(objectCateID::CHIP_COIN) == 100);
    // The prizes of the last spin are still waiting, and until they are taken no new spin begins.
    CHECK(luck.roulette<tutorial::RoulettePB>(CTS_BEGIN_RAND_ROULETTE).err() == ErrDefine::Err_CanNot_Receive);

    // The same prize may come up several times in ten spins, so the counts are added up by object.
    std::map<int, double> won;
    for (const auto& prize : spun.rewardlist())
        won[static_cast<int>(prize.key())] += static_cast<double>(prize.value());
    // Read after the spin was paid for: if chips are among the prizes, the price must not be mixed
    // into the gain.
    std::map<int, double> before;
    for (const auto& [object, count] : won)
        before[object] = luck.owned(object);
    // Asking for the list shows that prizes still wait and doesn't use them up; taking them clears
    // the flag.
    CHECK(luck.roulette<tutorial::RoulettePB>(CTS_REQUEST_ROULETTE_LIST).rewardflag());
    CHECK_FALSE(luck.roulette<tutorial::RoulettePB>(CTS_GET_ROULETTE_REWARD).rewardflag());
    for (const auto& [object, count] : won)
        CHECK(luck.owned(object) == before[object] + count);
    CHECK(luck.roulette<tutorial::RoulettePB>(CTS_GET_ROULETTE_REWARD).err() == ErrDefine::Err_CanNot_Receive);

    const auto forGold = luck.roulette<tutorial::RoulettePB>(CTS_BEGIN_RAND_ROULETTE, SpinKind::RouletteEx);
    REQUIRE(forGold.exrewardlist_size() == 4);
    // The first of the four extra entries has to be the prize that was really won.
    CHECK(forGold.exrewardlist(0).key() == forGold.rewardlist(0).key());
}

TEST_CASE("the roulette hits each cell as often as its table says")
{
    std::map<int, double> share;  // of each cell, over all rows that take turns
    int rows = 0;
    readTable("L_Roulette", [&](const TableRow& row) {
        ++rows;
        for (const Pair& cell : row.pairs("BaseReward"))
            share[cell.key] += cell.value;
    });
    Luck luck;
    // Counts rounds of ten spins, so 100,000 spins in all. At 400 chips a round they cost
    // 4,000,000, which is given beforehand.
    constexpr int tens = 10'000;
    constexpr double coins = 400.0 * tens;
    luck.give(objectCateID::CHIP_COIN, coins);
    std::map<int, double> before;
    readTable("L_RouletteCell", [&](const TableRow& row) {
        const int prize = row.pairs("Reward").front().key;  // each cell has one of its own
        // As no two cells share a prize, the gain in this object alone tells how often the cell
        // was hit.
        before[prize] = luck.owned(prize);
    });
    chance::repeat(11);
    // Ten requests of 1,000 rounds each. Every spin is followed by taking its prizes, as waiting
    // prizes would block the next spin.
    for (int part = 0; part < 10; ++part)
        luck.host->perform(luck.player.id, [](Request& request) {
            tutorial::RoulettePB wish;
            wish.set_rewardtype(SpinKind::RouletteTen);
            for (int i = 0; i < tens / 10; ++i) {
                CHECK(orders::give(request, CMD_ROULETTE_MODULE, CTS_BEGIN_RAND_ROULETTE, wish) == 0);
                CHECK(orders::give(request, CMD_ROULETTE_MODULE, CTS_GET_ROULETTE_REWARD, wish) == 0);
            }
        });
    readTable("L_RouletteCell", [&](const TableRow& row) {
        const Pair prize = row.pairs("Reward").front();
        // The chips are both the price and one of the prizes. What was spent is added back, or the
        // hits of that cell would come out far too low.
        const double spent = prize.key == objectCateID::CHIP_COIN ? coins : 0;
        const double hits = (luck.owned(prize.key) - before[prize.key] + spent) / prize.value;
        // Expects spins times the average share over the rows: a cell with 0.1 in every row should
        // be hit about 10,000 times in 100,000 spins. The tolerance of 6 percent is relative.
        CHECK_MESSAGE(hits == doctest::Approx(10 * tens * share[row.integer("Index")] / rows).epsilon(0.06), row.integer("Index"));
    });
}

TEST_CASE("a chest holds on average what its table says")
{
    constexpr int gold = 137013, count = 10'000;
    const ChestInfoRow& row = *ChestsLT::GetChest(gold);
    std::map<int, double> expected;
    // Adds what a list yields on average. The rates are divided by their sum, so they needn't add
    // up to 1: with 2 draws, a value of 5 and a rate of 30 out of 120, the award adds 2 * 5 * 30 /
    // 120 = 2.5.
    const auto add = [&expected](int list, double times) {
        double sum = 0;
        for (const Result& award : ChestsLT::GetAward(list))
            sum += award.rate;
        for (const Result& award : ChestsLT::GetAward(list))
            expected[award.key] += times * award.value * award.rate / sum;
    };
    for (const Pair& list : row.RegularDrop)
        add(list.key, list.value);
    // Each of the three groups is gone through a number of times, so its lists count that many
    // times over. The first entry names the pair type, and the other two follow it.
    for (const auto& [lists, times] :
         {std::pair{&row.HeroRandom, row.HRandomTimes}, {&row.MateriaRandom, row.MRandomTimes}, {&row.GemRandom, row.GRandomTimes}})
        for (const Pair& list : *lists)
            add(list.key, times * list.value);

    Luck luck;
    std::map<int, double> before;
    for (const auto& [object, average] : expected)
        before[object] = luck.owned(object);
    luck.give(objectCateID::GOLD, 1e7);
    // Read after the gift of gold, so that the last check sees only prices and winnings.
    const double coins = luck.owned(objectCateID::GOLD);
    chance::repeat(12);
    luck.host->perform(luck.player.id, [](Request& request) {
        // With all chests gone, the one added in each round lands in place 0, the place the wish
        // means as it sets no number. Opening it at once makes room for the next.
        request.db().run("DELETE FROM chest WHERE player = ?", request.player);
        tutorial::ChestOperatePB wish;
        wish.set_type(ChestsType::AtOnceOpen);
        for (int i = 0; i < count; ++i) {
            chests::add(request, gold);
            CHECK(orders::give(request, CMD_CHEST_MODULE, CTS_CHEST_OPREATE, wish) == 0);
        }
    });
    // Objects that come 0.05 times a chest or less are left out: over 10,000 chests that is at
    // most 500 pieces, and their number scatters too much for the tolerance.
    for (const auto& entry : expected)
        if (entry.second > 0.05)
            CHECK_MESSAGE(luck.owned(entry.first) - before[entry.first] == doctest::Approx(entry.second * count).epsilon(0.08), entry.first);
    // Each chest is opened right after it came, so the price is that of its full time. With 6 to
    // 10 gold inside and a price of 30, for example, the average would be 8 - 30 = -22 a chest.
    const double price = static_cast<double>(ChestLogic::openNowPrice(gold, row.UnlockTime.count()));
    CHECK(luck.owned(objectCateID::GOLD) - coins == doctest::Approx(count * ((row.gold.low + row.gold.high) / 2.0 - price)).epsilon(0.02));
}

TEST_CASE("a wheel gives each of its prizes once, and nothing while the goblin is away")
{
    Luck luck;
    const auto draw = [&] { return luck.roulette<tutorial::SingleWheelPB>(CTS_GET_SINGLE_WHEEL); };
    const auto turn = [&] { return luck.roulette<tutorial::SingleWheelPB>(CTS_GET_WHEEL_REWARD); };
    const auto list = [&] { return luck.roulette<tutorial::WheelPB>(CTS_GET_WHEELS_LIST); };
    // Whether the goblin is there depends on the date of the run. The refusal can be checked only
    // when he is away; openNow then makes the rest independent of the date.
    if (const auto visit = luck.ask([](Request& request) { return calendar::current(Season::GoblinWheel, request.now); }); !visit)
        CHECK(draw().err() == ErrDefine::Err_Shop_Close);
    calendar::openNow(Season::GoblinWheel);
    luck.give(objectCateID::GOLD, 100'000);

    // No wheel has been drawn yet, so there is none to turn.
    CHECK(turn().err() == ErrDefine::Err_CanNot_Receive);
    int wheel = 0;
    for (int i = 0; i < 20; ++i) {
        const int next = draw().index();
        // A new draw never gives the wheel one already has. Wheels count from 1, so the starting 0
        // differs from any of them, and lists are read at wheel - 1.
        CHECK(next != wheel);
        wheel = next;
    }
    // A set keeps equal places once, so four entries after four turns mean that no prize came
    // twice.
    std::set<int> places;
    const double gold = luck.owned(objectCateID::GOLD);
    const auto cost = list().wheellist(wheel - 1).cost().value();
    for (int i = 0; i < 4; ++i)
        places.insert(turn().rewardindex());
    CHECK(places.size() == 4);
    CHECK(luck.owned(objectCateID::GOLD) == gold - 4 * double(cost));
    // Fetched after the four turns and before the rest is bought, as allcost is the price that the
    // purchase below must take.
    const auto half = list().wheellist(wheel - 1);
    const auto whole = luck.roulette<tutorial::WheelPB>(CTS_GET_WHEEL_ALL_REWARD);
    CHECK(luck.owned(objectCateID::GOLD) == gold - 4 * double(cost) - double(half.allcost().value()));
    for (const auto& prize : whole.wheellist(wheel - 1).wheelrewardlist())
        CHECK(prize.rewardflag());
    // All prizes are gone, so neither a single turn nor buying the rest is possible.
    CHECK(turn().err() == ErrDefine::Err_CanNot_Receive);
    CHECK(luck.roulette<tutorial::WheelPB>(CTS_GET_WHEEL_ALL_REWARD).err() == ErrDefine::Err_CanNot_Receive);
    CHECK(luck.roulette<tutorial::WheelPB>(CTS_GET_WHEEL_RESET).id() == 0);
}
