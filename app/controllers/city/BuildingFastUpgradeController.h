#pragma once

#include "app/controllers/city/BuildingUpgradeBaseController.h"

struct CityEvent;

// Raises a building by a level. The screen goes once the builders have begun; after an upgrade at once it shows the next
// level, until there is none.
class BuildingFastUpgradeController final : public BuildingUpgradeBaseController {
public:
    explicit BuildingFastUpgradeController(ObjectId building);

private:
    BuildingLogic::UpgradeCheck check() const override;
    void start(ProductionMode mode) override;
    void showJob() override;
    std::string purpose() const override;
    void viewDidLoad() override;

    void loadflagdata(int lv);
    void updataView(const CityEvent& event);
    void showNext();

    ObjectId building_;
    int level_ = 0;
};
