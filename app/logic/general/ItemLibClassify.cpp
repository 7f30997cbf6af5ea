/*
 * Finds the range that an object id lies in, takes the category from it, and goes from there to
 * the library that keeps that category. GetLibraryOID runs the whole chain. The item ranges are
 * searched by halving, so they must stand in rising order, and the other answers come from the
 * store house and pile tables.
 */
#include "app/logic/general/ItemLibClassify.h"

#include "app/config/object/ObjectLT.h"

#include <algorithm>
#include <map>

namespace {

// Stops the build when a range lies wholly below the one before it, as the search in GetRangeOID
// would then miss ids.
static_assert(std::is_sorted(itemID.begin(), itemID.end(), [](const ItemRange& a, const ItemRange& b) { return a.ids.last < b.ids.first; }));

} // namespace

const ItemRange* ItemLibClassify::GetRangeOID(int objectId)
{
    // This is the first range that doesn't end below the id. The id may still lie in the gap
    // before it, hence the second test.
    const auto found = std::partition_point(itemID.begin(), itemID.end(), [&](const ItemRange& range) { return range.ids.last < objectId; });
    return found != itemID.end() && found->ids.contains(objectId) ? &*found : nullptr;
}

int ItemLibClassify::GetCateIDOID(int objectId)
{
    const ItemRange* range = GetRangeOID(objectId);
    return range ? range->cate : objectId;
}

std::vector<int> ItemLibClassify::GetLibraryList()
{
    std::vector<int> libraries;
    for (const StoreHouseRow& row : L_StoreHouse())
        libraries.push_back(row.Index);
    return libraries;
}

std::optional<int> ItemLibClassify::GetLibraryCID(int cate)
{
    // The table is turned round once, from libraries with categories to categories with libraries.
    // A category listed in two rows goes to the later one.
    static const std::map<int, int> libraries = [] {
        std::map<int, int> byCate;
        for (const StoreHouseRow& row : L_StoreHouse())
            for (int kept : row.ObjectCate)
                byCate[kept] = row.Index;
        return byCate;
    }();
    const auto found = libraries.find(cate);
    return found == libraries.end() ? std::nullopt : std::optional{found->second};
}

int ItemLibClassify::GetLibraryOID(int objectId)
{
    return GetLibraryCID(GetCateIDOID(objectId)).value_or(0);
}

const std::vector<int>& ItemLibClassify::GetCateIDListOfStore(int library)
{
    // The caller gets a reference, so the empty list has to outlive the call.
    static const std::vector<int> none;
    const auto& rows = L_StoreHouse();
    // The library number is taken as a row's position, counted from 0.
    return library >= 0 && library < static_cast<int>(rows.size()) ? rows[library].ObjectCate : none;
}

std::optional<int> ItemLibClassify::GetPileNumByCID(int cate)
{
    for (const ObjectGroupSetRow& row : L_ObjectGroupSet())
        if (row.Index == cate)
            return row.Count;
    return std::nullopt;
}

std::vector<int> ItemLibClassify::GetCateIDListByPileNum(int count)
{
    std::vector<int> cates;
    for (const ObjectGroupSetRow& row : L_ObjectGroupSet())
        if (row.Count == count)
            cates.push_back(row.Index);
    return cates;
}
