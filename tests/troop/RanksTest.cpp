/*
 * Draws up pairs of armies in fields of several heights and checks every figure that comes back,
 * so that a change to the formation shows up as someone on the wrong side, outside the field or of
 * another size.
 */
#include "app/views/troop/Ranks.h"

#include <doctest/doctest.h>

#include <algorithm>

TEST_CASE("one sees which army is larger, and both stand in their half of the field, men of one size")
{
    constexpr int spearman = 80000, dwarf = 82000, rider = 83000;
    CHECK(menSeen(100) == 10);
    CHECK(menSeen(480) == 17);
    CHECK(menSeen(2600) == 25);
    const ArmyInField few{.kinds = {{spearman, 100}}};
    const ArmyInField many{.kinds = {{spearman, 90'000}, {dwarf, 40'000}, {rider, 3}}, .leader = "10000"};
    for (const float height : {190.0f, 290.0f, 420.0f})
        for (const auto& [own, foe] : {std::pair{few, many}, std::pair{many, few}, std::pair{many, many}, std::pair{few, ArmyInField{}}}) {
            CAPTURE(height);
            constexpr float width = 640;
            const auto people = drawnUp(own, foe, {width, height});
            const auto isSoldier = [](const People::Person& person) { return person.figure != "10000" && !person.figure.starts_with("war_banner"); };
            const auto soldier = std::ranges::find_if(people, isSoldier);
            for (const People::Person& person : people) {
                CHECK(person.foot.x > 0);
                CHECK(person.foot.x < width);
                CHECK(person.foot.y < height);
                // The enemy's banner stands in the right half without looking left, so it is named
                // beside the figures that do.
                CHECK((person.foot.x > width / 2) == (person.looksLeft || person.figure == "war_banner_foe"));
                // The iterator is read just for a person who is a soldier himself, so it then
                // points at someone.
                CHECK((!isSoldier(person) || person.scale == soldier->scale));
            }
        }
}
