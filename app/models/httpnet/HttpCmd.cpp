/*
 * Sends web requests and hands each reply to its callback, after asking an installed service first
 * if there is one.
 */
#include "app/models/httpnet/HttpCmd.h"

#include "app/component/global.h"
#include "engine/base/Scheduler.h"
#include "engine/net/Http.h"

#include <map>

namespace {

HttpCmd::Service service;

// The listener of a request stays here under its number until the reply comes.
std::map<int, engine::Listener> underWay;
int lastRequest = 0;

} // namespace

void HttpCmd::request(const std::string& address, Callback callback)
{
    request(address, {}, std::move(callback));
}

void HttpCmd::request(const std::string& address, const std::vector<std::pair<std::string, std::string>>& form, Callback callback)
{
    if (service) {
        // It reads a form as a part of the address.
        const std::string whole = gNetAddress::address(address, {}, {form.begin(), form.end()});
        if (const std::optional<Reply> reply = service(whole)) {
            // Posted and not called directly, so that the caller's request has returned before the
            // callback runs, as with the network.
            engine::scheduler().post([reply = *reply, callback = std::move(callback)] { callback(reply); });
            return;
        }
    }
    const int number = ++lastRequest;
    underWay[number] = engine::sendHttp({.url = address, .form = form}, [number, callback = std::move(callback)](const engine::HttpReply& reply) {
        // Held until the callback is through, while the entry is already gone when it runs.
        const engine::Listener done = std::move(underWay[number]);
        underWay.erase(number);
        callback({reply.status, reply.body});
    });
}

void HttpCmd::useService(Service replacement)
{
    service = std::move(replacement);
}
