#pragma once

#include "engine/base/Database.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// Small things that the program remembers between its starts. Each is safe on disk when `set` returns,
// but for a full disk: that is no reason to stop what the player does.
class Preferences {
public:
    explicit Preferences(const std::filesystem::path& file);

    std::string text(std::string_view key, std::string_view otherwise = {}) const;
    std::int64_t integer(std::string_view key, std::int64_t otherwise = 0) const;
    double number(std::string_view key, double otherwise = 0) const;
    bool boolean(std::string_view key, bool otherwise = false) const;
    bool has(std::string_view key) const;

    void set(std::string_view key, std::string_view value);
    void set(std::string_view key, const char* value) { set(key, std::string_view{value}); }
    void set(std::string_view key, std::int64_t value);
    void set(std::string_view key, double value);
    void set(std::string_view key, int value) { set(key, std::int64_t{value}); }
    void set(std::string_view key, bool value) { set(key, std::int64_t{value}); }
    void remove(std::string_view key);

    // Many at once, for the price of one: each change by itself waits for the disk.
    void together(const std::function<void()>& changes);

private:
    template <class... Values>
    void change(std::string_view statement, const Values&... values);

    mutable Database database_;
};

// The player's own. A test puts one in memory in its place before anything uses it.
Preferences& preferences();
void usePreferences(std::unique_ptr<Preferences> replacement);

} // namespace engine
