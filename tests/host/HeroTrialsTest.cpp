/*
 * Plays hero trials against a host in the same process and checks what they cost, what they pay
 * and which reports are refused. begin() pays for a fight and keeps the heroes that the host sends
 * along, fight() plays it from those heroes and the verification code in the answer, and end()
 * hands in the report. The order matters, as fight() and couldBe() read the team that begin()
 * filled. One test spoils honest reports in many small ways to see them refused.
 */
#include "TestHost.h"
#include "app/logic/trials/FightReport.h"

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "app/logic/trials/FightArmy.h"
#include "host/city/HostCity.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "proto/HeroData.pb.h"
#include "proto/ZoneChapter.pb.h"

#include <doctest/doctest.h>

using tutorial::PVEBattlePB;
using tutorial::RequestPVEBattlePB;

namespace {

constexpr int firstZone = 340000;
constexpr int stamina = objectCateID::PVE_HERO_VITALITY;

struct TrialsGame {
    TrialsGame() { REQUIRE(player.login() == 0); }

    double owned(int object) { return host.owned(player.id, object); }

    // Asks for a fight with all heroes.
    RequestPVEBattlePB begin(int zone = firstZone)
    {
        RequestPVEBattlePB wish;
        wish.mutable_pvebattle()->set_zoneid(zone);
        host.host->perform(player.id, [&](Request& request) {
            for (const Hero& hero : heroes::all(request))
                if (wish.heroformations().heroid_size() < 5)
                    setObjectId(wish.mutable_heroformations()->add_heroid(), hero.id);
        });
        // From here on heard holds nothing older than this request, so a hero list found below
        // belongs to it.
        player.heard.clear();
        const auto answer = player.ask<RequestPVEBattlePB>(CMD_GAME_ZONEBATTLE, CTS_REQUEST_BATTLERANDCODE_USE_HEROFORMATIONS, wish);
        // Each list replaces the whole team, so the last one counts. Without a list the team of
        // the request before stays.
        for (const auto& told : player.all<tutorial::HeroDetailListPB>(answerOf(CTS_OTHER_HEORLIST_DATA)))
            team.assign(told.herolist().begin(), told.herolist().end());
        return answer;
    }

    // Fights as the player's machine does, and reports it.
    PVEBattlePB fight(const RequestPVEBattlePB& begun)
    {
        auto members = fightArmy(team, begun.pvebattle().zoneid());
        HBaseBattlePVE battle{battleTables()};
        battle.AutoBattle(members, begun.pvebattle().verificationcode());
        PVEBattlePB report = reportOf(battle, begun.pvebattle().zoneid());
        report.set_verificationcode(begun.pvebattle().verificationcode());
        return report;
    }

    // Now and then a cast more or less changes nothing: then the report tells of another honest fight with the same end.
    bool couldBe(const PVEBattlePB& report)
    {
        std::vector<CheckRecord> casts;
        for (const auto& cast : report.recordstr())
            casts.push_back({.uid = cast.uid(), .times = cast.times(), .step = cast.step(), .cate = cast.cate()});
        auto members = fightArmy(team, report.zoneid());
        HBaseBattlePVE battle{battleTables()};
        // The replay has to come first, as it fills the record. A report passes only if the result
        // matches and the replay recorded as many casts as the report lists.
        return battle.CheckRecordResult(members, report.verificationcode(), casts, report.resultmd5()) &&
               battle.GetRecord().GetCheckRecordVec().size() == casts.size();
    }

    PVEBattlePB end(const PVEBattlePB& report) { return player.ask<PVEBattlePB>(CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEZONE_BATTLE_END, report); }

    // Stands before player, which is built from it and so must be destroyed first.
    TestHost host;
    TestPlayer player{host, "anna"};
    std::vector<tutorial::HeroDetailPB> team;
};

}

TEST_CASE("a hero trial is won once, pays once, and opens the next")
{
    TrialsGame game;
    const double before = game.owned(stamina);
    const auto begun = game.begin();
    REQUIRE(begun.err() == 0);
    CHECK(game.owned(stamina) == before - 6);
    // The refused request leaves the first fight open: its report is still accepted below.
    CHECK(game.begin(firstZone + 1).err() == ErrDefine::Err_Zone_Closed);

    const auto report = game.fight(begun);
    const auto answer = game.end(report);
    CHECK(answer.err() == 0);
    CHECK(answer.iswin());
    CHECK(answer.starnum() == report.starnum());
    REQUIRE(answer.rewardlist_size() == begun.pvebattle().rewardlist_size() + 1);
    const int piece = int(answer.rewardlist(1).key());
    const double found = game.owned(piece);
    CHECK(found >= 1);

    // The answer was lost on its way: the same once more, and nothing twice.
    CHECK(game.end(report).SerializeAsString() == answer.SerializeAsString());
    // The answer belongs to the player, not to the connection: a second login with the same key
    // gets it byte for byte.
    TestPlayer again{game.host, "anna"};  // a new login
    again.key = game.player.key;
    REQUIRE(again.login() == 0);
    CHECK(again.ask<PVEBattlePB>(CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEZONE_BATTLE_END, report).SerializeAsString() == answer.SerializeAsString());
}

TEST_CASE("the host believes no fight that it doesn't see end the same way")
{
    constexpr int wanted = 1'000;
    TrialsGame game;
    int forged = 0;
    // Takes the report by value, so that each change starts from the untouched honest one.
    const auto forge = [&](PVEBattlePB report, auto change) {
        change(report);
        // A change that still leaves a possible fight proves nothing, so it is neither sent nor
        // counted.
        if (game.couldBe(report))
            return;
        ++forged;
        if (game.end(report).err() != ErrDefine::Err_Battle_Report)
            FAIL_CHECK("believed: ", report.ShortDebugString());
    };
    while (forged < wanted) {
        // The price of one fight, so that the number of rounds doesn't depend on the stamina at
        // hand.
        game.host.host->perform(game.player.id, [](Request& request) { Goods{request}.change(stamina, 6); });
        const auto begun = game.begin();
        const auto honest = game.fight(begun);
        forge(honest, [](PVEBattlePB& report) { report.set_battleversion(37); });
        forge(honest, [](PVEBattlePB& report) { report.set_verificationcode(report.verificationcode() + 1); });
        // Flips the lowest bit of one character at a time: '4' becomes '5', and the rest of the
        // digest stays.
        for (std::size_t i = 0; i < honest.resultmd5().size(); ++i)
            forge(honest, [&](PVEBattlePB& report) { (*report.mutable_resultmd5())[i] ^= 1; });
        for (int i = 0; i < honest.recordstr_size(); ++i) {
            CAPTURE(i);
            forge(honest, [&](PVEBattlePB& report) { report.mutable_recordstr()->DeleteSubrange(i, 1); });
            forge(honest, [&](PVEBattlePB& report) { *report.add_recordstr() = report.recordstr(i); });
            for (const int later : {-40, -1, 1, 40})
                forge(honest, [&](PVEBattlePB& report) { report.mutable_recordstr(i)->set_step(report.recordstr(i).step() + later); });
            for (const int other : {-1, 1})
                forge(honest, [&](PVEBattlePB& report) { report.mutable_recordstr(i)->set_uid(report.recordstr(i).uid() + other); });
            forge(honest, [&](PVEBattlePB& report) { report.mutable_recordstr(i)->set_times(report.recordstr(i).times() + 1); });
        }
        // After all its forgeries the honest report must still be taken: a refusal doesn't close
        // the fight.
        if (forged >= wanted)
            CHECK(game.end(honest).err() == 0);
    }
}

TEST_CASE("who gives up gets back all but one point, and finds the same things next time")
{
    TrialsGame game;
    const double before = game.owned(stamina);
    const auto first = game.begin();
    // Only zone and code are set, no casts and no result, which the host takes as giving up.
    PVEBattlePB left;
    left.set_zoneid(firstZone);
    left.set_verificationcode(first.pvebattle().verificationcode());
    const auto answer = game.end(left);
    CHECK(answer.err() == 0);
    CHECK(!answer.iswin());
    // Six points were paid and five come back.
    CHECK(game.owned(stamina) == before - 1);
    const auto second = game.begin();
    CHECK(second.pvebattle().verificationcode() != first.pvebattle().verificationcode());
    REQUIRE(second.pvebattle().rewardlist_size() == first.pvebattle().rewardlist_size());
    for (int i = 0; i < second.pvebattle().rewardlist_size(); ++i)
        CHECK(second.pvebattle().rewardlist(i).key() == first.pvebattle().rewardlist(i).key());
    // A new code loses the fight that was open.
    game.begin();
    // The open second fight is treated as given up: before - 1, then - 6 + 5 for the second, then
    // - 6 for the third, which makes before - 8.
    CHECK(game.owned(stamina) == before - 2 - 6);
}

TEST_CASE("stamina grows back up to what the castle holds, also for who is away")
{
    TrialsGame game;
    const double full = game.owned(stamina);
    game.begin();
    game.host.turn(std::chrono::minutes{5} + std::chrono::seconds{1});
    // Five minutes bring one point: full - 6 + 1.
    CHECK(game.owned(stamina) == full - 5);
    // Five points are missing, which takes 25 minutes. These 200 go far beyond, so the last check
    // also shows that growth stops at full.
    for (int i = 0; i < 40; ++i)
        game.host.turn(std::chrono::minutes{5});
    CHECK(game.owned(stamina) == full);
}
