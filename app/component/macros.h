/*
 * Gives texts their colours as compile-time constants, made from red, green and blue parts of 0 to
 * 255 or from one hex number. Being inline constexpr, a colour has one definition however many
 * sources include the header, and other constants may build on it without any order of
 * initialisation.
 */
#pragma once

#include "app/constant/WholeDefineSystem.h"
#include "engine/Geometry.h"

// Colours of texts that the code chooses, beside those of the styles.
namespace macros {
inline constexpr engine::Color COLOR_NEW_BROWN{242, 165, 85};
inline constexpr engine::Color COLOR_YELLOW{234, 206, 97};
inline constexpr engine::Color COLOR_GREEN{107, 228, 27};
inline constexpr engine::Color COLOR_PROPERTY{211, 187, 174};
inline constexpr engine::Color COLOR_BROWN{222, 207, 189};
inline constexpr engine::Color COLOR_ORANGE{237, 151, 36};
inline constexpr engine::Color COLOR_DEEP_BROWN{49, 23, 4};
inline constexpr engine::Color COLOR_RED{255, 0, 0};
inline constexpr engine::Color COLOR_BLUE{0, 162, 237};
inline constexpr engine::Color COLOR_LIGHT_RED{255, 204, 188};
inline constexpr engine::Color COLOR_ARROW_RED{255, 25, 17};
inline constexpr engine::Color COLOR_ARROW_BLUE{17, 204, 255};
inline constexpr engine::Color COLOR_ARROW_GREEN{34, 255, 75};
// A warm cream and not full white: blue stops at 197, so a run in this colour stands out beside
// text drawn in 255, 255, 255.
inline constexpr engine::Color COLOR_WHITE{255, 242, 197};
inline constexpr engine::Color COLOR_LIGHT_BROWN{223, 179, 115};
inline constexpr engine::Color COLOR_NEW_RED{90, 14, 6};
inline constexpr engine::Color COLOR_POPWINOW{87, 44, 26};
inline constexpr engine::Color COLOR_SEVERBG{255, 174, 0};
inline constexpr engine::Color COLOR_DEEP_GREEN{12, 97, 4};
inline constexpr engine::Color COLOR_LIGHT_BLUE{187, 222, 251};

// Of runs within one text; whole labels have a style: label.enough, label.missing, label.secondary.
inline constexpr engine::Color COLOR_ENOUGH = engine::Color::hex(0x7FE08A);
inline constexpr engine::Color COLOR_MISSING = engine::Color::hex(0xFF7A66);
inline constexpr engine::Color COLOR_SECONDARY = engine::Color::hex(0xB8C2B8);
}
