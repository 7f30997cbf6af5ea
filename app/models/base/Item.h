#pragma once

#include "app/constant/ObjectId.h"

// Something that carries an object id: an owned thing, or a manager that stands for its current object.
class Item {
public:
    Item() = default;
    explicit Item(ObjectId id) : ObjectID_(id.ObjectID), PrivateID_(id.PrivateID) {}

    int GetObjectID() const { return ObjectID_; }
    void SetObjectID(int objectId) { ObjectID_ = objectId; }
    int GetPrivateID() const { return PrivateID_; }
    void SetPrivateID(int privateId) { PrivateID_ = privateId; }
    ObjectId id() const { return {ObjectID_, PrivateID_}; }

    int ObjectID_ = 0;
    int PrivateID_ = 0;
};
