/*
 * Gets the list of servers from the web, from the preferences or from the host that the player
 * named, and remembers which one he played on last. ReqServerList asks and starts a timer;
 * takeAnswer and goStraight both hand a text to takeList, which parses, orders and caches it, and
 * announceList then tells the views. getDefaultServerList can fill in the cached list earlier.
 * hasAnswered_ means that the web has given a list, serverListBack_ that there is one from
 * anywhere. Servers are shared pointers, so a change made through the list is also seen through
 * lastlogin_ when both hold the same one.
 */
#include "app/models/httpnet/ServerMgr.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/DrawingOrder.h"
#include "app/logic/world/FirstKingdoms.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/httpnet/HttpCmd.h"
#include "engine/Preferences.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"
#include "proto/ServerListPB.pb.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

// The member names are the JSON keys, both in the web's answer and in the cache, so renaming one
// breaks the reading of both. A missing key leaves the default, but a value of the wrong type
// throws.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Server, ID, Name, Status, DN, Port, LoginHistory, NoTransfer)

namespace {

// Used when no account is known. takeList ignores the marks in a list that was asked for with it.
constexpr auto unknownAccount = "1000000";
// The LoginHistory of the server played on last; SetLastLoginServer sets the others to 0.
constexpr int lastServerMark = 2;

// The order in which takeList arranges the servers. One whose status isn't named here drops out of
// the list.
constexpr std::array listOrder{svStatus::new_default, svStatus::new_, svStatus::normal, svStatus::limit, svStatus::full, svStatus::maintain};

// Any locale that isn't matched here ends as "arb".
std::string languageCode()
{
    if (locale() == "zh_cn")
        return "cn";
    if (locale() == "en_us")
        return "en";
    return locale() == "cht" ? "cht" : "arb";
}

bool onTollanChannel()
{
    return Launcher::channel == Launcher::PlatformType::kiv2_tollan_cn_ios || Launcher::channel == Launcher::PlatformType::kiv2_tollan_cn_android;
}

// The default is read at each call, so every account has its own entry.
std::string cacheKey(const std::string& openid = global.openid)
{
    return "SERVER_STRING" + openid;
}

// To read a number that an int can't hold is undefined.
bool isReadable(const nlohmann::json& server)
{
    // Walks over the values of one server. A port of 3000000000 is above 2147483647, so it makes
    // the server unreadable.
    return std::ranges::none_of(server, [](const auto& field) {
        return field.is_number() && std::abs(field.template get<double>()) > std::numeric_limits<int>::max();
    });
}

// Nothing for a text that is no list of servers.
std::optional<std::vector<ServerPtr>> parseServers(const std::string& text)
{
    // Exceptions are switched off here: broken text gives a discarded value, which is no array. An
    // empty array does pass, as a list without servers.
    const auto json = nlohmann::json::parse(text, nullptr, false);
    if (!json.is_array())
        return std::nullopt;
    std::vector<ServerPtr> servers;
    try {
        for (const auto& entry : json) {
            // One unreadable server makes the whole list worthless; none is skipped.
            if (!isReadable(entry))
                return std::nullopt;
            servers.push_back(std::make_shared<Server>(entry.get<Server>()));
        }
    } catch (const nlohmann::json::exception& error) {
        engine::logWarning("no list of servers: {}", error.what());
        return std::nullopt;
    }
    return servers;
}

// Where the player said that his host is: that will do when it has no list. Empty when he said nothing. What its kingdom is
// called, only the login tells.
std::string knownServer()
{
    const std::string place = Launcher::setting("gameServer");
    // The last colon divides host and port: "host:9000" gives DN "host" and Port 9000.
    const std::size_t colon = place.rfind(':');
    if (colon == std::string::npos)
        return {};
    Server server;
    server.ID = 1;
    server.DN = place.substr(0, colon);
    server.Port = std::atoi(place.c_str() + colon + 1);
    // This status makes GetRecommendServer choose it.
    server.Status = svStatus::new_default;
    // Written as text so that goStraight can pass it to takeList just like a cached list.
    return nlohmann::json::array({server}).dump();
}

} // namespace

// The account in use comes first, then the one kept in the preferences, then unknownAccount.
std::string functionCommon::getOpenid()
{
    return global.openid.empty() ? engine::preferences().text("globalOpenid", unknownAccount) : global.openid;
}

void ServerMgr::ReqServerList(const std::string& openid)
{
    // Kept because takeList must know later for whom the list was asked.
    reqOpenid_ = openid.empty() ? unknownAccount : openid;
    const std::string suffix = "&plattype=" + Launcher::channel;
    const auto answer = [this](const HttpCmd::Reply& reply) { takeAnswer(reply); };
    const auto addressOfList = onTollanChannel() ? gNetAddress::REQUEST_SERVERLIST_MARSK : gNetAddress::REQUEST_SERVERLIST;
    HttpCmd::request(addressOfList(global.UserCenterIP, global.VorelAppID, reqOpenid_, languageCode()) + suffix, answer);
    // The reserve is asked at the same time, not after a failure. Both replies go to takeAnswer,
    // and a later good one replaces the list again.
    if (!global.UserCenterIP_reserve.empty())
        HttpCmd::request(gNetAddress::REQUEST_SERVERLIST(global.UserCenterIP_reserve, global.VorelAppID, reqOpenid_, languageCode()) + suffix,
                         answer);
    constexpr std::chrono::seconds patience{3};  // a firewall may let nothing but the game through, and say nothing
    // If the web has answered by then, goStraight does nothing.
    goingStraight_ = engine::scheduler().after(patience, [this] { goStraight(); });
}

// A reply with status 200 whose body is no list counts as a failure too. After a failure the named
// host is tried before the player is bothered.
void ServerMgr::takeAnswer(const HttpCmd::Reply& reply)
{
    if (reply.succeeded() && takeList(reply.body)) {
        hasAnswered_ = true;
        return announceList();
    }
    if (goStraight())
        return;
    engine::logWarning("no list of servers, status {}", reply.status);
    // A list from the cache or from the other address is enough to go on with, so the window stays
    // away.
    if (!serverListBack_)
        showReqWindow();
}

// Where the player has named his host, no list is needed. One of an earlier start that leads there says more.
bool ServerMgr::goStraight()
{
    // A list from the web is never replaced by the named host.
    if (hasAnswered_)
        return false;
    // Compared as text, so the setting has to be exactly DN, a colon and the port without leading
    // zeros.
    const auto leadsThere = [](const std::vector<ServerPtr>& servers) {
        return std::ranges::any_of(servers, [place = Launcher::setting("gameServer")](const ServerPtr& server) {
            return server->DN + ':' + std::to_string(server->Port) == place;
        });
    };
    // The list in use already leads there: it stays and isn't announced a second time.
    if (leadsThere(serverlist_))
        return true;
    const std::string kept = engine::preferences().text(cacheKey(functionCommon::getOpenid()));
    const auto earlier = parseServers(kept);
    // The kept list is taken if it has a server at "host:9000", say, because it also knows names
    // and marks. Otherwise a list of that single host is made.
    if (!takeList(earlier && leadsThere(*earlier) ? kept : knownServer()))
        return false;
    announceList();
    return true;
}

void ServerMgr::announceList()
{
    gViewEvent.dispatchEvent(event_request_serverlist_success{});
    dataAnalysisMgr().RequestServerList(2);
}

// Returns false and leaves everything as it was when the text is no list. The order of the steps
// matters: the marks are read first, then the list is arranged, cached, and only then opened.
bool ServerMgr::takeList(const std::string& body)
{
    auto servers = parseServers(body);
    if (!servers)
        return false;
    // If several servers carry the mark, the last of them wins.
    for (const ServerPtr& server : *servers)
        if (server->LoginHistory == lastServerMark && reqOpenid_ != unknownAccount)
            lastlogin_ = server;
    serverlist_.clear();
    // One pass for each status keeps the given order among equals: normal, maintain, new_ becomes
    // new_, normal, maintain.
    for (const int status : listOrder)
        std::copy_if(servers->begin(), servers->end(), std::back_inserter(serverlist_),
                     [&](const ServerPtr& server) { return server->Status == status; });
    // Without a mark the last server stays the one it was, but as the new list knows it.
    if (const ServerPtr known = lastlogin_ ? GetServerInfoByID(lastlogin_->ID) : nullptr)
        lastlogin_ = known;
    serverListBack_ = true;
    writeCache();
    // After the cache, which keeps the real state.
    openMaintained();
    return true;
}

// Called both when a list comes and when the permission comes, since either may be first. Until
// mayEnterMaintained_ is set it changes nothing.
void ServerMgr::openMaintained()
{
    if (mayEnterMaintained_)
        for (const ServerPtr& server : serverlist_)
            if (server->Status == svStatus::maintain)
                server->Status = svStatus::normal;
}

// All servers of a host stand in the same place: a new one is reached as the own one is.
void ServerMgr::learnServers(const tutorial::ServerMessagePB& told)
{
    // The own server serves as the pattern for new ones, so without it nothing can be learnt. A
    // list from the web makes this needless.
    const ServerPtr own = GetServerInfoByID(GetCurrentServerID());
    if (hasAnswered_ || !own)
        return;
    for (const auto& state : told.list()) {
        if (state.name().empty())
            continue;  // an older host
        // A known server is changed in place, so lastlogin_ sees its new name and status as well.
        ServerPtr server = GetServerInfoByID(state.serverid());
        if (!server) {
            // The copy brings DN and Port along. The id is replaced and the mark removed, or the
            // new server would pass for the last one played on.
            server = serverlist_.emplace_back(std::make_shared<Server>(*own));
            server->ID = state.serverid();
            server->LoginHistory = 0;
        }
        server->Name = state.name();
        // Nobody could ask later whether it is open again: the login says so.
        server->Status = state.status() == svStatus::maintain ? int{svStatus::normal} : state.status();
        server->NoTransfer = state.notransfer();
    }
    writeCache();
}

// An earlier window is closed first, so that repeated failures don't pile them up.
void ServerMgr::showReqWindow()
{
    if (retryWindow_ && retryWindow_->isShown())
        retryWindow_->close();
    retryWindow_ = screens().showTip(
        {.title = textOf("tip_default_title"),
         .content = textOf("request_serverlist_again"),
         .callback = [this] { ReqServerList(functionCommon::getOpenid()); },
         .needCloseCallback = true,
         .order = SceneOrder::Order_Waiting});
}

void ServerMgr::ReqOpenIdServerList()
{
    HttpCmd::request(gNetAddress::UPDATA_SETVERLIST(functionCommon::getOpenid()), [this](const HttpCmd::Reply& reply) {
        if (!reply.succeeded())
            return;
        // Nothing but a plain JSON true gives the permission. Broken text, a 1 or a quoted "true"
        // all compare as unequal.
        mayEnterMaintained_ = nlohmann::json::parse(reply.body, nullptr, false) == true;
        openMaintained();  // the list may have come first
    });
}

// Fills in the cached list before the web has answered. It does nothing without an account or when
// a list is already there, so it can't overwrite a newer one.
void ServerMgr::getDefaultServerList()
{
    if (global.openid.empty() || serverListBack_)
        return;
    const auto servers = parseServers(engine::preferences().text(cacheKey()));
    if (!servers || servers->empty())
        return;
    // Not arranged again: writeCache stored the list in the order it had.
    serverlist_ = *servers;
    // hasAnswered_ stays false, so goStraight and learnServers may still work on this list.
    serverListBack_ = true;
    for (const ServerPtr& server : serverlist_)
        if (server->LoginHistory == lastServerMark)
            lastlogin_ = server;
    gViewEvent.dispatchEvent(event_request_serverlist_success{});
}

// Without an account there is no entry to write to, and an empty list doesn't wipe out a kept one.
void ServerMgr::writeCache() const
{
    if (global.openid.empty() || serverlist_.empty())
        return;
    nlohmann::json list = nlohmann::json::array();
    for (const ServerPtr& server : serverlist_)
        list.push_back(*server);
    engine::preferences().set(cacheKey(), list.dump());
}

// Leaves out the current server and those whose NoTransfer is 1.
std::vector<ServerPtr> ServerMgr::GetServerListWithoutOwn() const
{
    std::vector<ServerPtr> others;
    std::copy_if(serverlist_.begin(), serverlist_.end(), std::back_inserter(others),
                 [this](const ServerPtr& server) { return server->ID != GetCurrentServerID() && server->NoTransfer != 1; });
    return others;
}

// Null only while there is neither a last server nor a list.
ServerPtr ServerMgr::GetDefaultServer() const
{
    return lastlogin_ ? lastlogin_ : GetRecommendServer();
}

// Takes the first server with new_default, else the first of the list, else null.
ServerPtr ServerMgr::GetRecommendServer() const
{
    const auto found =
        std::find_if(serverlist_.begin(), serverlist_.end(), [](const ServerPtr& server) { return server->Status == svStatus::new_default; });
    if (found != serverlist_.end())
        return *found;
    return serverlist_.empty() ? nullptr : serverlist_.front();
}

ServerPtr ServerMgr::GetServerInfoByID(int id) const
{
    const auto found = std::find_if(serverlist_.begin(), serverlist_.end(), [id](const ServerPtr& server) { return server->ID == id; });
    return found == serverlist_.end() ? nullptr : *found;
}

void ServerMgr::SetLastLoginServer(int id)
{
    // The mark is checked as well: after a list without marks lastlogin_ can be the right server
    // and still need to be written.
    if (lastlogin_ && lastlogin_->ID == id && lastlogin_->LoginHistory == lastServerMark)
        return;
    for (const ServerPtr& server : serverlist_) {
        server->LoginHistory = server->ID == id ? lastServerMark : 0;
        if (server->ID == id)
            lastlogin_ = server;
    }
    writeCache();
}

// Takes over the host name of the current server, or an empty one if it isn't listed. The reply to
// the request is ignored, as nothing here depends on it.
void ServerMgr::WriteDefaultServer()
{
    const ServerPtr server = GetServerInfoByID(GetCurrentServerID());
    global.DN = server ? server->DN : "";
    if (!onTollanChannel())
        HttpCmd::request(gNetAddress::DEFAULTSERVER(global.UserCenterIP, global.VorelAppID, global.openid, GetCurrentServerID()),
                         [](const HttpCmd::Reply&) {});
}

// Some states share a picture. For an unknown status the name is empty.
std::string ServerMgr::GetServerStatusImage(int status)
{
    switch (status) {
    case svStatus::new_default:
    case svStatus::new_: return "servers_new.pvr.ccz";
    case svStatus::normal: return "servers_normal.pvr.ccz";
    case svStatus::limit:
    case svStatus::full: return "servers_crowd.pvr.ccz";
    case svStatus::maintain: return "servers_disable.pvr.ccz";
    default: return {};
    }
}

// A server without a name is called by its number alone.
std::string ServerMgr::nameOf(const Server& server)
{
    return server.Name.empty() ? textOf("map_kingdom", {{"K", server.ID}})
                               : textOf("server_name", {{"K", server.ID}, {"name", readKingdom(server.Name)}});
}

// Falls back to the bare number: an unknown id 12 gives "12".
std::string ServerMgr::nameOfKingdom(int id) const
{
    const ServerPtr known = GetServerInfoByID(id);
    return known && !known->Name.empty() ? readKingdom(known->Name) : std::to_string(id);
}

// The place in firstKingdoms, counted from 1, makes the key of the text: the third name is read
// from kingdom_name_3 in the player's language. Other names are shown as they are.
std::string ServerMgr::readKingdom(const std::string& name)
{
    const auto first = std::ranges::find(firstKingdoms, name);
    return first == firstKingdoms.end() ? name : textOf("kingdom_name_" + std::to_string(first - firstKingdoms.begin() + 1));
}

ServerMgr& serverMgr()
{
    return gModuleMgr.sharedMgr<ServerMgr>();
}
