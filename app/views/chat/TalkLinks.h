#pragma once

#include "proto/ChatDataPB.pb.h"

#include <functional>
#include <optional>
#include <string>

// Where a line leads beyond its words.
struct TalkLink {
    std::string text{};
    std::string picture{};
    std::function<void()> follow{};
};
std::optional<TalkLink> linkOf(const tutorial::ChatDataPB& line);
