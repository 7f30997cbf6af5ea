#pragma once

#include "engine/base/Allowance.h"
#include "net/Conversation.h"

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

// The host's end of all conversations. A conversation without a line waits a minute for the next one.
//
// Whoever sends too much only waits: his line isn't read until he may speak again, so that his own end holds him back.
class NetServer {
public:
    using Guest = std::uint64_t;  // one conversation, from its greeting to its end; never used again

    struct Event {
        enum class Kind { Arrived, Said, Left } kind;
        Guest guest;
        CommandMessage message;
    };

    // A game asks for some fifty things as it enters, and gives an order a second when its player is quick.
    struct Limits {
        int messagesAtOnce = 300;
        double messagesPerSecond = 20;
        int messagesInUpdate = 200;
        int messagesOfGuestInUpdate = 20;
        std::size_t bytesWaiting = 8 << 20;  // for a guest who doesn't read them
        std::size_t bytesWaitingForStranger = 64 << 10;
        std::chrono::seconds timeOfStranger{60};  // to say who he is
        int strangersOfAddress = 100;

        static Limits none();
    };

    NetServer() = default;
    NetServer(const NetServer&) = delete;  // its lines call it
    NetServer& operator=(const NetServer&) = delete;

    void accept(std::unique_ptr<Pipe> line);

    // What happened since the last call, in order, or a part of it: then there is more at once.
    std::vector<Event> update(engine::Duration now);
    bool hasMore() const { return hasMore_; }

    void send(Guest guest, const CommandMessage& message);
    // After a turn: tells every client which messages have come. Its answers have been sent before.
    void confirm();
    // He has said who he is, and may stay.
    void entered(Guest guest);
    // The guest goes as soon as it has confirmed all that was sent to it. Nothing more is heard from it.
    void dismiss(Guest guest);
    // The guest goes at once, and no event tells of it.
    void end(Guest guest);

    bool isPresent(Guest guest) const;  // neither gone nor dismissed
    const std::string& challenge(Guest guest) const;
    const std::string& addressOf(Guest guest) const;  // empty on this machine
    std::size_t guestCount() const { return guests_.size(); }

    Limits limits;

private:
    // Held by every line of an address whose player is unknown.
    using Stranger = std::shared_ptr<const std::string>;

    struct Arriving {
        std::unique_ptr<Pipe> line;
        FrameReader reader;
        Stranger stranger;
        engine::Duration began{};
        bool timed = false;
    };
    struct Present {
        std::string name;
        std::string challenge;
        std::string address;
        Stranger stranger;
        std::unique_ptr<Conversation> conversation;
        engine::Allowance messages;
        engine::Duration began{};
        engine::Duration lastLine{};
        bool isKnown = false;
        bool dismissed = false;
    };

    // True when the line has found its conversation or is of no more use.
    bool greet(Arriving& arriving, std::vector<Event>& events);
    void welcome(Arriving& arriving, const PipeFrame& hello, std::vector<Event>& events);
    void listen(Guest guest, Present& present, std::vector<Event>& events);
    bool isOver(const Present& present) const;

    std::vector<Arriving> arriving_;
    std::map<Guest, Present> guests_;
    std::map<std::string, Guest> names_;
    std::map<std::string, std::weak_ptr<const std::string>> strangers_;
    std::set<Guest> awake_;  // who has news, or something left to say
    std::set<Guest> heard_;  // whose messages came since they were last told so
    Guest first_ = 0;        // whose turn it is
    Guest lastGuest_ = 0;
    engine::Duration now_{};
    engine::Duration lookedAtAll_{};
    bool hasMore_ = false;
};
