#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"

#include <cstdint>

// Everything that the client asks about research.
namespace TechnologyCmd {

void sendResearchTechnology(ObjectId technology, ProductionMode researchWay);
void sendSealTechnologyRelieve(ObjectId technology, std::int64_t timeID);

}
