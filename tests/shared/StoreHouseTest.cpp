/*
 * Times how fast a very large store house message is taken in, and checks who is asked for the
 * amount of a resource. The message is built beforehand and given straight to the dispatcher, so
 * neither its making nor its journey is part of the measured time.
 */
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/city/CityMgr.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

#include <ctime>

namespace {

constexpr int box = 100031;

// Everything that somebody has gathered in years, a part of it with a time of its own.
CommandMessage fullLibrary(int objects)
{
    tutorial::StoreHouseMsg library;
    library.set_cate(ItemLibClassify::GetLibraryOID(box));
    // All are the same object, told apart by their private ids from 1 upwards. Every fifth has a
    // remaining time as well, equal to its number: item 10 has 10 left.
    for (int i = 1; i <= objects; ++i) {
        auto& item = *library.add_item();
        item.mutable_objectid()->set_objectid(box);
        item.mutable_objectid()->set_privateid(i);
        item.set_count(1);
        if (i % 5 == 0)
            item.mutable_timeinfo()->set_remaining(i);
    }
    CommandMessage message{CMD_STORE_HOUSE, answerOf(CTS_REQUEST_ITEM_STORE_HOUSE)};
    message.WritePb(library);
    return message;
}

} // namespace

TEST_CASE("a player who owns 5,000 things doesn't wait for them")
{
    TestGame game;
    CommandMessage message = fullLibrary(5000);
    itemCenter().ReqInitGameData();

    const std::clock_t begin = std::clock();  // of this process alone, however busy the machine is
    gModuleMgr.getObject<Svrconn>().dispatchcmd(message);
    const double seconds = static_cast<double>(std::clock() - begin) / CLOCKS_PER_SEC;

    CHECK(playerMgr().GetGoodsCount(box) == 5000);
    // For 5,000 things this leaves 40 microseconds each.
    CHECK(seconds < 0.2);
}

TEST_CASE("the city answers for its resources")
{
    TestGame game;
    auto& items = itemMgr();
    items.AddItem({objectCateID::FOOD, 0}, 99);
    const double inCity = cityMgr().GetCurrentCityItem()->resourceAmount(objectCateID::FOOD);
    // Without this, two zeros would pass the comparison below. That one asks for the city's
    // amount, whatever was added to the bag.
    CHECK(inCity > 0);
    CHECK(items.ownedCount({objectCateID::FOOD, 0}) == inCity);
}
