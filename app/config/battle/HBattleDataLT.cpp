/*
 * Fills the battle tables from the game's own tables or from texts handed in by name, and answers
 * lookups on them. The public constructors delegate to a private one that takes a pointer, where
 * null selects the game's tables. For heroes, the grade steps are then sorted and added up in a
 * second list, which the grade lookup bisects.
 */
#include "app/config/battle/HBattleDataLT.h"

#include <algorithm>

namespace {

using Texts = std::map<std::string_view, std::string>;

// From the file of this name, or from the given text; a text that isn't given makes an empty table.
template <class Row>
void fill(Table<Row>& table, std::string_view name, const Texts* texts)
{
    if (!texts)
        table.add(name);
    else if (const auto text = texts->find(name); text != texts->end())
        table.addText(name, text->second);
}

template <class... Tables>
void fillAll(const Texts* texts, Tables&&... tables)
{
    (fill(tables.second, tables.first, texts), ...);
}

// The pair holds a reference, so the rows land in the member itself; std::make_pair would copy the
// table and fill the copy.
template <class Row>
std::pair<std::string_view, Table<Row>&> named(std::string_view name, Table<Row>& table)
{
    return {name, table};
}

}

HBattleDataLT::HBattleDataLT() : HBattleDataLT(nullptr) {}

HBattleDataLT::HBattleDataLT(const Texts& tables) : HBattleDataLT(&tables) {}

HBattleDataLT::HBattleDataLT(const Texts* texts)
{
    fillAll(texts, named("L_HBattle_Hero", heroes_), named("L_HBattle_HeroStar", stars_), named("L_HBattle_HeroOrder", grades_),
            named("L_HBattle_Monster", monsters_), named("L_HBattle_Summon", summons_), named("L_HBattle_Skill", skills_),
            named("L_HBattle_SkillCell", cells_), named("L_HBattle_CustomSkillCell", customCells_));
    // Must follow the filling, as it reads grades_.
    addUpGrades();
}

const HBattleDataLT& HBattleDataLT::shared()
{
    static const HBattleDataLT data;
    return data;
}

void HBattleDataLT::addUpGrades()
{
    // Keeps a row only if the lookup answers with that very row, so a hero and grade listed twice
    // isn't added twice.
    for (const HBattleHeroOrderRow& row : grades_.rows())
        if (grades_.find(row.HeroID, row.OrderLv) == &row)
            orders_.push_back(row);
    std::sort(orders_.begin(), orders_.end(),
              [](const auto& a, const auto& b) { return std::pair{a.HeroID, a.OrderLv} < std::pair{b.HeroID, b.OrderLv}; });
    // Works upwards in place: the row below already holds its own sum, so steps of 5, 7 and 4
    // become 5, 12 and 16. This needs the sorting above.
    for (std::size_t i = 1; i < orders_.size(); ++i) {
        if (orders_[i].HeroID != orders_[i - 1].HeroID)
            continue;
        for (std::size_t property = 0; property < propertyColumns.size(); ++property)
            if (orders_[i].up.has(property) && orders_[i - 1].up.has(property))
                orders_[i].up.value[property] += orders_[i - 1].up.value[property];
    }
}

const HBattleHeroOrderRow* HBattleDataLT::GetBattleHeroOrder(int heroID, int orderLv) const
{
    const std::pair wanted{heroID, orderLv};
    // Finds the first row not below the key, which may be another grade: with rows 314 and 316, a
    // search for 315 stops at 316. Hence the comparison before answering.
    const auto found = std::lower_bound(orders_.begin(), orders_.end(), wanted, [](const auto& row, const auto& key) {
        return std::pair{row.HeroID, row.OrderLv} < key;
    });
    return found != orders_.end() && std::pair{found->HeroID, found->OrderLv} == wanted ? &*found : nullptr;
}

// Read from the row of star level 1, whatever stars the hero has.
int HBattleDataLT::GetBattleHeroPotential(int heroID) const
{
    const HBattleHeroStarRow* star = GetBattleHeroStar(heroID, 1);
    return star ? star->Potential : 0;
}

HTroopDataLT::HTroopDataLT() : HTroopDataLT(nullptr) {}

HTroopDataLT::HTroopDataLT(const Texts& tables) : HTroopDataLT(&tables) {}

HTroopDataLT::HTroopDataLT(const Texts* texts)
{
    fillAll(texts, named("L_Troop", troops_), named("L_TroopStar", stars_), named("L_HBattle_ZoneChapter", zones_));
}

const HTroopDataLT& HTroopDataLT::shared()
{
    static const HTroopDataLT data;
    return data;
}
