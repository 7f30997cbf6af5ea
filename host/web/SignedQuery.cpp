#include "host/web/SignedQuery.h"

#include "host/core/Host.h"
#include "host/login/Accounts.h"
#include "net/AccountKey.h"
#include "net/Customer.h"
#include "net/StreamCipher.h"

#include <charconv>

namespace {

std::vector<std::string> split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> parts;
    for (std::size_t at = text.find(separator); at != std::string_view::npos; at = text.find(separator)) {
        parts.emplace_back(text.substr(0, at));
        text.remove_prefix(at + separator.size());
    }
    parts.emplace_back(text);
    return parts;
}

}

std::optional<SignedQuery> readSigned(Host& host, const WebQuery& query, std::string_view separator, std::size_t playerPart)
{
    const auto data = query.find("data"), sign = query.find("sign");
    if (data == query.end() || sign == query.end())
        return std::nullopt;
    SignedQuery found{0, split(deciphered(data->second, host.cipherKey), separator)};
    if (playerPart >= found.parts.size())
        return std::nullopt;
    const std::string& number = found.parts[playerPart];
    std::from_chars(number.data(), number.data() + number.size(), found.player);
    const std::string account = accounts::accountOf(host.db(), found.player);
    const auto key = checkProof(customerName(account), data->second, sign->second);
    auto row = host.db().query("SELECT key FROM account WHERE name = ?", account);
    if (!key || !row.step() || row.get<std::string>(0) != *key)
        return std::nullopt;
    return found;
}
