/*
 * Shows buildings in a grid and armies drawn up in a field. Three pages only pass kinds and a
 * level to showAll; the fourth stacks two battles and a group of people below each other, with a
 * running top.
 */
#include "app/views/city/BuildingPlace.h"
#include "app/views/troop/Ranks.h"
#include "programs/gallery/Gallery.h"

static void showAll(Node& area, std::initializer_list<int> kinds, int level)
{
    constexpr Size size{640, 720};
    constexpr float scale = 0.32f;
    int number = 0;
    for (const int kind : kinds) {
        auto& place = area.add<BuildingPlace>();
        place.setSize(size);
        place.setScale(scale);
        place.show(kind, level);
        place.setPlacement({.left = 4 + float(number % 3) * (size.width * scale + 6), .top = 70 + float(number / 3) * (size.height * scale + 6)});
        ++number;
    }
}

static const Page city("places in the city", [](Node& area) {
    showAll(area, {20000, 20001, 20002, 20003, 20004, 20005, 20006, 20007, 20008, 20009, 20010, 20011}, 1);
});
static const Page country("places beside it", [](Node& area) {
    showAll(area, {20012, 20013, 20014, 20015, 20017, 21000, 21001, 21002, 21003, 21004, 21006, 21007}, 1);
});
static const Page peoples("places of other peoples", [](Node& area) {
    showAll(area, {20100, 20102, 20107, 20200, 20202, 20209, 20300, 20307, 20400, 20402, 20500, 20509}, 20);
});
static const Page armies("armies and groups", [](Node& area) {
    constexpr Size field{640, 290};
    constexpr float gap = 8, firstTop = 70;
    const std::vector<std::pair<ArmyInField, ArmyInField>> battles{
        {{.kinds = {{80000, 1200}, {81000, 600}, {82000, 800}}, .leader = "10000"},
         {.kinds = {{80000, 7600}}, .leader = "31000_red", .monster = 31000}},
        {{.kinds = {{80000, 100}}}, {.kinds = {{80000, 480}, {83000, 40}}}},
    };
    float top = firstTop;
    for (const auto& [own, foe] : battles) {
        auto& people = area.add<People>();
        people.setSize(field);
        people.setPlacement({.left = gap, .top = top});
        // drawnUp gets the same field that was set as the node's size, so the troops are arranged
        // for the room they have.
        people.show(drawnUp(own, foe, field));
        top += field.height + gap;
    }
    // top now lies below the last battle: 70, then 368, then 666, where this place begins.
    auto& place = area.add<Place>();
    place.setSize({620, 340});
    place.setPlacement({.left = gap, .top = top});
    place.setGround("place_wild");
    place.showPeople(groupOf("80001_red", {"80000_red", "robber_80001_red"}, footInMeadow, true));
});
