#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "app/config/battle/HBattleDataLT.h"

// L_Skill_To_Art_PVP: what is shown of a skill.
struct SkillArtRow {
    int SkillID;
    std::string FirstName;   // played first; SKILL_NORMAL stands for the model's normal attack
    std::string SecondName;  // played second, for skills of two parts
    std::optional<int> actionName;
    int PlayMulti;           // 1: on each of those it reaches
    std::string attackEdPu;  // on whoever is struck
    std::string BuffName;
    int BuffType;
    int SummonID;

    static SkillArtRow read(const TableRow& row);
};

// L_Skill_Normal: what is shown of a model's normal attack.
struct NormalSkillArtRow {
    int ModelID;
    std::string FirstName;
    std::string SecondName;
    std::optional<int> actionName;
    int PlayMulti;

    static NormalSkillArtRow read(const TableRow& row);
};

// Looks of fighters and skills, for the hero battles and the skill screens. Nothing here changes a battle.
class PVPLT {
public:
    static int getRange(int id);  // 2 is close combat, 0 an unknown id

    static const HBattleSkillRow* GetBattleSkillItem(int skillID);
    static const HBattleSkillCellRow* GetBattleNormalSkillItem(int cellID);
    static const HBattleCustomSkillCellRow* GetBattleCustomSkillItem(int cellID);

    static const SkillArtRow* getSkillConfig(int skillID);
    // FirstName, SecondName and whether this part (1 or 2) is played on each target.
    static std::optional<std::tuple<std::string, std::string, int>> getSkillConfigBySkillID(int skillID, int part);
    static std::optional<std::pair<std::string, int>> GetBuffNameBySkillID(int skillID);  // BuffName, BuffType
    static bool GetLastedSkillName(std::string_view name);

    // Of a hero, a monster or a summoned creature: the normal attack and the four slots, 0 for an empty one.
    static std::vector<int> GetSkillListByModelID(int modelID);
    static std::vector<int> GetSummonIDByID(int modelID);
    static std::optional<std::pair<std::string, int>> GetMonsterNormalSkillByModelID(int modelID);  // FirstName, PlayMulti
};
