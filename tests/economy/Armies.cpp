/*
 * Sends full marches from a castle of level 20 into one battle and breaks a victory down to a
 * single army's share. A defeat gives no value.
 */
#include "Armies.h"

#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"

std::optional<Victory> victoryOver(std::vector<RoundBattle::Troops> enemies, int armies)
{
    constexpr int rank = 83000, kinds = 4;
    constexpr double deadShare = 0.4;  // of those who were struck
    std::vector<RoundBattle::Troops> band;
    // Four kinds share the men equally: two marches of 1000 make 500 of each.
    for (int kind = 0; kind < kinds; ++kind)
        band.push_back({.troop = rank + kind, .lv = 1, .count = armies * BuildLT::GetMarchSize(Build_Cate::Build_Castle, 20) / kinds});
    if (!RoundBattle::fight(band, enemies).attackersWin)
        return std::nullopt;
    Victory won{.losses = {}, .lostShare = RoundBattle::lostShare(band), .load = 0};
    for (const RoundBattle::Troops& row : band) {
        // fight() has entered the losses in the band. If two armies lose 100, each bears 50: 20
        // are raised anew and 30 healed.
        const double lost = double(row.lost) / armies;
        add(won.losses, *TroopLT::GetRecruitCond(row.troop, row.lv), deadShare * lost);
        add(won.losses, *TroopLT::GetCureCond(row.troop, row.lv), (1 - deadShare) * lost);
        won.load += TroopLT::GetLoad(row.troop, row.lv).value_or(0) * (double(row.count) / armies - lost);
    }
    return won;
}
