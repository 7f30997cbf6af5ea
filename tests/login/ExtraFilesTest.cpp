#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"

#include <doctest/doctest.h>
#include <httplib.h>

#include <thread>

using namespace std::chrono_literals;

TEST_CASE("an extra file is taken only if it is the one of the list")
{
    engine::useScheduler(std::make_unique<engine::Scheduler>());
    httplib::Server server;
    std::atomic<bool> isHonest = false;
    std::atomic<int> asked = 0;
    server.Get("/", [&](const httplib::Request& request, httplib::Response& response) {
        ++asked;
        response.set_content(isHonest ? "hello" : "hallo", "text/plain");
        CHECK(request.get_param_value("file") == "extra/greeting.txt");
    });
    const int port = server.bind_to_any_port("127.0.0.1");
    std::thread serving{[&] { server.listen_after_bind(); }};
    Launcher::setSetting("extraFiles", "http://127.0.0.1:" + std::to_string(port) + "/?file=");
    const auto place = Launcher::writablePath() / Launcher::upd / "extra/greeting.txt";
    std::filesystem::remove(place);
    Launcher::needExtraFiles({{"extra/greeting.txt", 5, "2cf24dba5fb0a30e26e83b2ac5b9e29e1b161e5c1fa7425e73043362938b9824"}});
    CHECK_FALSE(Launcher::_isExtraFileLoaded);

    const auto waitFor = [](const auto& done) {
        for (int i = 0; i < 300 && !done(); ++i) {
            std::this_thread::sleep_for(10ms);
            engine::scheduler().update();
        }
    };
    Launcher::downloadExtraBackground({});
    waitFor([&] { return asked == 1; });
    std::this_thread::sleep_for(50ms);
    engine::scheduler().update();
    CHECK_FALSE(std::filesystem::exists(place));

    isHonest = true;
    Launcher::cancelExtraDownload();
    Launcher::downloadExtraBackground({});
    waitFor([] { return Launcher::_isExtraFileLoaded; });
    CHECK(Launcher::extraZipCurSize == 5);
    CHECK(engine::readFile(place) == "hello");

    server.stop();
    serving.join();
    std::filesystem::remove(place);
    Launcher::needExtraFiles({});
}
