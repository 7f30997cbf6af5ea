#pragma once

namespace BuildingLogic {

bool mayBeDemolished(int kind);  // some stand for ever, whatever people the city belongs to

}
