#pragma once

#include "engine/base/Signal.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

struct HttpRequest {
    std::string url;
    std::vector<std::pair<std::string, std::string>> form;  // sent by POST
    std::string body;                                       // or this, as it is
    std::vector<std::string> headers;                       // "Accept: application/json"
    std::chrono::seconds timeout{20};                       // for the whole
    std::function<void(std::int64_t done, std::int64_t all)> progress;  // `all` is 0 while it's unknown
};

struct HttpReply {
    int status = 0;     // 0: nobody answered
    std::string body;
    std::string error;  // in words, when nobody answered

    bool isFine() const { return status >= 200 && status < 300; }
};

// Asks on another thread; both calls come on the main one. When the handle ends, so does the request, and nobody is
// called any more.
Listener sendHttp(HttpRequest request, std::function<void(const HttpReply&)> answered);

std::string percentEncoded(std::string_view text);
std::string encodedPath(std::string_view path);  // its folders stay folders

}  // namespace engine
