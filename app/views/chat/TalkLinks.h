#pragma once

#include "engine/node/Node.h"
#include "proto/ChatDataPB.pb.h"

#include <functional>
#include <optional>
#include <string>

// Where a line leads beyond its words.
struct TalkLink {
    std::string text{};
    std::string picture{};
    std::function<void(engine::Node& asker)> follow{};  // what has to be fetched comes as long as the asker is there
};
std::optional<TalkLink> linkOf(const tutorial::ChatDataPB& line);
