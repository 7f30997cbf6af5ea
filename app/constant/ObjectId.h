#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>

// Names one thing: what it is, and which of them. Things owned once have the `PrivateID` 0.
struct ObjectId {
    int ObjectID = 0;
    int PrivateID = 0;

    auto operator<=>(const ObjectId&) const = default;
    explicit operator bool() const { return ObjectID != 0; }
};

// Templates, so that the tables and the battle rules can use object ids without the messages.
template <class Message>
ObjectId toObjectId(const Message& message)
{
    return {message.objectid(), message.privateid()};
}

template <class Message>
void setObjectId(Message* message, ObjectId id)
{
    message->set_objectid(id.ObjectID);
    message->set_privateid(id.PrivateID);
}

template <>
struct std::hash<ObjectId> {
    std::size_t operator()(ObjectId id) const
    {
        const auto both = (std::uint64_t(std::uint32_t(id.ObjectID)) << 32) | std::uint32_t(id.PrivateID);
        return std::hash<std::uint64_t>{}(both);
    }
};
