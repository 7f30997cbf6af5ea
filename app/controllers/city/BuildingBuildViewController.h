#pragma once

#include "app/controllers/city/BuildingUpgradeBaseController.h"
#include "app/views/city/BuildPlan.h"
#include "app/views/city/BuildingFacts.h"

// Builds what the player has chosen from the list of new buildings. Whichever way he takes, he is back in the city.
class BuildingBuildViewController final : public BuildingUpgradeBaseController {
public:
    explicit BuildingBuildViewController(const BuildPlan& plan);

private:
    BuildingLogic::UpgradeCheck check() const override { return plan_.check(); }
    void start(ProductionMode mode) override;
    void showJob() override;
    std::string purpose() const override;
    std::vector<BuildingFacts::Line> gains() const;

    BuildPlan plan_;
};
