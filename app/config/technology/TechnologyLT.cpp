/*
 * Serves technologies, the trees that show them and the link from technologies to troops, from
 * tables that are read at their first use and then kept. The getters that take a tree go through
 * find, which checks the tree as well as the technology and the level, and then pick one column of
 * the row. Pointers and references handed out lead into this kept data, so they stay valid while
 * the program runs and callers must not free them.
 */
#include "app/config/technology/TechnologyLT.h"

#include "app/config/Table.h"
#include "app/config/Text.h"
#include "engine/base/Log.h"

namespace {

const Table<TechnologyRow>& technologies()
{
    // Keyed by technology and level alone. The tree is no part of the key, so find compares it
    // afterwards.
    static const Table<TechnologyRow> table{"L_Technology", &TechnologyRow::Index, &TechnologyRow::Lv};
    return table;
}

const PairList* listOf(PairList TechnologyRow::* column, int cate, int technology, int lv)
{
    const TechnologyRow* row = TechnologyLT::find(cate, technology, lv);
    // Null means that the row is missing; a row whose list is empty still gives a pointer, to an
    // empty list.
    return row ? &(row->*column) : nullptr;
}

} // namespace

TechnologyRow TechnologyRow::read(const TableRow& row)
{
    TechnologyRow technology{
        .Index = row.integer("Index"),
        .Lv = row.integer("Lv"),
        .Cate = row.integer("Cate"),
        .UnlockCond = row.pairsOrNone("UnlockCond"),
        .ResearchCond = row.pairsOrNone("ResearchCond"),
        .ResearchTime = row.integer("ResearchTime"),
        .Result = row.numbersOrNone("Result"),
        .InstantCraft = row.pairsOrNone("InstantCraft"),
        .SealCond = row.pairsOrNone("SealCond"),
    };
    // 8 numbers make two effects and 0 make none, but 6 would leave the second one cut short.
    if (technology.Result.size() % 4 != 0)
        row.refuse("Result", "effects come in groups of four");
    return technology;
}

const TechnologyRow* TechnologyLT::find(int cate, int technology, int lv)
{
    const TechnologyRow* row = technologies().find(technology, lv);
    // A technology asked for under the wrong tree counts as missing and is logged just like an
    // unknown level.
    if (row && row->Cate == cate)
        return row;
    engine::logWarning("tree {} has no technology {} of level {}", cate, technology, lv);
    return nullptr;
}

const PairList* TechnologyLT::GetUnlockCond(int cate, int technology, int lv)
{
    return listOf(&TechnologyRow::UnlockCond, cate, technology, lv);
}

const PairList* TechnologyLT::GetResearchCond(int cate, int technology, int lv)
{
    return listOf(&TechnologyRow::ResearchCond, cate, technology, lv);
}

const PairList* TechnologyLT::GetInstantCraft(int cate, int technology, int lv)
{
    return listOf(&TechnologyRow::InstantCraft, cate, technology, lv);
}

const PairList* TechnologyLT::GetSealCond(int cate, int technology, int lv)
{
    return listOf(&TechnologyRow::SealCond, cate, technology, lv);
}

std::optional<int> TechnologyLT::GetResearchTime(int cate, int technology, int lv)
{
    const TechnologyRow* row = find(cate, technology, lv);
    return row ? std::optional(row->ResearchTime) : std::nullopt;
}

const std::vector<double>* TechnologyLT::GetResult(int cate, int technology, int lv)
{
    const TechnologyRow* row = find(cate, technology, lv);
    return row ? &row->Result : nullptr;
}

int TechnologyLT::GetTechnologyMaxLevel(int technology)
{
    return technologies().highestLevel(technology);
}

const std::vector<int>& TechnologyLT::TechnologyIDList()
{
    static const auto ids = [] {
        std::vector<int> found;
        // A technology has a row for each level; taking just level 1 lists it once, and leaves out
        // one that has no such row.
        for (const TechnologyRow& row : technologies().rows())
            if (row.Lv == 1)
                found.push_back(row.Index);
        return found;
    }();
    return ids;
}

std::string TechTree::title() const
{
    return textOf(titleKey_);
}
std::string TechTree::labTip() const
{
    return textOf(tipKey_);
}

TechTree TechTree::read(const TableRow& row)
{
    // Filled field by field because the private keys keep TechTree from being an aggregate, which
    // designated initializers need.
    TechTree tree;
    tree.cate = row.integer("cate");
    tree.icon = row.text("icon");
    tree.json = row.text("json");
    tree.techIDs = row.integers("techIDs");
    tree.RaceType = row.integer("RaceType");
    tree.titleKey_ = row.text("title");
    tree.tipKey_ = row.text("labTip");
    return tree;
}

const std::vector<TechTree>& TechConfig()
{
    static const auto trees = readRows<TechTree>("TechConfig");
    return trees;
}

TechnologyTroop TechnologyTroop::read(const TableRow& row)
{
    return {.TechID = row.integer("TechID"), .TroopSet = row.integer("TroopSet")};
}

const std::vector<TechnologyTroop>& L_TechnologyTroopMapper()
{
    static const auto entries = readRows<TechnologyTroop>("L_TechnologyTroopMapper");
    return entries;
}
