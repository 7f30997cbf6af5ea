#pragma once

#include "engine/base/Database.h"
#include "net/CommandMessage.h"

#include <any>
#include <chrono>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <typeindex>
#include <utility>
#include <vector>

class Host;
class Request;

// The calendar's time, since 1970. What happens late, after a restart, still happens with the time it was due.
using HostTime = std::chrono::milliseconds;

using PlayerId = std::int64_t;

// Ends a request: all that it did is taken back, then this answer goes out.
struct Refused {
    CommandMessage answer;
    int err = 0;
};

// An answer names its error in a field `err`; a few records call it `error` or `result`.
template <class Pb>
void setError(Pb& answer, int err)
{
    if constexpr (requires { answer.set_err(err); })
        answer.set_err(err);
    else if constexpr (requires { answer.set_error(err); })
        answer.set_error(err);
    else
        answer.set_result(err);
}

struct PendingGoods;

// What a feature gathers during a turn for one player and tells once at its end, behind the goods. Any struct that can be
// copied and has `void tell(Request&)` will do:
//
//     struct Progress { std::set<int> tasks; void tell(Request& request); };
//     request.part<Progress>().tasks.insert(task);
struct TurnPart {
    std::any content;
    void (*tell)(Request&, std::any& content);
};

// What happens as one: either all of it is kept and told, or nothing.
struct Turn {
    Turn(Host& host, engine::Database& db, HostTime now);
    ~Turn();
    Turn(const Turn&) = delete;

    Host& host;
    engine::Database& db;
    HostTime now;
    std::vector<std::pair<PlayerId, CommandMessage>> messages;
    std::set<PlayerId> players;  // whose belongings may have changed
    std::map<PlayerId, PendingGoods> goods;
    std::map<std::pair<PlayerId, std::type_index>, TurnPart> parts;
};

// One player's side of a turn: what the player asked for, or what came about by itself.
class Request {
public:
    Request(Turn& turn, PlayerId player, int group = 0) : player(player), now(turn.now), turn_(turn), group_(group) {}

    const PlayerId player;
    const HostTime now;

    engine::Database& db() const { return turn_.db; }
    Host& host() const { return turn_.host; }
    Turn& turn() const { return turn_; }

    // Acts for another player: his city is reckoned anew after the turn.
    Request as(PlayerId other) const
    {
        turn_.players.insert(other);
        return about(other);
    }
    // Only looks at another player, which costs nothing more.
    Request about(PlayerId other) const { return Request{turn_, other}; }
    // Speaks to another player, if online.
    template <class Pb>
    void tell(PlayerId other, int group, int action, const Pb& body) const
    {
        about(other).push(group, action, body);
    }

    // The answer to the request. Changes of goods are told before it, as nearly every screen expects.
    template <class Pb>
    void reply(int action, const Pb& body)
    {
        sendGoods();
        replyFirst(action, body);
    }
    // The answer where the changes of goods follow it.
    template <class Pb>
    void replyFirst(int action, const Pb& body)
    {
        push(group_, action, body);
    }

    // To this player, if online. Messages leave in the order of these calls, once everything is safe on disk.
    template <class Pb>
    void push(int group, int action, const Pb& body)
    {
        CommandMessage message{group, action, player};
        message.WritePb(body);
        send(std::move(message));
    }
    void send(CommandMessage message) { turn_.messages.emplace_back(player, std::move(message)); }

    template <class Pb>
    [[noreturn]] void refuse(int action, Pb answer, int err) const
    {
        setError(answer, err);
        CommandMessage message{group_, action, player};
        message.WritePb(answer);
        throw Refused{std::move(message), err};
    }

    void sendGoods();

    // This player's part of the turn, made when it is first asked for.
    template <class Part>
    Part& part() const
    {
        const auto tell = [](Request& request, std::any& content) { std::any_cast<Part&>(content).tell(request); };
        const auto entry = turn_.parts.try_emplace({player, typeid(Part)}, TurnPart{Part{}, tell}).first;
        return std::any_cast<Part&>(entry->second.content);
    }

private:
    Turn& turn_;
    int group_;
};
