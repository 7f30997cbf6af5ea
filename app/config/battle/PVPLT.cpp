/*
 * Answers what the screens need to show of fighters and skills. Fighter and skill data come from
 * the shared battle tables, while names of effects come from art tables of its own, each read on
 * first use and then kept. Ids without a row give null, nothing, 0 or an empty list, so callers
 * need no check beforehand.
 */
#include "app/config/battle/PVPLT.h"

#include <algorithm>

namespace {

// Heroes come before monsters, so a hero wins if both tables have the id. Summoned creatures
// aren't searched here.
const FighterRow* findFighter(int id)
{
    const HBattleDataLT& data = HBattleDataLT::shared();
    if (const HBattleHeroRow* hero = data.GetBattleHero(id))
        return hero;
    return data.GetBattleMonster(id);
}

const Table<SkillArtRow>& skillArt()
{
    static const Table<SkillArtRow> table{"L_Skill_To_Art_PVP", &SkillArtRow::SkillID};
    return table;
}

const Table<NormalSkillArtRow>& normalArt()
{
    static const Table<NormalSkillArtRow> table{"L_Skill_Normal", &NormalSkillArtRow::ModelID};
    return table;
}

}  // namespace

// Only actionName keeps an empty cell apart from 0; the other optional numbers become 0, which for
// SummonID means that nothing is summoned.
SkillArtRow SkillArtRow::read(const TableRow& row)
{
    return {
        .SkillID = row.integer("SkillID"),
        .FirstName = row.textOrNone("FirstName"),
        .SecondName = row.textOrNone("SecondName"),
        .actionName = row.integerOrNone("actionName"),
        .PlayMulti = row.integerOrNone("PlayMulti").value_or(0),
        .attackEdPu = row.textOrNone("attackEdPu"),
        .BuffName = row.textOrNone("BuffName"),
        .BuffType = row.integerOrNone("BuffType").value_or(0),
        .SummonID = row.integerOrNone("SummonID").value_or(0),
    };
}

NormalSkillArtRow NormalSkillArtRow::read(const TableRow& row)
{
    return {
        .ModelID = row.integer("ModelID"),
        .FirstName = row.textOrNone("FirstName"),
        .SecondName = row.textOrNone("SecondName"),
        .actionName = row.integerOrNone("actionName"),
        .PlayMulti = row.integerOrNone("PlayMulti").value_or(0),
    };
}

int PVPLT::getRange(int id)
{
    const FighterRow* fighter = findFighter(id);
    if (!fighter)
        fighter = HBattleDataLT::shared().GetBattleSummon(id);
    // Range is the last of propertyColumns, hence back(); a property added behind it would break
    // this. The fraction is cut off, and a fighter without a Range also gives 0, as values start
    // at zero.
    return fighter ? static_cast<int>(fighter->property.value.back()) : 0;
}

const HBattleSkillRow* PVPLT::GetBattleSkillItem(int skillID)
{
    return HBattleDataLT::shared().GetBattleSkillItem(skillID);
}

const HBattleSkillCellRow* PVPLT::GetBattleNormalSkillItem(int cellID)
{
    return HBattleDataLT::shared().GetBattleNormalSkillItem(cellID);
}

const HBattleCustomSkillCellRow* PVPLT::GetBattleCustomSkillItem(int cellID)
{
    return HBattleDataLT::shared().GetBattleCustomSkillItem(cellID);
}

const SkillArtRow* PVPLT::getSkillConfig(int skillID)
{
    return skillArt().find(skillID);
}

std::optional<std::tuple<std::string, std::string, int>> PVPLT::getSkillConfigBySkillID(int skillID, int part)
{
    const SkillArtRow* art = getSkillConfig(skillID);
    if (!art)
        return {};
    // In a skill of two parts, the first is played once and only the second follows PlayMulti.
    // With PlayMulti 1 and a SecondName, part 1 gives 0 and part 2 gives 1; without a SecondName,
    // part 1 gives 1 too.
    const bool isPrelude = part == 1 && !art->SecondName.empty();
    return std::tuple{art->FirstName, art->SecondName, isPrelude ? 0 : art->PlayMulti};
}

std::optional<std::pair<std::string, int>> PVPLT::GetBuffNameBySkillID(int skillID)
{
    const SkillArtRow* art = getSkillConfig(skillID);
    if (!art || art->BuffName.empty())
        return {};
    return std::pair{art->BuffName, art->BuffType};
}

bool PVPLT::GetLastedSkillName(std::string_view name)
{
    // The names are collected by the first call and kept for later ones; the search compares whole
    // names, case included.
    static const std::vector<std::string> lasted = [] {
        std::vector<std::string> names;
        readTable("L_Skill_Lasted", [&](const TableRow& row) { names.push_back(row.text("SkillName")); });
        return names;
    }();
    return std::find(lasted.begin(), lasted.end(), name) != lasted.end();
}

std::vector<int> PVPLT::GetSkillListByModelID(int modelID)
{
    // Summoned creatures first, then monsters, then heroes: the order decides whose skills are
    // given if an id stands in several tables.
    const FighterRow* fighter = HBattleDataLT::shared().GetBattleSummon(modelID);
    if (!fighter)
        fighter = HBattleDataLT::shared().GetBattleMonster(modelID);
    if (!fighter)
        fighter = HBattleDataLT::shared().GetBattleHero(modelID);
    if (!fighter)
        return {};
    // A known model gives five entries with the normal attack in front, so slot n stands at index
    // n, even behind empty slots.
    std::vector<int> skills{fighter->NormalSkillID};
    skills.insert(skills.end(), fighter->SkillID.begin(), fighter->SkillID.end());
    return skills;
}

// Goes through the skills in slot order, normal attack included. A creature that two skills summon
// is listed twice.
std::vector<int> PVPLT::GetSummonIDByID(int modelID)
{
    std::vector<int> summoned;
    for (const int skill : GetSkillListByModelID(modelID))
        if (const SkillArtRow* art = getSkillConfig(skill); art && art->SummonID)
            summoned.push_back(art->SummonID);
    return summoned;
}

std::optional<std::pair<std::string, int>> PVPLT::GetMonsterNormalSkillByModelID(int modelID)
{
    const NormalSkillArtRow* art = normalArt().find(modelID);
    if (!art)
        return {};
    return std::pair{art->FirstName, art->PlayMulti};
}
