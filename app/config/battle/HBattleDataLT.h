#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/config/Table.h"
#include "app/config/battle/HBattleRows.h"

// Heroes, monsters, summoned creatures and their skills, as the battle rules, the hero screens and the skill texts read
// them. Lookups answer null for an unknown id.
class HBattleDataLT {
public:
    HBattleDataLT();                                                                // from the game's tables
    explicit HBattleDataLT(const std::map<std::string_view, std::string>& tables);  // from texts of that form, by name
    static const HBattleDataLT& shared();                                           // the game's, read once

    const HBattleHeroRow* GetBattleHero(int heroID) const { return heroes_.find(heroID); }
    const HBattleHeroStarRow* GetBattleHeroStar(int heroID, int starLv) const { return stars_.find(heroID, starLv); }
    // The sum of all grades up to this one; nothing for a grade without a row.
    const HBattleHeroOrderRow* GetBattleHeroOrder(int heroID, int orderLv) const;
    const HBattleMonsterRow* GetBattleMonster(int monsterID) const { return monsters_.find(monsterID); }
    const HBattleSummonRow* GetBattleSummon(int summonID) const { return summons_.find(summonID); }
    const HBattleSkillRow* GetBattleSkillItem(int skillID) const { return skills_.find(skillID); }
    const HBattleSkillCellRow* GetBattleNormalSkillItem(int cellID) const { return cells_.find(cellID); }
    const HBattleCustomSkillCellRow* GetBattleCustomSkillItem(int cellID) const { return customCells_.find(cellID); }
    int GetBattleHeroPotential(int heroID) const;

    const auto& heroes() const { return heroes_.rows(); }
    const auto& monsters() const { return monsters_.rows(); }
    const auto& summons() const { return summons_.rows(); }
    const auto& skills() const { return skills_.rows(); }
    const auto& cells() const { return cells_.rows(); }
    const auto& customCells() const { return customCells_.rows(); }

private:
    explicit HBattleDataLT(const std::map<std::string_view, std::string>* texts);
    void addUpGrades();

    Table<HBattleHeroRow> heroes_{&HBattleHeroRow::HeroID};
    Table<HBattleHeroStarRow> stars_{&HBattleHeroStarRow::HeroID, &HBattleHeroStarRow::StarLv};
    Table<HBattleHeroOrderRow> grades_{&HBattleHeroOrderRow::HeroID, &HBattleHeroOrderRow::OrderLv};
    Table<HBattleMonsterRow> monsters_{&HBattleMonsterRow::MonsterID};
    Table<HBattleSummonRow> summons_{&HBattleSummonRow::SummonID};
    Table<HBattleSkillRow> skills_{&HBattleSkillRow::SkillID};
    Table<HBattleSkillCellRow> cells_{&HBattleSkillCellRow::CellID};
    Table<HBattleCustomSkillCellRow> customCells_{&HBattleCustomSkillCellRow::CellID};
    std::vector<HBattleHeroOrderRow> orders_;  // by hero and grade, added up
};

// Troops as fighters.
class HTroopDataLT {
public:
    HTroopDataLT();
    explicit HTroopDataLT(const std::map<std::string_view, std::string>& tables);
    static const HTroopDataLT& shared();

    const HBattleTroopRow* GetBattleTroop(int troopID, int orderLv) const { return troops_.find(troopID, orderLv); }
    const HBattleTroopStarRow* GetTroopStar(int troopID, int starLv) const { return stars_.find(troopID, starLv); }
    const HBattleZoneRow* GetZone(int zoneID) const { return zones_.find(zoneID); }
    const auto& troops() const { return troops_.rows(); }

private:
    explicit HTroopDataLT(const std::map<std::string_view, std::string>* texts);

    Table<HBattleTroopRow> troops_{&HBattleTroopRow::TroopID, &HBattleTroopRow::Level};
    Table<HBattleTroopStarRow> stars_{&HBattleTroopStarRow::TroopsID, &HBattleTroopStarRow::StarLv};
    Table<HBattleZoneRow> zones_{&HBattleZoneRow::ZoneID};
};
