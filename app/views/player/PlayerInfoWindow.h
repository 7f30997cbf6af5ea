#pragma once

#include "app/views/WindowView/WindowBase.h"

#include <cstdint>
#include <string>

// Somebody met in a chat or a ranking: what can be done with him, button by button.
class PlayerInfoWindow final : public WindowBase {
public:
    explicit PlayerInfoWindow(std::int64_t player, std::string abroad = {});  // the name of another kingdom, of which one can only read

private:
    void refresh();

    std::int64_t player_;
    std::string abroad_;
};

// The same from a row of a ranking.
using RankPlayerInfoWindow = PlayerInfoWindow;
