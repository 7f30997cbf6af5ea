#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"

namespace engine {

// Stands for something that goes on until its owner loses interest: a subscription, a timer, an action.
// It ends when the handle dies, so nobody has to remember to clean up.
class [[nodiscard]] Listener {
public:
    Listener() = default;
    explicit Listener(std::shared_ptr<void> token) : token_(std::move(token)) {}
    Listener(Listener&&) noexcept = default;
    Listener& operator=(Listener&&) noexcept = default;

    void end() { token_.reset(); }
    explicit operator bool() const { return token_ != nullptr; }

private:
    std::shared_ptr<void> token_;
};

// Calls everybody who connected, in the order of connecting. During a dispatch listeners may come (they wait for the
// next one), go (they are not called any more), dispatch again, and even destroy the signal.
template <class... Args>
class Signal {
public:
    using Slot = std::function<void(Args...)>;

    Signal() = default;
    Signal(Signal&&) noexcept = default;
    Signal& operator=(Signal&&) noexcept = default;

    Listener connect(Slot slot)
    {
        if (!slots_)
            slots_ = std::make_shared<Slots>();
        auto kept = std::make_shared<Slot>(std::move(slot));
        // A signal that is hardly ever dispatched must forget those who went, too.
        if (slots_->entries.size() == slots_->entries.capacity() && slots_->depth == 0)
            slots_->forgetEnded();
        slots_->entries.push_back(kept);
        return Listener{std::move(kept)};
    }

    void dispatch(Args... args)
    {
        if (!slots_)
            return;
        const auto slots = slots_;
        ++slots->depth;
        const std::size_t count = slots->entries.size();
        bool someEnded = false;
        for (std::size_t i = 0; i < count; ++i) {
            const std::shared_ptr<Slot> slot = slots->entries[i].lock();
            if (slot)
                guarded([&] { (*slot)(args...); });
            else
                someEnded = true;
        }
        if (--slots->depth == 0 && someEnded)
            slots->forgetEnded();
    }

    bool hasListeners() const
    {
        return slots_ && std::any_of(slots_->entries.begin(), slots_->entries.end(), [](const auto& entry) { return !entry.expired(); });
    }

private:
    struct Slots {
        std::vector<std::weak_ptr<Slot>> entries;
        int depth = 0;

        void forgetEnded()
        {
            std::erase_if(entries, [](const auto& entry) { return entry.expired(); });
        }
    };
    std::shared_ptr<Slots> slots_;
};

} // namespace engine
