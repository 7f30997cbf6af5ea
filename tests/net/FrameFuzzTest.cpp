/*
 * Feeds a FrameReader with valid frames, some of them altered or cut short at random, until the
 * time is up. What comes out is read by its kind, and BadMessage is the one exception allowed to
 * end a stream; any other fails the test.
 */
#include "net/Frame.h"

#include <doctest/doctest.h>

#include <chrono>
#include <cstdlib>
#include <random>

// REALM_FUZZ_SECONDS lets it run longer.
TEST_CASE("no stream of bytes breaks the decoder or makes it keep more than a frame")
{
    constexpr std::size_t largest = 4096;
    const char* seconds = std::getenv("REALM_FUZZ_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds{seconds ? 1000 * std::atoi(seconds) : 200};
    // The seed is fixed, so each run draws the same numbers and differs only in how far it gets.
    std::mt19937 random{11};
    CommandMessage message{20, 1140, 1000000};
    message.WriteString("a record");
    message.WriteInt(7);
    const std::string valid[] = {encodeMessage(message), FrameWriter{}.block("name").number(3).take(FrameKind::Hello),
                                 FrameWriter{}.number(9).take(FrameKind::Confirm), encodeFrame(FrameKind::Ask)};
    int frames = 0;
    int refused = 0;
    while (std::chrono::steady_clock::now() < end) {
        // A refused stream ends with its reader, and the next one starts clean.
        FrameReader reader{largest};
        try {
            for (int piece = 0; piece < 8; ++piece) {
                std::string bytes = valid[random() % std::size(valid)];
                if (random() % 3 == 0)
                    bytes[random() % bytes.size()] = static_cast<char>(random());
                // Takes off at least one byte, so the next piece begins where the rest of this
                // frame was due.
                if (random() % 5 == 0)
                    bytes.resize(random() % bytes.size());
                reader.feed(bytes);
                while (const auto frame = reader.next()) {
                    ++frames;
                    REQUIRE(frame->content.size() <= largest);
                    if (frame->kind == FrameKind::Message) {
                        CommandMessage decoded = decodeMessage(*frame);
                        while (!decoded.AtEnd())
                            random() % 2 ? void(decoded.ReadBinary()) : void(decoded.ReadByte());
                    } else {
                        FrameFields fields{*frame};
                        fields.block();
                        fields.number();
                    }
                }
            }
        } catch (const BadMessage&) {
            ++refused;
        }
    }
    // Without both outcomes the run would have shown nothing.
    CHECK(frames > 0);
    CHECK(refused > 0);
}
