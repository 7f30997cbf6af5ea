/*
 * Turns the cells of a trial skill into texts: the values that it has at a level, and the gains by
 * which it grows. Each cell is tried in two ways, one after the other: in the fixed list of custom
 * cells, worked out from the numbered columns of their row, and by its ordinary effects, collected
 * into a PairList and read by describe or gainOf. A growing value is its base plus its growth for
 * each level after the first. A cell that neither way knows adds nothing.
 */
#include "app/logic/hero/SkillValues.h"

#include "app/config/PairList.h"
#include "app/config/battle/HBattleDataLT.h"
#include "app/constant/HBattleWholeDefine.h"
#include "app/constant/HeroPropertyID.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include <fmt/format.h>

using namespace HBattleWholeDefine;

namespace {

using Values = std::vector<std::string>;

constexpr int firstFlat = P_Armor;
constexpr int lastFlat = P_EnergyPenetration;
constexpr int firstShare = P_Armor_Per;
constexpr int lastShare = P_AttackSpeed_Per;

// Nobody counts hundredths of a blow, but morale comes in them.
std::string number(double value)
{
    constexpr double small = 10;
    // From 10 on one decimal is kept: 123.456 becomes 123.5, while 0.25 stays. Fourteen digits
    // hide the noise of binary sums, so that 0.1 + 0.2 reads 0.3.
    return fmt::format("{:.14g}", std::abs(value) < small ? value : std::round(value * 10) / 10);
}

std::string share(double value)
{
    // Shares are stored as parts of one: 0.075 reads 7.5%.
    return fmt::format("{:.14g}%", value * 100);
}

// Cells with rules of their own: which result each level adds to.
enum class Kind { Waves, Blurry, Plain };
// Each kind shows Data1 plus Data2 for every further level. Waves also tell a count, and Blurry
// has a second growing value in Data5 and Data6. `result` is only the key under which the gain is
// told.
struct CustomCell {
    int id;
    Kind kind;
    int result;
};
constexpr std::array customCells{
    CustomCell{169000, Kind::Waves, ResultKey_PhyDamage},
    CustomCell{169001, Kind::Plain, ResultKey_RegHP},
    CustomCell{169002, Kind::Plain, ResultKey_EnergyDamage},
    CustomCell{169003, Kind::Plain, ResultKey_RegMorale},
    CustomCell{169004, Kind::Plain, ResultKey_PhyDamage},
    CustomCell{169005, Kind::Plain, ResultKey_PhyDamage},
    CustomCell{169007, Kind::Plain, ResultKey_RegHP},
    CustomCell{169008, Kind::Plain, ResultKey_EnergyDamage},
    CustomCell{169009, Kind::Plain, ResultKey_PhyDamage},
    CustomCell{169010, Kind::Plain, ResultKey_EnergyDamage},
    CustomCell{169011, Kind::Plain, ResultKey_EnergyDamage},
    CustomCell{169012, Kind::Plain, ResultKey_PhyDamage},
    CustomCell{169013, Kind::Plain, ResultKey_EnergyDamage},
    CustomCell{169014, Kind::Plain, ResultKey_EnergyDamage},
    CustomCell{169015, Kind::Plain, P_PhyAtk},
    CustomCell{169016, Kind::Plain, ResultKey_PhyDamage},
    CustomCell{169017, Kind::Blurry, HeroPropertyText::CustomCellBlurry},
    CustomCell{169018, Kind::Plain, P_PhyAtk},
    CustomCell{169019, Kind::Plain, ResultKey_RegHP},
    CustomCell{169020, Kind::Plain, ResultKey_RegHP}};

// An effect that grows with the level: where its value stands, what is added for each level, and under which name its growth
// is told. The first one that a cell has counts.
struct Effect {
    int key;
    int growth;
    bool isShare;
    int result;
};
// The order decides when a cell has several: one with poison and burn tells its poison alone.
// Kinds may share a growth key and a name, as the three shields do.
constexpr std::array effectKinds{
    Effect{ResultKey_Poison, ResultKey_DamageUp, false, ResultKey_Poison},
    Effect{ResultKey_Poison_Per, ResultKey_DamageUp, true, ResultKey_Poison},
    Effect{ResultKey_Bleed, ResultKey_DamageUp, false, ResultKey_Bleed},
    Effect{ResultKey_Bleed_Per, ResultKey_DamageUp, true, ResultKey_Bleed},
    Effect{ResultKey_Burn, ResultKey_DamageUp, false, ResultKey_Burn},
    Effect{ResultKey_Burn_Per, ResultKey_DamageUp, true, ResultKey_Burn},
    Effect{ResultKey_ReduceMorale, ResultKey_ReduceMoraleUp, false, ResultKey_RegMorale},
    Effect{ResultKey_ReduceMorale_Per, ResultKey_ReduceMoraleUp, true, ResultKey_RegMorale},
    Effect{ResultKey_RegHP, ResultKey_RegHPUp, false, ResultKey_RegHP},
    Effect{ResultKey_RegHP_Per, ResultKey_RegHPUp, true, ResultKey_RegHP},
    Effect{ResultKey_RegMorale, ResultKey_RegMoraleUp, false, ResultKey_RegMorale},
    Effect{ResultKey_RegMorale_Per, ResultKey_RegMoraleUp, true, ResultKey_RegMorale},
    Effect{ResultKey_Shield, ResultKey_ShieldBaseUp, false, ResultKey_Shield},
    Effect{ResultKey_PhyShield, ResultKey_ShieldBaseUp, false, ResultKey_Shield},
    Effect{ResultKey_EnergyShield, ResultKey_ShieldBaseUp, false, ResultKey_Shield},
    Effect{ResultKey_PhyDamageReduce, ResultKey_DamageReduceUp, false, ResultKey_PhyDamageReduce},
    Effect{ResultKey_PhyDamageReduce_Per, ResultKey_DamageReduceUp, true, ResultKey_PhyDamageReduce},
    Effect{ResultKey_EnergyDamageReduce, ResultKey_DamageReduceUp, false, ResultKey_EnergyDamageReduce},
    Effect{ResultKey_EnergyDamageReduce_Per, ResultKey_DamageReduceUp, true, ResultKey_EnergyDamageReduce},
    Effect{ResultKey_PhyDamageRaise, ResultKey_DamageRaiseUp, false, ResultKey_PhyDamageRaise},
    Effect{ResultKey_PhyDamageRaise_Per, ResultKey_DamageRaiseUp, true, ResultKey_PhyDamageRaise},
    Effect{ResultKey_EnergyDamageRaise, ResultKey_DamageRaiseUp, false, ResultKey_EnergyDamageRaise},
    Effect{ResultKey_EnergyDamageRaise_Per, ResultKey_DamageRaiseUp, true, ResultKey_EnergyDamageRaise}};

// These two only mark that a cell hurts and how; the amount stands under firstHurt and its growth
// under hurtGrowth.
constexpr int hurts[] = {ResultKey_PhyDamage, ResultKey_EnergyDamage};
constexpr int firstHurt = ResultKey_DamageBase;
constexpr int hurtGrowth = ResultKey_DamageBaseUp;
constexpr int flatGrowth = ResultKey_PropUp;
constexpr int shareGrowth = ResultKey_PropPerUp;
// A cell with this key tells no amount; its value is the level.
constexpr int levelItself = ResultKey_SummonMonster;

std::optional<int> firstBetween(const PairList& effects, int first, int last)
{
    // Both ends belong to the range, and the lowest id wins, so a cell that raises several
    // properties tells one.
    for (int key = first; key <= last; ++key)
        if (effects.contains(key))
            return key;
    return std::nullopt;
}

std::optional<std::string> grown(const PairList& effects, int lv)
{
    for (const Effect& effect : effectKinds)
        if (effects.contains(effect.key)) {
            // A share of 0.2 that grows by 0.01 is 0.2 + 0.01 * 5 at level 6, told as 25%.
            const double value = effects.value(effect.key) + effects.value(effect.growth) * (lv - 1);
            return effect.isShare ? share(value) : number(value);
        }
    return std::nullopt;
}

std::optional<std::string> describe(const PairList& effects, int lv)
{
    // A flat property counts only with its growth key beside it; otherwise the search goes on. 50
    // with a growth of 5 is 50 + 5 * 3 = 65 at level 4.
    if (const auto flat = firstBetween(effects, firstFlat, lastFlat); flat && effects.contains(flatGrowth))
        return number(effects.value(*flat) + effects.value(flatGrowth) * (lv - 1));
    // Damage ends the search either way: without a base amount the cell tells nothing, even if it
    // has other effects.
    if (effects.contains(hurts[0]) || effects.contains(hurts[1]))
        return effects.contains(firstHurt) ? std::optional(number(effects.value(firstHurt) + effects.value(hurtGrowth) * (lv - 1))) : std::nullopt;
    if (const auto part = firstBetween(effects, firstShare, lastShare))
        return share(effects.value(*part) + effects.value(shareGrowth) * (lv - 1));
    if (const auto other = grown(effects, lv))
        return other;
    return effects.contains(levelItself) ? std::optional(std::to_string(lv)) : std::nullopt;
}

std::optional<std::pair<int, std::string>> gainOf(const PairList& effects)
{
    // Here it is not enough that the growth key is present: at 0 there is no gain, and the next
    // kind gets its turn.
    if (const auto flat = firstBetween(effects, firstFlat, lastFlat); flat && effects.value(flatGrowth) != 0)
        return std::pair{*flat, number(effects.value(flatGrowth))};
    // Shares are tried before damage here, but after it in describe. The gain is filed under the
    // share's id less 1000.
    if (const auto part = firstBetween(effects, firstShare, lastShare); part && effects.value(shareGrowth) != 0)
        return std::pair{*part - 1000, share(effects.value(shareGrowth))};
    for (const int hurt : hurts)
        if (effects.contains(hurt) && effects.value(hurtGrowth) != 0)
            return std::pair{hurt, number(effects.value(hurtGrowth))};
    // An effect without growth is passed over here, while grown stops at the first that is
    // present.
    for (const Effect& effect : effectKinds)
        if (effects.contains(effect.key) && effects.value(effect.growth) != 0)
            return std::pair{effect.result, effect.isShare ? share(effects.value(effect.growth)) : number(effects.value(effect.growth))};
    return std::nullopt;
}

const CustomCell* customCell(int id)
{
    const auto found = std::ranges::find(customCells, id, &CustomCell::id);
    return found == customCells.end() ? nullptr : &*found;
}

// Eight numbers of the table, from Data1; what is missing is 0.
double data(const HBattleCustomSkillCellRow* row, int place)
{
    return row ? row->Data.at(static_cast<std::size_t>(place - 1)).value_or(0) : 0;
}

int waves(const HBattleCustomSkillCellRow* row, int lv)
{
    const double levels = data(row, 5);
    // One more wave comes every Data5 levels: with 3 in Data4 and 2 in Data5, level 5 has 3 + 2 =
    // 5. At 0 the count does not grow, and the test keeps it from being a divisor.
    return static_cast<int>(data(row, 4)) + (levels > 0 ? static_cast<int>(std::floor((lv - 1) / levels)) : 0);
}

PairList effectsOf(int cell)
{
    PairList effects;
    if (const auto* const row = HBattleDataLT::shared().GetBattleNormalSkillItem(cell))
        for (const KeyValue& effect : row->CellResult)
            effects.set(effect.key, effect.value);
    return effects;
}

const std::vector<CellTarget>& cellsOf(int skill)
{
    // Callers get a reference, so the empty list must outlive the call.
    static const std::vector<CellTarget> none;
    const auto* const row = HBattleDataLT::shared().GetBattleSkillItem(skill);
    return row ? row->CellTargets : none;
}

} // namespace

namespace HBattleDataLogic {

Values getPveSkillDesValue(const std::vector<CellTarget>& cells, int level)
{
    // Level 0 shows the values of the first level; otherwise a growth would be taken away from the
    // base.
    const int lv = std::max(level, 1);
    Values values;
    for (const CellTarget& target : cells) {
        if (const CustomCell* const cell = customCell(target.cellID)) {
            const auto* const row = HBattleDataLT::shared().GetBattleCustomSkillItem(target.cellID);
            // Without a row this is 0 and still takes its place in the list.
            values.push_back(number(data(row, 1) + data(row, 2) * (lv - 1)));
            if (cell->kind == Kind::Waves)
                values.push_back(std::to_string(waves(row, lv)));
            if (cell->kind == Kind::Blurry && row)
                values.push_back(number(data(row, 5) + data(row, 6) * (lv - 1)));
        }
        // There is no else: a custom cell that has ordinary effects as well gives this value after
        // its own.
        if (auto value = describe(effectsOf(target.cellID), lv))
            values.push_back(*std::move(value));
    }
    return values;
}

Values valuesOf(int skill, int lv)
{
    return getPveSkillDesValue(cellsOf(skill), lv);
}

std::map<int, std::string> getCustomUpgradeSkillValue(const std::vector<CellTarget>& cells, int level)
{
    std::map<int, std::string> gains;
    for (const CellTarget& target : cells) {
        if (const CustomCell* const cell = customCell(target.cellID)) {
            const auto* const row = HBattleDataLT::shared().GetBattleCustomSkillItem(target.cellID);
            // Cells with the same result overwrite each other, so the last one is told and gains
            // are not added up.
            gains[cell->result] = number(data(row, 2));
            // Waves are told as the whole count at this level, not as what is added.
            if (cell->kind == Kind::Waves)
                gains[HeroPropertyText::CustomCellWaves] = std::to_string(waves(row, std::max(level, 1)));
            if (cell->kind == Kind::Blurry && row)
                gains[22050] = number(data(row, 6));
        }
        if (auto gain = gainOf(effectsOf(target.cellID)))
            gains[gain->first] = std::move(gain->second);
    }
    return gains;
}

std::map<int, std::string> gainsOf(int skill, int lv)
{
    return getCustomUpgradeSkillValue(cellsOf(skill), lv);
}

}
