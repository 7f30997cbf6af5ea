#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "engine/widget/ListView.h"

class BuildingPlace;

// The embassy: friends' soldiers who live here, or are on their way.
class EmbassyController final : public BuildingBaseController {
public:
    explicit EmbassyController(ObjectId embassy);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    BuildingPlace* place = nullptr;
    ListView* list = nullptr;
};
