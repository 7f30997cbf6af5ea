#include "engine/base/Log.h"

#include "engine/base/Allowance.h"
#include "engine/base/Errors.h"

#include <map>
#include <mutex>
#include <optional>
#include <utility>

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

namespace engine {

namespace {

// Standard output belongs to the answers of `realm --control`.
spdlog::logger& logger()
{
    static const auto instance = [] {
        auto created = spdlog::stderr_color_mt("realm");
        created->set_pattern("%Y-%m-%d %H:%M:%S.%e %^%l%$ %v");
        return created;
    }();
    return *instance;
}

spdlog::level::level_enum toSpdlog(LogLevel level)
{
    switch (level) {
    case LogLevel::Debug: return spdlog::level::debug;
    case LogLevel::Info: return spdlog::level::info;
    case LogLevel::Warning: return spdlog::level::warn;
    case LogLevel::Error: break;
    }
    return spdlog::level::err;
}

// Others can cause most lines, as many as they like, and a log that fills the disk ends more than the log. How many of a level
// were left out since the last one, or nothing when this one is left out, too.
std::optional<int> linesLeftOut(LogLevel level)
{
    struct Pace {
        Allowance allowance{100, 1};
        int leftOut = 0;
    };
    static std::mutex mutex;
    static std::map<LogLevel, Pace> paces;
    const std::lock_guard lock{mutex};
    Pace& pace = paces[level];
    if (pace.allowance.take(Clock{}.now()))
        return std::exchange(pace.leftOut, 0);
    ++pace.leftOut;
    return std::nullopt;
}

ErrorHandler& errorHandler()
{
    static ErrorHandler handler;
    return handler;
}

// Much of what is logged was written by others. It stays one line, and commands nobody's terminal.
std::string harmless(std::string_view text)
{
    const auto isLongControl = [text](std::size_t first) {  // C2 80 to C2 9F
        return first + 1 < text.size() && text[first] == '\xC2' && text[first + 1] >= '\x80' && text[first + 1] <= '\x9F';
    };
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto code = static_cast<unsigned char>(text[i]);
        if (text[i] == '\n')
            result += "\\n";
        else if (code < 0x20 || code == 0x7F || isLongControl(i) || (i > 0 && isLongControl(i - 1)))
            result += fmt::format("\\x{:02x}", code);
        else
            result += text[i];
    }
    return result;
}

std::string describe(const std::exception_ptr& error)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return known.what();
    } catch (...) {
        return "unknown error";
    }
}

} // namespace

void logText(LogLevel level, std::string_view text)
{
    if (!logger().should_log(toSpdlog(level)))
        return;
    const auto leftOut = linesLeftOut(level);
    if (!leftOut)
        return;
    if (*leftOut > 0)
        logger().log(toSpdlog(level), "{} more of these were left out", *leftOut);
    logger().log(toSpdlog(level), harmless(text));
}

void setLogLevel(LogLevel least)
{
    logger().set_level(toSpdlog(least));
}

void setErrorHandler(ErrorHandler handler)
{
    errorHandler() = std::move(handler);
}

void reportError(const std::exception_ptr& error)
{
    const std::string what = describe(error);
    logError("{}", what);
    if (errorHandler())
        errorHandler()(what);
}

} // namespace engine
