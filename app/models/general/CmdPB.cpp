/*
 * Sends commands over one shared connection. The public functions differ in what they write into
 * the message; send() stamps it with command, action and target id and hands it on. setSvrConn()
 * has to come first and setTargetID() after it, because setting a connection puts the id back to
 * 0.
 */
#include "app/models/general/CmdPB.h"

#include "app/models/general/Svrconn.h"

#include <google/protobuf/message_lite.h>

#include <stdexcept>

namespace {

Svrconn* connection = nullptr;
std::int64_t targetID = 0;

void send(int cmd, int action, const std::function<void(CommandMessage&)>& write)
{
    if (!connection)
        throw std::logic_error("CmdPB has no connection");
    CommandMessage message{cmd, action, targetID};
    write(message);
    connection->sendcmd(message);
}

} // namespace

void CmdPB::setSvrConn(Svrconn* svrconn)
{
    // After a null connection each send throws, before its write callback has run.
    connection = svrconn;
    targetID = 0;
}

void CmdPB::setTargetID(std::int64_t playerId)
{
    targetID = playerId;
}

void CmdPB::sendpbtable(int cmd, int action)
{
    send(cmd, action, [](CommandMessage&) {});
}

void CmdPB::sendpbtable(int cmd, int action, const google::protobuf::MessageLite& body)
{
    send(cmd, action, [&](CommandMessage& message) { message.WritePb(body); });
}

void CmdPB::sendcmdcallback(int cmd, int action, const std::function<void(CommandMessage&)>& write)
{
    send(cmd, action, write);
}

void CmdPB::sendcmdcallbackWidthTable(int cmd, int action, const std::function<void(CommandMessage&)>& write,
                                      const google::protobuf::MessageLite& body)
{
    send(cmd, action, [&](CommandMessage& message) {
        write(message);
        message.WritePb(body);
    });
}
