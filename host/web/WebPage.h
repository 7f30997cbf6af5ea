#pragma once

#include "host/core/Registry.h"

#include <map>
#include <string>
#include <string_view>

class Host;

struct WebReply {
    int status = 200;
    std::string body;
};
using WebQuery = std::map<std::string, std::string>;

// One of the services that clients ask over HTTP, beside the game server itself.
class WebPage : Registry<WebPage> {
public:
    using Answer = WebReply (*)(Host&, const WebQuery&);

    WebPage(std::string_view path, Answer answer) : Registry(this, path), path(path), answer(answer) {}
    using Registry::all;

    const std::string_view path;
    const Answer answer;
};

// Answers a path with its query, "/ServerList?openID=anna".
WebReply answerWeb(Host& host, std::string_view address, WebQuery form = {});
