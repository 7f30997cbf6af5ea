/*
 * Checks how object numbers are sorted into categories and how ItemMgr keeps its counts, including
 * how entries vanish at zero and what becomes of negative amounts.
 */
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemMgr.h"

#include <doctest/doctest.h>

namespace {
constexpr int gold = objectCateID::GOLD;
constexpr int item = 100031;
}

TEST_CASE("an object belongs to the range that holds it, else to itself")
{
    // Each row holds an object, its category and its library. 21999 is the last building; 22000
    // lies just past the range, so it is its own category with library 0.
    const std::tuple<int, int, int> cases[]{
        {342, 342, 0},
        {357, 357, 0},
        {20000, objectCateID::BUILDING, 5},
        {21999, objectCateID::BUILDING, 5},
        {46000, objectCateID::SEEP_UP_ITEM, 4},
        {22000, 22000, 0}};
    for (const auto& [object, cate, library] : cases) {
        CHECK(ItemLibClassify::GetCateIDOID(object) == cate);
        CHECK(ItemLibClassify::GetLibraryOID(object) == library);
    }
    CHECK(ItemLibClassify::GetLibraryList().size() == 12);
    CHECK(ItemLibClassify::GetCateIDListByPileNum(1).size() == 11);
}

TEST_CASE("owned things are counted by instance and together")
{
    ItemMgr items;
    items.AddItem({item, 7}, 2);
    items.AddItem({item, 8}, 3);
    // PrivateID 0 asks for all instances together, here 2 + 3.
    CHECK(items.ownedCount({item, 0}) == 5);
    CHECK(items.ownedCount({item, 8}) == 3);
    CHECK(items.GetItemsByCateID(objectCateID::ITEM).size() == 2);

    items.AddItem({item, 7}, -2);
    CHECK_FALSE(items.GetItem({item, 7}));
    // Taking from an instance without an entry leaves no debt: the sum stays 3.
    items.AddItem({item, 9}, -1);  // a use of what nobody holds
    CHECK(items.ownedCount({item, 0}) == 3);
}

TEST_CASE("a debt stays until it is paid exactly")
{
    ItemMgr items;
    items.AddItem({gold, 0}, 500);
    // An entry that exists may go below zero, 500 - 600 = -100, and it disappears when it comes to
    // exactly 0.
    items.AddItem({gold, 0}, -600);
    CHECK(items.ownedCount({gold, 0}) == -100);
    items.AddItem({gold, 0}, 100);
    CHECK_FALSE(items.GetItem({gold, 0}));
}
