/*
 * Answers what an item needs, yields and sells for, and whether an id belongs to certain lists.
 * One shared Objects instance, built on the first lookup, merges items and bonuses into a single
 * map by id and notes the times of speed-up items along the way. The ObjectLT getters search that
 * map through find and mostly return pointers into it, which stay valid because it does not change
 * after construction. The remaining tables are read separately, each once, when first asked for.
 */
#include "app/config/object/ObjectLT.h"

#include <unordered_map>
#include <unordered_set>

#include "app/constant/itemID.h"
#include "engine/base/LookUp.h"

namespace {

bool isSpeedUp(int item)
{
    // Category and id must match within the same range, as an id may also lie in ranges of other
    // categories.
    return std::any_of(itemID.begin(), itemID.end(),
                       [item](const ItemRange& range) { return range.cate == objectCateID::SEEP_UP_ITEM && range.ids.contains(item); });
}

struct Objects {
    std::unordered_map<int, ObjectRow> rows;
    std::map<int, int> speedUpTimes;

    Objects()
    {
        // Has to be read before the bonuses: insert_or_assign lets the later entry win.
        readTable("L_Object", [this](const TableRow& row) { addItem(row); });
        // A bonus takes the place of an item with the same id.
        readTable("L_BuffObject", [this](const TableRow& row) { addBuff(row); });
    }

    // Plain items have no NeedTime and keep the default Type of ObjectRow, as only bonuses have
    // these columns read.
    void addItem(const TableRow& row)
    {
        const ObjectRow object{
            .Index = row.integer("Index"),
            .Cond = row.pairsOrNone("Cond"),
            .Result = row.resultsOrNone("Result"),
            .SellResult = row.pairsOrNone("SellResult"),
            .NeedTime = {},
        };
        // Only the first result counts as the time, and an item without results is left out. Needs
        // the complete id ranges in itemID, since the choice is made once while loading.
        if (isSpeedUp(object.Index) && !object.Result.empty())
            speedUpTimes[object.Index] = static_cast<int>(object.Result.front().value);
        rows.insert_or_assign(object.Index, object);
    }

    void addBuff(const TableRow& row)
    {
        ObjectRow object{
            .Index = row.integer("ObjID"),
            .Cond = row.pairsOrNone("Cond"),
            .Result = {},
            .SellResult = row.pairsOrNone("SellResult"),
            .NeedTime = row.integer("NeedTime"),
            .Type = row.integer("Type"),
        };
        // Bonuses are stored as plain pairs. A third number of 1 brings them into the form of an
        // item's results, so GetResult and GetResultandType need not tell the two kinds apart.
        for (const auto& [addition, value] : row.pairs("Result"))
            object.Result.push_back({addition, value, 1});
        rows.insert_or_assign(object.Index, object);
    }
};

// Loading waits until the first call, and the language guarantees that it happens once even if
// threads arrive together.
const Objects& objects()
{
    static const Objects objects;
    return objects;
}

const ObjectRow* find(int item)
{
    return engine::lookUp(objects().rows, item);
}

// Collects the ObjID column into a set, so repeated ids do no harm and a check needs no scan.
std::unordered_set<int> readIDs(std::string_view table)
{
    std::unordered_set<int> ids;
    readTable(table, [&ids](const TableRow& row) { ids.insert(row.integer("ObjID")); });
    return ids;
}

} // namespace

// Null covers both an unknown item and one without conditions. GetResult and GetSellResult differ:
// there null means unknown, and a known item may return an empty list.
const PairList* ObjectLT::GetCond(int item)
{
    const ObjectRow* row = find(item);
    return row && !row->Cond.empty() ? &row->Cond : nullptr;
}

const ResultList* ObjectLT::GetResult(int item)
{
    const ObjectRow* row = find(item);
    return row ? &row->Result : nullptr;
}

const PairList* ObjectLT::GetSellResult(int item)
{
    const ObjectRow* row = find(item);
    return row ? &row->SellResult : nullptr;
}

// No value can mean an unknown id or a plain item, so this alone does not show whether the item
// exists.
std::optional<int> ObjectLT::GetNeedTime(int item)
{
    const ObjectRow* row = find(item);
    return row ? row->NeedTime : std::nullopt;
}

// Type belongs to the whole row and is repeated beside each result. An unknown item gives an empty
// list.
std::vector<ObjectLT::TypedResult> ObjectLT::GetResultandType(int item)
{
    std::vector<TypedResult> list;
    if (const ObjectRow* row = find(item))
        for (const Result& result : row->Result)
            list.push_back({result.key, result.value, row->Type});
    return list;
}

const std::map<int, int>& ObjectLT::speedUpTimes()
{
    return objects().speedUpTimes;
}

bool SpecialIDSegmentLT::CheckObjectIDInObjectNotForSale(int item)
{
    static const auto ids = readIDs("L_ObjectNotForSale");
    return ids.contains(item);
}

bool SpecialIDSegmentLT::CheckObjectIDInUnlockTechID(int technology)
{
    static const auto ids = readIDs("L_UnlockTechID");
    return ids.contains(technology);
}

StoreHouseRow StoreHouseRow::read(const TableRow& row)
{
    return {.Index = row.integer("Index"), .ObjectCate = row.integers("ObjectCate")};
}

// The rows are held in a static, so the returned reference stays good and later calls do not read
// the table again.
const std::vector<StoreHouseRow>& L_StoreHouse()
{
    static const auto rows = readRows<StoreHouseRow>("L_StoreHouse");
    return rows;
}

ObjectGroupSetRow ObjectGroupSetRow::read(const TableRow& row)
{
    return {.Index = row.integer("Index"), .Count = row.integer("Count")};
}

const std::vector<ObjectGroupSetRow>& L_ObjectGroupSet()
{
    static const auto rows = readRows<ObjectGroupSetRow>("L_ObjectGroupSet");
    return rows;
}
