/*
 * Plays whole battles on small made-up tables and compares the records they leave with written-out
 * stories. A test fills TestTables first, makes a battle from them and a lineup, and then either
 * lets AutoBattle run to the end or moves the time itself with ClientUpdate or UpdateBattle. In
 * the second way the waves after the first have to be begun with BeginNextBattle. Several later
 * tests play a battle live and then again from its casts or its record, and compare md5 or
 * checksum. Times in the stories are steps, 30 to a second.
 */
#include "TestBattle.h"

#include <doctest/doctest.h>
#include <fmt/format.h>

#include <set>

#include "app/battleModule/battleDirector/HBattleRecordText.h"
#include "app/battleModule/battleDirector/RandomBattle.h"

using namespace HBattleWholeDefine;

namespace {

// Puts the attackers first and then wave after wave, and uids follow that order from 1: heroes({1,
// 1}, {{2}}) gives uids 1 and 2 to the attackers and 3 to the defender. Times counts the waves
// from 1; attackers keep the default army.
std::vector<FightMemberRow> heroes(const std::vector<int>& attackers, const std::vector<std::vector<int>>& waves)
{
    std::vector<FightMemberRow> members;
    for (const int id : attackers)
        members.push_back({.HeroID = id, .HeroLv = 1, .OrderLv = NewColor_White});
    for (std::size_t wave = 0; wave < waves.size(); ++wave)
        for (const int id : waves[wave])
            members.push_back(
                {.ArmyCate = HArmyCate::HDefArmy, .Times = static_cast<int>(wave) + 1, .HeroID = id, .HeroLv = 1, .OrderLv = NewColor_White});
    return members;
}

// What somebody did, as "step:value".
std::string story(const HRecordList& all, int uid, HActionCate cate)
{
    // A cast is told by its skill id, every other kind by iValue. Entries are joined by blanks, so
    // two casts read 45:150000 90:150000, and a fighter without such records gives an empty
    // string.
    std::string told;
    for (const HSingleRecord& record : all.GetRecordVec())
        if (record.uid == uid && record.cate == cate)
            told +=
                fmt::format("{}{}:{}", told.empty() ? "" : " ", record.step, cate == HA_SkillCasting ? record.skillCastValue.skillID : record.iValue);
    return told;
}

}

TEST_CASE("a duel begins with its opening records and then keeps its clock")
{
    TestTables tables;
    tables.hero(1);
    HBaseBattle battle{tables.tables()};
    auto members = heroes({1}, {{1}});
    const HRecordList& all = battle.AutoBattle(members, 1);
    std::vector<std::pair<int, HActionCate>> opening;
    for (const HSingleRecord& record : all.GetRecordVec().first(7))
        opening.emplace_back(record.uid, record.cate);
    // Uid 0 stands for the battle itself. Both fighters are announced before either is told his
    // enemy and his first delay.
    CHECK(opening ==
          std::vector<std::pair<int, HActionCate>>{
              {0, HA_BattleType},
              {1, HA_FightPerInit},
              {2, HA_FightPerInit},
              {1, HA_NearestEnemyChange},
              {1, HA_FirstHitDelay},
              {2, HA_NearestEnemyChange},
              {2, HA_FirstHitDelay}});
    // Blows come every 45 steps, which is 1.5 seconds. The defender's first comes 15 steps after
    // the attacker's, so the two never strike in the same step.
    CHECK(story(all, 1, HA_SkillCasting).starts_with("45:150000 90:150000 135:150000"));
    CHECK(story(all, 2, HA_SkillCasting).starts_with("60:150000 105:150000"));
}

TEST_CASE("skills come in the order of their cycles, a long cast delays the next")
{
    TestTables tables;
    tables.cell(160001, CellCate_DeDisposable, "20001:1").skill(150001, "160001=0=2000=0", "11:3", 1.5).skill(150002, "160001=0=2000=0", "11:3", 0);
    // The numbers after the comma name skill columns: 3 is SkillID3, 2 is SkillID2, and 0 is the
    // plain blow 150000.
    tables.hero(1, {{"SkillID2", "150001"}, {"SkillID3", "150002"}, {"InitCycle", "0,0=3=2"}, {"CombatCycle", "0,0=0=3=0=2"}, {"MaxHP", "100000"}});
    HBaseBattle battle{tables.tables()};
    auto members = heroes({1}, {{1}});
    members[0].UnlockSkill = {150001, 1, 150002, 1};
    const std::string casts = story(battle.AutoBattle(members, 1), 1, HA_SkillCasting);
    // The first three casts are InitCycle 0, 3, 2, the next five CombatCycle 0, 0, 3, 0, 2. Skill
    // 150001 takes 1.5 seconds, 45 steps, on top of the usual 45, so 135 is followed by 225 and
    // 405 by 495.
    CHECK(casts.starts_with("45:150000 90:150002 135:150001 225:150000 270:150000 315:150002 360:150000 405:150001 495:150000"));
}

TEST_CASE("a fighter walks to the first place from which he reaches an enemy")
{
    TestTables tables;
    tables.hero(1, {{"Range", "2"}}).hero(2, {{"PosType", "2"}});
    HBaseBattle battle{tables.tables()};
    auto members = heroes({1}, {{2}});
    const HRecordList& all = battle.AutoBattle(members, 1);
    // Four rows at 16 steps each are 64 steps, from 45 to 109.
    CHECK(story(all, 1, HA_ChangeMoveState).starts_with("45:1 109:0"));  // four rows
    // A row has five places, so the next row is 5 higher. The place changes halfway through the 16
    // steps of a row, first at 45 + 8 = 53.
    CHECK(story(all, 1, HA_MovePos) == "53:33 69:38 85:43 101:48");
    CHECK(story(all, 1, HA_SkillCasting).starts_with("110:150000"));
}

TEST_CASE("whoever is put into a row takes a place that is free there, and a full row takes him all the same")
{
    TestTables tables;
    tables.hero(1);
    CalmBattle battle{tables, {1, 1, 1, 1, 1}, {1}};
    HFightPer& moved = battle.attacker(0);
    const int emptyRow = 33;
    moved.MoveToPosRow(emptyRow);
    CHECK(moved.GetPos() == emptyRow);
    for (std::size_t i = 1; i < 5; ++i)
        battle.attacker(i).MoveToPosRow(emptyRow);
    std::set<int> taken;
    for (std::size_t i = 0; i < 5; ++i)
        taken.insert(battle.attacker(i).GetPos());
    CHECK(taken == std::set{31, 32, 33, 34, 35});
    // All five places of the row are taken now, so he shares 33 with another.
    battle.defender().MoveToPosRow(emptyRow);
    CHECK(battle.defender().GetPos() == emptyRow);
}

TEST_CASE("waves follow each other, and who has won rests and stands in line again")
{
    TestTables tables;
    tables.hero(1, {{"PhyAtk", "6000"}, {"HPRestore", "50"}, {"MoraleRestore", "7"}}).hero(2, {{"MaxHP", "100"}});
    HBaseBattlePVE battle{tables.tables()};
    auto members = heroes({1, 1}, {{2}, {2, 2}, {2}, {2}});
    const HRecordList& all = battle.AutoBattle(members, 1);
    CHECK(battle.GetWinArmy() == HArmyCate::HAtkArmy);
    CHECK(battle.GetStarNum() == 3);
    CHECK(battle.GetCurBattleTimes() == 3);  // the fourth wave never comes
    // Decided by the first blow, over 60 steps later.
    CHECK(story(all, 0, HA_SingleBattleEnding) == "45:0 75:0 45:0");
    // Steps begin again at 0 with each wave, which is why the third wave ends at a smaller number
    // than the second.
    CHECK(story(all, 0, HA_SingleBattleEnd) == "105:0 135:0 105:0");
    // Two records for three waves: at the start of the second and of the third he is put back on
    // 28.
    CHECK(story(all, 1, HA_MovePos) == "0:28 0:28");
    CHECK(battle.GetUidObject(1)->GetCurHP() == 10000);
}

TEST_CASE("when the time is out the defender has won, but in the arena nobody")
{
    TestTables tables;
    tables.hero(1, {{"PhyAtk", "1"}});
    struct Case {
        BattleType type;
        HArmyCate winner;
        int times;
    };
    for (const Case& one : {Case{BattleType_HeroArena, HArmyCate::HUnknownArmy, 2700}, Case{BattleType_HeroCopy, HArmyCate::HDefArmy, 2700},
                            Case{BattleType_HeroCopy, HArmyCate::HDefArmy, 1350}}) {
        const auto battle = newBattle(one.type, tables.tables());
        auto members = heroes({1}, {{1}});
        // The limit is given in seconds: 1350 steps / 30 = 45. The other two cases pass no limit
        // and get 2700 steps, 90 seconds, by default.
        const std::vector<BattleConfig> limit{{BattleConfigType_SingleMaxSecond, one.times / 30.0}};
        battle->AutoBattle(members, 1, one.times == 2700 ? std::vector<BattleConfig>{} : limit);
        CHECK(battle->GetWinArmy() == one.winner);
        CHECK(battle->GetCurStep() == one.times);
        CHECK(battle->GetStarNum() == 0);
    }
}

TEST_CASE("two who answer every blow come to an end, and nobody dies twice")
{
    TestTables tables;
    tables.skill(150005, "160000=0=2302=0", "12:0").cell(160006, CellCate_DeDisposable, "20000:1").skill(150006, "160006=0=2302=0", "13:0");
    tables.hero(1, {{"MaxHP", "3000"}, {"SkillID1", "150005"}, {"SkillID2", "150006"}});
    HBaseBattleArena battle{tables.tables()};
    auto members = heroes({1, 1, 1, 1, 1}, {{1, 1, 1, 1, 1}});
    for (FightMemberRow& member : members)
        member.UnlockSkill = {150005, 1, 150006, 1};
    const HRecordList& all = battle.AutoBattle(members, 1);
    for (int uid = 1; uid <= 10; ++uid) {
        const std::string deaths = story(all, uid, HA_PersonDie);
        // story writes one colon for each death, so counting colons counts deaths; 0 is right for
        // a survivor.
        CHECK(std::count(deaths.begin(), deaths.end(), ':') <= 1);
    }
}

TEST_CASE("a blow keeps out others of its kind while it lands")
{
    // The shield throws the blow back, its striker dies of it and strikes once more, but too early.
    TestTables tables;
    tables.cell(160030, CellCate_Shield, "33000:50 33102:1", -1).skill(150030, "160030=1=1=0", "10:0").skill(150031, "160000=0=2000=0", "13:0");
    tables.hero(1, {{"MaxHP", "100"}, {"SkillID1", "150031"}}).hero(2, {{"SkillID1", "150030"}});
    HBaseBattlePVE battle{tables.tables()};
    auto members = heroes({1}, {{2}});
    members[0].UnlockSkill = {150031, 1};
    members[1].UnlockSkill = {150030, 1};
    const HRecordList& all = battle.AutoBattle(members, 1);
    CHECK(story(all, 1, HA_SkillCasting) == "45:150000 45:150031");
    // The second strike is cast but leaves no damage on uid 2, so the one record is that of the
    // first.
    CHECK(std::count_if(all.GetRecordVec().begin(), all.GetRecordVec().end(),
                        [](const HSingleRecord& record) { return record.uid == 2 && record.cate == HA_NorDamage; }) == 1);
}

TEST_CASE("summoned creatures fight beside their master and go when he calls others")
{
    TestTables tables;
    tables.cell(160020, CellCate_Summon, "35000:170000 35100:2 35101:0").skill(150020, "160020=1=0=0", "11:3").summon(170000, 50);
    tables.hero(1, {{"SkillID2", "150020"}, {"InitCycle", "2"}, {"CombatCycle", "0=0=0=2"}}).hero(2, {{"PhyAtk", "1"}, {"MaxHP", "30000"}});
    for (const bool isAttacker : {true, false}) {
        HBaseBattle battle{tables.tables()};
        auto members = isAttacker ? heroes({1}, {{2}}) : heroes({2}, {{1}});
        const int master = isAttacker ? 1 : 2;
        // Uids count from 1, members from 0. Level 3 makes 150 hit points of the creature's 50.
        members[static_cast<std::size_t>(master - 1)].UnlockSkill = {150020, 3};
        const HRecordList& all = battle.AutoBattle(members, 1);
        // On the row before him, seen from either side.
        const std::string places = story(all, master, HA_SummonMonster);
        CHECK(places.substr(0, 11) == (isAttacker ? "60:23 60:24" : "60:43 60:44"));
        const RecFightPer* summoned = nullptr;
        for (const HSingleRecord& record : all.GetRecordVec())
            if (record.cate == HA_FightPerInit && all.fightPer(record).personCate == PerCate_Summon && !summoned)
                summoned = &all.fightPer(record);
        REQUIRE(summoned);
        CHECK(summoned->curHP == 150);
        CHECK_FALSE(story(all, summoned->uid, HA_SkillCasting).empty());
        CHECK(story(all, summoned->uid, HA_PersonDie).ends_with(":0"));
    }
}

TEST_CASE("a player's battle is the one that the host computes from his casts")
{
    TestTables tables;
    tables.skill(150010, "160000=0=2302=0", "1:0").hero(1, {{"SkillID1", "150010"}, {"MaxHP", "4000"}});
    auto members = heroes({1, 1}, {{1, 1}, {1}});
    for (FightMemberRow& member : members)
        member.UnlockSkill = {150010, 1};

    HBaseBattlePVE played{tables.tables()};
    played.BeginBattle(members, 7);
    played.SetAutoCast(false, true);
    int heard = 0;
    // Set after BeginBattle, and still the listener is told of the opening records; otherwise
    // heard could not reach the full size.
    played.SetRecordEventListener([&](const HRecordList&, std::span<const HSingleRecord> records) { heard += static_cast<int>(records.size()); });
    for (int frame = 0; !played.IsBattleEnd(); ++frame) {
        // 0.11 seconds are 3.3 steps, so frames and steps don't fall together.
        played.ClientUpdate(0.11);
        if (frame % 7 == 0)
            played.FightPerCastActiveSkill(1);
        if (played.GetBattleState() == HBState_EndSingleBattle)
            played.BeginNextBattle();
    }
    CHECK(heard == static_cast<int>(played.GetRecord().GetRecordVec().size()));

    const auto casts = played.GetRecord().GetCheckRecordVec();
    // If there were no casts, the empty list below would be the right one and could not be
    // refused.
    REQUIRE(casts.size() > 1);
    HBaseBattlePVE host{tables.tables()};
    CHECK(host.CheckRecordResult(members, 7, casts, played.GetResultMd5()));
    CHECK(host.GetRecord().list().checksum() == played.GetRecord().list().checksum());
    CHECK_FALSE(host.CheckRecordResult(members, 7, casts, "0" + played.GetResultMd5()));
    CHECK_FALSE(host.CheckRecordResult(members, 7, {}, played.GetResultMd5()));
    CHECK_FALSE(host.CheckRecordResult(members, 8, casts, played.GetResultMd5()));
    CHECK_FALSE(host.CheckRecordResult(members, 7, casts, ""));
}

TEST_CASE("nobody can hold the monsters back")
{
    TestTables tables;
    tables.skill(150010, "160000=0=2302=0", "1:0").hero(1, {{"SkillID1", "150010"}, {"PhyAtk", "150"}});
    auto members = heroes({1, 1}, {{1, 1}});
    for (FightMemberRow& member : members)
        member.UnlockSkill = {150010, 1};
    HBaseBattlePVE battle{tables.tables()};
    battle.AutoBattle(members, 3);
    auto casts = battle.GetRecord().GetCheckRecordVec();
    // The md5 is copied first, because the check is made on the very battle that holds it.
    CHECK(battle.CheckRecordResult(members, 3, casts, std::string(battle.GetResultMd5())));

    // The player's own casts are his to leave out, those of the other side are not.
    for (const bool isOwn : {true, false}) {
        auto forged = casts;
        // There are two attackers, so uids 1 and 2 are the player's and the higher ones the
        // monsters'. The first round drops the player's casts, the second the monsters'.
        std::erase_if(forged, [isOwn](const CheckRecord& cast) { return (cast.uid <= 2) == isOwn; });
        // Each side must have cast something, or nothing would be missing from the forged list.
        REQUIRE(forged.size() < casts.size());
        HBaseBattlePVE host{tables.tables()};
        host.RepeatBattle(members, 3, forged);
        CHECK_FALSE(host.CheckRecordResult(members, 3, forged, std::string(host.GetResultMd5())));
    }
}

TEST_CASE("a listener may begin the next wave while he listens, and then make way")
{
    TestTables tables;
    tables.hero(1, {{"PhyAtk", "6000"}}).hero(2, {{"MaxHP", "100"}});
    HBaseBattlePVE battle{tables.tables()};
    auto members = heroes({1}, {{2}, {2}, {2}});
    battle.BeginBattle(members, 1);
    std::size_t heard = 0;
    battle.SetRecordEventListener([&](const HRecordList&, std::span<const HSingleRecord> records) {
        const bool isOver = records.back().cate == HA_BattleEnd;
        // The loop goes on over the same batch after BeginNextBattle, so its records must stay
        // readable while the new wave starts. One that had turned into HA_None would be missing
        // from the count.
        for (const HSingleRecord& record : records) {
            heard += record.cate != HA_None;
            if (record.cate == HA_SingleBattleEnd && !isOver)
                battle.BeginNextBattle();
        }
        // The listener takes itself away while it runs, so this is its last statement.
        if (isOver)
            battle.SetRecordEventListener(nullptr);
    });
    // 1000 updates of 0.1 are 100 seconds; a battle that hangs fails the checks instead of running
    // for ever.
    for (int i = 0; i < 1000 && !battle.IsBattleEnd(); ++i)
        battle.ClientUpdate(0.1);
    CHECK(battle.GetCurBattleTimes() == 3);
    CHECK(heard == battle.GetRecord().GetRecordVec().size());
}

TEST_CASE("a kept record can be played again, step by step")
{
    TestTables tables;
    tables.hero(1, {{"MaxHP", "900"}});
    HBaseBattlePVE battle{tables.tables()};
    auto members = heroes({1}, {{1}});
    const HRecordList& all = battle.AutoBattle(members, 1);
    const auto read = readRecordText(recordText(all));
    REQUIRE(read);
    CHECK(read->checksum() == all.checksum());

    HBattleRecordPlayHelper player;
    player.BeginBattle(std::make_shared<const HRecordList>(*read));
    std::size_t heard = 0;
    player.SetRecordEventListener([&](const HRecordList&, std::span<const HSingleRecord> records) {
        CHECK(records.front().step == player.GetCurStep());
        heard += records.size();
    });
    // Setting the listener hands over the seven opening records at once, before the first update.
    CHECK(heard == 7);
    // 3000 updates of one step each go past the 2700 steps at which the battles above run out of
    // time, so the whole record is played.
    for (int i = 0; i < 3000; ++i)
        player.ClientUpdate(1.0 / 30);
    CHECK(heard == all.GetRecordVec().size());
}

TEST_CASE("whatever a player casts and whenever, the host comes to the same record")
{
    // Also that quiet turns may be left out, and that no battle leaves anything behind for the next.
    TestTables tables;
    fillWithEverything(tables);
    HBaseBattlePVE host{tables.tables()};
    for (std::uint64_t number = 0; number < 300; ++number) {
        RandomBattle lineup = RandomBattle::any(tables.tables(), number);
        HBaseBattlePVE played{tables.tables()};
        played.BeginBattle(lineup.members, lineup.seed);
        played.SetAutoCast(number % 2 == 0, true);
        while (!played.IsBattleEnd()) {
            played.UpdateBattle();
            // Casts are tried at steps 37, 74, 111 and so on, by changing fighters: 1 + 37 % 5 =
            // 3, then 5, then 2.
            if (played.GetCurStep() % 37 == 0)
                played.FightPerCastActiveSkill(1 + played.GetCurStep() % 5);
            if (played.GetBattleState() == HBState_EndSingleBattle)
                played.BeginNextBattle();
        }
        const auto casts = played.GetRecord().GetCheckRecordVec();
        const std::uint64_t record = played.GetRecord().list().checksum();
        CHECK(host.CheckRecordResult(lineup.members, lineup.seed, casts, played.GetResultMd5()));
        CHECK(host.GetRecord().list().checksum() == record);
        HBaseBattlePVE patient{tables.tables()};
        // With this switch the battle also takes the turns that are otherwise left out; the record
        // must not show a difference.
        patient.setSwitches({.isEveryTurnTaken = true});
        CHECK(patient.RepeatBattle(lineup.members, lineup.seed, casts).checksum() == record);
    }
}

TEST_CASE("battles come out alike from every compiler, with and without optimisation")
{
    TestTables tables;
    fillWithEverything(tables);
    std::uint64_t sum = 0;
    for (std::uint64_t number = 0; number < 500; ++number) {
        RandomBattle lineup = RandomBattle::any(tables.tables(), number);
        const auto battle = newBattle(lineup.type, tables.tables());
        // Unsigned arithmetic wraps around in a defined way, so an overflow does no harm, and the
        // factor 31 makes the order of the battles count.
        sum = sum * 31 + lineup.run(*battle).checksum();
    }
    // Another number means other rules: then every player's client and every host must change together.
    CHECK(sum == 16467481809826430752u);
}
