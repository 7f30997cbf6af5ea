/*
 * Reads known rows of the troop and technology tables through their static getters, so that a
 * change in the data or in the lookup rules is noticed. Several checks ask for something the
 * tables don't hold.
 */
#include <doctest/doctest.h>

#include "app/config/technology/TechnologyLT.h"
#include "app/config/troop/TroopLT.h"

TEST_CASE("a troop of level 0 reads as one of level 1, an unknown one takes one place")
{
    CHECK(TroopLT::GetPower(80000, 0) == 10);
    CHECK(TroopLT::GetPower(80000, 3) == 12);
    CHECK(TroopLT::GetAttack(80000, 3) == 65);
    // Dereferenced without a check, so this troop must have a row with a cure price at level 1.
    CHECK(*TroopLT::GetCureCond(80000, 1) == PairList{{357, 38}, {358, 38}, {360, 25}, {341, 20}});
    CHECK(TroopLT::GetTroopPopul(1, 1) == 1);
    CHECK_FALSE(TroopLT::GetPower(1, 1));
    CHECK(TroopLT::GetTroopType(1) == 0);
    CHECK(TroopLT::GetTroopTopLevel(80000) == 10);
    CHECK(TroopLT::TroopIDList().size() == 92);
}

TEST_CASE("the first technology that names a troop opens it")
{
    CHECK(TroopLT::GetTroopTechnology(87506) == 59155);
    CHECK(TroopLT::GetTroopTechnology(81000) == 50005);
    // 80000 is a known troop, yet no technology names it, so the lookup finds nothing.
    CHECK_FALSE(TroopLT::GetTroopTechnology(80000));
}

TEST_CASE("level 0 of a technology holds what unlocks it")
{
    CHECK(TechnologyLT::GetUnlockCond(2606, 50000, 0)->value(20000) == 1);
    CHECK(TechnologyLT::GetResearchTime(2606, 50000, 0) == 0);
    CHECK(TechnologyLT::GetResearchTime(2606, 50000, 3) == 4140);
    CHECK(TechnologyLT::GetResult(2606, 50000, 1)->empty());
    CHECK(TechnologyLT::GetResult(2608, 52000, 2)->at(0) == 417);
    // Tree and technology are looked up together: 50000 exists under 2606, but asking for it under
    // 2607 gives null.
    CHECK(TechnologyLT::GetUnlockCond(2607, 50000, 0) == nullptr);
    CHECK(TechnologyLT::GetTechnologyMaxLevel(50000) == 10);
    CHECK(TechnologyLT::GetTechnologyMaxLevel(1) == 0);
    CHECK(TechConfig().size() == 6);
    CHECK(TechConfig()[3].title() == "Orc Lore");
}
