/*
 * Fills the tables for random battles with one cell for each row of effects, 25 custom cells,
 * three skills for every cell, and 60 fighters, each as hero, monster and troop. Ids are counted
 * up from fixed starts as the loops run, so a cell's place in the lists decides its skills' ids
 * and their targets. Nothing here is random. The sum that BattleTest.cpp expects comes from
 * battles on these tables, so a row added, moved or altered here can change it.
 */
#include "TestBattle.h"

#include <fmt/format.h>

using namespace HBattleWholeDefine;

namespace {

struct Effect {
    SkillCellCate cate;
    // In seconds; 0 for what happens at once, -1 for what has no end.
    double duration;
    // Pairs of key:value, parted by blanks.
    const char* results;
    double rate = 1;
};

// The order fixes the ids: the first row becomes cell 161000, the last of the 48 becomes 161047.
// The creatures in the two summon rows must be ones that fillWithEverything adds, 170000 and
// 170001.
constexpr Effect effects[] = {
    {CellCate_DeDisposable, 0, "20000:1 20100:15 20101:3"},
    {CellCate_DeDisposable, 0, "20001:1 20100:40 20104:0.2", 0.7},
    {CellCate_DeDisposable, 0, "20002:1 20102:1.5 20106:1 20107:1 20108:1 20109:1"},
    {CellCate_DeDisposable, 0, "21050:12 21150:1"},
    {CellCate_DeDisposable, 0, "21051:0.3"},
    {CellCate_DeDot, 3, "21000:300 21100:20"},
    {CellCate_DeDot, 2.5, "21002:90 20103:0 20105:0.5"},
    {CellCate_DeDot, 4, "21011:0.4"},
    {CellCate_DeDot, 1, "20000:1 20100:5"},
    {CellCate_Disposable, 0, "22000:120 22100:10"},
    {CellCate_Disposable, 0, "22050:30 22150:1"},
    {CellCate_Dot, 5, "22001:0.02 22101:0"},
    {CellCate_Dot, 6, "22051:0.05 22102:2"},
    {CellCate_Buff, 6, "10011:50 10100:5"},
    {CellCate_Buff, 8, "10010:400"},
    {CellCate_Buff, -1, "11013:0.3"},
    {CellCate_Buff, 5, "10032:0.5"},
    {CellCate_Buff, 5, "33021:0.2 33122:1"},
    {CellCate_Buff, 3, "32004:1"},
    {CellCate_Buff, 2, "32001:1"},
    {CellCate_Buff, 4, "31000:1"},
    {CellCate_Debuff, 6, "11011:0.4 40102:1 40103:3"},
    {CellCate_Debuff, 6, "10010:300"},
    {CellCate_Debuff, 6, "33040:25 33140:2"},
    {CellCate_Debuff, 5, "10001:20"},
    {CellCate_Debuff, 3, "32006:1 32005:1"},
    {CellCate_Ctrl, 3, "30000:0", 0.6},
    {CellCate_Ctrl, 2, "30001:0 30100:2"},
    {CellCate_Ctrl, 2, "30002:0"},
    {CellCate_Ctrl, 1.5, "30003:0"},
    {CellCate_Ctrl, 4, "30004:0"},
    {CellCate_Ctrl, 4, "30005:0"},
    {CellCate_Ctrl, 0.5, "30006:0"},
    {CellCate_Ctrl, 4, "30007:0"},
    {CellCate_Clear, 0, "36000:0"},
    {CellCate_Clear, 0, "36001:0"},
    {CellCate_Clear, 0, "36002:10011"},
    {CellCate_Shield, 8, "33000:200 33101:20 33102:1 33103:0.5"},
    {CellCate_Shield, 8, "33001:300 33102:2"},
    {CellCate_Shield, -1, "33002:150"},
    {CellCate_Special, 6, "34001:2"},
    {CellCate_Special, 5, "34000:1"},
    {CellCate_Special, 9, "34002:100 34100:10"},
    {CellCate_Summon, 0, "35000:170000 35100:2 35101:0"},
    {CellCate_Summon, 0, "35000:170001 35101:3"},
    {CellCate_Halo, -1, "10011:30 10100:4"},
    {CellCate_Dehalo, -1, "11013:0.2"},
    {CellCate_DeDisposable, 0, "20000:1 40101:1"}};

// Handed out one after the other and then from the start again: four targets for each of 73 cells
// take 292 shapes, so each of the 36 comes up at least eight times.
constexpr int shapes[] = {
    CTC_SingleSelf,
    CTC_SelfRound3,
    CTC_SelfRound5,
    CTC_SingleNormal,
    CTC_SingleMiddle,
    CTC_SingleBack,
    CTC_SinglePropLowest,
    CTC_SinglePropHighest,
    CTC_SingleNormalRound3,
    CTC_RowFront,
    CTC_RowMiddle,
    CTC_RowBack,
    CTC_RowFrontMiddle,
    CTC_RowMiddleBack,
    CTC_RowPropLowest,
    CTC_RowPropHighest,
    CTC_Line,
    CTC_LinePropLowest,
    CTC_LinePropHighest,
    CTC_FrontAll,
    CTC_PartyAll,
    CTC_All,
    CTC_FrontRandomOne,
    CTC_FrontRandomTwo,
    CTC_FrontRandomThree,
    CTC_FrontRandomRow,
    CTC_FrontRandomLine,
    CTC_FrontRandomFrontMiddle,
    CTC_FrontRandomMiddleBack,
    CTC_FrontRandomRound3,
    CTC_FrontRandomRound5,
    CTC_RandomOne,
    CTC_RandomTwo,
    CTC_RandomThree,
    CTC_RandomRow,
    CTC_RandomLine};

bool isGood(SkillCellCate cate)
{
    // What is not named here, such as CellCate_Dehalo or CellCate_Ctrl, is aimed at enemies.
    return cate == CellCate_Buff || cate == CellCate_Dot || cate == CellCate_Disposable || cate == CellCate_Shield || cate == CellCate_Special ||
           cate == CellCate_Clear || cate == CellCate_Halo || cate == CellCate_Summon;
}

void addCustomCells(TestTables& tables)
{
    tables.custom(169000, {7, 7, 0.2, 4, 30}).custom(169001, {5, 5, 0.5, 5}).custom(169002, {7, 7, 0.5, 4}).custom(169003, {1, 0.1, 5});
    tables.custom(169004, {13, 13, 1, 5}).custom(169005, {7, 7, 0.2, 4}).custom(169007, {3, 3, 0.5, 4}).custom(169008, {4, 4, 1, 3});
    tables.custom(169009, {138, 6, 0.5, 3}).custom(169010, {17, 17, 0.3, 4}).custom(169011, {12, 12, 0.3, 4}).custom(169012, {25, 25, 0.2, 6});
    tables.custom(169013, {12, 12, 0.5, 5}).custom(169014, {7, 7, 0.5, 4}).custom(169015, {11, 11, 0.5, 12}).custom(169016, {3, 3, 0.4, 3});
    tables.custom(169017, {40, 1, 40, 1, 0.54, 0.04, 12}).custom(169018, {84, 4}).custom(169019, {20, 20}).custom(169020, {84, 4, 1, 12});
    tables.custom(169021, {9, 9, 0.5, 3}).custom(169022, {9, 9, 0.4, 90, 9, 0.2, 4}).custom(169024, {20, 5, 0.5, 0.3, 6});
    tables.custom(169025, {20, 5, 0.3, 3, 0.3, 5}).custom(169029, {15, 3, 2});
}

}

void fillWithEverything(TestTables& tables)
{
    addCustomCells(tables);
    std::vector<std::pair<int, bool>> cells;  // and whether friends should have it
    for (const Effect& effect : effects) {
        const int id = 161000 + static_cast<int>(cells.size());
        tables.cell(id, effect.cate, effect.results, effect.duration, effect.rate);
        cells.emplace_back(id, isGood(effect.cate));
    }
    // These must be the ids that addCustomCells made. They come without a category to judge by, so
    // the five for friends are named one by one.
    for (const int id : {169000, 169001, 169002, 169003, 169004, 169005, 169007, 169008, 169009, 169010, 169011, 169012, 169013,
                         169014, 169015, 169016, 169017, 169018, 169019, 169020, 169021, 169022, 169024, 169025, 169029})
        cells.emplace_back(id, id == 169001 || id == 169003 || id == 169007 || id == 169020 || id == 169029);

    // Three skills for every cell: cast at full morale, in turn, and when something happens.
    constexpr const char* events[] = {"10:0", "12:0", "12:1", "13:0"};
    int skill = 151000;
    std::size_t shape = 0;
    // Writes one target: cell id, side, shape, property. Side is 0 for enemies and 1 or 2 for
    // friends. shape has already moved on when side and property are chosen: the first call takes
    // shapes[0] and then counts with 1, so a friendly cell would get side 1 + 1 = 2.
    const auto target = [&](std::size_t cell) {
        const auto& [id, isForFriends] = cells[cell % cells.size()];
        const int cate = shapes[shape++ % std::size(shapes)];
        return fmt::format("{}={}={}={}", id, isForFriends ? 1 + static_cast<int>(shape % 2) : 0, cate, int{shape % 3 == 0 ? P_CurHPPer : P_PhyAtk});
    };
    for (std::size_t cell = 0; cell < cells.size(); ++cell) {
        std::string both = target(cell) + ",";  // one after the other: each takes the next shape
        // In one expression the two calls might run in either order, and the skills would differ
        // between compilers. 7 and 5 share no factor with the 73 cells, so cell * 7 + 3 here and
        // cell * 5 + 1 below each reach every cell once.
        both += target(cell * 7 + 3);
        tables.skill(skill++, both, "1:0", 0.5 * static_cast<double>(cell % 3));
        tables.skill(skill++, target(cell), "11:3", 0.5 * static_cast<double>(cell % 4));
        tables.skill(skill++, target(cell * 5 + 1), events[cell % std::size(events)], cell % 5 == 0 ? 0.5 : 0);
    }
    tables.summon(170000, 200).summon(170001, 500);

    // 219, three for each of the 73 cells; id below relies on a multiple of three.
    const int skills = skill - 151000;
    for (int i = 0; i < 60; ++i) {
        // Without turn % 3 the number is the first skill of some cell; turn % 3 then picks the
        // kind: 0 at full morale, 1 in turn, 2 on an event. For i = 0 the turns 0, 1, 2, 4 give
        // 151000, 151004, 151008, 151013. For i = 19 turn 0 wraps round: 228 % 219 = 9, so 151009.
        const auto id = [&](int turn) { return std::to_string(151000 + (i * 4 + turn) * 3 % skills + turn % 3); };
        std::map<std::string, std::string> columns{
            {"SkillID1", id(0)},
            {"SkillID2", id(1)},
            {"SkillID3", id(2)},
            {"SkillID4", id(4)},
            {"InitCycle", "0,0=2,0=2=3,0=4=2"},
            {"CombatCycle", "0,0=0=2,0=0=3=2,0=4=0=3=2"},
            {"CareerType", std::to_string(i % 3)},
            {"AtkType", std::to_string(i % 2)},
            {"PropType", std::to_string(i % 3)},
            {"PosType", std::to_string(i % 3)},
            {"Hate", std::to_string(700 + i % 4)},
            {"Armor", "9"},
            {"Fire", "8"},
            {"Tech", "7"},
            {"MaxHP", std::to_string(1500 + 100 * (i % 7))},
            {"PhyDef", "200"},
            {"EnergyDef", "200"},
            {"PhyHit", "95"},
            {"EnergyHit", "95"},
            {"PhyMiss", "60"},
            {"EnergyMiss", "60"},
            {"Parry", "10"},
            {"Back", "20"},
            {"PhyCrit", "120"},
            {"MustKill", "10"},
            {"Blood", std::to_string(i % 5)},
            {"Morale", "20"},
            {"MoraleRestore", "10"},
            {"HPRestore", "50"},
            {"Range", i % 3 == 0 ? "2" : "6"}};
        // One set of columns serves both hero and monster; the troop gets 300 and its two skills
        // directly.
        tables.hero(10000 + i, columns).monster(180000 + i, columns).troop(80000 + i, 300, TestTables::normalAttack, id(1));
    }
}
