/*
 * Looks up battle presentation data in static tables: a few known answers and misses first, then a
 * sweep over the shared skill and monster rows, so that a row without anything to show fails.
 */
#include "app/config/battle/PVPLT.h"

#include <doctest/doctest.h>

TEST_CASE("every skill and every fighter has something to show")
{
    CHECK(PVPLT::getRange(10000) == 2);
    CHECK(PVPLT::getRange(1) == 0);
    CHECK(PVPLT::GetBuffNameBySkillID(150002) == std::pair<std::string, int>{"Stun", 2});
    CHECK_FALSE(PVPLT::GetBuffNameBySkillID(150000));
    CHECK_FALSE(PVPLT::getSkillConfigBySkillID(1, 1));
    CHECK(PVPLT::GetLastedSkillName("Stun"));
    CHECK_FALSE(PVPLT::GetLastedSkillName("stun"));
    for (const HBattleSkillRow& skill : HBattleDataLT::shared().skills()) {
        CAPTURE(skill.SkillID);
        // REQUIRE ends the test on a missing config, since the next line dereferences that same
        // result.
        REQUIRE(PVPLT::getSkillConfig(skill.SkillID));
        CHECK_FALSE(PVPLT::getSkillConfig(skill.SkillID)->FirstName.empty());
    }
    for (const HBattleMonsterRow& monster : HBattleDataLT::shared().monsters())
        CHECK(PVPLT::GetMonsterNormalSkillByModelID(monster.MonsterID));
    for (const int summoned : PVPLT::GetSummonIDByID(10000))
        CHECK(HBattleDataLT::shared().GetBattleSummon(summoned));
}
