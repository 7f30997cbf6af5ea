/*
 * Turns table rows into the typed records of the battle rules. Small helpers split cell texts and
 * parse numbers, and the read methods combine them; fighters of every kind share one reader for
 * their common columns. Optional columns fall back to defaults, while malformed pairs, level
 * ranges and troop lists are refused with an example of the right form. Cycles and cell targets
 * are read leniently instead.
 */
#include "app/config/battle/HBattleRows.h"

#include <algorithm>
#include <charconv>

namespace {

// The pieces are views into the text, so its owner must outlive them. Empty pieces are kept:
// "a,,b" gives three, and an empty text gives one empty piece, which callers have to allow for.
std::vector<std::string_view> split(std::string_view text, char separator)
{
    std::vector<std::string_view> pieces;
    for (std::size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
        pieces.push_back(text.substr(0, end));
    pieces.push_back(text);
    return pieces;
}

// The whole piece must be a number: "12" and "-1.5" pass, while "12a", " 12" and "+5" give
// nothing, as from_chars takes neither leading blanks nor a plus sign.
std::optional<double> number(std::string_view text)
{
    double value;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || result.ec != std::errc{} || result.ptr != text.data() + text.size())
        return {};
    return value;
}

// Asks for the column first, so that one default covers both a table without the column and an
// empty cell.
double numberOr(const TableRow& row, std::string_view column, double otherwise = 0)
{
    return row.has(column) ? row.numberOrNone(column).value_or(otherwise) : otherwise;
}

int integerOr(const TableRow& row, std::string_view column, int otherwise = 0)
{
    return row.has(column) ? row.integerOrNone(column).value_or(otherwise) : otherwise;
}

// A piece that is no number is left out of its group.
SkillCycles cycles(const TableRow& row, std::string_view column)
{
    SkillCycles groups;
    const std::string text = row.has(column) ? row.textOrNone(column) : "";
    if (text.empty())
        return groups;
    for (const auto group : split(text, ',')) {
        // Added before its pieces are read, so a group without any number still takes its place.
        // Groups are found by their index, and dropping one would shift those behind it.
        // "0,0=0=2,0=3=2" gives {0}, {0, 0, 2} and {0, 3, 2}.
        auto& slots = groups.emplace_back();
        for (const auto piece : split(group, '='))
            if (const auto slot = number(piece))
                slots.push_back(static_cast<int>(*slot));
    }
    return groups;
}

// Unlike a price, an effect may name a key twice, and the order of its keys matters.
std::vector<KeyValue> keyValues(const TableRow& row, std::string_view column)
{
    std::vector<KeyValue> list;
    // Held in a local, since the pieces below point into it.
    const std::string text = row.textOrNone(column);
    for (const auto piece : split(text, ' ')) {
        // Two blanks in a row, or an empty cell, give an empty piece; it is no error.
        if (piece.empty())
            continue;
        // Splits at the first colon only, so a triple like 180000:1:0 leaves "1:0" as the value,
        // which is no number, and is refused. The push below reads both optionals, so it relies on
        // refuse not returning.
        const auto colon = piece.find(':');
        const auto key = number(piece.substr(0, colon));
        const auto value = colon == std::string_view::npos ? std::nullopt : number(piece.substr(colon + 1));
        if (!key || !value)
            row.refuse(column, "must hold pairs like 20000:1");
        list.push_back({static_cast<int>(*key), *value});
    }
    return list;
}

// Reads the columns from first to last, both included, with the ending added to each name, as in
// MaxHPUp. A property without a value keeps its bit in present clear, which tells it from a
// written 0.
FightProperties properties(const TableRow& row, std::string_view ending = "", std::size_t first = 0, std::size_t last = propertyColumns.size() - 1)
{
    FightProperties found;
    for (std::size_t i = first; i <= last; ++i) {
        const std::string column = std::string(propertyColumns[i]).append(ending);
        if (!row.has(column))
            continue;
        if (const auto value = row.numberOrNone(column))
            found.set(i, *value);
    }
    return found;
}

void readFighter(const TableRow& row, FighterRow& fighter)
{
    fighter.CareerType = integerOr(row, "CareerType");
    fighter.AtkType = integerOr(row, "AtkType");
    // The default is -1 because 0 is a real PropType.
    fighter.PropType = integerOr(row, "PropType", -1);
    fighter.PosType = integerOr(row, "PosType");
    fighter.Hate = numberOr(row, "Hate");
    fighter.Sex = integerOr(row, "Sex");
    fighter.property = properties(row);
    // The one column here without a default: every fighter needs a normal attack.
    fighter.NormalSkillID = row.integer("NormalSkillID");
    for (std::size_t i = 0; i < fighter.SkillID.size(); ++i)
        fighter.SkillID[i] = integerOr(row, "SkillID" + std::to_string(i + 1));
    fighter.InitCycle = cycles(row, "InitCycle");
    fighter.CombatCycle = cycles(row, "CombatCycle");
}

}

HBattleHeroRow HBattleHeroRow::read(const TableRow& row)
{
    HBattleHeroRow hero;
    readFighter(row, hero);
    hero.HeroID = row.integer("HeroID");
    hero.TroopSkillID1 = integerOr(row, "TroopSkillID1");
    return hero;
}

HBattleHeroStarRow HBattleHeroStarRow::read(const TableRow& row)
{
    return {
        .HeroID = row.integer("HeroID"),
        .StarLv = row.integer("StarLv"),
        .ArmorUp = numberOr(row, "ArmorUp"),
        .FireUp = numberOr(row, "FireUp"),
        .TechUp = numberOr(row, "TechUp"),
        .Potential = integerOr(row, "Potential"),
    };
}

HBattleHeroOrderRow HBattleHeroOrderRow::read(const TableRow& row)
{
    // A grade raises what stands between MaxHP and AttackSpeed, never the primary properties or the penetrations.
    constexpr std::size_t maxHP = 3;
    constexpr std::size_t attackSpeed = 25;
    // Ties the two positions to their names, so that a change in the order of propertyColumns
    // stops the build instead of shifting the range read below.
    static_assert(propertyColumns[maxHP] == "MaxHP" && propertyColumns[attackSpeed] == "AttackSpeed");
    return {
        .HeroID = row.integer("HeroID"),
        .OrderLv = row.integer("OrderLv"),
        .up = properties(row, "Up", maxHP, attackSpeed),
    };
}

HBattleMonsterRow HBattleMonsterRow::read(const TableRow& row)
{
    HBattleMonsterRow monster;
    readFighter(row, monster);
    monster.MonsterID = row.integer("MonsterID");
    monster.up = properties(row, "Up");
    return monster;
}

HBattleSummonRow HBattleSummonRow::read(const TableRow& row)
{
    HBattleSummonRow summon;
    readFighter(row, summon);
    summon.SummonID = row.integer("SummonID");
    summon.up = properties(row, "Up");
    return summon;
}

CellTarget CellTarget::parse(std::string_view text)
{
    const auto parts = split(text, '=');
    // Guards the index, so a short text is fine: "160002=0" gives cell 160002 and zeros for the
    // rest. Parts after the fourth are ignored.
    const auto part = [&](std::size_t i) { return i < parts.size() ? static_cast<int>(number(parts[i]).value_or(0)) : 0; };
    return {.cellID = part(0), .object = part(1), .target = part(2), .extra = part(3)};
}

HBattleSkillRow HBattleSkillRow::read(const TableRow& row)
{
    HBattleSkillRow skill{
        .SkillID = row.integer("SkillID"),
        .CastTime = row.number("CastTime"),
        .FireCond = keyValues(row, "FireCond"),
    };
    // The range is written like a pair, so the pair reader serves: "1:100" becomes key 1 and value
    // 100. An empty cell or a second pair is refused.
    const auto levels = keyValues(row, "SkillLv");
    if (levels.size() != 1)
        row.refuse("SkillLv", "must hold the lowest and the highest level like 1:100");
    skill.SkillLv = {levels[0].key, static_cast<int>(levels[0].value)};
    // Without the check for an empty text, split would give one empty piece and the skill would
    // get a target made of zeros.
    if (const std::string text = row.textOrNone("CellTarget"); !text.empty())
        for (const auto piece : split(text, ','))
            skill.CellTargets.push_back(CellTarget::parse(piece));
    return skill;
}

HBattleSkillCellRow HBattleSkillCellRow::read(const TableRow& row)
{
    return {
        .CellID = row.integer("CellID"),
        .CellCate = row.integer("CellCate"),
        .TriggerRate = row.number("TriggerRate"),
        .Duration = row.number("Duration"),
        .CellResult = keyValues(row, "CellResult"),
    };
}

HBattleCustomSkillCellRow HBattleCustomSkillCellRow::read(const TableRow& row)
{
    HBattleCustomSkillCellRow cell{.CellID = row.integer("CellID")};
    // An empty cell stays without a value, so whoever reads Data can tell it from 0.
    for (std::size_t i = 0; i < cell.Data.size(); ++i) {
        const std::string column = "Data" + std::to_string(i + 1);
        if (row.has(column))
            cell.Data[i] = row.numberOrNone(column);
    }
    return cell;
}

HBattleTroopRow HBattleTroopRow::read(const TableRow& row)
{
    HBattleTroopRow troop;
    readFighter(row, troop);
    troop.TroopID = row.integer("TroopID");
    troop.Level = row.integer("Level");
    troop.Power = numberOr(row, "Power");
    return troop;
}

HBattleTroopStarRow HBattleTroopStarRow::read(const TableRow& row)
{
    return {
        .TroopsID = row.integer("TroopsID"),
        .StarLv = row.integer("StarLv"),
        .ArmorUp = numberOr(row, "ArmorUp"),
        .FireUp = numberOr(row, "FireUp"),
        .TechUp = numberOr(row, "TechUp"),
    };
}

HBattleZoneRow HBattleZoneRow::read(const TableRow& row)
{
    HBattleZoneRow zone{.ZoneID = row.integer("ZoneID"), .ChapterID = row.integer("ChapterID"), .Type = integerOr(row, "Type")};
    const std::string text = row.textOrNone("TroopList");
    for (const auto piece : split(text, ' ')) {
        if (piece.empty())
            continue;
        std::vector<int> numbers;
        // A part that is no number becomes -1, which the check below looks for; a written -1 is
        // therefore refused as well. Other negative numbers pass.
        for (const auto part : split(piece, ':'))
            numbers.push_back(static_cast<int>(number(part).value_or(-1)));
        if (numbers.size() != 5 || std::count(numbers.begin(), numbers.end(), -1))
            row.refuse("TroopList", "must hold troops like 80000:10004:1:310:25");
        // The order of the parts is that of the members of Troop: 80000:10004:1:310:25 is troop
        // 80000 under hero 10004, StarLv 1, OrderLv 310, Count 25.
        zone.TroopList.push_back({numbers[0], numbers[1], numbers[2], numbers[3], numbers[4]});
    }
    return zone;
}
