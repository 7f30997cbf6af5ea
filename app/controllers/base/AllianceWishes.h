#pragma once

#include <cstdint>

// Everything that everybody may know of an alliance.
struct AllianceInfoWish {
    std::int64_t aid = 0;  // 0: the player's own
};

// An alliance's board; guests may read it.
struct AllianceBoardWish {
    std::int64_t aid;
};
