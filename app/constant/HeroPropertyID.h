#pragma once

// More numbers named by "hero_property_define_" and the id.
namespace HeroPropertyText {
inline constexpr int CustomCellWaves = 902;
inline constexpr int CustomCellBlurry = 903;
}
