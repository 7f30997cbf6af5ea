#pragma once

#include "app/constant/WholeDefineHero.h"

#include <string>
#include <string_view>

// How anything with an object id looks. Many items share one picture and differ by what is written on it: "5m", "12.5K".
struct ObjectLook {
    std::string picture;
    std::string amount{};  // empty for most
    Colors quality = Colors::WHITE;
    bool isPiece = false;  // of a hero, or of a kind of troops
};
ObjectLook lookOf(int objID);

// Pictures of an icon's ground and edge: qualityPicture("slot", Colors::BLUE) is "slot_blue".
std::string qualityPicture(std::string_view part, Colors quality);
