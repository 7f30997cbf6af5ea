/*
 * Opens web addresses in the desktop's browser and only logs payments, phone functions and
 * analytics events.
 */
#include "native/NativeServices.h"

#include "engine/base/Log.h"
#include "native/Program.h"
#include "native/Replaceable.h"

namespace {
Replaceable<NativeServices> servicesPart;
}

void NativeServices::openURL(const std::string& address)
{
    // xdg-open would open files and other schemes too, so only the two web prefixes, in small
    // letters, get through.
    if (!address.starts_with("http://") && !address.starts_with("https://")) {
        engine::logWarning("not an address for a browser: {}", address);
        return;
    }
    if (!startProgram({"xdg-open", address}))
        engine::logWarning("no browser opens {}", address.substr(0, address.find('?')));  // what follows may sign somebody in
}

void NativeServices::storePayment(const std::string& product, int rechargeId)
{
    engine::logInfo("there is no store to pay {} ({})", product, rechargeId);
}

bool NativeServices::call(const std::string& function, const std::vector<std::string>&)
{
    engine::logDebug("the desktop has no {}", function);
    return false;
}

bool NativeServices::ask(const std::string& function, std::string&)
{
    // Leaves the answer untouched. As call is virtual, a class that overrides only call receives
    // these names as well, without arguments.
    return call(function, {});
}

void NativeServices::analyticsEvent(const std::string& name, const std::string& value)
{
    engine::logDebug("event {} {}", name, value);
}

NativeServices& nativeServices()
{
    return servicesPart.get();
}

void useNativeServices(NativeServices* services)
{
    servicesPart.use(services);
}
