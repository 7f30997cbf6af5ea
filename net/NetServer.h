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
// Rate limits let whoever sends too much wait: his line isn't read until he may speak again, so his own end holds him back. Who
// has taken least of the host's time is heard first, so those who want much wait for the others and not the others for them.
// Players of one address share its turn: many who come together hold up nobody elsewhere.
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
        std::size_t bytesWaitingForAll = 32 << 20;  // besides as much for each as for a stranger
        std::chrono::seconds timeOfStranger{60};    // to say who he is
        std::chrono::seconds timeToChoose{600};     // which of his cities he plays
        int strangersOfAddress = 100;
        int linesAtOnce = 100;  // new ones of an address: their greeting alone costs a millisecond
        double linesPerSecond = 20;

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
    // The time that the guest's last message has cost.
    void spent(Guest guest, engine::Duration time);

    void send(Guest guest, const CommandMessage& message);
    // After a turn: tells every client which messages have come, and lets it all leave. Its answers have been sent before.
    void confirm();
    // The guest has said who he is, and may take his time to choose a city. Until he plays he is one of his address's strangers.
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
    // An address outside this machine. All of its lines on which nobody plays hold it, and share what it may say.
    struct Household {
        engine::Allowance lines;
        engine::Allowance messages;
    };

    struct Arriving {
        std::unique_ptr<Pipe> line;
        FrameReader reader;
        std::shared_ptr<Household> household;
        engine::Duration began{};
        bool timed = false;
    };
    struct Present {
        std::string name;
        std::string challenge;
        std::string address;
        std::unique_ptr<Conversation> conversation;
        std::shared_ptr<engine::Allowance> messages;  // a stranger's are those of his household
        engine::Duration began{};
        engine::Duration lastLine{};
        std::chrono::seconds mayStay;  // from then on; as long as he likes once he plays
        std::size_t bytesWaiting = 0;  // beyond what anybody may leave
        bool plays = false;
        bool dismissed = false;
    };

    // Somebody whose messages may be heard. Fifty newcomers of one address have used nothing yet, so it counts first what all of
    // its players have.
    struct Ready {
        double spentByAddress;
        double spent;
        Guest guest;

        auto operator<=>(const Ready&) const = default;
    };

    // True when the line has found its conversation or is of no more use.
    bool greet(Arriving& arriving);
    void welcome(Arriving& arriving, const PipeFrame& hello);
    void lookAtAll();
    void listen(Guest guest, Present& present);
    void queue(Guest guest, const Present& present);
    engine::Allowance newAllowance() const;
    std::shared_ptr<Household> householdOf(const std::string& address);
    // Of a line on which nobody plays.
    std::shared_ptr<engine::Allowance> allowanceOf(const std::shared_ptr<Household>& household) const;
    void weigh(Present& present);
    void loseWorstListener();
    bool isOver(const Present& present) const;

    std::vector<Arriving> arriving_;
    std::map<Guest, Present> guests_;
    std::map<std::string, Guest> names_;
    std::map<std::string, std::shared_ptr<Household>> households_;
    std::set<Guest> awake_;  // who has news, or something left to say
    std::set<Guest> heard_;  // whose messages came since they were last told so
    std::set<Guest> told_;   // something, since the last turn
    std::map<std::int64_t, std::shared_ptr<engine::Allowance>> players_;
    std::map<std::string, double> spentBy_;        // each address, since the last look at all
    std::size_t bytesWaiting_ = 0;                 // of all guests
    std::deque<Event> events_;                     // who came and went
    std::vector<Ready> ready_;                     // a heap, who has used least in front
    Guest last_ = 0;                               // who was heard last
    double spentInARow_ = 0;                       // by him, of his allowance
    Guest lastGuest_ = 0;
    engine::Duration now_{};
    engine::Duration lookedAtAll_{};
    bool hasMore_ = false;
};
