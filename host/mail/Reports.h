/*
 * Copies the attack, health and defence of a strength into the buff block of one troop row.
 */
#pragma once

#include "app/logic/battle/RoundBattle.h"
#include "proto/EarlyWarningPB.pb.h"

// Parts of reports that several features write.
namespace reports {

inline void setStrength(tutorial::MailTroopPB& row, const RoundBattle::Strength& more)
{
    row.mutable_troopbuff()->set_atkbuff(more.attack);
    row.mutable_troopbuff()->set_hpbuff(more.health);
    row.mutable_troopbuff()->set_defbuff(more.defence);
}

}
