#pragma once

#include <cstdint>

// What the map's windows want opened of the war for the throne (see MakerOf).

struct ThroneSiteWish {
    int site;
};
struct ThroneTitleWish {  // what the king may grant to a lord
    std::int64_t receiver;
};
