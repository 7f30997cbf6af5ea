#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

// Where something is used that the bag has no use for itself. Beside the class that takes it, in its .cpp:
//
//     const ItemUse rally{102010, "items_hint_alliance", [] { jumpToAlliance(); }};
//
// The bag's row shows the text, and a button that goes there if there is a way. Without a text the thing is used from the
// bag like any other, in its own way. A category stands for everything in it; what an item says itself goes before that.
class ItemUse {
public:
    ItemUse(int item, std::string_view hint, std::function<void()> go = {});
    ItemUse(std::initializer_list<int> items, std::string_view hint, std::function<void()> go = {});

    struct Place {
        std::string hint;  // a text's key; empty: from the bag
        std::function<void()> go;
    };
    static const Place* of(int item);  // nothing for an item that no feature takes
};
