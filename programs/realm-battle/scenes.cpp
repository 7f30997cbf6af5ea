/*
 * Plays fixed battles at the pace of a screen, then checks each as if its report had come from
 * somebody else. playScene gets the line-up by name, starts the battle and lets playThrough drive
 * it; the listener there prints the records and starts the next wave. The casts and the result
 * then go to a second, fresh battle, and the record is written to a file. playDump reads the file
 * of basepve back and sends it through the same playThrough, so it needs that scene to have run
 * before in the same folder.
 */
#include <algorithm>
#include <chrono>
#include <ctime>
#include <memory>
#include <span>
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

// Shared by the scene that writes this file and by playDump, which reads it.
constexpr const char* trialDump = "battle-pve.txt";

// make is called twice for a scene, because the check needs a battle that hasn't been played. dump
// is a relative path, so the file lands in the current folder.
struct Scene {
    std::unique_ptr<HBaseBattle> (*make)(const HBattleTables&);
    std::vector<FightMemberRow> members;
    std::string dump;
};

// One function for each battle class, all of the same type, so that a Scene can hold any of them
// as a plain pointer.
template <class Battle>
std::unique_ptr<HBaseBattle> make(const HBattleTables& tables)
{
    return std::make_unique<Battle>(tables);
}

// The leader goes into HeroID, as with the `leader` of a line-up file.
FightMemberRow troop(HArmyCate side, int wave, int id, int count, int leader)
{
    return {.ArmyCate = side, .Times = wave, .HeroID = leader, .StarLv = 1, .OrderLv = NewColor_White, .TroopID = id, .Count = count};
}

// The place in the outer list gives the wave, counted from 1: {{a, b}, {c}} puts a and b into wave
// 1 and c into wave 2.
std::vector<FightMemberRow> monsters(const std::vector<std::vector<int>>& waves)
{
    std::vector<FightMemberRow> members;
    for (std::size_t wave = 0; wave < waves.size(); ++wave)
        for (const int id : waves[wave])
            members.push_back({.ArmyCate = defend, .Times = static_cast<int>(wave) + 1, .MonsterID = id, .MonsterLv = 7});
    return members;
}

// base and troop write to the same file, so the later of the two replaces the record of the other.
// An unknown name throws and ends the program with code 2.
Scene scene(const std::string& name)
{
    if (name == "base")
        return {make<HBaseBattle>,
                {{.ArmyCate = attack, .HeroID = 10002, .HeroLv = 2, .StarLv = 1, .OrderLv = NewColor_White},
                 {.ArmyCate = defend, .HeroID = 10000, .HeroLv = 2, .StarLv = 1, .OrderLv = NewColor_White}},
                "battle-base.txt"};
    if (name == "basepve") {
        auto members =
            monsters({{180006, 180306, 180606, 180606}, {180006, 180306, 180306, 180606, 180606}, {188019, 180306, 180306, 180306, 180606}});
        members.insert(members.begin(), {.ArmyCate = attack, .HeroID = 10019, .HeroLv = 20, .StarLv = 3, .OrderLv = NewColor_White});
        return {make<HBaseBattlePVE>, members, trialDump};
    }
    if (name == "troop")
        return {make<HTroopBattle>, {troop(attack, 1, 80000, 2000, 10002), troop(defend, 1, 80001, 1000, 10000)}, "battle-base.txt"};
    if (name == "trooppve") {
        FightMemberRow own = troop(attack, 1, 80000, 3000, 10002);
        // A flat list of property and value, the form that Words::pairs gives for `extra`.
        own.ExtraProperty = {P_Armor, 1.5};
        return {make<HTroopBattlePVE>,
                {own, troop(defend, 1, 80001, 1000, 10000), troop(defend, 1, 80002, 1000, 10000), troop(defend, 2, 81003, 1000, 10000),
                 troop(defend, 3, 81003, 1000, 10000)},
                "battle-trooppve.txt"};
    }
    throw std::invalid_argument("there is no such scene");
}

// The last six digits of the time, the last one first.
std::int64_t timeSeed()
{
    // 1700000123 becomes 3210000071 and then 321000. The digit that changes every second stands in
    // front, so runs close together get seeds far apart.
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

void print(const HRecordList& all, std::span<const HSingleRecord> records, HBattleRecordParser& parser)
{
    for (const HSingleRecord& record : records)
        if (const std::string line = parser.ParseSingleRecord(all, record); !line.empty())
            fmt::print("{}\n", line);
}

bool holds(std::span<const HSingleRecord> records, HActionCate cate)
{
    return std::any_of(records.begin(), records.end(), [cate](const HSingleRecord& record) { return record.cate == cate; });
}

// As a screen would do it, thirty times a second, until the battle ends: each wave follows at once.
template <class Played>
void playThrough(Played& played)
{
    // Lives through all waves, since the listener below uses it for each batch of records.
    HBattleRecordParser parser;
    bool isOver = false;
    played.SetRecordEventListener([&](const HRecordList& all, std::span<const HSingleRecord> records) {
        print(all, records, parser);
        // Set before the next line asks: a batch that holds the end of the whole battle must not
        // start another wave, even if it also holds the end of a single one. Once true it stays
        // true.
        isOver = isOver || holds(records, HA_BattleEnd);
        if (!isOver && holds(records, HA_SingleBattleEnd))
            played.BeginNextBattle();
    });
    constexpr std::chrono::duration<double> frame{1.0 / HBATTLE_STEP_PER_SEC};
    auto next = std::chrono::steady_clock::now();
    while (!isOver) {
        // The next moment is counted from the last planned one and not from now, so a frame that
        // took too long is made up for and the pace holds on average.
        std::this_thread::sleep_until(next += std::chrono::duration_cast<std::chrono::steady_clock::duration>(frame));
        // The battle is told the nominal length of a frame and not the measured one, so delays of
        // the machine don't change how far it moves.
        played.ClientUpdate(frame.count());
    }
    // The listener refers to parser and isOver, which end with this function, while the battle
    // lives on in the caller.
    played.SetRecordEventListener(nullptr);
}

// The record that the scene of a trial has left.
int playDump()
{
    auto record = readRecordText(engine::readFile(trialDump));
    // playThrough runs until it sees HA_BattleEnd. A record without one would keep it going
    // forever, so such a record is refused here.
    if (!record || !holds(record->GetRecordVec(), HA_BattleEnd))
        throw std::invalid_argument("that is no record of a whole battle");
    HBattleRecordPlayHelper player;
    player.BeginBattle(std::make_shared<const HRecordList>(std::move(*record)));
    playThrough(player);
    return 0;
}

// Processor time on POSIX, which leaves out the sleep between frames.
double worked()
{
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

}

int playScene(const HBattleTables& tables, const std::string& name)
{
    // rand and play have no line-up, so they must be caught before scene(), which would refuse
    // them.
    if (name == "rand")
        return countHits();
    if (name == "play")
        return playDump();
    Scene played = scene(name);
    // basepve has the same seed each time; the others take theirs from the clock, and the line
    // below shows which one it was.
    const std::int64_t seed = name == "basepve" ? 477043 : timeSeed();
    fmt::print("seed:{}\n", seed);
    const auto battle = played.make(tables);
    // Set before the battle begins, and handed on to the second battle below, so that the check
    // runs under the same switches as the play.
    battle->setSwitches({.IS_OUT_ALLACTIONCATE = true, .IS_UNLOCK_ALLSKILL = true});
    battle->BeginBattle(played.members, seed);
    playThrough(*battle);

    const std::vector<CheckRecord> casts = battle->GetRecord().GetCheckRecordVec();
    fmt::print("result:{}\n", battle->GetResultMd5());
    const double begin = worked();
    fmt::print("check-begin:{:.4f}\ncheck-record:{}\n", begin, castsText(casts));
    // A new battle with the same members and seed, which has nothing but the reported casts and
    // result to go by. The cost printed at the end covers making it, the check and writing the
    // file.
    const auto again = played.make(tables);
    again->setSwitches(battle->switches());
    const bool isTrue = again->CheckRecordResult(played.members, seed, casts, battle->GetResultMd5());
    engine::writeFile(played.dump, recordText(battle->GetRecord().list()));
    const double end = worked();
    fmt::print("check-end:{:.4f}\ncheck-result:{}\ncost:{:.4f}\n", end, isTrue, end - begin);
    return isTrue ? 0 : 1;
}
