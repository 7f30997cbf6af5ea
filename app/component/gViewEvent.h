#pragma once

#include "app/component/EventSignal.h"

#include <functional>
#include <memory>
#include <vector>

// Carries notices that belong to no single manager. The events are the structs of app/component/events:
//
//     gViewEvent.dispatchEvent(event_initnotice{"BuffMgr"});
//     listeners_.push_back(gViewEvent.addEventListener<event_initnotice>([this](const auto& event) { ... }));
//
// A login leaves its listeners alone: they end with those who hold the handles.
class ViewEventBus {
public:
    template <class Event, class Call>
    engine::Listener addEventListener(Call call)
    {
        return signalOf<Event>().connect(std::move(call));
    }

    template <class Event>
    void dispatchEvent(const Event& event)
    {
        signalOf<Event>().dispatch(event);
    }

    template <class Event>
    bool hasEventListener() const
    {
        return signalOf<Event>().hasListeners();
    }

    // The back key closes the newest window, else the newest screen. Both say whether there was one.
    engine::Listener addBackEventView(std::function<void()> close) { return screens_.add(std::move(close)); }
    engine::Listener addBackSecondEventView(std::function<void()> close) { return windows_.add(std::move(close)); }
    bool dispatchLastEvent() { return screens_.callNewest(); }
    bool dispatchSecondLastEvent() { return windows_.callNewest(); }
    bool hasEventSecondListener() { return windows_.newest() != nullptr; }

private:
    class BackListeners {
    public:
        engine::Listener add(std::function<void()> close);
        bool callNewest();
        std::shared_ptr<std::function<void()>> newest();

    private:
        std::vector<std::weak_ptr<std::function<void()>>> listeners_;
    };

    template <class Event>
    static EventSignal<Event>& signalOf()
    {
        static EventSignal<Event> signal;
        return signal;
    }

    BackListeners screens_;
    BackListeners windows_;
};

inline ViewEventBus gViewEvent;
