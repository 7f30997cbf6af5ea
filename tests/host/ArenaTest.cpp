#include "TestHost.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/arena/ArenaTeams.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "proto/ArenaPB.pb.h"
#include "proto/HeroData.pb.h"

#include <doctest/doctest.h>

using tutorial::ArenaBattlePB;
using tutorial::ArenaPlayerBaseData;
using tutorial::RankListPB;

namespace {

struct ArenaFighter {
    ArenaFighter(TestHost& itsHost, std::string name) : host(itsHost), player(itsHost, std::move(name)) { REQUIRE(player.login() == 0); }

    RankListPB ladder(bool isNew = false)
    {
        RankListPB wish;
        wish.set_needrefresh(isNew);
        return player.ask<RankListPB>(CMD_GAME_ARENA_MODULE, CTS_ARENA_CHALLENGEINFO_REQUEST, wish, STC_ARENA_CHALLENGEINFO_REQUEST_BACK);
    }
    ArenaPlayerBaseData base()
    {
        return player.ask<ArenaPlayerBaseData>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_DATA_REQUEST, ArenaPlayerBaseData{},
                                               STC_ARENA_DATA_REQUEST_BACK);
    }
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
        return player.ask<ArenaBattlePB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ENTER_ARENA_BATTLE, wish, STC_ENTER_ARENA_BATTLE_BACK);
    }
    // Whoever is strong enough beats anybody.
    void giveHeroes()
    {
        host.host->perform(player.id, [](Request& request) {
            for (Hero& hero : heroes::all(request)) {
                hero.data.mutable_baseproperty()->set_pvelv(90);
                hero.data.mutable_baseproperty()->set_pvelayer(318);
                hero.data.mutable_baseproperty()->set_pvestar(5);
                heroes::update(request, hero);
            }
        });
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
    CHECK(bert.ladder().currank() == arena::places - 1);
    REQUIRE(list.curchallengeranklist_size() == 4);
    for (int i = 0; i < 3; ++i) {
        CHECK(people::isMadeUp(list.curchallengeranklist(i).playerid()));
        CHECK(list.curchallengeranklist(i).playerrank() < arena::places);
    }
    CHECK(list.curchallengeranklist(3).playerid() == anna.player.id);
    CHECK(anna.ladder().curchallengeranklist(0).playerrank() == list.curchallengeranklist(0).playerrank());
    const auto teams = anna.player.all<tutorial::NotityArenaTeamListPB>(STC_NOTITY_PVEHEROTEAMDATA);
    REQUIRE(!teams.empty());
    CHECK(teams.front().listdata_size() == 3);
    CHECK(teams.front().listdata(0).formationpower() > 0);
}

TEST_CASE("whoever beats somebody above him takes his place, and rests before the next fight")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    anna.giveHeroes();
    const auto goal = anna.ladder().curchallengeranklist(0);
    CHECK(anna.fight(goal.playerid(), goal.playerrank() - 1).err() == ErrDefine::Err_Arena_Moved);
    const int before = anna.base().challengecount();

    const ArenaBattlePB won = anna.fight(goal.playerid(), goal.playerrank());
    REQUIRE(won.err() == 0);
    CHECK(won.arenaresult().wincate() == 0);
    CHECK(won.battlerecord().battlerecord().ByteSizeLong() > 0);
    CHECK(anna.ladder().currank() == goal.playerrank());
    CHECK(anna.base().challengecount() == before - 1);

    const auto next = anna.ladder().curchallengeranklist(0);
    CHECK(anna.fight(next.playerid(), next.playerrank()).err() == ErrDefine::Err_Arena_Resting);

    // Whoever knows its key can watch the fight, and nobody else.
    tutorial::PVEBattleRecordPB wish;
    const auto show = [&] {
        return anna.player.ask<tutorial::PVEBattleRecordPB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_REQUEST_BATTLE_SINGLE, wish,
                                                            STC_ARENA_REQUEST_BATTLE_SINGLE_BACK);
    };
    wish.set_battlekey(won.battlerecord().battlekey());
    CHECK(show().SerializeAsString() == won.battlerecord().SerializeAsString());
    wish.set_battlekey("1");
    CHECK(show().err() == ErrDefine::Err_Report_Gone);
}

TEST_CASE("a beaten player gets the winner's old place and reads of it")
{
    TestHost host;
    ArenaFighter anna{host, "anna"}, bert{host, "bert"};
    anna.ladder();
    anna.giveHeroes();
    bert.ladder();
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
    const auto log = bert.player.ask<tutorial::ArenaBattleResultListPB>(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_BATTLE_RECORDLIST,
                                                                        tutorial::ArenaBattleResultListPB{}, STC_ARENA_BATTLE_RECORDLIST_BACK);
    REQUIRE(log.battlerecordlist_size() == 1);
    CHECK(log.battlerecordlist(0).changerank() == -1);
    CHECK(log.battlerecordlist(0).atkid() == anna.player.id);
}

TEST_CASE("at midnight the arena pays by rank")
{
    TestHost host;
    ArenaFighter anna{host, "anna"};
    anna.ladder();
    host.turn(std::chrono::hours{25});
    int letters = 0;
    host.host->perform(anna.player.id, [&](Request& request) {
        auto row = request.db().query("SELECT COUNT(*) FROM mail WHERE kind = ?", int(MessageType::MAIL_ARENA_DAILY_RANKREWARD));
        row.step();
        letters = row.get<int>(0);
    });
    CHECK(letters == 1);
}
