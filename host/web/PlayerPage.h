#pragma once

#include "host/core/Request.h"
#include "host/web/WebPage.h"

#include <cstddef>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

// A service of which players ask something for themselves. The game asks over its own line; where settings name a service
// for it, it asks as over HTTP, and signs. The question's parts are the same either way, with the player as one of them.
class PlayerPage : Registry<PlayerPage> {
public:
    using Answer = nlohmann::json (*)(Request&, const std::vector<std::string>& parts);

    PlayerPage(std::string_view path, std::string_view separator, std::size_t playerPart, Answer answer);
    using Registry::all;

    const std::string_view path, separator;
    const std::size_t playerPart;
    const Answer answer;

private:
    WebPage overHttp_;
};
