#pragma once

#include <cstdint>
#include <string>

// How fast a player may write, wherever he does: after a line everybody waits for five seconds, and who writes the same for the
// fifth time in a row waits two minutes, then four, then six. Times are seconds of any clock.
class ChatPace {
public:
    enum Wait { None, Short, Repeated, StillBanned };
    struct Answer {
        Wait wait = None;
        std::int64_t seconds = 0;
    };
    // Whether this text may be said now. Asking counts as an attempt, unless the player has to wait anyway.
    Answer ask(const std::string& text, std::int64_t now);
    void said(std::int64_t now);

    // For what is no text, such as a shared battle. It rests afterwards as after a line.
    bool takeTurn(std::int64_t now);

private:
    std::string lastText_;
    int repeated_ = 0;  // times that the last text came again
    int bans_ = 0;      // for this very text
    std::int64_t next_ = 0;
    bool isBanned_ = false;
};
