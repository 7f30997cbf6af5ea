#include "app/models/platform/SignedForm.h"

#include "app/models/event/ActivityMgr.h"
#include "app/models/login/AccountProof.h"
#include "app/models/platform/RC4Encrypt.h"
#include "engine/base/Scheduler.h"
#include "net/Customer.h"

#include <algorithm>
#include <chrono>

namespace {

// By the host's clock, as far as it is known: that of a player's machine may be hours off.
std::int64_t secondsNow()
{
    const std::int64_t known = activityMgr().serverTime();
    return known ? known : std::chrono::system_clock::to_time_t(engine::scheduler().clock().wall());
}

} // namespace

std::string_view serviceAt(std::string_view address)
{
    const std::size_t machine = address.find("://");
    address.remove_prefix(std::min(address.size(), address.find('/', machine == std::string_view::npos ? 0 : machine + 3)));
    return address.substr(0, address.find('?'));
}

std::vector<std::pair<std::string, std::string>> signedForm(std::string_view address, std::string_view text, std::string_view account)
{
    const std::string data = RC4Encrypt::Encrypt(text);
    const std::string time = std::to_string(secondsNow());
    return {{"data", data}, {"sign", proveAccount(customerName(account), customerText(serviceAt(address), time, data))}, {"time", time}};
}
