#pragma once

#include "app/controllers/city/BuildingBaseController.h"

// The altar of judgement: what an execution brings to the army, and for how long it still works.
class BuildingHieronController final : public BuildingBaseController {
public:
    explicit BuildingHieronController(ObjectId altar);

private:
    void viewDidLoad() override;
    void refresh();
};
