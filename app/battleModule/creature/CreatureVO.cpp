/*
 * Hands out fresh records from named templates, and tells from a record whether its bearer wears
 * red.
 */
#include "app/battleModule/creature/CreatureVO.h"

#include "app/constant/HBattleWholeDefine.h"
#include "app/constant/WholeDefineCity.h"

#include <map>

std::shared_ptr<CreatureVO> CreatureVO::get(std::string_view name)
{
    constexpr double speedOfShots = 100;
    static const std::map<std::string_view, CreatureVO> templates{
        {"creature",
         {.name = "BaseCreature",
          .hp = 100,
          .speed = 1,
          .camp = CreatureVODefine::CAMP_ATTACK,
          .troopLv = 1,
          .troopType = TroopType::Infantry,
          .showNum = 5,
          .damage = 50,
          .row = 1,
          .type = 1,
          .attack_type = CreatureVODefine::attack_short}},
        {"arrow", {.name = "arrow", .speed = speedOfShots, .camp = CreatureVODefine::CAMP_ATTACK}},
        {"effect", {.name = "effect", .speed = speedOfShots, .camp = CreatureVODefine::CAMP_ATTACK}},
        {"hero", {.name = "hero"}},
        {"baseNode", {}},
    };
    // Each call copies, so changes to a record never reach the template. An unknown name throws
    // std::out_of_range.
    return std::make_shared<CreatureVO>(templates.at(name));
}

bool CreatureVO::wearsRed() const
{
    // A camp that is set decides alone, even if it is 0; armyCate is asked only without one, and
    // with neither nobody defends. isFoe, once set, overrules both.
    const bool defends = camp ? camp == CreatureVODefine::CAMP_DEFFENCE : armyCate && armyCate != int{HBattleWholeDefine::HArmyCate::HAtkArmy};
    return isFoe.value_or(defends);
}
