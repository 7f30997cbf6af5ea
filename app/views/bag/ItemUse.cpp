#include "app/views/bag/ItemUse.h"

#include "app/logic/general/ItemLibClassify.h"

#include <map>
#include <stdexcept>

namespace {

std::map<int, ItemUse::Place>& places()
{
    static std::map<int, ItemUse::Place> byItem;
    return byItem;
}

}

ItemUse::ItemUse(int item, std::string_view hint, std::function<void()> go) : ItemUse({item}, hint, std::move(go)) {}

ItemUse::ItemUse(std::initializer_list<int> items, std::string_view hint, std::function<void()> go)
{
    for (const int item : items)
        if (!places().try_emplace(item, Place{std::string(hint), go}).second)
            throw std::logic_error("two features take the item " + std::to_string(item));
}

const ItemUse::Place* ItemUse::of(int item)
{
    for (const int key : {item, ItemLibClassify::GetCateIDOID(item)})
        if (const auto found = places().find(key); found != places().end())
            return &found->second;
    return nullptr;
}
