/*
 * Runs whole battles on the game's own tables and checks what leaves them: the record as a
 * message, the verdict on a player's report, and the dead and places that are written back into
 * the members. Rules ties tables and service together, while member and trial build the line-ups.
 * Battles are repeatable by their seed, so one played by the service can be played again here and
 * compared with it.
 */
#include "app/logic/battle/HBattleService.h"

#include <doctest/doctest.h>
#include <fmt/format.h>

#include "app/battleModule/battleDirector/HBattleRecordText.h"
#include "app/battleModule/battleDirector/RandomBattle.h"

using namespace HBattleWholeDefine;
using namespace HBattleService;

namespace {

// The game's own tables.
struct Rules {
    HBattleDataLT heroes;
    HTroopDataLT troops;
    // Built from the two tables above and handed to the service below. Members are initialised in
    // the order of their declaration, so this order has to stay.
    HBattleTables tables{heroes, troops};
    Service service{tables};
};

// Builds one fighter of the given kind. The kinds have different fields, so the choice is made at
// compile time, and the branches for other kinds are not compiled.
template <class Member>
Member member(int id, HArmyCate side, int wave = 1)
{
    Member made;
    made.ArmyCate = side;
    made.Times = wave;
    if constexpr (std::is_same_v<Member, HBattleHeroMember>) {
        made.HeroID = id;
        made.HeroLv = 30;
        made.OrderLv = NewColor_Green;
        made.StarLv = 2;
        // Pairs of a property and its value, joined by commas. 10.0 / 3 puts a long fraction,
        // 3.3333333333333335, into the text.
        made.ExtraPropertyStr = fmt::format("{},{},{},0.1", int(P_PhyAtk), 10.0 / 3, int(P_MaxHP_Per));
        made.UnlockSkillStr = "150002,30,150003,30";
    } else if constexpr (std::is_same_v<Member, HBattleMonsterMember>) {
        made.MonsterID = id;
        made.MonsterLv = 12;
    } else {
        made.TroopID = id;
        made.OrderLv = NewColor_White;
        made.Count = 500;
    }
    return made;
}

// Each call gives a new parameter with the same seed and the same line-up: two heroes against
// three waves of one monster each. Tests can therefore change one copy and compare it with
// another.
HeroPVECheckParam trial()
{
    HeroPVECheckParam param;
    param.seed = 477043;
    param.heroMemberVec = {member<HBattleHeroMember>(10000, HArmyCate::HAtkArmy), member<HBattleHeroMember>(10001, HArmyCate::HAtkArmy)};
    for (int wave = 1; wave <= 3; ++wave)
        param.monsterMemberVec.push_back(member<HBattleMonsterMember>(180000 + wave, HArmyCate::HDefArmy, wave));
    return param;
}

}

TEST_CASE("a record travels in a message and comes back")
{
    Rules rules;
    for (std::uint64_t number = 0; number < 60; ++number) {
        RandomBattle lineup = RandomBattle::any(rules.tables, number);
        const auto battle = newBattle(lineup.type, rules.tables);
        const HRecordList& record = lineup.run(*battle);
        tutorial::HRecordPB message;
        // The record goes through real bytes, so whatever does not survive serialising is missing
        // from the copy as well.
        REQUIRE(message.ParseFromString(ConvertToProtobuf(record).SerializeAsString()));
        const HRecordList back = ConvertToTable(message);
        REQUIRE(back.GetRecordVec().size() == record.GetRecordVec().size());
        // A cell's targets travel without kind and side, which the cast has told before; all else stays to the last bit.
        CHECK(ConvertToProtobuf(back).SerializeAsString() == message.SerializeAsString());
        CHECK(ParseRecord(message).size() > 100);
    }
    const tutorial::HRecordPB message = ConvertToProtobuf(HRecordList{});
    CHECK(GetHRecordSerialString(message) == "{\n}");
}

TEST_CASE("a report is paid by what the battle was, not by what it claims")
{
    Rules rules;
    // The service plays this one by itself, and its outcome is the measure for the reports below.
    HeroPVECheckParam played = trial();
    rules.service.HeroPVE_AutoBattle(played);
    REQUIRE(played.outcome.recordPB.singlerecordvec_size() > 0);

    // The honest report: the casts of both sides and the result of the same battle.
    HBaseBattlePVE battle{rules.tables};
    std::vector<FightMemberRow> members;
    for (const auto& hero : played.heroMemberVec)
        members.push_back(GetBattleMember(hero));
    for (const auto& monster : played.monsterMemberVec)
        members.push_back(GetBattleMember(monster));
    // Same members and same seed as above, so the casts and the digest belong to the very battle
    // the service has played.
    battle.AutoBattle(members, played.seed);

    HeroPVECheckParam checked = trial();
    // The victory and the three stars are written by hand, not taken from the battle. The checks
    // below compare the outcome with the played one, whatever is claimed here.
    checked.report = {.checkRecordVec = battle.GetRecord().GetCheckRecordVec(), .resultMd5 = battle.GetResultMd5(), .winArmy = 1, .starNum = 3};
    CHECK(rules.service.HeroPVE_CheckRecordResult(checked));
    CHECK(checked.outcome.winArmy == played.outcome.winArmy);
    CHECK(checked.outcome.starNum == played.outcome.starNum);
    // An accepted report brings no record along. A refused one does, as the forged reports show,
    // unless it was empty.
    CHECK(checked.outcome.recordPB.singlerecordvec_size() == 0);

    for (const bool isOutcomeRight : {true, false}) {
        HeroPVECheckParam forged = trial();
        forged.report = checked.report;
        // One more character is enough to make the digest wrong, while the casts stay honest.
        forged.report.resultMd5 += "1";
        forged.report.winArmy = isOutcomeRight ? played.outcome.winArmy : 2;
        forged.report.starNum = played.outcome.starNum;
        CHECK_FALSE(rules.service.HeroPVE_CheckRecordResult(forged));
        // A wrong digest is refused in both cases. The failure type tells them apart: 0 if the
        // claimed outcome was right, -1 if that was wrong too.
        CHECK(forged.report.failureType == (isOutcomeRight ? 0 : -1));
        CHECK(forged.outcome.recordPB.singlerecordvec_size() > 0);
    }
    HeroPVECheckParam empty = trial();
    CHECK_FALSE(rules.service.HeroPVE_CheckRecordResult(empty));
    CHECK(empty.outcome.recordPB.singlerecordvec_size() == 0);
}

TEST_CASE("a host learns how many soldiers fell, and where everybody stands")
{
    Rules rules;
    TroopBattleParam param;
    param.seed = 5;
    for (const auto side : {HArmyCate::HAtkArmy, HArmyCate::HDefArmy})
        param.troopMemberVec.push_back(member<HBattleTroopMember>(80000, side));
    param.troopMemberVec.push_back(member<HBattleTroopMember>(1, HArmyCate::HAtkArmy));
    std::vector<std::string> lines;
    // The printer keeps a reference to lines, which must live as long as this service prints. It
    // has to be set before the battle starts.
    rules.service.setHostPrint([&](const std::string& line) { lines.push_back(line); });
    rules.service.TroopField_AutoBattle(param);
    REQUIRE(lines.size() == 6);  // of the third army, which nobody knows, there is none
    CHECK(lines[0].starts_with("battle-begin:"));
    CHECK(lines[2] == fmt::format("ArmyCate:0,Times:1,TroopID:80000,Count:500,DeadCount:{}", param.troopMemberVec[0].DeadCount));
    CHECK(lines[4].starts_with("battle-end:"));
    const int dead = param.troopMemberVec[0].DeadCount + param.troopMemberVec[1].DeadCount;
    // Two armies of 500 fought. At least 500 dead fits one of them being wiped out, fewer than
    // 1000 means that somebody is left.
    CHECK(dead >= 500);
    CHECK(dead < 1000);
    CHECK(param.troopMemberVec[2].DeadCount == 0);

    std::vector<HBattleHeroMember> army(7, member<HBattleHeroMember>(10000, HArmyCate::HAtkArmy));
    rules.service.InitArmy(HArmyCate::HDefArmy, army);
    std::vector<int> places;
    for (const auto& hero : army)
        places.push_back(hero.Pos);
    // The first five heroes get a place, in this order; for the sixth and seventh none is left and
    // Pos is 0.
    CHECK(places == std::vector{38, 40, 37, 39, 36, 0, 0});
    // Properties are written in pairs of key and value, so the count of numbers is even.
    CHECK(readNumbers(army[0].BasePropertyStr).size() % 2 == 0);
    // Empty parts and parts that are no number are skipped, and the rest moves up.
    CHECK(readNumbers("1,,2,x,3") == std::vector<double>{1, 2, 3});

    CHECK(GetPVEZoneMembers(340000).size() == 7);
    CHECK(GetPVEZoneMembers(340000)[4].RoleType == 1);
    CHECK(GetPVEZoneMembers(340000)[4].Times == 3);
    CHECK(GetZoneMembers(300000).front().Count == 10);
    CHECK(GetZoneMembers(1).empty());

    CHECK(rules.service.CheckBattleVersion(37));
    // 0 is accepted as well as the service's own version.
    CHECK(rules.service.CheckBattleVersion(0));
    CHECK_FALSE(rules.service.CheckBattleVersion(101));
    CHECK(rules.service.battleVersion() == 37);
}
