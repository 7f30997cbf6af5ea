/*
 * Formats a line with fmt and passes it with its level to logText(). The formatting comes before
 * the level is looked at, so a line that is dropped still costs it.
 */
#pragma once

#include <fmt/core.h>

#include <string_view>

namespace engine {

enum class LogLevel { Debug, Info, Warning, Error };

// Drops a line below the least level, and one beyond its level's allowance: 100 at once, then one
// a second.
void logText(LogLevel level, std::string_view text);
void setLogLevel(LogLevel least);

template <class... Args>
void logDebug(fmt::format_string<Args...> text, Args&&... args)
{
    logText(LogLevel::Debug, fmt::format(text, std::forward<Args>(args)...));
}

template <class... Args>
void logInfo(fmt::format_string<Args...> text, Args&&... args)
{
    logText(LogLevel::Info, fmt::format(text, std::forward<Args>(args)...));
}

template <class... Args>
void logWarning(fmt::format_string<Args...> text, Args&&... args)
{
    logText(LogLevel::Warning, fmt::format(text, std::forward<Args>(args)...));
}

template <class... Args>
void logError(fmt::format_string<Args...> text, Args&&... args)
{
    logText(LogLevel::Error, fmt::format(text, std::forward<Args>(args)...));
}

} // namespace engine
