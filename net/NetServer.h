#pragma once

#include "engine/base/Clock.h"
#include "net/Conversation.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

// The host's end of all conversations. A conversation without a line waits a minute for the next one.
class NetServer {
public:
    using Guest = std::uint64_t;  // one conversation, from its greeting to its end; never used again

    struct Event {
        enum class Kind { Arrived, Said, Left } kind;
        Guest guest;
        CommandMessage message;
    };

    void accept(std::unique_ptr<Pipe> line);

    // Everything that happened since the last call, in order.
    std::vector<Event> update(engine::Duration now);

    void send(Guest guest, const CommandMessage& message);
    // After a turn: tells every client which messages have come. Its answers have been sent before.
    void confirm();
    // The guest goes as soon as it has confirmed all that was sent to it. Nothing more is heard from it.
    void dismiss(Guest guest);

    const std::string& challenge(Guest guest) const;
    std::size_t guestCount() const { return guests_.size(); }

private:
    struct Arriving {
        std::unique_ptr<Pipe> line;
        FrameReader reader;
        engine::Duration began{};
        bool timed = false;
    };
    struct Present {
        std::string name;
        std::string challenge;
        std::unique_ptr<Conversation> conversation;
        engine::Duration lastLine{};
        bool dismissed = false;
    };

    // True when the line has found its conversation or is of no more use.
    bool greet(Arriving& arriving, std::vector<Event>& events);
    void welcome(Arriving& arriving, const PipeFrame& hello, std::vector<Event>& events);

    std::vector<Arriving> arriving_;
    std::map<Guest, Present> guests_;
    std::map<std::string, Guest> names_;
    Guest lastGuest_ = 0;
    engine::Duration now_{};
};
