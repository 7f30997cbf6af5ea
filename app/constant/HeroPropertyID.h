#pragma once

// Percentage forms of the hero properties in PVE skill texts: the property + 1000.
namespace skillPropertyTbl {
inline constexpr int Armor_Per = 11000;
inline constexpr int Fire_Per = 11001;
inline constexpr int Tech_Per = 11002;
inline constexpr int MaxHP_Per = 11010;
inline constexpr int PhyAtk_Per = 11011;
inline constexpr int EnergyAtk_Per = 11012;
inline constexpr int PhyDef_Per = 11013;
inline constexpr int EnergyDef_Per = 11014;
inline constexpr int PhyCrit_Per = 11015;
inline constexpr int EnergyCrit_Per = 11016;
inline constexpr int Ductile_Per = 11017;
inline constexpr int PhyHit_Per = 11018;
inline constexpr int EnergyHit_Per = 11019;
inline constexpr int PhyMiss_Per = 11020;
inline constexpr int EnergyMiss_Per = 11021;
inline constexpr int Parry_Per = 11022;
inline constexpr int DeParry_Per = 11023;
inline constexpr int Back_Per = 11024;
inline constexpr int DeBack_Per = 11025;
inline constexpr int MustKill_Per = 11026;
inline constexpr int DeMustKill_Per = 11027;
inline constexpr int Morale_Per = 11028;
inline constexpr int MoraleRestore_Per = 11029;
inline constexpr int HPRestore_Per = 11030;
inline constexpr int Blood_Per = 11031;
inline constexpr int AttackSpeed_Per = 11032;
}

// More numbers named by "hero_property_define_" and the id.
namespace HeroPropertyText {
inline constexpr int CustomCellWaves = 902;
inline constexpr int CustomCellBlurry = 903;
}
