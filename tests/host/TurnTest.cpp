/*
 * Tests the rules of a turn with a small feature, a due kind and listeners that are declared here:
 * what fails leaves no trace, what is read fits what was written, and messages and listeners come
 * once at the end. The feature takes its price before it fails, so that there is something to
 * undo. Some results are kept in globals, because they must outlive a request that is taken back;
 * a test that reads such a list or counter resets it first.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Errors.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Orders.h"
#include "host/player/Players.h"
#include "proto/GameTask.pb.h"
#include "proto/SingleDataPB.pb.h"

using namespace std::chrono_literals;

// A feature of the tests' own. What it is asked for stands in `key`.
namespace {

constexpr int group = 30'000;
enum Action { Pay, Told = 2 };
// The wish goes out as the key of a request or the subject of something due, and says how it shall
// end.
enum Wish { Nothing, TooMuch = 4711, Impossible, Silence, AnotherRecord };
constexpr double price = 10;

// Belongs to the turn: orders add to sum, and tell sends the result once at the end, however many
// orders there were.
struct Bill {
    int sum = 0;
    void tell(Request& request)
    {
        tutorial::SingleDataPB bill;
        bill.set_value(sum);
        request.push(group, Told, bill);
    }
};

// Reads the gold when it is built. request.known keeps such a view, so it has to be renewed after
// a change, which is what the tests look at.
struct Purse {
    explicit Purse(const Request& request) : gold(Goods{request}.ownedCount(objectCateID::GOLD)) {}
    double gold;
};
// Lies outside the request, so that a test can still see what a refused order saw.
double leftAfterPrice = 0;

// Takes the price and writes the bill before it looks at the ways to fail. Nothing is the
// exception: it is answered at once and costs nothing.
void pay(Request& request, const tutorial::SingleDataPB& wish)
{
    if (wish.key() == Nothing)
        return request.reply(tutorial::GroupTaskPB{});
    Goods{request}.change(objectCateID::GOLD, -price);
    leftAfterPrice = request.known<Purse>()->gold;
    request.part<Bill>().sum += 1;
    // Returning without an answer counts as a fault, as the client would wait in vain.
    if (wish.key() == Silence)
        return;
    // The feature is registered with GroupTaskPB as its answer, so a SingleDataPB is a fault.
    if (wish.key() == AnotherRecord)
        return request.reply(wish);
    if (wish.key() == Impossible)
        throw std::logic_error{"a fault"};
    // A refusal is an ordinary answer with its own error. It isn't reported as a fault.
    request.refuse(ErrDefine::Err_Gold);
}
const Feature feature{"", {{{group, Pay}, handle<tutorial::GroupTaskPB>(pay)}}};

constexpr int journey = 30'001;
int homecomings = 0;
// Gives gold and then fails in one of two ways, so the gift must be taken back both times. The
// last function is called after the failure and counts whom it brought home.
const DueKind traveller{journey,
                        [](Request& request, const Due& due) {
                            Goods{request}.change(objectCateID::GOLD, price);
                            if (due.subject == TooMuch)
                                request.refuse(ErrDefine::Err_Gold);
                            throw std::logic_error{"a fault"};
                        },
                        nullptr, nullptr, [](Request&, const Due&) { ++homecomings; }};

std::vector<PlayerId> changed;
const TurnEnd watcher{[](Request& request) { changed.push_back(request.player); }};
std::vector<PlayerId> gone;
const PlayerLeft farewell{[](Request& request) { gone.push_back(request.player); }};

constexpr int courage = 30'002;
// Two shares for the same source and the same addition, 0.1 and 0.2; for other additions they give
// nothing.
const AdditionShare share{AdditionSource::Buffs, [](const Request&, int addid, std::span<const ObjectId>) { return addid == courage ? 0.1 : 0; }};
const AdditionShare another{AdditionSource::Buffs, [](const Request&, int addid, std::span<const ObjectId>) { return addid == courage ? 0.2 : 0; }};

// Faults that a test expects.
struct Faults {
    Faults()
    {
        // The handler keeps a pointer to this object, so it has to be taken away again before the
        // object ends.
        engine::setErrorHandler([this](const std::string&) { ++count; });
    }
    ~Faults() { engine::setErrorHandler({}); }
    int count = 0;
};

tutorial::SingleDataPB wishFor(int key)
{
    tutorial::SingleDataPB wish;
    wish.set_key(key);
    return wish;
}

} // namespace

TEST_CASE("a request that fails is answered with an error, and has done nothing")
{
    TestCity city;
    const Faults faults;
    const double gold = city.owned(objectCateID::GOLD);
    const auto err = [&](Wish wish) { return city.player.ask<tutorial::GroupTaskPB>(group, Pay, wishFor(wish)).error(); };
    // TooMuch comes back with the error that pay chose, and no fault is counted. The three others
    // all become Err_Fault.
    CHECK(err(TooMuch) == ErrDefine::Err_Gold);
    CHECK(faults.count == 0);
    for (const Wish fault : {Impossible, Silence, AnotherRecord})
        CHECK(err(fault) == ErrDefine::Err_Fault);
    CHECK(faults.count == 3);
    // Four times the price was taken, and four times it came back.
    CHECK(city.owned(objectCateID::GOLD) == gold);
}

TEST_CASE("an order inside a request is refused by itself, with all that it would have told")
{
    TestCity city;
    const Faults faults;
    const double gold = city.owned(objectCateID::GOLD);
    // Hears what the login has sent and forgets it, so that the messages counted below come from
    // this test.
    city.player.listen();
    city.player.heard.clear();
    city.host->perform(city.player.id, [](Request& request) {
        Goods{request}.change(objectCateID::GOLD, 5);
        request.part<Bill>().sum = 7;
        // The error of an inner order is returned to the caller, and the outer request goes on
        // with its own changes intact.
        CHECK(orders::give(request, group, Pay, wishFor(TooMuch)) == ErrDefine::Err_Gold);
        CHECK(orders::give(request, group, Pay, wishFor(Impossible)) == ErrDefine::Err_Fault);
        CHECK(orders::give(request, group, Pay, wishFor(Nothing)) == ErrDefine::Err_None);
    });
    CHECK(city.owned(objectCateID::GOLD) == gold + 5);
    city.turn();
    city.player.listen();
    const auto told = city.player.all<tutorial::StoreHouseMsg>(STC_USE_OR_ADD_OBJECT_BACK);
    // A single message with +5: the two prices that were taken back aren't told.
    REQUIRE(told.size() == 1);
    CHECK(told[0].item(0).count() == 5);
    REQUIRE(city.player.all<tutorial::SingleDataPB>(Told).size() == 1);
    // The bill stays at 7. Both failed orders had added 1 to it, and Nothing doesn't touch it.
    CHECK(city.player.all<tutorial::SingleDataPB>(Told)[0].value() == 7);
}

TEST_CASE("whoever reads in a turn sees what it has written so far, and nothing that was taken back")
{
    TestCity city;
    city.host->perform(city.player.id, [](Request& request) {
        const double gold = request.known<Purse>()->gold;
        Goods{request}.change(objectCateID::GOLD, 5);
        CHECK(request.known<Purse>()->gold == gold + 5);
        CHECK(orders::give(request, group, Pay, wishFor(TooMuch)) == ErrDefine::Err_Gold);
        // Inside the order the view was already renewed: with 100 gold at first it saw 100 + 5 -
        // 10 = 95. After the refusal it is 105 again.
        CHECK(leftAfterPrice == gold + 5 - price);
        CHECK(request.known<Purse>()->gold == gold + 5);
    });
}

TEST_CASE("what is due and fails comes once, and brings home who was on the way")
{
    TestCity city;
    const Faults faults;
    const double gold = city.owned(objectCateID::GOLD);
    homecomings = 0;
    city.host->perform(city.player.id, [](Request& request) {
        due::begin(request, journey, 1min, TooMuch);
        due::begin(request, journey, 1min, Impossible);
    });
    // Both fall due after a minute. The turns after that would show if a failed one were tried
    // again.
    for (int i = 0; i < 10; ++i)
        city.turn(1min);
    CHECK(homecomings == 2);
    // Two came home, but there is one fault: TooMuch was refused, and just Impossible threw.
    CHECK(faults.count == 1);
    CHECK(city.owned(objectCateID::GOLD) == gold);
}

TEST_CASE("whoever drops what is due drops nothing of others")
{
    TestCity city;
    TestPlayer berta{city, "berta"};
    REQUIRE(berta.login() == 0);
    const auto isUnderWay = [&](PlayerId player) {
        return city.ask(player, [](Request& request) { return due::findKind(request, journey).has_value(); });
    };
    for (const PlayerId player : {city.player.id, berta.id})
        city.host->perform(player, [](Request& request) { due::begin(request, journey, 1h, Nothing); });
    // Both have the same kind under way, so the kind alone can't decide what is dropped: it has to
    // be the player's own.
    city.host->perform(berta.id, [](Request& request) { due::dropAll(request, journey); });
    CHECK_FALSE(isUnderWay(berta.id));
    CHECK(isUnderWay(city.player.id));
}

TEST_CASE("the end of a turn is told of everybody whom it changed, not of those whom it looked at")
{
    TestCity city;
    TestPlayer berta{city, "berta"};
    TestPlayer carl{city, "carl"};
    REQUIRE(berta.login() == 0);
    REQUIRE(carl.login() == 0);
    changed.clear();
    city.host->perform(city.player.id, [&](Request& request) {
        // Acting as berta changes her gold, so the end of the turn is told of her. Carl's record
        // is read and he is sent a message, neither of which changes him.
        Request other = request.as(berta.id);
        Goods{other}.change(objectCateID::GOLD, 1);
        CHECK(players::record(request.about(carl.id)).playername() == "Player." + std::to_string(carl.id));
        request.tell(carl.id, group, Told, wishFor(1));
    });
    CHECK(changed == std::vector{city.player.id, berta.id});
    carl.waitFor(Told);
    CHECK(city.host->online() == std::vector{city.player.id, berta.id, carl.id});

    gone.clear();
    // Closes the line without a farewell. The host has 100 seconds to notice it.
    carl.net().close();
    for (int i = 0; i < 10; ++i)
        city.turn(10s);
    CHECK(std::find(gone.begin(), gone.end(), carl.id) != gone.end());
}

TEST_CASE("several are introduced in one message")
{
    TestCity city;
    TestPlayer berta{city, "berta"};
    REQUIRE(berta.login() == 0);
    city.player.listen();
    city.player.heard.clear();
    constexpr PlayerId nobody = 999'999;
    // Three are asked for, but nobody has the id 999'999. He is left out without harm to the other
    // two, who share one message.
    city.host->perform(city.player.id, [&](Request& request) { players::introduce(request, std::vector{berta.id, nobody, city.player.id}); });
    city.turn();
    city.player.listen();
    const auto people = city.player.all<tutorial::NotityPlayerListPB>(STC_NOTITY_PLAYERDATA);
    REQUIRE(people.size() == 1);
    CHECK(people[0].listdata_size() == 2);
    CHECK(city.player.all<tutorial::NotityCityListPB>(STC_NOTITY_CITYDATA)[0].listdata_size() == 2);
}

TEST_CASE("shares of one source add up, and no kind can be declared twice")
{
    TestCity city;
    // 0.1 + 0.2 isn't exactly 0.3 in floating point, hence the approximation.
    CHECK(city.ask([](Request& request) { return additionPercentage(request, courage); }) == doctest::Approx(0.3));
    // The kind registers itself when it is built, and the number of journey is taken by traveller.
    // The parentheses keep the macro from splitting the braces at their comma.
    CHECK_THROWS_AS((DueKind{journey, nullptr}), std::logic_error);
}

TEST_CASE("a test number comes back as it was sent")
{
    TestHost host;
    TestPlayer anna{host, "anna"};
    REQUIRE(anna.login() == 0);
    // The negative number shows that the sign survives both ways.
    for (const int number : {1, 2, -7}) {
        // Written by hand, because the number travels as a bare integer and not in a protobuf
        // record.
        CommandMessage question{CMD_GAME_INIT, CTS_SEND_TESTNUMBER};
        question.WriteInt(number);
        anna.net().sendCmdP(question);
        CHECK(anna.waitFor(answerOf(CTS_SEND_TESTNUMBER)).ReadInt() == number);
    }
}
