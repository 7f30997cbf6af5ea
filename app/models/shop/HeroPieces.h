#pragma once

#include "app/models/hero/HeroItem.h"

// Seals or medals of a hero whom the player may not have met. With enough of them he comes by himself.
struct HeroPieces {
    int piece;
    std::int64_t owned, needed;
    int good;  // in the shop that exchanges them

    bool isEnough() const { return owned >= needed; }
};
HeroPieces piecesOf(int hero, HeroLine line);
void invite(const HeroPieces& pieces);
