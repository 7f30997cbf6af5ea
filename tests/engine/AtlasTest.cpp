/*
 * Writes a small index by hand and checks how an atlas resolves names, aliases and numbered ranges
 * from it, without needing the picture itself.
 */
#include "engine/graphics/Atlas.h"

#include "tests/TemporaryFolder.h"

#include <doctest/doctest.h>

#include <fstream>

using namespace engine;

TEST_CASE("pictures are found by name, by another name, and by number")
{
    const TemporaryFolder folder;
    std::ofstream(folder.path / "index.txt")
        << "art\t1\n"
           "page\t0\tcity.rgba\tcity\t512\t256\t200\n"
           "frame\tpotion\t0\t2\t2\t30\t40\t5\t4\t80\t60\t0\t0\t0\t0\t40\t58\n"
           "frame\tkey\t0\t40\t2\t20\t20\t0\t0\t20\t20\t0\t0\t0\t0\t10\t10\n"
           "same\tbtn_use\tkey\n"
           "range\t\t40000\t40999\tpotion\tkey\n"
           "range\tlook_\t1\t5\tkey\n"
           "a word of tomorrow\t1\n";
    Atlas atlas(folder.path);

    const Frame& potion = atlas.frame("#items/potion.pvr.ccz");
    CHECK(potion.size == Size{80, 60});
    // The index measures from the top, the frame from the bottom: 60 - 4 - 40 = 16 here, and 60 -
    // 58 = 2 for the foot.
    CHECK(potion.painted == Rect{5, 16, 30, 40});
    CHECK(potion.foot == Vec2{40, 2});
    CHECK(&atlas.frame("btn_use") == &atlas.frame("key"));

    // A range takes its pictures in turn, so even numbers show the potion and odd ones the key.
    CHECK(&atlas.frame("40000") == &potion);
    CHECK(&atlas.frame("40001.png") == &atlas.frame("key"));
    CHECK(&atlas.frame("40998") == &potion);
    CHECK(&atlas.frame("40001_circle") == &atlas.frame("key"));
    CHECK(atlas.has("look_5"));
    for (const char* unknown : {"41000", "look_6", "look_", "", "99999999999999"})
        CHECK_MESSAGE(!atlas.has(unknown), unknown);
    CHECK(atlas.frame("41000").missing);
}
