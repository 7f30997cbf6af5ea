/*
 * Rebuilds a group of standing figures and things from a list sorted by depth, and keeps that list
 * to tell whether the next one differs.
 */
#include "app/views/widget/People.h"

#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Figure.h"

#include <algorithm>
#include <utility>

void People::show(std::vector<Person> people)
{
    // A smaller foot.y is farther away and is added first, so nearer ones are drawn over it.
    // Sorting before the comparison also lets the same people in another order count as unchanged.
    std::ranges::stable_sort(people, {}, [](const Person& person) { return person.foot.y; });
    if (people == shown_)
        return;
    removeChildren();
    for (const Person& person : people) {
        if (person.isThing) {
            // The figure of a thing must begin with a number, as std::stoi throws otherwise.
            constexpr float side = 38;
            auto& thing = add<ItemIcon>(std::stoi(person.figure), side * person.scale);
            thing.setBkVisible(false);
            thing.closeTip();
            thing.setPlacement({.left = person.foot.x - thing.width() / 2, .top = person.foot.y - thing.height()});
            continue;
        }
        auto& figure = add<Figure>(person.figure);
        figure.setScale(person.scale);
        // Positions count from the lower edge, feet from the upper one: at a height of 1280 a foot
        // at 940 stands at 340. The node therefore needs its height before show is called.
        figure.setPosition({person.foot.x, height() - person.foot.y});
        figure.lookLeft(person.looksLeft);
        figure.play("stand");
    }
    shown_ = std::move(people);
}
