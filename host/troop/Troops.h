#pragma once

#include "app/constant/StateDefine.h"
#include "host/core/Request.h"

// A city's soldiers and traps. Those who are ready are goods like any other (`Goods{request}.change(troop, -5)`); here
// stand the others, and the level of each kind.
namespace troops {

int level(const Request& request, int troop);  // 0 while the kind is locked
void setLevel(Request& request, int troop, int lv);

double count(const Request& request, int troop, TroopState state = TroopState::Troop_Idle);
// Sends ready ones into another state, or brings them back with a negative count.
void setAside(Request& request, int troop, TroopState state, double count);

void tell(Request& request);

}
