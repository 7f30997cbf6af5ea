#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct ChatRecord;

struct event_fireworks {};
struct event_king_enter {
    std::shared_ptr<const ChatRecord> msg;
};
// The host has silenced somebody.
struct event_chat_ban {
    std::int64_t playerID;
};
// For the line that runs below the title bar. `name` is who speaks, if anybody does.
struct event_marquee {
    std::string text;
    std::string name{};
    int type = 0;   // marqueeType
    int count = 1;  // how often it runs
};
