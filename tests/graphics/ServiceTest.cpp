/*
 * Tries the services around the drawing: HTTP requests against a small server on this machine,
 * digests, calendar times and the choice of sound files. The HTTP cases put a new Scheduler in
 * place before they send, and then keep running scheduler().update() on the test's own thread
 * until the callbacks have brought the answers. The other cases call straight through and compare
 * the results.
 */
#include "engine/Device.h"
#include "engine/base/Scheduler.h"
#include "engine/net/Http.h"
#include "engine/sound/Speaker.h"
#include "tests/graphics/OneAtATime.h"

#include <doctest/doctest.h>

#include <ctime>
#include <thread>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// Asks up to 500 times with 10 ms between, so it gives up after about five seconds. done() is
// asked once more at the end, so it must not change anything when asked.
void updateUntil(const std::function<bool()>& done)
{
    for (int i = 0; i < 500 && !done(); ++i) {
        std::this_thread::sleep_for(10ms);
        scheduler().update();
    }
    CHECK(done());
}

}  // namespace

TEST_CASE("a form is sent, and its answer comes on this thread")
{
    useScheduler(std::make_unique<Scheduler>());
    OneAtATime server("HTTP/1.1 201 Created\r\nContent-Length: 5\r\n\r\nhello");
    HttpReply reply;
    std::thread::id thread;
    const Listener request = sendHttp({.url = server.url + "report", .form = {{"name", "Ann & Bob"}, {"last", "end"}}}, [&](const HttpReply& answer) {
        reply = answer;
        thread = std::this_thread::get_id();
    });
    // A failed request also answers with status 0, so a failure here runs into the time limit
    // instead of passing for an answer.
    updateUntil([&] { return reply.status != 0; });
    CHECK(reply.status == 201);
    CHECK(reply.isFine());
    CHECK(reply.body == "hello");
    CHECK(thread == std::this_thread::get_id());
    CHECK(server.asked.starts_with("POST /report"));
    // The ampersand inside the name has to become %26, or it would read as the border between two
    // fields.
    CHECK(server.asked.ends_with("name=Ann%20%26%20Bob&last=end"));
}

TEST_CASE("whoever lost interest isn't called, and no answer is an answer too")
{
    useScheduler(std::make_unique<Scheduler>());
    OneAtATime server("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
    int calls = 0;
    // Interest ends before the first update, and calls is only looked at after three other
    // requests were answered.
    sendHttp({.url = server.url}, [&](const HttpReply&) { ++calls; }).end();

    std::vector<HttpReply> failures;
    std::vector<Listener> requests;
    for (const char* url : {"http://127.0.0.1:1/", "file:///etc/passwd", "nonsense"})
        requests.push_back(sendHttp({.url = url}, [&](const HttpReply& reply) { failures.push_back(reply); }));
    updateUntil([&] { return failures.size() == 3; });
    for (const HttpReply& failure : failures) {
        CHECK(failure.status == 0);
        CHECK(failure.body.empty());
        CHECK_FALSE(failure.error.empty());
    }
    CHECK(calls == 0);
}

TEST_CASE("digests and calendar times")
{
    CHECK(md5("") == "d41d8cd98f00b204e9800998ecf8427e");
    CHECK(md5("The quick brown fox jumps over the lazy dog") == "9e107d9d372bb6826bd81d3542a419d6");
    // tm counts months from 0 and years from 1900, so 1 and 124 mean February 2024, while
    // CalendarTime counts months from 1. The 29th was a Thursday, hence weekday 4.
    std::tm leapDay{.tm_sec = 58, .tm_min = 59, .tm_hour = 23, .tm_mday = 29, .tm_mon = 1, .tm_year = 124, .tm_isdst = -1};
    const CalendarTime time = localTime(std::chrono::system_clock::from_time_t(std::mktime(&leapDay)));
    CHECK(time.month == 2);
    CHECK(time.day == 29);
    CHECK(time.second == 58);
    CHECK(time.weekday == 4);
}

TEST_CASE("sound keys find their files, the closest beginning first")
{
    Speaker speaker;
    const auto name = [&](const char* key) {
        const auto files = speaker.files(key);
        return files.empty() ? std::string{} : files.front().filename().string();
    };
    CHECK(name("button_common") == "select.wav");
    CHECK(name("roulette_rank_3") == "gold.ogg");
    CHECK(name("battle_pve_energy_max") == "chat-highlight.ogg");
    CHECK(name("nobody plays this").empty());
    CHECK(speaker.play("button_common") == Speaker::nothing);  // not enabled
}
