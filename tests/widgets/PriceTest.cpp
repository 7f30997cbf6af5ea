#include "tests/frame/TestFrame.h"

#include "app/constant/objectCateID.h"
#include "app/models/bag/ItemMgr.h"
#include "app/views/shop/OfferCell.h"

using namespace std::chrono_literals;

TEST_CASE("what was free can't be bought before its price could be seen")
{
    TestFrame frame;
    itemMgr().AddItem({objectCateID::GOLD, 0}, 100);
    auto& cell = frame.host().add<OfferCell>();
    cell.setSize({600, 120});
    cell.placeAt({20, 500});
    int bought = 0;
    const auto show = [&](int offer, std::int64_t price) {
        cell.setData({.id = offer, .price = {objectCateID::GOLD, price}, .buy = [&] { ++bought; }});
        frame.wait(100ms);
    };
    const auto tap = [&] {
        if (Node* const button = frame.play.reachable(frame.play.shows("btn_get") ? "btn_get" : "btn_buy"))
            button->tap();
        frame.wait(500ms);
        return std::exchange(bought, 0);
    };
    show(1, 0);
    CHECK(tap() == 1);
    show(1, 25);
    CHECK(tap() == 0);
    frame.wait(500ms);
    CHECK(tap() == 1);
    show(1, 0);
    show(2, 25);  // the row shows something else
    CHECK(tap() == 1);
}
