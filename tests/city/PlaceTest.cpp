/*
 * Measures layouts on a bare engine screen, without a game behind it. Two cases put a building's
 * scene and a list in one column and let them compete for its height, once with the scene as the
 * stretching part and once with the list. The last case follows the strip that a page shows in its
 * free space. Sizes change on nodes that stay in place, and the screen is settled before boxes are
 * read, so that they show the new layout.
 */
#include "app/views/city/BuildingPlace.h"

#include "app/constant/BuildCate.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/node/Screen.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <memory>

TEST_CASE("a house is seen whole on its place, however low the scene is and however long the list below it")
{
    // Positions are sums of floats, so the house may stick out by a hundredth without failing.
    constexpr float rounding = 0.01f;
    engine::useScreen(std::make_unique<engine::Screen>(engine::Screen::designSize));
    auto& page = engine::screen().root().add<engine::Arrange>(engine::Arrange::Kind::Column);
    auto& place = page.add<BuildingPlace>();
    place.setPlacement({.grow = 1});
    auto& list = page.add<Node>();
    list.setSize({640, 1});
    page.setStretch(true);

    // All 27 combinations run on the same nodes, so traces of an earlier round would show, such as
    // the room for 9000 rows when the next height starts with 0.
    for (const int kind : {Build_Cate::Build_Castle, Build_Cate::Build_Barrack, Build_Cate::Build_Farm})
        for (const float height : {560.0f, 800.0f, 1280.0f})
            for (const float rows : {0.0f, 300.0f, 9000.0f}) {
                CAPTURE(kind);
                CAPTURE(height);
                CAPTURE(rows);
                page.setSize({640, height});
                // The house has to be chosen before the room is shared, and settle() then applies
                // both; the boxes below would otherwise be those of the round before.
                place.show(kind, 9);
                place.shareRoom(list, rows);
                engine::screen().root().settle();
                const Rect scene = place.worldBox(), house = place.get("img_building").worldBox();
                CHECK(house.y >= scene.y - rounding);
                CHECK(house.y + house.height <= scene.y + scene.height + rounding);
                // The list was set up with a height of 1, which is why that much is allowed even
                // for 0 rows.
                CHECK(list.height() <= std::max(rows, 1.0f));
            }
}

TEST_CASE("a list that one uses daily has the room before the scene above it")
{
    engine::useScreen(std::make_unique<engine::Screen>(engine::Screen::designSize));
    auto& page = engine::screen().root().add<engine::Arrange>(engine::Arrange::Kind::Column);
    auto& place = page.add<BuildingPlace>();
    constexpr float strip = 72;
    place.setHeight(strip);
    auto& list = page.add<Node>();
    // The roles are swapped here: the list stretches, while the scene starts from a fixed strip of
    // 72.
    list.setPlacement({.grow = 1});
    page.setStretch(true);
    place.show(Build_Cate::Build_Barrack, 9);
    for (const float height : {700.0f, 900.0f, 1200.0f})
        for (const float needed : {300.0f, 600.0f, 5000.0f, 300.0f}) {
            CAPTURE(height);
            CAPTURE(needed);
            page.setSize({640, height});
            place.leaveRoom(list, needed);
            engine::screen().root().settle();
            // At a height of 700 a list that needs 5000 must get at least 700 - 72 = 628, and one
            // that needs 300 at least those 300.
            CHECK(list.height() >= std::min(needed, height - strip));
            CHECK(place.get("ground").isVisible() == (place.height() > strip));
        }
}

TEST_CASE("what a short page leaves free shows the place that it names, between its rows and its buttons")
{
    struct Page final : SimpleControllerBase {
        Page() { setHorizon("place_market"); }
        // Settles first, because the strip appears and vanishes with the layout. Null means that
        // the page shows none at present.
        const Node* strip() const
        {
            engine::screen().root().settle();
            return find("horizon");
        }
    };
    engine::useScreen(std::make_unique<engine::Screen>(engine::Screen::designSize));
    auto& page = engine::screen().root().add<Page>();
    const float height = page.height();
    const auto add = [&](engine::Placement where, Size size) -> Node& {
        auto& thing = page.add<engine::Image>("row");
        thing.setSize(size);
        thing.setPlacement(where);
        return thing;
    };
    constexpr float top = 120, bar = 100, gap = 8;
    add({.left = 0, .bottom = 0}, {640, bar});
    Node& rows = add({.left = 12, .top = top}, {616, 300});
    REQUIRE(page.strip());
    // y counts from the bottom: the strip starts at 100, on top of the bar, and ends 8 below the
    // rows. With 120 above the rows and 300 for them, height - 528 is left.
    CHECK(page.strip()->box() == Rect{0, bar, 640, height - top - 300 - gap - bar});

    rows.setHeight(500);
    CHECK(page.strip()->height() == height - top - 500 - gap - bar);
    // Leaves 100 between rows and bar, which is 92 without the gap.
    rows.setHeight(height - top - bar - 100);
    CHECK_FALSE(page.strip());  // too low to see anybody

    rows.setHeight(300);
    // The rows are low again, so there would be room; it is the page's own Place that keeps the
    // strip away. It is removed before the picture is tried, so that each cause is tested alone.
    Node& other = page.add<Place>();
    CHECK_FALSE(page.strip());
    other.remove();
    Node& face = add({.left = 0, .top = 0}, {640, 300});
    dynamic_cast<engine::Image&>(face).setPicture("scene_vip");
    CHECK_FALSE(page.strip());
    face.remove();
    Node& sentence = page.addChild(engine::loadLayout("mail_list")).get("lab_none");
    sentence.setVisible(true);
    REQUIRE(page.strip());
    // With a visible sentence the strip hangs below that label in the tree instead of below the
    // page, and lies around its middle.
    CHECK(page.strip()->parent() == &sentence);
    CHECK(page.strip()->worldBox().contains(sentence.worldBox().middle()));
}
