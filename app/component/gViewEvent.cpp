/*
 * Keeps the close actions for the back key, newest last, as weak pointers. The handle that add
 * returns owns the action, so dropping the handle withdraws it; calling it doesn't.
 */
#include "app/component/gViewEvent.h"

engine::Listener ViewEventBus::BackListeners::add(std::function<void()> close)
{
    auto kept = std::make_shared<std::function<void()>>(std::move(close));
    listeners_.push_back(kept);
    return engine::Listener{std::move(kept)};
}

std::shared_ptr<std::function<void()>> ViewEventBus::BackListeners::newest()
{
    // Handles may end in any order, so dead entries can lie anywhere, not just at the back.
    std::erase_if(listeners_, [](const auto& listener) { return listener.expired(); });
    return listeners_.empty() ? nullptr : listeners_.back().lock();
}

bool ViewEventBus::BackListeners::callNewest()
{
    // This shared pointer keeps the function alive while it runs, even if closing drops the
    // handle.
    const auto close = newest();
    if (close)
        (*close)();
    return close != nullptr;
}
