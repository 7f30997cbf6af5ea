/*
 * Answers the web requests that a client makes outside the game connection: the list of servers,
 * whether an account may enter a maintained one, and reports of errors. Each handler reads its
 * parameters through valueOf and is bound to its path by a WebPage. Apart from the limit on
 * reports they keep no state here; zones and logins come from the database.
 */
#include "engine/base/Allowance.h"
#include "engine/base/Log.h"
#include "host/core/Host.h"
#include "host/login/Accounts.h"
#include "host/login/Zones.h"
#include "host/web/WebPage.h"
#include "net/StreamCipher.h"

#include <nlohmann/json.hpp>

namespace {

std::string valueOf(const WebQuery& query, const char* name)
{
    // A missing parameter and an empty one look the same to the handlers.
    const auto entry = query.find(name);
    return entry == query.end() ? std::string{} : entry->second;
}

WebReply serverList(Host& host, const WebQuery& query)
{
    // The report of the server that somebody entered: the host knows that better itself.
    if (valueOf(query, "action") == "0x03")
        return {200, "{}"};

    const int last = accounts::lastZone(host.db(), valueOf(query, "openID"));
    nlohmann::json list = nlohmann::json::array();
    // All entries lead to the same address and port; the ID is what tells the servers apart. The
    // one last played gets 2 as its history, and if there was none, `last` is 0.
    for (const Zone& zone : zones::all(host.db()))
        list.push_back({{"ID", zone.id},
                        {"Name", zone.name},
                        {"Status", zone.status},
                        {"DN", host.address},
                        {"Port", host.port},
                        {"LoginHistory", zone.id == last ? 2 : 0},
                        {"NoTransfer", int{zone.noTransfer}}});
    return {200, list.dump()};
}
const WebPage list{"/ServerList", serverList};
const WebPage sameList{"/getserverlist/get.php", serverList};

WebReply mayEnterMaintained(Host& host, const WebQuery& query)
{
    return {200, zones::isLetInAnyway(host.db(), valueOf(query, "openID")) ? "true" : "false"};
}
const WebPage whiteList{"/lowphp/UpdateServerList.php", mayEnterMaintained};

WebReply errorReport(Host& host, const WebQuery& query)
{
    // Cuts what goes into the log, after deciphering. The allowance below is static because it
    // must outlast a single request; all clients draw on it together, and a report beyond it gets
    // the same answer as one that was logged.
    constexpr std::size_t longest = 2000;
    // Anybody can send them, and they would leave no room for the warnings of the host itself.
    static engine::Allowance reports{10, 1.0 / 60};
    if (!reports.take(engine::Clock{}.now()))
        return {200, "{}"};
    engine::logWarning("a client reports: {}", deciphered(valueOf(query, "m"), host.cipherKey).substr(0, longest));
    return {200, "{}"};
}
const WebPage reports{"/osticket/upload/getbug_kiv2.php", errorReport};

} // namespace
