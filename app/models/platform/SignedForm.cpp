/*
 * Builds the signed form from one enciphered text and one reading of the time. The signature
 * covers the service's path together with the very time and data that are sent, so all three must
 * go out unchanged.
 */
#include "app/models/platform/SignedForm.h"

#include "app/models/event/ActivityMgr.h"
#include "app/models/login/AccountProof.h"
#include "app/models/platform/RC4Encrypt.h"
#include "net/Customer.h"

#include <algorithm>

std::string_view serviceAt(std::string_view address)
{
    const std::size_t machine = address.find("://");
    address.remove_prefix(std::min(address.size(), address.find('/', machine == std::string_view::npos ? 0 : machine + 3)));
    return address.substr(0, address.find('?'));
}

std::vector<std::pair<std::string, std::string>> signedForm(std::string_view address, std::string_view text, std::string_view account)
{
    const std::string data = RC4Encrypt::Encrypt(text);
    const std::string time = std::to_string(presentTime());
    return {{"data", data}, {"sign", proveAccount(customerName(account), customerText(serviceAt(address), time, data))}, {"time", time}};
}
