#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"

#include <functional>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <map>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

// Answers one kind of question. It is made by one of the functions below.
struct Handler {
    std::function<void(Request&, CommandMessage&)> function;
    const google::protobuf::Descriptor* record = nullptr;  // what the question's body holds
    AnswerForm form;

    // Every question gets an answer: to stay without one is a fault.
    void answer(Request& request, CommandMessage& question) const;

    // For the few questions whose answer comes as that to another one, or in another group.
    Handler answeredLike(int question) &&;
    Handler answeredIn(int group) &&;
};

template <class Answer>
AnswerForm answerIn()
{
    return {Answer::descriptor(), [](CommandMessage& message, int err) {
                Answer answer;
                setError(answer, err);
                message.WritePb(answer);
            }};
}

// No game sends lists so long that they would hold up the others: BadMessage.
void checkLists(const google::protobuf::Message& record);

// Wraps a function that takes the decoded record of a question, or none for an empty body. A record that doesn't decode
// never reaches it. The answer is a record like the question's own, or the named one: handle<tutorial::MailList>(keepCopy).
// If the function fails, the player gets that record with an error.
template <class Answer = void, class Wish>
Handler handle(void (*answer)(Request&, const Wish&))
{
    return {[answer](Request& request, CommandMessage& message) {
                Wish wish;
                message.ReadPb(wish);
                checkLists(wish);
                answer(request, wish);
            },
            Wish::descriptor(), answerIn<std::conditional_t<std::is_void_v<Answer>, Wish, Answer>>()};
}

template <class Answer>
Handler handle(void (*answer)(Request&))
{
    return {[answer](Request& request, CommandMessage&) { answer(request); }, nullptr, answerIn<Answer>()};
}

// A function that only looks returns its answer.
template <class Answer, class Asked>
    requires(!std::is_void_v<Answer>)
Handler handle(Answer (*look)(Asked&))
{
    return {[look](Request& request, CommandMessage&) { request.reply(look(request)); }, nullptr, answerIn<Answer>()};
}

// For bodies of raw fields, which the function reads and writes itself.
inline Handler handleRaw(void (*answer)(Request&, CommandMessage&), void (*writeError)(CommandMessage& answer, int err))
{
    return {answer, nullptr, {nullptr, writeError}};
}

// For what a game only tells: no answer comes.
inline Handler handleSilently(void (*hear)(Request&))
{
    return {[hear](Request& request, CommandMessage&) { hear(request); }, nullptr, {}};
}

// A gift that each player gets once: a newcomer as soon as his city stands, others when they come back. So a feature's first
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
//     const Feature shop{schema, {{{CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY}, handle(buy)}}, firstGifts};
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

// A migration, for what a new column can't say, such as records that moved to another table: SQL that each world gets once, when
// all tables are there. In a new world it finds them empty. Its name stays for ever; several run in the order of their names.
class WorldChange : Registry<WorldChange> {
public:
    WorldChange(std::string name, std::string sql) : Registry(this, name), name(std::move(name)), sql(std::move(sql)) {}
    using Registry::all;

    const std::string name;
    const std::string sql;
};

// A required column that no schema has any more. Worlds lose it; whoever meets any other that he doesn't know has a world of
// a newer program before him, and leaves it alone.
class LostColumn : Registry<LostColumn> {
public:
    LostColumn(std::string table, std::string name) : Registry(this), table(std::move(table)), name(std::move(name)) {}
    using Registry::all;

    const std::string table, name;
};

// Told of one kind of moment in a player's game. The kinds follow.
template <class Moment>
class MomentListener : Registry<Moment> {
public:
    explicit MomentListener(void (*tell)(Request&)) : Registry<Moment>(static_cast<const Moment*>(this)), tell(tell) {}
    using Registry<Moment>::all;

    void (*const tell)(Request&);
};

// Told to a player unasked after each entry into the game, and each midnight that he spends in it.
struct EntryNotice : MomentListener<EntryNotice> {
    using MomentListener::MomentListener;
};

// Told at the end of a turn for each player whom it changed: whoever counts or ranks what a player has looks here, whatever
// it was that changed it.
struct TurnEnd : MomentListener<TurnEnd> {
    using MomentListener::MomentListener;
};

// Told behind all of these, when nobody changes anything any more: what follows from all that the player has is reckoned
// anew here, so no feature has to remember.
struct TurnSettled : MomentListener<TurnSettled> {
    using MomentListener::MomentListener;
};

// Done for a player before he is in the game, which asks for all that he has as soon as it begins.
struct BeforeEntry : MomentListener<BeforeEntry> {
    using MomentListener::MomentListener;
};

// Done at midnight for each player who is in the game.
struct DayBegins : MomentListener<DayBegins> {
    using MomentListener::MomentListener;
};

// Told when a player has come into the game, or left it.
struct PlayerCame : MomentListener<PlayerCame> {
    using MomentListener::MomentListener;
};

struct PlayerLeft : MomentListener<PlayerLeft> {
    using MomentListener::MomentListener;
};
