#include "app/logic/hero/SkillValues.h"

#include "app/config/PairList.h"
#include "app/config/battle/HBattleDataLT.h"
#include "app/constant/HeroPropertyID.h"
#include "app/constant/WholeDefineHero.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include <fmt/format.h>

namespace {

using Values = std::vector<std::string>;

constexpr int firstFlat = HeroProperty::P_Armor;
constexpr int lastFlat = HeroProperty::P_EnergyPenetration;
constexpr int firstShare = skillPropertyTbl::Armor_Per;
constexpr int lastShare = skillPropertyTbl::AttackSpeed_Per;

// Nobody counts hundredths of a blow, but morale comes in them.
std::string number(double value)
{
    constexpr double small = 10;
    return fmt::format("{:.14g}", std::abs(value) < small ? value : std::round(value * 10) / 10);
}

std::string share(double value)
{
    return fmt::format("{:.14g}%", value * 100);
}

// Cells with rules of their own: which result each level adds to.
enum class Kind { Waves, Blurry, Plain };
struct CustomCell {
    int id;
    Kind kind;
    int result;
};
constexpr std::array customCells{
    CustomCell{169000, Kind::Waves, 20000},
    CustomCell{169001, Kind::Plain, 22000},
    CustomCell{169002, Kind::Plain, 20001},
    CustomCell{169003, Kind::Plain, 22050},
    CustomCell{169004, Kind::Plain, 20000},
    CustomCell{169005, Kind::Plain, 20000},
    CustomCell{169007, Kind::Plain, 22000},
    CustomCell{169008, Kind::Plain, 20001},
    CustomCell{169009, Kind::Plain, 20000},
    CustomCell{169010, Kind::Plain, 20001},
    CustomCell{169011, Kind::Plain, 20001},
    CustomCell{169012, Kind::Plain, 20000},
    CustomCell{169013, Kind::Plain, 20001},
    CustomCell{169014, Kind::Plain, 20001},
    CustomCell{169015, Kind::Plain, 10011},
    CustomCell{169016, Kind::Plain, 20000},
    CustomCell{169017, Kind::Blurry, HeroPropertyText::CustomCellBlurry},
    CustomCell{169018, Kind::Plain, 10011},
    CustomCell{169019, Kind::Plain, 22000},
    CustomCell{169020, Kind::Plain, 22000}};

// An effect that grows with the level: where its value stands, what is added for each level, and under which name its growth
// is told. The first one that a cell has counts.
struct Effect {
    int key;
    int growth;
    bool isShare;
    int result;
};
constexpr std::array shields{Effect{33000, 33101, false, 33000}, Effect{33001, 33101, false, 33000}, Effect{33002, 33101, false, 33000}};
constexpr std::array special{
    Effect{22050, 22150, false, 22050}, Effect{22051, 22150, true, 22050}, Effect{21050, 21150, false, 22050}, Effect{21051, 21150, true, 22050},
    Effect{22000, 22100, false, 22000}, Effect{22001, 22100, true, 22000}, Effect{33020, 33120, false, 33020}, Effect{33021, 33120, true, 33020},
    Effect{33022, 33120, false, 33022}, Effect{33023, 33120, true, 33022}, Effect{21000, 21100, false, 21000}, Effect{21010, 21100, true, 21000},
    Effect{21001, 21100, false, 21001}, Effect{21011, 21100, true, 21001}, Effect{21002, 21100, false, 21002}, Effect{21012, 21100, true, 21002},
    Effect{33041, 0, true, 0},          Effect{33043, 0, true, 0}};
constexpr std::array growing{
    Effect{21000, 21100, false, 21000}, Effect{21010, 21100, true, 21000},  Effect{21001, 21100, false, 21001}, Effect{21011, 21100, true, 21001},
    Effect{21002, 21100, false, 21002}, Effect{21012, 21100, true, 21002},  Effect{21050, 21150, false, 22050}, Effect{21051, 21150, true, 22050},
    Effect{22000, 22100, false, 22000}, Effect{22001, 22100, true, 22000},  Effect{22050, 22150, false, 22050}, Effect{22051, 22150, true, 22050},
    Effect{33000, 33101, false, 33000}, Effect{33001, 33101, false, 33000}, Effect{33002, 33101, false, 33000}, Effect{33020, 33120, false, 33020},
    Effect{33021, 33120, true, 33020},  Effect{33022, 33120, false, 33022}, Effect{33023, 33120, true, 33022},  Effect{33040, 33140, false, 33040},
    Effect{33041, 33140, true, 33040},  Effect{33042, 33140, false, 33042}, Effect{33043, 33140, true, 33042}};

constexpr int hurts[] = {20000, 20001};
constexpr int firstHurt = 20100;
constexpr int hurtGrowth = 20101;
constexpr int flatGrowth = 10100;
constexpr int shareGrowth = 11100;
constexpr int levelItself = 35000;

std::optional<int> firstBetween(const PairList& effects, int first, int last)
{
    for (int key = first; key <= last; ++key)
        if (effects.contains(key))
            return key;
    return std::nullopt;
}

std::optional<std::string> grown(const PairList& effects, std::span<const Effect> kinds, int lv)
{
    for (const Effect& effect : kinds)
        if (effects.contains(effect.key)) {
            const double value = effects.value(effect.key) + effects.value(effect.growth) * (lv - 1);
            return effect.isShare ? share(value) : number(value);
        }
    return std::nullopt;
}

std::optional<std::string> describe(const PairList& effects, int lv)
{
    if (const auto flat = firstBetween(effects, firstFlat, lastFlat); flat && effects.contains(flatGrowth))
        return number(effects.value(*flat) + effects.value(flatGrowth) * (lv - 1));
    if (effects.contains(hurts[0]) || effects.contains(hurts[1]))
        return effects.contains(firstHurt) ? std::optional(number(effects.value(firstHurt) + effects.value(hurtGrowth) * (lv - 1))) : std::nullopt;
    if (const auto part = firstBetween(effects, firstShare, lastShare))
        return share(effects.value(*part) + effects.value(shareGrowth) * (lv - 1));
    if (const auto shield = grown(effects, shields, lv))
        return shield;
    if (const auto other = grown(effects, special, lv))
        return other;
    return effects.contains(levelItself) ? std::optional(std::to_string(lv)) : std::nullopt;
}

std::optional<std::pair<int, std::string>> gainOf(const PairList& effects)
{
    if (const auto flat = firstBetween(effects, firstFlat, lastFlat); flat && effects.value(flatGrowth) != 0)
        return std::pair{*flat, number(effects.value(flatGrowth))};
    if (const auto part = firstBetween(effects, firstShare, lastShare); part && effects.value(shareGrowth) != 0)
        return std::pair{*part - 1000, share(effects.value(shareGrowth))};
    for (const int hurt : hurts)
        if (effects.contains(hurt) && effects.value(hurtGrowth) != 0)
            return std::pair{hurt, number(effects.value(hurtGrowth))};
    for (const Effect& effect : growing)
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
    static const std::vector<CellTarget> none;
    const auto* const row = HBattleDataLT::shared().GetBattleSkillItem(skill);
    return row ? row->CellTargets : none;
}

} // namespace

namespace HBattleDataLogic {

Values getPveSkillDesValue(const std::vector<CellTarget>& cells, int level)
{
    const int lv = std::max(level, 1);
    Values values;
    for (const CellTarget& target : cells) {
        if (const CustomCell* const cell = customCell(target.cellID)) {
            const auto* const row = HBattleDataLT::shared().GetBattleCustomSkillItem(target.cellID);
            values.push_back(number(data(row, 1) + data(row, 2) * (lv - 1)));
            if (cell->kind == Kind::Waves)
                values.push_back(std::to_string(waves(row, lv)));
            if (cell->kind == Kind::Blurry && row)
                values.push_back(number(data(row, 5) + data(row, 6) * (lv - 1)));
        }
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
            gains[cell->result] = number(data(row, 2));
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
