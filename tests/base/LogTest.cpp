/*
 * Checks how logText writes control characters, by turning stderr into a temporary file for one
 * call.
 */
#include "engine/base/Log.h"

#include <doctest/doctest.h>

#include <cstdio>
#include <string>

#include <unistd.h>

using namespace engine;

namespace {

// What somebody at a terminal would be sent.
std::string logged(std::string_view text)
{
    const int screen = ::dup(STDERR_FILENO);
    std::FILE* const log = std::tmpfile();
    ::dup2(::fileno(log), STDERR_FILENO);
    logText(LogLevel::Error, text);
    ::dup2(screen, STDERR_FILENO);
    ::close(screen);
    std::string line(1000, ' ');
    // Reads from offset 0, wherever writing left the file's position, and trims the line to what
    // was read.
    line.resize(static_cast<std::size_t>(::pread(::fileno(log), line.data(), line.size(), 0)));
    std::fclose(log);
    return line;
}

}  // namespace

TEST_CASE("text of others stays one line of the log and commands no terminal")
{
    // The last case has printable characters that share the bytes C2 and 9B with the controls
    // above and must stay whole.
    const std::pair<std::string, std::string> cases[]{
        {"Anna\nerror: the host burns", "Anna\\nerror: the host burns"},
        {"\x1B[2J\x7F", "\\x1b[2J\\x7f"},
        {"\xC2\x80 \xC2\x9B"
         "2J",
         "\\xc2\\x80 \\xc2\\x9b2J"},
        {"50 \xC2\xA3, \xE5\x9B\x9B, \xD0\x9B", "50 \xC2\xA3, \xE5\x9B\x9B, \xD0\x9B"},
    };
    for (const auto& [text, line] : cases)
        CHECK(logged(text).ends_with(" " + line + "\n"));
}
