#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/logic/troop/TroopView.h"

// What the barracks, the wall and the hospital ask of the host.
namespace TroopCmd {

void sendReqTroopProduct(int troop, std::int64_t count, ProductionMode proMode);
void sendReqProductInfo();
void sendCureTroop(const Soldiers& soldiers, ProductionMode proMode);
void sendDismissTroop(int troop, std::int64_t count);
void sendReqCureList();
void sendTroopUpgrade(int troop);

}
