#pragma once

#include "app/controllers/city/BuildingBaseController.h"

// The altar where heroes learn faster, and remember more when they come back from the dead.
class HeroAltarController final : public BuildingBaseController {
public:
    explicit HeroAltarController(ObjectId building);

    void refreshViewdata() override;

private:
    void viewDidLoad() override;
};
