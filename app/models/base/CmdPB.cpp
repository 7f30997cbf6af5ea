/*
 * Builds outgoing messages for the connection and checks the numbers of decoded ones. Questions
 * and plain sends both pass through written, which stamps the shared target id and runs the
 * writer, and then go to Svrconn. setSvrConn must come before the first of them. In the other
 * direction, cmdbintotable calls refuseAbsurdNumbers, which walks a record and its nested
 * messages.
 */
#include "app/models/base/CmdPB.h"

#include "app/models/base/Svrconn.h"

#include <google/protobuf/message.h>

#include <cmath>
#include <stdexcept>

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

// This is 2^50, below the 2^53 up to which a double holds every integer, and thousands of such
// numbers still fit into a 64-bit sum.
constexpr double largest = 1LL << 50;

void check(double number)
{
    // Every comparison with NaN is false, so the negated form refuses it, while a plain > would
    // let it pass.
    if (!(std::abs(number) <= largest))  // nor is NaN
        throw BadMessage{"a number out of this world"};
}

// Levels and ids, to which something may still be added.
void checkSmall(std::int32_t number)
{
    // Widened first, because the absolute value of the smallest 32-bit number does not fit into 32
    // bits. The limit leaves about 147 million to add.
    if (std::abs(std::int64_t{number}) > 2'000'000'000)
        throw BadMessage{"a number out of this world"};
}

void checkField(const Message& body, const FieldDescriptor* field)
{
    const auto& reflection = *body.GetReflection();
    // Reflection has separate getters for single and repeated fields, and calling the wrong kind
    // is a fatal error.
    const bool isMany = field->is_repeated();
    const int count = isMany ? reflection.FieldSize(body, field) : 1;
    for (int i = 0; i < count; ++i) {
        switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
            checkSmall(isMany ? reflection.GetRepeatedInt32(body, field, i) : reflection.GetInt32(body, field));
            break;
        case FieldDescriptor::CPPTYPE_INT64:
            check(static_cast<double>(isMany ? reflection.GetRepeatedInt64(body, field, i) : reflection.GetInt64(body, field)));
            break;
        case FieldDescriptor::CPPTYPE_DOUBLE: check(isMany ? reflection.GetRepeatedDouble(body, field, i) : reflection.GetDouble(body, field)); break;
        case FieldDescriptor::CPPTYPE_MESSAGE:
            CmdPB::refuseAbsurdNumbers(isMany ? reflection.GetRepeatedMessage(body, field, i) : reflection.GetMessage(body, field));
            break;
        // All elements of a field share one type, so the first of an unexamined type settles the
        // rest.
        default: return;
        }
    }
}

Svrconn* connection = nullptr;
std::int64_t targetID = 0;

CommandMessage written(int cmd, int action, const CmdPB::Writer& write)
{
    if (!connection)
        throw std::logic_error("CmdPB has no connection");
    CommandMessage message{cmd, action, targetID};
    write(message);
    return message;
}

} // namespace

void CmdPB::refuseAbsurdNumbers(const Message& body)
{
    std::vector<const FieldDescriptor*> fields;
    // Lists only fields that are set, so an empty record passes.
    body.GetReflection()->ListFields(body, &fields);
    for (const FieldDescriptor* field : fields)
        checkField(body, field);
}

void CmdPB::setSvrConn(Svrconn* svrconn)
{
    connection = svrconn;
    // Messages carry target 0 again until setTargetID is called for the new connection.
    targetID = 0;
}

void CmdPB::setTargetID(std::int64_t playerId)
{
    targetID = playerId;
}

void CmdPB::ask(int cmd, int question, const Writer& write, CommandCallback answered, const google::protobuf::Descriptor* record)
{
    const CommandMessage message = written(cmd, question, write);
    connection->ask(message, std::move(answered), record);
}

void CmdPB::ask(int cmd, int question)
{
    ask(cmd, question, [](CommandMessage&) {}, {});
}

void CmdPB::ask(int cmd, int question, const google::protobuf::MessageLite& wish)
{
    // Capturing by reference is enough, because the writer runs before this call returns.
    ask(cmd, question, [&](CommandMessage& message) { message.WritePb(wish); }, {});
}

void CmdPB::sendpbtable(int cmd, int action)
{
    const CommandMessage message = written(cmd, action, [](CommandMessage&) {});
    connection->sendcmd(message);
}

void CmdPB::sendpbtable(int cmd, int action, const google::protobuf::MessageLite& body)
{
    const CommandMessage message = written(cmd, action, [&](CommandMessage& fields) { fields.WritePb(body); });
    connection->sendcmd(message);
}
