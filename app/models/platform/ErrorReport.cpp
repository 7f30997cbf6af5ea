/*
 * Frames an error text with dashes, enciphers it and posts it over HTTP, ignoring the reply. The
 * handler that the second function installs writes each error to the log first, then sends it with
 * a running count and the game's version.
 */
#include "app/models/platform/ErrorReport.h"

#include "app/component/global.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/models/platform/RC4Encrypt.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "launcher/Launcher.h"

#include <fmt/core.h>

namespace {

constexpr auto reportSource = "1999";
// Goes out as the player's number while global.playerid is still 0.
constexpr std::int64_t nobody = 9999999;
const std::string line(40, '-');

} // namespace

void sendErrReport(const std::string& message)
{
    const std::string channel = Launcher::channel.empty() ? "" : Launcher::channel + ",";
    const std::string text = fmt::format("{}\nERROR: channel = {}{}\n{}", line, channel, message, line);
    HttpCmd::request(gNetAddress::SEND_ERROR_HTTP(),
                     {{"v", reportSource}, {"p", std::to_string(global.playerid != 0 ? global.playerid : nobody)}, {"m", RC4Encrypt::Encrypt(text)}},
                     [](const HttpCmd::Reply&) {});
}

void reportErrorsOfTheGame()
{
    engine::setErrorHandler([](const std::string& what) {
        engine::logError("{}", what);
        // The count rises before it is formatted, so a report's number includes the error it tells
        // of.
        sendErrReport(fmt::format("times = {},version = {},{}", ++Launcher::errorTimes, Launcher::gameVersion, what));
    });
}
