#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"

#include <functional>
#include <google/protobuf/descriptor.h>
#include <map>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

struct Handler {
    std::function<void(Request&, CommandMessage&)> answer;
    const google::protobuf::Descriptor* record = nullptr;  // what the body holds
    std::function<void(Request&, int err)> failed;         // so that nobody waits for an answer that doesn't come
};

template <class Answer>
std::function<void(Request&, int)> answerWithError(int action)
{
    return [action](Request& request, int err) {
        Answer answer;
        setError(answer, err);
        request.replyFirst(action, answer);
    };
}

// Wraps a function that takes the decoded record of a request, or none for an empty body. A record that doesn't decode
// never reaches it.
template <class Pb>
Handler handle(void (*answer)(Request&, const Pb&))
{
    return {[answer](Request& request, CommandMessage& message) {
                Pb record;
                message.ReadPb(record);
                answer(request, record);
            },
            Pb::descriptor(), nullptr};
}

inline Handler handle(void (*answer)(Request&))
{
    return {[answer](Request& request, CommandMessage&) { answer(request); }, nullptr, nullptr};
}

// The same, with the action of its answer. If the function fails, the player gets that answer with an error. It is a record
// like the request's own, or the named one: handle<tutorial::ShopPB>(buy, STC_REQUEST_SHOP_BUY_BACK).
template <class Answer = void, class Pb>
Handler handle(void (*answer)(Request&, const Pb&), int back)
{
    Handler handler = handle(answer);
    handler.failed = answerWithError<std::conditional_t<std::is_void_v<Answer>, Pb, Answer>>(back);
    return handler;
}

template <class Answer>
Handler handle(void (*answer)(Request&), int back)
{
    Handler handler = handle(answer);
    handler.failed = answerWithError<Answer>(back);
    return handler;
}

// For a body of raw fields, which the function reads itself.
inline Handler handleRaw(void (*answer)(Request&, CommandMessage&))
{
    return {answer, nullptr, nullptr};
}

// What each player gets once: a newcomer as soon as his city stands, others when they come back. So a feature's first
// gifts also reach players who are older than it. Its name stays for ever.
class Gift : Registry<Gift> {
public:
    Gift(std::string name, void (*give)(Request&)) : Registry(this, name), name(std::move(name)), give(give) {}
    using Registry::all;

    const std::string name;
    void (*const give)(Request&);
};

// One feature of the host: what it keeps, what it answers by (group, action), and what it gives each player once.
//
//     const Feature shop{schema, {{{CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY}, handle(buy, STC_REQUEST_SHOP_BUY_BACK)}}, firstGifts};
//
// A table names its player in a column `player`. The schema says how tables look now: columns that it has got since then
// are added to older worlds, with their default in the rows that are there.
class Feature : Registry<Feature> {
public:
    using Answers = std::map<std::pair<int, int>, Handler>;

    Feature(std::string schema, Answers answers) : Registry(this), schema(std::move(schema)), answers(std::move(answers)) {}
    // The gift has the name of the feature's first table.
    Feature(std::string schema, Answers answers, void (*gift)(Request&)) : Feature(std::move(schema), std::move(answers))
    {
        gift_.emplace(firstTable(), gift);
    }
    using Registry::all;

    const std::string schema;
    const Answers answers;

private:
    std::string firstTable() const;

    std::optional<Gift> gift_;
};

// What a new column can't say, such as records that moved to another table: SQL that each world gets once, when all tables
// are there. In a new world it finds them empty. Its name stays for ever; several run in the order of their names.
class WorldChange : Registry<WorldChange> {
public:
    WorldChange(std::string name, std::string sql) : Registry(this, name), name(std::move(name)), sql(std::move(sql)) {}
    using Registry::all;

    const std::string name;
    const std::string sql;
};

// Told to a player unasked after each entry into the game.
class EntryNotice : Registry<EntryNotice> {
public:
    explicit EntryNotice(void (*send)(Request&)) : Registry(this), send(send) {}
    using Registry::all;

    void (*const send)(Request&);
};

// Told at the end of a turn for each player whom it changed: whoever counts or ranks what a player has looks here, whatever
// it was that changed it.
class TurnEnd : Registry<TurnEnd> {
public:
    explicit TurnEnd(void (*tell)(Request&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&);
};

// Told when a player has left the game.
class PlayerLeft : Registry<PlayerLeft> {
public:
    explicit PlayerLeft(void (*tell)(Request&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&);
};
