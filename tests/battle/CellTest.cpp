/*
 * Puts single effects and blows on a calm pair of fighters and checks hit points, properties and
 * records by number. put lays a cell made on the spot on a target, strike deals one physical blow,
 * and steps lets the time run, 30 steps to a second. records and count tell, for the kind asked,
 * what is new since the last question about that kind, so the order of the checks matters. Damage
 * counts twice in hit points and records: a strike of 10 shows as 20.
 */
#include "TestBattle.h"

#include <doctest/doctest.h>

using namespace HBattleWholeDefine;

namespace {

// The tables are the base class, so they exist before battle is made from them. The references
// come last because they point into battle.
struct Two : TestTables {
    CalmBattle battle{hero(1).hero(2, {{"PhyDef", "150"}}), {1}, {2}};
    HFightPer& caster = battle.attacker();
    HFightPer& target = battle.defender();
};

}

TEST_CASE("damage over time spreads over its duration, healing comes whole each time")
{
    Two two;
    // 300 over 3 seconds are three blows of 100, each written as 200. DamageByAtk 0 keeps the
    // attacker's own attack out.
    two.battle.put(two.caster, two.target, CellCate_DeDot, {{ResultKey_Poison, 300}, {ResultKey_DamageByAtk, 0}}, 3);
    two.battle.steps(100);
    CHECK(two.battle.records(HA_NorDamage) == "2:200 2:200 2:200");  // a damage counts twice
    CHECK(two.battle.records(HA_DelResultKey) == "2:21000");

    // With the attacker's share, and cut short.
    two.battle.put(two.caster, two.target, CellCate_DeDot, {{ResultKey_Poison, 300}}, 2.5);
    two.battle.steps(100);
    // 300 and his attack of 100 are 400, over 2.5 seconds 160 a second, written as 320. The half
    // second at the end still brings a third blow.
    CHECK(two.battle.records(HA_NorDamage) == "2:320 2:320 2:320");

    // 2 seconds at an interval of 0.5 give four heals, each of the whole 50 and not doubled.
    two.battle.put(two.caster, two.target, CellCate_Dot, {{ResultKey_RegHP, 50}, {ResultKey_RegHPInterval, 0.5}, {ResultKey_RegHPByAtk, 0}}, 2);
    two.battle.steps(100);
    CHECK(two.battle.records(HA_NorAddHP) == "2:50 2:50 2:50 2:50");
}

TEST_CASE("the second percent poison of a blow goes on from what the first made of it")
{
    Two two;
    HPInfluence blow{.value = 1000};
    // The first makes 1000 * 0.5 / 2 seconds = 250 a second, and the second goes on from those
    // 250: 250 * 0.5 / 2 = 62.5. Cut to 62 before doubling, it shows as 124 and not 125.
    for (int i = 0; i < 2; ++i)
        two.battle.put(two.caster, two.target, CellCate_DeDot, {{ResultKey_Poison_Per, 0.5}, {ResultKey_DamageByAtk, 0}}, 2, 1, 0, &blow);
    two.battle.steps(1);
    CHECK(two.battle.records(HA_NorDamage) == "2:500 2:124");  // 250 and 62.5, whole and twice
}

TEST_CASE("a heal between a blow and its percent poison leaves the blow as it was")
{
    Two two;
    HPInfluence blow{.value = 1000};
    two.battle.put(two.caster, two.target, CellCate_Disposable, {{ResultKey_RegHP, 50}, {ResultKey_RegHPByAtk, 0}}, 0, 1, 0, &blow);
    // Still 1000 * 0.5 / 2 = 250, twice: the 50 healed have not taken the place of the 1000 in
    // blow.
    two.battle.put(two.caster, two.target, CellCate_DeDot, {{ResultKey_Poison_Per, 0.5}, {ResultKey_DamageByAtk, 0}}, 2, 1, 0, &blow);
    two.battle.steps(1);
    CHECK(two.battle.records(HA_NorDamage) == "2:500");
}

TEST_CASE("a buff holds one amount, worked out when it lands")
{
    struct Case {
        SkillCellCate cate;
        std::vector<KeyValue> results;
        HPropertyCate property;
        double change;
    };
    // The buff of -50 still raises, the debuff of 50 lowers. At level 3 a base of 10 with 5 more
    // per level is 10 + 2 * 5 = 20, and 0.2 of 150 PhyDef is 30. In the last row the 20 of
    // P_PhyAtk goes to P_PhyDef as well, whose own 5 is not used.
    const std::vector<Case> cases{
        {CellCate_Buff, {{P_PhyAtk, -50}}, P_PhyAtk, 50},
        {CellCate_Debuff, {{P_PhyAtk, 50}}, P_PhyAtk, -50},
        {CellCate_Buff, {{P_PhyAtk, 10}, {ResultKey_PropUp, 5}}, P_PhyAtk, 20},
        {CellCate_Buff, {{P_PhyDef_Per, 0.2}}, P_PhyDef, 30},
        {CellCate_Buff, {{P_AttackSpeed_Per, 0}, {ResultKey_PropPerUp, 0.2}}, P_AttackSpeed, 0},
        {CellCate_Buff, {{P_MaxHP_Per, 0.1}, {P_PhyAtk, 20}}, P_PhyAtk, 20},
        {CellCate_Buff, {{P_PhyAtk, 20}, {P_PhyDef, 5}}, P_PhyDef, 20},
    };
    for (const Case& one : cases) {
        Two two;
        const double before = two.target.GetFinalProperty(one.property);
        two.battle.put(two.caster, two.target, one.cate, one.results, 1, 3);
        CHECK(two.target.GetFinalProperty(one.property) - before == one.change);
        two.battle.steps(31);
        CHECK(two.target.GetFinalProperty(one.property) == before);
    }
}

TEST_CASE("more hit points heal at once, fewer cut at once")
{
    Two two;
    two.battle.put(two.caster, two.target, CellCate_Buff, {{P_MaxHP, 100}}, 1);
    // The rise of MaxHP is added to the current hit points too; when the buff ends they are cut
    // back to 10000.
    CHECK(two.target.GetCurHP() == 10100);
    two.battle.steps(31);
    CHECK(two.target.GetCurHP() == 10000);
    two.battle.put(two.caster, two.target, CellCate_Debuff, {{P_MaxHP, 100}}, 1);
    CHECK(two.target.GetCurHP() == 9900);
    two.battle.steps(31);
    CHECK(two.target.GetCurHP() == 10000);
}

TEST_CASE("of two effects of one id the higher or longer one stays")
{
    Two two;
    // Puts an effect of id 7 and tells what it adds to the attack of 100: 10, and 10 more for each
    // level above the first, so 40 at level 4.
    const auto put = [&](int level, double duration) {
        two.battle.put(two.caster, two.target, CellCate_Buff, {{P_PhyAtk, 10}, {ResultKey_PropUp, 10}}, duration, level, 7);
        return two.target.GetFinalProperty(P_PhyAtk) - 100;
    };
    CHECK(put(3, 2) == 30);
    CHECK(put(2, 9) == 30);
    CHECK(put(4, 1) == 40);
    CHECK(put(4, 1) == 40);
    // Two of the four were added: level 3 and the first level 4. Level 2 is lower, and the second
    // level 4 ends no later than the one it meets.
    CHECK(two.battle.count(HA_AddResultKey) == 2);
    two.battle.steps(1);  // now the newcomer has a step more
    put(4, 1);
    CHECK(two.battle.count(HA_AddResultKey) == 1);
    CHECK(put(4, -1) == 40);  // one without end gives way to none, and none to it
}

TEST_CASE("shields take what they can, and pass part of it on")
{
    Two two;
    two.battle.put(two.caster, two.target, CellCate_Shield, {{ResultKey_Shield, 4}}, -1);
    two.battle.put(two.caster, two.target, CellCate_Shield, {{ResultKey_EnergyShield, 3}}, -1);
    two.battle.strike(two.caster, two.target, 10);
    // 10 less the 4 of the common shield is 6, twice; the energy shield leaves a physical blow
    // alone.
    CHECK(two.battle.records(HA_NorDamage) == "2:12");

    // Level 3 holds 140: 50 are gone without a scratch, 200 more break it.
    two.battle.put(two.caster, two.target, CellCate_Shield, {{ResultKey_PhyShield, 100}, {ResultKey_ShieldBaseUp, 20}}, -1, 3);
    two.battle.strike(two.caster, two.target, 50);
    CHECK(two.battle.records(HA_Dodge) == "2:7");
    two.battle.strike(two.caster, two.target, 200);
    // 140 - 50 leaves 90, and 200 - 90 is 110, twice.
    CHECK(two.battle.records(HA_NorDamage) == "2:220");

    two.battle.put(two.target, two.target, CellCate_Shield,
                   {{ResultKey_Shield, 1000}, {ResultKey_ShieldEffect, 1}, {ResultKey_ShieldTransferPer, 0.5}}, -1);
    two.battle.strike(two.caster, two.target, 80);
    CHECK(two.battle.records(HA_ReboundDamage) == "1:80");
}

TEST_CASE("two rebound shields come to an end")
{
    Two two;
    for (HFightPer* fightPer : {&two.caster, &two.target})
        two.battle.put(*fightPer, *fightPer, CellCate_Shield, {{ResultKey_Shield, 1e9}, {ResultKey_ShieldEffect, 1}}, -1);
    two.battle.strike(two.caster, two.target, 80);
    CHECK(two.battle.count(HA_Dodge) == 9);  // the blow and eight answers
}

TEST_CASE("a guard takes the blow, and a last guard the one that would kill")
{
    TestTables tables;
    CalmBattle battle{tables.hero(1).hero(2, {{"MaxHP", "500"}}), {1}, {2, 1}};
    // The order of the defenders in the battle isn't taken for granted, so the two are told apart
    // by hero id.
    HFightPer& weak = battle.defender(0).GetOid() == 2 ? battle.defender(0) : battle.defender(1);
    HFightPer& guard = &weak == &battle.defender(0) ? battle.defender(1) : battle.defender(0);

    battle.put(guard, weak, CellCate_Special, {{ResultKey_DeadProtected, 100}}, 10);
    battle.strike(battle.attacker(), weak, 100);
    CHECK(weak.GetCurHP() == 300);
    // 200 counts as 400 and would kill him at 300, so the guard takes it: 10000 - 400 = 9600.
    battle.strike(battle.attacker(), weak, 200);
    CHECK(weak.GetCurHP() == 300);
    CHECK(guard.GetCurHP() == 9600);
    // The guard is gone and has left a shield of 100.
    battle.strike(battle.attacker(), weak, 110);
    // 110 less the shield's 100 is 10, twice.
    CHECK(weak.GetCurHP() == 280);

    battle.put(guard, weak, CellCate_Special, {{ResultKey_Protected, 0}}, 10);
    battle.strike(battle.attacker(), weak, 1000);
    CHECK(weak.GetCurHP() == 280);
    CHECK(guard.GetCurHP() == 7600);
}

TEST_CASE("poison marks add up to five and keep their first end")
{
    Two two;
    const auto put = [&](double marks) { two.battle.put(two.caster, two.target, CellCate_Special, {{ResultKey_PoisonMark, marks}}, 3, 1, 9); };
    put(2);
    two.battle.steps(1);
    CHECK(two.battle.records(HA_NorDamage) == "2:200");
    // 2 + 7 is held at 5. The marks go into the effect already there, so no second one is added,
    // and the record shows 100 for each mark.
    put(7);
    two.battle.steps(99);
    CHECK(two.battle.records(HA_NorDamage) == "2:500 2:500");
    CHECK(two.battle.count(HA_AddResultKey) == 1);
}

TEST_CASE("a blow wakes a sleeper, and takes what was on him before the sleep")
{
    struct Case {
        int control;
        AtkType blow;
        // How many effects the blow ends. 2 are the control itself and the buff laid before it;
        // the shield came later and is not counted.
        std::size_t ended;
    };
    for (const Case& one :
         {Case{ResultKey_Sleep, AtkType_Phy, 2}, Case{ResultKey_Sleep, AtkType_Energy, 2}, Case{ResultKey_Confuse, AtkType_Phy, 2},
          Case{ResultKey_Confuse, AtkType_Energy, 0}, Case{ResultKey_Freeze, AtkType_Energy, 2}, Case{ResultKey_Coma, AtkType_Phy, 0}}) {
        Two two;
        two.battle.put(two.caster, two.target, CellCate_Buff, {{P_PhyAtk, 20}}, 10);
        two.battle.put(two.caster, two.target, CellCate_Ctrl, {{one.control, 0}}, 10);
        two.battle.put(two.caster, two.target, CellCate_Shield, {{ResultKey_Shield, 5}}, 10);
        const CellRow row = [&] {
            CellRow made{.CellID = 99, .CellCate = CellCate_DeDisposable, .TriggerRate = 1};
            made.CellResult = {{one.blow == AtkType_Phy ? ResultKey_PhyDamage : ResultKey_EnergyDamage, 1}};
            made.workOut();
            return made;
        }();
        HFightSkillCell blow{row, 1, 1, two.caster, two.battle.battle->GetUid()};
        HPInfluence inf;
        REQUIRE(two.caster.SkillDamageProcess(blow, two.target, nullptr, 0, inf));
        two.battle.steps(1);
        CHECK(two.battle.count(HA_DelResultKey) == one.ended);
    }
}

TEST_CASE("a blow leaves nothing behind that forbids anything")
{
    // Who is silenced and disarmed by one effect alone may still strike.
    Two two;
    two.battle.put(two.caster, two.target, CellCate_Ctrl, {{ResultKey_Silent, 0}, {ResultKey_Disarm, 0}}, 10);
    two.battle.put(two.caster, two.target, CellCate_Shield, {{ResultKey_Shield, 5}}, -1);
    two.battle.strike(two.caster, two.target, 10);
    // His turn is set to the next step, so a single step is enough to see whether he may strike.
    two.target.SetHitStep(two.battle.battle->GetCurStep() + 1);
    two.battle.steps(1);
    CHECK(two.battle.count(HA_SkillCasting) == 1);
}

TEST_CASE("clearing spares what an aura gives")
{
    TestTables tables;
    tables.cell(160013, CellCate_Halo, "10011:50 10100:10", -1).skill(150007, "160013=1=2302=0", "10:0");
    CalmBattle battle{tables.hero(1, {{"SkillID1", "150007"}}), {1}, {1}};
    // Nobody has unlocked the aura here; it is cast by hand.
    HFightSkill aura{.data = tables.tables().GetBattleSkill(150007, 3), .father = &battle.attacker(), .skillLv = 3};
    aura.entries = &aura.data->entries[OtherBattle];
    battle.attacker().SkillCasting(aura, false);
    // 100 of his own, and 50 + 2 * 10 from the aura at level 3.
    CHECK(battle.attacker().GetFinalProperty(P_PhyAtk) == 170);
    battle.put(battle.attacker(), battle.attacker(), CellCate_Buff, {{P_PhyDef, 9}}, -1);
    battle.put(battle.attacker(), battle.attacker(), CellCate_Clear, {{ResultKey_ClearBuff, 0}});
    CHECK(battle.attacker().GetFinalProperty(P_PhyDef) == 0);
    CHECK(battle.attacker().GetFinalProperty(P_PhyAtk) == 170);
}

TEST_CASE("a knock-back ends a row further on, but never off the field")
{
    Two two;
    // Puts both where the case wants them and waits 4 steps, one more than the 3 that 0.1 seconds
    // last.
    const auto knock = [&](int from, int to) {
        two.caster.SetPos(from);
        two.target.SetPos(to);
        two.battle.put(two.caster, two.target, CellCate_Ctrl, {{ResultKey_Repulse, 0}}, 0.1);
        two.battle.steps(4);
        return two.battle.records(HA_MovePos);
    };
    // From 38 a row further on is 43. With both on one place nothing moves, and 63 + 5 would be
    // off the field.
    CHECK(knock(18, 38) == "2:43");
    CHECK(knock(18, 18) == "");
    CHECK(knock(18, 63) == "");
}

TEST_CASE("a troop fights with its survivors")
{
    TestTables tables;
    CalmBattle battle{tables.hero(1).troop(80000, 971), {1}, {80000}};
    HFightPer& troop = battle.defender();
    CHECK(troop.GetCurHP() == 9710);
    battle.strike(battle.attacker(), troop, 250);
    // 9210 left is more than nine times 971, so all ten men still stand.
    CHECK(battle.records(HA_ModifySurvival) == "");
    battle.strike(battle.attacker(), troop, 300);
    CHECK(troop.GetSurvivalCount() == 9);
    // A poison starts from the survivors, a heal brings back as many as it fills.
    battle.put(battle.attacker(), troop, CellCate_DeDot, {{ResultKey_Poison, 10}, {ResultKey_DamageByAtk, 0}}, 1);
    battle.steps(1);
    // 500 and 600 are the strikes; 180 is the poison of 10 for each of 9 men, twice.
    CHECK(troop.GetCurHP() == 9710 - 500 - 600 - 180);
    battle.put(battle.attacker(), troop, CellCate_Disposable, {{ResultKey_RegHP, 1000}, {ResultKey_RegHPByAtk, 0}});
    // 1000 for each man is far more than is missing, so the heal stops at the full 9710.
    CHECK(troop.GetCurHP() == 9710);
    CHECK(battle.records(HA_ModifySurvival) == "2:-1 2:1");
    battle.strike(battle.attacker(), troop, 4900);
    CHECK(troop.GetCurHP() == 0);
    CHECK_FALSE(troop.isNormal());
}
