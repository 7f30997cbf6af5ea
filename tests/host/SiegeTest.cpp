/*
 * Lets two lords attack each other and checks what a siege leaves behind: fire and ruins, captured
 * heroes, letters, a shop, and the soldiers who survive. Feud prepares both cities and offers a
 * storm that runs from departure to return within one request, without a march across the map. The
 * tests then turn the clock and read the state through the host or its tables. The last one mixes
 * storms, ransoms and executions at random and checks after each round that nothing was lost or
 * doubled.
 */
#include "TestCity.h"

#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/hero/HeroFates.h"
#include "host/battle/Battles.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/city/Wall.h"
#include "host/core/Chance.h"
#include "host/core/Orders.h"
#include "host/core/Production.h"
#include "host/hero/Heroes.h"
#include "host/player/Players.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/PrisonPB.pb.h"

#include <optional>
#include <random>

using namespace std::chrono_literals;

namespace {

constexpr int spearman = 80000;
constexpr std::int64_t outside = 77;  // the number of an army

// Two lords with castles of level 16, prisons and an altar.
struct Feud : TestCity {
    // Bert's account is logged in before the host does anything in his name. Both lords then get
    // the same buildings, gold and resources, so neither starts with an advantage.
    Feud()
    {
        REQUIRE(bert.login() == 0);
        for (const PlayerId lord : {player.id, bert.id})
            host->perform(lord, [](Request& request) {
                // The update raises buildings that already stand; it adds none that a city lacks.
                for (const int kind : {Build_Cate::Build_Castle, Build_Cate::Build_Prison, Build_Cate::Build_Altar, Build_Cate::Build_Wall})
                    request.db().run("UPDATE building SET lv = 16, state = 0 WHERE player = ? AND kind = ?", request.player, kind);
                Goods{request}.change(objectCateID::GOLD, 10'000);
                for (const int resource : production::resources())
                    production::add(request, resource, 1e7);
            });
    }

    // `count` spearmen of one lord, led by his best idle hero, storm the other's city and go home.
    bool storm(TestPlayer& lord, TestPlayer& victim, std::int64_t count)
    {
        return ask(lord.id, [&](Request& request) {
            // A count above what he has is cut down: 20,000 asked with 4000 at hand sends 4000.
            // The random test relies on this.
            const Soldiers army{{spearman, std::min(count, troops::count(request, spearman))}};
            troops::move(request, army, troops::home, troops::away(outside));
            Party party{.player = request.player, .army = outside};
            for (Hero hero : heroes::all(request))
                if (hero.state() == HeroState::Idle && party.leaders.empty()) {
                    // The leader has to be marked as marching before the storm, because this state
                    // later tells whether he is still free to go home.
                    hero.base().set_state(HeroState::InMarch);
                    heroes::update(request, hero);
                    party.leaders.push_back({spearman, hero.id});
                }
            const bool taken = siege::storm(request, {&party, 1}, victim.id, {}, {});
            troops::comeHome(request, outside);
            for (Hero hero : heroes::all(request))
                if (hero.state() == HeroState::InMarch) {
                    hero.base().set_state(HeroState::Idle);
                    heroes::update(request, hero);
                }
            return taken;
        });
    }

    template <class Pb>
    bool order(TestPlayer& lord, int group, int action, const Pb& wish)
    {
        // Only whether the order was accepted is passed on; the error number is dropped.
        return ask(lord.id, [&](Request& request) { return orders::give(request, group, action, wish) == 0; });
    }

    std::vector<int> letters(TestPlayer& lord)
    {
        std::vector<int> kinds;
        // Ordering by id puts the newest letter last, which is why the tests look at back().
        for (auto row = host->db().query("SELECT kind FROM mail WHERE player = ? ORDER BY id", lord.id); row.step();)
            kinds.push_back(row.get<int>(0));
        return kinds;
    }

    std::string textOf(TestPlayer& lord, int kind)
    {
        return ask(lord.id, [&](Request& request) {
            auto row = request.db().query("SELECT letter FROM mail WHERE player = ? AND kind = ?", request.player, kind);
            tutorial::Mail letter;
            // Without such a letter the message stays empty and so does the key, so a comparison
            // with a text fails instead of crashing.
            if (row.step())
                letter.ParseFromString(row.get<std::string>(0));
            return letter.words().key();
        });
    }

    // The base class is complete before members are built, so handing over *this here is sound,
    // and bert exists by the time the constructor body logs him in.
    TestPlayer bert{*this, "bert"};
};

} // namespace

// Follows one lost siege over the hours after it. The fire is out after 31 minutes, the paralysed
// building works again after 62, and a day later the captured hero is back with letters to both
// sides.
TEST_CASE("a stormed city burns, loses a building for an hour and its leader to the victor")
{
    Feud feud;
    feud.host->perform(feud.bert.id, [](Request& request) { Goods{request}.change(spearman, 50'000); });
    const double prosperity = feud.owned(objectCateID::CITY_BOOM);
    REQUIRE(feud.storm(feud.bert, feud.player, 50'000));
    CHECK(feud.letters(feud.bert) == std::vector<int>{MessageType::MAIL_BATTLE_RESULT, MessageType::MAIL_HERO_CAPTURED});
    CHECK(feud.letters(feud.player) == std::vector<int>{MessageType::MAIL_BATTLE_RESULT, MessageType::MAIL_HERO_BECAPTURED});
    const auto ruins = [&] {
        return feud.ask([](Request& request) {
            const HostCity city{request};
            return std::ranges::count(city.all(), int{BlockState::Paralysis}, &Building::state);
        });
    };
    const auto burns = [&] {  // as everybody sees it on the map, and its lord in its streets
        return feud.ask([](Request& request) {
            tutorial::NotityCityPB seen;
            // Each part writes its share of the city into the same message, so the fire is looked
            // for only after all have run.
            for (const PlayerCityPart* part : PlayerCityPart::all())
                part->fill(request, HostCity{request}, seen);
            const bool isSeen = seen.citystate() == BlockState::Fired;
            // The map and the city message must agree on the fire each time this is asked, both
            // while it burns and after it is out.
            CHECK((city::record(request).mapblock().blockstate() == BlockState::Fired) == isSeen);
            return isSeen;
        });
    };
    CHECK(ruins() == 1);
    CHECK(burns());
    feud.turn(31min);
    CHECK_FALSE(burns());
    // The fire has cost 30 by now. At 62 minutes the loss is 29, so one point has already grown
    // back.
    CHECK(feud.owned(objectCateID::CITY_BOOM) == prosperity - 30);
    feud.turn(31min);
    CHECK(ruins() == 0);
    CHECK(feud.owned(objectCateID::CITY_BOOM) == prosperity - 29);
    feud.turn(24h);
    const auto heroes = feud.ask([](Request& request) { return heroes::all(request); });
    CHECK(std::ranges::all_of(heroes, [](const Hero& hero) { return hero.state() == HeroState::Idle; }));
    CHECK(feud.letters(feud.player).back() == MessageType::MAIL_HERO_RESCUE);
    CHECK(feud.letters(feud.bert).back() == MessageType::MAIL_HERO_FLEE);
}

TEST_CASE("a lost battle opens the shop of comfort for who was attacked or has lost an army, not for one man")
{
    Feud feud;
    const auto finds = [&](PlayerId player) {
        return feud.ask(player,
                        [](Request& request) { return request.db().query("SELECT 1 FROM shop_open WHERE player = ?", request.player).step(); });
    };
    feud.host->perform(feud.player.id, [](Request& request) { Goods{request}.change(spearman, 20'000); });
    feud.host->perform(feud.bert.id, [](Request& request) { Goods{request}.change(spearman, 2000); });
    // A storm by one man is lost as well but must not open the shop, or it could be had for a
    // single soldier.
    CHECK_FALSE(feud.storm(feud.bert, feud.player, 1));
    CHECK_FALSE(finds(feud.bert.id));
    CHECK_FALSE(feud.storm(feud.bert, feud.player, 1500));
    CHECK(finds(feud.bert.id));
    // The defender has won both battles, so being attacked alone does not open it for him.
    CHECK_FALSE(finds(feud.player.id));
}

// The first storm puts a hero of the one lord into the prison of the other; the second goes the
// opposite way and frees him. No time passes between them, so the release can only come from the
// storm.
TEST_CASE("whoever storms the city where his hero sits brings him home, and both read how he came free")
{
    Feud feud;
    feud.host->perform(feud.bert.id, [](Request& request) { Goods{request}.change(spearman, 50'000); });
    REQUIRE(feud.storm(feud.bert, feud.player, 50'000));
    REQUIRE(feud.letters(feud.player).back() == MessageType::MAIL_HERO_BECAPTURED);
    // Four times the number Bert was given makes the second victory certain enough to be required.
    feud.host->perform(feud.player.id, [](Request& request) { Goods{request}.change(spearman, 200'000); });
    REQUIRE(feud.storm(feud.player, feud.bert, 200'000));
    CHECK(feud.textOf(feud.player, MessageType::MAIL_HERO_RESCUE) == "text_email_hero_stormed");
    CHECK(feud.textOf(feud.bert, MessageType::MAIL_HERO_FLEE) == "text_email_prisoner_stormed");
}

TEST_CASE("who holds the wall helps everybody there, and an embassy shelters its guests")
{
    // Soldiers of the lord who still stand after a storm by the other one.
    const auto left = [](bool isHeld, std::optional<double> shelter) {
        Feud feud;
        // Chance is set the same way in each run, so that two results differ only through the
        // arguments.
        chance::repeat(3);
        for (const PlayerId lord : {feud.player.id, feud.bert.id})
            feud.host->perform(lord, [](Request& request) { Goods{request}.change(spearman, 50'000); });
        if (isHeld)
            feud.host->perform(feud.player.id, [](Request& request) {
                Hero hero = heroes::all(request).front();
                auto* const skill = hero.data.mutable_skilllist()->add_skilldata();
                skill->set_key(53031);  // defence, on this post
                skill->set_value(5);
                // The skill was added to a copy of the hero, so it has to be stored before the
                // battle reads him.
                heroes::update(request, hero);
                // Old posts are cleared first, so that this hero on the wall is the only one in
                // office. The other branch clears them too, which leaves his presence as the sole
                // difference.
                request.db().run("DELETE FROM city_post WHERE player = ?", request.player);
                request.db().run("INSERT INTO city_post (player, position, hero, private) VALUES (?, ?, ?, ?)", request.player,
                                 int{City_Position::Vindicator}, hero.id.ObjectID, hero.id.PrivateID);
            });
        else
            feud.host->db().run("DELETE FROM city_post WHERE player = ?", feud.player.id);
        if (!shelter) {
            feud.storm(feud.bert, feud.player, 50'000);
        } else {
            feud.host->perform(feud.player.id,
                               [](Request& request) { troops::move(request, {{spearman, 10'000}}, troops::home, troops::away(outside)); });
            feud.host->perform(feud.bert.id, [&](Request& request) {
                // Both armies take part in one battle and their soldiers are kept by army number,
                // so the attacker uses 78 beside the guest's 77.
                troops::move(request, {{spearman, 10'000}}, troops::home, troops::away(outside + 1));
                const Party attacker{.player = request.player, .army = outside + 1};
                const Party guest{.player = feud.player.id, .army = outside, .shelter = *shelter};
                battles::fight(request, {&attacker, 1}, {&guest, 1}, {});
            });
        }
        return feud.ask([&](Request& request) {
            std::int64_t sum = 0;
            // The survivors are counted where they fought: under the army's number after the
            // battle outside, at home after a storm.
            for (const auto& [troop, count] : troops::in(request, shelter ? troops::away(outside) : troops::home))
                sum += count;
            return sum;
        });
    };
    CHECK(left(true, {}) > left(false, {}));
    // A shelter of 0.0 is the same battle without help, so the comparison shows what a half
    // brings.
    CHECK(left(false, 0.5) > left(false, 0.0));
}

// Hunger is followed hour by hour while the lord is away, then over weeks until the army has
// shrunk to what the city can feed. From then on the number of soldiers must stand still.
TEST_CASE("a city whose food is gone loses soldiers until the harvest feeds the rest")
{
    TestCity city;
    city.host->perform(city.player.id, [](Request& request) {
        Goods goods{request};
        goods.change(spearman, 40'000);
        // Taking away all but one leaves exactly 1 food: with 5000 owned the change is -4999.
        goods.change(objectCateID::FOOD, -goods.ownedCount(objectCateID::FOOD) + 1);
    });
    const auto soldiers = [&] { return city.owned(spearman); };
    const double many = soldiers();
    // The connection is closed before the clock turns, so the hours of hunger pass while he is
    // away.
    city.player.net().close();
    for (int hour = 0; hour < 30; ++hour)
        city.turn(1h);
    const double fewer = soldiers();
    // Of 40,000 soldiers, between 28,000 and 32,000 would have to be left after thirty hours:
    // hunger has to hurt, but not wipe out an army in a day.
    CHECK(fewer < many * 0.8);
    CHECK(fewer > many * 0.7);
    // Whoever comes back reads of it once, not for each hour.
    int letters = 0;
    double told = 0;
    for (auto row =
             city.host->db().query("SELECT letter FROM mail WHERE player = ? AND kind = ?", city.player.id, int{MessageType::MAIL_TROOP_DEATH});
         row.step(); ++letters) {
        tutorial::Mail letter;
        letter.ParseFromString(row.get<std::string>(0));
        for (const auto& troop : letter.deathtroop().troop())
            told += troop.key() == spearman ? static_cast<double>(troop.value()) : 0;
    }
    CHECK(letters == 1);
    // The one letter has to hold the sum of all hours, and this sum must match the missing
    // soldiers exactly.
    CHECK(told == many - fewer);
    for (int day = 0; day < 40; ++day)
        city.turn(24h);
    const double fed = soldiers();
    city.turn(48h);
    CHECK(soldiers() == fed);
    // An army that has died out would not change either, so some must be left for the equality
    // above to mean anything.
    CHECK(fed > 1000);
}

// Plays 400 random rounds between the two lords and checks the books after each. Of six equally
// likely cases two are storms, two are ransoms, one is an execution and one lets time pass without
// a deed.
TEST_CASE("a feud of two lords loses and doubles no soldier, hero or coin")
{
    Feud feud;
    std::mt19937 random{11};
    TestPlayer* const lords[] = {&feud.player, &feud.bert};
    const auto gold = [&] { return feud.owned(feud.player.id, objectCateID::GOLD) + feud.owned(feud.bert.id, objectCateID::GOLD); };
    const double allGold = gold();
    const auto heroesOf = [&](TestPlayer& lord) { return feud.ask(lord.id, [](Request& request) { return heroes::all(request); }); };
    // Both lords are held to this one number, so they have to start with equally many heroes.
    const std::size_t allHeroes = heroesOf(feud.player).size();
    int captured = 0, executed = 0, ransomed = 0;
    for (int i = 0; i < 400; ++i) {
        TestPlayer& lord = *lords[random() % 2];
        TestPlayer& other = &lord == lords[0] ? *lords[1] : *lords[0];
        // The record is a copy from the start of the round, and prisoners refers into it, so it
        // has to live until the orders below are built.
        const auto city = feud.ask(lord.id, [](Request& request) { return city::record(request); });
        const auto& prisoners = city.prisondata().prisondata();
        switch (random() % 6) {
        case 0:
        case 1:
            feud.host->perform(lord.id, [&](Request& request) { Goods{request}.change(spearman, static_cast<double>(random() % 9000)); });
            feud.storm(lord, other, static_cast<std::int64_t>(random() % 20'000));
            break;
        case 2:
        case 3:
            if (!prisoners.empty()) {
                tutorial::BlackailHeroPB wish;
                wish.set_index(prisoners[0].index());
                CHECK(feud.order(lord, CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, wish));
                *wish.mutable_heroid() = prisoners[0].heroid();
                // Half of the offers are one coin short: for a ransom of 500 either 500 or 499 is
                // sent. Only accepted payments are counted, and the check on gold below covers
                // both.
                wish.set_money(HeroFates::ransom(prisoners[0].herolv()) - static_cast<int>(random() % 2));
                feud.host->db().run("DELETE FROM ransom");  // as if a week had passed
                ransomed += feud.order(other, CMD_HERO_MODULE, CTS_PAYRANSOM, wish);
            }
            break;
        case 4:
            if (!prisoners.empty()) {
                // This counts the rounds in which an execution is tried, whether or not it is
                // accepted.
                ++captured;
                tutorial::PrisonRequestPB wish;
                wish.set_index(prisoners[0].index());
                executed += feud.order(lord, CMD_CITY_MODULE, CTS_EXECUTED_HERO, wish);
            }
            break;
        default: break;
        }
        feud.turn(std::chrono::minutes{random() % 400});
        // Ransom only moves gold from one lord to the other, so the sum of both stays the same
        // after each round.
        CHECK(gold() == allGold);
        for (TestPlayer* each : lords) {
            const auto heroes = heroesOf(*each);
            // Captured and executed heroes stay in the list of their lord, so its length must
            // never change.
            REQUIRE(heroes.size() == allHeroes);
            const auto caught = std::ranges::count_if(heroes, [](const Hero& hero) { return hero.state() == HeroState::BeCaptured; });
            feud.host->perform(each->id, [&](Request& request) {
                auto row = request.db().query("SELECT count(*) FROM prisoner WHERE owner = ?", request.player);
                REQUIRE(row.step());
                // Each hero marked as captured needs exactly one row in the prison table, and no
                // row may remain for one who has come free.
                REQUIRE(row.get<int>(0) == caught);
                const auto book = troops::book(request, spearman);
                // Raised less dismissed and dead must equal those fit and wounded: 9000 raised and
                // 2500 dead leave 6500. No soldiers are on the road here, because each storm
                // brings them home before it ends.
                REQUIRE(book.raised - book.dismissed - book.dead ==
                        troops::count(request, spearman) + troops::count(request, spearman, troops::wounded));
            });
        }
    }
    // These make sure that the random rounds really reached prisoners, executions and ransoms;
    // otherwise the checks above would have covered storms alone.
    CHECK(captured > 5);
    CHECK(executed > 0);
    CHECK(ransomed > 0);
}
