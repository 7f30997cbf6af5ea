/*
 * Checks that the battle tables fit together. The first case tries single lookups, hits as well as
 * misses, and then walks through all skills and monsters to see that what they refer to exists.
 * The second follows heroes and monsters through their skills to the cells, and collects which
 * effects can occur in play.
 */
#include "app/config/battle/PVPLT.h"

#include <doctest/doctest.h>

#include <set>

TEST_CASE("every skill and every fighter has something to show")
{
    CHECK(PVPLT::getRange(10000) == 2);
    CHECK(PVPLT::getRange(1) == 0);
    CHECK(PVPLT::GetBuffNameBySkillID(150002) == std::pair<std::string, int>{"Stun", 2});
    CHECK_FALSE(PVPLT::GetBuffNameBySkillID(150000));
    CHECK_FALSE(PVPLT::getSkillConfigBySkillID(1, 1));
    CHECK(PVPLT::GetLastedSkillName("Stun"));
    // Names are compared exactly, so a different case finds nothing.
    CHECK_FALSE(PVPLT::GetLastedSkillName("stun"));
    for (const HBattleSkillRow& skill : HBattleDataLT::shared().skills()) {
        CAPTURE(skill.SkillID);
        REQUIRE(PVPLT::getSkillConfig(skill.SkillID));
        CHECK_FALSE(PVPLT::getSkillConfig(skill.SkillID)->FirstName.empty());
    }
    for (const HBattleMonsterRow& monster : HBattleDataLT::shared().monsters())
        CHECK(PVPLT::GetMonsterNormalSkillByModelID(monster.MonsterID));
    for (const int summoned : PVPLT::GetSummonIDByID(10000))
        CHECK(HBattleDataLT::shared().GetBattleSummon(summoned));
}

TEST_CASE("a player can meet every kind of effect")
{
    std::set<int> met;
    const auto meet = [&](const FighterRow& fighter) {
        for (const int id : fighter.SkillID)
            if (const HBattleSkillRow* skill = PVPLT::GetBattleSkillItem(id))
                for (const CellTarget& target : skill->CellTargets) {
                    const HBattleSkillCellRow* cell = PVPLT::GetBattleNormalSkillItem(target.cellID);
                    // A cell without a row of its own is kept under its number, which is how the
                    // custom cells checked at the end get into the set.
                    met.insert(cell ? cell->CellCate : target.cellID);
                }
    };
    for (const HBattleHeroRow& hero : HBattleDataLT::shared().heroes())
        meet(hero);
    for (const HBattleMonsterRow& monster : HBattleDataLT::shared().monsters())
        meet(monster);
    for (const int cate : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 31, 32})
        CHECK_MESSAGE(met.contains(cate), cate);
    for (const HBattleCustomSkillCellRow& cell : HBattleDataLT::shared().customCells())
        CHECK_MESSAGE(met.contains(cell.CellID), cell.CellID);
}
