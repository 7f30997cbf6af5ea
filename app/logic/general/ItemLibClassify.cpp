#include "app/logic/general/ItemLibClassify.h"

#include "app/config/Table.h"

#include <algorithm>
#include <map>

namespace {

static_assert(std::is_sorted(itemID.begin(), itemID.end(),
                             [](const ItemRange& a, const ItemRange& b) { return a.ids.last < b.ids.first; }));

struct StoreHouseRow {
    int Index;
    std::vector<int> ObjectCate;

    static StoreHouseRow read(const TableRow& row)
    {
        return {.Index = row.integer("Index"), .ObjectCate = row.integers("ObjectCate")};
    }
};

struct ObjectGroupRow {
    int Index;
    int Count;

    static ObjectGroupRow read(const TableRow& row)
    {
        return {.Index = row.integer("Index"), .Count = row.integer("Count")};
    }
};

const Table<StoreHouseRow>& storeHouse()
{
    static const Table<StoreHouseRow> table{"L_StoreHouse", &StoreHouseRow::Index};
    return table;
}

const Table<ObjectGroupRow>& objectGroups()
{
    static const Table<ObjectGroupRow> table{"L_ObjectGroupSet", &ObjectGroupRow::Index};
    return table;
}

} // namespace

const ItemRange* ItemLibClassify::GetRangeOID(int objectId)
{
    const auto found = std::partition_point(itemID.begin(), itemID.end(),
                                            [&](const ItemRange& range) { return range.ids.last < objectId; });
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
    for (const StoreHouseRow& row : storeHouse().rows())
        libraries.push_back(row.Index);
    return libraries;
}

std::optional<int> ItemLibClassify::GetLibraryCID(int cate)
{
    static const std::map<int, int> libraries = [] {
        std::map<int, int> byCate;
        for (const StoreHouseRow& row : storeHouse().rows())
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
    static const std::vector<int> none;
    const StoreHouseRow* row = storeHouse().find(library);
    return row ? row->ObjectCate : none;
}

std::optional<int> ItemLibClassify::GetPileNumByCID(int cate)
{
    const ObjectGroupRow* row = objectGroups().find(cate);
    return row ? std::optional{row->Count} : std::nullopt;
}

std::vector<int> ItemLibClassify::GetCateIDListByPileNum(int count)
{
    std::vector<int> cates;
    for (const ObjectGroupRow& row : objectGroups().rows())
        if (row.Count == count)
            cates.push_back(row.Index);
    return cates;
}
