#pragma once

#include <optional>
#include <string>

#include "app/config/TableRow.h"

// One level of one technology. Level 0 is the locked one: its needs are those of unlocking.
struct TechnologyRow {
    int Index;
    int Lv;
    int Cate;
    PairList UnlockCond;
    PairList ResearchCond;
    int ResearchTime;
    std::vector<double> Result;  // in fours: addition, value, second value, how to show it (0 share, 1 range, 2 duration)
    PairList InstantCraft;
    PairList SealCond;  // the price of lifting a seal

    static TechnologyRow read(const TableRow& row);
};

class TechnologyLT {
public:
    static const TechnologyRow* find(int cate, int technology, int lv);

    static const PairList* GetUnlockCond(int cate, int technology, int lv);
    static const PairList* GetResearchCond(int cate, int technology, int lv);
    static std::optional<int> GetResearchTime(int cate, int technology, int lv);
    static const std::vector<double>* GetResult(int cate, int technology, int lv);
    static const PairList* GetInstantCraft(int cate, int technology, int lv);
    static const PairList* GetSealCond(int cate, int technology, int lv);
    static int GetTechnologyMaxLevel(int technology);
    static const std::vector<int>& TechnologyIDList();  // in the order of the table
};

// A tree of the institute. Titles are read when they are asked for, so they follow the language.
struct TechTree {
    int cate;
    std::string icon;
    std::string json;          // the layout; the technology at position k stands in its "panel_tech_" k
    std::vector<int> techIDs;  // by position
    int RaceType;              // 0 for every people

    std::string title() const;
    std::string labTip() const;
    static TechTree read(const TableRow& row);

private:
    std::string titleKey_, tipKey_;
};
const std::vector<TechTree>& TechConfig();

struct TechnologyTroop {
    int TechID;
    int TroopSet;  // the kind that it opens

    static TechnologyTroop read(const TableRow& row);
};
const std::vector<TechnologyTroop>& L_TechnologyTroopMapper();
