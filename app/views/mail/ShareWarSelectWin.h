#pragma once

#include "app/views/WindowView/WindowBase.h"

#include <cstdint>

// Sharing a battle: with the kingdom or the alliance.
class ShareWarSelectWin final : public WindowBase {
public:
    explicit ShareWarSelectWin(std::int64_t mailID);

private:
    void choose(int channel);

    int chatChannel_;
};

// Tells others of one of the player's battles. The host writes the line from its report.
void shareBattle(std::int64_t mailID, int channel);
