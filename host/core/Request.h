#pragma once

#include "engine/base/Database.h"
#include "net/CommandMessage.h"

#include <any>
#include <chrono>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <typeindex>
#include <utility>
#include <vector>

class Host;
class Request;

namespace google::protobuf {
class Descriptor;
}

// The calendar's time, since 1970. What happens late, after a restart, still happens with the time it was due.
using HostTime = std::chrono::milliseconds;

inline std::int64_t dayOf(HostTime time)  // counts up at midnight
{
    return std::chrono::floor<std::chrono::days>(time).count();
}

using PlayerId = std::int64_t;

// Ends a request: all that it did is taken back, then this answer goes out, if somebody asked.
struct Refused {
    std::optional<CommandMessage> answer;
    int err = 0;
};

// How a question is answered.
struct AnswerForm {
    const google::protobuf::Descriptor* record = nullptr;           // nothing for raw fields
    void (*writeError)(CommandMessage& answer, int err) = nullptr;  // with nothing else; none where no answer comes
    int group = 0;
    int action = 0;

    CommandMessage refusal(PlayerId player, int err) const;
};

// An answer names its error in a field `err`; a few records call it `error`, `result` or `actionBack`.
template <class Pb>
void setError(Pb& answer, int err)
{
    if constexpr (requires { answer.set_err(err); })
        answer.set_err(err);
    else if constexpr (requires { answer.set_error(err); })
        answer.set_error(err);
    else if constexpr (requires { answer.set_result(err); })
        answer.set_result(err);
    else
        answer.set_actionback(err);
}

struct PendingGoods;

// A part of the turn: what a feature gathers for one player and tells once at its end, behind the goods. Any struct that can be
// copied and has `void tell(Request&)` will do:
//
//     struct Progress { std::set<int> tasks; void tell(Request& request); };
//     request.part<Progress>().tasks.insert(task);
struct TurnPart {
    std::any content;
    void (*tell)(Request&, std::any& content);
};

// A turn happens as one: either all of it is kept and told, or nothing.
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
    std::map<std::pair<PlayerId, std::type_index>, std::shared_ptr<const void>> known;  // as of `knownSince`
    int knownSince = 0;                                                                 // by the changes of the world
    int notes = 0;                                                                      // changes that are nobody's belongings
};

// One player's side of a turn: what the player asked for, or what came about by itself.
class Request {
public:
    Request(Turn& turn, PlayerId player, const AnswerForm* form = nullptr)
        : player(player), now(turn.now), turn_(turn), form_(form && form->writeError ? form : nullptr)
    {}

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

    // The answer to what was asked. Changes of goods are told before it, as nearly every screen expects.
    template <class Pb>
    void reply(const Pb& answer)
    {
        sendGoods();
        replyFirst(answer);
    }
    // The answer where the changes of goods follow it.
    template <class Pb>
    void replyFirst(const Pb& answer)
    {
        send(written(answer));
        markAnswered();
    }
    // An answer of raw fields begins with an empty one. Whoever hears his answer together with others is only marked.
    void reply(CommandMessage answer);
    CommandMessage emptyAnswer(const google::protobuf::Descriptor* record = nullptr) const;
    void markAnswered() { isAnswered_ = true; }
    bool isAnswered() const { return isAnswered_; }

    template <class Pb>
    [[noreturn]] void refuse(Pb answer, int err) const
    {
        setError(answer, err);
        throw Refused{form_ ? std::optional{written(answer)} : std::nullopt, err};
    }
    // Where the answer says nothing but the error.
    [[noreturn]] void refuse(int err) const;

    // To this player, if online. Messages leave in the order of these calls, once everything is safe on disk.
    template <class Pb>
    void push(int group, int action, const Pb& body)
    {
        CommandMessage message{group, action, player};
        message.WritePb(body);
        send(std::move(message));
    }
    void send(CommandMessage message) { turn_.messages.emplace_back(player, std::move(message)); }

    void sendGoods();

    // The turn's part for this player, made when it is first asked for.
    template <class Part>
    Part& part() const
    {
        const auto tell = [](Request& request, std::any& content) { std::any_cast<Part&>(content).tell(request); };
        const auto entry = turn_.parts.try_emplace({player, typeid(Part)}, TurnPart{Part{}, tell}).first;
        return std::any_cast<Part&>(entry->second.content);
    }

    // Records of the world about this player, as any class that is made from a Request reads them. They are cached: read once
    // for all who ask, and anew only after something was written.
    template <class Records>
    std::shared_ptr<const Records> known() const
    {
        if (turn_.knownSince != db().changes()) {
            turn_.known.clear();
            turn_.knownSince = db().changes();
        }
        const std::pair<PlayerId, std::type_index> key{player, typeid(Records)};
        if (const auto entry = turn_.known.find(key); entry != turn_.known.end())
            return std::static_pointer_cast<const Records>(entry->second);
        auto records = std::make_shared<const Records>(*this);
        turn_.known.emplace(key, records);
        return records;
    }

    // Writes what is nobody's belonging, such as where a player looks: his city isn't reckoned anew for that.
    template <class... Values>
    void note(std::string_view sql, const Values&... values) const
    {
        const int before = db().changes();
        db().run(sql, values...);
        turn_.notes += db().changes() - before;
    }

private:
    template <class Pb>
    CommandMessage written(const Pb& answer) const
    {
        CommandMessage message = emptyAnswer(Pb::descriptor());
        message.WritePb(answer);
        return message;
    }

    Turn& turn_;
    const AnswerForm* form_;  // of the answer that the player waits for, if he does
    bool isAnswered_ = false;
};
