/*
 * Fills the global settings according to the launcher's channel and builds the web addresses of
 * the game's services. resetGlobal takes a row from the channel table and resolves its names to
 * hosts through the launcher's settings; it has to run before an address that uses global.Domain
 * is built. The request functions add their path and parameters and leave the joining, the
 * encoding and the choice between http and https to gNetAddress::address.
 */
#include "app/component/global.h"

#include "engine/net/Http.h"
#include "launcher/Launcher.h"

#include <arpa/inet.h>

#include <algorithm>
#include <array>

namespace {

// The host that one plays at answers for every service until a settings file names others.
constexpr std::string_view localServices = "127.0.0.1:18080";

std::string host(const std::string& name)
{
    // The service's own setting comes first, then the common "services", then this machine.
    return Launcher::setting(name, Launcher::setting("services", std::string{localServices}));
}

// Plain lines are for this machine alone, and a name only begins like its address.
bool isThisMachine(std::string_view place)
{
    place = place.substr(0, place.find('/'));
    const std::string name{place.substr(0, place.starts_with('[') ? place.find(']') + 1 : place.find(':'))};
    in_addr address{};
    const bool isAddress = ::inet_pton(AF_INET, name.c_str(), &address) == 1;
    return isAddress ? ntohl(address.s_addr) >> 24 == IN_LOOPBACKNET : name == "localhost" || name == "[::1]";
}

// userCenter and domain are names of settings, which host() turns into places.
struct ChannelRow {
    std::vector<std::string_view> channels;
    const char* userCenter;
    int appID;
    const char* domain;
};

const ChannelRow& channelRow(std::string_view channel)
{
    // The row without channels serves all unlisted ones and must stay last. "vorel_cn_ios" gets 80
    // and "gameWeb2"; an unknown channel gets 71 and "gameWeb1".
    static const std::array<ChannelRow, 5> rows{{
        {{"noct_cn_android", "noct_yyb_android"}, "userCenter2", 71, "gameWeb1"},
        {{"kiv2_vorel_arb_ios", "kiv2_vorel_arb_google", "formalkiv2_arb_ios", "formalkiv2_arb_google", "vorel_cn_ios", "kiv2_ombrasdk_arab_ios",
          "kiv2_yarp_android"},
         "userCenter",
         80,
         "gameWeb2"},
        {{"kiv2_tollan_cn_ios", "kiv2_tollan_cn_android"}, "userCenterTollan", 71, "gameWeb2"},
        {{"kiv2_dorvo_arb_android"}, "userCenterDorvo", 603, "gameWeb1"},
        {{}, "userCenter", 71, "gameWeb1"},
    }};
    // The search ends before the last row, so a miss yields exactly that row and the result can be
    // dereferenced either way.
    const auto found = std::find_if(rows.begin(), rows.end() - 1, [&](const ChannelRow& row) {
        return std::find(row.channels.begin(), row.channels.end(), channel) != row.channels.end();
    });
    return *found;
}

} // namespace

void resetGlobal()
{
    const ChannelRow& row = channelRow(Launcher::channel);
    const bool mayLoginByItself = global.mayLoginByItself;  // belongs to whoever plays, not to the game
    // Whatever isn't set again below falls back to its default, including values that were filled
    // in since the last reset.
    global = {};
    global.mayLoginByItself = mayLoginByItself;
    global.UserCenterIP = host(row.userCenter);
    // Read without host(), so that a missing reserve isn't replaced by the common services.
    global.UserCenterIP_reserve = Launcher::setting("userCenterReserve");
    global.VorelAppID = row.appID;
    global.Domain = host(row.domain);
    // Needs Domain, so it has to follow it.
    global.fbSharePictureUrl = global.Domain + "/share.png";
}

std::string gNetAddress::address(std::string_view host, std::string_view path, const Query& query)
{
    std::string address;
    if (host.find("://") == std::string_view::npos)  // else whoever set the host has decided
        address = isThisMachine(host) ? "http://" : "https://";
    address += host;
    address += path;
    // A path may bring a query of its own: after "/ServerList?cmd=0x1001&action=0x01" the first
    // pair is joined by "&", after "/lowphp/getbind.php" by "?". Later pairs take "&".
    char separator = address.find('?') == std::string::npos ? '?' : '&';
    for (const auto& [name, value] : query) {
        address += separator;
        address += name;
        address += '=';
        // Only values are encoded; names go in as written and must consist of plain characters.
        address += engine::percentEncoded(value);
        separator = '&';
    }
    return address;
}

bool gNetAddress::isOfHost(std::string_view address)
{
    return address.starts_with(gNetAddress::address(host({}), "/"));
}

std::string gNetAddress::REQUEST_SERVERLIST(std::string_view userCenter, int appID, std::string_view openID, std::string_view language)
{
    return address(userCenter, "/ServerList?cmd=0x1001&action=0x01",
                   {{"appID", std::to_string(appID)}, {"openID", std::string{openID}}, {"lan", std::string{language}}});
}

std::string gNetAddress::REQUEST_SERVERLIST_MARSK(std::string_view userCenter, int appID, std::string_view openID, std::string_view language)
{
    // Same parameters as REQUEST_SERVERLIST under another path, so a change to one probably
    // concerns both.
    return address(userCenter, "/getserverlist/get.php?cmd=0x1001&action=0x01",
                   {{"appID", std::to_string(appID)}, {"openID", std::string{openID}}, {"lan", std::string{language}}});
}

std::string gNetAddress::DEFAULTSERVER(std::string_view userCenter, int appID, std::string_view openID, int serverID)
{
    return address(userCenter, "/ServerList?cmd=0x1001&action=0x03",
                   {{"appID", std::to_string(appID)}, {"openID", std::string{openID}}, {"szID", std::to_string(serverID)}});
}

std::string gNetAddress::UPDATA_SETVERLIST(std::string_view openID)
{
    // This host is looked up at each call, whereas Domain keeps what resetGlobal found.
    return address(host("whiteList"), "/lowphp/UpdateServerList.php", {{"openID", std::string{openID}}});
}

std::string gNetAddress::RECHARGE_HTTP()
{
    // Uses global.DN, which resetGlobal doesn't fill; it must hold a host before a receipt is
    // sent.
    return address(global.DN, "/lowphp/verifyIAPReceipt.php");
}

std::string gNetAddress::RECHARGE_ANDROID_HTTP()
{
    return address(global.DN, "/lowphp/GetGameMoneyDispatchfromGooglePlay.php");
}

std::string gNetAddress::REQUEST_SHARE_REWARD_LIST(std::string_view data)
{
    return address(global.Domain, "/lowphp/getcode.php", {{"data", std::string{data}}});
}

std::string gNetAddress::REQUEST_SHARE_GET_CODE_REWARD(std::string_view data)
{
    // The three share requests have one address, so only the data can tell them apart.
    return REQUEST_SHARE_REWARD_LIST(data);
}

std::string gNetAddress::REQUEST_SHARE_GET_REWARD(std::string_view data)
{
    return REQUEST_SHARE_REWARD_LIST(data);
}

std::string gNetAddress::REQUEST_BUNDING_EMAIL(std::string_view data)
{
    return address(global.Domain, "/lowphp/getbind.php", {{"data", std::string{data}}});
}

std::string gNetAddress::REQUEST_INVITATION_CODE(std::string_view data)
{
    return address(host("invitation"), "/lowphp/awardkey.php", {{"data", std::string{data}}});
}

std::string gNetAddress::SEND_ERROR_HTTP()
{
    return address(host("errorReport"), "/osticket/upload/getbug_kiv2.php");
}

std::string gNetAddress::FEEDBACK_HTTP(std::int64_t playerID)
{
    // For player 42 the query becomes "?v=809&id=42".
    return address(host("tickets"), "/osticket/upload/tickets.php?v=809", {{"id", std::to_string(playerID)}});
}

std::string gNetAddress::REQUEST_GOOGLE_TRANSLATE_LINK(std::string_view target, std::string_view text)
{
    return address(host("translate1"), "/language/translate/v2",
                   {{"key", Launcher::setting("translateKey1")}, {"target", std::string{target}}, {"q", std::string{text}}});
}

std::string gNetAddress::REQUEST_BAIDU_TRANSLATE_LINK(std::string_view text, std::string_view target, std::string_view signature)
{
    // The caller must have signed the text as it was before encoding, with the same app ID and
    // salt as are read here, or the service will refuse the request.
    return address(host("translate2"), "/api/trans/vip/translate?from=auto",
                   {{"q", std::string{text}},
                    {"to", std::string{target}},
                    {"appid", Launcher::setting("translateApp2")},
                    {"salt", Launcher::setting("translateSalt2")},
                    {"sign", std::string{signature}}});
}

std::string gNetAddress::HTTP_DISCUSS_ADDRESS(int language, std::string_view data)
{
    return address(host("forum"), "/upload/forum.php?act=regorlog&mobile=2", {{"lang", std::to_string(language)}, {"reqdata", std::string{data}}});
}
