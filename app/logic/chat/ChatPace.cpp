/*
 * Keeps one time, next_, before which nobody may speak; a permitted ask leaves it alone, and said
 * starts the rest.
 */
#include "app/logic/chat/ChatPace.h"

#include <utility>

namespace {

constexpr int rest = 5;
constexpr int sameTextsAllowed = 4;
constexpr int firstBan = 120;

}

ChatPace::Answer ChatPace::ask(const std::string& text, std::int64_t now)
{
    if (now < next_)
        return {isBanned_ ? StillBanned : Short, next_ - now};
    if (std::exchange(lastText_, text) == text) {
        ++repeated_;
    } else {
        repeated_ = 0;
        bans_ = 0;
    }
    // repeated_ outlasts a ban, so the same text after it brings the next, longer one at once.
    isBanned_ = repeated_ >= sameTextsAllowed;
    if (!isBanned_)
        return {};
    next_ = now + firstBan * ++bans_;
    return {Repeated, next_ - now};
}

void ChatPace::said(std::int64_t now)
{
    next_ = now + rest;
}

bool ChatPace::takeTurn(std::int64_t now)
{
    if (now < next_)
        return false;
    isBanned_ = false;
    said(now);
    return true;
}
