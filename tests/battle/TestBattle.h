#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "app/battleModule/battleDirector/HBaseBattle.h"

// Tables of a test's own: what a test says about a fighter or a skill stands next to what it expects of them.
class TestTables {
public:
    // A skill with its effects: "160000=0=2000=0". Fires as a normal attack unless told otherwise.
    TestTables& skill(int id, const std::string& cellTarget, const std::string& fireCond = "0:0", double castTime = 0);
    TestTables& cell(int id, HBattleWholeDefine::SkillCellCate cate, const std::string& results, double duration = 0, double rate = 1);
    TestTables& custom(int id, const std::vector<double>& data);
    // A hero with these columns; the others have values that make an even fight.
    TestTables& hero(int id, std::map<std::string, std::string> columns = {});
    TestTables& monster(int id, std::map<std::string, std::string> columns = {});
    TestTables& summon(int id, double maxHP);
    TestTables& troop(int id, double maxHP, int normalSkill = normalAttack, const std::string& secondSkill = "");

    const HBattleTables& tables();

    static constexpr int normalAttack = 150000;
    static constexpr int hit = 160000;

private:
    void fighter(std::string_view table, const std::string& key, int id, std::map<std::string, std::string> columns);

    std::map<std::string_view, std::string> texts_;
    std::unique_ptr<HBattleDataLT> heroes_;
    std::unique_ptr<HTroopDataLT> troops_;
    std::unique_ptr<HBattleTables> tables_;
};

// Fighters and skills with every kind of effect and target that the rules know.
void fillWithEverything(TestTables& tables);

// A battle whose fighters do nothing but what the test tells them.
class CalmBattle {
public:
    CalmBattle(TestTables& tables, const std::vector<int>& attackers, const std::vector<int>& defenders);

    HFightPer& attacker(std::size_t i = 0) { return *battle->armyOf(true).GetFightPerVec()[i]; }
    HFightPer& defender(std::size_t i = 0) { return *battle->armyOf(false).GetFightPerVec()[i]; }
    // Puts an effect on somebody, as if a skill of that level had landed it.
    void put(HFightPer& from, HFightPer& on, HBattleWholeDefine::SkillCellCate cate, std::vector<KeyValue> results, double duration = 0,
             int level = 1, double id = 0, HPInfluence* inf = nullptr);
    // A plain blow of that much, before shields and modifiers.
    void strike(HFightPer& from, HFightPer& on, double damage, HBattleWholeDefine::AtkType atkType = HBattleWholeDefine::AtkType_Phy);
    void steps(int count);
    // The records of one kind since the last call, like "1:200 2:50": who and how much.
    std::string records(HBattleWholeDefine::HActionCate cate);
    int count(HBattleWholeDefine::HActionCate cate);

    std::unique_ptr<HBaseBattle> battle;

private:
    void calm();

    std::vector<FightMemberRow> members_;
    std::deque<CellRow> rows_;
    std::map<int, std::size_t> seen_;
    double nextID_ = 1;
};
