#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "app/views/TabBar/TabBar.h"
#include "engine/widget/ListView.h"

class BuildingPlace;

// The hall of war: the alliance's rallies, and those that come for its members. Whoever belongs to none reads what it is for.
class PalaceOfWarController final : public BuildingBaseController {
public:
    explicit PalaceOfWarController(ObjectId hall, bool isForDefence = false);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    bool isMember_;
    int tab_;  // 1: attacks, 2: defence
    TabBarTwoBtnLayer* tabs_ = nullptr;
    BuildingPlace* place = nullptr;
    ListView* list = nullptr;
};
