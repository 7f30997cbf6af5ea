#pragma once

#include "engine/base/Signal.h"

#include <type_traits>
#include <utility>

// Listeners of one kind of event. A listener takes the event or nothing; one that returns false ends this dispatch for
// those after it.
template <class Event>
class EventSignal {
public:
    template <class Call>
    engine::Listener connect(Call call)
    {
        return signal_.connect([call = std::move(call)](const Event& event, bool& goesOn) mutable {
            if (goesOn)
                goesOn = answer(call, event);
        });
    }

    void dispatch(const Event& event)
    {
        bool goesOn = true;
        signal_.dispatch(event, goesOn);
    }

    bool hasListeners() const { return signal_.hasListeners(); }

private:
    template <class Call>
    static bool answer(Call& call, const Event& event)
    {
        if constexpr (std::is_invocable_r_v<bool, Call&, const Event&>) {
            return call(event);
        } else if constexpr (std::is_invocable_v<Call&, const Event&>) {
            call(event);
        } else if constexpr (std::is_invocable_r_v<bool, Call&>) {
            return call();
        } else {
            call();
        }
        return true;
    }

    engine::Signal<const Event&, bool&> signal_;
};
