#pragma once

#include "host/core/Request.h"
#include "host/web/WebPage.h"

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// A question of a page that gives something away: `data` and `time`, with `sign`, which the account's own key has made of them
// and of the page. So nobody fetches what belongs to others, and what somebody overheard is worth nothing after some minutes.
struct SignedQuery {
    PlayerId player;
    std::vector<std::string> parts;  // of the data
};

std::vector<std::string> splitQuery(std::string_view data, std::string_view separator);

// Nothing when it isn't signed by the player who is named in it; such a question gets 403.
std::optional<SignedQuery> readSigned(Host& host, const WebQuery& query, std::string_view separator, std::size_t playerPart);
