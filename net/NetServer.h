#pragma once

#include "engine/base/Allowance.h"
#include "net/Conversation.h"

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

// The host's end of all conversations. A conversation without a line waits a minute for the next one.
//
// Whoever sends too much only waits: his line isn't read until he may speak again, so that his own end holds him back. Who has
// taken least of the host's time is heard first, so those who want much of it wait for the others and not the others for them.
class NetServer {
public:
    using Guest = std::uint64_t;  // one conversation, from its greeting to its end; never used again

    struct Event {
        enum class Kind { Arrived, Said, Left } kind;
        Guest guest;
        CommandMessage message;
    };

    // A game asks for some 120 things as it enters, and gives an order a second when its player is quick. A millisecond of the
    // host's time counts as a message.
    struct Limits {
        int messagesAtOnce = 300;
        double messagesPerSecond = 20;
        std::size_t largestMessage = 64 << 10;
        std::size_t largestOfStranger = 4 << 10;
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

    // Looks at the lines. What has happened there is then fetched bit by bit, and what is left waits for the next time.
    void update(engine::Duration now);
    std::optional<Event> next();
    bool hasMore() const;
    // What his last message has cost.
    void spent(Guest guest, engine::Duration time);

    void send(Guest guest, const CommandMessage& message);
    // After a turn: tells every client which messages have come, and lets it all leave. Its answers have been sent before.
    void confirm();
    // He has said who he is, and may stay.
    void entered(Guest guest);
    // However often a player comes in anew, what he has used of his time counts on.
    void plays(Guest guest, std::int64_t player);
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
        std::shared_ptr<engine::Allowance> messages;
        engine::Duration began{};
        engine::Duration lastLine{};
        bool isKnown = false;
        bool dismissed = false;
    };

    // True when the line has found its conversation or is of no more use.
    bool greet(Arriving& arriving);
    void welcome(Arriving& arriving, const PipeFrame& hello);
    void lookAtAll();
    void listen(Guest guest, Present& present);
    void queue(Guest guest, const Present& present);
    std::shared_ptr<engine::Allowance> newAllowance() const;
    bool isOver(const Present& present) const;

    std::vector<Arriving> arriving_;
    std::map<Guest, Present> guests_;
    std::map<std::string, Guest> names_;
    std::map<std::string, std::weak_ptr<const std::string>> strangers_;
    std::set<Guest> awake_;  // who has news, or something left to say
    std::set<Guest> heard_;  // whose messages came since they were last told so
    std::set<Guest> told_;   // something, since the last turn
    std::map<std::int64_t, std::shared_ptr<engine::Allowance>> players_;
    std::deque<Event> events_;                   // who came and went
    std::vector<std::pair<double, Guest>> ready_;  // a heap: whose messages may be heard, who has used least in front
    Guest last_ = 0;                               // who was heard last
    double spentInARow_ = 0;                       // by him, of his allowance
    Guest lastGuest_ = 0;
    engine::Duration now_{};
    engine::Duration lookedAtAll_{};
    bool hasMore_ = false;
};
