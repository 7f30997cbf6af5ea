/*
 * Fighters are put on chosen places, and the tests check whom each kind of target reaches and
 * which box comes with it. Field builds a battle of equal heroes, moves them where the test wants
 * them and asks the battle's referee through reach(). No step is run, so the places hold until the
 * question is asked. The last test leaves the fighters alone and checks where the battle itself
 * lines them up.
 */
#include "TestBattle.h"

#include <doctest/doctest.h>

using namespace HBattleWholeDefine;

namespace {

// Who is reached, as places, and the box that is shown.
struct Reached {
    std::vector<int> places;
    // First and last column, then first and last row, on a field five columns wide. Place p is in
    // row (p - 1) / 5 + 1 and column (p - 1) % 5 + 1, so 38 is row 8, column 3. The rows are named
    // in the order of the search, so the first may be the greater. Empty when no box is given.
    std::vector<int> box;

    bool operator==(const Reached&) const = default;
};

// doctest calls this to print a failed comparison, for example "38 | 1 5 8 9".
doctest::String toString(const Reached& reached)
{
    std::string text;
    for (const int place : reached.places)
        text += std::to_string(place) + ' ';
    text += '|';
    for (const int number : reached.box)
        text += ' ' + std::to_string(number);
    return text.c_str();
}

class Field {
public:
    // One caster and others on the given places; negative ones are dead.
    Field(bool isAttacker, int caster, const std::vector<int>& enemies, const std::vector<int>& friends = {})
        : battle_(tables_.hero(1), std::vector<int>(isAttacker ? 1 + friends.size() : enemies.size(), 1),
                  std::vector<int>(isAttacker ? enemies.size() : 1 + friends.size(), 1)),
          caster_(isAttacker ? battle_.attacker() : battle_.defender())
    {
        // The battle has lined everybody up by now, and these places replace that formation. The
        // caster is fighter 0 of his side, so friends start at index 1. A side fields five at
        // most, which limits the places a test may give.
        caster_.SetPos(caster);
        for (std::size_t i = 0; i < enemies.size(); ++i)
            (isAttacker ? battle_.defender(i) : battle_.attacker(i)).SetPos(enemies[i]);
        for (std::size_t i = 0; i < friends.size(); ++i)
            (isAttacker ? battle_.attacker(i + 1) : battle_.defender(i + 1)).SetPos(friends[i]);
    }

    Reached reach(int target, int object = CTO_Enemy, int extra = 0)
    {
        TargetList list;
        battle_.battle->referee().GetSkillTarget(caster_, {.object = object, .target = target, .extra = extra}, list);
        Reached reached{{}, list.rangeVec};
        for (const HFightPer* fightPer : list.fightPerVec)
            reached.places.push_back(fightPer->GetPos());
        return reached;
    }

    CalmBattle& battle() { return battle_; }

private:
    TestTables tables_;
    CalmBattle battle_;
    HFightPer& caster_;
};

}

TEST_CASE("cells reach rows as the caster sees them")
{
    Field attacker{true, 28, {38, 48, 58}};
    CHECK(attacker.reach(CTC_RowFront) == Reached{{38}, {1, 5, 8, 9}});
    CHECK(attacker.reach(CTC_RowMiddle) == Reached{{48}, {1, 5, 10, 11}});
    CHECK(attacker.reach(CTC_RowBack) == Reached{{58}, {1, 5, 12, 13}});
    CHECK(attacker.reach(CTC_FrontAll) == Reached{{38, 48, 58}, {1, 5, 8, 13}});
    CHECK(attacker.reach(CTC_Line) == Reached{{38, 48, 58}, {3, 3, 8, 13}});
    CHECK(attacker.reach(CTC_SingleBack) == Reached{{58}, {}});

    // A defender looks towards the low numbers, so his boxes run downwards: place 28 is in row 6,
    // and the front covers rows 6 and 5.
    Field defender{false, 38, {28, 18, 8}};
    CHECK(defender.reach(CTC_RowFront) == Reached{{28}, {1, 5, 6, 5}});
    CHECK(defender.reach(CTC_RowMiddle) == Reached{{18}, {1, 5, 4, 3}});
    CHECK(defender.reach(CTC_RowBack) == Reached{{8}, {1, 5, 2, 1}});
}

TEST_CASE("who stands nowhere in the wanted rows is sought elsewhere")
{
    // Rows 2 and 1 are empty, so the search comes back towards the caster and finds 18 in row 4.
    // That is why the box reads 3, 4 and not 4, 3.
    CHECK(Field{false, 38, {28, 18}}.reach(CTC_RowBack) == Reached{{18}, {1, 5, 3, 4}});
    CHECK(Field{true, 28, {38, 48}}.reach(CTC_RowBack) == Reached{{48}, {1, 5, 11, 10}});
    // 13 is in row 3 and 18 in row 4. The middle box, rows 4 and 3, holds both, while the back
    // box, rows 3 to 1, holds 13 alone.
    Field uneven{false, 38, {28, 13, 18}};
    CHECK(uneven.reach(CTC_RowBack) == Reached{{13}, {1, 5, 3, 1}});
    CHECK(uneven.reach(CTC_RowMiddle) == Reached{{13, 18}, {1, 5, 4, 3}});
    Field far{true, 28, {38, 63}};
    CHECK(far.reach(CTC_RowMiddle) == Reached{{38}, {1, 5, 8, 9}});
    CHECK(far.reach(CTC_RowBack) == Reached{{63}, {1, 5, 12, 13}});
    // With an enemy at his back the caster turns round.
    CHECK(Field{true, 38, {33}}.reach(CTC_RowFront) == Reached{{33}, {1, 5, 7, 6}});
}

TEST_CASE("friends are seen without the caster or with him")
{
    Field field{true, 28, {38}, {18, 8}};
    CHECK(field.reach(CTC_RowFront, CTO_OurExcludeSelf) == Reached{{18}, {1, 5, 4, 3}});
    CHECK(field.reach(CTC_RowMiddle, CTO_OurExcludeSelf) == Reached{{8}, {1, 5, 2, 1}});
    CHECK(field.reach(CTC_RowFront, CTO_Our) == Reached{{28}, {1, 5, 6, 7}});
    CHECK(field.reach(CTC_RowMiddle, CTO_Our) == Reached{{28}, {1, 5, 6, 7}});
    // Two rows and two columns each way from 28, which is row 6, column 3: rows 4 to 8 and columns
    // 1 to 5. The friend on 8 is in row 2, outside it.
    CHECK(field.reach(CTC_SelfRound5, CTO_OurExcludeSelf) == Reached{{18}, {1, 5, 4, 8}});
}

TEST_CASE("a single target is sought along the lines that the caster prefers")
{
    // 37 is in column 2 and 39 in column 4. From the middle column both are equally near and 39
    // wins; from column 1 it is 37, from column 5 it is 39.
    CHECK(Field{true, 28, {37, 39}}.reach(CTC_SingleNormal).places == std::vector{39});
    CHECK(Field{true, 26, {37, 39}}.reach(CTC_SingleNormal).places == std::vector{37});
    CHECK(Field{true, 30, {37, 39}}.reach(CTC_SingleNormal).places == std::vector{39});
    Field field{true, 28, {38, 48, 58}};
    // The second enemy, on 48, drops to 9900 HP. The other two stay level at 10000, and the
    // highest is then the first of them, on 38.
    field.battle().strike(field.battle().attacker(), field.battle().defender(1), 100);
    CHECK(field.reach(CTC_SinglePropLowest, CTO_Enemy, P_CurHP).places == std::vector{48});
    CHECK(field.reach(CTC_SinglePropHighest, CTO_Enemy, P_CurHP).places == std::vector{38});
    CHECK(field.reach(CTC_RowPropLowest, CTO_Enemy, P_CurHPPer) == Reached{{48}, {1, 5, 10, 11}});
}

TEST_CASE("random targets come in the order drawn, and nobody is drawn twice")
{
    Field field{true, 28, {38, 39, 37, 40}};
    field.battle().battle->random().uRandomseed(1);
    CHECK(field.reach(CTC_RandomThree).places == std::vector{38, 37, 39});
    CHECK(Field{true, 28, {38, 39}}.reach(CTC_RandomThree).places.size() == 2);
    // From outside the field nobody is reached and nothing is drawn.
    Field outside{true, 0, {38, 39}};
    outside.battle().battle->random().uRandomseed(1);
    CHECK(outside.reach(CTC_RandomThree) == Reached{});
    // 25 is the first draw after seed 1, so the generator hasn't moved.
    CHECK(outside.battle().battle->random().uRandom(1, 1000) == 25);
}

TEST_CASE("a wave stands in rows, the most hated in the middle, and the sixth stays out")
{
    TestTables tables;
    // Hate falls from 900 for hero 1 to 400 for hero 6. Heroes 1, 4, 5 and 6 share PosType 0: the
    // first three take 28, 29 and 27 in that order, and hero 6 is left out. PosType 1 puts hero 3
    // on 18, and PosType 2 puts hero 2 on 8.
    for (int i = 1; i <= 6; ++i)
        tables.hero(i, {{"Hate", std::to_string(1000 - 100 * i)}, {"PosType", i == 2 ? "2" : i == 3 ? "1" : "0"}});
    CalmBattle battle{tables, {5, 4, 3, 2, 1, 6}, {1, 2, 3}};
    std::vector<int> order;
    std::vector<int> places;
    for (const HFightPer* fightPer : battle.battle->armyOf(true).GetFightPerVec()) {
        order.push_back(fightPer->GetOid());
        places.push_back(fightPer->GetPos());
    }
    CHECK(order == std::vector{1, 4, 5, 3, 2});
    CHECK(places == std::vector{28, 29, 27, 18, 8});
    CHECK(battle.defender(2).GetPos() == 58);
}
