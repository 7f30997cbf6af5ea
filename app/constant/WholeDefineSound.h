/*
 * Supplies the names by which sounds, voices and music are asked for, as compile-time text with no
 * code that plays them. One group holds complete keys; the other mixes complete names with
 * prefixes that the caller has to finish. The views point at string literals, so they stay valid
 * for the whole run and can be stored or passed by value.
 */
#pragma once

#include <string_view>

// Sound keys: the file is the text with ".mp3".
namespace Sound {
// The text picks the file, not the constant's name: BUTTON_COMMON leads to button_common.mp3.
// Renaming a constant leaves the assets alone, while changing a text needs a file of the new name.
inline constexpr std::string_view BUTTON_COMMON = "button_common";
inline constexpr std::string_view OPEN_PAGE = "open_page";
inline constexpr std::string_view IRON_CHAIN = "iron_chain";
inline constexpr std::string_view Victory = "victory";
inline constexpr std::string_view Lose = "lose";
inline constexpr std::string_view BATTLE = "battle";
inline constexpr std::string_view BATTLE_PVE_VICTORY = "battle_pve_victory";
inline constexpr std::string_view BATTLE_PVE_DEFEATED = "battle_pve_defeated";
inline constexpr std::string_view BURNING = "burning";
inline constexpr std::string_view EXPEDITION = "expedition";
// This key and the next are separate sounds despite their similar names, so neither can replace
// the other.
inline constexpr std::string_view PUT_BAG = "put_bag";
inline constexpr std::string_view PutIntoBag = "put_into_bag";
inline constexpr std::string_view GetGold = "get_gold";
inline constexpr std::string_view ShowGood = "show_good";
inline constexpr std::string_view EQUIP_GEMS = "equip_gems";
inline constexpr std::string_view WEAR_EQUIPMENT = "wear_equipment";
inline constexpr std::string_view TimeOver = "time_over";
inline constexpr std::string_view Mail = "mail";
inline constexpr std::string_view ALARM = "alarm";
inline constexpr std::string_view STORMED = "stormed";
inline constexpr std::string_view RouletteBegin = "roulette_begin";
inline constexpr std::string_view RouletteEnd = "roulette_end";
inline constexpr std::string_view REFUSED = "refused";
inline constexpr std::string_view CLOSE_PAGE = "close_page";
inline constexpr std::string_view BUILD = "build";
inline constexpr std::string_view TRAIN = "train";
inline constexpr std::string_view RESEARCH = "research";
inline constexpr std::string_view PRAY = "pray";
inline constexpr std::string_view BUILDING_UPGRADE = "building_upgrade";
inline constexpr std::string_view BUILDING_CHANGE = "building_change";
inline constexpr std::string_view SHEEP = "sheep";
inline constexpr std::string_view CATTLE = "cattle";
inline constexpr std::string_view MAN = "man";
inline constexpr std::string_view WOMEN = "women";
inline constexpr std::string_view FARMER = "farmer";
inline constexpr std::string_view SOLDIER = "soldier";
}

// A trailing "_" takes a number: hero kind, reward rank, model. Music takes ".mp3" too. Building kind ids are keys of their own.
namespace SoundFile {
inline constexpr std::string_view Dragon_Fly = "model_dargon_fly";
inline constexpr std::string_view Dragon_Fired = "model_dargon_fired";
inline constexpr std::string_view Hero_Energy = "battle_pve_energy_max";
// A prefix, not a whole key: kind 12 gives battle_pve_12. BATTLE_PVE_VICTORY and Hero_Energy start
// with the same text, so only the number tells a voice from them.
inline constexpr std::string_view Hero_Voice = "battle_pve_";
// Rank 2 gives roulette_rank_2.
inline constexpr std::string_view Roulette_Rank = "roulette_rank_";
inline constexpr std::string_view Battle_Infantry = "battle_module_infantry";
inline constexpr std::string_view Battle_Cavalry = "battle_module_cavalry";
inline constexpr std::string_view Battle_Ranged = "battle_module_ranged";
inline constexpr std::string_view Battle_Siege = "battle_module_siege";
inline constexpr std::string_view Battle_Flight = "battle_module_flight";
// The city and world texts differ only in their ending, PVP and PVE, so a swap is easily
// overlooked.
inline constexpr std::string_view Music_City = "worldmapBgMusic_PVP";
inline constexpr std::string_view Music_World = "worldmapBgMusic_PVE";
inline constexpr std::string_view Music_Movie = "movie_bgm";
}
