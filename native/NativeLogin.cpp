#include "native/NativeLogin.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "native/NativeServices.h"
#include "native/Replaceable.h"

#include <cstdint>
#include <filesystem>
#include <random>

namespace {

Replaceable<NativeLogin> loginPart;

std::filesystem::path accountFile()
{
    return engine::writableFolder() / "account";
}

// The name of this device's account. It is no secret: what proves it lies in a file of its own.
std::string deviceAccount()
{
    const auto file = accountFile();
    if (std::filesystem::exists(file))
        return engine::readFile(file);
    std::random_device random;
    std::uniform_int_distribution<std::int64_t> numbers(10'000'000'000, 99'999'999'999);
    const std::string account = std::to_string(numbers(random));
    engine::writeFile(file, account);
    return account;
}

void later(std::function<void()> call)
{
    engine::scheduler().post(std::move(call));
}

} // namespace

void NativeLogin::Login(bool)
{
    later([this] {
        if (callbacks_.loggedIn)
            callbacks_.loggedIn(deviceAccount(), "");
    });
}

void NativeLogin::GuestLogin()
{
    Login(false);
}

void NativeLogin::BeginAnew()
{
    std::filesystem::remove(accountFile());
    Login(true);
}

void NativeLogin::Logout()
{
    later([this] {
        if (callbacks_.loggedOut)
            callbacks_.loggedOut();
    });
}

void NativeLogin::Exit()
{
    exit_();
}

void NativeLogin::SharedToFacebook(const std::string& link, const std::string&, const std::string&, const std::string&,
                                   const std::string&)
{
    nativeServices().openURL(link);
}

void NativeLogin::SDKPayInfo(const std::string& order, const std::string& shopId, double)
{
    engine::logInfo("there is no channel to pay {} ({})", order, shopId);
}

NativeLogin& nativeLogin()
{
    return loginPart.get();
}

void useNativeLogin(NativeLogin* login)
{
    loginPart.use(login);
}
