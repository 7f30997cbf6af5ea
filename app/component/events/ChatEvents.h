#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct ChatRecord;
struct MailItem;

struct event_fireworks {};
struct event_king_enter {
    std::shared_ptr<const ChatRecord> msg;
};
