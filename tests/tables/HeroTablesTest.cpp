/*
 * Pins what HeroLT answers about levels, skills, layers, stars and equipment, mostly at the edges
 * where an answer changes or ends, and checks the order of the adventure rewards. The tests only
 * read and don't depend on each other.
 */
#include <doctest/doctest.h>

#include "app/config/hero/ExploreHeroRewardLT.h"
#include "app/config/hero/HeroLT.h"

TEST_CASE("a hero's level follows from all experience so far")
{
    struct Case {
        double total;
        int level;
    };
    // Pairs of totals on both sides of a threshold: 9'999 is still level 1, 10'000 already level
    // 2. Less than nothing stays at 1, and more than the last threshold stays at 70.
    for (const Case& one :
         {Case{-1, 1}, {0, 1}, {9'999, 1}, {10'000, 2}, {29'999, 2}, {30'000, 3}, {6'350'599'999, 69}, {6'350'600'000, 70}, {7e9, 70}}) {
        CAPTURE(one.total);
        CHECK(HeroLT::GetHeroLv(one.total) == one.level);
    }
    CHECK(HeroLT::GetHeroExpByLv(0) == 0);
    CHECK(HeroLT::GetHeroExpByLv(11) == 650'000);
    // The same total at which GetHeroLv above first answers 70. GetHeroExp, in contrast, answers 0
    // there.
    CHECK(HeroLT::GetHeroExpByLv(70) == 6'350'600'000);
    CHECK(HeroLT::GetHeroExp(70) == 0);
    CHECK(HeroLT::GetHeroReward(49)->value(363) == 2);
    CHECK(HeroLT::GetHeroReward(70) == nullptr);
    CHECK(HeroLT::GetHeroMp(1) == 30);
    CHECK(HeroLT::GetHeroMp(60) == 90);
    CHECK(HeroLT::GetHeroMp(70) == 101);
}

TEST_CASE("a tree skill asks for points and for what stands before it")
{
    CHECK(HeroLT::GetHeroSkillMaxLv(53001) == 5);
    // The level is the one already held: 0 asks what the first level needs, 4 what the fifth
    // needs, and at 5, the highest, nothing is left to ask.
    CHECK(HeroLT::GetHeroSkillResearchCond(53001, 0) == PairList{{363, 1}, {351, 1}});
    CHECK(HeroLT::GetHeroSkillResearchCond(53001, 4) == PairList{{363, 1}, {53001, 3}});
    CHECK(HeroLT::GetHeroSkillResearchCond(53001, 5).empty());
    CHECK(HeroLT::GetHeroSkillResearchCond(53002, 0) == PairList{{363, 1}, {351, 20}, {53001, 1}});
    CHECK(HeroLT::GetHeroSkillResult(53001, 3)->value(417) == 0.012);
    // Results go by the level reached instead, so there is none at 0.
    CHECK(HeroLT::GetHeroSkillResult(53001, 0) == nullptr);
}

TEST_CASE("slot skills say in which range their value lies")
{
    CHECK(HeroLT::GetSkillRange(54000, 1) == std::pair<std::string, std::string>{"5%", "8%"});
    CHECK(HeroLT::GetSkillRange(54000, 4) == std::pair<std::string, std::string>{"12.5%", "14%"});
    // An unknown skill still gets a pair of texts, so that there is something to print.
    CHECK(HeroLT::GetSkillRange(1, 1) == std::pair<std::string, std::string>{"0", "0"});
    CHECK(HeroLT::GetSkillDataPosCond(54000) == std::vector{1});
    CHECK(HeroLT::GetSkillDataWhenTheTrigger(54000));
    CHECK_FALSE(HeroLT::GetSkillDataWhenTheTrigger(1));
    CHECK_FALSE(HeroLT::GetSpecialSkillCond(54000).first);
    // The name picks a column of the slot's row. Left out, as in the next line, the same slot
    // answers with a different list.
    CHECK(HeroLT::GetHeroSkillSlotConfigByHeroIdAndIndex(10000, 2, "UnlockCond") == std::vector{58000, 50});
    CHECK(HeroLT::GetHeroSkillSlotConfigByHeroIdAndIndex(10000, 2) == std::vector{58000, 3});
    CHECK(HeroLT::GetHeroSkillSlotConfigByHeroIdAndIndex(10000, 4).empty());
    CHECK(HeroLT::GetHeroAliveSkillSlotConfigByHeroID(10034, 1, "RefreshCond") == std::vector{342, 1000});
    CHECK(HeroLT::GetSkillUpCond(10000, 1, 10, 0) == std::vector{58000, 50});
    // No value and an empty list are two different answers, and a caller has to check for the
    // first before reading the second.
    CHECK(HeroLT::GetSkillUpCond(10000, 1, 1, 0) == std::nullopt);
    CHECK(HeroLT::GetSkillUpCond(10000, 7, 1, 0)->empty());
    CHECK(HeroLT::GetHeroSkillRandomListByIndex(1, 1).size() == 13);
}

TEST_CASE("the castle caps how far heroes rise in the trials")
{
    struct Case {
        int castle;
        int cap;
    };
    // Castle level 0 still allows level 1, and a castle beyond 30 keeps the cap of 30.
    for (const Case& one : {Case{0, 1}, {1, 10}, {2, 15}, {3, 19}, {24, 82}, {29, 93}, {30, 95}, {40, 95}}) {
        CAPTURE(one.castle);
        CHECK(HeroLT::GetPveHeroMaxLevelByBuildLv(one.castle) == one.cap);
    }
    // Takes the hero's level and the cap, and answers with the experience between them: 325 from 1
    // to 10, the last step alone from 94 to 95, and 0 once the cap is reached.
    CHECK(HeroLT::GetCurMaxLvNeedExp(1, 10) == 325);
    CHECK(HeroLT::GetCurMaxLvNeedExp(94, 95) == 170443);
    CHECK(HeroLT::GetCurMaxLvNeedExp(95, 95) == 0);
    CHECK_FALSE(HeroLT::GetCurMaxLvNeedExp(5, 4));
    CHECK_FALSE(HeroLT::GetPveHeroExpByLv(95));
    CHECK(HeroLT::GetPveHeroExpByLv(96) == 0);
}

TEST_CASE("skill points, layers and stars of the trials")
{
    CHECK(HeroLT::GetPveHeroPointBuyMoney(0) == 0);
    CHECK(HeroLT::GetPveHeroPointBuyMoney(1) == 200);
    CHECK(HeroLT::GetPveHeroPointBuyMoney(12) == 3200);
    CHECK(HeroLT::GetPveHeroPointBuyMoney(40) == 16000);
    // The higher limit of 50 needs both the 15 and the flag; either of them alone leaves it at 10.
    CHECK(HeroLT::GetPveHeroLimitPointAddVip(15, false) == 10);
    CHECK(HeroLT::GetPveHeroLimitPointAddVip(15, true) == 50);
    CHECK(HeroLT::GetPveHeroLimitPointAddVip(3, true) == 10);
    CHECK(HeroLT::GetPveHeroOrderByMinLv(0) == 310);
    // 88 is the first level that opens 322, the last layer; at 87 it is still 321.
    CHECK(HeroLT::GetPveHeroOrderByMinLv(87) == 321);
    CHECK(HeroLT::GetPveHeroOrderByMinLv(88) == 322);
    CHECK(HeroLT::GetPveHeroMaxLevel(1) == 70);
    CHECK_FALSE(HeroLT::GetPveHeroMaxLevel(323));
    CHECK(HeroLT::GetPveLayerCond(10000, 310).empty());
    // Stars end at 5, so a sixth has no condition.
    CHECK(HeroLT::GetPveStarCond(10000, 6).empty());
}

TEST_CASE("equipment of the trials rises through the same layers")
{
    CHECK(HeroLT::GetHeroOriEquipId(10000, 1) == 1510000);
    CHECK(HeroLT::GetHeroOriEquipId(10004, 6) == 1502000);
    // A hero has the slots 1 to 6.
    CHECK_FALSE(HeroLT::GetHeroOriEquipId(10000, 7));
    CHECK(HeroLT::GetPveEquipmentLayerUpCond(1510000, 312) == PairList{{321000, 1}, {321001, 1}});
    CHECK(HeroLT::GetPveEquipmentLayerLimitHeroLv(1510000, 312) == 8);
    // One list for each of two groups of values, not a single list of both.
    CHECK(HeroLT::GetPveEquipmentProperty(1510000, 311) == std::vector<PairList>{{{10013, 105}}, {{10020, 21}}});
    // On the first layer this value is still 0, while 311 above already has 21.
    CHECK(HeroLT::GetPveEquipmentProValue(1510000, 10020, 310) == 0);
    CHECK(HeroLT::GetPveEquipmentBaseProperty(1510000, 319) == PairList{{10013, 516}});
    CHECK(HeroLT::GetPveEquipmentProperty(1510000, 400).empty());
}

TEST_CASE("an adventure's rewards show gems before food, and good gems before plain ones")
{
    const auto& list = ExploreHeroRewardLT::getRewardList();
    CHECK(list.size() == 33);
    // The list falls from here on, so if the first level were 0, the comparison below could pass
    // without any level having been set.
    CHECK(list.front().level > 0);
    // Equal levels may stand side by side; only a rise is a fault.
    for (std::size_t i = 1; i < list.size(); ++i)
        CHECK(list[i - 1].level >= list[i].level);
}
