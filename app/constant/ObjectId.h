#pragma once

#include "proto/ObjectID.pb.h"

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

inline ObjectId toObjectId(const tutorial::ObjectID& message)
{
    return {message.objectid(), message.privateid()};
}

inline tutorial::ObjectID toMessage(ObjectId id)
{
    tutorial::ObjectID message;
    message.set_objectid(id.ObjectID);
    message.set_privateid(id.PrivateID);
    return message;
}

template <>
struct std::hash<ObjectId> {
    std::size_t operator()(ObjectId id) const
    {
        const auto both = (std::uint64_t(std::uint32_t(id.ObjectID)) << 32) | std::uint32_t(id.PrivateID);
        return std::hash<std::uint64_t>{}(both);
    }
};
