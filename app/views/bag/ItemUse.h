#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

// Where something is used that the bag has no use for itself. Beside the class that takes it, in its .cpp:
//
//     const ItemUse deed{102007, "items_hint_name", [] { openListed("ChangeNameWindow"); }};
//
// The bag's row shows the text, and a button that goes there if there is a way. A category stands for everything in it;
// what an item says itself goes before that.
class ItemUse {
public:
    ItemUse(int item, std::string_view hint, std::function<void()> go = {});
    ItemUse(std::initializer_list<int> items, std::string_view hint, std::function<void()> go = {});

    struct Place {
        std::string hint;  // a text's key
        std::function<void()> go;
    };
    static const Place* of(int item);  // nothing for an item that no feature takes
};
