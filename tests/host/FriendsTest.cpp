/*
 * Leads small kingdoms through rallies, help, letters, ransoms, donations and changes of leader,
 * and checks what each player has gained or lost. Friends makes a kingdom of allies and wraps
 * three orders: calling a rally, calling it off and joining it. A typical test gives orders as one
 * of the players, lets time pass in steps, and then reads armies, goods or rows of the database.
 * Some states, such as ranks, castle levels and memberships, are written straight into the
 * database instead of being played. Results of orders are error codes, with 0 for success.
 */
#include "TestKingdom.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/alliance/AllianceRights.h"
#include "host/alliance/Succession.h"
#include "host/buff/Buffs.h"
#include "host/city/Prison.h"
#include "host/city/Siege.h"
#include "host/core/Production.h"
#include "host/mail/PostOffice.h"
#include "proto/AllianceLogic.pb.h"
#include "proto/AllianceTechnologyPB.pb.h"
#include "proto/BuildPB.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/PrisonPB.pb.h"

#include <fmt/core.h>

#include <random>

using namespace std::chrono_literals;

// Friends help each other, and whoever makes up his friends gets no more for it than an honest lord.
namespace {

// Counts the help marches of the whole kingdom, not those of one player, so a test that expects 0
// must have no others under way.
const std::string ofHelp = fmt::format("SELECT count(*) FROM march WHERE cate = {}", int{BattleQueue_Cate::BattleQueue_Help});

// All in one alliance.
struct Friends : TestKingdom {
    explicit Friends(int count) : TestKingdom(count)
    {
        ally();
        // Puts the players into alliance 1 whatever ally() has chosen, because the tests below
        // name that alliance by its number. Members with ids from 1,900,000 on keep theirs.
        host->db().run("UPDATE alliance_member SET aid = 1 WHERE player < 1900000");
    }

    // Calls a rally of count spearmen against the target and gives back the error of the order.
    int call(PlayerId leader, const Tile& target, std::int64_t count)
    {
        tutorial::DeclareBattlePB wish;
        *wish.mutable_defpos() = target.point();
        wish.set_time(900);
        wish.add_trooplist()->set_troopid(spearman);
        wish.mutable_trooplist(0)->set_count(count);
        return ask(leader, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE, wish); });
    }
    int callOff(PlayerId leader)
    {
        tutorial::QuestBattlePB wish;
        // Takes the newest rally of the kingdom, whoever called it. So leader must be the one who
        // called last.
        wish.set_declarebattleid(number(host->db(), "SELECT max(id) FROM rally"));
        return ask(leader, [&](Request& request) { return orders::give(request, CMD_WORLD_MAP_MODULE, CTS_CANCEL_ALLIANCE_DECLARE_BATTLE, wish); });
    }
    // The men march to the leader's city, where the rally gathers, and not to its target. As in
    // callOff, the newest rally is meant, so it has to be the leader's.
    int join(PlayerId player, PlayerId leader, std::int64_t count)
    {
        tutorial::ArmyPB wish;
        *wish.mutable_targetpos() = city(leader).point();
        wish.set_cate(BattleQueue_Cate::BattleQueue_AllianceHelp);
        wish.set_declareid(number(host->db(), "SELECT max(id) FROM rally"));
        wish.add_trooplist()->set_troopid(spearman);
        wish.mutable_trooplist(0)->set_count(count);
        return ask(player, [&](Request& request) { return orders::give(request, CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION, wish); });
    }
};

}

TEST_CASE("in a rally single men take no place from an army, and each wins by his share of the men")
{
    // One leader, four lords with a handful of men, one with a real army, and one who comes too
    // late.
    Friends friends{7};
    const auto& lords = friends.players;
    const auto camp = friends.nearest(lords[0], MapBlockCate::Block_Monster, 30501);
    REQUIRE(camp);
    REQUIRE(friends.call(lords[0], camp->tile, 1000) == 0);
    // They bring 1, 2, 3 and 4 men, which fills the rally.
    for (int i = 1; i <= 4; ++i)
        REQUIRE(friends.join(lords[std::size_t(i)], lords[0], i) == 0);
    // A single man is no more than the smallest party has, so he gets no place.
    CHECK(friends.join(lords[5], lords[0], 1) != 0);
    REQUIRE(friends.join(lords[5], lords[0], 1000) == 0);  // the first has made room
    checkWorld(friends);
    // After the lord with one man has gone, the smallest party has 2. Another 2 aren't more than
    // that, so nobody makes room.
    CHECK(friends.join(lords[6], lords[0], 2) != 0);

    // The largest load seen of any one object for each lord. It has to be watched second by
    // second, since armies that have come home can no longer be asked for their load.
    std::map<PlayerId, std::int64_t> found;
    for (int i = 0; i < 40 * 60; ++i) {
        friends.pass(1s, 1s);
        for (const PlayerId lord : lords)
            for (const Army& army : friends.armies(lord))
                for (const auto& [object, count] : army.load)
                    found[lord] = std::max(found[lord], count);
    }
    // The lord who was pushed out must not have an army left somewhere on its way.
    CHECK(friends.armies(lords[1]).empty());
    // 2,009 men are left: 1,000, 1,000, 2, 3 and 4. More than 3,900 for 1,000 men is about 4 a
    // man, so 4 men get about 16 and stay below the 20 allowed here. Equal shares for each lord
    // would break this bound.
    CHECK(found[lords[0]] > 3900);
    CHECK(found[lords[5]] > 3900);
    for (int i = 1; i <= 4; ++i)
        CHECK(found[lords[std::size_t(i)]] <= 4 * 5);
    checkWorld(friends);
}

TEST_CASE("whoever comes home without having done anything reads why")
{
    Friends kingdom{3};
    const PlayerId lord = kingdom.players[0], companion = kingdom.players[1], other = kingdom.players[2];
    // The third player goes to another alliance, so that he can be attacked.
    kingdom.host->db().run("UPDATE alliance_member SET aid = 2 WHERE player = ?", other);
    const auto help = [&] { return kingdom.march(lord, kingdom.city(companion), 100, {}, BattleQueue_Cate::BattleQueue_Help); };
    // Nine hours outlast the one hour that passes below, so the truce still holds when the men
    // arrive.
    const auto takeTruce = [](Request& request) { buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, 9h); };
    // Each subcase runs the test from its beginning with a new kingdom, and sets the words
    // expected in the letter for the common checks at the end.
    std::string why;
    SUBCASE("a friend was quicker")
    {
        const Tile field = kingdom.nearest(lord, MapBlockCate::Block_Resources)->tile;
        REQUIRE(kingdom.march(lord, field, 100) == 0);
        // Puts the friend's army on the field at once, without a march, so it is surely there
        // before the lord's men.
        kingdom.on(companion, [&](Request& request) {
            Army army = marches::form(request);
            marches::stay(request, army, field, Stand::Ground);
        });
        why = "text_email_own_people";
    }
    SUBCASE("the other lord has a truce")
    {
        // The men set out first and the truce comes after, so it is met on arrival and not when
        // the order is given.
        REQUIRE(kingdom.march(lord, kingdom.city(other), 100) == 0);
        kingdom.on(other, takeTruce);
        why = "text_email_truce_there";
    }
    SUBCASE("he has one himself")
    {
        REQUIRE(kingdom.march(lord, kingdom.city(other), 100) == 0);
        kingdom.on(lord, takeTruce);
        why = "text_email_own_truce";
    }
    // Two reasons hold at once here, and the empty place must win over the truce. The other player
    // only lends his request to clear the camp.
    SUBCASE("nothing is there any more, whatever truce he has")
    {
        const Tile camp = kingdom.nearest(lord, MapBlockCate::Block_Monster)->tile;
        REQUIRE(kingdom.march(lord, camp, 100) == 0);
        kingdom.on(lord, takeTruce);
        kingdom.on(other, [&](Request& request) { world::clear(request, camp); });
        why = "text_email_nothing_done";
    }
    SUBCASE("his friend has left the alliance, and nobody marches on as if to attack him")
    {
        REQUIRE(help() == 0);
        // The men have to be on their way when the alliance breaks, and the help march must be
        // gone at once, before any more time passes.
        kingdom.turn(1s);
        kingdom.quit(companion);
        CHECK(number(kingdom.host->db(), ofHelp) == 0);
        why = "text_email_friend_lost";
    }
    kingdom.pass(1h);
    CHECK(kingdom.armies(lord).empty());
    auto row = kingdom.host->db().query("SELECT letter FROM mail WHERE player = ?", lord);
    // One row is read here and no second one may follow below, so the lord gets exactly one letter
    // and no plain report besides.
    REQUIRE(row.step());
    tutorial::Mail letter;
    REQUIRE(letter.ParseFromString(row.get<std::string>(0)));
    CHECK(letter.words().key() == why);
    CHECK_FALSE(row.step());
}

TEST_CASE("whoever is sent away takes home what was on its way to his friends")
{
    Friends kingdom{2};
    const PlayerId lord = kingdom.players[0], companion = kingdom.players[1];
    REQUIRE(kingdom.march(lord, kingdom.city(companion), 100, {}, BattleQueue_Cate::BattleQueue_Help) == 0);
    kingdom.turn(1s);
    kingdom.quit(lord);
    CHECK(number(kingdom.host->db(), ofHelp) == 0);
    // The men had been out for only 1 second, so 5 are enough for the way back.
    kingdom.turn(5s);
    CHECK(kingdom.armies(lord).empty());
}

TEST_CASE("who calls and calls off without end writes his victim two letters")
{
    Friends friends{3};
    const PlayerId leader = friends.players[0], victim = friends.players[1];
    // Only somebody outside the alliance can be the target of its rally.
    friends.quit(victim);
    // 30 rounds of 10 seconds make 5 minutes, in which 60 things happen that could each be worth a
    // letter.
    for (int i = 0; i < 30; ++i) {
        REQUIRE(friends.call(leader, friends.city(victim), 10) == 0);
        friends.pass(5s, 1s);
        REQUIRE(friends.callOff(leader) == 0);
        friends.pass(5s, 1s);
    }
    const std::string letters = fmt::format("SELECT count(*) FROM mail WHERE player = {} AND writer = {}", victim, leader);
    CHECK(number(friends.host->db(), letters) == 2);
    // After a pause of 10 minutes a new call is worth a letter again, so the limit holds back
    // repetitions and doesn't silence the caller for good.
    friends.pass(10min);
    REQUIRE(friends.call(leader, friends.city(victim), 10) == 0);
    CHECK(number(friends.host->db(), letters) == 3);
}

TEST_CASE("men who are sent to a friend and called back all day push out none of his reports")
{
    Friends friends{2};
    const PlayerId sender = friends.players[0], lord = friends.players[1];
    // A letter without a writer, the one that must survive everything below.
    friends.on(lord, [&](Request& request) { mail::send(request, lord, MessageType::MAIL_ITEM, {}); });
    for (int i = 0; i < 20; ++i) {
        REQUIRE(friends.march(sender, friends.city(lord), 1, {}, BattleQueue_Cate::BattleQueue_Help) == 0);
        tutorial::BackCityArmyPB wish;
        // The front is the right army only because the one before has come home in the 5 seconds
        // at the end of each round.
        wish.set_armyid(friends.armies(sender).front().id);
        friends.on(sender, [&](Request& request) { REQUIRE(orders::give(request, CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE, wish) == 0); });
        friends.pass(5s, 1s);
    }
    // The 20 letters caused by the sender carry his id as writer, while the lord's own report has
    // 0. So the two can be counted apart, and the flood must leave the report in place.
    CHECK(number(friends.host->db(), fmt::format("SELECT count(*) FROM mail WHERE player = {} AND writer = {}", lord, sender)) == 20);
    CHECK(number(friends.host->db(), fmt::format("SELECT count(*) FROM mail WHERE player = {} AND writer = 0", lord)) == 1);
}

TEST_CASE("guests eat a tenth of a store in a day, whoever comes how often, and keep nobody from starving")
{
    Friends friends{6};
    const auto& lords = friends.players;
    const PlayerId lord = lords[0], hermit = lords[1];
    // Goods can only be added, so the difference is added: with 150,000 in store and 200,000
    // wanted, that is 50,000. A store that is too full gets a negative amount.
    const auto setFood = [&](PlayerId player, double food) {
        friends.on(player,
                   [&](Request& request) { production::add(request, objectCateID::FOOD, food - production::amount(request, objectCateID::FOOD)); });
    };
    SUBCASE("a full store")
    {
        constexpr double full = 200'000;
        // The hermit gets the same store and no guests. Whatever else changes a store happens to
        // both, so the difference between them is what the guests have eaten.
        for (const PlayerId each : {lord, hermit})
            setFood(each, full);
        std::mt19937 random{4};
        // 200 pauses of 0 to 13 minutes come to about 22 hours. An order may be refused here, so
        // its result isn't checked.
        for (int i = 0; i < 200; ++i) {
            friends.march(lords[2 + random() % 4], friends.city(lord), std::int64_t(1 + random() % 2500), {}, BattleQueue_Cate::BattleQueue_Help);
            friends.pass(std::chrono::minutes{random() % 14}, 1min);
        }
        const double eaten = friends.owned(hermit, objectCateID::FOOD) - friends.owned(lord, objectCateID::FOOD);
        // A tenth is 20,000 a day. Two days may be touched, which makes 40,000, and the upper
        // bound of 42,000 leaves a little over. The lower bound of 10,000 proves that guests eat
        // at all.
        CHECK(eaten > full * 0.05);
        CHECK(eaten < full * 0.21);  // in a day and a part of the next
    }
    SUBCASE("an empty one")
    {
        for (const PlayerId each : {lord, hermit}) {
            // 40,000 soldiers without any food have to starve, with the hermit again as the
            // measure.
            friends.on(each, [](Request& request) { Goods{request}.change(spearman, 40'000); });
            setFood(each, 0);
        }
        for (int hour = 0; hour < 30; ++hour) {
            friends.march(lords[2], friends.city(lord), 1, {}, BattleQueue_Cate::BattleQueue_Help);
            friends.pass(1h, 10min);
        }
        // First it must be certain that men starve. Without that, two armies that lost nobody
        // would pass the comparison below.
        CHECK(friends.soldiers(hermit) < 40'000);
        CHECK(std::abs(friends.soldiers(lord) - friends.soldiers(hermit)) < 1000);
    }
}

TEST_CASE("whoever is driven out again within a month has a day of peace, not a week")
{
    Friends friends{1};
    const PlayerId player = friends.players[0];
    // Tells the listeners that the city is ruined, without a war, and gives back the remaining
    // truce in whole days. Rounding hides the moments that have passed since it began.
    const auto peaceAfterRuin = [&] {
        return friends.ask(player, [](Request& request) {
            for (const CityRuined* listener : CityRuined::all())
                listener->tell(request);
            return std::chrono::round<std::chrono::days>(buffs::remaining(request, PropertyAdditionID::WarFreeBuff)).count();
        });
    };
    CHECK(peaceAfterRuin() == 7);
    // Eight days let the first week of peace run out, so what is measured next is the new truce
    // and no rest of the old one.
    friends.pass(8 * 24h, 6h);
    CHECK(peaceAfterRuin() == 1);
    // More than a month after the second ruin, the full week is given again.
    friends.pass(31 * 24h, 6h);
    CHECK(peaceAfterRuin() == 7);
}

TEST_CASE("an alliance learns no faster by people who join, give and leave")
{
    constexpr int carpenters = 49215;
    // Each round, every player joins alliance 1, donates until he is refused and leaves. The
    // result is the level the alliance has reached in one technology.
    const auto learntBy = [](int people, int rounds) {
        TestKingdom kingdom{people};
        for (int round = 0; round < rounds; ++round) {
            for (const PlayerId player : kingdom.players)
                kingdom.on(player, [](Request& request) {
                    // Entered directly as a member, so no rule on joining stands in the way of the
                    // donations.
                    alliances::settle(request, request.player, 1, PositionNum::AORG_APOS_MEMBER);
                    for (const int resource : production::resources())
                        Goods{request}.change(resource, 1'000'000);
                    tutorial::AllianceTechnologyDonatePB gift;
                    gift.set_tecid(carpenters);
                    gift.set_donatetype(DonateType::Donate_Resource);
                    // The order itself ends the loop with the first refusal, so the body is empty.
                    // If donations were never refused while resources last, the loop would run
                    // until those are used up.
                    while (orders::give(request, CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE, gift) == 0) {
                    }
                    alliances::leave(request, request.player);
                });
            kingdom.pass(4h, 1h);
        }
        return kingdom.ask(0, [](Request& request) { return alliances::research(request.db(), 1, carpenters); });
    };
    // One player stays with it for 6 rounds of 4 hours, a whole day. Against him stand 50 players
    // who each come once within a single round.
    const int faithful = learntBy(1, 6);
    CHECK(faithful > 0);
    CHECK(learntBy(50, 1) <= faithful + 1);
}

TEST_CASE("where the map is full, whoever has given up makes room, and finds a new place when he comes back")
{
    TestKingdom kingdom{3};
    kingdom.host->firstCity = FirstCity::New;
    // Two castles are small enough to give way. The third keeps its level and must never be moved.
    kingdom.host->db().run("UPDATE building SET lv = 1 WHERE kind = ? AND player != ?", int{Build_Cate::Build_Castle}, kingdom.players[2]);
    const auto settle = [&](const std::string& name) {
        // Fills the map from 0 to 400 in both directions, 401 times 401 tiles, and leaves occupied
        // ones as they are. It is done before each newcomer, so he only finds a place that
        // somebody gives up for him.
        kingdom.host->db().run("WITH RECURSIVE line(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM line WHERE n < 400) "
                               "INSERT OR IGNORE INTO ground (kingdom, x, y, cate, block) SELECT 1, a.n, b.n, 101, 0 FROM line a, line b");
        PlayerId player = 0;
        try {
            kingdom.on(0, [&](Request& request) {
                player = accounts::addRole(request, name, 1);
                world::cityOf(request.about(player));
            });
        } catch (const std::exception&) {
            // The role may have been given its id before the city failed, so 0 is returned and not
            // player.
            return PlayerId{0};
        }
        return player;
    };
    // Nobody has been away long enough yet, so the map stays full.
    CHECK(settle("early") == 0);
    const Tile first = kingdom.city(kingdom.players[0]), second = kingdom.city(kingdom.players[1]), grown = kingdom.city(kingdom.players[2]);
    kingdom.pass(15 * 24h, 12h);
    const PlayerId late = settle("late");
    REQUIRE(late != 0);
    // The order of these checks matters. The newcomer has the first lord's tile; when the first
    // lord's city is asked for, he needs a new place and gets that of the second, who is away as
    // well.
    CHECK((kingdom.city(late) == first));
    CHECK((kingdom.city(kingdom.players[0]) == second));
    CHECK((kingdom.city(kingdom.players[2]) == grown));
}

TEST_CASE("an alliance is never without a leader, and who has given up keeps no place from others")
{
    Friends friends{4};
    const auto& lords = friends.players;
    engine::Database& db = friends.host->db();
    // The fourth player leaves so that he can ask to be admitted later.
    db.run("DELETE FROM alliance_member WHERE player = ?", lords[3]);
    const auto rank = [&](PlayerId lord, int post) { db.run("UPDATE alliance_member SET post = ? WHERE player = ?", post, lord); };
    rank(lords[0], PositionNum::AORG_APOS_PRESIDENT);
    rank(lords[2], PositionNum::AORG_APOS_VICEPRESIDENT);
    // Stands in for a login: the time is set to now, and then the entry notices are told, as the
    // host's rules hang on both.
    const auto comeBy = [&](PlayerId lord) {
        db.run("UPDATE player SET lastLogin = ? WHERE id = ?", friends.host->now().count(), lord);
        friends.on(lord, [](Request& request) {
            for (const EntryNotice* notice : EntryNotice::all())
                notice->tell(request);
        });
    };
    // After 31 days away everybody has given up, and those who come back first decide who leads.
    friends.pass(31 * 24h, 12h);
    // The deputy returns before the plain member and takes over; the former leader becomes a plain
    // member himself.
    comeBy(lords[2]);
    comeBy(lords[1]);
    CHECK(alliances::leaderOf(db, 1) == lords[2]);
    CHECK(alliances::post(db, lords[0]) == PositionNum::AORG_APOS_MEMBER);

    db.run("INSERT INTO alliance (aid, zone, name, sign, badge, flag, language) VALUES (1, 1, 'Friends', 'FRI', 2050, 2000, 0)");
    // 47 strangers and the three lords left make 50 members, with which the alliance is full.
    for (PlayerId stranger = 1'500'000; stranger < 1'500'047; ++stranger)
        db.run("INSERT INTO alliance_member (player, aid, post) VALUES (?, 1, 2509)", stranger);
    const auto admit = [&] { return friends.ask(lords[3], [](Request& request) { return alliances::admit(request, request.player, 1); }); };
    CHECK(admit() == ErrDefine::Err_Alliance_Full);
    // The absent lord keeps his place until his castle is small. Being away is not enough to be
    // put out for a newcomer.
    db.run("UPDATE building SET lv = 3 WHERE player = ? AND kind = ?", lords[0], int{Build_Cate::Build_Castle});
    CHECK(admit() == 0);
    CHECK(alliances::of(db, lords[0]) == 0);

    // Now the new leader goes too, and the post must pass on to the member who came back.
    friends.on(lords[2], [](Request& request) { alliances::goAway(request); });
    CHECK(alliances::of(db, lords[2]) == 0);
    CHECK(alliances::leaderOf(db, 1) == lords[1]);
    CHECK(number(db, "SELECT count(*) FROM alliance_member WHERE post = 2512 AND aid = 1") == 1);
}

TEST_CASE("a captor earns one ransom a week by the same lord, who gets his hero back each time")
{
    Friends friends{2};
    const PlayerId captor = friends.players[0], payer = friends.players[1];
    friends.on(captor, [](Request& request) { city::place(request, Build_Cate::Build_Prison, 10, 901); });
    friends.on(payer, [](Request& request) {
        Goods{request}.change(objectCateID::GOLD, 100'000);
        request.db().run("UPDATE building SET lv = 12 WHERE player = ? AND kind = ?", request.player, int{Build_Cate::Build_Castle});
    });
    // One whole round of capture, demand and payment. It gives back what the captor has gained,
    // and checks that the payer has paid and has his hero again.
    const auto earned = [&] {
        const double before = friends.owned(captor, objectCateID::GOLD), purse = friends.owned(payer, objectCateID::GOLD);
        const Hero hero = friends.ask(payer, [](Request& request) { return heroes::all(request).front(); });
        REQUIRE(friends.ask(captor, [&](Request& request) { return prison::capture(request, payer, hero.id); }));
        tutorial::BlackailHeroPB wish;
        friends.on(captor, [&](Request& request) {
            // Works only with a single prisoner in the table, which holds because each round ends
            // with the hero set free.
            wish.set_index(int(number(request.db(), "SELECT number FROM prisoner")));
            REQUIRE(orders::give(request, CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, wish) == 0);
        });
        friends.on(payer, [&](Request& request) {
            setObjectId(wish.mutable_heroid(), hero.id);
            // The payer reads the price from his own hero, so the captor's demand must have
            // reached it.
            wish.set_money(heroes::find(request, hero.id)->base().blackmailmoney());
            REQUIRE(orders::give(request, CMD_HERO_MODULE, CTS_PAYRANSOM, wish) == 0);
            CHECK(heroes::find(request, hero.id)->state() == HeroState::Idle);
        });
        // The payer pays each time, also in the round in which the captor earns nothing.
        CHECK(friends.owned(payer, objectCateID::GOLD) < purse);
        return friends.owned(captor, objectCateID::GOLD) - before;
    };
    CHECK(earned() > 0);
    // A day later it is the same week for this pair; after 7 more days the captor earns again.
    friends.pass(24h, 6h);
    CHECK(earned() == 0);
    friends.pass(7 * 24h, 6h);
    CHECK(earned() > 0);
}

TEST_CASE("whoever joins the alliance of those who have called against him isn't attacked any more")
{
    Friends friends{3};
    const PlayerId leader = friends.players[0], other = friends.players[1];
    friends.quit(other);
    friends.host->db().run("INSERT INTO alliance (aid, zone, name, sign, badge, flag, language) VALUES (1, 1, 'Elmfolk', 'ELM', 1, 1, 0)");
    REQUIRE(friends.call(leader, friends.city(other), 100) == 0);
    // Joining alone must end the rally, so the count is taken before any time passes. After a
    // minute the leader's men must be home as well.
    REQUIRE(friends.ask(other, [&](Request& request) { return alliances::admit(request, other, 1); }) == 0);
    CHECK(number(friends.host->db(), "SELECT count(*) FROM rally") == 0);
    friends.pass(1min);
    CHECK(friends.armies(leader).empty());
}

TEST_CASE("who founds an alliance is greeted like those who join one")
{
    // A plain TestKingdom, since a player among friends would already be in an alliance.
    TestKingdom kingdom{1};
    const PlayerId founder = kingdom.players[0];
    const auto gold = [&](PlayerId player) {
        return kingdom.ask(player, [](Request& request) { return Goods{request}.ownedCount(objectCateID::GOLD); });
    };
    // Exactly the price is added, so the founder can pay whatever he had before.
    kingdom.on(founder, [](Request& request) { Goods{request}.change(objectCateID::GOLD, AllianceLogic::foundingPrice); });
    const double before = gold(founder);
    tutorial::AllianceBasePB wish;
    wish.set_name("Elmfolk");
    wish.set_sign("ELM");
    REQUIRE(kingdom.ask(founder, [&](Request& request) { return orders::give(request, CMD_GAME_ALLIANCE, CTS_ALLIANCE_CREATE, wish); }) == 0);
    // The price goes and the gift for a first joining comes, so founding must count as joining.
    CHECK(gold(founder) == before - AllianceLogic::foundingPrice + AllianceLogic::firstJoiningGift);
}

TEST_CASE("a lord reads what his captured hero is called now")
{
    Friends friends{2};
    const PlayerId captor = friends.players[0], owner = friends.players[1];
    friends.on(captor, [](Request& request) {
        city::place(request, Build_Cate::Build_Prison, 10, 901);
        Goods{request}.change(102027, 1);
    });
    const Hero hero = friends.ask(owner, [](Request& request) { return heroes::all(request).front(); });
    REQUIRE(friends.ask(captor, [&](Request& request) { return prison::capture(request, owner, hero.id); }));
    friends.on(captor, [&](Request& request) {
        tutorial::ChangeNamePB wish;
        // The captor names the hero by his number in the prison. With one prisoner there is just
        // one number to read.
        wish.set_index(int(number(request.db(), "SELECT number FROM prisoner")));
        wish.set_namestr("Turnip");
        REQUIRE(orders::give(request, CMD_HERO_MODULE, CTS_CHANGE_OTHER_HERONAME, wish) == 0);
    });
    // Exactly one letter about the change goes to the owner, not to the captor who gave the name.
    CHECK(number(friends.host->db(),
                 fmt::format("SELECT count(*) FROM mail WHERE player = {} AND kind = {}", owner, int{MessageType::MAIL_CHANGENAME})) == 1);
}
