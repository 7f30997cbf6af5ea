/*
 * Checks that a web question is recent and signed with the key of the account whose player it
 * names. `readSigned` deciphers and splits the data to learn the player, finds his account, and
 * compares the key proven by the signature with the stored one. Whatever fails on the way gives
 * the same empty result.
 */
#include "host/web/SignedQuery.h"

#include "host/core/Host.h"
#include "host/login/Accounts.h"
#include "net/AccountKey.h"
#include "net/Customer.h"
#include "net/StreamCipher.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace {

// Clocks may differ both ways: 599 seconds early or late passes, 600 doesn't. Text that isn't a
// number leaves 0, which is long past.
bool isFresh(const Host& host, const std::string& time)
{
    constexpr auto lifetime = std::chrono::minutes{10};
    std::int64_t seconds = 0;
    std::from_chars(time.data(), time.data() + time.size(), seconds);
    const auto now = std::chrono::floor<std::chrono::seconds>(host.now()).count();
    return seconds > now - std::chrono::seconds{lifetime}.count() && seconds < now + std::chrono::seconds{lifetime}.count();
}

} // namespace

// There is always one part more than separators, and empty ones are kept: "7||" split at "|" gives
// "7" and two empty parts.
std::vector<std::string> splitQuery(std::string_view data, std::string_view separator)
{
    std::vector<std::string> parts;
    for (std::size_t at = data.find(separator); at != std::string_view::npos; at = data.find(separator)) {
        parts.emplace_back(data.substr(0, at));
        data.remove_prefix(at + separator.size());
    }
    parts.emplace_back(data);
    return parts;
}

std::optional<SignedQuery> readSigned(Host& host, const WebQuery& query, std::string_view separator, std::size_t playerPart)
{
    const auto service = query.find("service"), time = query.find("time"), data = query.find("data"), sign = query.find("sign");
    // The count must come first, since `time` may be read only when it was found.
    if (std::ranges::count(std::array{service, time, data, sign}, query.end()) > 0 || !isFresh(host, time->second))
        return std::nullopt;
    SignedQuery found{0, splitQuery(deciphered(data->second, host.cipherKey), separator)};
    if (playerPart >= found.parts.size())
        return std::nullopt;
    const std::string& number = found.parts[playerPart];
    std::from_chars(number.data(), number.data() + number.size(), found.player);
    const std::string account = accounts::accountOf(host.db(), found.player);
    // The signature covers the data as it arrived, still enciphered, and not the parts.
    const auto key = checkProof(customerName(account), customerText(service->second, time->second, data->second), sign->second);
    auto row = host.db().query("SELECT key FROM account WHERE name = ?", account);
    if (!key || !row.step() || row.get<std::string>(0) != *key)
        return std::nullopt;
    return found;
}
