#include <algorithm>
#include <chrono>
#include <ctime>
#include <stdexcept>
#include <thread>

#include <fmt/format.h>

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/battleModule/battleDirector/HBattleRecordParser.h"
#include "app/battleModule/battleDirector/HBattleRecordText.h"
#include "engine/base/Files.h"
#include "studies.h"

using namespace HBattleWholeDefine;

namespace {

constexpr auto attack = HArmyCate::HAtkArmy;
constexpr auto defend = HArmyCate::HDefArmy;

struct Scene {
    BattleType type;
    std::vector<FightMemberRow> members;
    std::string dump;
};

FightMemberRow troop(HArmyCate side, int wave, int id, int count, int leader)
{
    return {.ArmyCate = side,
            .Times = wave,
            .HeroID = leader,
            .StarLv = 1,
            .OrderLv = NewColor_White,
            .TroopID = id,
            .Count = count};
}

std::vector<FightMemberRow> monsters(const std::vector<std::vector<int>>& waves)
{
    std::vector<FightMemberRow> members;
    for (std::size_t wave = 0; wave < waves.size(); ++wave)
        for (const int id : waves[wave])
            members.push_back(
                {.ArmyCate = defend, .Times = static_cast<int>(wave) + 1, .MonsterID = id, .MonsterLv = 7});
    return members;
}

Scene scene(const std::string& name)
{
    if (name == "base")
        return {BattleType_Unknown,
                {{.ArmyCate = attack, .HeroID = 10002, .HeroLv = 2, .StarLv = 1, .OrderLv = NewColor_White},
                 {.ArmyCate = defend, .HeroID = 10000, .HeroLv = 2, .StarLv = 1, .OrderLv = NewColor_White}},
                "battle-base.txt"};
    if (name == "basepve") {
        auto members = monsters({{180006, 180306, 180606, 180606},
                                 {180006, 180306, 180306, 180606, 180606},
                                 {188019, 180306, 180306, 180306, 180606}});
        members.insert(members.begin(),
                       {.ArmyCate = attack, .HeroID = 10019, .HeroLv = 20, .StarLv = 3, .OrderLv = NewColor_White});
        return {BattleType_HeroCopy, members, "battle-pve.txt"};
    }
    if (name == "troop")
        return {BattleType_TroopCity,
                {troop(attack, 1, 80000, 2000, 10002), troop(defend, 1, 80001, 1000, 10000)},
                "battle-base.txt"};
    if (name == "trooppve") {
        FightMemberRow own = troop(attack, 1, 80000, 3000, 10002);
        own.ExtraProperty = {P_Armor, 1.5};
        return {BattleType_TroopCopy,
                {own, troop(defend, 1, 80001, 1000, 10000), troop(defend, 1, 80002, 1000, 10000),
                 troop(defend, 2, 81003, 1000, 10000), troop(defend, 3, 81003, 1000, 10000)},
                "battle-trooppve.txt"};
    }
    throw std::invalid_argument("there is no such scene");
}

// The last six digits of the time, the last one first.
std::int64_t timeSeed()
{
    std::string digits = std::to_string(std::time(nullptr));
    std::reverse(digits.begin(), digits.end());
    return std::stoll(digits.substr(0, 6));
}

int countHits()
{
    constexpr int tries = 10000;
    Utils::Random random;
    random.uRandomseed(timeSeed());
    int hits = 0;
    for (int i = 0; i < tries; ++i)
        hits += random.RandomCheck(0.005);
    fmt::print("hitCount:{}\n", hits);
    return 0;
}

}

int playScene(const HBattleTables& tables, const std::string& name)
{
    if (name == "rand")
        return countHits();
    Scene played = scene(name);
    const std::int64_t seed = name == "basepve" ? 477043 : timeSeed();
    fmt::print("seed:{}\n", seed);
    const auto battle = newBattle(played.type, tables);
    battle->setSwitches({.IS_OUT_ALLACTIONCATE = true, .IS_UNLOCK_ALLSKILL = true});
    battle->BeginBattle(played.members, seed);
    HBattleRecordParser parser;
    battle->SetRecordEventListener([&](const HRecordList& all, std::span<const HSingleRecord> records) {
        for (const HSingleRecord& record : records)
            fmt::print("{}\n", parser.ParseSingleRecord(all, record));
    });
    // As a screen would do it, thirty times a second.
    constexpr std::chrono::duration<double> frame{1.0 / HBATTLE_STEP_PER_SEC};
    for (auto next = std::chrono::steady_clock::now(); !battle->IsBattleEnd();
         next += std::chrono::duration_cast<std::chrono::steady_clock::duration>(frame)) {
        std::this_thread::sleep_until(next);
        battle->ClientUpdate(frame.count());
        if (battle->GetBattleState() == HBState_EndSingleBattle)
            battle->BeginNextBattle();
    }

    fmt::print("result:{}\n", battle->GetResultMd5());
    const auto begin = std::chrono::steady_clock::now();
    const auto again = newBattle(played.type, tables);
    again->setSwitches(battle->switches());
    const bool isTrue =
        again->CheckRecordResult(played.members, seed, battle->GetRecord().GetCheckRecordVec(), battle->GetResultMd5());
    engine::writeFile(played.dump, recordText(battle->GetRecord().list()));
    const std::chrono::duration<double> spent = std::chrono::steady_clock::now() - begin;
    fmt::print("check-result:{}\ncost:{:.4f}\n", isTrue, spent.count());
    return isTrue ? 0 : 1;
}
