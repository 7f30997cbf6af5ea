#pragma once

#include <string_view>

// Constants of all battle views.
namespace BattleConfig {
inline constexpr int CAMP_ATK = 0;
inline constexpr int CAMP_DEF = 1;
inline constexpr double FRAME_PER_TIME = 0.03333333333333333;
inline constexpr int BATTLE_ROUND_TIME = 7;
inline constexpr int BATTLE_ATK_TIME = 2;
inline constexpr int BATTLE_LENGHT = 2200;
inline constexpr int BATTLE_TOTAL_LINE = 200;
inline constexpr int BATTLE_MULTIPLE = 11;
}

// Constants of the hero battle view.
namespace BattleConfigPVP {
inline constexpr int BATTLE_OFFSET_X = -1680;
inline constexpr int BATTLE_OFFSET_Y = 270;
inline constexpr int BATTLE_OFFSET_Z = 500;
inline constexpr int FIRST_SKILL = 1;
inline constexpr int SECOND_SKILL = 2;
inline constexpr int RANGE_CLOSE = 2;
}

// Animation names of battle models.
namespace ActionDefine {
inline constexpr std::string_view idle = "idle";
inline constexpr std::string_view walk = "walk";
inline constexpr std::string_view attack = "attack";
inline constexpr std::string_view attacked = "attacked";
inline constexpr std::string_view death = "death";
inline constexpr std::string_view walk_slow = "walk_slow";
inline constexpr std::string_view attack2 = "attack2";
inline constexpr std::string_view skillQ = "skillQ";
inline constexpr std::string_view skillE = "skillE";
inline constexpr std::string_view skillR = "skillR";
inline constexpr std::string_view victory = "victory";
inline constexpr std::string_view fly_attack = "fly_attack";
inline constexpr std::string_view fly_idle = "fly_idle";
inline constexpr std::string_view fly_idle_new = "fly_idle_new";
inline constexpr std::string_view fly_attack_new = "fly_attack_new";
inline constexpr std::string_view win = "win";
inline constexpr std::string_view attackClose = "attackClose";
}

// Break kinds of a skill effect.
namespace BreakFun {
inline constexpr std::string_view SkillEnd = "SkillEnd";
inline constexpr std::string_view hurt = "hurt";
}

// Skill art: the FirstName that stands for the model's normal attack, and the id step between art variants of one attack.
namespace SkillArt {
inline constexpr std::string_view SKILL_NORMAL = "SKILL_NORMAL";
}
