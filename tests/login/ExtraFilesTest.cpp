/*
 * Lets the launcher fetch one listed file from two small hosts. Both answer with five bytes, so
 * the size fits either way and the hash alone tells hallo from hello.
 */
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"
#include "tests/graphics/OneAtATime.h"

#include <doctest/doctest.h>

#include <thread>

using namespace std::chrono_literals;

TEST_CASE("an extra file is taken only if it is the one of the list")
{
    engine::useScheduler(std::make_unique<engine::Scheduler>());
    OneAtATime liar{"HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhallo"}, friendly{"HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello"};
    const auto place = Launcher::writablePath() / Launcher::upd / "extra/greeting.txt";
    // A file left by an earlier run would spoil the check that nothing was stored.
    std::filesystem::remove(place);
    Launcher::needExtraFiles({{"extra/greeting.txt", 5, "2cf24dba5fb0a30e26e83b2ac5b9e29e1b161e5c1fa7425e73043362938b9824"}});
    CHECK_FALSE(Launcher::_isExtraFileLoaded);

    // Turns the scheduler by hand for about three seconds at most. It gives up silently, so the
    // checks after it must notice a failure.
    const auto waitFor = [](const auto& done) {
        for (int i = 0; i < 300 && !done(); ++i) {
            std::this_thread::sleep_for(10ms);
            engine::scheduler().update();
        }
    };
    Launcher::setSetting("extraFiles", liar.url + "?file=");
    Launcher::downloadExtraBackground({});
    waitFor([&] { return liar.answered == 1; });
    // The host has answered, but the client may still be busy judging the file; checking at once
    // would prove nothing.
    std::this_thread::sleep_for(50ms);
    engine::scheduler().update();
    CHECK_FALSE(std::filesystem::exists(place));

    Launcher::setSetting("extraFiles", friendly.url + "?file=");
    Launcher::cancelExtraDownload();
    Launcher::downloadExtraBackground({});
    waitFor([] { return Launcher::_isExtraFileLoaded; });
    CHECK(Launcher::extraZipCurSize == 5);
    CHECK(engine::readFile(place) == "hello");
    CHECK(friendly.asked.starts_with("GET /?file=extra/greeting.txt "));

    std::filesystem::remove(place);
    // The list outlives this test, so it is emptied for the next one.
    Launcher::needExtraFiles({});
}
