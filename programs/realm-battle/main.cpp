/*
 * Sorts the command line into plain words and named options, finds a command by the first word and
 * runs it with the battle tables. run, check and play work on one file, bench and checksum compute
 * many generated battles, and the rest hand over to the scenes and studies with a default number
 * of battles. What a command returns becomes the exit code; an exception from it ends in main with
 * a message and code 2.
 */
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>

#include <map>
#include <stdexcept>
#include <thread>

#include <fmt/format.h>

#include "Lineup.h"
#include "app/battleModule/battleDirector/HBattleRecordParser.h"
#include "app/battleModule/battleDirector/HBattleRecordText.h"
#include "app/battleModule/battleDirector/RandomBattle.h"
#include "engine/base/Files.h"
#include "studies.h"

using namespace HBattleWholeDefine;

namespace {

constexpr std::string_view usage = R"(realm-battle runs battles without a screen.

  run FILE [--record OUT]          the battle of a line-up: its log, its result and the report of it
  check FILE                       whether the casts and the result that a file reports are true
  play FILE                        the log of a record that was written with --record
  scene NAME                       a fixed battle in real time: base, basepve, troop, trooppve; play shows the last
                                   basepve again, rand counts lucky draws
  tournament [--battles N]         how often each hero is on the winning side
  skills [--battles N]             what each hero's skill is worth: wins with it less wins of the same battles without
  idle [--battles N]               who stands still for ten seconds, and why
  tamper [--battles N]             how many forged reports pass
  bench [--battles N] [--threads T]    battles of five against five heroes a second
  checksum [--battles N] [--seed S]    one number over the records of N battles, the same from every build
)";

// words[0] is the command itself, so its own argument is word(1). Named options keep their dashes
// as part of the key.
struct Options {
    std::vector<std::string> words;
    std::map<std::string, std::string> named;

    std::string word(std::size_t index) const
    {
        if (index >= words.size())
            throw std::invalid_argument("something is missing, see realm-battle without arguments");
        return words[index];
    }
    // stoi throws on text that doesn't begin with a number or is too large for an int, and main
    // reports that like other errors.
    int number(const std::string& name, int otherwise) const
    {
        const auto found = named.find(name);
        return found == named.end() ? otherwise : std::stoi(found->second);
    }
};

// Records for which the parser has no text give an empty line and are left out. The caller owns
// the parser, so one parser sees the whole battle.
void printLog(const HRecordList& all, std::span<const HSingleRecord> records, HBattleRecordParser& parser)
{
    for (const HSingleRecord& record : records)
        if (const std::string line = parser.ParseSingleRecord(all, record); !line.empty())
            fmt::print("{}\n", line);
}

int run(const HBattleTables& tables, const Options& options)
{
    Lineup lineup = Lineup::parse(engine::readFile(options.word(1)));
    const auto battle = newBattle(lineup.type, tables);
    // With casts in the file the battle repeats them; without any it runs by itself from the seed.
    // Running a line-up and then running it again with its report appended takes these two ways in
    // turn.
    const HRecordList& record = lineup.casts.empty() ? battle->AutoBattle(lineup.members, lineup.seed, lineup.configs)
                                                     : battle->RepeatBattle(lineup.members, lineup.seed, lineup.casts, lineup.configs);
    // Parsing leaves fightPer unset, so this can be asked only after the battle has been through
    // the members. The number counts the attacker and defender lines of the file from 1.
    for (std::size_t i = 0; i < lineup.members.size(); ++i)
        if (!lineup.members[i].fightPer)
            fmt::print(stderr, "fighter {} doesn't exist and stays away\n", i + 1);
    HBattleRecordParser parser;
    printLog(record, record.GetRecordVec(), parser);
    fmt::print("\n{}", reportText(*battle));
    if (const auto out = options.named.find("--record"); out != options.named.end())
        engine::writeFile(out->second, recordText(record));
    return 0;
}

int check(const HBattleTables& tables, const Options& options)
{
    Lineup lineup = Lineup::parse(engine::readFile(options.word(1)));
    const auto battle = newBattle(lineup.type, tables);
    // This has to come before GetResultMd5 below, which tells how this replay ended and not what
    // the file claims.
    const bool isTrue = battle->CheckRecordResult(lineup.members, lineup.seed, lineup.casts, lineup.result, lineup.configs);
    fmt::print("{}\n", isTrue ? "true" : "false");
    if (!isTrue)
        fmt::print("the battle ends with {}\n", battle->GetResultMd5());
    // 1 means a report that isn't true; 2 is left for files and options that can't be used.
    return isTrue ? 0 : 1;
}

// Needs no tables, since the record is printed and not computed again; the parameter is there to
// fit the type of the command map.
int play(const HBattleTables&, const Options& options)
{
    const auto record = readRecordText(engine::readFile(options.word(1)));
    if (!record)
        throw std::invalid_argument("that is no record");
    HBattleRecordParser parser;
    printLog(*record, record->GetRecordVec(), parser);
    return 0;
}

int bench(const HBattleTables& tables, const Options& options)
{
    const int battles = options.number("--battles", 20000);
    // At least one, or no worker would start and nothing would be computed.
    const int threads = std::max(options.number("--threads", 1), 1);
    const auto begin = std::chrono::steady_clock::now();
    // On POSIX this is processor time summed over all threads, so the second figure printed tells
    // the cost of a battle however many threads share the work.
    const std::clock_t worked = std::clock();
    std::vector<std::thread> workers;
    // worker is copied because the loop goes on counting while the thread starts. Line-ups and
    // battle belong to each thread alone; what they share is the constant tables.
    for (int worker = 0; worker < threads; ++worker)
        workers.emplace_back([&, worker] {
            // The line-ups are made beforehand; computing their battles is what counts.
            std::vector<RandomBattle> lineups;
            for (int i = 0; i < 200; ++i)
                lineups.push_back(RandomBattle::fiveHeroes(tables, static_cast<std::uint64_t>(i)));
            HBaseBattleArena battle{tables};
            // With 3 threads, worker 1 takes battles 1, 4, 7 and so on, and i / threads turns
            // these into 0, 1, 2. Each worker thus walks through its own line-ups in order and
            // starts over after 200.
            for (int i = worker; i < battles; i += threads)
                lineups[static_cast<std::size_t>(i / threads) % lineups.size()].run(battle);
        });
    for (std::thread& worker : workers)
        worker.join();
    const std::chrono::duration<double> spent = std::chrono::steady_clock::now() - begin;
    const double work = static_cast<double>(std::clock() - worked) / CLOCKS_PER_SEC;
    fmt::print("{:.0f} battles a second on {} threads, {:.0f} a second of a processor's time\n", battles / spent.count(), threads, battles / work);
    return 0;
}

int checksum(const HBattleTables& tables, const Options& options)
{
    const int battles = options.number("--battles", 10000);
    const auto seed = static_cast<std::uint64_t>(options.number("--seed", 1));
    std::uint64_t sum = 0;
    for (int i = 0; i < battles; ++i) {
        // Seed 1 begins at 1000003 and seed 2 at 2000006, so two neighbouring seeds share no
        // line-up unless more than 1000003 battles are asked for.
        RandomBattle lineup = RandomBattle::any(tables, seed * 1000003 + static_cast<std::uint64_t>(i));
        const auto battle = newBattle(lineup.type, tables);
        // Multiplying before adding makes the order of the battles count. The sum is unsigned and
        // wraps the same way everywhere.
        sum = sum * 1099511628211u + lineup.run(*battle).checksum();
    }
    fmt::print("{:016x}\n", sum);
    return 0;
}

}

int main(int count, char** arguments)
{
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i];
        // An option takes the next word as its value, whatever that is, and a repeated one keeps
        // the last. As the final word it has no value and goes to the plain words.
        if (word.starts_with("--") && i + 1 < count)
            options.named[word] = arguments[++i];
        else
            options.words.push_back(word);
    }
    // The lambdas capture nothing, so they turn into plain function pointers and stand beside the
    // functions in one map.
    const std::map<std::string, int (*)(const HBattleTables&, const Options&)> commands{
        {"run", run},
        {"check", check},
        {"play", play},
        {"bench", bench},
        {"checksum", checksum},
        {"scene", [](const HBattleTables& tables, const Options& o) { return playScene(tables, o.word(1)); }},
        {"tournament", [](const HBattleTables& tables, const Options& o) { return showTournament(tables, o.number("--battles", 20000)); }},
        {"skills", [](const HBattleTables& tables, const Options& o) { return showSkills(tables, o.number("--battles", 2000)); }},
        {"idle", [](const HBattleTables& tables, const Options& o) { return showIdle(tables, o.number("--battles", 2000)); }},
        {"tamper", [](const HBattleTables& tables, const Options& o) { return showTampering(tables, o.number("--battles", 1000)); }},
    };
    const auto command = options.words.empty() ? commands.end() : commands.find(options.words.front());
    if (command == commands.end()) {
        fmt::print("{}", usage);
        // Calling the program with nothing is a way to ask for the usage and succeeds; an unknown
        // command doesn't.
        return options.words.empty() ? 0 : 2;
    }
    try {
        // Loaded only once a command is known, and inside the try so that a failure to load is
        // reported too. Both outlive the HBattleTables made from them.
        const HBattleDataLT heroes;
        const HTroopDataLT troops;
        return command->second(HBattleTables{heroes, troops}, options);
    } catch (const std::exception& error) {
        fmt::print(stderr, "realm-battle: {}\n", error.what());
        return 2;
    }
}
