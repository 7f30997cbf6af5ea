#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// Notifications that the system shows while nobody looks at the game. By itself it only keeps them; a window's game has DesktopPush.
class NativePush {
public:
    struct Notification {
        std::int64_t delay;  // seconds
        std::string text;
    };

    virtual ~NativePush() = default;
    virtual void add(std::int64_t delay, const std::string& text, std::int64_t key, const std::string& name);
    virtual void remove(std::int64_t key, const std::string& name);  // all of that key and name

    virtual std::string token() const { return token_; }
    virtual void setToken(const std::string& token) { token_ = token; }

    const std::vector<Notification>& scheduled(std::int64_t key, const std::string& name);

private:
    std::map<std::pair<std::int64_t, std::string>, std::vector<Notification>> scheduled_;
    std::string token_;
};

NativePush& nativePush();
void useNativePush(NativePush* push);  // nullptr: the desktop's own
