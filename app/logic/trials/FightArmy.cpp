/*
 * Builds the list of fighters that a hero trial starts from. fightArmy puts the heroes in stage
 * order, turns each into a row through fighterOf, and appends the zone's monsters wave by wave.
 * fighterOf takes the levels from the hero's record and gets gear and skills from two helpers,
 * which both return flat lists of pairs. The order of the rows is part of the result, so a change
 * to the sorting or appending changes the battle.
 */
#include "app/logic/trials/FightArmy.h"

#include "app/config/hero/HeroLT.h"
#include "app/config/world/WorldMapLT.h"

#include <algorithm>
#include <tuple>

using namespace HBattleWholeDefine;

namespace {

// Properties that equipment may add, in the order in which they are told.
constexpr int firstWorn = 10010;
constexpr int lastWorn = 10034;

// What the worn pieces add to a fighter. A piece that nobody knows more about is a new one.
std::vector<double> wornProperties(const tutorial::HeroDetailPB& hero)
{
    std::vector<double> properties;
    // Goes by property and not by slot, so the order of the list doesn't hang on where a piece is
    // worn. Sums of 50 for 10010 and 7 for 10012 give {10010, 50, 10012, 7}.
    for (int property = firstWorn; property <= lastWorn; ++property) {
        double sum = 0;
        for (const auto& slot : hero.herodata().pveequipslot()) {
            const int piece = slot.object().objectid();
            if (!piece)
                continue;
            // Pieces of one kind share their objectid; only the privateid tells them apart.
            const auto record = std::ranges::find_if(hero.pveequipdata(), [&](const tutorial::EquipPB& worn) {
                return worn.equipid().objectid() == piece && worn.equipid().privateid() == slot.object().privateid();
            });
            const bool isKnown = record != hero.pveequipdata().end() && record->equiplayer() > 0;
            sum += HeroLT::GetPveEquipmentProValue(piece, property, isKnown ? record->equiplayer() : NewColor_White);
        }
        if (sum > 0)
            properties.insert(properties.end(), {double(property), sum});
    }
    return properties;
}

// Skills in the order of their slots.
std::vector<int> learnedSkills(const tutorial::HeroData& hero)
{
    std::vector<int> skills;
    const HBattleHeroRow* const row = HeroLT::GetPveHeroPropertyBase(hero.object().objectid());
    if (!row)
        return skills;
    // The row's order decides, not the order in which the skills were stored. Each skill is
    // followed by its level, and those at level 0 are left out.
    for (const int skill : row->SkillID)
        for (const auto& learned : hero.pveskilllist().skilldata())
            if (learned.key() == skill && learned.value() > 0)
                skills.insert(skills.end(), {skill, int(learned.value())});
    return skills;
}

}

FightMemberRow fighterOf(const tutorial::HeroDetailPB& hero, HArmyCate side)
{
    const tutorial::HeroData& data = hero.herodata();
    const tutorial::HeroPropertyPB& grown = data.baseproperty();
    return {.ArmyCate = side,
            .HeroID = data.object().objectid(),
            .HeroLv = grown.pvelv(),
            .StarLv = grown.pvestar(),
            .OrderLv = grown.pvelayer(),
            .ExtraProperty = wornProperties(hero),
            .UnlockSkill = learnedSkills(data)};
}

void sortForStage(std::vector<tutorial::HeroDetailPB>& heroes)
{
    // The id breaks ties of hate, the higher one first, so different heroes get the same order
    // however they came in.
    std::ranges::stable_sort(heroes, std::greater{}, [](const tutorial::HeroDetailPB& hero) {
        const int id = hero.herodata().object().objectid();
        return std::pair{HeroLT::GetPveHeroHateType(id), id};
    });
}

// Takes the heroes by value, so the sort leaves the caller's list alone.
std::vector<FightMemberRow> fightArmy(std::vector<tutorial::HeroDetailPB> heroes, int zone)
{
    sortForStage(heroes);
    std::vector<FightMemberRow> members;
    for (const auto& hero : heroes)
        members.push_back(fighterOf(hero));
    for (int wave = 1; wave <= 3; ++wave)
        for (const auto& monster : WorldMapLT::GetPVEZoneMonster(zone, wave))
            members.push_back({.ArmyCate = HArmyCate::HDefArmy,
                               .Times = wave,
                               .MonsterID = monster.monsterID,
                               .MonsterLv = monster.monsterLv,
                               .RoleType = monster.monsterType});
    return members;
}

const HBattleTables& battleTables()
{
    // Built on the first call. The initialisation of a local static is thread-safe, and later
    // calls share the same tables.
    static const HBattleTables tables{HBattleDataLT::shared(), HTroopDataLT::shared()};
    return tables;
}
