/*
 * Plays the arena by asking the host as a client does, from the first place on the ladder to
 * fights, their records, rewards, teams and the shop. ArenaFighter logs a player in and wraps his
 * questions: ladder() gets the opponents on offer, and fight() names one of them together with the
 * rank he was shown at. Where play alone wouldn't lead to a situation, the tests write heroes,
 * goods or table rows themselves through the host. After host.turn() has moved the clock, a
 * fighter logs in again before his next question.
 */
#include "TestHost.h"

#include "app/config/hero/HeroLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/arena/ArenaTeams.h"
#include "host/core/Chance.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "proto/ArenaPB.pb.h"
#include "proto/HeroData.pb.h"
#include "proto/ShopPB.pb.h"

#include <doctest/doctest.h>

#include <chrono>
#include <memory>
#include <set>
#include <vector>

using tutorial::ArenaBattlePB;
using tutorial::ArenaPlayerBaseData;
using tutorial::RankListPB;

namespace {

// Holds the host by reference, so the host has to be declared before the fighter and outlive him.
struct ArenaFighter {
    ArenaFighter(TestHost& itsHost, std::string name) : host(itsHost), player(itsHost, std::move(name)) { REQUIRE(player.login() == 0); }

    // With isNew the player asks for other opponents; without it he gets the offer he already has.
    RankListPB ladder(bool isNew = false)
    {
        RankListPB wish;
        wish.set_needrefresh(isNew);
        return player.ask<RankListPB>(CMD_GAME_ARENA_MODULE, CTS_ARENA_CHALLENGEINFO_REQUEST, wish);
    }
    ArenaPlayerBaseData base()
    {
        return player.ask<ArenaPlayerBaseData>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_DATA_REQUEST, ArenaPlayerBaseData{});
    }
    // Takes the first five heroes in the order of heroes::all, or fewer if he has fewer, whatever
    // their strength. The rank goes along because the host refuses the fight with Err_Arena_Moved
    // if the opponent isn't at that place.
    ArenaBattlePB fight(PlayerId opponent, int rank)
    {
        ArenaBattlePB wish;
        wish.set_enemyid(opponent);
        wish.set_defrank(rank);
        host.host->perform(player.id, [&](Request& request) {
            for (const Hero& hero : heroes::all(request))
                if (wish.heroid_size() < 5)
                    setObjectId(wish.add_heroid(), hero.id);
        });
        return player.ask<ArenaBattlePB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ENTER_ARENA_BATTLE, wish);
    }
    // Whoever is strong enough beats anybody.
    void giveHeroes(int level = 90, int star = 5)
    {
        host.host->perform(player.id, [&](Request& request) {
            for (Hero& hero : heroes::all(request)) {
                hero.data.mutable_baseproperty()->set_pvelv(level);
                // The layer is derived from the level by the hero table, so both have to be set
                // together.
                hero.data.mutable_baseproperty()->set_pvelayer(HeroLT::GetPveHeroOrderByMinLv(level));
                hero.data.mutable_baseproperty()->set_pvestar(star);
                heroes::update(request, hero);
            }
        });
    }
    // The opponent is an index into the offer, 0 to 2, as the entry after these is the player
    // himself. Asking for the ladder right before the fight makes sure that the rank sent is the
    // current one.
    ArenaBattlePB challenge(int opponent)
    {
        const auto goal = ladder().curchallengeranklist(opponent);
        return fight(goal.playerid(), goal.playerrank());
    }
    tutorial::ArenaBattleResultListPB log()
    {
        return player.ask<tutorial::ArenaBattleResultListPB>(
            CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_BATTLE_RECORDLIST, tutorial::ArenaBattleResultListPB{});
    }
    // The battle key alone picks the fight. The question can be swapped, since a shared fight is
    // watched by another command that takes and returns the same message.
    tutorial::PVEBattleRecordPB record(const std::string& battleKey, int question = CTS_ARENA_REQUEST_BATTLE_SINGLE)
    {
        tutorial::PVEBattleRecordPB wish;
        wish.set_battlekey(battleKey);
        return player.ask<tutorial::PVEBattleRecordPB>(CMD_GAME_ARENA_IN_MAIN_MODULE, question, wish);
    }

    TestHost& host;
    TestPlayer player;
};

}

TEST_CASE("a newcomer takes the lowest free place of the arena and is offered three above him")
{
    TestHost host;
    ArenaFighter anna{host, "anna"}, bert{host, "bert"};
    const RankListPB list = anna.ladder();
    CHECK(list.currank() == arena::places);
    // Places are filled from the bottom, so the second to come stands one above the first.
    CHECK(bert.ladder().currank() == arena::places - 1);
    // Three opponents, and the player himself as the last entry.
    REQUIRE(list.curchallengeranklist_size() == 4);
    for (int i = 0; i < 3; ++i) {
        CHECK(people::isMadeUp(list.curchallengeranklist(i).playerid()));
        CHECK(list.curchallengeranklist(i).playerrank() < arena::places);
    }
    CHECK(list.curchallengeranklist(3).playerid() == anna.player.id);
    // Asking again without a refresh must not draw new opponents.
    CHECK(anna.ladder().curchallengeranklist(0).playerrank() == list.curchallengeranklist(0).playerrank());
    // The opponents' teams come as a message of their own beside the ladder, one team for each of
    // the three.
    const auto teams = anna.player.all<tutorial::NotityArenaTeamListPB>(STC_NOTITY_PVEHEROTEAMDATA);
    REQUIRE(!teams.empty());
    CHECK(teams.front().listdata_size() == 3);
    CHECK(teams.front().listdata(0).formationpower() > 0);

    // Opponents are drawn by chance, so one list would prove little; sixty refreshes give a
    // repeated opponent ample occasion to show up.
    for (int i = 0; i < 60; ++i)
        anna.ladder(true);
    int pairs = 0;
    for (const auto& three : anna.player.all<tutorial::NotityArenaTeamListPB>(STC_NOTITY_PVEHEROTEAMDATA)) {
        std::set<std::string> names;
        for (const auto& team : three.listdata())
            names.insert(team.playername());
        // A set drops repeated names, so fewer than three names left means that two opponents of
        // this list share one.
        pairs += names.size() < 3;
    }
    CHECK(pairs == 0);  // three opponents are three different ones

    std::set<std::string> best;
    host.host->perform(anna.player.id, [&](Request& request) {
        // Ten ranks must leave ten names in the set, so no two of the made-up players at the top
        // are called the same.
        for (int rank = 1; rank <= 10; ++rank)
            best.insert(arena::nameOf(request, arena::madeUpAt(request, rank), arena::madeUpTeam(rank)));
    });
    CHECK(best.size() == 10);
}

TEST_CASE("whoever beats somebody above him takes his place, and rests before the next fight")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    anna.giveHeroes();
    const auto goal = anna.ladder().curchallengeranklist(0);
    // The opponent is right but the rank is one off, as if he had moved since the ladder was
    // shown.
    CHECK(anna.fight(goal.playerid(), goal.playerrank() - 1).err() == ErrDefine::Err_Arena_Moved);
    // Read after the refused fight, so that the difference below is due to the won one alone.
    const int before = anna.base().challengecount();

    const ArenaBattlePB won = anna.fight(goal.playerid(), goal.playerrank());
    REQUIRE(won.err() == 0);
    // A wincate of 0 means that the attacker has won.
    CHECK(won.arenaresult().wincate() == 0);
    CHECK(won.battlerecord().battlerecord().ByteSizeLong() > 0);
    CHECK(anna.ladder().currank() == goal.playerrank());
    CHECK(anna.base().challengecount() == before - 1);

    // Fetched anew after the win changed the ladder, so that the refusal can only come from the
    // rest and not from an outdated rank.
    const auto next = anna.ladder().curchallengeranklist(0);
    CHECK(anna.fight(next.playerid(), next.playerrank()).err() == ErrDefine::Err_Arena_Resting);

    // Whoever knows its key can watch the fight, and nobody else.
    CHECK(anna.record(won.battlerecord().battlekey()).SerializeAsString() == won.battlerecord().SerializeAsString());
    CHECK(anna.record("1").err() == ErrDefine::Err_Report_Gone);
}

TEST_CASE("a beaten player gets the winner's old place and reads of it")
{
    TestHost host;
    ArenaFighter anna{host, "anna"}, bert{host, "bert"};
    // Anna asks first and gets the last place, bert the one above it. Both must be on the ladder
    // before the offer is overwritten, as an UPDATE changes only rows that exist.
    anna.ladder();
    anna.giveHeroes();
    bert.ladder();
    // Puts bert alone into anna's offer, so that she meets another player at a known place instead
    // of a made-up one.
    host.host->perform(anna.player.id, [&](Request& request) {
        RankListPB offered;
        auto& entry = *offered.add_curchallengeranklist();
        entry.set_playerid(bert.player.id);
        entry.set_playerrank(arena::places - 1);
        request.db().run("UPDATE arena_fighter SET offered = ? WHERE player = ?", offered.SerializeAsString(), anna.player.id);
    });
    const auto won = anna.fight(bert.player.id, arena::places - 1);
    REQUIRE(won.err() == 0);
    REQUIRE(won.arenaresult().wincate() == 0);
    CHECK(anna.ladder().currank() == arena::places - 1);
    CHECK(bert.ladder().currank() == arena::places);
    const auto log = bert.log();
    REQUIRE(log.battlerecordlist_size() == 1);
    // Told from the loser's side, as old rank minus new rank: (places - 1) - places = -1, a fall
    // by one.
    CHECK(log.battlerecordlist(0).changerank() == -1);
    CHECK(log.battlerecordlist(0).atkid() == anna.player.id);
}

TEST_CASE("at midnight the arena pays by rank")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    anna.ladder();
    // Twenty-five hours reach past a midnight, whatever the hour at which the host starts.
    host.turn(std::chrono::hours{25});
    CHECK(host.host->db().value<int>("SELECT count(*) FROM mail WHERE kind = ?", int(MessageType::MAIL_ARENA_DAILY_RANKREWARD)) == 1);
}

TEST_CASE("whoever is online at midnight learns of the new day's fights")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    // One fight has to be spent, or the new day would have nothing to give back.
    REQUIRE(anna.challenge(0).err() == 0);
    const int left = anna.base().challengecount();
    // rewardcd() is the time left until midnight in seconds. This stops ten seconds before it, so
    // that the login still falls on the old day and the fifteen seconds below end five seconds
    // into the new one.
    host.turn(std::chrono::seconds{anna.ladder().rewardcd() - 10});
    REQUIRE(anna.player.login() == 0);
    // Drops the answer to base() above, which is the same kind of message as the one that midnight
    // should bring.
    anna.player.heard.clear();
    host.pass(std::chrono::seconds{15});
    const auto told = anna.player.all<ArenaPlayerBaseData>(answerOf(CTS_ARENA_DATA_REQUEST));
    REQUIRE(told.size() == 1);
    // One fight was spent before, so the full count of the new day is one higher than what was
    // left.
    CHECK(told.front().challengecount() == left + 1);
}

TEST_CASE("fighting alone leads from the last place into the upper half")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    // Far below the defaults of giveHeroes, as the way up should not need the strongest heroes.
    anna.giveHeroes(20, 2);
    REQUIRE(anna.ladder().currank() == arena::places);
    for (int fights = 0; anna.ladder().currank() > arena::places / 2; ++fights) {
        REQUIRE(fights < 5);  // those of one day
        // Only a fight without an error is required, not a win; a defeat costs one of the five
        // fights allowed.
        REQUIRE(anna.challenge(1).err() == 0);
        // Long enough for the rest after a fight to be over.
        host.turn(std::chrono::minutes{10});
        REQUIRE(anna.player.login() == 0);
    }
}

TEST_CASE("heroes who never fought win the first fight against the nearest opponent")
{
    for (const char* const name : {"anna", "bert", "cora", "dirk", "emma", "finn"}) {
        TestHost host;  // or they would meet one another
        // An index into the offer: the last of the three opponents. The heroes stay as the login
        // left them, without giveHeroes.
        constexpr int nearest = 2;
        // The fighter lives only until the end of this statement, which is enough because the
        // answer is returned by value.
        const auto fight = ArenaFighter{host, name}.challenge(nearest);
        REQUIRE(fight.err() == 0);
        CHECK(fight.arenaresult().wincate() == 0);
    }
}

TEST_CASE("no two players ever hold one rank, and nobody loses his")
{
    TestHost host;
    std::vector<std::unique_ptr<ArenaFighter>> fighters;
    for (const char* const name : {"anna", "bert", "cora", "dirk", "emma"})
        fighters.emplace_back(std::make_unique<ArenaFighter>(host, name))->ladder();
    // At the top they only meet each other.
    host.host->perform(fighters.front()->player.id,
                       [](Request& request) { request.db().run("UPDATE arena_fighter SET rank = ? - rank + 1, offered = x''", arena::places); });
    // The update above mirrors the ladder: rank places becomes 1, places - 1 becomes 2, and so on,
    // so the five hold 1 to 5. It also empties the offers, which still named opponents near the
    // bottom.
    int changes = 0;
    for (int round = 0; round < 5; ++round) {
        for (auto& fighter : fighters) {
            const int before = fighter->ladder().currank();
            // The index goes 0, 1, 2, 0, 1 over the rounds, so that the fights don't always go to
            // the same neighbour.
            REQUIRE(fighter->challenge(round % 3).err() == 0);
            std::set<int> ranks;
            for (auto& each : fighters)
                ranks.insert(each->ladder().currank());
            // Comparing the whole set catches both faults: a rank held twice leaves fewer than
            // five, and a lost one brings in a number outside 1 to 5.
            CHECK(ranks == std::set{1, 2, 3, 4, 5});
            changes += fighter->ladder().currank() != before;
        }
        // Each fighter attacks once in a round, so one pause for all of them ends everybody's
        // rest.
        host.turn(std::chrono::minutes{10});
        for (auto& fighter : fighters)
            REQUIRE(fighter->player.login() == 0);
    }
    // If nobody ever moved, the checks of the ranks above would prove nothing.
    CHECK(changes > 0);
}

TEST_CASE("a newcomer to a full ladder waits below it")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    host.host->perform(anna.player.id, [](Request& request) {
        // Counts from 1 up to places and adds a row for each number, so that no place stays free.
        // The values are matched to the columns by position and must keep to the order of the
        // table.
        request.db().run("WITH RECURSIVE place(rank) AS (SELECT 1 UNION ALL SELECT rank + 1 FROM place WHERE rank < ?) INSERT INTO arena_fighter "
                         "SELECT 500000 + rank, rank, rank, 0, 0, 0, 0, 0, x'', x'' FROM place",
                         arena::places);
    });
    const auto rewards =
        anna.player.ask<tutorial::RankRewardListPB>(CMD_GAME_ARENA_MODULE, CTS_ARENA_REWARDINFO_REQUEST, tutorial::RankRewardListPB{});
    // With places 1 to arena::places taken, the next rank is one below the last.
    CHECK(rewards.rank() == arena::places + 1);
}

TEST_CASE("every fight of the log can be watched, for fourteen days")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    // Lets the span pass, fights once, and returns how many fights the log then holds. Each entry
    // must still have its record, the same by either way of watching.
    const auto fightAfter = [&](std::chrono::hours span) {
        host.turn(span);
        REQUIRE(anna.player.login() == 0);
        const ArenaBattlePB fought = anna.challenge(2);
        REQUIRE(fought.err() == 0);
        const auto log = anna.log();
        for (const auto& entry : log.battlerecordlist()) {
            const auto record = anna.record(entry.battlekey());
            CHECK(record.err() == 0);
            CHECK(record.battlerecord().ByteSizeLong() > 0);
            CHECK(anna.record(entry.battlekey(), CTS_ARENA_WATCH_SHARE_BATTLE_RECORD).SerializeAsString() == record.SerializeAsString());
        }
        return log.battlerecordlist_size();
    };
    constexpr std::chrono::hours day{24};
    CHECK(fightAfter(std::chrono::hours{0}) == 1);
    // Fourteen days are 336 hours. At 335 the first fight is still listed beside the second; two
    // hours later, at 337, it has dropped out, and the second and third remain.
    CHECK(fightAfter(14 * day - std::chrono::hours{1}) == 2);
    CHECK(fightAfter(std::chrono::hours{2}) == 2);  // the first is forgotten
}

TEST_CASE("who shares a fight without end is silent like anybody who talks too much")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    REQUIRE(anna.challenge(2).err() == 0);
    // Makes her a member by writing the row directly, so that no alliance has to be founded first.
    host.host->db().run("INSERT INTO alliance_member (player, aid, post) VALUES (?, 1, 2509)", anna.player.id);
    tutorial::PVEBattleRecordPB wish;
    wish.set_battlekey(anna.log().battlerecordlist(0).battlekey());
    int shared = 0;
    // The clock isn't moved between the questions, so they count as one burst. Some must get
    // through, but more than half of the hundred have to be refused.
    for (int i = 0; i < 100; ++i)
        shared += anna.player.ask<tutorial::PVEBattleRecordPB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_SHARE_BATTLE_RECORD, wish).err() == 0;
    CHECK(shared > 10);
    CHECK(shared < 50);
}

TEST_CASE("until somebody chooses his team, his five strongest fight, whoever they are by then")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    // One more than fits into a team. The last kind stays weak at first, so that it can overtake
    // the others later.
    std::vector<int> kinds{10010, 10011, 10012, 10014, 10015, 10016};
    const auto raise = [&](int kind) {  // above all others
        host.host->perform(anna.player.id, [&](Request& request) {
            // The loop works on copies, so the change takes effect only when update() receives the
            // hero.
            for (Hero hero : heroes::all(request))
                if (hero.id.ObjectID == kind) {
                    hero.base().set_pvelv(80);
                    hero.base().set_pvestar(5);
                    heroes::update(request, hero);
                }
        });
    };
    host.host->perform(anna.player.id, [&](Request& request) {
        for (const int kind : kinds)
            Goods{request}.change(kind, 1);
    });
    for (const int kind : kinds)
        if (kind != kinds.back())
            raise(kind);
    // Fights with the heroes of the given kinds and returns the kinds that the arena has since
    // kept as her team, which is empty as long as she hasn't chosen one.
    const auto fightWith = [&](const std::vector<int>& team) {
        const auto goal = anna.ladder().curchallengeranklist(2);
        ArenaBattlePB wish;
        wish.set_enemyid(goal.playerid());
        wish.set_defrank(goal.playerrank());
        host.host->perform(anna.player.id, [&](Request& request) {
            for (const Hero& hero : heroes::all(request))
                if (std::ranges::count(team, hero.id.ObjectID))
                    setObjectId(wish.add_heroid(), hero.id);
        });
        REQUIRE(anna.player.ask<ArenaBattlePB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ENTER_ARENA_BATTLE, wish).err() == 0);
        host.turn(std::chrono::hours{1});
        REQUIRE(anna.player.login() == 0);
        std::set<int> kept;
        const ArenaPlayerBaseData base = anna.base();
        for (const auto& formation : base.heroformations().formationsdata())
            for (const auto& hero : formation.heroid())
                kept.insert(hero.objectid());
        return kept;
    };
    // Asks the host who would defend for her now, whether chosen or picked by strength.
    const auto defenders = [&] {
        std::set<int> found;
        host.host->perform(anna.player.id, [&](Request& request) {
            for (const auto& hero : arena::teamOf(request, anna.player.id))
                found.insert(hero.heroid().objectid());
        });
        return found;
    };
    CHECK(defenders() == std::set<int>(kinds.begin(), kinds.end() - 1));
    // Fighting with just the five strongest isn't taken as a choice, so nothing is kept and the
    // team goes on following her strength.
    CHECK(fightWith({kinds.begin(), kinds.end() - 1}).empty());
    raise(kinds.back());
    const std::vector<int> own{kinds.back(), kinds.front()};
    // These two aren't the five strongest, so this time the team is kept.
    CHECK(fightWith(own) == std::set<int>(own.begin(), own.end()));
    // Only two were chosen, yet five defend: the free places are filled up.
    CHECK(defenders().size() == 5);
}

TEST_CASE("nobody defends twice in one team")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    tutorial::HeroFormationsPB wish;
    host.host->perform(anna.player.id, [&](Request& request) { setObjectId(wish.add_heroid(), heroes::all(request).front().id); });
    // Refers to the wish instead of copying it, so the second call sends the hero that was added
    // in between.
    const auto choose = [&] {
        return anna.player.ask<tutorial::HeroFormationsSaveConfigPB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_MODIFY_ARENA_FORMATION, wish);
    };
    CHECK(choose().err() == 0);
    *wish.add_heroid() = wish.heroid(0);
    // The same hero was accepted alone just before, so it's the repetition that is refused.
    CHECK(choose().err() == ErrDefine::Err_Not_Hero);
}

TEST_CASE("the arena's shelf holds other goods each day, and after each renewal")
{
    TestHost host;
    // A fixed seed makes the draws repeatable; the counts at the end depend on them.
    chance::repeat(7);
    ArenaFighter anna{host, "anna"};
    host.host->perform(anna.player.id, [](Request& request) { Goods{request}.change(objectCateID::Arena_Money, 5000); });
    const auto shelf = [&] {
        tutorial::ShopPB wish;
        wish.set_managerid(objectCateID::SHOP_ARENA);
        std::set<int> goods;
        const auto answer = anna.player.ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA, wish);
        for (const auto& good : answer.shopitem())
            goods.insert(good.shopid());
        return goods;
    };
    std::set<std::set<int>> shelves;
    std::set<int> all;
    for (int i = 0; i < 10; ++i) {
        const std::set<int> goods = shelf();
        // Looking at the shelf must not draw new goods.
        CHECK(shelf() == goods);
        shelves.insert(goods);
        all.insert(goods.begin(), goods.end());
        // Even rounds ask for a renewal and odd ones let a day pass, five times each, so both ways
        // of changing the shelf are covered.
        if (i % 2)
            host.pass(std::chrono::days{1});
        else
            CHECK(anna.player.ask<ArenaPlayerBaseData>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_REQUEST_REFRESHSHOP, ArenaPlayerBaseData{}).err() ==
                  0);
    }
    // Ten looks must show at least six different shelves; a few repeats are allowed, as the goods
    // are drawn by chance.
    CHECK(shelves.size() > 5);
    CHECK(all.size() == 14);

    // Read again, because the last round let a day pass after its look.
    const std::set<int> goods = shelf();
    // A good that was on an earlier shelf but isn't on this one. It exists, so buying it must fail
    // only because it isn't on offer now.
    const auto hidden = std::ranges::find_if(all, [&](int good) { return !goods.contains(good); });
    REQUIRE(hidden != all.end());
    tutorial::ShopPB wish;
    wish.set_managerid(objectCateID::SHOP_ARENA);
    wish.set_shopid(*hidden);
    wish.set_count(1);
    CHECK(anna.player.ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish).err() == ErrDefine::Err_Shop_Close);
}

TEST_CASE("whoever asks for the ladder or for the teams alone gets just these")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    anna.giveHeroes(10, 1);
    const int rank = anna.ladder().currank();
    for (const int question : {CTS_ARENA_RANKINFO_REQUEST, CTS_ARENA_REQUEST_SHOP})
        CHECK(anna.player.ask<RankListPB>(CMD_GAME_ARENA_MODULE, question, RankListPB{}).currank() == rank);
    using tutorial::HeroFormationsSaveConfigPB;
    tutorial::HeroFormationsPB wish;
    wish.add_heroid()->set_objectid(10000);
    const auto saved = anna.player.ask<HeroFormationsSaveConfigPB>(CMD_GAME_ZONEBATTLE, CTS_USE_HEROFORMATIONS, wish);
    CHECK(saved.formationsdata(0).heroid(0).objectid() == 10000);
    const auto teams =
        anna.player.ask<HeroFormationsSaveConfigPB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_REQUEST_ARENA_FORMATION_DATA, HeroFormationsSaveConfigPB{});
    // Comparing the bytes covers all fields at once: the teams alone must equal the part that the
    // base data carries.
    CHECK(teams.SerializeAsString() == anna.base().heroformations().SerializeAsString());
}
