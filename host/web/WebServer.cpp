/*
 * Takes HTTP questions on threads of its own and has them answered on the thread that calls
 * `update`, so that the host is used only there. A worker puts its question into a shared list
 * under the mutex and waits on a future; `update` empties the list and fulfils the promises.
 * `update` must therefore be called often, or askers get 503 after `longestQuestion`.
 */
#include "host/web/WebServer.h"

#include "engine/base/Errors.h"

#include <httplib.h>

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <future>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <vector>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t largestForm = 1 << 16;

// `longestQuestion` limits two things: how long a connection may take, and how long a worker waits
// for `update`.
constexpr auto longestQuestion = 5s, longestWhileOthersWait = 1s;
constexpr std::size_t linesAtOnce = 16;

std::atomic<int> linesWaiting = 0;

// Counts the connections that no worker has taken up yet. The number rises before the work is
// queued and falls as it starts, so it can't drop below zero.
struct LineQueue final : httplib::ThreadPool {
    LineQueue() : ThreadPool(linesAtOnce) {}
    void enqueue(std::function<void()> work) override
    {
        ++linesWaiting;
        ThreadPool::enqueue([work = std::move(work)] {
            --linesWaiting;
            work();
        });
    }
};

struct Question {
    std::string address;
    WebQuery form;
    std::promise<WebReply> answer;
};

// One question and its answer. Time runs out for all of it together, so nobody keeps a line by dripping letters.
class Line final : public httplib::Stream {
public:
    explicit Line(int socket) : socket_(socket) {}
    ~Line() override
    {
        ::shutdown(socket_, SHUT_RDWR);
        ::close(socket_);
    }

    bool is_readable() const override { return read_ < arrived_.size() || canDo(POLLIN); }
    bool is_writable() const override { return canDo(POLLOUT); }
    ssize_t read(char* to, std::size_t size) override
    {
        // New bytes are fetched only when the last ones are used up. On a closed or failed
        // connection the buffer is left empty, and 0 or -1 goes to the caller.
        if (read_ == arrived_.size()) {
            arrived_.resize(4096);
            const ssize_t came = canDo(POLLIN) ? ::recv(socket_, arrived_.data(), arrived_.size(), 0) : -1;
            arrived_.resize(static_cast<std::size_t>(std::max<ssize_t>(came, 0)));
            read_ = 0;
            if (came <= 0)
                return came;
        }
        const std::size_t part = arrived_.copy(to, size, read_);
        read_ += part;
        return static_cast<ssize_t>(part);
    }
    // Without MSG_NOSIGNAL, writing to somebody who has hung up would raise SIGPIPE and by default
    // end the process.
    ssize_t write(const char* from, std::size_t size) override { return canDo(POLLOUT) ? ::send(socket_, from, size, MSG_NOSIGNAL) : -1; }
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return socket_; }

private:
    // Time is measured from `began_`, not from this call. The limit is looked up again after each
    // glance: if a reader has been idle for 2 seconds when another connection starts to wait, he
    // is dropped within about 100 milliseconds. Writing keeps the full 5 seconds.
    bool canDo(short what) const
    {
        constexpr int glance = 100;  // milliseconds: somebody may begin to wait meanwhile
        const auto longest = [&] { return what == POLLIN && linesWaiting > 0 ? longestWhileOthersWait : longestQuestion; };
        pollfd line{socket_, what, 0};
        while (std::chrono::steady_clock::now() - began_ < longest())
            if (::poll(&line, 1, glance) > 0)
                return true;
        return false;
    }

    int socket_;
    std::chrono::steady_clock::time_point began_ = std::chrono::steady_clock::now();
    std::string arrived_;
    std::size_t read_ = 0;
};

class Server final : public httplib::Server {
    // `Line` closes the socket in its destructor, so nothing else here may. The `true` ends the
    // connection after one request.
    bool process_and_close_socket(socket_t socket) override
    {
        Line line{socket};
        bool isClosed = false;
        return process_request(line, true, isClosed, nullptr);
    }
};

} // namespace

struct WebServer::Inner {
    explicit Inner(Host& host) : host(host) {}

    void handle(const httplib::Request& request, httplib::Response& response)
    {
        // Shared, because the worker may give up while `update` still holds the question; the late
        // answer then goes nowhere.
        auto question = std::make_shared<Question>();
        question->address = request.target;
        for (const auto& [name, value] : request.params)
            question->form[name] = value;
        auto answer = question->answer.get_future();
        {
            const std::lock_guard lock{mutex};
            questions.push_back(question);
        }
        if (answer.wait_for(longestQuestion) != std::future_status::ready) {
            response.status = 503;
            return;
        }
        const WebReply reply = answer.get();
        response.status = reply.status;
        response.set_content(reply.body, "application/json");
    }

    Host& host;
    Server server;
    std::thread thread;
    int port = 0;
    std::mutex mutex;
    std::vector<std::shared_ptr<Question>> questions;
};

WebServer::WebServer(Host& host, const std::string& address, int port) : inner_(std::make_unique<Inner>(host))
{
    const auto handler = [inner = inner_.get()](const httplib::Request& request, httplib::Response& response) { inner->handle(request, response); };
    inner_->server.new_task_queue = [] { return new LineQueue; };
    inner_->server.set_payload_max_length(largestForm);
    inner_->server.Get(".*", handler);
    inner_->server.Post(".*", handler);
    // The port is bound before the thread starts, so a taken one throws here and `port` is right
    // once the constructor is done. With 0 the system chooses a free port.
    inner_->port = port == 0 ? inner_->server.bind_to_any_port(address) : port;
    if (port != 0 && !inner_->server.bind_to_port(address, port))
        throw std::runtime_error{"port " + std::to_string(port) + " is taken"};
    inner_->thread = std::thread{[inner = inner_.get()] { inner->server.listen_after_bind(); }};
}

WebServer::~WebServer()
{
    inner_->server.stop();
    // The thread uses `inner_`, so it has to end before that is destroyed.
    inner_->thread.join();
}

int WebServer::port() const
{
    return inner_->port;
}

void WebServer::update()
{
    std::vector<std::shared_ptr<Question>> questions;
    {
        const std::lock_guard lock{inner_->mutex};
        // Swapped out under the lock and answered without it, so workers can add questions
        // meanwhile; those wait for the next call.
        questions.swap(inner_->questions);
    }
    for (const auto& question : questions) {
        // Stays the reply when `answerWeb` fails, so the waiting worker gets a 500 at once and
        // needn't run out of time.
        WebReply reply{500, "{}"};
        engine::guarded([&] { reply = answerWeb(inner_->host, question->address, question->form); });
        question->answer.set_value(std::move(reply));
    }
}
