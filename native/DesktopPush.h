#pragma once

#include "engine/base/Signal.h"
#include "native/NativePush.h"

#include <functional>

// Shows what is due through the desktop's own notifications, while nobody can see the game. A closed program can't speak.
class DesktopPush final : public NativePush {
public:
    using Show = std::function<void(const std::string& text)>;
    explicit DesktopPush(std::function<bool()> isHidden, Show show = notify);

    void add(std::int64_t delay, const std::string& text, std::int64_t key, const std::string& name) override;
    void remove(std::int64_t key, const std::string& name) override;

    static void notify(const std::string& text);

private:
    std::function<bool()> isHidden_;
    Show show_;
    std::multimap<std::pair<std::int64_t, std::string>, engine::Listener> due_;
};
