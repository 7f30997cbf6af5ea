#include "app/views/bag/ItemUse.h"

#include "app/logic/general/ItemLibClassify.h"

#include <map>
#include <stdexcept>

namespace {

std::map<int, ItemUse::Way>& ways()
{
    static std::map<int, ItemUse::Way> byItem;
    return byItem;
}

} // namespace

ItemUse::ItemUse(int item, std::string_view hint, std::function<void()> open)
{
    if (!ways().try_emplace(item, Way{std::string(hint), std::move(open)}).second)
        throw std::logic_error("item " + std::to_string(item) + " has two uses");
}

const ItemUse::Way* ItemUse::of(int item)
{
    for (const int key : {item, ItemLibClassify::GetCateIDOID(item)})
        if (const auto found = ways().find(key); found != ways().end())
            return &found->second;
    return nullptr;
}
