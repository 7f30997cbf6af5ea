/*
 * Makes up battles and plays them. Two of the ways to make one start from a number and draw every
 * choice from a Dice, the third reads its choices from raw bytes through Bytes. The result is a
 * type, a seed, the members and perhaps some casts, which run() hands to the battle. Every draw
 * moves the one state of the Dice on, so a draw that is added, dropped or moved changes everything
 * after it in the battle of the same number.
 */
#include "app/battleModule/battleDirector/RandomBattle.h"

#include <algorithm>
#include <limits>

using namespace HBattleWholeDefine;

namespace {

// Not the battles' own generator: what makes a battle should have nothing to do with what happens in it.
class Dice {
public:
    explicit Dice(std::uint64_t number) : state_(number * 0x9e3779b97f4a7c15u + 1) {}

    std::uint64_t next()
    {
        // The state only ever grows by this odd constant, so it passes through all 64-bit values
        // before one returns. The mixing below works on a copy and leaves the state alone.
        state_ += 0x9e3779b97f4a7c15u;
        std::uint64_t mixed = (state_ ^ (state_ >> 30)) * 0xbf58476d1ce4e5b9u;
        mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111ebu;
        return mixed ^ (mixed >> 31);
    }
    // Both ends can come out: between(1, 6) adds 1 to a remainder of 0 to 5. The last must not be
    // smaller than the first, as first - 1 would already make the divisor zero.
    int between(int first, int last) { return first + static_cast<int>(next() % static_cast<std::uint64_t>(last - first + 1)); }
    // Draws once whatever the percentage is, so chance(0) and chance(100) move the state on too.
    bool chance(int percent) { return between(1, 100) <= percent; }
    // The list must have an entry, because an empty one would ask for between(0, -1) and divide by
    // zero. The result refers into the list and lives no longer than it does.
    template <class List>
    const auto& pick(const List& list)
    {
        return list[static_cast<std::size_t>(between(0, static_cast<int>(list.size()) - 1))];
    }

private:
    std::uint64_t state_;
};

FightMemberRow hero(const HBattleTables& tables, Dice& dice, int level, int grade, int star)
{
    const HBattleHeroRow& row = dice.pick(tables.heroData().heroes());
    FightMemberRow member{.HeroID = row.HeroID, .HeroLv = level, .StarLv = star, .OrderLv = grade};
    // The second skill comes with the green grade, the third with the blue one, the fourth with the purple one.
    const int unlocked = 1 + (grade >= NewColor_Green) + (grade >= NewColor_Blue) + (grade >= NewColor_Purple);
    member.UnlockSkill.emplace();
    for (int i = 0; i < unlocked; ++i) {
        member.UnlockSkill->push_back(row.SkillID[static_cast<std::size_t>(i)]);
        // UnlockSkill is a flat list of skill and level in turn. The first two skills may reach
        // 100, the third 80 and the fourth 60, so a purple hero of level 90 gets 90, 90, 80 and
        // 60.
        member.UnlockSkill->push_back(std::min(level, i < 2 ? 100 : 100 - 20 * (i - 1)));
    }
    return member;
}

FightMemberRow monster(const HBattleTables& tables, Dice& dice)
{
    const HBattleMonsterRow& row = dice.pick(tables.heroData().monsters());
    FightMemberRow member{.MonsterID = row.MonsterID};
    member.MonsterLv = dice.between(1, 60);
    member.RoleType = dice.chance(10);
    return member;
}

FightMemberRow troop(const HBattleTables& tables, Dice& dice)
{
    const HBattleTroopRow& row = dice.pick(tables.troopData().troops());
    FightMemberRow member{.TroopID = row.TroopID};
    if (dice.chance(50))
        member.HeroID = dice.pick(tables.heroData().heroes()).HeroID;
    member.OrderLv = row.Level;
    member.StarLv = dice.between(0, 5);
    member.Count = dice.between(1, 3000);
    // Three troops in ten keep UnlockSkill unset. That differs from a list that is set but empty,
    // which comes out when every skill below fails its chance.
    if (dice.chance(70)) {
        member.UnlockSkill.emplace();
        // A zero in the row is an empty slot: it is skipped before the chance is asked and costs
        // no draw.
        for (const int skill : row.SkillID)
            if (skill && dice.chance(70))
                member.UnlockSkill->insert(member.UnlockSkill->end(), {skill, 1});
    }
    return member;
}

}

RandomBattle RandomBattle::fiveHeroes(const HBattleTables& tables, std::uint64_t number)
{
    Dice dice{number};
    RandomBattle battle;
    // The shift leaves 31 bits, so the seed is never negative.
    battle.seed = static_cast<std::int64_t>(dice.next() >> 33);
    const int level = dice.between(20, 60);
    const int grade = dice.between(NewColor_Green, NewColor_Purple);
    const int star = dice.between(1, 5);
    for (int i = 0; i < 2 * HBATTLE_MAX_ARMY_MEMBER; ++i) {
        battle.members.push_back(hero(tables, dice, level, grade, star));
        battle.members.back().ArmyCate = i < HBATTLE_MAX_ARMY_MEMBER ? HArmyCate::HAtkArmy : HArmyCate::HDefArmy;
    }
    return battle;
}

RandomBattle RandomBattle::any(const HBattleTables& tables, std::uint64_t number)
{
    constexpr BattleType types[] = {BattleType_HeroArena, BattleType_HeroCopy, BattleType_TroopCity, BattleType_TroopField, BattleType_TroopCopy};
    Dice dice{number};
    RandomBattle battle;
    // The vector lives until the end of this statement, long enough for the picked type to be
    // copied out of it.
    battle.type = dice.pick(std::vector<BattleType>{std::begin(types), std::end(types)});
    battle.seed = static_cast<std::int64_t>(dice.next() >> 32);
    // The order of the enum decides here: types below BattleType_HeroCopy get troops, the others
    // heroes or monsters.
    const bool isTroops = battle.type < BattleType_HeroCopy;
    const int waves = battle.type == BattleType_HeroCopy || battle.type == BattleType_TroopCopy ? dice.between(1, 3) : 1;
    for (const auto side : {HArmyCate::HAtkArmy, HArmyCate::HDefArmy}) {
        // Further waves are for the defenders alone; the attackers come once.
        for (int wave = 1; wave <= (side == HArmyCate::HAtkArmy ? 1 : waves); ++wave) {
            const int count = dice.between(1, HBATTLE_MAX_ARMY_MEMBER + 1);
            for (int i = 0; i < count; ++i) {
                const bool isMonster = battle.type == BattleType_HeroCopy && side == HArmyCate::HDefArmy;
                // These three are drawn for troops and monsters too, which don't use them. They
                // stand in statements of their own because the order in which arguments are worked
                // out is not fixed.
                const int level = dice.between(1, 100);
                const int grade = dice.between(NewColor_White, NewColor_Orange);
                const int star = dice.between(1, 5);
                battle.members.push_back(isTroops ? troop(tables, dice) : isMonster ? monster(tables, dice) : hero(tables, dice, level, grade, star));
                FightMemberRow& member = battle.members.back();
                member.ArmyCate = side;
                member.Times = wave;
                while (dice.chance(30)) {
                    const int cate = dice.between(P_MaxHP, P_Range) + (dice.chance(40) ? 1000 : 0);
                    const bool isSpeed = cate % 1000 == P_AttackSpeed % 1000;  // who has none left would only stand about
                    const double amount = dice.between(isSpeed ? 0 : -20, 100);
                    // Category and amount follow each other in one flat list. A category raised by
                    // 1000 takes its amount in hundredths, so a draw of 25 is stored as 0.25,
                    // while a plain one keeps 25.
                    member.ExtraProperty.insert(member.ExtraProperty.end(), {static_cast<double>(cate), cate > P_Range ? amount / 100 : amount});
                }
            }
        }
    }
    // The other half of the battles have no casts, which sends run() to AutoBattle.
    if (dice.chance(50))
        for (int i = dice.between(1, 60); i > 0; --i) {
            CheckRecord cast{.cate = HA_SkillCasting};
            // The uid may be one higher than the number of members.
            cast.uid = dice.between(1, static_cast<int>(battle.members.size()) + 1);
            cast.times = dice.between(1, waves);
            cast.step = dice.between(1, 1500);
            battle.casts.push_back(cast);
        }
    return battle;
}

namespace {

// Hands out the input piece by piece. Past the end each byte reads as 0, so a short input still
// gives a complete battle and no reader has to report a failure.
class Bytes {
public:
    explicit Bytes(std::span<const std::uint8_t> bytes) : rest_(bytes) {}

    bool empty() const { return rest_.empty(); }
    int byte()
    {
        if (rest_.empty())
            return 0;
        const int first = rest_.front();
        rest_ = rest_.subspan(1);
        return first;
    }
    // Mostly small, now and then anything.
    int number()
    {
        const int first = byte();
        if (first < 200)
            return first;
        if (first < 220)
            return NewColor_White + first - 200;
        // From 220 on, four more bytes make the number, highest first: 0, 0, 1, 44 give 300, and
        // four times 255 gives -1. It is gathered unsigned so that the shifts can't overflow.
        std::uint32_t whole = 0;
        for (int i = 0; i < 4; ++i)
            whole = whole << 8 | static_cast<std::uint32_t>(byte());
        return static_cast<int>(whole);
    }
    double amount()
    {
        const int first = byte();
        // Steps of a tenth from -5 to 19.9: byte 50 is 0 and byte 75 is 2.5. The six bytes from
        // 250 on match the six odd values exactly.
        if (first < 250)
            return (first - 50) / 10.0;
        constexpr double odd[] = {1e308, -1e308, std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN(), 1e12, -1e-300};
        return odd[first - 250];
    }
    template <class List, class Id>
    int id(const List& list, Id id)
    {
        const int first = byte();
        // The remainder turns nearly any byte into a row that exists. Bytes from 250 on, or an
        // empty list, take a free number instead, which reads further bytes.
        return first < 250 && !list.empty() ? list[static_cast<std::size_t>(first) % list.size()].*id : number();
    }

private:
    std::span<const std::uint8_t> rest_;
};

}

RandomBattle RandomBattle::fromBytes(const HBattleTables& tables, std::span<const std::uint8_t> input)
{
    constexpr BattleType types[] = {
        BattleType_HeroArena, BattleType_HeroCopy, BattleType_TroopCity, BattleType_TroopField, BattleType_TroopCopy, BattleType_Unknown};
    Bytes bytes{input};
    RandomBattle battle;
    battle.type = types[static_cast<std::size_t>(bytes.byte()) % std::size(types)];
    // The first factor is widened before the multiplication, so the product of two 32-bit numbers
    // fits. Whichever factor is read first, the product is the same.
    battle.seed = std::int64_t{bytes.number()} * bytes.number();
    // At most 31 casts. Within the braces the fields are read in the order written, unlike the
    // arguments of a function.
    for (int i = bytes.byte() % 32; i > 0 && !bytes.empty(); --i)
        battle.casts.push_back({.uid = bytes.number(),
                                .times = bytes.number(),
                                .step = bytes.number(),
                                .cate = bytes.byte() < 250 ? int{HA_SkillCasting} : bytes.number()});
    // Each round takes at least the kind byte, so the loop ends. A single byte left over still
    // makes a member, with zeros for all the rest.
    while (!bytes.empty()) {
        FightMemberRow& member = battle.members.emplace_back();
        // One byte holds three choices. 73 leaves 1 by four, a monster; 73 / 4 % 8 is 2, which is
        // even and gives side 0; 73 / 32 is 2, which gives Times 3.
        const int kind = bytes.byte();
        if (kind % 4 == 0)
            member.HeroID = bytes.id(tables.heroData().heroes(), &HBattleHeroRow::HeroID);
        else if (kind % 4 == 1)
            member.MonsterID = bytes.id(tables.heroData().monsters(), &HBattleMonsterRow::MonsterID);
        else if (kind % 4 == 2)
            member.TroopID = bytes.id(tables.troopData().troops(), &HBattleTroopRow::TroopID);
        else
            member.SummonID = bytes.id(tables.heroData().summons(), &HBattleSummonRow::SummonID);
        member.ArmyCate = static_cast<HArmyCate>(kind / 4 % 8 == 7 ? bytes.number() : kind / 4 % 2);
        member.Times = kind / 32 == 7 ? bytes.number() : 1 + kind / 32 % 3;
        for (int* level : {&member.HeroLv, &member.StarLv, &member.OrderLv, &member.Count})
            *level = bytes.number();
        member.MonsterLv = member.SummonLv = member.HeroLv;
        // Counting down puts a category before its amount when the count is even. An odd count
        // starts with an amount that has no category.
        for (int i = bytes.byte() % 8; i > 0; --i)
            member.ExtraProperty.push_back(i % 2 ? bytes.amount() : P_MaxHP + bytes.byte() % 30 + (bytes.byte() % 2) * 1000);
        // 0 leaves the skills unset, 1 sets an empty list, and 4 gives id, number, id, so the last
        // id can lack its level.
        if (const int skills = bytes.byte() % 8; skills > 0) {
            member.UnlockSkill.emplace();
            for (int i = 1; i < skills; ++i)
                member.UnlockSkill->push_back(i % 2 ? bytes.id(tables.heroData().skills(), &HBattleSkillRow::SkillID) : bytes.number());
        }
    }
    return battle;
}

const HRecordList& RandomBattle::run(HBaseBattle& battle)
{
    return casts.empty() ? battle.AutoBattle(members, seed) : battle.RepeatBattle(members, seed, casts);
}
