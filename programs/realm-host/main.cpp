#include "app/constant/WholeDefineSystem.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "host/core/Host.h"
#include "host/login/Zones.h"
#include "host/web/WebServer.h"
#include "net/Tcp.h"

#include <csignal>
#include <iostream>
#include <sstream>

using namespace std::chrono_literals;

namespace {

volatile std::sig_atomic_t stopped = 0;

constexpr const char* usage = R"(realm-host [OPTION]...
  --world FILE       the world to play in (default: host.db among the player's own files)
  --address ADDRESS  where to listen (default 127.0.0.1; 0.0.0.0 lets others in)
  --name NAME        what clients call this machine (default: the address)
  --port PORT        for the game (default 18081)
  --web PORT         for the list of servers and other services (default 18080)
  --first-city       new players begin with the first stones of a city
  --play-money       players help themselves to gold
  --cipher-key FILE  holds the key that games encipher their reports and receipts with
  --maintain ZONE    close a server, --open ZONE opens it again; then stop
)";

struct Options {
    std::filesystem::path world = engine::writableFolder() / "host.db";
    std::string address = "127.0.0.1";
    std::string name;
    int port = 18081;
    int web = 18080;
    FirstCity firstCity = FirstCity::Grown;
    bool playMoney = false;
    std::string cipherKey;
    int zone = 0;
    int status = 0;
};

Options read(int count, char** words)
{
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto value = [&]() -> std::string {
            if (i + 1 == count)
                throw std::invalid_argument{std::string{word} + " needs a value"};
            return words[++i];
        };
        if (word == "--world")
            options.world = value();
        else if (word == "--address")
            options.address = value();
        else if (word == "--name")
            options.name = value();
        else if (word == "--port")
            options.port = std::stoi(value());
        else if (word == "--web")
            options.web = std::stoi(value());
        else if (word == "--first-city")
            options.firstCity = FirstCity::New;
        else if (word == "--play-money")
            options.playMoney = true;
        else if (word == "--cipher-key")
            std::getline(std::istringstream{engine::readFile(value())}, options.cipherKey);
        else if (word == "--maintain")
            options.zone = std::stoi(value()), options.status = svStatus::maintain;
        else if (word == "--open")
            options.zone = std::stoi(value()), options.status = svStatus::normal;
        else
            throw std::invalid_argument{"unknown: " + std::string{word}};
    }
    if (options.name.empty())
        options.name = options.address;
    return options;
}

void serve(const Options& options)
{
    const engine::Scheduler time;
    std::filesystem::create_directories(std::filesystem::absolute(options.world).parent_path());
    Host host{options.world, time};
    if (options.zone != 0)
        return zones::setStatus(host.db(), options.zone, options.status);

    TcpListener listener{options.address, options.port, std::filesystem::absolute(options.world).parent_path()};
    host.firstCity = options.firstCity;
    host.sellsForPlayMoney = options.playMoney;
    host.cipherKey = options.cipherKey;
    host.address = options.name;
    host.port = listener.port();
    // The services speak plain HTTP and stay on this machine; somebody who opens them to others puts a TLS proxy before them.
    WebServer web{host, "127.0.0.1", options.web};
    host.web = web.port();
    engine::logInfo("the world in {} waits on {}:{}, services on port {}", options.world.string(), options.address, host.port,
                    web.port());
    for (bool hasMore = false; !stopped;) {
        listener.wait(hasMore ? 0ms : 20ms);
        for (auto& line : listener.accept())
            host.accept(std::move(line));
        hasMore = host.update();
        web.update();
    }
}

} // namespace

int main(int count, char** words)
{
    std::signal(SIGTERM, [](int) { stopped = 1; });
    std::signal(SIGINT, [](int) { stopped = 1; });
    try {
        serve(read(count, words));
    } catch (const std::invalid_argument& error) {
        std::cerr << error.what() << "\n\n" << usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
