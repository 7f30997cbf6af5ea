#pragma once

#include "app/controllers/city/BuildingBaseController.h"

// The houses where an alliance meets: the hall of war and the market. Whoever belongs to none reads what they are for.
class PalaceOfWarController final : public BuildingBaseController {
public:
    explicit PalaceOfWarController(ObjectId building);
};
using MarketController = PalaceOfWarController;
