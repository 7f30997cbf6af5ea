#pragma once

#include <cstdint>
#include <functional>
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
struct event_chat_recording_back {  // somebody has spoken a line instead of writing it
    std::int64_t playerID;
};
struct event_change_pesonal_channel {  // an open private talk goes on with somebody else
    std::int64_t playerID;
    std::string playerName;
};
// For the line that runs below the title bar. `name` is who speaks, if anybody does.
struct event_marquee {
    std::string text;
    std::string name{};
    int type = 0;   // marqueeType
    int count = 1;  // how often it runs
    std::function<bool()> isOver{};  // it waits for others, and while a screen is open: some news are old by then
};
