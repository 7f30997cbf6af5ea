/*
 * Pins single answers of BuildLT to known values: what levels cost and give, what comes back
 * beyond the end of a table, which monsters hold what, and how buildings turn into those of
 * another people. The tests share no state and can run in any order. When a table is rebalanced on
 * purpose, the numbers here have to change with it.
 */
#include <doctest/doctest.h>

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"

#include <set>
#include <string>

using namespace Build_Cate;

TEST_CASE("a level tells what reaching it costs and what a building has at it")
{
    CHECK(*BuildLT::GetBuildCond(Build_Castle, 2) == PairList{{20002, 1}, {357, 2800}, {358, 2800}, {359, 2800}, {360, 2240}});
    CHECK(BuildLT::GetNeedTime(Build_Castle, 2) == 280);
    CHECK(BuildLT::GetPower(Build_Castle, 2) == 720);
    CHECK(BuildLT::GetNeedTime(Build_Barrack, 5) == 1163);
    // Compared exactly, without tolerance, so the number must arrive as the very same double that
    // the literal gives.
    CHECK(BuildLT::GetBenefits(Build_Barrack, 5)->value(411) == 0.01);
    CHECK(BuildLT::GetParalysiscount(Build_HeroExpAltar, 1)->value(360) == 27.2);
    CHECK(BuildLT::GetProductReward(Build_Loggingfield, 1)->value(358) == 328);
    CHECK(BuildLT::GetMarchSize(Build_Wall, 7) == 48000);
    CHECK(BuildLT::GetBuildingMaxLevel(Build_Castle) == 30);
    CHECK(BuildLT::GetBuildingMaxLevel(Build_HeroCemetery) == 1);
    CHECK(BuildLT::GetFairyReward(1)->value(100652) == 1);
}

TEST_CASE("what a table does not have answers its neutral value")
{
    // The castle ends at level 30, so 31 is the first level without a row.
    CHECK(BuildLT::GetNeedTime(Build_Castle, 31) == 0);
    CHECK(BuildLT::GetBuildCond(Build_Castle, 31) == nullptr);
    CHECK(BuildLT::GetBuildCond(Build_Wall, 1)->value(20000) == 0);
    CHECK(BuildLT::GetBenefits(Build_Castle, 1) == nullptr);
    // An empty list and a null pointer are different answers: this one can be walked at once,
    // while the benefits above have to be tested for null first.
    CHECK(BuildLT::GetSlowcount(Build_Wall, 1)->empty());
    CHECK(BuildLT::GetTax(Build_Castle, 1) == 0);
    // Not every neutral value is 0 or null. Here an unknown level falls back to a model that can
    // be shown, and below to a limit of 1.
    CHECK(BuildLT::GetModelID(Build_Castle, 99) == "20000_1");
    CHECK(BuildLT::GetCapturedMaxLv(Build_Prison, 99) == 1);
    CHECK(BuildLT::GetBoomSize(Build_Wall, 40) == 350);
    CHECK(BuildLT::GetBoomSize(Build_Castle, 40) == 0);
    CHECK(BuildLT::GetBunkerProtectInfo(4) == nullptr);
}

TEST_CASE("city monsters guard plots and open kinds of buildings")
{
    CHECK(BuildLT::GetMonsterBattleCond(31000).empty());
    CHECK(BuildLT::GetMonsterUnlockBuildList(31002) == nullptr);
    // Each entry has three numbers, as in a cell with "80000:1:50 80001:1:50".
    CHECK(*BuildLT::GetCityMonsterList(31001) == ResultList{{80000, 1, 50}, {80001, 1, 50}});
    CHECK(BuildLT::GetCityMonsterList(1) == nullptr);
}

TEST_CASE("a building is rebuilt into those of its city's people")
{
    CHECK(BuildLT::GetIsReconstruction(Build_Academy_Castle));
    CHECK_FALSE(BuildLT::GetIsReconstruction(Build_Villa));
    // Building and level are the same in these three calls; the last argument alone decides about
    // the target, and 5 has none.
    CHECK(BuildLT::GetIsRebuild(Build_Barrack, 9, 1)->targetID == Build_Orca_Barrack);
    CHECK(BuildLT::GetIsRebuild(Build_Barrack, 9, 2)->targetID == Build_Fairy_Barrack);
    CHECK(BuildLT::GetIsRebuild(Build_Barrack, 9, 5) == nullptr);
    // Needs no third argument: the target is found from building and level alone.
    CHECK(BuildLT::GetIsRebuildSearchAll(Build_Castle, 7)->targetID == Build_Castle_Orc);
    CHECK(BuildLT::GetReconstructionList(Build_Academy_Castle, Build_Castle)->size() == 30);
    CHECK(BuildLT::GetReconstructionCond(Build_Villa, Build_Castle, 1) == nullptr);
    CHECK(BuildLT::GetIsRebuildSearchAll(Build_UD_Castle, 7));  // nobody is undead for ever
}

TEST_CASE("every people has its own castle, barracks, smithy and institute")
{
    for (const int plain : {Build_Castle, Build_Barrack, Build_Smithy, Build_Institute}) {
        CAPTURE(plain);
        const std::vector<int>& variants = BuildLT::GetBuildtoRebuildList(plain);
        // Order counts as well as content: a plain building with id 20000 would need 20100, 20200
        // and so on up to 20500.
        CHECK(variants == std::vector{plain + 100, plain + 200, plain + 300, plain + 400, plain + 500});
        for (const int variant : variants)
            CHECK(BuildLT::GetBuildingMaxLevel(variant) == BuildLT::GetBuildingMaxLevel(plain));
    }
}

TEST_CASE("each look of a city that is sold stands on the map as something of its own")
{
    // The set starts with three looks that the castle model has at levels 1, 10 and 20, so a sold
    // look must differ from these too. insert tells through second whether the model was new.
    std::set<std::string> models{BuildLT::GetModelID(30000, 1), BuildLT::GetModelID(30000, 10), BuildLT::GetModelID(30000, 20)};
    for (const int look : {42017, 42018, 42019, 42021, 42022, 42023, 42024, 42025, 42026, 42027, 42028, 42029, 42030, 42031})
        CHECK(models.insert(BuildLT::GetModelID(30000, look)).second);
}
