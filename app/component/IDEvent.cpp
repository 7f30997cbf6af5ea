/*
 * Passes a changed object's ID to the listeners of that very object, then to those of its
 * category, each group behind its own key in a map. Subscribing creates an entry; it goes only
 * after a dispatch that leaves it without listeners.
 */
#include "app/component/IDEvent.h"

#include "app/logic/general/ItemLibClassify.h"

#include <algorithm>
#include <stdexcept>

namespace {

template <class Signals, class Key>
void dispatchTo(Signals& signals, const Key& key, ObjectId object)
{
    const auto found = signals.find(key);
    if (found == signals.end())
        return;
    found->second.dispatch(object);
    // A listener may have dispatched the same object and dropped the entry already.
    const auto after = signals.find(key);
    if (after != signals.end() && !after->second.hasListeners())
        signals.erase(after);
}

template <class Signals>
bool anyListens(const Signals& signals)
{
    // An entry outlives its last listener until its next dispatch, so a map that isn't empty
    // proves nothing and the signals themselves are asked.
    return std::any_of(signals.begin(), signals.end(), [](const auto& entry) { return entry.second.hasListeners(); });
}

} // namespace

void IDEvent::dispatchObjectIDEvent(ObjectId object)
{
    dispatchTo(objects_, object, object);
    if (!categories_.empty())
        dispatchTo(categories_, ItemLibClassify::GetCateIDOID(object.ObjectID), object);
}

bool IDEvent::hasIDEventListeners() const
{
    return anyListens(objects_) || anyListens(categories_);
}

ObjectId IDEvent::checkedObject(int objectId, int privateId)
{
    // Thrown before objects_[...] could create an entry for the refused key. The private ID isn't
    // checked.
    if (objectId == 0)
        throw std::invalid_argument("IDEvent:addOIDEventListener() - invalid objectid");
    return {objectId, privateId};
}
