#include "engine/Device.h"
#include "engine/base/Scheduler.h"
#include "engine/net/Http.h"
#include "engine/sound/Speaker.h"

#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <ctime>
#include <thread>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// Answers one request after another on this machine, and keeps what was asked.
class OneAtATime {
public:
    explicit OneAtATime(std::string reply) : reply_(std::move(reply)), socket_(::socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        REQUIRE(::bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0);
        ::listen(socket_, 4);
        socklen_t length = sizeof address;
        ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &length);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
        thread_ = std::thread([this] { serve(); });
    }
    ~OneAtATime()
    {
        ::shutdown(socket_, SHUT_RDWR);
        thread_.join();
        ::close(socket_);
    }
    std::string url;
    std::string asked;  // read it after the reply

private:
    void serve()
    {
        for (int line = 0; (line = ::accept(socket_, nullptr, nullptr)) >= 0; ::close(line)) {
            char buffer[4096];
            asked.clear();
            do {
                const ssize_t size = ::read(line, buffer, sizeof buffer);
                if (size <= 0)
                    break;
                asked.append(buffer, std::size_t(size));
            } while (asked.find("\r\n\r\n") == std::string::npos || (asked.starts_with("POST") && !asked.ends_with("end")));
            if (!reply_.empty()) [[maybe_unused]]
                const ssize_t written = ::write(line, reply_.data(), reply_.size());
        }
    }

    std::string reply_;
    int socket_;
    std::thread thread_;
};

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
    updateUntil([&] { return reply.status != 0; });
    CHECK(reply.status == 201);
    CHECK(reply.isFine());
    CHECK(reply.body == "hello");
    CHECK(thread == std::this_thread::get_id());
    CHECK(server.asked.starts_with("POST /report"));
    CHECK(server.asked.ends_with("name=Ann%20%26%20Bob&last=end"));
}

TEST_CASE("whoever lost interest isn't called, and no answer is an answer too")
{
    useScheduler(std::make_unique<Scheduler>());
    OneAtATime server("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n");
    int calls = 0;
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
