#pragma once

#include "app/component/EventSignal.h"

// A manager derives from it to announce changes of its own data. `Event` is a struct of the manager's own.
template <class Event>
class ModuleEvent {
public:
    // The listening ends with the handle.
    template <class Call>
    engine::Listener addModuleEventListener(Call call)
    {
        return moduleEvents_.connect(std::move(call));
    }

    void dispatchModuleEvent(const Event& event) { moduleEvents_.dispatch(event); }

private:
    EventSignal<Event> moduleEvents_;
};
