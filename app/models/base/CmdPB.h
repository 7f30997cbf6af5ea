#pragma once

#include "net/CommandMessage.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

namespace google::protobuf {
class Descriptor;
class Message;
class MessageLite;
}
class Svrconn;

using CommandCallback = std::function<void(CommandMessage&)>;

// Sends messages and reads them. Every message of the game goes through here.
namespace CmdPB {

void setSvrConn(Svrconn* svrconn);
void setTargetID(std::int64_t playerId);  // stands on every message from the first game entry on

// Writes the fields of a message in their order, and leaves sending it to whoever calls.
using Writer = std::function<void(CommandMessage&)>;

// Asks the host. Its answer, and no other, ends the player's wait, if he waits for it (see WaitingView), and is handed to
// `answered`. Nearly all questions are asked through `ask` in Ask.h, which reads the answer's record and shows its error.
void ask(int cmd, int question, const Writer& write, CommandCallback answered, const google::protobuf::Descriptor* record = nullptr);
// Asks without a function of its own: whoever has enrolled for answerOf(question) hears the answer, as he hears the same told unasked.
void ask(int cmd, int question);
void ask(int cmd, int question, const google::protobuf::MessageLite& wish);

// Tells the host something that has no answer of its own.
void sendpbtable(int cmd, int action);
void sendpbtable(int cmd, int action, const google::protobuf::MessageLite& body);

// Throws BadMessage for a number that no count or time of the game comes near: behind this edge nobody has to fear that
// a sum overflows.
void refuseAbsurdNumbers(const google::protobuf::Message& body);

// An empty body is an empty record. One that does not decode throws BadMessage: the connection drops that message.
template <class Body>
std::shared_ptr<Body> cmdbintotable(CommandMessage& message)
{
    auto body = std::make_shared<Body>();
    message.ReadPb(*body);
    refuseAbsurdNumbers(*body);
    return body;
}

// The argument that a handler takes: a message, a message to keep, or the raw bytes.
template <class Taken>
struct Reading {
    using Body = Taken;
    static const Taken& from(const std::shared_ptr<Taken>& body) { return *body; }
};
template <class Kept>
struct Reading<std::shared_ptr<Kept>> {
    using Body = Kept;
    static const std::shared_ptr<Kept>& from(const std::shared_ptr<Kept>& body) { return body; }
};

template <class Taken, class Call>
CommandCallback reading(Call call)
{
    if constexpr (std::is_same_v<Taken, CommandMessage>) {
        return call;
    } else {
        return [call = std::move(call)](CommandMessage& message) mutable {
            call(Reading<Taken>::from(cmdbintotable<typename Reading<Taken>::Body>(message)));
        };
    }
}

} // namespace CmdPB

// The handler of one kind of message. A member function tells by its argument what it wants: `const tutorial::X&`,
// `const std::shared_ptr<tutorial::X>&` to keep the record, `CommandMessage&` for raw fields, or nothing.
struct CommandHandler {
    int cmd;
    int action;
    CommandCallback callback;
    const google::protobuf::Descriptor* record = nullptr;  // what the body holds; nothing for raw fields

    CommandHandler(int group, int number, CommandCallback call) : cmd(group), action(number), callback(std::move(call)) {}

    template <class Owner, class Manager, class Taken>
    CommandHandler(int group, int number, Owner* owner, void (Manager::*handler)(Taken))
        : CommandHandler(group, number, CmdPB::reading<std::remove_cvref_t<Taken>>([owner, handler](auto& body) { (owner->*handler)(body); }))
    {
        if constexpr (!std::is_same_v<std::remove_cvref_t<Taken>, CommandMessage>)
            record = CmdPB::Reading<std::remove_cvref_t<Taken>>::Body::descriptor();
    }

    template <class Owner, class Manager>
    CommandHandler(int group, int number, Owner* owner, void (Manager::*handler)())
        : CommandHandler(group, number, [owner, handler](CommandMessage&) { (owner->*handler)(); })
    {}
};
