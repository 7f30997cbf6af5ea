#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "engine/widget/ListView.h"

class Place;

// Everything that the goblin has to offer: games, shops, savings, a gift for each day.
class GoblinShopController final : public BuildingBaseController {
public:
    explicit GoblinShopController(ObjectId building);

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    ListView* list = nullptr;
    Place* place = nullptr;
};
