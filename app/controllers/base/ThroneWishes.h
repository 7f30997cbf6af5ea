#pragma once

#include <cstdint>

// Wishes of the map's windows for what shall open of the war for the throne (see MakerOf).

struct ThroneSiteWish {
    int site;
};
struct ThroneTitleWish {  // what the king may grant to a lord
    std::int64_t receiver;
};
