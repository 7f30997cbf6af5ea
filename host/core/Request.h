#pragma once

#include "engine/base/Database.h"
#include "net/CommandMessage.h"

#include <chrono>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

class Host;

// The calendar's time, since 1970. What happens late, after a restart, still happens with the time it was due.
using HostTime = std::chrono::milliseconds;

using PlayerId = std::int64_t;

// Ends a request: all that it did is taken back, then this answer goes out.
struct Refused {
    CommandMessage answer;
};

struct PendingGoods;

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
};

// One player's side of a turn: what the player asked for, or what came about by itself.
class Request {
public:
    Request(Turn& turn, PlayerId player, int group = 0) : player(player), now(turn.now), turn_(turn), group_(group)
    {
        turn.players.insert(player);
    }

    const PlayerId player;
    const HostTime now;

    engine::Database& db() const { return turn_.db; }
    Host& host() const { return turn_.host; }
    Turn& turn() const { return turn_; }
    Request as(PlayerId other) const { return Request{turn_, other}; }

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
        answer.set_err(err);
        CommandMessage message{group_, action, player};
        message.WritePb(answer);
        throw Refused{std::move(message)};
    }

    void sendGoods();

private:
    Turn& turn_;
    int group_;
};
