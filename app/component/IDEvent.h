#pragma once

#include "app/component/EventSignal.h"
#include "app/constant/ObjectId.h"

#include <map>

// A manager derives from it to announce changes of single objects. Listeners of exactly that object come first, then
// those of its whole category.
class IDEvent {
public:
    template <class Call>
    engine::Listener addObjectIDEventListener(int objectId, int privateId, Call call)
    {
        return objects_[checkedObject(objectId, privateId)].connect(std::move(call));
    }

    template <class Call>
    engine::Listener addCateIDEventListener(int cate, Call call)
    {
        return categories_[cate].connect(std::move(call));
    }

    void dispatchObjectIDEvent(ObjectId object);

    bool hasIDEventListeners() const;

private:
    static ObjectId checkedObject(int objectId, int privateId);

    std::map<ObjectId, EventSignal<ObjectId>> objects_;
    std::map<int, EventSignal<ObjectId>> categories_;
};
