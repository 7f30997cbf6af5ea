#pragma once

#include <vector>

#include "app/battleModule/battleDirector/HFightPer.h"

// Targets that a cell reaches among the candidates: 36 shapes, from the caster alone to a random line. Lists keep the order of
// the army, since later draws follow it.
class HFightSkillRangeRule {
public:
    explicit HFightSkillRangeRule(Utils::Random& random) : random_(random) {}

    // The candidates are the persons of the list but `without`.
    void GetSkillRange(HFightPer& caster, const CellTarget& target, const std::vector<HFightPer*>& candidates, const HFightPer* without,
                       TargetList& reached);

private:
    struct Rows {
        int first = 0;
        int last = 0;
        unsigned bits = 0;  // bit n for row n
    };

    int row(const HFightPer& fightPer) const;
    bool isOccupied(int row) const { return row >= 1 && row <= HBattleWholeDefine::HBATTLE_MAX_ROW_ALL && (rowTable_ >> row & 1); }
    static bool isInside(int row) { return row > 1 && row < HBattleWholeDefine::HBATTLE_MAX_ROW_ALL; }
    static Rows rows(std::initializer_list<int> list);

    void GetRealFrontRow();
    Rows middlePair() const;
    Rows backPair() const;
    Rows middleBackFour() const;

    void reach(const CellTarget& target);
    void take(const Rows& rows);
    void takeFrontAll();
    void takeRandom(int count);
    void keepFirstInLine();
    void reachRow(const HFightPer* chosen);
    void reachLine(const HFightPer* chosen, const std::vector<HFightPer*>& among);
    void reachRound(const HFightPer* chosen, int size);
    void reachParty();
    HFightPer* singleNormal();
    HFightPer* extreme(const std::vector<HFightPer*>& among, int extra, bool isHighest) const;
    HFightPer* drawOne(const std::vector<HFightPer*>& among);
    void setBox(int firstLine, int lastLine, int firstRow, int lastRow);
    void setRowBox(int firstRow, int lastRow) { setBox(1, HBattleWholeDefine::HBATTLE_MAX_LINE, firstRow, lastRow); }

    Utils::Random& random_;
    HFightPer* caster_ = nullptr;
    TargetList* reached_ = nullptr;
    std::vector<HFightPer*> fightPerVec_;  // the living candidates
    std::vector<HFightPer*> front_;        // those from the front row on
    std::vector<int> drawn_;
    unsigned rowTable_ = 0;  // rows in which any of them stands
    int facing_ = 1;         // towards higher rows, or -1
    int frontRow_ = 0;
};
