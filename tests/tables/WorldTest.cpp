#include <doctest/doctest.h>

#include "app/config/object/ObjectLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/world/WorldMapLT.h"

TEST_CASE("using an item gives what its table says, a bonus gives each of its additions")
{
    CHECK(*ObjectLT::GetResult(95000) == ResultList{{342, 10, 1}});
    CHECK(ObjectLT::GetCond(102018) == nullptr);
    CHECK(ObjectLT::GetCond(42000)->contains(351));
    CHECK(ObjectLT::GetNeedTime(42000) == 28800);
    CHECK_FALSE(ObjectLT::GetNeedTime(95000));
    const auto peace = ObjectLT::GetResultandType(42000);
    REQUIRE(peace.size() == 2);
    CHECK(peace[1].key == 456);
    CHECK(peace[1].value == 1);
    CHECK(ObjectLT::GetResult(1) == nullptr);
}

TEST_CASE("speed-ups know their seconds, march speed-ups are none")
{
    CHECK(ObjectLT::speedUpTimes().at(46005) == 900);
    CHECK(ObjectLT::speedUpTimes().size() == 12);
    CHECK(SpecialIDSegmentLT::CheckObjectIDInObjectNotForSale(95002));
    CHECK(SpecialIDSegmentLT::CheckObjectIDInUnlockTechID(50005));
    CHECK_FALSE(SpecialIDSegmentLT::CheckObjectIDInUnlockTechID(50000));
}

TEST_CASE("offending words are masked byte by byte, and only where they stand alone")
{
    struct Case {
        const char* text;
        const char* masked;
        bool found;
    };
    const Case cases[] = {
        {"a/b", "a*b", false},
        {"idiots", "idiots", false},
        {"xidiot", "xidiot", false},
        {"idiot.", "*****.", true},
        {"idiot idiot", "***** *****", true},
        {"idiot.xidiot.", "*****.x*****.", true},
        {"iDiot", "iDiot", false},
        {"غبي ", "****** ", true},
        {"غبية", "غبية", false},
        {"你是混蛋啊", "你是******啊", true},
        {"他妈妈今日改变态度，国王八点回去死守", "他妈妈今日改变态度，国王八点回去死守", false},
        {"", "", false},
    };
    for (const Case& one : cases) {
        CAPTURE(one.text);
        const auto result = PlayerLT::CheckLeachKeyWord(one.text);
        CHECK(result.masked == one.masked);
        CHECK(result.found == one.found);
    }
}

TEST_CASE("a player's head is an avatar, an object's picture, or the first avatar")
{
    CHECK(PlayerLT::GetIcon(5) == "player_avatar_10004.pvr.ccz");
    CHECK(PlayerLT::GetIcon(7003) == "7003.pvr.ccz");
    CHECK(PlayerLT::GetIcon(999999) == "player_avatar_10000.pvr.ccz");
    CHECK(PlayerLT::GetAllIcon({7003}).size() == 13);
    CHECK(PlayerLT::getMarchViewIsNotFree(8001) == true);
    CHECK(PlayerLT::getMarchViewIsNotFree(8014) == false);
    CHECK(PlayerLT::getMarchViewBuff(8000)->empty());
    CHECK(PlayerLT::getMarchViewBuff(1) == nullptr);
}

TEST_CASE("the map knows its tiles and reserved ground")
{
    CHECK(WorldMapLT::GetLV(30305) == 6);
    CHECK(WorldMapLT::GetMLV(30500) == 1);
    CHECK_FALSE(WorldMapLT::GetMLV(1));
    CHECK_FALSE(WorldMapLT::isPosCanBuild(175, 175));
    CHECK(WorldMapLT::isPosCanBuild(166, 175));
    CHECK(WorldMapLT::GetArmyViewConfig(8015) == true);
    CHECK(WorldMapLT::GetArmyViewConfig(8016) == false);
    CHECK_FALSE(WorldMapLT::GetArmyViewConfig(8000));
}

TEST_CASE("trial zones tell their waves, prices and places")
{
    CHECK(WorldMapLT::GetPVEZoneMonster(340000, 0).size() == WorldMapLT::GetPVEZoneMonster(340000).size());
    const auto last = WorldMapLT::GetPVEZoneMonsterIII(340000);
    const auto boss = std::find_if(last.begin(), last.end(), [](const auto& monster) { return monster.monsterType == 1; });
    REQUIRE(boss != last.end());
    CHECK(WorldMapLT::CheckMonsterIsBoss(340000, boss->monsterID));
    CHECK(WorldMapLT::GetPVEZoneEnterCond(1) == Pair{0, 0});
    CHECK(WorldMapLT::GetPVEVitalityMaxNum(35) == 150);
    CHECK(WorldMapLT::GetPVEVitalityMaxNum(36) == 0);
    CHECK(WorldMapLT::GetPVEExploreMoney().value(1) == 400);
    CHECK(WorldMapLT::GetPVEVitalityBuyMax().value(0) == 1);
    CHECK(WorldMapLT::GetChapterMap(1) == 1);
    CHECK(WorldMapLT::GetChapterZoneLockCond(310000, 300001) == 300000);
    CHECK(WorldMapLT::GetAllMonsterByChapterID().empty());
    CHECK(WorldMapLT::L_FreePVEHeroVitalityReward()[1].beginSecond == 18 * 3600);
    for (const auto& [zone, chapter] : WorldMapLT::GetGoodsPathList(46000))
        CHECK(WorldMapLT::CheckAgainAttack(zone));
}
