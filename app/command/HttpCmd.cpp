/*
 * Sends a request to the replacement service if one is set, otherwise through the engine's HTTP. A
 * build without engine/net/Http.h gets answers only from the service.
 */
#include "app/command/HttpCmd.h"

#include "engine/base/Scheduler.h"
#if __has_include("engine/net/Http.h")
#include "engine/net/Http.h"
#endif

#include <map>

namespace {

HttpCmd::Service service;

// Holds the Listener of each open request under its number until the reply comes.
[[maybe_unused]] std::map<int, engine::Listener> underWay;
[[maybe_unused]] int lastRequest = 0;

} // namespace

void HttpCmd::request(const std::string& address, Callback callback)
{
    request(address, {}, std::move(callback));
}

void HttpCmd::request(const std::string& address, [[maybe_unused]] const std::vector<std::pair<std::string, std::string>>& form,
                      Callback callback)
{
    if (service) {
        // The service answers at once, but the reply is posted, so the callback doesn't run inside
        // request().
        engine::scheduler().post([reply = service(address), callback = std::move(callback)] { callback(reply); });
        return;
    }
#if __has_include("engine/net/Http.h")
    const int number = ++lastRequest;
    underWay[number] = engine::sendHttp({.url = address, .form = form},
                                        [number, callback = std::move(callback)](const engine::HttpReply& reply) {
                                            // Moved out before the erase, so the Listener lives
                                            // until the callback has returned, while the map no
                                            // longer knows the request.
                                            const engine::Listener done = std::move(underWay[number]);
                                            underWay.erase(number);
                                            callback({reply.status, reply.body});
                                        });
#endif
}

void HttpCmd::useService(Service replacement)
{
    service = std::move(replacement);
}
