/*
 * Throws random messages at every command the client has registered, for forty rounds. Nonsense
 * writes them in protobuf's wire format, so that many get past the parser and reach the code
 * behind it. A std::exception counts as a refusal; a crash or anything else thrown fails the test.
 */
#include "app/models/general/Svrconn.h"
#include "engine/base/Log.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"

#include <doctest/doctest.h>

#include <google/protobuf/stubs/logging.h>
#include <random>

namespace {

// A message that decodes more often than not, and means nothing: numbers, texts and messages in random fields.
class Nonsense {
public:
    explicit Nonsense(unsigned seed) : random_(seed) {}

    // Depth limits the nesting: at 0 an inner message is left empty, which ends the recursion.
    std::string message(int depth = 3)
    {
        std::string bytes;
        for (int fields = pick(0, 8); fields > 0; --fields) {
            const int field = pick(1, 14);
            switch (pick(0, 5)) {
            case 0:
            case 1:
            // A key is the field number shifted by three, with the wire type in the low bits. Type
            // 0 is a varint, so field 5 has the key 40.
            case 2: bytes += varint(field << 3) + varint(number()); break;
            // Wire type 1 is always followed by exactly eight bytes.
            case 3: bytes += varint(field << 3 | 1) + std::string(8, static_cast<char>(pick(0, 255))); break;
            case 4: bytes += block(field, std::string(static_cast<std::size_t>(pick(0, 20)), '%')); break;
            default: bytes += block(field, depth > 0 ? message(depth - 1) : ""); break;
            }
        }
        return bytes;
    }

    int pick(int from, int to) { return std::uniform_int_distribution{from, to}(random_); }

private:
    std::uint64_t number()
    {
        // Among them are the edges of signed and unsigned numbers of 32 and 64 bits.
        static constexpr std::uint64_t odd[]{0, 1, 2, 5, 342, 357, 10000, 20000, 100031, 0x7fffffff, 0x80000000, ~0ull, 1ull << 63};
        return odd[pick(0, std::size(odd) - 1)];
    }
    static std::string varint(std::uint64_t value)
    {
        std::string bytes;
        // Seven bits at a time, lowest first, with the high bit set while more follow: 342 becomes
        // the bytes 214 and 2.
        for (; value > 127; value >>= 7)
            bytes += static_cast<char>((value & 127) | 128);
        return bytes + static_cast<char>(value);
    }
    static std::string block(int field, const std::string& content)
    {
        return varint(field << 3 | 2) + varint(content.size()) + content;
    }

    std::mt19937 random_;
};

} // namespace

TEST_CASE("no message of the host can break the client")
{
    SeenScreens screens;
    TestGame game;
    auto& svrconn = gModuleMgr.getObject<Svrconn>();
    const google::protobuf::LogSilencer silence;
    engine::setLogLevel(engine::LogLevel::Error);
    Nonsense nonsense(7);
    for (int round = 0; round < 40; ++round) {
        for (const auto& [cmd, action] : svrconn.commands()) {
            CommandMessage message{cmd, action};
            // About one message in ten goes out without a body.
            if (nonsense.pick(0, 9) > 0)
                message.WriteBinary(nonsense.message());
            try {
                svrconn.dispatchcmd(message);
            } catch (const std::exception&) {
                // Refused, as it should be.
            }
        }
        // Lets timers and delayed work run on what the round has left behind.
        game.advance(std::chrono::seconds{2});
    }
    engine::setLogLevel(engine::LogLevel::Info);
}
