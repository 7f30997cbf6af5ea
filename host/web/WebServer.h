#pragma once

#include "host/web/WebPage.h"

#include <chrono>
#include <memory>
#include <string>

// Answers the web pages over HTTP. Requests come on threads of their own and wait until the host's thread has time.
class WebServer {
public:
    // Port 0 takes any free one.
    WebServer(Host& host, const std::string& address, int port);
    ~WebServer();

    int port() const;
    void update();

private:
    struct Inner;
    std::unique_ptr<Inner> inner_;
};
