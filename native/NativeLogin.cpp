/*
 * Keeps the player's account name in files in the writable folder and reports it through the
 * callbacks. A name kept for the current host goes before the device's own, and a new one is made
 * only when neither exists. BeginAnew and PlayAs change the host's file alone, and the next login
 * reads the name from there. Answers are posted to the scheduler, so they come after the call has
 * returned.
 */
#include "native/NativeLogin.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"
#include "native/Replaceable.h"

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <filesystem>
#include <random>

namespace {

Replaceable<NativeLogin> loginPart;

std::filesystem::path accountFile()
{
    return engine::writableFolder() / "account";
}

// The names that only the host of this game knows the player by, the newest first: it said that the device's own one is
// somebody else's there. Everywhere else that one opens his cities, so it stays.
std::filesystem::path accountFileOfHost()
{
    std::string host = Launcher::setting("gameServer", "home");
    // Makes the host fit for a file name: "home:7000" becomes "home_7000". isalnum needs the
    // unsigned char, as a negative value is undefined for it.
    std::ranges::replace_if(host, [](unsigned char letter) { return !std::isalnum(letter) && letter != '.' && letter != '-'; }, '_');
    return engine::writableFolder() / ("account-at-" + host);
}

std::string newAccount()
{
    std::random_device random;
    // The lower bound keeps the first digit from being zero, so a name always has eleven digits.
    std::uniform_int_distribution<std::int64_t> numbers(10'000'000'000, 99'999'999'999);
    return std::to_string(numbers(random));
}

std::string knownAccount()
{
    for (const auto& file : {accountFileOfHost(), accountFile()})
        if (std::filesystem::exists(file)) {
            const std::string names = engine::readFile(file);
            // The first line is the newest name. If it is empty, the search goes on with the next
            // file.
            if (const std::string newest = names.substr(0, names.find_first_of("\r\n")); !newest.empty())
                return newest;
        }
    return {};
}

// The name of this device's account. It is no secret: what proves it lies in a file of its own.
std::string deviceAccount()
{
    std::string account = knownAccount();
    if (account.empty()) {
        account = newAccount();
        // Goes into the device's own file, so that every host without a file of its own gets the
        // same name.
        engine::writeFile(accountFile(), account);
    }
    return account;
}

void beKnownHereAs(const std::string& account)
{
    const auto file = accountFileOfHost();
    const std::string before = std::filesystem::exists(file) ? engine::readFile(file) : std::string{};
    // Put in front, as knownAccount reads only the first line; the older names stay below it.
    engine::writeFile(file, account + '\n' + before);
}

void later(std::function<void()> call)
{
    engine::scheduler().post(std::move(call));
}

} // namespace

void NativeLogin::Login(bool)
{
    later([this] {
        // The callback is looked up when the task runs, so one that was set after Login still
        // hears of it.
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
    // Must be written before the login, which reads the name back from the file.
    beKnownHereAs(newAccount());
    Login(true);
}

void NativeLogin::PlayAs(const std::string& account)
{
    // Without this check each call would add the same name to the file once more.
    if (knownAccount() != account)
        beKnownHereAs(account);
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

void NativeLogin::SharedToFacebook(const std::string& link, const std::string&, const std::string&, const std::string&, const std::string&)
{
    nativeServices().openURL(link);
}

void NativeLogin::SDKPayInfo(const std::string& order, const std::string&, const std::string& shopId, const std::string&, double, int)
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
