/*
 * Custom field cells are cast by hand in a battle where nobody acts on his own, and the tests read
 * what followed from its record and from the fighters' values. Cast fills the tables, builds the
 * battle and casts the skill, all in its constructor, so a test starts with a cast already under
 * way. Stepping the battle lets the cell act, 30 steps to the second, counted from step 1. In such
 * a battle the caster is uid 1, his idle companion 2 and the enemy 3.
 */
#include "TestBattle.h"

#include <doctest/doctest.h>
#include <fmt/format.h>

using namespace HBattleWholeDefine;

namespace {

// The custom field cells, by what each does.
constexpr int strikesMoreByLevel = 169000, heals = 169001, givesMorale = 169003, stuns = 169004, strikesTheNext = 169005, strikesOne = 169008,
              strikesThrice = 169009, strikes = 169012, blinks = 169015, dodges = 169017, drains = 169018, healsTheWeakest = 169019,
              endsStrongly = 169022, strikesThenWeakens = 169024;

// A skill of one custom cell, cast by hand, and what followed.
class Cast {
public:
    // Members are built in the order of their declaration, so tables_ must stay ahead of battle_:
    // prepare() writes its rows there before the battle reads them. The fixed seed makes every run
    // draw alike, and it has to be set before the cast.
    Cast(int cellID, std::vector<double> data, int level = 1, int target = CTC_SingleNormal, std::map<std::string, std::string> enemy = {})
        : battle_(prepare(cellID, std::move(data), target, std::move(enemy)), {1, 1}, {2})
    {
        skill_.data = tables_.tables().GetBattleSkill(150100, level);
        skill_.entries = &skill_.data->entries[OtherBattle];
        skill_.father = &caster();
        skill_.skillLv = level;
        battle_.battle->random().uRandomseed(1);
        caster().SkillCasting(skill_, false);
        battle_.battle->SetAutoCast(false, false);
    }

    HFightPer& caster() { return battle_.attacker(); }
    HFightPer& enemy() { return battle_.defender(); }
    CalmBattle& battle() { return battle_; }

    // The steps in which the cell named its targets.
    std::string ticks()
    {
        // 400 steps are a little over 13 seconds, which bounds a cell that goes on forever: one
        // that acts every 5 seconds shows 1, 151 and 301, but not 451. The whole record is read,
        // so steps run before this call count too.
        battle_.steps(400);
        std::string steps;
        for (const HSingleRecord& record : battle_.battle->GetRecord().GetRecordVec())
            if (record.cate == HA_SkillCellTarget && record.cellTargetValue.skillID == 150100)
                steps += fmt::format("{}{}", steps.empty() ? "" : " ", record.step);
        return steps;
    }

private:
    TestTables& prepare(int cellID, std::vector<double> data, int target, std::map<std::string, std::string> enemy)
    {
        // A million HP keeps the enemy alive through long cells. try_emplace leaves alone a MaxHP
        // that the test has given itself.
        enemy.try_emplace("MaxHP", "1000000");
        return tables_.custom(cellID, data).skill(150100, fmt::format("{}=0={}=0", cellID, target), "1:0").hero(1).hero(2, enemy);
    }

    TestTables tables_;
    CalmBattle battle_;
    HFightSkill skill_;
};

}

TEST_CASE("field cells act at their moments and then end")
{
    struct Case {
        const char* what;
        int cell;
        std::vector<double> data;  // strength, its growth, seconds from one time to the next, how many times; then what only this cell knows
        const char* steps;         // thirty a second
        int level = 1;
    };
    // A wait of 0.2 seconds is 6 steps, hence 1, 7, 13, 19. Where the last blow is the strongest,
    // 0.4 gives 1, 13, 25, and 0.2 more leads to 31.
    const Case cases[] = {
        {"four blows below level 30", strikesMoreByLevel, {7, 7, 0.2, 4, 30}, "1 7 13 19", 29},
        {"one more from there on", strikesMoreByLevel, {7, 7, 0.2, 4, 30}, "1 7 13 19 25", 30},
        {"five heals, half a second apart", heals, {5, 5, 0.5, 5}, "1 16 31 46 61"},
        {"as long as the battle lasts", givesMorale, {1, 1, 5}, "1 151 301"},
        {"three blows at moments of their own", strikesThrice, {138, 6, 0.5, 3}, "1 6 19"},
        {"the fourth and strongest blow comes 0.2 seconds after the third", endsStrongly, {9, 9, 0.4, 90, 9, 0.2, 4}, "1 13 25 31"},
        {"and not at all without these", endsStrongly, {9, 9, 0.4, 90, 9, 0, 4}, "1 13 25"},
        {"a normal attack, then a blow that weakens for 6 seconds", strikesThenWeakens, {20, 5, 0.5, 0.3, 6}, "16"},
    };
    for (const Case& each : cases) {
        CAPTURE(each.what);
        CHECK(Cast{each.cell, each.data, each.level}.ticks() == each.steps);
    }
}

TEST_CASE("a hit of a field cell tells its story in order")
{
    Cast cast{stuns, {13, 13, 1, 1}};
    // Records of the cast itself are left out, so the story is that of the first step alone.
    const std::size_t before = cast.battle().battle->GetRecord().GetRecordVec().size();
    cast.battle().steps(1);
    std::vector<std::pair<int, HActionCate>> story;
    for (const HSingleRecord& record : cast.battle().battle->GetRecord().GetRecordVec().subspan(before))
        story.emplace_back(record.uid, record.cate);
    CHECK(story ==
          std::vector<std::pair<int, HActionCate>>{
              {1, HA_SkillCellTarget},
              {1, HA_SkillCellTri},
              {3, HA_BeHit},
              {3, HA_ModifyMorale},
              {3, HA_NorDamage},
              {1, HA_SkillCellTri},
              {3, HA_BeHit},
              {3, HA_AddResultKey}});
    CHECK(cast.battle().records(HA_NorDamage) == "3:226");
}

TEST_CASE("who is interrupted stops channelling, and his clock begins anew")
{
    Cast cast{strikes, {25, 25, 0.2, 6}};
    // Eight steps cover the blows at 1 and 7 and stop short of 13. The coma lasts 0.1 seconds,
    // just 3 steps, yet the other four blows don't come in the 400 steps after it.
    cast.battle().steps(8);
    CHECK(cast.caster().isBusy());
    cast.battle().put(cast.enemy(), cast.caster(), CellCate_Ctrl, {{ResultKey_Coma, 0}}, 0.1);
    CHECK(cast.ticks() == "1 7");
    CHECK(cast.battle().records(HA_FinishChannelling) == "1:150100");
    CHECK_FALSE(cast.caster().isBusy());
}

TEST_CASE("a field cell without a way of its own holds its caster as long as its row says")
{
    TestTables tables;
    // One second of duration is 30 steps, so the caster is busy after 29 and free after 30. The
    // rows must be in before the battle is built, since that builds the tables.
    tables.cell(160500, CellCate_Scene, "", 1).skill(150100, "160500=0=2000=0", "1:0");
    CalmBattle battle{tables.hero(1), {1}, {1}};
    HFightSkill skill{.data = tables.tables().GetBattleSkill(150100, 1), .father = &battle.attacker(), .skillLv = 1};
    skill.entries = &skill.data->entries[OtherBattle];
    battle.attacker().SkillCasting(skill, false);
    battle.battle->SetAutoCast(false, false);
    battle.steps(29);
    CHECK(battle.attacker().isBusy());
    battle.steps(1);
    CHECK_FALSE(battle.attacker().isBusy());
}

TEST_CASE("a locked target's death ends the cell, others look for the next one")
{
    // The enemy gets 200 HP in place of the million, so that he dies within the run. Three times,
    // a second apart, are steps 1, 31 and 61.
    for (const auto& [cell, ticks] : {std::pair{strikesOne, "1"}, {strikesTheNext, "1 31 61"}}) {
        Cast cast{cell, {4, 4, 1, 3}, 1, CTC_SingleNormal, {{"MaxHP", "200"}, {"PhyAtk", "1"}}};
        CHECK(cast.ticks().starts_with(ticks));
        CHECK_FALSE(cast.enemy().isNormal());
    }
}

TEST_CASE("cells that act at once do their work when they are cast")
{
    // Strength grows with each level above the first: 84 + 4 = 88 at level 2, which turns 100 and
    // 100 into 188 and 12. No step is run, so the cast alone did it.
    Cast drain{drains, {84, 4}, 2};
    CHECK(drain.caster().GetFinalProperty(P_PhyAtk) == 188);
    CHECK(drain.enemy().GetFinalProperty(P_PhyAtk) == 12);

    // Behind the enemy, on a row to fight from, with a blow that can't but be critical.
    Cast blink{blinks, {11, 11, 0.5, 12}};
    CHECK(blink.caster().GetPos() == 48);
    CHECK(blink.caster().GetFinalProperty(P_PhyAtk) == 111);
    CHECK(blink.battle().count(HA_CritDamage) == 1);

    // Level 3 adds the growth twice: 2000 + 2 x 1 = 2002 to miss, and 5 + 2 x 1 = 7 morale for the
    // dodged blow, from a start of 0.
    Cast dodge{dodges, {2000, 1, 2000, 1, 5, 1, 12}, 3};
    CHECK(dodge.caster().GetFinalProperty(P_PhyMiss) == 2002);
    HFightSkill strike = *dodge.enemy().GetNormalSkill();
    dodge.enemy().SkillCasting(strike, false);
    CHECK(dodge.caster().GetCurMorale() == 7);

    Cast heal{healsTheWeakest, {20, 20}, 2};
    CHECK(heal.battle().records(HA_NorAddHP) == "1:140 2:140");
}
