/*
 * Battles for tests are made here from tables written as text. A test adds its rows to TestTables,
 * and the first call of tables() turns the text into real tables, once. CalmBattle builds a battle
 * on them, starts it and keeps its fighters from striking, so that a test moves it on with put(),
 * strike() and steps(). What happened is read back with records() and count(), which share one
 * reading mark for each kind of record.
 */
#include "TestBattle.h"

#include <algorithm>

#include <fmt/format.h>

using namespace HBattleWholeDefine;

namespace {

// The head is written with the first row alone, so every later row of the same table must bring
// the same columns in the same order.
void add(std::string& table, std::string_view head, const std::string& line)
{
    if (table.empty())
        table = fmt::format("{}\n", head);
    table += line + '\n';
}

// Which field of a record holds its number depends on its category, so the field is chosen by that
// and the number widened to one type.
double amount(const HSingleRecord& record)
{
    switch (recordField(record.cate)) {
    case RecordField::damageHPValue: return static_cast<double>(record.damageHPValue.damageHP);
    case RecordField::addHPValue: return static_cast<double>(record.addHPValue.addHP);
    case RecordField::changeMoraleValue: return record.changeMoraleValue.changeValue;
    case RecordField::modifyPropValue: return record.modifyPropValue.propValue;
    case RecordField::modifySurvValue: return static_cast<double>(record.modifySurvValue.survValue);
    case RecordField::resultKeyValue: return record.resultKeyValue.key;
    case RecordField::dodgeValue: return record.dodgeValue.dodgeType;
    case RecordField::dValue: return record.dValue;
    default: return static_cast<double>(record.iValue);
    }
}

}

TestTables& TestTables::skill(int id, const std::string& cellTarget, const std::string& fireCond, double castTime)
{
    add(texts_["L_HBattle_Skill"], "SkillID\tSkillLv\tCastTime\tFireCond\tCellTarget",
        fmt::format("{}\t1:100\t{}\t{}\t{}", id, castTime, fireCond, cellTarget));
    return *this;
}

TestTables& TestTables::cell(int id, SkillCellCate cate, const std::string& results, double duration, double rate)
{
    add(texts_["L_HBattle_SkillCell"], "CellID\tCellCate\tTriggerRate\tDuration\tCellResult",
        fmt::format("{}\t{}\t{}\t{}\t{}", id, int{cate}, rate, duration, results));
    return *this;
}

TestTables& TestTables::custom(int id, const std::vector<double>& data)
{
    std::string line = std::to_string(id);
    // A row always has eight data cells: {13, 13, 1, 1} fills four and leaves four empty. Numbers
    // past the eighth are dropped.
    for (std::size_t i = 0; i < 8; ++i)
        line += i < data.size() ? fmt::format("\t{}", data[i]) : "\t";
    add(texts_["L_HBattle_CustomSkillCell"], "CellID\tData1\tData2\tData3\tData4\tData5\tData6\tData7\tData8", line);
    return *this;
}

TestTables& TestTables::hero(int id, std::map<std::string, std::string> columns)
{
    fighter("L_HBattle_Hero", "HeroID", id, std::move(columns));
    return *this;
}

TestTables& TestTables::monster(int id, std::map<std::string, std::string> columns)
{
    fighter("L_HBattle_Monster", "MonsterID", id, std::move(columns));
    return *this;
}

void TestTables::fighter(std::string_view table, const std::string& key, int id, std::map<std::string, std::string> columns)
{
    // merge() adds just the columns that are absent, so what the test gave wins: with MaxHP 200
    // given, the 10000 here is not taken. The map is sorted by name, which keeps the columns of
    // all rows in one order. A column that isn't in this list would not fit a head already
    // written.
    columns.merge(std::map<std::string, std::string>{
        {"CareerType", "1"},    {"AtkType", "0"},    {"PropType", ""},     {"PosType", "0"},   {"Hate", "0"},
        {"Armor", "0"},         {"Fire", "0"},       {"Tech", "0"},        {"MaxHP", "10000"}, {"PhyAtk", "100"},
        {"EnergyAtk", "100"},   {"PhyDef", "0"},     {"EnergyDef", "0"},   {"PhyHit", "100"},  {"EnergyHit", "100"},
        {"PhyMiss", "0"},       {"EnergyMiss", "0"}, {"Parry", "0"},       {"Back", "0"},      {"PhyCrit", "0"},
        {"Ductile", "0"},       {"MustKill", "0"},   {"DeMustKill", "0"},  {"Blood", "0"},     {"Morale", "0"},
        {"MoraleRestore", "0"}, {"HPRestore", "0"},  {"AttackSpeed", "1"}, {"Range", "12"},    {"NormalSkillID", std::to_string(normalAttack)},
        {"SkillID1", ""},       {"SkillID2", ""},    {"SkillID3", ""},     {"SkillID4", ""},   {"InitCycle", "0"},
        {"CombatCycle", "0"}});
    std::string head = key;
    std::string line = std::to_string(id);
    for (const auto& [column, value] : columns) {
        head += '\t' + column;
        line += '\t' + value;
    }
    add(texts_[table], head, line);
}

TestTables& TestTables::summon(int id, double maxHP)
{
    add(texts_["L_HBattle_Summon"], "SummonID\tMaxHP\tMaxHPUp\tPhyAtk\tPhyHit\tAttackSpeed\tRange\tNormalSkillID",
        fmt::format("{}\t{}\t{}\t10\t100\t1\t12\t{}", id, maxHP, maxHP, normalAttack));
    return *this;
}

TestTables& TestTables::troop(int id, double maxHP, int normalSkill, const std::string& secondSkill)
{
    // The two neighbouring strings join into one head, so the word cut between them reads
    // InitCycle.
    add(texts_["L_Troop"],
        "TroopID\tLevel\tPower\tPosType\tArmor\tMaxHP\tPhyAtk\tPhyHit\tAttackSpeed\tRange\tNormalSkillID\tSkillID2\tIni"
        "tCycle\tCombatCycle",
        fmt::format("{}\t310\t1\t0\t0\t{}\t10\t100\t1\t0\t{}\t{}\t0=2\t0=0=2", id, maxHP, normalSkill, secondSkill));
    return *this;
}

const HBattleTables& TestTables::tables()
{
    // Built once, at the first call, and every row added after that goes unseen. The normal attack
    // and its hit are added here, so each test has them without asking. HBattleTables is made from
    // the other two, so it is built last and, being declared last, destroyed first.
    if (!tables_) {
        skill(normalAttack, fmt::format("{}=0=2000=0", hit));
        cell(hit, CellCate_DeDisposable, "20000:1");
        heroes_ = std::make_unique<HBattleDataLT>(texts_);
        troops_ = std::make_unique<HTroopDataLT>(texts_);
        tables_ = std::make_unique<HBattleTables>(*heroes_, *troops_);
    }
    return *tables_;
}

CalmBattle::CalmBattle(TestTables& tables, const std::vector<int>& attackers, const std::vector<int>& defenders)
{
    // An ID found among the heroes is a hero and any other is taken for a troop, so an ID used for
    // both means the hero. The battle may line fighters up in another order than the one given, so
    // attacker(0) need not be the first ID.
    for (const auto& [side, ids] : {std::pair{HArmyCate::HAtkArmy, &attackers}, {HArmyCate::HDefArmy, &defenders}}) {
        for (const int id : *ids) {
            FightMemberRow& member = members_.emplace_back();
            member.ArmyCate = side;
            (tables.tables().heroData().GetBattleHero(id) ? member.HeroID : member.TroopID) = id;
            member.HeroLv = 1;
            member.OrderLv = NewColor_White;
            member.Count = 10;
        }
    }
    battle = std::make_unique<HBaseBattle>(tables.tables());
    battle->BeginBattle(members_, 1);
    battle->SetAutoCast(false, false);
    calm();
}

void CalmBattle::calm()
{
    // The armies exist only once the battle has begun, so this comes after BeginBattle. It reaches
    // the fighters who are there at that moment, not those who join later.
    for (const bool isAttacker : {true, false})
        for (HFightPer* fightPer : battle->armyOf(isAttacker).GetFightPerVec())
            fightPer->SetHitStep(HFightPer::never);
}

void CalmBattle::put(HFightPer& from, HFightPer& on, SkillCellCate cate, std::vector<KeyValue> results, double duration, int level, double id,
                     HPInfluence* inf)
{
    // A deque leaves its earlier rows in place as it grows, so a reference to a row stays good
    // while this battle lives. With id 0 each effect gets a number of its own, 1, 2, 3 and so on;
    // a test that wants the same cell twice must name it.
    CellRow& row = rows_.emplace_back();
    row.CellID = id != 0 ? id : nextID_++;
    row.CellCate = cate;
    row.TriggerRate = 1;
    row.Duration = duration;
    row.CellResult = std::move(results);
    // Works on the fields set above, so it has to follow them and precede the making of the cell.
    row.workOut();
    HFightSkillCell cell{row, level, 1, from, battle->GetUid()};
    on.AddSkillCell(cell, inf);
    battle->SetAutoCast(false, false);  // makes the battle look for what is due
}

void CalmBattle::strike(HFightPer& from, HFightPer& on, double damage, AtkType atkType)
{
    HPInfluence inf{.value = damage, .atkType = atkType};
    put(from, on, CellCate_DeDisposable, {{ResultKey_PhyDamage, 1}}, 0, 1, 0, &inf);
}

void CalmBattle::steps(int count)
{
    for (int i = 0; i < count; ++i)
        battle->UpdateBattle();
}

std::string CalmBattle::records(HActionCate cate)
{
    std::string found;
    const auto all = battle->GetRecord().GetRecordVec();
    // The index is a reference into seen_, so the loop itself moves the mark for the next call.
    // Each kind has its own mark, starting at 0: reading the damage leaves the heals unread, and a
    // second call with nothing new gives an empty string.
    for (std::size_t& i = seen_[cate]; i < all.size(); ++i)
        if (all[i].cate == cate)
            found += fmt::format("{}{}:{}", found.empty() ? "" : " ", all[i].uid, amount(all[i]));
    return found;
}

int CalmBattle::count(HActionCate cate)
{
    // Reads through records(), so it moves the same mark: what was counted isn't listed
    // afterwards, nor the other way round. Each record holds exactly one colon.
    const std::string found = records(cate);
    return static_cast<int>(std::count(found.begin(), found.end(), ':'));
}
