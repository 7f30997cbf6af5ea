/*
 * Feeds arbitrary bytes to the battle code and aborts when two runs disagree. The bytes are used
 * twice: as a line-up with casts that is fought, repeated and checked, and as text that may be
 * read as a record. An abort, a crash or a hang is the sign of failure, since the entry point
 * itself returns 0. Without REALM_FUZZER a main() is built in, which calls the same entry point
 * with random bytes.
 */
#include <cstdint>
#include <cstdlib>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>

#include "app/battleModule/battleDirector/HBattleRecordParser.h"
#include "app/battleModule/battleDirector/HBattleRecordText.h"
#include "app/battleModule/battleDirector/RandomBattle.h"

// Any bytes are a line-up with its casts, and any text may claim to be a record. Both must come to an end.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    // Static, so the tables are built on the first call and shared by the later ones.
    static const HBattleDataLT heroes;
    static const HTroopDataLT troops;
    static const HBattleTables tables{heroes, troops};

    RandomBattle lineup = RandomBattle::fromBytes(tables, {data, size});
    const auto battle = newBattle(lineup.type, tables);
    const auto again = newBattle(lineup.type, tables);
    lineup.run(*battle);
    // The second battle gets just members, seed and recorded casts, so equal sums show that the
    // record holds all that a repeat needs.
    again->RepeatBattle(lineup.members, lineup.seed, battle->GetRecord().GetCheckRecordVec());
    if (again->GetResultMd5() != battle->GetResultMd5())
        std::abort();  // the same casts must make the same battle

    // The same two objects are used once more, now without the casts from the input, so anything
    // left over from the first fight would show here.
    lineup.casts.clear();
    lineup.run(*battle);
    const auto casts = battle->GetRecord().GetCheckRecordVec();
    if (!again->CheckRecordResult(lineup.members, lineup.seed, casts, battle->GetResultMd5()))
        std::abort();  // an honest report must pass

    if (const auto read = readRecordText({reinterpret_cast<const char*>(data), size})) {
        HBattleRecordParser parser;
        for (const HSingleRecord& single : read->GetRecordVec())
            parser.ParseSingleRecord(*read, single);
        // What was read must still be readable after being written out again.
        if (!readRecordText(recordText(*read)))
            std::abort();
    }
    return 0;
}

#ifndef REALM_FUZZER
// fuzz-battle [INPUTS] [SEED]
int main(int count, char** arguments)
{
    const int inputs = count > 1 ? std::atoi(arguments[1]) : 10000;
    // Seed 1 unless another is given, so a plain run tries the same inputs each time.
    std::mt19937 random(count > 2 ? static_cast<unsigned>(std::atoi(arguments[2])) : 1u);
    for (int i = 0; i < inputs; ++i) {
        // 0 to 299 bytes, the empty input included.
        std::vector<std::uint8_t> bytes(random() % 300);
        for (std::uint8_t& byte : bytes)
            byte = static_cast<std::uint8_t>(random());
        LLVMFuzzerTestOneInput(bytes.data(), bytes.size());
    }
    fmt::print("{} inputs came to an end\n", inputs);
}
#endif
