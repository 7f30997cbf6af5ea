#include "native/NativeServices.h"

#include "engine/base/Log.h"
#include "native/Replaceable.h"

#include <spawn.h>
#include <sys/wait.h>

#include <thread>

extern char** environ;

namespace {
Replaceable<NativeServices> servicesPart;
}

void NativeServices::openURL(const std::string& address)
{
    if (!address.starts_with("http://") && !address.starts_with("https://")) {
        engine::logWarning("not an address for a browser: {}", address);
        return;
    }
    // Without a shell, so that nothing in an address is ever a command.
    std::string program = "xdg-open";
    std::string argument = address;
    char* const arguments[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, "xdg-open", nullptr, nullptr, arguments, environ) != 0) {
        engine::logWarning("no browser opens {}", address.substr(0, address.find('?')));  // what follows may sign somebody in
        return;
    }
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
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
