/*
 * Serves one fixed reply over HTTP on the loopback address, from a thread of its own. The
 * constructor has the socket listening before it starts the thread, so `url` can be used at once.
 * serve() takes one connection at a time, reads the request into `asked`, writes the reply and
 * closes the line; the destructor stops it.
 */
#pragma once

#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <string>
#include <thread>

// Answers one request after another on this machine, and keeps what was asked.
class OneAtATime {
public:
    explicit OneAtATime(std::string reply) : reply_(std::move(reply)), socket_(::socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // The port was left at 0, so the system picks a free one; getsockname() then tells which.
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
        // The shutdown above makes the waiting accept() fail, which ends the loop in serve();
        // without it this join would wait forever.
        thread_.join();
        ::close(socket_);
    }
    std::string url;
    std::string asked;  // read it after the reply
    std::atomic<int> answered = 0;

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
                // One read may bring only a part. A request is complete at the blank line after
                // its headers, and a POST only when its body ends with "end".
                asked.append(buffer, std::size_t(size));
            } while (asked.find("\r\n\r\n") == std::string::npos || (asked.starts_with("POST") && !asked.ends_with("end")));
            // An empty reply closes the line without a word, but still counts as answered.
            if (!reply_.empty()) [[maybe_unused]]
                const ssize_t written = ::write(line, reply_.data(), reply_.size());
            ++answered;
        }
    }

    std::string reply_;
    int socket_;
    std::thread thread_;
};
