/*
 * Sends battle requests against the monsters of one new city and checks just the error codes. The
 * checks share that city, so their order matters: the second monster stays locked until the first
 * has fallen, and the first is locked from then on.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "host/core/Goods.h"
#include "proto/ArmyPB.pb.h"

#include <doctest/doctest.h>

#include <cstdint>
#include <limits>

TEST_CASE("a monster falls to troops that the player has, and once")
{
    TestCity city{FirstCity::New};
    constexpr int spearman = 80000;
    const auto attack = [&](int monster, const std::vector<std::int64_t>& counts) {
        tutorial::ArmyPB army;
        army.set_monsterid(monster);
        for (const std::int64_t count : counts) {
            army.add_trooplist()->set_troopid(spearman);
            army.mutable_trooplist()->rbegin()->set_count(count);
        }
        return city.player.ask<tutorial::ArmyPB>(CMD_CITY_MODULE, CTS_REQUEST_BATTLE_CITYMONSTER, army, STC_REQUEST_BATTLE_CITYMONSTER_BACK)
            .err();
    };
    constexpr int first = 31000;
    constexpr int second = 31001;

    // Rows of one troop count together, here 60 + 60 = 120. The sum of -5 and 100 is a harmless
    // 95, so the negative row has to be found by itself.
    for (const auto& army : std::vector<std::vector<std::int64_t>>{
             {101}, {60, 60}, {-5, 100}, {0}, {std::numeric_limits<std::int64_t>::max()}, {std::numeric_limits<std::int64_t>::min()}})
        CHECK(attack(first, army) == ErrDefine::Err_NoEnough_Troop);
    CHECK(attack(second, {100}) == ErrDefine::Err_Building_Lock);
    CHECK(attack(12345, {100}) == ErrDefine::Err_Building_Lock);

    // A lost fight answers Err_None as well; that nobody won shows in the next line, where the
    // second monster is still locked.
    CHECK(attack(first, {20}) == ErrDefine::Err_None);  // beaten back
    CHECK(attack(second, {80}) == ErrDefine::Err_Building_Lock);
    CHECK(attack(first, {}) == ErrDefine::Err_None);  // everybody at home
    CHECK(attack(first, {}) == ErrDefine::Err_Building_Lock);
    CHECK(attack(second, {}) == ErrDefine::Err_None);
}
