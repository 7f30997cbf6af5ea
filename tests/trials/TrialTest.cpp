/*
 * Checks the balance of the hero and troop trials by fighting them with made-up armies. For the
 * hero trials, typicalHero() builds a plausible hero for a level, drawnTeam() picks who comes, and
 * play() fights a zone several times and sums up wins and stars. The troop trials mirror the
 * zone's own army on both sides and change only the attackers' number. Battles and draws are
 * seeded from the zone or the fight's number, so the results repeat.
 */
#include <doctest/doctest.h>

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/world/WorldMapLT.h"

#include <algorithm>
#include <random>

using namespace HBattleWholeDefine;

namespace {

// Built once, at the first call, and kept until the program ends. The two data sets stand first
// because the tables are made from them.
const HBattleTables& tables()
{
    static const HBattleDataLT heroes;
    static const HTroopDataLT troops;
    static const HBattleTables built{heroes, troops};
    return built;
}

// A hero whose owner keeps up: a step behind what the level allows in grade and equipment.
FightMemberRow typicalHero(int id, int level, int pieces)
{
    FightMemberRow hero{.HeroID = id, .HeroLv = level};
    // 310 is the lowest grade, so a level with nothing lower still gets it.
    hero.OrderLv = std::max(310, HeroLT::GetPveHeroOrderByMinLv(level - 2));
    hero.StarLv = level < 12 ? 1 : level < 32 ? 2 : level < 58 ? 3 : level < 80 ? 4 : 5;
    // Makes the list exist even before a skill is added to it.
    hero.UnlockSkill.emplace();
    const HBattleHeroRow& row = *HeroLT::GetPveHeroPropertyBase(id);
    // The later two skills lag behind the hero. At level 30 the third slot, if its grade is
    // reached, has level 10, and the fourth would have 30 - 40 and is held at 1.
    constexpr int opens[] = {310, 311, 314, 318}, behind[] = {0, 0, 20, 40};
    for (std::size_t slot = 0; slot < 4; ++slot)
        if (hero.OrderLv >= opens[slot])
            hero.UnlockSkill->insert(hero.UnlockSkill->end(), {row.SkillID[slot], std::max(1, level - behind[slot])});
    // The pieces are one grade below the hero, but never below 310. Each property goes in as two
    // numbers, first its key, then its value. Every slot asked for must have a piece, as the id is
    // read without a check.
    for (int slot = 1; slot <= pieces; ++slot)
        for (const PairList& group : HeroLT::GetPveEquipmentProperty(*HeroLT::GetHeroOriEquipId(id, slot), std::max(310, hero.OrderLv - 1)))
            for (const Pair& property : group)
                hero.ExtraProperty.insert(hero.ExtraProperty.end(), {static_cast<double>(property.key), property.value});
    return hero;
}

constexpr int firstZone = 340000, zonesOfChapter = 18, chapters = 13;

// Five of all heroes, whoever they are: nobody has to have the right ones.
std::vector<int> drawnTeam(std::mt19937& luck)
{
    std::vector<int> heroes;
    for (const HBattleHeroRow& row : HBattleDataLT::shared().heroes())
        heroes.push_back(row.HeroID);
    // Shuffling the whole list and keeping its front gives five different heroes.
    std::ranges::shuffle(heroes, luck);
    heroes.resize(5);
    return heroes;
}

// The level of the first monster in the third wave stands for the zone. The zone is counted from 0
// here, and firstZone is added for the tables.
int levelOf(int zone)
{
    return WorldMapLT::GetPVEZoneMonster(firstZone + zone, 3).front().monsterLv;
}

struct Outcome {
    int wins = 0;
    int stars = 0;
};

constexpr int fights = 4;

// Fights a zone a few times.
Outcome play(HBaseBattle& battle, int zone, int level)
{
    Outcome outcome;
    // Seeded by the zone alone, so both calls for one zone draw the same teams, and only the
    // heroes' level differs between them.
    std::mt19937 luck{unsigned(zone)};
    for (int seed = 1; seed <= fights; ++seed) {
        std::vector<FightMemberRow> members;
        for (const int hero : drawnTeam(luck))
            members.push_back(typicalHero(hero, std::clamp(level, 1, 95), 6));
        // All three waves go into one list, and Times tells in which of them a monster comes.
        for (int wave = 1; wave <= 3; ++wave)
            for (const auto& monster : WorldMapLT::GetPVEZoneMonster(firstZone + zone, wave))
                members.push_back({.ArmyCate = HArmyCate::HDefArmy,
                                   .Times = wave,
                                   .MonsterID = monster.monsterID,
                                   .MonsterLv = monster.monsterLv,
                                   .RoleType = monster.monsterType});
        battle.AutoBattle(members, seed);
        outcome.wins += battle.GetWinArmy() == HArmyCate::HAtkArmy;
        outcome.stars += battle.GetStarNum();
    }
    return outcome;
}

} // namespace

TEST_CASE("any five heroes who keep up win the hero trials from the second chapter on, ten levels behind they don't")
{
    HBaseBattlePVE battle{tables()};
    battle.NeedRecord(false);
    // Starts at 1, as the first chapter isn't held to this.
    for (int chapter = 1; chapter < chapters; ++chapter) {
        CAPTURE(chapter);
        int wins = 0, stars = 0, winsOfLate = 0;
        for (int zone = chapter * zonesOfChapter; zone < (chapter + 1) * zonesOfChapter; ++zone) {
            const Outcome onLevel = play(battle, zone, levelOf(zone));
            wins += onLevel.wins;
            stars += onLevel.stars;
            winsOfLate += play(battle, zone, levelOf(zone) - 10).wins;
        }
        // A chapter has 4 * 18 = 72 fights. On level at least 58 must be won, with more than 108
        // stars in all; ten levels behind it may be 43 at most.
        CHECK(wins > 0.8 * fights * zonesOfChapter);
        CHECK(stars > 1.5 * fights * zonesOfChapter);
        CHECK(winsOfLate < 0.6 * fights * zonesOfChapter);
    }
}

TEST_CASE("in the troop trials a third more soldiers win, a third less lose")
{
    HTroopBattlePVE battle{tables()};
    battle.NeedRecord(false);
    for (int zone = 300000; zone < 300140; ++zone) {
        CAPTURE(zone);
        for (const double share : {0.7, 1.3}) {
            std::vector<FightMemberRow> members;
            for (const Result& kind : WorldMapLT::GetChapterInfoByZoneID(zone)->TroopList)
                for (const auto side : {HArmyCate::HAtkArmy, HArmyCate::HDefArmy}) {
                    // In these lists rate is the number of soldiers, not a chance. The fraction is
                    // cut off: of 25 defenders the attackers get 17 or 32.
                    const double count = kind.rate * (side == HArmyCate::HAtkArmy ? share : 1);
                    members.push_back({.ArmyCate = side, .OrderLv = 310, .TroopID = kind.key, .Count = static_cast<int>(count)});
                }
            battle.AutoBattle(members, zone);
            // Both shares in one check: the attacker must win with 1.3 and must not with 0.7.
            CHECK((battle.GetWinArmy() == HArmyCate::HAtkArmy) == (share > 1));
        }
    }
}
