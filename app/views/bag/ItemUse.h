#pragma once

#include <functional>
#include <string>
#include <string_view>

// Where an item is used that does nothing by itself. The bag and the shop say so in place of a dull button, and lead
// there. Beside the class that takes the item, in its .cpp:
//
//     const ItemUse deed{102007, "items_hint_name", [] { functionCommon::openListed("ChangeNameWindow"); }};
//     const ItemUse speedUps{objectCateID::SEEP_UP_ITEM, "items_hint_job"};
class ItemUse {
public:
    // An object id or a category; the object's own goes before that of its category.
    ItemUse(int item, std::string_view hint, std::function<void()> open = {});

    struct Way {
        std::string hint;            // the text's key
        std::function<void()> open;  // nothing: the player finds the place himself
    };
    static const Way* of(int item);  // nullptr: nobody knows
};
