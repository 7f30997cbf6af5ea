#include "host/web/WebServer.h"

#include "engine/base/Errors.h"

#include <httplib.h>

#include <future>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <vector>

using namespace std::chrono_literals;

namespace {

constexpr std::size_t largestForm = 1 << 16;

struct Question {
    std::string address;
    WebQuery form;
    std::promise<WebReply> answer;
};

} // namespace

struct WebServer::Inner {
    explicit Inner(Host& host) : host(host) {}

    void handle(const httplib::Request& request, httplib::Response& response)
    {
        auto question = std::make_shared<Question>();
        question->address = request.target;
        for (const auto& [name, value] : request.params)
            question->form[name] = value;
        auto answer = question->answer.get_future();
        {
            const std::lock_guard lock{mutex};
            questions.push_back(question);
        }
        if (answer.wait_for(5s) != std::future_status::ready) {
            response.status = 503;
            return;
        }
        const WebReply reply = answer.get();
        response.status = reply.status;
        response.set_content(reply.body, "application/json");
    }

    Host& host;
    httplib::Server server;
    std::thread thread;
    int port = 0;
    std::mutex mutex;
    std::vector<std::shared_ptr<Question>> questions;
};

WebServer::WebServer(Host& host, const std::string& address, int port) : inner_(std::make_unique<Inner>(host))
{
    const auto handler = [inner = inner_.get()](const httplib::Request& request, httplib::Response& response) {
        inner->handle(request, response);
    };
    inner_->server.new_task_queue = [] { return new httplib::ThreadPool(4); };
    inner_->server.set_payload_max_length(largestForm);
    inner_->server.Get(".*", handler);
    inner_->server.Post(".*", handler);
    inner_->port = port == 0 ? inner_->server.bind_to_any_port(address) : port;
    if (port != 0 && !inner_->server.bind_to_port(address, port))
        throw std::runtime_error{"port " + std::to_string(port) + " is taken"};
    inner_->thread = std::thread{[inner = inner_.get()] { inner->server.listen_after_bind(); }};
}

WebServer::~WebServer()
{
    inner_->server.stop();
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
        questions.swap(inner_->questions);
    }
    for (const auto& question : questions) {
        WebReply reply{500, "{}"};
        engine::guarded([&] { reply = answerWeb(inner_->host, question->address, question->form); });
        question->answer.set_value(std::move(reply));
    }
}
