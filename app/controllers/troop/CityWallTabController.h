#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "engine/widget/ListView.h"

// The wall's workshop: the traps that stand, and those that can be built.
class CityWallTabController final : public BuildingBaseController {
public:
    explicit CityWallTabController(ObjectId wall);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void refresh();

    int returnsTo_ = 0;  // which trap waits for what the player is getting
    ListView* list = nullptr;
};
