#pragma once

#include "engine/base/Database.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "host/core/Feature.h"
#include "host/core/SoundDate.h"
#include "net/NetServer.h"

#include <any>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <typeindex>
#include <utility>

// The city that a new player begins with: the first stones, or one that has seen some years.
enum class FirstCity { New = 1, Grown };

// Held by whoever lets players into a world: two hosts would each think themselves alone. Others may still look into it, and
// do something to it as a turn. Nothing for a world that is no file.
std::unique_ptr<engine::FileLock> lockWorld(const std::filesystem::path& world);

// The game server: one world in one file, and everybody who plays in it.
class Host {
public:
    Host(const std::filesystem::path& world, const engine::Scheduler& scheduler);
    ~Host();

    void accept(std::unique_ptr<Pipe> line) { server_.accept(std::move(line)); }

    // One turn: what is due and what was asked since the last one, or a part of it. The answers leave when it is all safe on
    // disk. True when more waits already.
    bool update();
    // Limits to what one guest may do to the others. Tests and a world of one's own have none.
    NetServer::Limits& limits() { return server_.limits; }

    HostTime now() const;
    engine::Database& db() { return db_; }

    // Does something as one turn, outside of any request. False when it failed, and nothing is kept of it.
    bool perform(PlayerId player, const std::function<void(Request&)>& action);

    // Another answer to one question, for tests that need the host to say something rare, or nothing.
    void answerInstead(int question, std::function<void(Request&, CommandMessage&)> answer);

    FirstCity firstCity = FirstCity::Grown;
    bool teaches = false;  // newcomers go through the lessons
    bool isShared = false;  // friends meet here: they want to tell each other apart
    bool lordsSpeak = false;  // those whom nobody plays
    bool lordsAttack = false;
    std::string address = "127.0.0.1";  // where the list of servers sends the clients
    int port = 18081;
    std::string cipherKey;  // of what games send to the services; empty while they send it plain
    bool sellsForPlayMoney = false;  // gold is had for the asking, as suits a world of one's own
    HostTime followedJump = std::chrono::days{1};  // when somebody sets this machine's clock during play
    bool takesNewKeys = false;       // whoever can read the world's file owns its accounts, whatever became of their keys

    bool isOnline(PlayerId player) const { return online_.contains(player); }
    std::vector<PlayerId> online() const;

    const Handler* handlerOf(const CommandMessage& message) const;

    // A feature's cache from turn to turn, in any struct of its own. Nothing is lost with it.
    template <class Memory>
    Memory& memory()
    {
        return std::any_cast<Memory&>(memories_.try_emplace(typeid(Memory), Memory{}).first->second);
    }

private:
    using Guest = NetServer::Guest;

    struct Session {
        std::map<PlayerId, int> offered;  // the roles that the login gave out, with their keys
        PlayerId player = 0;
        bool hasJoined = false;  // as a new player
        std::int64_t day = 0;    // that has begun for him
    };

    void turn();
    void forgetTurn(const engine::DiskError& error);
    void letAllComeAnew();  // games count down by themselves, and hear how long everything takes as they enter
    // The time to reckon with: what is still due after an absence comes first.
    HostTime reckoned() const;

    // One step that is kept whole or not at all.
    enum class Outcome { Done, Refused, Failed };
    Outcome attempt(HostTime now, PlayerId player, const std::function<void(Request&)>& step, const AnswerForm* form = nullptr);
    void deliver(Turn& turn);
    void workOffDue(const std::function<bool()>& isLate);
    void answer(Guest guest, CommandMessage message);
    void login(Guest guest, Session& session, CommandMessage& message);
    void enter(Guest guest, Session& session, CommandMessage& message);
    bool mayJoinFrom(const std::string& place);
    static PlayerId checkedPlayer(const Session& session, CommandMessage& message);  // 0 for the wrong key
    void kickOff(Guest guest, int why);
    // Guests who must leave: their server or player has been closed meanwhile, perhaps by another program.
    std::vector<Guest> unwantedGuests();
    // For whom midnight has passed. A game asks for everything then, so they take turns.
    std::vector<PlayerId> nextOfYesterday();
    void beginDay(PlayerId player);
    // Everything that was done is safe from here on, and may be told.
    void finish(engine::Transaction& transaction);
    void leave(Guest guest);
    PlayerId forget(Guest guest);  // whom he played, if he was in the game
    void tellFarewell(PlayerId player);

    engine::Database db_;
    const engine::Scheduler& scheduler_;
    mutable SoundDate date_;
    std::map<std::pair<int, int>, Handler> answers_;
    NetServer server_;
    std::map<Guest, Session> sessions_;
    std::map<PlayerId, Guest> online_;
    std::vector<std::pair<Guest, CommandMessage>> outgoing_;  // until the turn is safe on disk
    std::vector<Guest> dismissed_;
    std::set<Guest> involved_;         // in this turn
    std::vector<PlayerId> left_;       // in this turn
    std::vector<PlayerId> farewells_;  // that a failed turn still owes
    std::optional<HostTime> nextDue_;  // nothing: look
    engine::Duration lastLookRound_{};
    std::map<std::type_index, std::any> memories_;
    std::map<std::string, engine::Allowance> newcomers_;  // by address
    std::optional<int> changesAtFailure_;                 // of the database, when a turn last couldn't be kept
    engine::Duration restsUntil_{};
};
