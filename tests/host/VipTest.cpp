/*
 * Tests what players get for gold, codes and loyalty: the monthly VIP, limited offers,
 * invitations, gift codes and daily points. Customer wraps the requests of a logged-in player,
 * while outcomeOf asks the web services with a signed query and turns the reply into one number.
 * The tests share no state, since each builds its own city. Within a test the order matters:
 * refusals are tried before the success that uses up a gift or code, and the repeat comes last.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/InviteCode.h"
#include "host/core/Additions.h"
#include "host/event/Calendar.h"
#include "host/vip/MonthlyVip.h"
#include "host/web/WebPage.h"
#include "net/Customer.h"
#include "proto/MailPB.pb.h"
#include "proto/MvipPB.pb.h"
#include "proto/RechargePB.pb.h"
#include "proto/ServicePB.pb.h"

#include <nlohmann/json.hpp>

using namespace std::chrono_literals;

namespace {

// The addition by which the first test sees the VIP at work: it grows by 0.02 at level 2.
constexpr int buildingWood = 416;

struct Customer : TestCity {
    tutorial::MvipDataPB month() { return player.ask<tutorial::MvipDataPB>(CMD_MVIP_MODULE, CTS_REQUEST_MVIP_DATA, tutorial::MvipOperatePB{}); }
    // Returns the error of the answer, 0 if the gift was sold.
    int buyGift(int level)
    {
        tutorial::MvipOperatePB wish;
        wish.set_infonum(level);
        return player.ask<tutorial::MvipOperatePB>(CMD_MVIP_MODULE, CTS_MVIP_OPREATE, wish).err();
    }
    tutorial::RechargeListPB shelf() { return player.ask<tutorial::RechargeListPB>(CMD_SHOP_MODULE, CTS_RECHARGE_LIST, tutorial::MvipOperatePB{}); }
    // Adds the gold to the month directly, without a purchase, so the player's own gold has to be
    // given separately. The callback returns a value only because ask hands one back.
    void buyGold(int gold)
    {
        ask([&](Request& request) {
            monthlyVip::add(request, gold);
            return true;
        });
    }
    // Counts the player's letters of one message type, as the mail list shows them from its start.
    int letters(int kind)
    {
        tutorial::MailList wish;
        wish.set_start(1);
        const auto list = player.ask<tutorial::MailList>(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST, wish);
        return int(std::ranges::count(list.mail(), kind, &tutorial::Mail::messagetype));
    }
};

// A question to a service, signed as the game does it.
int outcomeOf(TestHost& world, const TestPlayer& player, std::string_view account, const char* page, const std::string& question)
{
    const WebReply reply = answerWeb(*world.host, page, signedQuery(world, player.key, account, page, question));
    // A page that answers gives its own status, or -1 if the JSON has none. Any other HTTP status
    // comes back negative, so 403 becomes -403 and can't be mistaken for an outcome.
    return reply.status == 200 ? nlohmann::json::parse(reply.body).value("status", -1) : -reply.status;
}

}

TEST_CASE("gold bought in a month raises its VIP, whose gifts are sold once; the month pays at its end and begins anew")
{
    Customer city;
    CHECK(!city.month().open());  // where no gold is sold, nothing can be won by it
    city.host->sellsForPlayMoney = true;
    REQUIRE(city.month().open());
    CHECK(city.month().lv() == 0);
    CHECK(city.buyGift(1) == ErrDefine::Err_CanNot_Receive);
    const auto bonus = [&] { return city.ask([](Request& request) { return additionPercentage(request, buildingWood); }); };
    const double before = bonus();

    // 600 gold reach level 2 at once. So gift 2 can be bought, a second try meets the limit, and
    // gift 3 is still out of reach. The gift brings two of item 46200.
    city.buyGold(600);
    CHECK(city.month().lv() == 2);
    CHECK(bonus() == doctest::Approx(before + 0.02));
    city.give(objectCateID::GOLD, 1000);
    const double hours = city.owned(46200);
    CHECK(city.buyGift(2) == 0);
    CHECK(city.buyGift(2) == ErrDefine::Err_Shop_Limit);
    CHECK(city.buyGift(3) == ErrDefine::Err_CanNot_Receive);
    CHECK(city.owned(46200) == hours + 2);

    // The time left is asked from the host, so the test holds on whatever day of the month it
    // starts. The extra hour carries the world past the end.
    const auto left = std::chrono::seconds{city.month().timeinfo().remaining()};
    city.turn(left + 1h);
    CHECK(city.player.login() == 0);
    CHECK(city.month().lv() == 0);
    CHECK(bonus() == 0);  // the first week's VIP is over, too
    // The end of the month sends two letters of different kinds, one of each.
    CHECK(city.letters(MessageType::MAIL_MVIP_ENDED_REWARD) == 1);
    CHECK(city.letters(MessageType::MAIL_MVIP_RANK_REWARD) == 1);
}

TEST_CASE("limited offers of gold are on the shelf while they are open, once in each of them")
{
    Customer city;
    CHECK(city.shelf().closed());  // a friend's host sells nothing, and says so
    CHECK(city.shelf().rechargedata().empty());
    city.host->sellsForPlayMoney = true;
    const auto limited = [&] {
        // The list is kept in a variable because the loop runs over a part of it; a temporary
        // would be gone before the first step.
        const tutorial::RechargeListPB shelf = city.shelf();
        // Products marked fixed are passed over. Both returns must have the same optional type, or
        // the lambda's return type could not be deduced.
        for (const auto& product : shelf.rechargedata())
            if (!product.fixed())
                return std::optional{product};
        return std::optional<tutorial::RechargeDataPB>{};
    };
    // Goes on day by day until a limited offer shows up, for 20 days at most. The REQUIRE below
    // then ends the test if none has come.
    for (int days = 0; days < 20 && !limited(); ++days) {
        city.turn(24h);
        REQUIRE(city.player.login() == 0);
    }
    const auto offer = limited();
    REQUIRE(offer);
    CHECK(offer->timeinfo().remaining() > 0);
    // The answer begins with a byte: 1 if the gold was sold, 0 if not.
    const auto buy = [&] {
        CommandMessage wish{CMD_GAME_MOREMONEY, CTS_MOREMONEY_RECHARGE};
        wish.WriteInt(offer->id());
        city.player.net().sendCmdP(wish);
        return city.player.waitFor(answerOf(CTS_MOREMONEY_RECHARGE)).ReadByte();
    };
    const double gold = city.owned(objectCateID::GOLD);
    CHECK(buy() == 1);
    CHECK(city.owned(objectCateID::GOLD) == gold + double(offer->toamount()));
    CHECK(buy() == 0);
    // The offer's remaining time was read before the purchases, so it is over by now at the
    // latest. The old number must then be refused and the gold stay as it was.
    city.turn(std::chrono::seconds{offer->timeinfo().remaining()} + 1min);
    REQUIRE(city.player.login() == 0);
    CHECK(buy() == 0);
    CHECK(city.owned(objectCateID::GOLD) == gold + double(offer->toamount()));
}

TEST_CASE("a friend's code is good once, from somebody else, with a castle; it pays both")
{
    Customer city;
    TestPlayer bert{city, "bert"};
    REQUIRE(bert.login() == 0);
    const std::string ofAnna = inviteCode::of(city.player.id);
    // Outcomes of entering a code, as the checks below show: 3 for too low a castle, 0 for a code
    // that is wrong or one's own, 2 for success and 1 for a code already entered.
    const auto enter = [&](const TestPlayer& who, const char* account, const std::string& code) {
        return outcomeOf(city, who, account, "/lowphp/getcode.php", "send_1_" + std::to_string(who.id) + "_9_" + code + "_en");
    };
    CHECK(enter(bert, "bert", ofAnna) == 3);  // his castle has level 9
    // Raises the castles of both players. The question itself stays the same, so the row in the
    // database decides, not the 9 in the text.
    city.ask([](Request& request) {
        request.db().run("UPDATE building SET lv = 10 WHERE kind = 20000");
        return true;
    });
    std::string wrong = ofAnna;
    // Spoils the code but keeps its length and letters. This needs the first two characters to
    // differ.
    std::swap(wrong[0], wrong[1]);
    CHECK(enter(bert, "bert", wrong) == 0);
    CHECK(enter(city.player, "anna", ofAnna) == 0);
    // Signed with Bert's key but in Anna's name, so the page answers 403.
    CHECK(enter(bert, "anna", ofAnna) == -403);
    CHECK(enter(bert, "bert", ofAnna) == 2);
    CHECK(enter(bert, "bert", ofAnna) == 1);

    // Here the numbers mean something else than in enter: 0 while fewer friends have come than
    // asked for, 2 when the reward is paid, 3 when it was paid before. One friend came, so 3 is
    // refused and 1 is paid once.
    const auto fetch = [&](int friends) {
        return outcomeOf(city, city.player, "anna", "/lowphp/getcode.php",
                         "receive_1_" + std::to_string(city.player.id) + "_" + std::to_string(friends) + "_en");
    };
    CHECK(fetch(3) == 0);
    CHECK(fetch(1) == 2);
    CHECK(fetch(1) == 3);
    CHECK(city.letters(MessageType::MAIL_ITEM) == 1);
}

TEST_CASE("what a friend from elsewhere asks of a service goes over the game's own line, for himself alone")
{
    Customer city;
    TestPlayer bert{city, "bert"};
    REQUIRE(bert.login() == 0);
    // Carries path and data of a web question in a message of the game; the answer's data is the
    // JSON the page would give.
    const auto ask = [&](TestPlayer& who, const char* path, const std::string& data) {
        tutorial::ServicePB wish;
        wish.set_path(path);
        wish.set_data(data);
        return who.ask<tutorial::ServicePB>(CMD_EVENT_MODULE, CTS_ASK_SERVICE, wish);
    };
    const std::string ofAnna = "1_" + std::to_string(city.player.id);
    // Bert names Anna's number but gets his own code, because the connection says who is asking.
    // The gift code below likewise brings Anna no letter.
    const auto known = nlohmann::json::parse(ask(bert, "/lowphp/getcode.php", "get_" + ofAnna).data());
    CHECK(known.value("code", "") == inviteCode::of(bert.id));
    CHECK(ask(bert, "/lowphp/awardkey.php", "welcome@1@" + std::to_string(city.player.id) + "@en").data() == R"({"status":1})");
    CHECK(city.letters(MessageType::MAIL_ITEM) == 0);
    // Data without a player's part is refused, and so is a path that isn't served over this line.
    CHECK(ask(bert, "/lowphp/getcode.php", "get").err() != 0);
    CHECK(ask(bert, "/ServerList", "get_" + ofAnna).err() != 0);
}

TEST_CASE("a gift code brings its gift to each player once")
{
    Customer city;
    const auto redeem = [&](const std::string& code) {
        return outcomeOf(city, city.player, "anna", "/lowphp/awardkey.php", code + "@1@" + std::to_string(city.player.id) + "@en@1@@1");
    };
    CHECK(redeem("NOTHING") == 2);
    CHECK(redeem("welcome") == 1);
    // 8 means the gift was already had. The other spelling counts as the same code, so capitals
    // don't bring a second gift.
    CHECK(redeem("WELCOME") == 8);
    CHECK(city.letters(MessageType::MAIL_ITEM) == 1);
}

TEST_CASE("each day in a row brings more VIP points, and a missed one begins anew")
{
    Customer city;
    const auto points = [&] { return city.owned(objectCateID::VIP_EXP); };
    std::vector<double> gained;
    // The first two pauses come back on the very next day and gain 120, then 130. The pause of 72
    // hours misses days between, and the gain falls to 80.
    for (const auto pause : {24h, 24h, 72h}) {
        const double before = points();
        city.turn(pause);
        REQUIRE(city.player.login() == 0);
        REQUIRE(city.player.login() == 0);  // once a day is enough
        gained.push_back(points() - before);
    }
    CHECK(gained == std::vector<double>{120, 130, 80});
}
