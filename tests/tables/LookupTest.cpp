/*
 * Counts heap allocations by replacing the global operator new and delete of the whole test
 * program with versions built on malloc and free. The test then asks many tables the same
 * questions twice. The first round may load tables and allocate; the second must leave the counter
 * where it was and give the same sum.
 */
#include <doctest/doctest.h>

#include <cstdlib>
#include <new>

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"

namespace {
// Each thread has its own count, so work on another thread cannot disturb the test.
thread_local std::size_t allocations = 0;
}

void* operator new(std::size_t size)
{
    ++allocations;
    // malloc(0) may return null without having failed, so a request for no bytes asks for one.
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc{};
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

TEST_CASE("what screens look up every frame allocates nothing")
{
    const auto lookUp = [] {
        double sum = BuildLT::GetNeedTime(20000, 9) + BuildLT::GetBuildCond(20000, 9)->value(357) + BuildLT::GetBuildingMaxLevel(20000);
        sum += *TroopLT::GetPower(80000, 3) + TroopLT::GetRecruitCond(80000, 3)->value(357) + TroopLT::GetTroopType(80000);
        sum += HeroLT::GetHeroExp(12) + HeroLT::GetPveStarCond(10000, 3).value(58500) + *HeroLT::GetHeroPieceIDbyObjectID(10000);
        sum += ShopLT::GetCond(ShopID{objectCateID::SHOP_ITEM}, GoodID{120000})->value(342) + VIPLT::GetVIPCount(104, 3);
        sum += TaskLT::GetTaskReward(60000)->value(342) + ObjectLT::GetResult(46000)->front().value + *WorldMapLT::GetMLV(30500);
        for (const int object : {20000, 53001, 102030})  // the second has a place for a number
            sum += static_cast<double>(DescriptionLT::GetName(object).size() + DescriptionLT::GetDes(object).size());
        return sum;
    };
    const double first = lookUp();  // the tables are loaded with their first question
    const std::size_t before = allocations;
    const double second = lookUp();
    const std::size_t during = allocations - before;
    CHECK(during == 0);
    // Both rounds add the same numbers in the same order, so the doubles can be compared exactly.
    CHECK(first == second);
}
